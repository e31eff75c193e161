#pragma once

#include "signaldb/decoder/block_decoder.h"

/// Consecutive values of one signal at one folding level: the plain arrays of a decoded block.
///
/// A run keeps its block alive, so it can be read in any thread for as long as it is held.
class ValueRun
{
public:
    ValueRun(std::shared_ptr<const DecodedBlockMemory> block, quint32 first, quint32 count)
        : block(std::move(block)), first(first), count(count)
    {
    }

    quint32 Count() const { return count; }
    /// The times of the values, ascending.
    const quint64 *Times() const { return block->Time(first); }
    /// The values one after the other, each ValueLength() bytes as DecodedBlockMemory describes them.
    const uchar *Values() const { return block->Value(first); }
    quint32 ValueLength() const { return block->ValueLength(); }

private:
    std::shared_ptr<const DecodedBlockMemory> block;
    quint32 first;
    quint32 count;
};
