#include "automation/calls/extensions.h"

#include "capturetypes/remote_path.h"
#include "capturetypes/vantel_intf.h"
#include "foundation/files/zem_dir_info.h"
#include "foundation/results/message_code.h"

SceExportWaves::SceExportWaves(const ReplyStream<pythonGrpc::ExportWavesReply> &stream) : stream(stream)
{
    writer.setMaxThreadCount(1);
}

void SceExportWaves::ProgressHandler(short percent)
{
    pythonGrpc::ExportWavesReply reply;
    reply.mutable_success()->set_success(true);
    reply.set_progress(percent);
    writer.start([this, reply] { stream.Write(reply); });
}

void SceExportWaves::SendLast(const pythonGrpc::ExportWavesReply &reply)
{
    writer.waitForDone();
    stream.Write(reply);
}

ZemRes SceStreamVantelFile::Run(VantelIntf *vantelIntf, const QString &fileName)
{
    ZemRes result;
    // With clicks: it lasts as long as the client likes, and the user must be able to close the window.
    RunBesideGuiThread([&] { result = PassOn(*vantelIntf, fileName); }, WaitEvents::All);
    return result;
}

ZemRes SceStreamVantelFile::PassOn(VantelIntf &vantelIntf, const QString &fileName)
{
    pythonGrpc::GetVantelFileReply reply;
    reply.mutable_success()->set_success(true);
    bool clientGone = false;
    ZemRes result = vantelIntf.StreamFile(fileName, [&](QByteArrayView piece, int progress, bool last) {
        if (clientGone)
            return; // it was on its way before the abort
        reply.set_data(piece.data(), size_t(piece.size()));
        reply.set_progress(progress);
        clientGone = !stream.Write(reply) || stream.IsCancelled();
        if (clientGone && !last)
            vantelIntf.StreamFileAbort();
    });
    if (clientGone || stream.IsCancelled())
        result.AddErr(-1, "The download was cancelled.", ZemResErr::Error, false, false);
    return result;
}

static void HandleDirInfo(const ZemDirInfoItem &item, pythonGrpc::DirInfoItem &entry)
{
    if (item.getType() == ZemDirInfoItem::File)
        entry.set_type(pythonGrpc::DirInfoItem::File);
    else if (item.getType() == ZemDirInfoItem::Directory)
        entry.set_type(pythonGrpc::DirInfoItem::Directory);
    entry.set_attributes(item.getAttributes().toStdString());
    entry.set_size(item.getSize());
    entry.set_datetime(item.getDateTime().toStdString());
    entry.set_name(item.getName().toStdString());
    for (int i = 0; i < item.DirInfoItemCount(); ++i)
        HandleDirInfo(*item.DirInfoItemAt(i), *entry.add_dirinfoitem());
}

ZemRes SceListVantelFolder::Run(VantelIntf *vantelIntf, const QString &appliance)
{
    const QString folder = RemotePath{appliance, path}.Name();
    bool exists = false;
    ZemRes result = vantelIntf->FileExists(folder, exists);
    // An appliance that can't be asked isn't one that lacks the folder.
    if (!result.HasError() && !exists)
        result.AddErr(MessageCode::PathNotFound, QString("Path %1 not found.").arg(path), ZemResErr::Error,
                      false, false);
    if (result.HasError())
        return result;
    ZemDirInfo listing;
    result += vantelIntf->DirInfo(folder, listing);
    if (!result.HasError() && listing.getDirInfoItem())
        HandleDirInfo(*listing.getDirInfoItem(), *reply.mutable_dirinfoitem());
    return result;
}
