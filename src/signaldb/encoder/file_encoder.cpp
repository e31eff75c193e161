#include "signaldb/encoder/file_encoder.h"

#include "signaldb/format/append_signals_info.h"
#include "signaldb/format/capture_info.h"
#include "signaldb/format/file_header.h"
#include "signaldb/format/file_info.h"
#include "signaldb/format/sdf_edit_lock.h"
#include "signaldb/format/signal_data_base_close_actions.h"
#include "signaldb/format/signal_definition.h"

#include <cerrno>
#include <unistd.h>

namespace
{
constexpr size_t writeLength = 4 << 20; // many small writes would take twice the time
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
    hasFailed = !(append ? OpenForAppending() : OpenNew());
    return hasFailed ? -1 : 0;
}

bool FileEncoder::OpenNew()
{
    end = SdfHeader::areaSize;
    file.remove(); // never emptied in place: somebody may have the old file open and mapped
    return file.open(QIODevice::ReadWrite | QIODevice::NewOnly | QIODevice::Unbuffered) &&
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

int FileEncoder::AppendSignals(AppendSignalsInfo &block)
{
    std::vector<uchar> full;
    qint64 offset;
    {
        const std::lock_guard lock(mutex);
        block.offset = quint64(end);
        end += block.length;
        fileIndex.AddFileIndexInfo(block);
        for (const SignalDefinition *signal : sharing.values(block.signal->getId())) {
            AppendSignalsInfo shared = block;
            shared.signal = signal;
            fileIndex.AddFileIndexInfo(shared);
        }
        gathered.insert(gathered.end(), block.bytes, block.bytes + block.length);
        if (gathered.size() < writeLength)
            return hasFailed ? -1 : 0;
        full.reserve(gathered.capacity());
        full.swap(gathered);
        offset = end - qint64(full.size());
    }
    return Write(full, offset) ? 0 : -1; // while others go on gathering
}

bool FileEncoder::Write(const std::vector<uchar> &bytes, qint64 offset)
{
    for (size_t written = 0; !hasFailed && written < bytes.size();) {
        const ssize_t count =
            pwrite(file.handle(), bytes.data() + written, bytes.size() - written, offset + qint64(written));
        if (count > 0)
            written += size_t(count);
        else if (count == 0 || errno != EINTR)
            hasFailed = true;
    }
    return !hasFailed;
}

int FileEncoder::Close(const SignalDataBaseCloseActions &actions)
{
    if (!file.isOpen())
        return -1;
    if (hasFailed || !WriteClosingRecords(actions) || !CloseFile()) {
        Abandon();
        return -1;
    }
    return 0;
}

bool FileEncoder::WriteClosingRecords(const SignalDataBaseCloseActions &actions)
{
    if (!Write(gathered, end - qint64(gathered.size())) || !file.seek(end))
        return false;
    const auto indexOffset = quint64(file.pos());
    if (actions.getWriteFileIndex() && fileIndex.WriteToFile(&file) != 0)
        return false;
    const auto fileInfoOffset = quint64(file.pos());
    if (actions.getWriteFileInfo() && (!fileInfo || FileInfoEncoder(fileInfo).WriteToFile(&file) != 0))
        return false;
    if (actions.getWriteCaptureInfo() && captureInfo && captureInfo->WriteToFile(&file) != 0 &&
        file.error() != QFileDevice::NoError)
        return false; // without a list it writes nothing, and that is no failure

    if (actions.getWriteFileHeader())
        return WriteAt(0, SdfHeader::NewHeader(indexOffset, fileInfoOffset));
    if (actions.getAppendFileHeader()) {
        // The caller knows the header from when it read the file. Somebody may have appended since then.
        const int endTag = actions.getFileHeaderOffset() - 1;
        if (endTag < 0 || endTag >= oldHeader.size() || oldHeader[endTag] != 0)
            return false;
        // What the new entry names must be on the disk before it: a power failure between the two would cost
        // the whole capture.
        return fsync(file.handle()) == 0 && WriteAt(endTag, SdfHeader::NewIndexEntry(indexOffset));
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
    file.close();
    editLock.reset();
    return file.error() == QFileDevice::NoError;
}

bool FileEncoder::WriteAt(qint64 offset, const QByteArray &bytes)
{
    return file.seek(offset) && file.write(bytes) == bytes.size();
}
