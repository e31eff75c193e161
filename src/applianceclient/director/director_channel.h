#pragma once

#include "applianceclient/director/vt_emergency_restart.h"

class QIODevice;

/// A connection of its own to the director service at one address. The calls block.
class DirectorChannel
{
public:
    /// Takes one line of the appliance's report.
    using Report = std::function<void(const QString &line, ZemLog::MessageType type)>;

    /// After a cancel the running call fails at once, and so does each later one.
    explicit DirectorChannel(const QHostAddress &address, std::stop_token cancel = {});
    ~DirectorChannel();

    /// Takes a second at most.
    ZemRes Ping(QString *name = nullptr, QString *serialNumber = nullptr);
    /// An appliance that goes down before it has said so has done what was asked.
    ZemRes Restart(VtEmergencyRestart::RestartType type, int delay, const QString &userName,
                   const QByteArray &password, const Report &report);
    /// Sends the rest of an open file. Calls onSent before it waits for what the appliance makes of it.
    ZemRes SystemUpdate(QIODevice &package, bool dryRun, const Report &report,
                        const std::function<void()> &onSent);

private:
    struct Service;
    const std::unique_ptr<Service> service;
};
