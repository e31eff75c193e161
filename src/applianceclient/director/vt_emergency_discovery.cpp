#include "applianceclient/director/vt_emergency_discovery.h"

#include "applianceclient/director/director_channel.h"
#include "applianceclient/records/vt_cfg.h"
#include "foundation/hand_over.h"

#include <QCoreApplication>
#include <thread>

namespace
{

constexpr int attempts = 3;

QList<QHostAddress> KnownAddresses(VtCfg &cfg)
{
    const VtCfgLock lock;
    QList<VtCfgNic *> nics;
    cfg.GetNics(nics);
    QList<QHostAddress> addresses;
    for (const VtCfgNic *nic : std::as_const(nics)) {
        if (!addresses.contains(nic->getAddress()))
            addresses.append(nic->getAddress());
    }
    return addresses;
}

} // namespace

void VtEmergencyDiscovery::Run()
{
    const QList<QHostAddress> addresses = KnownAddresses(*cfg);
    const auto pingAll = [&] {
        // A thread for each: they only wait, and a pool would put the silent ones in series.
        std::vector<std::jthread> pings;
        for (const QHostAddress &address : addresses)
            pings.emplace_back([this, address] { PingServer(address); });
    };
    RunBesideGuiThread(pingAll, WaitEvents::All);
    QCoreApplication::sendPostedEvents(nullptr, QEvent::MetaCall);
}

void VtEmergencyDiscovery::PingServer(const QHostAddress &address)
{
    QString name;
    QString serialNumber;
    for (int attempt = 0; attempt < attempts; ++attempt) {
        if (!DirectorChannel(address).Ping(&name, &serialNumber).HasError()) {
            emit DiscoveredServer(address.toString(), name, serialNumber);
            return;
        }
    }
}
