#include "applianceclient/discovery/vt_discovery.h"

#include "foundation/hand_over.h"

#include <QThreadPool>

namespace
{
/// Takes the outcomes of the probes from their threads to that of the run.
class Arrivals
{
public:
    struct Outcome {
        std::optional<DiscoveryAnswer> answer;
        bool fromNetwork = false;
    };

    void Add(const Outcome &outcome)
    {
        const std::lock_guard lock(mutex);
        outcomes.append(outcome);
        arrived.MarkDone();
    }

    Outcome Next()
    {
        arrived.Wait();
        const std::lock_guard lock(mutex);
        if (outcomes.size() == 1)
            arrived = HandOver();
        return outcomes.takeFirst();
    }

private:
    std::mutex mutex;
    QList<Outcome> outcomes;
    HandOver arrived; // done while there are outcomes
};
} // namespace

void VtDiscovery::Run(std::stop_token cancel)
{
    found.clear();
    reached.clear();
    QList<VtCfgNic *> asked;
    cfg->GetNics(asked);
    DiscoverServers(asked, cancel);
    if (!cancel.stop_requested())
        CleanupServers(asked);
}

void VtDiscovery::DiscoverServers(const QList<VtCfgNic *> &asked, std::stop_token cancel)
{
    QSet<QHostAddress> addresses;
    for (const VtCfgNic *nic : asked)
        addresses.insert(nic->getAddress());
    addresses.remove(QHostAddress());

    Arrivals arrivals;
    QThreadPool probes; // they only wait, so each has a thread
    const int count = int(addresses.size()) + 1;
    probes.setMaxThreadCount(count);
    for (const QHostAddress &address : std::as_const(addresses))
        probes.start([&, address] { arrivals.Add({VtTcpDiscovery::Run(address, cancel), true}); });
    probes.start([&] { arrivals.Add({VtLocalDiscovery::Run(cancel), false}); });

    for (int i = 0; i < count; ++i) {
        const Arrivals::Outcome outcome = arrivals.Next();
        if (!outcome.answer)
            continue;
        if (outcome.fromNetwork)
            emit Log("Received server discovery reply.");
        AddServer(*outcome.answer);
    }
}

void VtDiscovery::AddServer(const DiscoveryAnswer &answer)
{
    QList<const VtCfgNic *> entered;
    {
        const VtCfgLock lock;
        for (const VsCfgNic &reported : answer.nics)
            entered.append(AddNic(answer, reported));
    }
    for (const VtCfgNic *nic : std::as_const(entered))
        Announce(nic);
}

/// The serial number is the identity. A record without one was added by its address.
VtCfgVantel *VtDiscovery::RecordFor(const DiscoveryAnswer &answer, const QHostAddress &address)
{
    if (VtCfgVantel *holder = cfg->GetVantel(address)) {
        if (holder->getSerialNr().isEmpty() || holder->getSerialNr() == answer.serialNr)
            return holder;
        holder->DeleteNic(holder->GetNic(address));
        if (holder->NicCount() == 0)
            cfg->DeleteVantel(holder);
    }
    VtCfgVantel *known = answer.serialNr.isEmpty() ? nullptr : cfg->GetVantel(answer.serialNr);
    return known ? known : cfg->AddVantel(std::make_unique<VtCfgVantel>());
}

VtCfgNic *VtDiscovery::AddNic(const DiscoveryAnswer &answer, const VsCfgNic &reported)
{
    VtCfgVantel *vantel = RecordFor(answer, reported.getAddress());
    vantel->setName(answer.name);
    vantel->setSerialNr(answer.serialNr);

    // A moved interface that the user added again by its address is listed twice: the newer one is meant.
    VtCfgNic *nic = vantel->GetNic(reported.getAddress());
    if (VtCfgNic *named = vantel->GetNic(reported.getName());
        named && (!nic || nic->getName() != reported.getName()))
        nic = named;
    if (!nic) {
        nic = vantel->AddNic(std::make_unique<VtCfgNic>(vantel), false);
        nic->AddLink(std::make_unique<VtCfgLink>(nic), false);
    }
    nic->setName(reported.getName());
    nic->setAddress(reported.getAddress());
    nic->setSubnet(reported.getSubnet());
    nic->setGateway(reported.getGateway());
    nic->setFixedAddress(reported.getFixedAddress());
    nic->setOnline(true);
    found.insert(nic);
    if (answer.reachedAt.contains(reported.getAddress())) {
        nic->setAccessible(true);
        reached.insert(nic);
    }
    cfg->MergeVantels();
    return nic;
}

void VtDiscovery::CleanupServers(const QList<VtCfgNic *> &asked)
{
    QList<VtCfgNic *> nics;
    cfg->GetNics(nics);
    for (VtCfgNic *nic : std::as_const(nics)) {
        // Of one that was added meanwhile this run knows nothing.
        if (reached.contains(nic) || !(found.contains(nic) || asked.contains(nic)))
            continue;
        nic->setOnline(found.contains(nic));
        nic->setAccessible(false);
        Announce(nic);
    }
}

void VtDiscovery::Announce(const VtCfgNic *nic)
{
    QList<VtCfgLink *> links;
    nic->GetLinks(links);
    for (VtCfgLink *link : std::as_const(links))
        emit DiscoveredServer(link);
}
