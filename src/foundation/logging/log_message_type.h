#pragma once

#include <QMetaType>

/// What kind of line the log shows. Elsewhere it goes by the name ZemLog::MessageType.
struct LogMessage {
    enum Type { Info = 0, Warning = 1, Error = 2, CriticalError = 3, Debug = 4, Broadcast = 5, TypeCount };
};

Q_DECLARE_METATYPE(LogMessage::Type)
