#include "signaldb/signal_data_base_decoder.h"

#include "foundation/files/remote_file_intf.h"
#include "signaldb/decoder/preload_data_criteria.h"
#include "signaldb/format/file_map_to_memory.h"
#include "signaldb/format/sdf_edit_lock.h"
#include "signaldb/sdf_file.h"

#include <algorithm>
#include <map>
#include <QFile>

namespace
{
bool SaysBeingEdited(const QString &fileName)
{
    QFile file(fileName);
    return file.open(QIODevice::ReadOnly) && file.read(1) == QByteArray(1, char(SdfHeader::BeingEdited));
}

/// Puts a file right whose bus edit never ended: nothing names the bytes that the edit appended, so the first
/// byte is all that differs from the file as it was.
void RepairAbandonedEdit(const QString &fileName)
{
    QFile file(fileName);
    if (SaysBeingEdited(fileName) && file.open(QIODevice::ReadWrite | QIODevice::ExistingOnly))
        file.putChar(char(SdfHeader::Closed));
}

std::unique_ptr<SignalValue> MakeSignalValue(const SignalInfo *signal, quint8 foldingLevel)
{
    if (foldingLevel == 0)
        return std::make_unique<SignalValueRaw>(signal);
    if (signal->getWidthInBits() == 1)
        return std::make_unique<SignalValueFoldedBit>(signal);
    return std::make_unique<SignalValueFoldedBus>(signal);
}
} // namespace

SignalDataBaseDecoder::SignalDataBaseDecoder()
{
    connect(&fileReader, &FileReader::Log, this, &SignalDataBaseDecoder::Log);
}

int SignalDataBaseDecoder::Open(const SdfFile *sdfFile)
{
    cursor = {};
    signalsDb.Clear();
    unreadable.reset();
    hasLoggedUnreadable = false;
    if (!dynamic_cast<const SdfFileLocal *>(sdfFile) || !SaysBeingEdited(sdfFile->getFileName()))
        return fileReader.Open(sdfFile);

    SdfEditLock lock(sdfFile->getFileName());
    const bool isAbandoned = lock.tryLockForReading();
    if (isAbandoned)
        RepairAbandonedEdit(sdfFile->getFileName());
    return fileReader.Open(sdfFile, isAbandoned);
}

bool SignalDataBaseDecoder::IsOutdated() const { return fileReader.getFileMapToMemory()->IsOutdated(); }

bool SignalDataBaseDecoder::ValidSignalIds(const QList<int> &ids) const
{
    return std::all_of(ids.begin(), ids.end(), [this](int id) { return GetSignalInfo(quint32(id)); });
}

SignalsDb::Block SignalDataBaseDecoder::LoadBlock(const FileIndexItem *item, quint32 signalId,
                                                  quint8 foldingLevel)
{
    if (SignalsDb::Block block = signalsDb.GetBlock(item))
        return block;
    FileMapToMemory *fileMap = fileReader.getFileMapToMemory();
    SignalsDb::Block block;
    if (fileMap->Map(qint64(item->getOffset()), item->getSize()) == 0)
        block = AddBlock(item, signalId, foldingLevel, fileMap->getMap(), fileMap->getRemaining());
    if (!block)
        NoteUnreadable(item, signalId, foldingLevel);
    return block;
}

void SignalDataBaseDecoder::NoteUnreadable(const FileIndexItem *item, quint32 signalId, quint8 foldingLevel)
{
    const FileIndexItem *next = fileIndex.GetNextFileIndexItem(signalId, foldingLevel, item);
    const quint64 first = item->getTimestamp();
    unreadable = {signalId, first, next ? std::max(next->getTimestamp(), first + 1) - 1 : ~0ULL};
    if (!std::exchange(hasLoggedUnreadable, true))
        emit Log(ReadError(), LogMessage::Error);
}

QString SignalDataBaseDecoder::ReadError() const
{
    if (!unreadable)
        return {};
    const QString text =
        fileReader.getFileMapToMemory()->IsShortened()
            ? tr("File '%1' has changed since it was opened: the values of %2 at sample %3 can't be read.")
            : tr("File '%1' is damaged or out of reach: the values of %2 at sample %3 can't be read.");
    return text.arg(FileName(), GetSignalInfo(unreadable->signalId)->getName(),
                    QString::number(unreadable->first));
}

BlockDecoderCfg SignalDataBaseDecoder::Describe(const FileIndexItem *item, quint32 signalId,
                                                quint8 foldingLevel, const uchar *bytes, qint64 length) const
{
    BlockDecoderCfg cfg;
    cfg.buf = bytes;
    cfg.length = quint64(length);
    cfg.nrOfSamples = item->getNrOfSamples();
    cfg.signalWidth = GetSignalInfo(signalId)->getWidthInBits();
    cfg.foldingLevel = foldingLevel;
    cfg.timestamp = item->getTimestamp();
    return cfg;
}

SignalsDb::Block SignalDataBaseDecoder::AddBlock(const FileIndexItem *item, quint32 signalId,
                                                 quint8 foldingLevel, const uchar *bytes, qint64 length)
{
    SignalsDb::Block block = DecodeBlock(Describe(item, signalId, foldingLevel, bytes, length));
    if (block)
        signalsDb.AddBlock(item, block);
    return block;
}

std::vector<StoredBlock> SignalDataBaseDecoder::ReadBlocks(quint32 signalId,
                                                           const QList<const FileIndexItem *> &items)
{
    std::vector<StoredBlock> blocks;
    std::vector<MapBurstItem> regions;
    for (const FileIndexItem *item : items) {
        size_t length = item->getSize();
        auto bytes = NewEncoderBuffer<uchar>(length);
        regions.emplace_back(qint64(item->getOffset()), item->getSize(), bytes.get());
        const BlockDecoderCfg cfg = Describe(item, signalId, 0, bytes.get(), item->getSize());
        blocks.push_back({std::move(bytes), cfg});
    }
    FileMapToMemory *fileMap = fileReader.getFileMapToMemory();
    const bool isBurst = fileMap->IsRemote() && !regions.empty() && fileMap->MapBurst(regions);
    for (size_t i = 0; i < blocks.size() && !isBurst; ++i) {
        const bool isRead = !fileMap->IsRemote() && fileMap->Map(regions[i].offset, regions[i].size) == 0;
        if (isRead)
            std::copy_n(fileMap->getMap(), fileMap->getRemaining(), blocks[i].bytes.get());
        blocks[i].cfg.length = isRead ? quint64(fileMap->getRemaining()) : 0;
    }
    return blocks;
}

bool SignalDataBaseDecoder::EnterBlock(const FileIndexItem *item)
{
    SignalsDb::Block block = item ? LoadBlock(item, cursor.signalId, cursor.foldingLevel) : nullptr;
    if (!block)
        return false;
    cursor.item = item;
    cursor.block = std::move(block);
    return true;
}

SignalValue *SignalDataBaseDecoder::ShowEntry(quint32 entry)
{
    cursor.entry = entry;
    cursor.value->setResult({cursor.block->Time(entry), cursor.block->Value(entry)});
    return cursor.value.get();
}

SignalValue *SignalDataBaseDecoder::FindSignalValue(const FindValueCriteria &criteria)
{
    unreadable.reset();
    cursor = {criteria.signalId, criteria.foldingLevel};
    if (!EnterBlock(fileIndex.GetFileIndexItem(criteria)))
        return nullptr;
    cursor.value = MakeSignalValue(GetSignalInfo(criteria.signalId), criteria.foldingLevel);
    return ShowEntry(cursor.block->Find(criteria.timestamp));
}

SignalValue *SignalDataBaseDecoder::NextSignalValue()
{
    unreadable.reset();
    if (!cursor.block)
        return nullptr;
    if (cursor.entry + 1 < cursor.block->Count())
        return ShowEntry(cursor.entry + 1);
    if (EnterBlock(fileIndex.GetNextFileIndexItem(cursor.signalId, cursor.foldingLevel, cursor.item)))
        return ShowEntry(0);
    cursor.entry = cursor.block->Count();
    return nullptr;
}

SignalValue *SignalDataBaseDecoder::PreviousSignalValue()
{
    unreadable.reset();
    if (!cursor.block)
        return nullptr;
    if (cursor.entry > 0)
        return ShowEntry(cursor.entry - 1);
    if (EnterBlock(fileIndex.GetPreviousFileIndexItem(cursor.signalId, cursor.foldingLevel, cursor.item)))
        return ShowEntry(cursor.block->Count() - 1);
    return nullptr;
}

QList<ValueRun> SignalDataBaseDecoder::GetValueRuns(quint32 signalId, quint8 foldingLevel,
                                                    quint64 firstTimestamp, quint64 lastTimestamp,
                                                    int mostRuns)
{
    unreadable.reset();
    QList<ValueRun> runs;
    const FileIndexItem *item = fileIndex.GetFileIndexItem({signalId, firstTimestamp, foldingLevel});
    for (; item && runs.size() < mostRuns && (runs.isEmpty() || item->getTimestamp() <= lastTimestamp);
         item = fileIndex.GetNextFileIndexItem(signalId, foldingLevel, item)) {
        const auto block = LoadBlock(item, signalId, foldingLevel);
        if (!block)
            break;
        const quint32 first = runs.isEmpty() ? block->Find(firstTimestamp) : 0;
        const quint32 last = block->Find(lastTimestamp);
        runs.emplaceBack(block, first, std::max(first, last) - first + 1);
    }
    return runs;
}

bool SignalDataBaseDecoder::PreloadData(const QList<PreloadDataCriteria> &windows)
{
    FileMapToMemory *fileMap = fileReader.getFileMapToMemory();
    if (!fileMap || !fileMap->IsRemote())
        return true;

    struct Fetched {
        quint32 signalId;
        quint8 foldingLevel;
        std::unique_ptr<uchar[]> bytes;
    };
    std::map<const FileIndexItem *, Fetched> blocks; // windows may overlap
    std::vector<MapBurstItem> regions;
    for (const PreloadDataCriteria &window : windows) {
        for (const FileIndexItem *item : GetBlockIndex(window)) {
            if (signalsDb.GetBlock(item) || blocks.contains(item))
                continue;
            auto bytes = std::make_unique_for_overwrite<uchar[]>(item->getSize());
            regions.emplace_back(qint64(item->getOffset()), item->getSize(), bytes.get());
            blocks[item] = {window.signalId, window.foldingLevel, std::move(bytes)};
        }
    }
    if (!regions.empty() && !fileMap->MapBurst(regions))
        return false;
    for (const auto &[item, fetched] : blocks)
        AddBlock(item, fetched.signalId, fetched.foldingLevel, fetched.bytes.get(), item->getSize());
    return true;
}
