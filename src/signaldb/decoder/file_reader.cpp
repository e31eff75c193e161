#include "signaldb/decoder/file_reader.h"

#include "capturetypes/vantel_intf.h"
#include "foundation/files/zem_file_local.h"
#include "foundation/files/zem_file_remote.h"
#include "signaldb/decoder/file_index.h"
#include "signaldb/format/file_index_record.h"
#include "signaldb/format/file_info.h"
#include "signaldb/format/file_map_to_memory.h"
#include "signaldb/format/signal_info.h"
#include "signaldb/sdf_file.h"

FileReader::FileReader(SignalInfoDb *signalInfoDb, FileIndex *fileIndex, FileInfo *fileInfo)
    : signalInfoDb(signalInfoDb), fileIndex(fileIndex), fileInfo(fileInfo)
{
}

FileReader::~FileReader() = default;

int FileReader::Open(const SdfFile *sdfFile, bool editIsAbandoned)
{
    Close();
    if (!sdfFile)
        return CannotOpen;

    if (const auto *remote = dynamic_cast<const SdfFileRemote *>(sdfFile)) {
        if (remote->getVantelIntf()->IsReplaced(remote->NameOfCapture()))
            return Replaced;
        auto remoteFile = std::make_unique<ZemFileRemote>(remote->getVantelIntf());
        connect(remoteFile.get(), &ZemFileRemote::Log, this, &FileReader::Log);
        file = std::move(remoteFile);
    } else {
        file = std::make_unique<ZemFileLocal>();
    }

    int result = CannotOpen;
    if (file->setFileName(sdfFile->getFileName()) && file->open(QIODeviceBase::ReadOnly)) {
        mapToMemory = std::make_unique<FileMapToMemory>(file.get());
        if (mapToMemory->getFileSize() > 0)
            result = ReadRecords(editIsAbandoned);
    }
    if (result != 0)
        Close();
    return result;
}

void FileReader::Close()
{
    mapToMemory.reset();
    file.reset();
    headerLength = 0;
    fileIndex->Clear();
    signalInfoDb->Clear();
    *fileInfo = FileInfo();
}

QString FileReader::FileName() const { return file ? file->fileName() : QString(); }

int FileReader::ReadRecords(bool editIsAbandoned)
{
    FileHeaderDecoder header(mapToMemory.get());
    int result = header.Decode(editIsAbandoned);
    if (result == 0)
        result = ReadIndex(header);
    if (result == 0)
        result = ReadFileInfo(header);
    if (result == 0 && header.getUuid() != SdfHeader::formatUuid)
        result = OtherFormat;
    headerLength = header.getHeaderLength();
    return result;
}

int FileReader::ReadIndex(const FileHeaderDecoder &header)
{
    FileIndexDecoder decoder(mapToMemory.get(), signalInfoDb, fileIndex);
    int result = 0;
    for (const quint64 offset : header.getIndexOffsets()) {
        result = decoder.Decode(offset);
        if (result != 0)
            break;
    }
    fileIndex->Sort();
    return ValidIndices() ? result : Incomplete;
}

bool FileReader::ValidIndices() const
{
    const QList<SignalInfo *> allSignals = signalInfoDb->GetSignalInfoList();
    return std::all_of(allSignals.begin(), allSignals.end(),
                       [this](const SignalInfo *signal) { return fileIndex->HasSignal(signal->getId()); });
}

int FileReader::ReadFileInfo(const FileHeaderDecoder &header)
{
    FileInfoDecoder decoder(mapToMemory.get(), fileInfo);
    const int result = decoder.Decode(header.getFileInfoOffset());
    // This also refuses a record without these entries.
    if (fileInfo->getNrOfCaptures() == 0 || fileInfo->getNrOfSamples() <= fileInfo->getNrOfCaptures())
        return Incomplete;
    return result;
}
