#pragma once

#include "foundation/logging/zem_log.h"

#include <QUuid>

/// Serves automation clients once it is started. When it can't start, it says so in the log and asks the
/// program to end with 1.
class PythonIntf : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    /// Takes a free port and reports it for the console with this identifier.
    virtual void Start(const QUuid &consoleUuid) = 0;
    virtual void Start(quint32 port) = 0;
    /// The program closes: no command runs any more, and the clients that wait for that are told.
    virtual void Close() = 0;
    /// Tells the clients that follow the link to the debug core.
    virtual void SendLinkState(quint32 slotNr, quint32 connectorNr, bool linkUp) = 0;

signals:
    void Log(const QString &text, ZemLog::MessageType type, bool msgBox);
    void CloseApp(int exitCode);
};
