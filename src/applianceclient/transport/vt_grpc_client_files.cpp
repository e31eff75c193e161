// Files of the appliance that are read in place, and its folders.

#include "applianceclient/files/vt_rfm_file_item.h"
#include "applianceclient/transport/management_channel.h"
#include "applianceclient/transport/vt_grpc_client.h"
#include "foundation/files/zem_dir_info.h"
#include "wavefiles/inflate_buffer.h"

#include <QDateTime>

using Stub = ManagementChannel::Stub;

namespace
{

constexpr qint64 largestRange = 4 << 20;
// Enough to hide the network's delay; each costs the appliance a thread.
constexpr int rangesInFlight = 64;

template <class Request>
Request ForName(const QString &name)
{
    Request request;
    request.set_filename(ToWire(name));
    return request;
}

template <class Request>
Request ForHandle(unsigned handle)
{
    Request request;
    request.set_handle(handle);
    return request;
}

/// As much of a region as one request asks for.
struct Range {
    const MapBurstItem *item;
    qint64 start; // within the region
    qint64 size;
};

QList<Range> CutIntoRanges(const QList<MapBurstItem *> &items)
{
    QList<Range> ranges;
    for (const MapBurstItem *item : items) {
        for (qint64 start = 0; start < item->size; start += largestRange)
            ranges.append({item, start, std::min(largestRange, item->size - start)});
    }
    return ranges;
}

dovGrpc::FileMapRequest RequestFor(unsigned handle, const Range &range)
{
    auto request = ForHandle<dovGrpc::FileMapRequest>(handle);
    request.set_offset(range.item->offset + range.start);
    request.set_size(int(range.size));
    return request;
}

/// Inflates a reply into the caller's pieces of memory. False when it isn't what was asked for.
bool Scatter(const dovGrpc::FileMapReply &reply, const Range &range)
{
    const QByteArrayView packed(reply.buf().data(),
                                std::clamp<qsizetype>(reply.size(), 0, qsizetype(reply.buf().size())));
    QByteArray content;
    // The inflater wants room for one more step of twice its input.
    if (InflateBuffer(packed, content, quint64(range.size + 2 * packed.size())).HasError() ||
        content.size() != range.size)
        return false;

    qint64 pieceStart = 0;
    for (qsizetype piece = 0; piece < range.item->pieceSizes.size(); ++piece) {
        const qint64 pieceEnd = pieceStart + range.item->pieceSizes[piece];
        const qint64 from = std::max(pieceStart, range.start);
        const qint64 to = std::min(pieceEnd, range.start + range.size);
        if (from < to)
            std::memcpy(range.item->pieceBuffers[piece] + (from - pieceStart),
                        content.constData() + (from - range.start), size_t(to - from));
        pieceStart = pieceEnd;
    }
    return true;
}

/// A request of a burst that waits for its reply.
struct PendingRange {
    PendingRange(RunningCalls &calls, const Range &range) : call(calls, longCallLimit), range(range) {}

    GrpcCall call;
    Range range;
    dovGrpc::FileMapReply reply;
    grpc::Status status;
};

std::unique_ptr<ZemDirInfoItem> ListingOf(const dovGrpc::DirInfoItem &entry)
{
    auto item = std::make_unique<ZemDirInfoItem>();
    if (entry.type() == dovGrpc::DirInfoItem::File || entry.type() == dovGrpc::DirInfoItem::Directory)
        item->setType(ZemDirInfoItem::Type(entry.type()));
    item->setAttributes(FromWire(entry.attributes()));
    item->setSize(entry.size());
    item->setDateTime(FromWire(entry.datetime()));
    item->setName(FromWire(entry.name()));
    for (const dovGrpc::DirInfoItem &child : entry.dirinfoitem())
        item->AddDirInfoItem(ListingOf(child));
    return item;
}

VtRfmFileItem *NewItem(VtRfmFileItem::FileType type, const std::string &name,
                       const dovGrpc::FileAttributes &attributes)
{
    const QDateTime modified = QDateTime::fromString(FromWire(attributes.modificationtime()), Qt::TextDate);
    return new VtRfmFileItem(type, FromWire(name),
                             VtRfmAttributes(attributes.size(), attributes.readonly(), modified),
                             Qt::Unchecked);
}

} // namespace

ZemRes VtGrpcClient::FileOpen(const QString &name, QIODeviceBase::OpenMode mode, unsigned &handle)
{
    auto request = ForName<dovGrpc::FileOpenRequest>(name);
    request.set_mode(unsigned(mode.toInt()));
    dovGrpc::FileOpenReply reply;
    const ZemRes result = channel->Fetch(&Stub::FileOpen, request, reply);
    if (reply.success())
        handle = reply.handle();
    return result;
}

ZemRes VtGrpcClient::FileClose(unsigned handle)
{
    return channel->Call(&Stub::FileClose, ForHandle<dovGrpc::FileCloseRequest>(handle), shortCallLimit);
}

ZemRes VtGrpcClient::FileIsOpen(unsigned handle, bool &isOpen)
{
    dovGrpc::FileIsOpenReply reply;
    const ZemRes result =
        channel->Fetch(&Stub::FileIsOpen, ForHandle<dovGrpc::FileIsOpenRequest>(handle), reply);
    if (reply.success())
        isOpen = reply.isopen();
    return result;
}

ZemRes VtGrpcClient::FileSize(const QString &name, quint64 &size)
{
    dovGrpc::FileSizeReply reply;
    const ZemRes result = channel->Fetch(&Stub::FileSize, ForName<dovGrpc::FileSizeRequest>(name), reply);
    if (!reply.success())
        return result;
    if (reply.size() < 0)
        return ManagementChannel::NetworkError();
    size = quint64(reply.size());
    return result;
}

ZemRes VtGrpcClient::FileExists(const QString &name, bool &exists)
{
    dovGrpc::FileExistsReply reply;
    const ZemRes result = channel->Fetch(&Stub::FileExists, ForName<dovGrpc::FileExistsRequest>(name), reply);
    if (reply.success())
        exists = reply.exists();
    return result;
}

ZemRes VtGrpcClient::FileRemove(const QString &name)
{
    return channel->Call(&Stub::FileRemove, ForName<dovGrpc::FileRemoveRequest>(name));
}

ZemRes VtGrpcClient::FileRead(unsigned handle, uchar *data, quint64 &length)
{
    auto request = ForHandle<dovGrpc::FileReadRequest>(handle);
    request.set_maxlen(qint64(length));
    dovGrpc::FileReadReply reply;
    const ZemRes result = channel->Fetch(&Stub::FileRead, request, reply);
    const qint64 claimed = reply.success() ? std::max<qint64>(reply.bytesread(), 0) : 0;
    length = std::min({length, quint64(claimed), quint64(reply.data().size())});
    std::copy_n(reply.data().data(), length, reinterpret_cast<char *>(data));
    return result;
}

ZemRes VtGrpcClient::FileWrite(unsigned handle, const uchar *data, quint64 length)
{
    auto request = ForHandle<dovGrpc::FileWriteRequest>(handle);
    request.set_data(data, length);
    request.set_size(qint64(length));
    return channel->Call(&Stub::FileWrite, request);
}

ZemRes VtGrpcClient::FileMap(unsigned handle, qint64 offset, qint64 size, uchar *data)
{
    MapBurstItem region(offset, size, data);
    for (const Range &range : CutIntoRanges({&region})) {
        dovGrpc::FileMapReply reply;
        const ZemRes result = channel->Fetch(&Stub::FileMap, RequestFor(handle, range), reply);
        if (result.HasError())
            return result;
        if (!Scatter(reply, range))
            return ManagementChannel::NetworkError();
    }
    return {};
}

ZemRes VtGrpcClient::FileMapBurst(unsigned handle, const QList<MapBurstItem *> *items)
{
    if (!channel->stub)
        return ManagementChannel::NotConnected();
    QList<Range> ranges = CutIntoRanges(*items);
    grpc::CompletionQueue replies;
    bool refused = false;
    bool broken = false;
    for (int inFlight = 0; inFlight > 0 || !ranges.isEmpty(); --inFlight) {
        for (; inFlight < rangesInFlight && !ranges.isEmpty(); ++inFlight) {
            auto *sent = new PendingRange(channel->calls, ranges.takeFirst()); // the queue gives it back
            channel->stub->AsyncFileMap(&sent->call, RequestFor(handle, sent->range), &replies)
                ->Finish(&sent->reply, &sent->status, sent);
        }
        void *tag = nullptr;
        bool ok = false;
        replies.Next(&tag, &ok);
        const std::unique_ptr<PendingRange> done(static_cast<PendingRange *>(tag));
        if (done->status.ok() && !done->reply.success())
            refused = true;
        else if (!done->status.ok() || !Scatter(done->reply, done->range))
            broken = true;
        if (refused || broken)
            ranges.clear();
    }
    ZemRes result = refused ? channel->Refusal() : ZemRes();
    if ((refused || broken) && !result.HasError())
        result += ManagementChannel::NetworkError();
    return result;
}

ZemRes VtGrpcClient::DirInfo(const QString &path, ZemDirInfo &listing)
{
    dovGrpc::DirInfoRequest request;
    request.set_path(ToWire(path));
    dovGrpc::DirInfoReply reply;
    const ZemRes result = channel->Fetch(&Stub::DirInfo, request, reply);
    if (reply.success())
        listing.setDirInfoItem(ListingOf(reply.dirinfoitem()));
    return result;
}

ZemRes VtGrpcClient::DiskUsage(qint64 &size, qint64 &used, qint64 &free, qint8 &usage)
{
    dovGrpc::DiskUsageReply reply;
    const ZemRes result = channel->Fetch(&Stub::DiskUsage, dovGrpc::Empty(), reply);
    if (reply.success()) {
        size = reply.size();
        used = reply.used();
        free = reply.free();
        usage = qint8(reply.usage());
    }
    return result;
}

ZemRes VtGrpcClient::GetFolderInfo(const QString &folder, QList<VtRfmFileItem *> &items)
{
    dovGrpc::GetFolderInfoRequest request;
    request.set_foldername(ToWire(folder));
    dovGrpc::GetFolderInfoReply reply;
    const ZemRes result = channel->Fetch(&Stub::GetFolderInfo, request, reply);
    if (!reply.success())
        return result;
    for (const dovGrpc::FolderInfo &entry : reply.folders())
        items.append(NewItem(VtRfmFileItem::Folder, entry.foldername(), entry.folderattributes()));
    for (const dovGrpc::FileInfo &entry : reply.files())
        items.append(NewItem(VtRfmFileItem::File, entry.filename(), entry.fileattributes()));
    return result;
}

ZemRes VtGrpcClient::RemoveFile(const QString &name)
{
    return channel->Call(&Stub::RemoveFile, ForName<dovGrpc::RemoveFileRequest>(name));
}
