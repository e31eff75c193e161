#pragma once

#include "applianceclient/discovery/vs_cfg_nic.h"

#include <optional>
#include <stop_token>

// The two ways to learn of an appliance. Each blocks its thread, and touches no record.

/// What an appliance says of itself. It has no interfaces when the reply was of no use.
struct DiscoveryAnswer {
    QString name;
    QString serialNr;
    QList<VsCfgNic> nics;
    QList<QHostAddress> reachedAt;
};

/// Asks the discovery service at one address, twice if need be.
class VtTcpDiscovery
{
public:
    static constexpr quint16 port = 61234;

    static std::optional<DiscoveryAnswer> Run(const QHostAddress &address, std::stop_token cancel);
    static QByteArray MakeTargettedRequest(const QHostAddress &address);
};

/// Looks for appliance software on this machine. It answers when one of its interfaces is up.
class VtLocalDiscovery
{
public:
    static std::optional<DiscoveryAnswer> Run(std::stop_token cancel);
    static bool NicOnline(const VsCfgNic &nic);
};
