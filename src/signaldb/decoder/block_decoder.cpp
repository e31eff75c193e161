#include "signaldb/decoder/block_decoder.h"

#include <algorithm>
#include <cstring>

namespace
{
constexpr quint32 copyStep = 8; // values are copied in whole steps while the memory on both sides allows
}

DecodedBlockMemory::DecodedBlockMemory(quint32 valueLength, quint32 count)
    : valueLength(valueLength), count(count), times(std::make_unique_for_overwrite<quint64[]>(count)),
      values(std::make_unique_for_overwrite<uchar[]>(quint64(count) * valueLength + copyStep))
{
}

quint32 DecodedBlockMemory::Find(quint64 time) const
{
    const quint64 *first = times.get();
    const quint64 *later = std::upper_bound(first, first + count, time);
    return later == first ? 0 : quint32(later - first - 1);
}

quint32 EncodedSignalWidth(quint32 foldingLevel, quint32 widthInBits)
{
    const quint32 bytes = (widthInBits + 7) / 8;
    if (foldingLevel == 0)
        return bytes;
    return widthInBits == 1 ? 1 : 4 * bytes;
}

std::unique_ptr<DecodedBlockMemory> DecodeBlock(const BlockDecoderCfg &block)
{
    const quint32 valueLength = EncodedSignalWidth(block.foldingLevel, block.signalWidth);
    if (block.nrOfSamples > block.length / (1 + quint64(valueLength)))
        return nullptr; // before any memory is asked for

    auto memory = std::make_unique<DecodedBlockMemory>(valueLength, block.nrOfSamples);
    quint32 i = 0;
    const bool isWhole = VisitBlock(block, [&](quint64 time, const uchar *from) {
        *memory->Time(i) = time;
        uchar *value = memory->Value(i++);
        if (block.buf + block.length - from >= qint64(valueLength + copyStep)) {
            for (quint32 copied = 0; copied < valueLength; copied += copyStep)
                std::memcpy(value + copied, from + copied, copyStep);
        } else {
            std::memcpy(value, from, valueLength);
        }
    });
    return isWhole ? std::move(memory) : nullptr;
}
