#include "appliance/issue_cmd.h"

#include "applianceclient/transport/command_calls.h"
#include "foundation/widgets/zem_msg_box.h"

#include <QApplication>
#include <QInputEvent>
#include <QPointer>

using namespace std::chrono_literals;

namespace
{

/// While it lives, the user can do nothing with the window but close it.
class OnlyClosing : public QObject
{
public:
    explicit OnlyClosing(QWidget *window) : window(window) { qApp->installEventFilter(this); }

    bool Open() const { return window && window->isVisible(); }

protected:
    bool eventFilter(QObject *receiver, QEvent *event) override
    {
        const auto *widget = qobject_cast<QWidget *>(receiver);
        if (!widget || !event->isInputEvent() || !event->spontaneous())
            return false;
        if (!Open()) // what lay behind the window would start something inside this wait
            return !qobject_cast<QMessageBox *>(widget->window());
        const QString name = widget->objectName();
        const bool closes =
            event->isPointerEvent() && (name == "close_pushButton" || name == "cancel_pushButton");
        return widget->window() == window && !closes;
    }

private:
    const QPointer<QWidget> window;
};

} // namespace

void WaitForAnswer(const HandOver &done)
{
    // Clicks and keys that are a little ahead of the appliance are kept for later.
    if (done.WaitFor(1s))
        return;
    QWidget *const window = InGuiThread() ? QApplication::activeModalWidget() : nullptr;
    if (!window)
        return done.Wait();
    for (const OnlyClosing shield(window); shield.Open();) {
        if (done.WaitFor(100ms, WaitEvents::All))
            return;
    }
    WaitImpatiently(done);
}

void WaitImpatiently(const HandOver &done)
{
    while (!done.WaitFor(100ms))
        CommandCalls::CutOffOverdue();
}

void WarnIfFailed(QWidget *window, const ZemRes &result, const QString &outcome)
{
    QStringList reasons;
    for (qsizetype i = 0; i < result.ErrCount(); ++i) {
        if (result.ErrAt(i).getShowDialog() && result.getShowDialog())
            return;
        if (result.ErrAt(i).IsError())
            reasons += result.ErrAt(i).getErrMsg();
    }
    if (!reasons.isEmpty() && window->isVisible())
        ZemMsgBox::warning(window, outcome + "\n\n" + reasons.first());
}
