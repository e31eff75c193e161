#pragma once

#include "applianceclient/discovery/discovery_probes.h"
#include "applianceclient/records/vt_cfg.h"
#include "foundation/logging/zem_log.h"

#include <QSet>

/// One run of the discovery: asks all known addresses at once, and brings the records up to date.
class VtDiscovery : public LoggingQObject
{
    Q_OBJECT

public:
    VtDiscovery(VtCfg *cfg, LoggingQObject *parent) : LoggingQObject(parent), cfg(cfg) {}

    /// Returns when the slowest probe is over. Records change and signals come in the caller's thread, as the
    /// answers arrive; the GUI thread delivers events meanwhile.
    void Run(std::stop_token cancel = {});

    /// Enters one answer into the records.
    void AddServer(const DiscoveryAnswer &answer);

signals:
    /// The state of this link's interface has been set.
    void DiscoveredServer(VtCfgLink *link);

private:
    void DiscoverServers(const QList<VtCfgNic *> &asked, std::stop_token cancel);
    VtCfgVantel *RecordFor(const DiscoveryAnswer &answer, const QHostAddress &address);
    VtCfgNic *AddNic(const DiscoveryAnswer &answer, const VsCfgNic &reported);
    void CleanupServers(const QList<VtCfgNic *> &asked);
    void Announce(const VtCfgNic *nic);

    VtCfg *cfg;
    QSet<const VtCfgNic *> found;   // some answer lists it
    QSet<const VtCfgNic *> reached; // an answer came through it
};
