/*
 * Keeps added blocks in a list, oldest first, and finds them by index item. A block counts with
 * its decoded size from the moment it is added. Unless memory management is disabled, every 129th
 * addition first looks at the total and drops old blocks.
 */
#include "signals_db.h"

#include <algorithm>

DecodedBlock::DecodedBlock(const FileIndexItem *item, const BlockDecoderCfg &cfg, const QByteArray &buffer)
    : item(item), cfg(cfg), buffer(buffer),
      size(DecodedBlockMemory::SizeOf(EncodedSignalWidth(cfg.foldingLevel, cfg.signalWidth), cfg.nrOfSamples))
{
}

void DecodedBlock::Decode()
{
    if (decoded)
        return;
    // The description may point into the buffer, so the buffer goes only after decoding.
    memory = DecodeBlock(cfg);
    buffer.clear();
    decoded = true;
}

DecodedBlock *SignalsDb::AddBlock(const FileIndexItem *item, const BlockDecoderCfg &cfg,
                                  const QByteArray &buffer)
{
    constexpr int addsBetweenChecks = 128;
    if (disableMemoryManagement) {
        addCounter = 0;
    } else if (addCounter == addsBetweenChecks) {
        FreeMemory();
        addCounter = 0;
    } else {
        ++addCounter;
    }

    DecodedBlock &block = blocks.emplace_back(item, cfg, buffer);
    // Elements of a std::list never move, so this pointer holds until the block is erased.
    places.insert(item, &block);
    size += block.Size();
    return &block;
}

void SignalsDb::Clear()
{
    places.clear();
    blocks.clear();
    size = 0;
}

void SignalsDb::setDisableMemoryManagement(bool disable)
{
    if (disableMemoryManagement && !disable)
        FreeMemory();
    disableMemoryManagement = disable;
}

void SignalsDb::FreeMemory()
{
    // The margin lets many blocks come in before the next look through all of them.
    constexpr quint64 mostBytes = 16 * 1024 * 1024;
    constexpr quint64 bytesToKeep = 15 * 1024 * 1024;
    if (size < mostBytes)
        return;

    for (auto block = blocks.begin(); block != blocks.end() && size >= bytesToKeep;) {
        // An undecoded block stays for whoever is about to decode it. A damaged one has null
        // memory, a count of 0, and may go.
        const bool inUse = !block->IsDecoded() || block->Memory().use_count() > 1;
        if (inUse) {
            ++block;
            continue;
        }
        size -= block->Size();
        places.remove(block->Item());
        block = blocks.erase(block);
    }
}
