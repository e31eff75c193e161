#include "signal_data_base_decoder.h"

#include "file_map_to_memory.h"
#include "preload_data_criteria.h"
#include "sdf_edit_lock.h"
#include "sdf_file.h"

#include <algorithm>
#include <QFile>

namespace
{
/// Puts a file right whose bus edit never ended: nothing names the bytes that the edit appended, so the first
/// byte is all that differs from the file as it was.
void RepairAbandonedEdit(const QString &fileName)
{
    QFile file(fileName);
    char state = 0;
    const auto isBeingEdited = [&] {
        return file.seek(0) && file.getChar(&state) && quint8(state) == SdfHeader::BeingEdited;
    };
    if (!file.open(QIODevice::ReadOnly) || !isBeingEdited())
        return;
    file.close();

    SdfEditLock lock(fileName);
    if (lock.tryLock() && file.open(QIODevice::ReadWrite | QIODevice::ExistingOnly) && isBeingEdited() &&
        file.seek(0))
        file.putChar(char(SdfHeader::Closed));
}

BlockDecoderCfg DescribeBlock(const FileIndexItem &item, const SignalInfo &signal, quint8 foldingLevel,
                              const uchar *bytes, qint64 length)
{
    BlockDecoderCfg cfg;
    cfg.buf = bytes;
    cfg.length = quint64(length);
    cfg.nrOfSamples = item.getNrOfSamples();
    cfg.signalWidth = signal.getWidthInBits();
    cfg.foldingLevel = foldingLevel;
    cfg.timestamp = item.getTimestamp();
    return cfg;
}

std::unique_ptr<SignalValue> MakeSignalValue(const SignalInfo *signal, quint8 foldingLevel)
{
    if (foldingLevel == 0)
        return std::make_unique<SignalValueRaw>(signal);
    if (signal->getWidthInBits() == 1)
        return std::make_unique<SignalValueFoldedBit>(signal);
    return std::make_unique<SignalValueFoldedBus>(signal);
}

bool IsBefore(quint64 timestamp, qint64 limit) { return limit != -1 && qint64(timestamp) < limit; }
bool IsAfter(quint64 timestamp, qint64 limit) { return limit != -1 && qint64(timestamp) > limit; }
} // namespace

SignalDataBaseDecoder::SignalDataBaseDecoder()
{
    connect(&fileReader, &FileReader::Log, this, &SignalDataBaseDecoder::Log);
}

int SignalDataBaseDecoder::Open(const SdfFile *sdfFile)
{
    current = nullptr;
    currentValue = nullptr;
    cursors.clear();
    signalsDb.Clear();
    if (dynamic_cast<const SdfFileLocal *>(sdfFile))
        RepairAbandonedEdit(sdfFile->getFileName());
    return fileReader.Open(sdfFile);
}

bool SignalDataBaseDecoder::ValidSignalIds(const QList<int> &ids) const
{
    return std::all_of(ids.begin(), ids.end(), [this](int id) { return GetSignalInfo(quint32(id)); });
}

SignalDataBaseDecoder::Cursor *SignalDataBaseDecoder::GetCursor(quint32 signalId, quint8 foldingLevel)
{
    const quint64 key = quint64(foldingLevel) << 32 | signalId;
    if (const auto found = cursors.find(key); found != cursors.end())
        return &found->second;
    const SignalInfo *signal = GetSignalInfo(signalId);
    if (!signal)
        return nullptr;
    return &cursors.emplace(key, Cursor{signalId, foldingLevel, MakeSignalValue(signal, foldingLevel)})
                .first->second;
}

SignalValue *SignalDataBaseDecoder::MoveTo(Cursor &cursor, const FileIndexItem *item,
                                           const std::shared_ptr<const DecodedBlockMemory> &memory,
                                           quint32 entry)
{
    cursor.item = item;
    cursor.memory = memory;
    cursor.entry = entry;
    cursor.value->setResult({memory->Time(entry), memory->Value(entry)});
    currentValue = cursor.value.get();
    return currentValue;
}

std::shared_ptr<const DecodedBlockMemory>
SignalDataBaseDecoder::LoadBlock(const FileIndexItem *item, quint32 signalId, quint8 foldingLevel)
{
    DecodedBlock *block = signalsDb.GetBlock(item);
    if (!block) {
        FileMapToMemory *fileMap = fileReader.getFileMapToMemory();
        fileMap->setMapSize(item->getSize());
        if (fileMap->Map(qint64(item->getOffset())) != 0)
            return nullptr;
        block = signalsDb.AddBlock(item, DescribeBlock(*item, *GetSignalInfo(signalId), foldingLevel,
                                                       fileMap->getMap(), fileMap->getRemaining()));
    }
    block->Decode();
    return block->Memory();
}

SignalValue *SignalDataBaseDecoder::SwitchSignal(const FindValueCirteria &criteria)
{
    current = GetCursor(criteria.signalId, criteria.foldingLevel);
    currentValue = current ? current->value.get() : nullptr;
    return currentValue;
}

SignalValue *SignalDataBaseDecoder::FindSignalValue(const FindValueCirteria &criteria)
{
    SwitchSignal(criteria);
    currentValue = nullptr;
    const FileIndexItem *item = fileIndex.GetFileIndexItem(criteria);
    if (!current || !item || criteria.searchType != SearchSmallerOrEqual)
        return nullptr;
    const auto memory = LoadBlock(item, criteria.signalId, criteria.foldingLevel);
    return memory ? MoveTo(*current, item, memory, memory->Find(criteria.timestamp)) : nullptr;
}

SignalValue *SignalDataBaseDecoder::NextSignalValue(qint64 limit)
{
    if (!current)
        return nullptr;
    Cursor &cursor = *current;
    const quint32 next = cursor.entry + 1;
    if (cursor.memory && next < cursor.memory->Count())
        return IsAfter(*cursor.memory->Time(next), limit) ? nullptr
                                                          : MoveTo(cursor, cursor.item, cursor.memory, next);

    const FileIndexItem *item =
        fileIndex.GetNextFileIndexItem(cursor.signalId, cursor.foldingLevel, cursor.item);
    const auto memory = item ? LoadBlock(item, cursor.signalId, cursor.foldingLevel) : nullptr;
    if (!memory) {
        // Stand past the end: the value before that is the last one.
        cursor.entry = cursor.memory ? cursor.memory->Count() : 0;
        return nullptr;
    }
    return IsAfter(*memory->Time(0), limit) ? nullptr : MoveTo(cursor, item, memory, 0);
}

SignalValue *SignalDataBaseDecoder::PreviousSignalValue(qint64 limit)
{
    if (!current)
        return nullptr;
    Cursor &cursor = *current;
    if (cursor.memory && cursor.entry > 0) {
        const quint32 previous = cursor.entry - 1;
        return IsBefore(*cursor.memory->Time(previous), limit)
                   ? nullptr
                   : MoveTo(cursor, cursor.item, cursor.memory, previous);
    }

    const FileIndexItem *item =
        fileIndex.GetPreviousFileIndexItem(cursor.signalId, cursor.foldingLevel, cursor.item);
    const auto memory = item ? LoadBlock(item, cursor.signalId, cursor.foldingLevel) : nullptr;
    if (!memory || IsBefore(*memory->Time(memory->Count() - 1), limit))
        return nullptr;
    return MoveTo(cursor, item, memory, memory->Count() - 1);
}

QList<ValueRun> SignalDataBaseDecoder::GetValueRuns(quint32 signalId, quint8 foldingLevel,
                                                    quint64 firstTimestamp, quint64 lastTimestamp,
                                                    int mostRuns)
{
    PreloadDataCriteria window;
    window.signalId = signalId;
    window.foldingLevel = foldingLevel;
    window.firstTimestamp = firstTimestamp;
    window.lastTimestamp = lastTimestamp;

    QList<ValueRun> runs;
    for (const FileIndexItem *item : fileIndex.GetFileIndexItems(window)) {
        const auto memory = runs.size() < mostRuns ? LoadBlock(item, signalId, foldingLevel) : nullptr;
        if (!memory)
            break;
        const quint32 first = runs.isEmpty() ? memory->Find(firstTimestamp) : 0;
        const quint32 last = memory->Find(lastTimestamp);
        runs.emplaceBack(memory, first, std::max(first, last) - first + 1);
    }
    return runs;
}

void SignalDataBaseDecoder::GetBlockIndex(PreloadDataCriteria *criteria) const
{
    criteria->items = fileIndex.GetFileIndexItems(*criteria);
}

bool SignalDataBaseDecoder::HasBlock(quint32 signalId, quint32 foldingLevel, quint64 timestamp) const
{
    const FileIndexItem *item = fileIndex.GetFileIndexItem({signalId, timestamp, quint8(foldingLevel)});
    return item && item->getTimestamp() == timestamp && signalsDb.GetBlock(item);
}

bool SignalDataBaseDecoder::GetFileData(PreloadDataCriteria *criteria)
{
    FileMapToMemory *fileMap = fileReader.getFileMapToMemory();
    if (fileMap->IsRemote())
        return GetFileData(QList{criteria});

    criteria->buffers.clear();
    for (const FileIndexItem *item : criteria->items) {
        fileMap->setMapSize(item->getSize());
        if (fileMap->Map(qint64(item->getOffset())) != 0) {
            criteria->buffers.clear();
            return false;
        }
        // The file stays mapped, so the buffer needs no copy.
        criteria->buffers.append(QByteArray::fromRawData(reinterpret_cast<const char *>(fileMap->getMap()),
                                                         fileMap->getRemaining()));
    }
    return true;
}

bool SignalDataBaseDecoder::GetFileData(const QList<PreloadDataCriteria *> &criteria)
{
    for (PreloadDataCriteria *request : criteria) {
        request->buffers.clear();
        for (const FileIndexItem *item : request->items)
            request->buffers.append(QByteArray(qsizetype(item->getSize()), Qt::Uninitialized));
    }
    if (fileReader.getFileMapToMemory()->MapBurst(criteria))
        return true;
    for (PreloadDataCriteria *request : criteria)
        request->buffers.clear();
    return false;
}

bool SignalDataBaseDecoder::AddBlock(const FileIndexItem *item, const QByteArray &buffer, quint32 signalId,
                                     quint8 foldingLevel, QList<DecodedBlock *> *newBlocks,
                                     bool delayedDecoding)
{
    const SignalInfo *signal = GetSignalInfo(signalId);
    if (!signal)
        return false;
    DecodedBlock *block = signalsDb.GetBlock(item);
    if (!block)
        block = signalsDb.AddBlock(item,
                                   DescribeBlock(*item, *signal, foldingLevel,
                                                 reinterpret_cast<const uchar *>(buffer.constData()),
                                                 buffer.size()),
                                   buffer);
    if (!delayedDecoding)
        block->Decode();
    if (newBlocks)
        newBlocks->append(block);
    return true;
}
