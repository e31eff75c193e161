#include "applianceclient/links/vt_vantel_link_pool.h"

#include "applianceclient/links/vt_vantel_link.h"
#include "applianceclient/records/vt_cfg.h"

using Link = VtVantelLinkPool::Link;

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
    const QList<Link> all = GetVantelLinks();
    const auto found = std::ranges::find(all, cfg, [](const Link &link) { return link->getCfg(); });
    return found == all.end() ? nullptr : *found;
}
