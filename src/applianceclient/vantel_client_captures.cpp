// Configuring, starting and following captures.

#include "applianceclient/explained.h"
#include "applianceclient/links/vt_link_choice.h"
#include "applianceclient/vantel_client.h"
#include "capturetypes/capture_state.h"
#include "capturetypes/capture_target.h"

#include <QLocale>

namespace
{
/// The capture units of a target, on the link and the channel that reach them.
struct Units {
    VtVantelLink &link;
    VtGrpcClient &channel;
    unsigned logicalUnit;
    QList<unsigned> indexes;

    unsigned First() const { return indexes.value(0, CaptureTarget::none); }
    /// The logical unit, once for each index.
    QList<unsigned> LogicalUnits() const { return QList<unsigned>(indexes.size(), logicalUnit); }

    /// Up to the first failure.
    ZemRes ForEach(const std::function<ZemRes(unsigned index)> &call) const
    {
        ZemRes result;
        for (qsizetype i = 0; i < indexes.size() && !result.HasError(); ++i)
            result += call(indexes[i]);
        return result;
    }
};

ZemRes On(const VtLinkChoice &links, const CaptureTarget &target,
          const std::function<ZemRes(const Units &)> &call)
{
    const VtLinkChoice::Link link = links.Of(target);
    const std::shared_ptr<VtGrpcClient> channel =
        link->getCfg() ? link->CaptureOf(target.getSession()) : nullptr;
    if (!channel)
        return ZemErrCodes::Failure(
            ZemErrCodes::NoLinkToLogicalUnit,
            VantelClient::tr("No valid link to logical unit %1 on Vantel with serial number %2.")
                .arg(target.getLogicalUnit())
                .arg(target.getDeviceSerialNr()));
    Units units{*link, *channel, target.getLogicalUnit(), {}};
    for (quint32 i = 0; i < target.CaptureUnitIndexCount(); ++i)
        units.indexes.append(target.CaptureUnitIndexAt(i));
    return call(units);
}
} // namespace

ZemRes VantelClient::CaptureRanges(const CaptureTarget &target, const CaptureRangesRequest &request,
                                   CaptureRangesReply &reply)
{
    // The program asks by itself. Whoever leaves the session meanwhile isn't waiting for the answer.
    bool wanted = false;
    const ZemRes result = On(*links, target, [&](const Units &units) {
        const ZemRes asked = units.channel.CaptureRanges(units.logicalUnit, units.First(), request, reply);
        wanted = bool(units.link.CaptureOf(target.getSession()));
        return asked;
    });
    return wanted ? Reported(result) : result;
}

ZemRes VantelClient::SetCaptureConfig(const CaptureTarget &target, const QByteArray &document,
                                      const CaptureConfigVantel *summary)
{
    const ZemRes result = On(*links, target, [&](const Units &units) {
        return units.ForEach([&](unsigned index) {
            return units.channel.SetCaptureConfig(units.logicalUnit, index, document, summary);
        });
    });
    return Reported(Explained(result, ZemErrCodes::CaptureConfigWrite, Shown::InBox));
}

ZemRes VantelClient::GetCaptureConfig(const CaptureTarget &target, CaptureConfigVantel &summary, bool &found)
{
    found = false;
    return On(*links, target, [&](const Units &units) {
        return units.ForEach([&](unsigned index) {
            return units.channel.GetCaptureConfig(units.logicalUnit, index, found, summary);
        });
    });
}

ZemRes VantelClient::CheckDiskLevel(VtVantelLink &link)
{
    qint64 size = 0, used = 0, free = 0;
    qint8 usage = 0;
    const ZemRes result = link.DiskUsage(size, used, free, usage);
    if (!result.HasError() && usage >= 90)
        emit Log(tr("Free disk space on the Vantel is only %1% (%2).")
                     .arg(100 - usage)
                     .arg(QLocale().formattedDataSize(free)),
                 ZemLog::Warning);
    return result;
}

ZemRes VantelClient::CaptureStart(const CaptureTarget &target, bool forced)
{
    const ZemRes result = On(*links, target, [&](const Units &units) {
        const ZemRes disk = CheckDiskLevel(units.link);
        return disk.HasError() ? disk
                               : units.channel.CaptureStart(units.LogicalUnits(), units.indexes, forced);
    });
    return Reported(Explained(result, ZemErrCodes::CaptureStart, Shown::InBox));
}

ZemRes VantelClient::CaptureStop(const CaptureTarget &target)
{
    const ZemRes result = On(*links, target, [](const Units &units) {
        return units.channel.CaptureStop(units.LogicalUnits(), units.indexes);
    });
    return Explained(result, ZemErrCodes::CaptureStop, Shown::InBox);
}

/// Whether somebody has ended the session in which the target's captures ran.
static bool SessionWasEnded(const VtCfg &cfg, const CaptureTarget &target)
{
    const VtCfgLock lock;
    QList<VtCfgLink *> links;
    cfg.GetLinks(links);
    return std::ranges::any_of(links, [&](const VtCfgLink *link) {
        return link->getCfgVantel()->getSerialNr() == target.getDeviceSerialNr() &&
               link->getEndedSessions().contains(target.getSession());
    });
}

ZemRes VantelClient::CaptureState(const CaptureTarget &target, CaptureInfo &info)
{
    const ZemRes result = On(*links, target, [&](const Units &units) {
        return units.channel.CaptureState(units.logicalUnit, units.First(), info);
    });
    if (result.HasError() && SessionWasEnded(cfg, target)) {
        info = {};
        info.setState(CaptureInfo::Done);
        info.setSessionEnded(true);
        return {};
    }
    return Explained(
        result, ZemErrCodes::CaptureStateRead,
        tr("Failed to read capture state for capture unit %1.").arg(target.CaptureUnitIndexAt(0)));
}

ZemRes VantelClient::DeleteCapture(const CaptureTarget &target, bool updateSdf)
{
    const ZemRes result = On(*links, target, [&](const Units &units) {
        return units.channel.DeleteCapture(units.logicalUnit, units.First(), updateSdf);
    });
    return Explained(result, ZemErrCodes::CaptureDelete, Shown::InBox);
}

ZemRes VantelClient::DownloadStart(const CaptureTarget &target)
{
    return On(*links, target, [](const Units &units) {
        return units.channel.DownloadStart(units.logicalUnit, units.First());
    });
}

ZemRes VantelClient::DownloadStop(const CaptureTarget &target)
{
    return On(*links, target, [](const Units &units) {
        return units.channel.DownloadStop(units.logicalUnit, units.First());
    });
}

ZemRes VantelClient::EncodeStop(const CaptureTarget &target)
{
    return On(*links, target,
              [](const Units &units) { return units.channel.EncodeStop(units.logicalUnit, units.First()); });
}
