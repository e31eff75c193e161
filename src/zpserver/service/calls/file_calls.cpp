#include "zpserver/service/call.h"

#include <filesystem>
#include <QDir>
#include <QStorageInfo>
#include <unistd.h>
#include <zlib.h>

namespace
{

constexpr qint64 largestRead = 64 << 20;

std::string Packed(const QByteArray &bytes)
{
    // Setting up zlib's full tables, 256 KiB, takes far longer than packing a small range.
    const bool small = bytes.size() <= 65536;
    z_stream stream{};
    deflateInit2(&stream, Z_BEST_SPEED, Z_DEFLATED, small ? 12 : MAX_WBITS, small ? 4 : 8,
                 Z_DEFAULT_STRATEGY);
    std::string packed(deflateBound(&stream, uLong(bytes.size())), 0);
    stream.next_in = reinterpret_cast<Bytef *>(const_cast<char *>(bytes.constData()));
    stream.avail_in = uInt(bytes.size());
    stream.next_out = reinterpret_cast<Bytef *>(packed.data());
    stream.avail_out = uInt(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

ZemRes Failed(const char *action, const QFile &file)
{
    return Refusal(
        QString("Failed to %1 file '%2': %3.").arg(action, QFileInfo(file).fileName(), file.errorString()));
}

enum class Kind { File, Folder, Either };

/// Something that must be there. From here on the call doesn't hold up the others.
ZemRes Find(Call &call, const std::string &path, Storage::Use use, Kind kind, QFileInfo &found)
{
    call.Unlock();
    QString real;
    if (const ZemRes allowed = call.simulator.storage.Resolve(Text(path), use, real); allowed.HasError())
        return allowed;
    if (use == Storage::ForReading)
        call.simulator.log.Wait(); // it may be the log that is read
    found.setFile(real);
    if ((kind != Kind::Folder && found.isFile()) || (kind != Kind::File && found.isDir()))
        return {};
    return Refusal(QString("There is no %1 '%2'.").arg(kind == Kind::Folder ? "folder" : "file", Text(path)));
}

ZemRes FileOpen(Call &call, const pb::FileOpenRequest &request, pb::FileOpenReply &reply)
{
    constexpr size_t mostOpenFiles = 256;
    if (call.connection.files.size() >= mostOpenFiles)
        return Refusal("Too many files are open.");
    const auto mode = QIODevice::OpenMode::fromInt(int(request.mode() & 0xFF));
    const bool writes = mode.testAnyFlags(QIODevice::WriteOnly | QIODevice::Append | QIODevice::Truncate |
                                          QIODevice::NewOnly);
    QString path;
    if (const ZemRes allowed = call.simulator.storage.Resolve(
            Text(request.filename()), writes ? Storage::ForWriting : Storage::ForReading, path);
        allowed.HasError())
        return allowed;
    if (const QFileInfo info(path); info.exists() && !info.isFile())
        return Refusal(QString("'%1' is no file.").arg(Text(request.filename())));

    const auto open = std::make_shared<OpenFile>();
    open->file.setFileName(path);
    if (!open->file.open(mode | QIODevice::Unbuffered))
        return Failed("open", open->file);
    reply.set_handle(++call.simulator.lastId);
    call.connection.files[reply.handle()] = open;
    return {};
}

ZemRes NoHandle(quint32 handle) { return Refusal(QString("No file is open with handle %1.").arg(handle)); }

/// Null for an unknown handle. From here on the call doesn't hold up the others.
std::shared_ptr<OpenFile> FileOf(Call &call, quint32 handle)
{
    const auto found = call.connection.files.find(handle);
    const auto open = found == call.connection.files.end() ? nullptr : found->second;
    call.Unlock();
    return open;
}

ZemRes FileClose(Call &call, const pb::FileCloseRequest &request, pb::FileCloseReply &)
{
    return call.connection.files.erase(request.handle()) > 0 ? ZemRes() : NoHandle(request.handle());
}

ZemRes FileIsOpen(Call &call, const pb::FileIsOpenRequest &request, pb::FileIsOpenReply &reply)
{
    reply.set_isopen(call.connection.files.contains(request.handle()));
    return {};
}

ZemRes FileRead(Call &call, const pb::FileReadRequest &request, pb::FileReadReply &reply)
{
    const std::shared_ptr<OpenFile> open = FileOf(call, request.handle());
    if (!open)
        return NoHandle(request.handle());
    const std::lock_guard lock(open->mutex);
    if (request.maxlen() < 0 || !open->file.isReadable())
        return Refusal("The file isn't open for reading, or the length is below 0.");
    std::string &data = *reply.mutable_data();
    data.resize(size_t(std::min({qint64(request.maxlen()), largestRead, open->file.size()})));
    const qint64 length = open->file.read(data.data(), qint64(data.size()));
    data.resize(size_t(std::max(length, 0LL)));
    reply.set_bytesread(qint64(data.size()));
    return length < 0 ? Failed("read", open->file) : ZemRes();
}

ZemRes FileWrite(Call &call, const pb::FileWriteRequest &request, pb::FileWriteReply &)
{
    const std::shared_ptr<OpenFile> open = FileOf(call, request.handle());
    if (!open)
        return NoHandle(request.handle());
    const std::lock_guard lock(open->mutex);
    if (request.size() != qint64(request.data().size()) || !open->file.isWritable())
        return Refusal("The file isn't open for writing, or the size is not that of the data.");
    // A disk that takes only a part says why when it is given the rest.
    for (qint64 done = 0; done < request.size();) {
        const qint64 written = open->file.write(request.data().data() + done, request.size() - done);
        if (written <= 0)
            return Failed("write", open->file);
        done += written;
    }
    return {};
}

ZemRes FileMap(Call &call, const pb::FileMapRequest &request, pb::FileMapReply &reply)
{
    const std::shared_ptr<OpenFile> open = FileOf(call, request.handle());
    if (!open)
        return NoHandle(request.handle());
    QByteArray bytes(std::clamp<qint64>(request.size(), 0, largestRead), Qt::Uninitialized);
    if (pread(open->file.handle(), bytes.data(), size_t(bytes.size()), request.offset()) != request.size() ||
        request.size() < 0)
        return Refusal(QString("The file has no %1 bytes to read at offset %2.")
                           .arg(request.size())
                           .arg(request.offset()));
    reply.set_buf(Packed(bytes));
    reply.set_size(int(reply.buf().size()));
    return {};
}

ZemRes FileSize(Call &call, const pb::FileSizeRequest &request, pb::FileSizeReply &reply)
{
    QFileInfo file;
    const ZemRes found = Find(call, request.filename(), Storage::ForReading, Kind::File, file);
    reply.set_size(file.isFile() ? file.size() : 0);
    return found;
}

ZemRes FileExists(Call &call, const pb::FileExistsRequest &request, pb::FileExistsReply &reply)
{
    QString path;
    const ZemRes allowed =
        call.simulator.storage.Resolve(Text(request.filename()), Storage::ForReading, path);
    reply.set_exists(QFileInfo::exists(path));
    return allowed;
}

ZemRes Remove(Call &call, const std::string &path, Kind kind)
{
    QFileInfo entry;
    if (const ZemRes found = Find(call, path, Storage::ForWriting, kind, entry); found.HasError())
        return found;
    if (call.simulator.storage.IsHome(entry.filePath()))
        return Refusal("HOME can't be removed.");
    std::error_code failed;
    std::filesystem::remove_all(QFile::encodeName(entry.filePath()).toStdString(), failed);
    return failed ? Refusal(QString("Failed to remove '%1': %2.").arg(Text(path), Text(failed.message())))
                  : ZemRes();
}

ZemRes FileRemove(Call &call, const pb::FileRemoveRequest &request, pb::FileRemoveReply &)
{
    return Remove(call, request.filename(), Kind::File);
}

ZemRes RemoveFile(Call &call, const pb::RemoveFileRequest &request, pb::RemoveFileReply &)
{
    return Remove(call, request.filename(), Kind::Either);
}

/// Without links, which may lead anywhere. With hidden files: a client removes a folder that looks empty.
QFileInfoList Entries(const QFileInfo &folder)
{
    if (!folder.isDir())
        return {};
    return QDir(folder.filePath())
        .entryInfoList(QDir::Dirs | QDir::Files | QDir::Hidden | QDir::NoDotAndDotDot | QDir::NoSymLinks,
                       QDir::Name);
}

/// A folder's size is that of all it holds.
void Describe(const QFileInfo &entry, pb::DirInfoItem &item)
{
    item.set_type(entry.isDir() ? pb::DirInfoItem::Directory : pb::DirInfoItem::File);
    item.set_name(entry.fileName().toStdString());
    item.set_attributes(entry.isWritable() ? "rw" : "r-");
    item.set_datetime(entry.lastModified().toString(Qt::TextDate).toStdString());
    item.set_size(entry.isDir() ? 0 : entry.size());
    for (const QFileInfo &inside : Entries(entry)) {
        pb::DirInfoItem *child = item.add_dirinfoitem();
        Describe(inside, *child);
        item.set_size(item.size() + child->size());
    }
}

ZemRes DirInfo(Call &call, const pb::DirInfoRequest &request, pb::DirInfoReply &reply)
{
    QFileInfo folder;
    const ZemRes found = Find(call, request.path(), Storage::ForReading, Kind::Folder, folder);
    if (!found.HasError())
        Describe(folder, *reply.mutable_dirinfoitem());
    return found;
}

ZemRes GetFolderInfo(Call &call, const pb::GetFolderInfoRequest &request, pb::GetFolderInfoReply &reply)
{
    QFileInfo folder;
    const ZemRes found = Find(call, request.foldername(), Storage::ForReading, Kind::Folder, folder);
    for (const QFileInfo &entry : Entries(folder)) {
        pb::DirInfoItem item;
        Describe(entry, item);
        pb::FileAttributes *attributes = nullptr;
        if (entry.isDir()) {
            pb::FolderInfo *info = reply.add_folders();
            info->set_foldername(item.name());
            info->set_nrofsubfolders(int(
                std::ranges::count(item.dirinfoitem(), pb::DirInfoItem::Directory, &pb::DirInfoItem::type)));
            attributes = info->mutable_folderattributes();
        } else {
            pb::FileInfo *info = reply.add_files();
            info->set_filename(item.name());
            attributes = info->mutable_fileattributes();
        }
        attributes->set_size(item.size());
        attributes->set_readonly(!entry.isWritable());
        attributes->set_modificationtime(item.datetime());
    }
    return found;
}

ZemRes DiskUsage(Call &call, const pb::Empty &, pb::DiskUsageReply &reply)
{
    call.Unlock();
    const QStorageInfo disk(call.simulator.storage.getFolder());
    if (disk.bytesTotal() <= 0)
        return Refusal("Failed to read the size of the disk.");
    reply.set_size(disk.bytesTotal());
    reply.set_free(disk.bytesAvailable());
    reply.set_used(disk.bytesTotal() - disk.bytesFree());
    // What the system keeps for itself counts neither as used nor as free.
    reply.set_usage(
        int(100.0 * double(reply.used()) / double(std::max<qint64>(reply.used() + reply.free(), 1))));
    return {};
}

ZemRes DownloadFile(Call &call, const pb::DownloadFileRequest &request, pb::DownloadFileReply &piece)
{
    const int aborts = call.connection.downloadAborts;
    QFileInfo info;
    if (const ZemRes found = Find(call, request.filename(), Storage::ForReading, Kind::File, info);
        found.HasError())
        return found;
    QFile file(info.filePath());
    if (!file.open(QIODevice::ReadOnly))
        return Failed("open", file);

    constexpr qint64 pieceLength = 256 << 10;
    const qint64 size = file.size();
    piece.set_startoffile(true);
    piece.set_filename(call.simulator.storage.Symbolic(info.filePath()).toStdString());
    while (!piece.endoffile() && call.Write(piece)) {
        piece.Clear();
        if (call.connection.downloadAborts != aborts) {
            piece.set_aborted(true);
            piece.set_filedata(Packed({})); // a client may end only at a message with data
            break;
        }
        const qint64 wanted = std::min(pieceLength, size - file.pos());
        const QByteArray bytes = file.read(wanted);
        if (bytes.size() != wanted)
            return Failed("read", file);
        piece.set_filedata(Packed(bytes));
        piece.set_endoffile(file.pos() == size);
        piece.set_progress(piece.endoffile() ? 100 : int(100 * file.pos() / size));
    }
    return {};
}

ZemRes DownloadFileAbort(Call &call, const pb::Empty &, pb::DownloadFileAbortReply &)
{
    ++call.connection.downloadAborts;
    return {};
}

} // namespace

Routes FileRoutes()
{
    return {
        {"FileOpen", Access::User, FileOpen},
        {"FileClose", Access::User, FileClose},
        {"FileIsOpen", Access::User, FileIsOpen},
        {"FileRead", Access::User, FileRead},
        {"FileWrite", Access::User, FileWrite},
        {"FileMap", Access::User, FileMap},
        {"FileSize", Access::User, FileSize},
        {"FileExists", Access::User, FileExists},
        {"FileRemove", Access::User, FileRemove},
        {"RemoveFile", Access::User, RemoveFile},
        {"DirInfo", Access::User, DirInfo},
        {"GetFolderInfo", Access::User, GetFolderInfo},
        {"DiskUsage", Access::User, DiskUsage},
        {"DownloadFile", Access::User, DownloadFile},
        {"DownloadFileAbort", Access::User, DownloadFileAbort},
    };
}
