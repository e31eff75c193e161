#pragma once

#include "foundation/logging/zem_log.h"

class QHostAddress;
class VtCfg;

/// The recovery scan: finds the known appliances through their director service, which still answers when the
/// management software is down. It changes no record.
class VtEmergencyDiscovery : public LoggingQObject
{
    Q_OBJECT

public:
    VtEmergencyDiscovery(VtCfg *cfg, LoggingQObject *parent) : LoggingQObject(parent), cfg(cfg) {}

    /// Asks all addresses at once, and returns when each has answered or used up its attempts: after about
    /// three seconds at most. The GUI thread delivers events meanwhile, the last of the signals too.
    void Run();

signals:
    /// Once for each address that answers, in a thread of the scan.
    void DiscoveredServer(const QString &address, const QString &vantelName, const QString &serialNumber);

private:
    void PingServer(const QHostAddress &address);

    VtCfg *cfg;
};
