#pragma once

#include "foundation/logging/log_message_type.h"

#include <QObject>

/// Where any component, in any thread, leaves a message for the user by emitting a signal.
///
/// It knows no window: whoever has one connects to the signals, queued, and shows what they carry.
class UserFeedback : public QObject
{
    Q_OBJECT

public:
    enum DialogKind : quint32 { Information = 0, Question = 1, Warning = 2, Critical = 3 };

    static UserFeedback *GetInstance();

signals:
    /// The type is a ZemLog::MessageType.
    void ShowLogMessage(const QString &message, LogMessage::Type type = LogMessage::Info);
    /// The time is in milliseconds.
    void ShowStatusMessage(const QString &message, qint32 timeout, bool sendToLog);
    void ShowDialogMessage(const QString &title, const QString &message, quint32 dialogKind, bool sendToLog);

private:
    UserFeedback() = default;
};
