#include "foundation/widgets/log_window.h"

#include "foundation/app_version.h"
#include "foundation/logging/user_feedback.h"
#include "foundation/post_work.h"
#include "foundation/widgets/zem_log_widget.h"
#include "foundation/widgets/zem_msg_box.h"

LogWindow::LogWindow(QObject *parent) : QObject(parent)
{
    const UserFeedback *feedback = UserFeedback::GetInstance();
    connect(
        feedback, &UserFeedback::ShowLogMessage, this,
        [this](const QString &message, LogMessage::Type type) { Log(message, type); }, Qt::QueuedConnection);
    connect(feedback, &UserFeedback::ShowStatusMessage, this, &LogWindow::ShowStatusMessage,
            Qt::QueuedConnection);
    ConnectPosted(feedback, &UserFeedback::ShowDialogMessage, this, &LogWindow::ShowDialogMessage);
}

LogWindow::~LogWindow() = default;

void LogWindow::setZemLogWidget(ZemLogWidget *newView) { view = newView; }

void LogWindow::Log(const QStringList &lines, LogMessage::Type type)
{
    for (const QString &line : lines)
        Log(line, type);
}

void LogWindow::Log(const QString &text, LogMessage::Type type, bool msgBox)
{
    if (!view)
        return;
    switch (type) {
    case LogMessage::Warning:
    case LogMessage::Error:
    case LogMessage::CriticalError:
        view->Log(text, LogMessage::Type(type), msgBox);
        break;
    default: // debug lines and broadcasts are plain information to the user
        view->Log(text, LogMessage::Info, msgBox);
    }
}

void LogWindow::ShowStatusMessage(const QString &message, qint32, bool sendToLog)
{
    if (sendToLog)
        Log(message);
}

void LogWindow::ShowDialogMessage(const QString &title, const QString &message, quint32 dialogKind,
                                  bool sendToLog)
{
    auto showBox = qOverload<QWidget *, const QString &, const QString &, QMessageBox::StandardButtons,
                             QMessageBox::StandardButton>(&ZemMsgBox::information);
    LogMessage::Type logType = LogMessage::Info;
    if (dialogKind == UserFeedback::Question) {
        showBox = &ZemMsgBox::question;
    } else if (dialogKind == UserFeedback::Warning) {
        showBox = &ZemMsgBox::warning;
        logType = LogMessage::Warning;
    } else if (dialogKind == UserFeedback::Critical) {
        showBox = &ZemMsgBox::critical;
        logType = LogMessage::Error;
    }

    if (sendToLog)
        Log(message, logType);
    showBox(nullptr, title.isEmpty() ? appName : title, message, QMessageBox::Ok, QMessageBox::NoButton);
}
