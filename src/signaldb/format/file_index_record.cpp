#include "signaldb/format/file_index_record.h"

#include "signaldb/decoder/file_index.h"
#include "signaldb/format/append_signals_info.h"
#include "signaldb/format/dyn_int.h"
#include "signaldb/format/file_map_to_memory.h"
#include "signaldb/format/signal_info.h"

#include <algorithm>
#include <limits>
#include <QIODevice>
#include <QStringDecoder>

namespace
{
enum Tag : quint8 {
    EndOfRecord = 0x00,
    Definitions = 0x01,
    SignalIndex = 0x02,
    Record = 0x03,
};

constexpr quint64 valuesPerBlock = 4; // offset, size, time and number of entries
constexpr quint32 maxWidthInBits = std::numeric_limits<qint32>::max() - 7;

/// The appliance writes Latin-1.
QString DecodeName(QByteArrayView bytes)
{
    QStringDecoder utf8(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    const QString name = utf8(bytes);
    return utf8.hasError() ? QString::fromLatin1(bytes) : name;
}
} // namespace

void EncoderFileIndex::AddFileIndexInfo(const AppendSignalsInfo &block)
{
    blocks.push_back(
        {quint32(block.signal->getId()), block.foldingLevel,
         FileIndexItem(block.offset, quint32(block.length), block.timestamp, block.nrOfSamples)});
}

int EncoderFileIndex::WriteToFile(QIODevice *file) const
{
    QByteArray body;
    EncodeSignalDefinitions(body);
    EncodeSignalIndices(body);
    body.append(char(EndOfRecord));
    if (body.size() > std::numeric_limits<quint32>::max())
        return -1;

    QByteArray start(1, char(Record));
    DynInt::Append(start, quint64(body.size()));
    return file->write(start) == start.size() && file->write(body) == body.size() ? 0 : -1;
}

void EncoderFileIndex::EncodeSignalDefinitions(QByteArray &body) const
{
    body.append(char(Definitions));
    DynInt::Append(body, quint64(signalDefinitions->getSignalCount()));
    for (const auto &[id, definition] : signalDefinitions->getAllSignals()) {
        DynInt::Append(body, quint32(id));
        DynInt::Append(body, quint32(definition.getType()));
        if (definition.getType() & (SignalDefinition::BusBit | SignalDefinition::SwappedBus))
            DynInt::Append(body, quint32(definition.getParentId()));
        DynInt::Append(body, quint32(definition.getWidthInBits()));
        if (definition.getType() & SignalDefinition::CreatedBus) {
            for (const int childId : definition.getChildIds())
                DynInt::Append(body, quint32(childId));
        }
        const QByteArray name = definition.getName().toUtf8();
        DynInt::Append(body, quint64(name.size()));
        body.append(name);
    }
}

/// The blocks of each signal at each folding level in a list of their own, in the order in which they came.
void EncoderFileIndex::EncodeSignalIndices(QByteArray &body) const
{
    const auto key = [](const Block *block) { return std::pair(block->signalId, block->foldingLevel); };
    std::vector<const Block *> sorted;
    sorted.reserve(blocks.size());
    for (const Block &block : blocks)
        sorted.push_back(&block);
    std::ranges::stable_sort(sorted, {}, key);
    for (auto next = sorted.begin(); next != sorted.end();) {
        const auto end = std::ranges::upper_bound(next, sorted.end(), key(*next), {}, key);
        body.append(char(SignalIndex));
        DynInt::Append(body, (*next)->signalId);
        DynInt::Append(body, (*next)->foldingLevel);
        DynInt::Append(body, valuesPerBlock * quint64(end - next));
        for (; next != end; ++next) {
            DynInt::Append(body, (*next)->item.getOffset());
            DynInt::Append(body, (*next)->item.getSize());
            DynInt::Append(body, (*next)->item.getTimestamp());
            DynInt::Append(body, (*next)->item.getNrOfSamples());
        }
    }
}

int FileIndexDecoder::Decode(quint64 offset)
{
    blocks.clear();
    newSignals.clear();
    definedAgain.clear();
    constexpr int windowSize = 1024; // for the start of the record, which tells the length of the rest
    int result = getFileMap()->Map(qint64(offset), windowSize);
    while (result == 0) {
        quint8 tag = EndOfRecord;
        result = DecodeCommand(tag);
        if (result != 0)
            break;
        switch (tag) {
        case EndOfRecord:
            EnterBlocks();
            return 0;
        case Definitions:
            result = DecodeSignalDefinitions();
            break;
        case SignalIndex:
            result = DecodeSignalIndex();
            break;
        case Record:
            result = MapBody();
            break;
        default:
            break; // a byte of something newer
        }
    }
    return result;
}

int FileIndexDecoder::MapBody()
{
    quint32 length = 0;
    if (DecodeDynInt(length) != 0 || getFileMap()->Map(getFileMap()->getOffset(), length) != 0)
        return -1;
    return getFileMap()->getRemaining() == length ? 0 : -1;
}

int FileIndexDecoder::DecodeSignalDefinitions()
{
    quint32 count = 0;
    if (DecodeDynInt(count) != 0)
        return -1;
    for (quint32 i = 0; i < count; ++i) {
        if (DecodeSignalDefinition() != 0)
            return -1;
    }
    return 0;
}

int FileIndexDecoder::DecodeSignalDefinition()
{
    quint32 id = 0;
    quint32 type = 0;
    quint32 parentId = 0;
    quint32 baseId = 0;
    quint32 width = 0;
    if (DecodeDynInt(id) != 0 || DecodeDynInt(type) != 0 ||
        ((type & SignalDefinition::BusBit) && DecodeDynInt(parentId) != 0) ||
        ((type & SignalDefinition::SwappedBus) && DecodeDynInt(baseId) != 0) || DecodeDynInt(width) != 0)
        return -1;
    if (width > maxWidthInBits)
        return -1;

    SignalInfo signal;
    signal.setId(id);
    signal.setType(SignalDefinition::SignalType(type));
    signal.setParentId(parentId);
    signal.setBaseId(baseId);
    signal.setWidthInBits(width);
    if (type & SignalDefinition::CreatedBus) {
        for (quint32 bit = 0; bit < width; ++bit) {
            quint32 childId = 0;
            if (DecodeDynInt(childId) != 0)
                return -1;
            signal.AddChildId(childId);
        }
    }

    quint32 nameLength = 0;
    if (DecodeDynInt(nameLength) != 0)
        return -1;
    const char *name = reinterpret_cast<const char *>(getFileMap()->getMap());
    if (getFileMap()->ReadBytes(nameLength) != 0)
        return -1;
    signal.setName(DecodeName({name, qsizetype(qstrnlen(name, nameLength))}));

    if (width == 0) // nothing to show
        signalInfoDb->ReserveId(id);
    else if (signalInfoDb->AddSignal(std::move(signal)))
        newSignals.insert(id);
    else if (!newSignals.contains(id))
        definedAgain.insert(id);
    return 0;
}

int FileIndexDecoder::DecodeSignalIndex()
{
    quint32 signalId = 0;
    quint8 foldingLevel = 0;
    quint64 valueCount = 0;
    if (DecodeDynInt(signalId) != 0 || DecodeDynInt(foldingLevel) != 0 || DecodeDynInt(valueCount) != 0 ||
        valueCount > quint64(getFileMap()->getRemaining()))
        return -1;

    const auto fileSize = quint64(getFileMap()->getFileSize());
    FileIndex::Items items;
    items.reserve(valueCount / valuesPerBlock);
    for (quint64 i = 0; i < valueCount / valuesPerBlock; ++i) {
        quint64 offset = 0;
        quint32 size = 0;
        quint64 timestamp = 0;
        quint32 nrOfSamples = 0;
        if (DecodeDynInt(offset) != 0 || DecodeDynInt(size) != 0 || DecodeDynInt(timestamp) != 0 ||
            DecodeDynInt(nrOfSamples) != 0 || offset + size > fileSize)
            return -1;
        if (nrOfSamples > 0)
            items.emplace_back(offset, size, timestamp, nrOfSamples);
    }
    blocks.push_back({signalId, foldingLevel, std::move(items)});
    return 0;
}

void FileIndexDecoder::EnterBlocks()
{
    for (const auto &[signalId, foldingLevel, items] : blocks) {
        if (signalInfoDb->GetSignalInfo(signalId) && !definedAgain.contains(signalId))
            fileIndex->AddItems(signalId, foldingLevel, items);
    }
}
