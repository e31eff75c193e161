// The files of an appliance: read in place, listed, downloaded and removed.

#include "applianceclient/explained.h"
#include "applianceclient/links/vt_link_choice.h"
#include "applianceclient/vantel_client.h"
#include "capturetypes/capture_mark.h"
#include "capturetypes/remote_path.h"
#include "foundation/files/zem_dir_info.h"
#include "foundation/post_work.h"
#include "foundation/work_for.h"

#include <QFileInfo>

using Transfer = VtLinkChoice::Transfer;

ZemRes VantelClient::OnFile(const QString &name,
                            const std::function<ZemRes(const Link &, const QString &)> &call)
{
    const RemotePath file = RemotePath::FromName(name);
    if (!file.capture.isEmpty())
        if (const ZemRes checked = CheckCapture(file); checked.HasError())
            return checked;
    return call(links->OfAppliance(file.appliance), file.path);
}

QString VantelClient::NameOfCapture(const QString &name)
{
    RemotePath file = RemotePath::FromName(name);
    QStringList rawFiles;
    QString beginnings;
    if (!FindCapture(name, file.capture, rawFiles).HasError())
        DigestBeginnings(rawFiles, beginnings);
    file.capture += beginnings;
    captureSeconds.IsOver(file.capture); // which begins to count
    return file.Name();
}

/// Without the samples nothing is told. Neither is it known of each capture how its files begin.
ZemRes VantelClient::CheckCapture(const RemotePath &file)
{
    const auto replaced = [&] {
        return ZemErrCodes::PlainFailure(ZemErrCodes::CaptureReplaced,
                                         tr(ZemErrCodes::captureReplaced).arg(file.PlainName()));
    };
    QString present, beginnings;
    QStringList rawFiles;
    ZemRes result = FindCapture(file.PlainName(), present, rawFiles);
    if (result.HasError() || present.isEmpty())
        return result;
    if (!file.capture.startsWith(present))
        return replaced();
    if (file.capture == present || captureSeconds.HasOutlived(file.capture))
        return {};

    const bool isOver = captureSeconds.IsOver(file.capture);
    result = DigestBeginnings(rawFiles, beginnings);
    if (result.HasError() || beginnings.isEmpty())
        return result;
    if (file.capture != present + beginnings)
        return replaced();
    if (isOver)
        captureSeconds.NoteOutlived(file.capture);
    return {};
}

/// By the raw files: the database changes with its buses.
ZemRes VantelClient::FindCapture(const QString &name, QString &mark, QStringList &rawFiles)
{
    const QFileInfo file(name);
    ZemDirInfo listing;
    const ZemRes result = DirInfo(file.path(), listing);
    const ZemDirInfoItem *const folder = listing.getDirInfoItem();
    for (const char *suffix : {".rawi", ".rawt", ".rawd"}) {
        for (int i = 0; folder && i < folder->DirInfoItemCount(); ++i) {
            const ZemDirInfoItem &item = *folder->DirInfoItemAt(i);
            if (item.getName() != file.completeBaseName() + suffix)
                continue;
            rawFiles += file.path() + '/' + item.getName();
            if (item.getName().endsWith(".rawd"))
                mark = CaptureMark(item.getDateTime(), item.getSize());
        }
    }
    return result;
}

/// Empty when one has been removed.
ZemRes VantelClient::DigestBeginnings(const QStringList &rawFiles, QString &digest)
{
    if (rawFiles.size() < 3)
        return {};
    QCryptographicHash beginnings(QCryptographicHash::Sha1);
    for (const QString &file : rawFiles) {
        quint32 handle = 0;
        ZemRes result = FileOpen(file, QIODevice::ReadOnly, handle);
        if (result.HasError())
            return result;
        QByteArray beginning(64 * 1024, Qt::Uninitialized);
        quint64 length = quint64(beginning.size());
        result = FileRead(handle, reinterpret_cast<uchar *>(beginning.data()), length);
        FileClose(handle);
        if (result.HasError())
            return result;
        beginnings.addData(QByteArrayView(beginning).first(qsizetype(length)));
    }
    digest = beginnings.result().toHex();
    return {};
}

ZemRes VantelClient::FileOpen(const QString &name, const QIODeviceBase::OpenMode &mode, quint32 &handle)
{
    return OnFile(name, [&](const Link &link, const QString &path) {
        VtLinkChoice::OpenFile file{link};
        const ZemRes result = link->FileOpen(path, mode, file.handle);
        if (!result.HasError())
            handle = links->AddFile(file);
        return result;
    });
}

ZemRes VantelClient::FileClose(const quint32 &handle)
{
    const auto close = [file = links->TakeFile(handle)] { file.link->FileClose(file.handle); };
    const WorkFor nobody(WorkFor::Nobody);
    PostWorkToPool(close, closings);
    return {};
}

ZemRes VantelClient::FileIsOpen(const quint32 &handle, bool &isOpen)
{
    const VtLinkChoice::OpenFile file = links->File(handle);
    isOpen = false;
    return file.link->getCfg() || !Connected() ? file.link->FileIsOpen(file.handle, isOpen) : ZemRes();
}

ZemRes VantelClient::FileRead(const quint32 &handle, uchar *data, quint64 &length)
{
    const VtLinkChoice::OpenFile file = links->File(handle);
    return file.link->FileRead(file.handle, data, length);
}

ZemRes VantelClient::FileWrite(const quint32 &handle, const uchar *data, const quint64 &length)
{
    const VtLinkChoice::OpenFile file = links->File(handle);
    return file.link->FileWrite(file.handle, data, length);
}

ZemRes VantelClient::FileMap(const quint32 &handle, const qint64 &offset, const qint64 &size, uchar *data)
{
    const VtLinkChoice::OpenFile file = links->File(handle);
    return file.link->FileMap(file.handle, offset, size, data);
}

ZemRes VantelClient::FileMapBurst(const quint32 &handle, const QList<MapBurstItem *> *items)
{
    const VtLinkChoice::OpenFile file = links->File(handle);
    return file.link->FileMapBurst(file.handle, items);
}

ZemRes VantelClient::FileSize(const QString &name, quint64 &size)
{
    return OnFile(name, [&](const Link &link, const QString &path) { return link->FileSize(path, size); });
}

ZemRes VantelClient::FileExists(const QString &name, bool &exists)
{
    return OnFile(name,
                  [&](const Link &link, const QString &path) { return link->FileExists(path, exists); });
}

ZemRes VantelClient::FileRemove(const QString &name)
{
    return OnFile(name, [&](const Link &link, const QString &path) { return link->FileRemove(path); });
}

ZemRes VantelClient::DirInfo(const QString &name, ZemDirInfo &listing)
{
    return OnFile(name, [&](const Link &link, const QString &path) { return link->DirInfo(path, listing); });
}

ZemRes VantelClient::StreamFile(const QString &name, const VantelIntf::ChunkReceiver &receive)
{
    return OnFile(name, [&](const Link &link, const QString &path) {
        return links->During(Transfer::Stream, link, [&] { return link->StreamFile(path, receive); });
    });
}

ZemRes VantelClient::StreamFileAbort()
{
    const Link streaming = links->Running(Transfer::Stream);
    return streaming ? streaming->StreamFileAbort() : ZemRes();
}

ZemRes VantelClient::DiskUsage(VtCfgLink *record, qint64 &size, qint64 &used, qint64 &free, qint8 &usage)
{
    return links->Of(record)->DiskUsage(size, used, free, usage);
}

ZemRes VantelClient::GetFolderInfo(VtCfgLink *record, const QString &folder, QList<VtRfmFileItem *> &items)
{
    return Explained(links->Of(record)->GetFolderInfo(folder, items), ZemErrCodes::FolderInfo);
}

ZemRes VantelClient::DownloadFile(VtCfgLink *record, const QString &file, const QString &folder,
                                  bool keepHierarchy, bool *aborted)
{
    return Explained(links->Of(record)->DownloadFile(file, folder, keepHierarchy, aborted),
                     ZemErrCodes::FileDownload);
}

ZemRes VantelClient::DownloadFileAbort(VtCfgLink *record)
{
    return Explained(links->Of(record)->DownloadFileAbort(), ZemErrCodes::FileDownloadAbort);
}

ZemRes VantelClient::RemoveFile(VtCfgLink *record, const QString &file)
{
    return Explained(links->Of(record)->RemoveFile(file), ZemErrCodes::FileRemove);
}
