#include "foundation/widgets/zem_msg_box.h"

#include "foundation/hand_over.h"
#include "foundation/work_for.h"

#include <atomic>
#include <optional>
#include <QApplication>

namespace
{

using Button = QMessageBox::StandardButton;

struct BoxKind {
    Button (*show)(QWidget *, const QString &, const QString &, QMessageBox::StandardButtons, Button);
    Button answerWhenOff;
    std::optional<ZemLog::MessageType> logTypeWhenOff;
};

const BoxKind informationBox = {&QMessageBox::information, QMessageBox::Ok, ZemLog::Info};
const BoxKind questionBox = {&QMessageBox::question, QMessageBox::Yes, {}};
const BoxKind warningBox = {&QMessageBox::warning, QMessageBox::Ok, ZemLog::Warning};
const BoxKind criticalBox = {&QMessageBox::critical, QMessageBox::Ok, ZemLog::CriticalError};

std::atomic<bool> showDialogs = true;

// Signals leave from the GUI thread, in the order of the calls, and no caller waits for their receivers.
template <typename Work>
void SendFromGuiThread(const Work &work)
{
    QMetaObject::invokeMethod(QCoreApplication::instance(), work);
}

Button Show(const BoxKind &kind, QWidget *parent, const QString &title, const QString &text,
            QMessageBox::StandardButtons buttons, Button defaultButton)
{
    if (!ZemMsgBox::ShowDialogs(text)) {
        if (kind.logTypeWhenOff) {
            SendFromGuiThread([text, type = *kind.logTypeWhenOff] {
                emit ZemMsgBox::GetInstance()->Log(text, type, false);
            });
        }
        return kind.answerWhenOff;
    }
    Button pressed = QMessageBox::NoButton; // stays when the program ends before anybody could answer
    RunInGuiThread([&] { pressed = kind.show(parent, title, text, buttons, defaultButton); });
    return pressed;
}

} // namespace

ZemMsgBox *ZemMsgBox::GetInstance()
{
    static ZemMsgBox *instance = nullptr;
    if (!instance) {
        instance = new ZemMsgBox;
        // A widget must not outlive the application object.
        qAddPostRoutine([] { delete std::exchange(instance, nullptr); });
    }
    return instance;
}

bool ZemMsgBox::ShowDialogs(const QString &text)
{
    if (getShowDialogs())
        return true;
    SendFromGuiThread([text] { emit GetInstance()->MessageChannel(text); });
    return false;
}

bool ZemMsgBox::getShowDialogs() { return showDialogs || WorkFor::Now() == WorkFor::Click; }

void ZemMsgBox::setShowDialogs(bool show) { showDialogs = show; }

Button ZemMsgBox::information(QWidget *parent, const QString &title, const QString &text,
                              StandardButtons buttons, StandardButton defaultButton)
{
    return Show(informationBox, parent, title, text, buttons, defaultButton);
}

Button ZemMsgBox::question(QWidget *parent, const QString &title, const QString &text,
                           StandardButtons buttons, StandardButton defaultButton)
{
    return Show(questionBox, parent, title, text, buttons, defaultButton);
}

Button ZemMsgBox::warning(QWidget *parent, const QString &title, const QString &text, StandardButtons buttons,
                          StandardButton defaultButton)
{
    return Show(warningBox, parent, title, text, buttons, defaultButton);
}

Button ZemMsgBox::critical(QWidget *parent, const QString &title, const QString &text,
                           StandardButtons buttons, StandardButton defaultButton)
{
    return Show(criticalBox, parent, title, text, buttons, defaultButton);
}

Button ZemMsgBox::information(QWidget *parent, const QString &text, StandardButtons buttons,
                              StandardButton defaultButton)
{
    return information(parent, QGuiApplication::applicationDisplayName(), text, buttons, defaultButton);
}

Button ZemMsgBox::question(QWidget *parent, const QString &text, StandardButtons buttons,
                           StandardButton defaultButton)
{
    return question(parent, QGuiApplication::applicationDisplayName(), text, buttons, defaultButton);
}

Button ZemMsgBox::warning(QWidget *parent, const QString &text, StandardButtons buttons,
                          StandardButton defaultButton)
{
    return warning(parent, QGuiApplication::applicationDisplayName(), text, buttons, defaultButton);
}

Button ZemMsgBox::critical(QWidget *parent, const QString &text, StandardButtons buttons,
                           StandardButton defaultButton)
{
    return critical(parent, QGuiApplication::applicationDisplayName(), text, buttons, defaultButton);
}
