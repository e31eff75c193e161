#pragma once

#include "signaldb/encoder/encoder_memory.h"
#include "signaldb/format/dyn_int.h"

#include <memory>

/// One stored block as the index describes it, and its bytes.
struct BlockDecoderCfg {
    const uchar *buf = nullptr;
    quint64 length = 0;      // bytes at buf, which the file only claims to hold all entries
    quint32 nrOfSamples = 0; // entries in the block
    quint32 signalWidth = 0; // in bits
    quint32 foldingLevel = 0;
    quint64 timestamp = 0; // of the first entry
};

/// The same for a block that is decoded later, perhaps in another thread.
struct StoredBlock {
    EncoderBuffer<uchar> bytes;
    BlockDecoderCfg cfg;
};

/// The entries of one block: their times, ascending, and the bytes of their values.
///
/// What a value holds follows from the folding level and the signal's width W, with B = (W + 7) / 8:
/// - level 0: the value, B bytes, least significant first;
/// - from level 1, W = 1: one byte; bit 0 the first value of the window, bit 1 the last, bit 2 whether it
/// changed;
/// - from level 1, W > 1: first, last, smallest and largest value of the window, B bytes each.
class DecodedBlockMemory
{
public:
    DecodedBlockMemory(quint32 valueLength, quint32 count);

    /// In bytes.
    quint64 Size() const { return (sizeof(quint64) + valueLength) * count; }

    quint32 Count() const { return count; }
    quint32 ValueLength() const { return valueLength; }
    quint64 *Time(quint32 index) const { return times.get() + index; }
    uchar *Value(quint32 index) const { return values.get() + quint64(index) * valueLength; }

    /// The last entry at or before the time; the first one when all are later.
    quint32 Find(quint64 time) const;

private:
    quint32 valueLength;
    quint32 count;
    std::unique_ptr<quint64[]> times;
    std::unique_ptr<uchar[]> values;
};

/// The bytes of one stored value.
quint32 EncodedSignalWidth(quint32 foldingLevel, quint32 widthInBits);

/// Calls the visitor with the time and the bytes of each value. False when the bytes don't hold what the
/// index promises, which may show behind the values that the visitor has seen.
template <class Visitor>
bool VisitBlock(const BlockDecoderCfg &block, Visitor visit)
{
    const quint32 valueLength = EncodedSignalWidth(block.foldingLevel, block.signalWidth);
    quint64 latest = block.timestamp;
    const uchar *from = block.buf;
    const uchar *const end = block.buf + block.length;
    for (quint32 i = 0; i < block.nrOfSamples; ++i) {
        quint64 time;
        const int timeLength = DynInt::Decode(from, end - from, sizeof time, time);
        if (timeLength == 0 || end - from - timeLength < qint64(valueLength))
            return false;
        from += timeLength;
        if (block.timestamp + time < latest)
            return false; // times ascend, so this one or one before it is damaged
        latest = block.timestamp + time;
        visit(latest, from);
        from += valueLength;
    }
    return true;
}

/// Null when the bytes don't hold what the index promises. May be called from several threads at once.
std::unique_ptr<DecodedBlockMemory> DecodeBlock(const BlockDecoderCfg &block);
