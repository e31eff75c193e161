// The long work on the appliance's files, which reports its progress: downloads, bus edits and exports.

#include "applianceclient/transport/downloaded_file.h"
#include "applianceclient/transport/management_channel.h"
#include "applianceclient/transport/vt_grpc_client.h"

using Stub = ManagementChannel::Stub;
using DownloadReply = dovGrpc::DownloadFileReply;

namespace
{

bool IsLast(const DownloadReply &reply) { return reply.endoffile() || reply.aborted(); }

/// Gives each message of a download to take, up to the last one or to a failure of take. The last message
/// that was read is left in last.
ZemRes Download(ManagementChannel &channel, const QString &name, DownloadReply &last,
                const std::function<ZemRes(const DownloadReply &)> &take)
{
    if (!channel.stub)
        return ManagementChannel::NotConnected();
    dovGrpc::DownloadFileRequest request;
    request.set_filename(ToWire(name));
    ZemRes result;
    channel.downloadAbortAsked = false;
    GrpcCall call(channel.calls, {}, CallKind::Download);
    StallWatch stalls(call);
    const bool whole = channel.ReadStream(call, &Stub::DownloadFile, request, [&](DownloadReply &reply) {
        stalls.Pause();
        result = take(reply);
        last.Swap(&reply);
        stalls.NoteProgress();
        return !result.HasError() && !IsLast(last);
    });
    if (result.HasError())
        return result;
    if (!IsLast(last))
        return (whole ? channel.LastError() : ZemRes()) += ManagementChannel::NetworkError();
    if (last.success())
        return {};
    return last.aborted() ? channel.LastError() : channel.Refusal();
}

/// Reads the replies of an operation on a database. The last one decides, and is left in last.
template <class Request, class Reply>
ZemRes RunOperation(ManagementChannel &channel, ManagementChannel::Streaming<Request, Reply> method,
                    const Request &request, Reply &last, const std::function<void(int)> &showProgress)
{
    constexpr bool isExport = std::is_same_v<Reply, dovGrpc::SdfExportReply>;
    if (!channel.stub)
        return ManagementChannel::NotConnected();
    GrpcCall call(channel.calls, {}, isExport ? CallKind::Export : CallKind::Other);
    const bool whole = channel.ReadStream(call, method, request, [&](const Reply &reply) {
        last = reply;
        showProgress(reply.progress());
        return true;
    });
    if (last.success())
        return {};
    if constexpr (isExport) {
        if (last.aborted())
            return channel.LastError();
    }
    return whole ? channel.Refusal() : ManagementChannel::NetworkError();
}

std::function<void(int)> Into(VtGrpcClient::Percent *progress)
{
    return [progress](int percent) {
        if (progress)
            *progress = qint8(percent);
    };
}

} // namespace

ZemRes VtGrpcClient::DownloadFile(const QString &name, const QString &targetFolder, bool keepPath,
                                  bool *aborted)
{
    DownloadedFile file;
    DownloadReply last;
    ZemRes result = Download(*channel, name, last, [&](const DownloadReply &reply) {
        ZemRes stored;
        if (reply.startoffile())
            stored = file.Open(name, targetFolder, keepPath);
        if (!stored.HasError() && !reply.filedata().empty())
            stored = file.Append(reply.filedata());
        emit Progress(VtProgress(VtProgress::FileDownload, reply.progress()));
        return stored;
    });
    const bool whole = last.endoffile() && last.success();
    if (whole && !result.HasError())
        result += file.Commit();
    if (aborted)
        *aborted = !whole && (last.aborted() || !result.HasError());
    return result;
}

ZemRes VtGrpcClient::StreamFile(const QString &name, const ChunkReceiver &receive)
{
    DownloadReply last;
    ZemRes result = Download(*channel, name, last, [&](const DownloadReply &reply) {
        if (!reply.filedata().empty())
            receive(reply.filedata(), reply.progress(), IsLast(reply));
        return ZemRes();
    });
    // The receiver can't tell this end from that of the file, and would keep a part. An abort may have been
    // meant for another download: the appliance ends all of a login.
    const bool whole = last.endoffile() && last.success();
    if (!whole && !result.HasError())
        result += ZemErrCodes::Failure(ZemErrCodes::Network,
                                       tr("The Vantel broke off the download of %1.").arg(name));
    return result;
}

ZemRes VtGrpcClient::DownloadFileAbort()
{
    if (channel->downloadAbortAsked.exchange(
            true)) // the appliance has agreed before, and the stream still stands
        channel->calls.Cancel(CallKind::Download);
    return channel->Abort(&Stub::DownloadFileAbort, CallKind::Download);
}

ZemRes VtGrpcClient::SdfExpandBus(const QString &database, int busId, QList<int> &bitIds, Percent *progress)
{
    dovGrpc::SdfExpandBusRequest request;
    request.set_filename(ToWire(database));
    request.set_busid(busId);
    request.mutable_newbusid()->Add(bitIds.cbegin(), bitIds.cend());
    dovGrpc::SdfExpandBusReply reply;
    const ZemRes result = RunOperation(*channel, &Stub::SdfExpandBus, request, reply, Into(progress));
    if (reply.success())
        bitIds = QList<int>(reply.newbusid().begin(), reply.newbusid().end());
    return result;
}

ZemRes VtGrpcClient::SdfCreateBus(const QString &database, const QList<int> &signalIds, int &newBusId,
                                  const QString &newBusName, Percent *progress)
{
    dovGrpc::SdfCreateBusRequest request;
    request.set_filename(ToWire(database));
    request.mutable_signalid()->Add(signalIds.cbegin(), signalIds.cend());
    request.set_newbusid(newBusId);
    request.set_newbusname(ToWire(newBusName));
    dovGrpc::SdfCreateBusReply reply;
    const ZemRes result = RunOperation(*channel, &Stub::SdfCreateBus, request, reply, Into(progress));
    if (reply.success())
        newBusId = reply.newbusid();
    return result;
}

ZemRes VtGrpcClient::SdfSwapBus(const QString &database, int busId, int &newBusId, Percent *progress)
{
    dovGrpc::SdfSwapBusRequest request;
    request.set_filename(ToWire(database));
    request.set_busid(busId);
    request.set_newbusid(newBusId);
    dovGrpc::SdfSwapBusReply reply;
    const ZemRes result = RunOperation(*channel, &Stub::SdfSwapBus, request, reply, Into(progress));
    if (reply.success())
        newBusId = reply.newbusid();
    return result;
}

ZemRes VtGrpcClient::SdfExport(const QString &database, int rangeType, const QString &ranges,
                               int selectedSignals, const QList<int> &signalIds, int fileFormat, int radix,
                               QString &outputFile, bool *aborted)
{
    using Request = dovGrpc::SdfExportRequest;
    Request request;
    request.set_sdffile(ToWire(database));
    request.set_rangetype(ToWire(rangeType, Request::RangeType_MAX));
    request.set_ranges(ToWire(ranges));
    request.set_selectedsignals(ToWire(selectedSignals, Request::Signals_MAX));
    request.mutable_selectedsignalids()->Add(signalIds.cbegin(), signalIds.cend());
    request.set_fileformat(ToWire(fileFormat, Request::FileFormat_MAX));
    request.set_radix(ToWire(radix, Request::Radix_MAX));
    dovGrpc::SdfExportReply reply;
    const ZemRes result = RunOperation(*channel, &Stub::SdfExport, request, reply,
                                       [this](int percent) { emit SdfExportProgress(short(percent)); });
    emit SdfExportProgress(100);
    outputFile = FromWire(reply.outputfile());
    if (aborted)
        *aborted = reply.aborted();
    return result;
}

ZemRes VtGrpcClient::SdfExportAbort() { return channel->Abort(&Stub::SdfExportAbort, CallKind::Export); }
