#include "signaldb/encoder/file_encoder.h"

#include "foundation/files/replace_file.h"
#include "signaldb/encoder/encoded_block.h"
#include "signaldb/format/append_signals_info.h"
#include "signaldb/format/capture_info.h"
#include "signaldb/format/file_header.h"
#include "signaldb/format/file_info.h"
#include "signaldb/format/sdf_edit_lock.h"
#include "signaldb/format/signal_data_base_close_actions.h"
#include "signaldb/format/signal_definition.h"

#include <cerrno>
#include <QBuffer>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace
{
constexpr size_t writeLength = 1 << 20; // many small writes would take twice the time
}

FileEncoder::FileEncoder() = default;

FileEncoder::~FileEncoder() { Abandon(); }

void FileEncoder::setSignalDefinitions(const SignalDefinitions *definitions)
{
    fileIndex.setSignalDefinitions(definitions);
    for (const auto &[id, definition] : definitions->getAllSignals()) {
        if (definition.getSharedId() != 0)
            sharing.insert(definition.getSharedId(), &definition);
    }
}

int FileEncoder::Open(bool append)
{
    hasFailed = false;
    failureReason.clear();
    if (!(append ? OpenForAppending() : OpenNew()))
        Fail(file.errorString());
    return hasFailed ? -1 : 0;
}

bool FileEncoder::OpenNew()
{
    end = SdfHeader::areaSize;
    file.remove(); // never emptied in place: somebody may have the old file open and mapped
    const QFileInfo wanted(file.fileName());
    const bool isNameless = !wanted.exists() && OpenWithoutName(file, wanted.path());
    laterName = isNameless ? wanted.filePath() : QString();
    return (isNameless || file.open(QIODevice::ReadWrite | QIODevice::NewOnly | QIODevice::Unbuffered)) &&
           WriteAt(0, QByteArray(SdfHeader::areaSize, char(SdfHeader::BeingWritten)));
}

bool FileEncoder::OpenForAppending()
{
    editLock = std::make_unique<SdfEditLock>(file.fileName());
    if (!editLock->tryLock() ||
        !file.open(QIODevice::ReadWrite | QIODevice::ExistingOnly | QIODevice::Unbuffered)) {
        editLock.reset();
        return false;
    }
    struct stat state = {};
    fstat(file.handle(), &state);
    oldTime = state.st_mtim;
    oldSize = file.size();
    oldHeader = file.read(SdfHeader::areaSize);
    if (!oldHeader.startsWith(char(SdfHeader::Closed)) ||
        !WriteAt(0, QByteArray(1, char(SdfHeader::BeingEdited)))) {
        file.close();
        editLock.reset();
        return false;
    }
    end = oldSize;
    return true;
}

int FileEncoder::AppendSignals(AppendSignalsInfo &info, const EncodedBlock &block)
{
    const auto length = size_t(info.length);
    Gathered full;
    {
        const std::lock_guard lock(mutex);
        if (gathered.length + length > gathered.capacity)
            full = std::exchange(gathered, NewGathered(length));
        info.offset = quint64(end);
        end += info.length;
        AddToIndex(info);
        block.ForEachPiece([this](const uchar *bytes, size_t pieceLength) {
            std::memcpy(gathered.bytes.get() + gathered.length, bytes, pieceLength);
            gathered.length += pieceLength;
        });
    }
    if (full.length > 0) { // written while others go on gathering
        if (!hasFailed)
            Write(full.bytes.get(), full.length, full.offset);
        const std::lock_guard lock(mutex);
        spare.push_back(std::move(full));
    }
    return hasFailed ? -1 : 0;
}

FileEncoder::Gathered FileEncoder::NewGathered(size_t length)
{
    Gathered result;
    if (length <= writeLength && !spare.empty()) {
        result = std::move(spare.back());
        spare.pop_back();
    } else {
        result.capacity = std::max(length, writeLength);
        result.bytes = NewEncoderBuffer<uchar>(result.capacity);
    }
    result.length = 0;
    result.offset = end;
    return result;
}

void FileEncoder::NameBlock(const AppendSignalsInfo &info)
{
    const std::lock_guard lock(mutex);
    AddToIndex(info);
}

void FileEncoder::AddToIndex(const AppendSignalsInfo &info)
{
    fileIndex.AddFileIndexInfo(info);
    for (const SignalDefinition *signal : sharing.values(info.signal->getId())) {
        AppendSignalsInfo shared = info;
        shared.signal = signal;
        fileIndex.AddFileIndexInfo(shared);
    }
}

bool FileEncoder::WriteGathered()
{
    const std::lock_guard lock(mutex);
    const bool isWritten = !hasFailed && Write(gathered.bytes.get(), gathered.length, gathered.offset);
    gathered.offset = end;
    gathered.length = 0;
    return isWritten;
}

bool FileEncoder::Write(const void *bytes, size_t length, qint64 offset)
{
    for (size_t written = 0; written < length;) {
        const ssize_t count = pwrite(file.handle(), static_cast<const char *>(bytes) + written,
                                     length - written, offset + qint64(written));
        if (count > 0)
            written += size_t(count);
        else if (count == 0 || errno != EINTR)
            return Fail(qt_error_string(errno));
    }
    return true;
}

bool FileEncoder::Read(quint64 offset, uchar *to, size_t length)
{
    while (length > 0) {
        const ssize_t count = pread(file.handle(), to, length, off_t(offset));
        if (count > 0) {
            to += count;
            offset += quint64(count);
            length -= size_t(count);
        } else if (count == 0 || errno != EINTR) {
            return Fail(qt_error_string(count == 0 ? EIO : errno)); // somebody has shortened the file
        }
    }
    return true;
}

bool FileEncoder::Fail(const QString &reason)
{
    const std::lock_guard lock(reasonMutex);
    if (!hasFailed)
        failureReason = reason;
    hasFailed = true;
    return false;
}

QString FileEncoder::FailureReason() const
{
    const std::lock_guard lock(reasonMutex);
    return failureReason;
}

int FileEncoder::Close(const SignalDataBaseCloseActions &actions)
{
    if (!file.isOpen())
        return -1;
    if (hasFailed || !WriteClosingRecords(actions) || !CloseFile()) {
        Fail(file.errorString());
        Abandon();
        return -1;
    }
    return 0;
}

bool FileEncoder::WriteClosingRecords(const SignalDataBaseCloseActions &actions)
{
    QByteArray records;
    QBuffer buffer(&records);
    buffer.open(QIODevice::WriteOnly);
    if (actions.getWriteFileIndex() && fileIndex.WriteToFile(&buffer) != 0)
        return false;
    const auto indexOffset = quint64(end);
    const auto fileInfoOffset = quint64(end + buffer.pos());
    if (actions.getWriteFileInfo() && (!fileInfo || FileInfoEncoder(fileInfo).WriteToFile(&buffer) != 0))
        return false;
    if (actions.getWriteCaptureInfo() && captureInfo)
        captureInfo->WriteToFile(&buffer); // without a list it writes nothing, and that is no failure
    if (!WriteGathered() || !WriteAt(end, records))
        return false;

    if (actions.getWriteFileHeader())
        return WriteAt(0, SdfHeader::NewHeader(indexOffset, fileInfoOffset));
    if (actions.getAppendFileHeader()) {
        // The caller knows the header from when it read the file. Somebody may have appended since then.
        const int endTag = actions.getFileHeaderOffset() - 1;
        if (endTag < 0 || endTag >= oldHeader.size() || oldHeader[endTag] != 0)
            return false;
        // What the new entry names must be on the disk before it: a power failure between the two would cost
        // the whole capture.
        if (fsync(file.handle()) != 0)
            return Fail(qt_error_string(errno));
        return WriteAt(endTag, SdfHeader::NewIndexEntry(indexOffset));
    }
    return true;
}

void FileEncoder::Abandon()
{
    if (!file.isOpen())
        return;
    hasFailed = true;
    if (editLock) {
        WriteAt(0, oldHeader);
        file.resize(oldSize);
        const timespec times[] = {{0, UTIME_OMIT}, oldTime};
        futimens(file.handle(), times); // who has it open may go on
    } else {
        WriteAt(0, QByteArray(1, char(SdfHeader::BeingWritten)));
    }
    file.close();
    editLock.reset();
}

bool FileEncoder::CloseFile()
{
    if (editLock && !WriteAt(0, QByteArray(1, char(SdfHeader::Closed))))
        return false;
    if (!laterName.isEmpty()) {
        QFile::remove(laterName); // what has come there meanwhile gives way, as at the start
        if (QString reason; !GiveName(file, laterName, reason))
            return Fail(reason);
    }
    file.close();
    editLock.reset();
    return file.error() == QFileDevice::NoError;
}

bool FileEncoder::WriteAt(qint64 offset, const QByteArray &bytes)
{
    return Write(bytes.constData(), size_t(bytes.size()), offset);
}
