// The probe, the registers, and the tests of the transceivers.

#include "applianceclient/commands/vs_eye_scan.h"
#include "applianceclient/commands/vs_ibert.h"
#include "applianceclient/explained.h"
#include "applianceclient/links/vt_link_choice.h"
#include "applianceclient/transport/eye_scan_proxy.h"
#include "applianceclient/vantel_client.h"

using LinkCall = std::function<ZemRes(VtVantelLink &link)>;

/// These come from timers and events, which may be late: without a login there is nothing to do.
static ZemRes IfLoggedIn(const VtLinkChoice::Link &link, const LinkCall &call)
{
    return link->getCfg() ? call(*link) : ZemRes();
}

ZemRes VantelClient::KeepAlive(VtCfgLink *record, KeepAliveKind kind)
{
    return IfLoggedIn(links->Of(record), [&](VtVantelLink &link) {
        const ZemRes result = link.KeepAlive(kind);
        if (kind == KeepAliveKind::HeartBeat &&
            result.HasError()) // the server is lost: nobody shall go on waiting for it
            link.BeginShutDown(QDeadlineTimer(std::chrono::seconds(2)));
        return result;
    });
}

ZemRes VantelClient::GetUsbRuvirState(VtCfgLink *record, bool &connected, bool &inUse, QString &name,
                                      quint32 &vendorId, quint32 &productId)
{
    return IfLoggedIn(links->Of(record), [&](VtVantelLink &link) {
        const ZemRes result = link.GetUsbRuvirState(connected, inUse, name, vendorId, productId);
        Reported(SaveCfg());
        return result;
    });
}

ZemRes VantelClient::GetUsbRuvirInfo(VtCfgLink *record, QString &serialNumber, quint32 &fpgaRevision,
                                     quint32 &fpgaBuild, bool &isPageFactory, bool &isPageGolden)
{
    return IfLoggedIn(links->Of(record), [&](VtVantelLink &link) {
        const ZemRes result =
            link.GetUsbRuvirInfo(serialNumber, fpgaRevision, fpgaBuild, isPageFactory, isPageGolden);
        Reported(SaveCfg());
        return result;
    });
}

ZemRes VantelClient::UsbRuvirEventAck(VtCfgLink *record, bool attached, bool detached)
{
    return IfLoggedIn(links->Of(record),
                      [&](VtVantelLink &link) { return link.UsbRuvirEventAck(attached, detached); });
}

ZemRes VantelClient::ProgramFlash(VtCfgLink *record, quint32 target, quint32 offset, const QByteArray *data)
{
    return links->Of(record)->ProgramFlash(target, offset, data);
}

/// A register access names no appliance, and must never reach the wrong one.
static ZemRes OnOnlyLink(const VtVantelLinkPool &pool, const LinkCall &call)
{
    const QList<VtVantelLinkPool::Link> links = pool.GetVantelLinks();
    if (links.size() != 1)
        return ZemErrCodes::Failure(links.isEmpty() ? ZemErrCodes::NotConnected
                                                    : ZemErrCodes::SeveralConnected);
    return call(*links.first());
}

ZemRes VantelClient::MmrWrite(quint32 address, quint32 value, quint32 mask)
{
    return OnOnlyLink(*pool, [&](VtVantelLink &link) { return link.MmrWrite(address, value, mask); });
}

ZemRes VantelClient::MmrRead(quint32 address, quint32 &value)
{
    return OnOnlyLink(*pool, [&](VtVantelLink &link) { return link.MmrRead(address, value); });
}

ZemRes VantelClient::MmrAccessRuvir(quint32 bank, quint32 index, quint32 type, quint32 mode, quint32 address,
                                    quint32 &data, quint32 mask)
{
    return Reported(OnOnlyLink(*pool, [&](VtVantelLink &link) {
        return link.MmrAccessRuvir(bank, index, type, mode, address, data, mask);
    }));
}

ZemRes VantelClient::MmrAccessIp(quint32 linkIndex, quint32 type, quint32 mode, quint32 address,
                                 quint32 &data, quint32 mask)
{
    return Reported(OnOnlyLink(*pool, [&](VtVantelLink &link) {
        return link.MmrAccessIp(linkIndex, type, mode, address, data, mask);
    }));
}

/// Gives the call the first logical unit of the session that the link holds.
static ZemRes OnTestedUnit(const VtLinkChoice::Link &link,
                           const std::function<ZemRes(VtVantelLink &link, unsigned unit)> &call)
{
    if (!link->getCfg())
        return ZemErrCodes::Failure(ZemErrCodes::NotConnected);
    const VtCfgSession *session = link->getCfg()->getCfgVantel()->SessionByUuid(link->getSessions().value(0));
    const VtCfgLogicalUnit *unit = session ? session->LogicalUnitByIndex(0) : nullptr;
    return unit ? call(*link, unit->getUuid()) : ZemErrCodes::Failure(ZemErrCodes::NoLinkToLogicalUnit);
}

ZemRes VantelClient::ConfigIbert(VtCfgLink *record, VsCmdConfigIbert &request)
{
    return OnTestedUnit(links->Of(record), [&](VtVantelLink &link, unsigned unit) {
        request.setLinkUuid(unit);
        return link.ConfigIbert(request);
    });
}

ZemRes VantelClient::ControlIbert(VtCfgLink *record, VsCmdControlIbert &request)
{
    return OnTestedUnit(links->Of(record), [&](VtVantelLink &link, unsigned unit) {
        request.setLinkUuid(unit);
        return link.ControlIbert(request);
    });
}

ZemRes VantelClient::ReqIbertState(VtCfgLink *record, VsCmdIbertState &request, VsIbertState &state)
{
    return OnTestedUnit(links->Of(record), [&](VtVantelLink &link, unsigned unit) {
        request.setLinkUuid(unit);
        return link.ReqIbertState(request, state);
    });
}

ZemRes VantelClient::EyeScanControl(VtCfgLink *record, VsCmdEyeScanControl &request)
{
    return OnTestedUnit(links->Of(record), [&](VtVantelLink &link, unsigned unit) {
        return link.EyeScanControl(unit, request);
    });
}

ZemRes VantelClient::EyeScanValue(VtCfgLink *record, quint32 channelIndex, EyeScanProxy *proxy,
                                  std::stop_token cancel)
{
    const ZemRes result = OnTestedUnit(links->Of(record), [&](VtVantelLink &link, unsigned unit) {
        return link.EyeScanValue(unit, channelIndex, proxy, cancel);
    });
    // Once the stream has started, no command waits for its result any more.
    if (result.HasError() && proxy->getStarted() && !cancel.stop_requested() && !ending.stop_requested())
        emit Log(tr("The eye scan of channel %1 broke off.").arg(channelIndex + 1), ZemLog::Error);
    return result;
}
