#pragma once

#include "foundation/logging/zem_log.h"

#include <QHostAddress>
#include <stop_token>

/// One recovery action on one appliance, through its director service. What the appliance tells of its
/// progress goes to the log.
class VtEmergencyRestart : public LoggingQObject
{
    Q_OBJECT

public:
    enum RestartType : qint32 { RestartSoftware = 0, Reboot = 1, Shutdown = 2 };

    explicit VtEmergencyRestart(LoggingQObject *parent) : LoggingQObject(parent) {}

    void setRestartType(RestartType value) { restartType = value; }
    void setAddress(const QHostAddress &value) { address = value; }
    void setDelay(int value) { delay = value; }
    /// Of an administrator.
    void setUserName(const QString &value) { userName = value; }
    /// Hashed already.
    void setPassword(const QByteArray &value) { password = value; }

    /// Returns when the appliance has ended its report. The GUI thread delivers all events meanwhile.
    ZemRes Run(std::stop_token cancel = {});

private:
    ZemRes RunThread(std::stop_token cancel);

    RestartType restartType = RestartSoftware;
    QHostAddress address;
    int delay = 0;
    QString userName;
    QByteArray password;
};
