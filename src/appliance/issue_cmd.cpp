#include "appliance/issue_cmd.h"

#include "applianceclient/transport/command_calls.h"
#include "applianceclient/vantel_client.h"
#include "foundation/post_work.h"
#include "foundation/widgets/zem_msg_box.h"

#include <QApplication>
#include <QInputEvent>
#include <QPointer>
#include <semaphore>

using namespace std::chrono_literals;

namespace
{

/// While it lives, the user can only close the window that is in front. Windows that open meanwhile, such as
/// the question whether to save, work as ever.
class OnlyClosing : public QObject
{
public:
    OnlyClosing() : modal(QApplication::activeModalWidget()), wasModal(modal)
    {
        for (QWidget *window : QApplication::topLevelWidgets()) {
            if (window->isVisible())
                open += window;
        }
        qApp->installEventFilter(this);
    }

    /// The main window ends the calls itself.
    bool ModalWindowClosed() const { return wasModal && !(modal && modal->isVisible()); }

protected:
    bool eventFilter(QObject *receiver, QEvent *event) override
    {
        const auto *widget = qobject_cast<QWidget *>(receiver);
        if (event->type() == QEvent::Shortcut)
            return !widget || open.contains(widget->window());
        if (!widget || !event->isInputEvent() || !event->spontaneous())
            return false;
        const QString name = widget->objectName();
        const bool closes = event->isPointerEvent() && widget->window() == modal &&
                            (name == "close_pushButton" || name == "cancel_pushButton");
        return open.contains(widget->window()) && !closes;
    }

private:
    const QPointer<QWidget> modal;
    const bool wasModal;
    QList<QPointer<QWidget>> open;
};

} // namespace

void WaitForAnswer(const HandOver &done)
{
    // Clicks and keys that are a little ahead of the appliance are kept for later.
    if (done.WaitFor(1s))
        return;
    if (!InGuiThread())
        return done.Wait();
    const OnlyClosing shield;
    while (!done.WaitFor(100ms, WaitEvents::All)) {
        if (shield.ModalWindowClosed())
            CommandCalls::CutOffOverdue();
    }
}

void WaitImpatiently(const HandOver &done)
{
    while (!done.WaitFor(100ms))
        CommandCalls::CutOffOverdue();
}

void AskAppliance(const std::function<void()> &question, std::chrono::milliseconds undisturbed)
{
    const HandOver done;
    const auto answered = std::make_shared<std::binary_semaphore>(0);
    PostWorkToPool([&question, done, answered] {
        question();
        answered->release();
        done.MarkDone();
    });
    if (!answered->try_acquire_for(undisturbed))
        WaitForAnswer(done);
}

ZemRes RunCmd(VtCmdEmit &emitter, std::unique_ptr<VtCmd> command)
{
    ZemRes result;
    const HandOver done;
    command->setIssuerRes(&result);
    command->setDone(done);
    command->setGuiThreadWaits(InGuiThread());
    emitter.EmitCmd(command.release(), false);
    WaitForAnswer(done);
    return result;
}

ZemRes RunCmd(VantelClient &client, std::unique_ptr<VtCmd> command)
{
    VtCmdEmit emitter;
    QObject::connect(&emitter, &VtCmdEmit::VtCmdSignal, &client, &VantelClient::VtCmdSlot,
                     Qt::DirectConnection);
    return RunCmd(emitter, std::move(command));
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
