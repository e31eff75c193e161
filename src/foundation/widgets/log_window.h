#pragma once

#include "foundation/logging/log_message_type.h"

#include <QObject>
#include <QPointer>

class ZemLogWidget;

/// Where the parts of the program send their log lines: hands them to the log view of the main window.
/// Without a view, lines are dropped.
///
/// Also shows what components leave for the user at UserFeedback, so a program has one of these.
class LogWindow : public QObject
{
    Q_OBJECT

public:
    explicit LogWindow(QObject *parent = nullptr);
    ~LogWindow() override;

    void setZemLogWidget(ZemLogWidget *newView);

    void Log(const QStringList &lines, LogMessage::Type type);

public slots:
    /// The type is a ZemLog::MessageType.
    void Log(const QString &text, LogMessage::Type type = LogMessage::Info, bool msgBox = false);

private:
    void ShowStatusMessage(const QString &message, qint32 timeout, bool sendToLog);
    void ShowDialogMessage(const QString &title, const QString &message, quint32 dialogKind, bool sendToLog);

    QPointer<ZemLogWidget> view;
};
