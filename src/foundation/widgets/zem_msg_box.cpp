#include "foundation/widgets/zem_msg_box.h"

#include "foundation/hand_over.h"

#include <QApplication>

namespace
{

using Button = QMessageBox::StandardButton;

struct BoxKind {
    Button (*show)(QWidget *, const QString &, const QString &, QMessageBox::StandardButtons, Button);
    ZemLog::MessageType logType; // where nobody sees it
    bool asks = false;
};

const BoxKind informationBox = {&QMessageBox::information, ZemLog::Info};
const BoxKind questionBox = {&QMessageBox::question, ZemLog::Warning, true};
const BoxKind warningBox = {&QMessageBox::warning, ZemLog::Warning};
const BoxKind criticalBox = {&QMessageBox::critical, ZemLog::CriticalError};

// Signals leave from the GUI thread, in the order of the calls, and no caller waits for their receivers.
template <typename Work>
void SendFromGuiThread(const Work &work)
{
    QMetaObject::invokeMethod(QCoreApplication::instance(), work);
}

/// For a text that isn't shown.
void TellScripts(const QString &text)
{
    SendFromGuiThread([text] { emit ZemMsgBox::GetInstance()->MessageChannel(text); });
}

Button Show(const BoxKind &kind, QWidget *parent, const QString &title, const QString &text,
            QMessageBox::StandardButtons buttons, Button defaultButton)
{
    const bool isChoice = kind.asks || buttons != QMessageBox::Ok;
    if (!(isChoice ? WorkFor::CanAsk() : WorkFor::CanTell())) {
        TellScripts(text);
        if (kind.asks && WorkFor::GoesOnUnasked())
            return QMessageBox::Yes;
        const QString line = kind.asks ? text + '\n' + ZemMsgBox::tr("Nobody was there to agree.") : text;
        SendFromGuiThread(
            [line, type = kind.logType] { emit ZemMsgBox::GetInstance()->Log(line, type, false); });
        return kind.asks ? QMessageBox::No : QMessageBox::Ok;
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

bool ZemMsgBox::CanAsk(const QString &text)
{
    const bool can = WorkFor::CanAsk();
    if (!can)
        TellScripts(text);
    return can;
}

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
