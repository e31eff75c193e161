#include "applianceclient/links/vt_link_choice.h"

#include "applianceclient/records/vt_cfg_vantel.h"
#include "capturetypes/capture_target.h"
#include "foundation/system/probe_server.h"

using Link = VtLinkChoice::Link;

Link VtLinkChoice::OrNone(const Link &link)
{
    return link ? link : std::make_shared<VtVantelLink>(nullptr, nullptr);
}

Link VtLinkChoice::First(const std::function<bool(const VtVantelLink &)> &matches) const
{
    const QList<Link> links = pool.GetVantelLinks();
    const auto found = std::ranges::find_if(links, [&](const Link &link) { return matches(*link); });
    return found == links.end() ? nullptr : *found;
}

Link VtLinkChoice::Of(const VtCfgLink *record) const { return OrNone(pool.GetVantelLink(record)); }

Link VtLinkChoice::Of(const VtCfgVantel *vantel, const VtCfgSession &session) const
{
    return OrNone(First([&](const VtVantelLink &link) {
        return link.getCfg()->getCfgVantel() == vantel && link.getSessions().startsWith(session.getUuid());
    }));
}

Link VtLinkChoice::Of(const CaptureTarget &target) const
{
    return OrNone(First([&](const VtVantelLink &link) {
        return link.VantelSerialNr() == target.getDeviceSerialNr() && link.CaptureOf(target.getSession());
    }));
}

Link VtLinkChoice::Of(const VtCfgVantel *vantel) const
{
    const auto leadsThere = [&](const VtVantelLink &link) { return link.getCfg()->getCfgVantel() == vantel; };
    const Link administrators = First([&](const VtVantelLink &link) {
        return leadsThere(link) && link.getCfg()->getRole() == VtCfgUser::Administrator;
    });
    return OrNone(administrators ? administrators : First(leadsThere));
}

Link VtLinkChoice::LastUsed(const QString &serialNr) const
{
    const QHostAddress probeServer(ProbeServer::Address());
    Link best;
    const auto rank = [&](const Link &link) {
        return std::tuple(link->getCfg()->getCfgNic()->getAddress() != probeServer,
                          !link->getSessions().isEmpty(), link->getLastUse());
    };
    for (const Link &link : pool.GetVantelLinks()) // in the order of their logins
        if ((serialNr.isEmpty() || link->VantelSerialNr() == serialNr) && (!best || rank(link) >= rank(best)))
            best = link;
    return OrNone(best);
}

void VtLinkChoice::NoteUsed(const Link &link) { link->setLastUse(++uses); }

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
