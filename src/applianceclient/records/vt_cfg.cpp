#include "applianceclient/records/vt_cfg.h"

VtCfgVantel *VtCfg::AddVantel(std::unique_ptr<VtCfgVantel> vantel)
{
    const VtCfgLock lock;
    RemoveVantel(vantel->getSerialNr());
    return vantels.Append(std::move(vantel));
}

void VtCfg::RemoveVantel(const QString &serialNr)
{
    if (!serialNr.isEmpty())
        vantels.Drop(GetVantel(serialNr));
}

VtCfgVantel *VtCfg::GetVantel(const QString &serialNr) const
{
    return vantels.Find([&](auto *vantel) { return vantel->getSerialNr() == serialNr; });
}

VtCfgVantel *VtCfg::GetVantel(const QHostAddress &address) const
{
    return vantels.Find([&](auto *vantel) { return vantel->GetNic(address) != nullptr; });
}

void VtCfg::GetNics(QList<VtCfgNic *> &list) const
{
    const VtCfgLock lock;
    for (const VtCfgVantel *vantel : vantels.All())
        vantel->GetNics(list);
}

void VtCfg::GetLinks(QList<VtCfgLink *> &list) const
{
    const VtCfgLock lock;
    for (const VtCfgVantel *vantel : vantels.All())
        vantel->GetLinks(list);
}

bool VtCfg::DeleteLink(VtCfgLink *link)
{
    const VtCfgLock lock;
    for (VtCfgVantel *vantel : vantels.All()) {
        if (!vantel->DeleteLink(link))
            continue;
        if (vantel->NicCount() == 0)
            vantels.Drop(vantel);
        return true;
    }
    return false;
}

void VtCfg::MergeVantels()
{
    const VtCfgLock lock;
    for (VtCfgVantel *vantel : vantels.All()) {
        VtCfgVantel *first = GetVantel(vantel->getSerialNr());
        if (first != vantel && !vantel->getSerialNr().isEmpty())
            MergeVantels(first, vantel);
    }
}

void VtCfg::MergeVantels(VtCfgVantel *first, VtCfgVantel *second)
{
    const VtCfgLock lock;
    const auto [kept, dropped] = first->getOnline() ? std::pair(first, second) : std::pair(second, first);
    for (VtCfgNic *nic : dropped->getNics())
        kept->AddNic(dropped->TakeNic(nic), true);
    vantels.Drop(dropped);
    kept->SortNics();
}
