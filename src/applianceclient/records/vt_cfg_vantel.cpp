#include "applianceclient/records/vt_cfg_vantel.h"

bool VtCfgVantel::getOnline() const
{
    return nics.Find([](auto *nic) { return nic->getOnline(); });
}

VtCfgNic *VtCfgVantel::AddNic(std::unique_ptr<VtCfgNic> nic, bool append)
{
    const VtCfgLock lock;
    if (!append && nics.Count() == 1 && nics.At(0)->getName().isEmpty())
        nics.DropAll();
    nic->setCfgVantel(this);
    return nics.Append(std::move(nic));
}

VtCfgNic *VtCfgVantel::GetNic(const QString &nicName) const
{
    return nics.Find([&](auto *nic) { return nic->getName() == nicName; });
}

VtCfgNic *VtCfgVantel::GetNic(const QHostAddress &address) const
{
    return nics.Find([&](auto *nic) { return nic->getAddress() == address; });
}

QList<VtCfgLink *> VtCfgVantel::getLinks() const
{
    const VtCfgLock lock;
    QList<VtCfgLink *> links;
    for (const VtCfgNic *nic : nics.All())
        nic->GetLinks(links);
    return links;
}

VtCfgLink *VtCfgVantel::GetLink(const QHostAddress &address) const
{
    for (VtCfgLink *link : getLinks())
        if (link->getCfgNic()->getAddress() == address)
            return link;
    return nullptr;
}

bool VtCfgVantel::SessionConnected() const
{
    return std::ranges::any_of(getLinks(), &VtCfgLink::getSessionConnected);
}

bool VtCfgVantel::DeleteLink(VtCfgLink *link)
{
    const VtCfgLock lock;
    for (VtCfgNic *nic : nics.All()) {
        if (!nic->DeleteLink(link))
            continue;
        if (nic->LinkCount() == 0)
            nics.Drop(nic);
        return true;
    }
    return false;
}

VtCfgUser *VtCfgVantel::GetUser(const QString &userName) const
{
    return users.Find([&](auto *user) { return user->getUserName() == userName; });
}

void VtCfgVantel::UpdateUser(const VtCfgUser &account)
{
    for (VtCfgUser *user : users.All())
        if (user->getUserName() == account.getUserName())
            user->UpdateDetails(account);
}

VtCfgSession *VtCfgVantel::SessionByUuid(quint32 uuid) const
{
    return sessions.Find([&](auto *session) { return session->getUuid() == uuid; });
}

void VtCfgVantel::RemoveObsoleteSessions(const QList<quint32> &currentUuids)
{
    const VtCfgLock lock;
    for (VtCfgSession *session : sessions.All())
        if (!currentUuids.contains(session->getUuid()))
            sessions.Drop(session);
}

VtCfgSession *VtCfgVantel::UpdateSessionInfo(std::unique_ptr<VtCfgSession> session)
{
    const VtCfgLock lock;
    if (VtCfgSession *former = SessionByUuid(session->getUuid())) {
        for (VtCfgLogicalUnit *unit : session->getLogicalUnits()) {
            const VtCfgLogicalUnit *formerUnit = former->LogicalUnitByUuid(unit->getUuid());
            if (!formerUnit)
                formerUnit = former->LogicalUnitByName(unit->getName());
            if (formerUnit && !formerUnit->getProjectFileName().isEmpty())
                unit->setProjectFileName(formerUnit->getProjectFileName());
        }
        sessions.Drop(former);
    }
    return sessions.Append(std::move(session));
}

QList<VtCfgSession *> VtCfgVantel::ConnectedSessions() const
{
    const VtCfgLock lock;
    QList<VtCfgSession *> connected;
    for (const VtCfgLink *link : getLinks())
        if (link->getSessionConnected())
            connected.append(link->HeldSession());
    return connected;
}
