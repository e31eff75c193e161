#include "applianceclient/links/vt_link_choice.h"

#include "applianceclient/records/vt_cfg_vantel.h"
#include "capturetypes/capture_target.h"
#include "capturetypes/remote_path.h"
#include "foundation/system/probe_server.h"

using Link = VtLinkChoice::Link;

Link VtLinkChoice::OrNone(const Link &link)
{
    return link ? link : std::make_shared<VtVantelLink>(nullptr, nullptr);
}

Link VtLinkChoice::Of(const VtCfgLink *record) const
{
    const Link own = pool.GetVantelLink(record);
    return OrNone(own || !record ? own : pool.GetVantelLink(record->getCfgNic()));
}

Link VtLinkChoice::Of(const VtCfgVantel *vantel, const VtCfgSession *session) const
{
    for (const Link &link : pool.GetVantelLinks())
        if (session && link->getCfg()->getCfgVantel() == vantel &&
            link->getTakenSession() == session->getUuid())
            return link;
    // An administrator may have logged in beside a user who is still there.
    const std::lock_guard lock(mutex);
    for (const VtCfgLink *record : used) {
        if (const Link link = pool.GetVantelLink(record); link && record->getCfgVantel() == vantel)
            return link;
    }
    return OrNone(pool.GetVantelLink(vantel));
}

Link VtLinkChoice::Of(const CaptureTarget &target) const
{
    for (const Link &link : pool.GetVantelLinks()) {
        const std::optional<unsigned> taken = link->getTakenSession();
        if (!taken || link->VantelSerialNr() != target.getDeviceSerialNr())
            continue;
        const VtCfgSession *session = link->getCfg()->getCfgVantel()->SessionByUuid(*taken);
        if (session && session->LogicalUnitByUuid(target.getLogicalUnit()))
            return link;
    }
    return OrNone(pool.GetVantelLink(target));
}

std::pair<Link, QString> VtLinkChoice::OfFile(const QString &name) const
{
    const auto [appliance, path] = RemotePath::FromName(name);
    return {appliance.isEmpty() ? Current()
                                : Of(CaptureTarget(appliance, CaptureTarget::none, CaptureTarget::none)),
            path};
}

Link VtLinkChoice::Current() const
{
    const QHostAddress probeServer(ProbeServer::Address());
    const auto rank = [&](const Link &link) {
        return std::pair(link->getCfg()->getCfgNic()->getAddress() == probeServer, !link->getTakenSession());
    };
    const std::lock_guard lock(mutex);
    Link best;
    for (const VtCfgLink *record : used) {
        const Link link = pool.GetVantelLink(record);
        if (link && (!best || rank(link) < rank(best)))
            best = link;
    }
    return OrNone(best);
}

void VtLinkChoice::NoteUsed(const Link &link)
{
    const std::lock_guard lock(mutex);
    used.removeOne(link->getCfg());
    used.prepend(link->getCfg());
}

quint32 VtLinkChoice::AddFile(const OpenFile &file)
{
    const std::lock_guard lock(mutex);
    files.insert(++lastFileNumber, file);
    return lastFileNumber;
}

VtLinkChoice::OpenFile VtLinkChoice::File(quint32 number) const
{
    const std::lock_guard lock(mutex);
    const OpenFile file = files.value(number);
    return {OrNone(file.link), file.handle};
}

VtLinkChoice::OpenFile VtLinkChoice::TakeFile(quint32 number)
{
    const std::lock_guard lock(mutex);
    const OpenFile file = files.take(number);
    return {OrNone(file.link), file.handle};
}

ZemRes VtLinkChoice::During(Transfer kind, const Link &link, const std::function<ZemRes()> &transfer)
{
    std::unique_lock lock(mutex);
    transfers.prepend({kind, link});
    lock.unlock();
    const ZemRes result = transfer();
    lock.lock();
    transfers.removeOne(std::pair(kind, link));
    return result;
}

Link VtLinkChoice::Running(Transfer kind) const
{
    const std::lock_guard lock(mutex);
    for (const auto &[running, link] : transfers)
        if (running == kind)
            return link;
    return nullptr;
}

Link VtLinkChoice::Of(Transfer kind) const
{
    const Link link = Running(kind);
    return link ? link : Current();
}
