#include "applianceclient/links/vt_vantel_link_pool.h"

#include "applianceclient/links/vt_vantel_link.h"
#include "applianceclient/records/vt_cfg.h"
#include "capturetypes/capture_target.h"

using Link = VtVantelLinkPool::Link;

namespace
{

Link First(const QList<Link> &links, const std::function<bool(const VtVantelLink &)> &matches)
{
    const auto found = std::ranges::find_if(links, [&](const Link &link) { return matches(*link); });
    return found == links.end() ? nullptr : *found;
}

} // namespace

Link VtVantelLinkPool::NewLink(VantelClient *client, VtCfgLink *cfg)
{
    const auto link = std::make_shared<VtVantelLink>(client, cfg);
    const std::lock_guard lock(mutex);
    link->BeginShutDown(shutDownDeadline);
    made.removeIf([](const std::weak_ptr<VtVantelLink> &old) { return old.expired(); });
    made.append(link);
    return link;
}

void VtVantelLinkPool::BeginShutDown(QDeadlineTimer deadline)
{
    std::unique_lock lock(mutex);
    shutDownDeadline = std::min(shutDownDeadline, deadline);
    const QList<std::weak_ptr<VtVantelLink>> all =
        made + QList<std::weak_ptr<VtVantelLink>>(links.cbegin(), links.cend());
    lock.unlock(); // whoever lets go of a link last logs it out
    for (const std::weak_ptr<VtVantelLink> &known : all) {
        if (const Link link = known.lock())
            link->BeginShutDown(deadline);
    }
}

void VtVantelLinkPool::AddVantel(const Link &link)
{
    const std::lock_guard lock(mutex);
    links.removeOne(link);
    links.append(link);
}

bool VtVantelLinkPool::RemoveVantel(const Link &link)
{
    const std::lock_guard lock(mutex);
    return links.removeOne(link);
}

QList<Link> VtVantelLinkPool::GetVantelLinks() const
{
    const std::lock_guard lock(mutex);
    return links;
}

Link VtVantelLinkPool::GetVantelLink(const VtCfgLink *cfg) const
{
    return First(GetVantelLinks(), [&](const VtVantelLink &link) { return link.getCfg() == cfg; });
}

Link VtVantelLinkPool::GetVantelLink(const VtCfgNic *nic) const
{
    return First(GetVantelLinks(),
                 [&](const VtVantelLink &link) { return link.getCfg()->getCfgNic() == nic; });
}

Link VtVantelLinkPool::GetVantelLink(const VtCfgVantel *vantel) const
{
    // Of two logins there, the administrator's may do all that the other may.
    QList<Link> candidates = GetVantelLinks();
    std::ranges::stable_partition(
        candidates, [](const Link &link) { return link->getCfg()->getRole() == VtCfgUser::Administrator; });
    return First(candidates, [&](const VtVantelLink &link) {
        return link.getCfg()->getCfgNic()->getCfgVantel() == vantel;
    });
}

Link VtVantelLinkPool::GetVantelLink(const CaptureTarget &target) const
{
    return First(GetVantelLinks(), [&](const VtVantelLink &link) {
        return link.VantelSerialNr() == target.getDeviceSerialNr();
    });
}
