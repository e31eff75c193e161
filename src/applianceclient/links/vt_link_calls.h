#pragma once

#include "applianceclient/transport/vt_grpc_client.h"

#include <mutex>

/// The calls that a link only passes on, and which of its channels carries each. Their arguments and results
/// are those of VtGrpcClient. A call keeps its channel alive, whatever becomes of the link meanwhile.
class VtLinkCalls
{
public:
    // The USB probe.
    ZemRes GetUsbRuvirState(auto &&...args) { return Control()->GetUsbRuvirState(args...); }
    ZemRes GetUsbRuvirInfo(auto &&...args) { return Control()->GetUsbRuvirInfo(args...); }
    ZemRes UsbRuvirEventAck(auto &&...args) { return Control()->UsbRuvirEventAck(args...); }
    ZemRes KeepAlive(auto &&...args) { return Control()->KeepAlive(args...); }
    ZemRes ProgramFlash(auto &&...args) { return Control()->ProgramFlash(args...); }

    // Sessions.
    ZemResV<unsigned> SessionNewUuid() { return Control()->SessionNewUuid(); }
    ZemResV<int> SessionCount() { return Control()->SessionCount(); }
    auto GetSessionInfoByIndex(unsigned index) { return Control()->GetSessionInfoByIndex(index); }
    auto GetSessionInfoByUuid(unsigned uuid) { return Control()->GetSessionInfoByUuid(uuid); }
    ZemRes SessionUpdate(const VtCfgSession *session) { return Control()->SessionUpdate(session); }
    ZemRes SessionAddRemove(bool add, const VtCfgSession *session)
    {
        return add ? Control()->SessionAdd(session) : Control()->SessionRemove(session);
    }

    // Files and folders.
    ZemRes FileOpen(auto &&...args) { return Control()->FileOpen(args...); }
    ZemRes FileClose(auto &&...args) { return Control()->FileClose(args...); }
    ZemRes FileIsOpen(auto &&...args) { return Control()->FileIsOpen(args...); }
    ZemRes FileSize(auto &&...args) { return Control()->FileSize(args...); }
    ZemRes FileExists(auto &&...args) { return Control()->FileExists(args...); }
    ZemRes FileRemove(auto &&...args) { return Control()->FileRemove(args...); }
    ZemRes FileRead(auto &&...args) { return Control()->FileRead(args...); }
    ZemRes FileWrite(auto &&...args) { return Control()->FileWrite(args...); }
    ZemRes FileMap(auto &&...args) { return Control()->FileMap(args...); }
    ZemRes FileMapBurst(auto &&...args) { return Control()->FileMapBurst(args...); }
    ZemRes DirInfo(auto &&...args) { return Control()->DirInfo(args...); }
    ZemRes DiskUsage(auto &&...args) { return Control()->DiskUsage(args...); }
    ZemRes GetFolderInfo(auto &&...args) { return Control()->GetFolderInfo(args...); }
    ZemRes RemoveFile(auto &&...args) { return Control()->RemoveFile(args...); }
    ZemRes DownloadFile(auto &&...args) { return Control()->DownloadFile(args...); }
    ZemRes DownloadFileAbort() { return Control()->DownloadFileAbort(); }
    ZemRes StreamFile(auto &&...args) { return Control()->StreamFile(args...); }
    ZemRes StreamFileAbort() { return Control()->StreamFileAbort(); }

    // Signal databases.
    ZemRes SdfExpandBus(auto &&...args) { return Control()->SdfExpandBus(args...); }
    ZemRes SdfCreateBus(auto &&...args) { return Control()->SdfCreateBus(args...); }
    ZemRes SdfSwapBus(auto &&...args) { return Control()->SdfSwapBus(args...); }
    ZemRes SdfExport(auto &&...args) { return Control()->SdfExport(args...); }
    ZemRes SdfExportAbort() { return Control()->SdfExportAbort(); }

    // Capture memory and registers.
    ZemRes LinkMemoryAllocation(auto &&...args) { return Capture()->LinkMemoryAllocation(args...); }
    ZemRes MmrWrite(auto &&...args) { return Capture()->MmrWrite(args...); }
    ZemRes MmrRead(auto &&...args) { return Capture()->MmrRead(args...); }
    ZemRes MmrAccessRuvir(auto &&...args) { return Capture()->MmrAccessRuvir(args...); }
    ZemRes MmrAccessIp(auto &&...args) { return Capture()->MmrAccessIp(args...); }

    // Transceiver tests.
    ZemRes ConfigIbert(auto &&...args) { return Capture()->ConfigIbert(args...); }
    ZemRes ControlIbert(auto &&...args) { return Capture()->ControlIbert(args...); }
    ZemRes ReqIbertState(auto &&...args) { return Capture()->ReqIbertState(args...); }
    ZemRes EyeScanControl(auto &&...args) { return Capture()->EyeScanControl(args...); }
    ZemRes EyeScanValue(auto &&...args) { return Capture()->EyeScanValue(args...); }

protected:
    using Channel = std::shared_ptr<VtGrpcClient>;

    Channel Control() const
    {
        const std::lock_guard lock(mutex);
        return OrClosed(control);
    }
    Channel Capture() const
    {
        const std::lock_guard lock(mutex);
        return OrClosed(capture);
    }
    /// Never null: in place of a missing channel stands one on which every call fails as not connected.
    static Channel OrClosed(const Channel &channel)
    {
        return channel ? channel : std::make_shared<VtGrpcClient>();
    }

    struct Session {
        unsigned uuid = 0;
        unsigned capturePort = 0;
        Channel capture = {}; // null as soon as it is being left
    };

    mutable std::mutex mutex; // guards the channels and the link's state; never held during a call
    Channel control;
    Channel capture;         // of the session that was taken last, until that is left
    QList<Session> sessions; // that the link has taken and not left; the latest is the first
};
