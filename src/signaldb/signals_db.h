#pragma once

#include "block_decoder.h"

#include <list>
#include <QByteArray>
#include <QHash>

class FileIndexItem;

/// A block in the cache.
class DecodedBlock
{
public:
    DecodedBlock(const FileIndexItem *item, const BlockDecoderCfg &cfg, const QByteArray &buffer);

    /// Decodes a block that was added undecoded. Several blocks may be decoded at the same time.
    void Decode();
    bool IsDecoded() const { return decoded; }

    /// Null before Decode() and when the stored bytes are damaged.
    const std::shared_ptr<const DecodedBlockMemory> &Memory() const { return memory; }
    const FileIndexItem *Item() const { return item; }
    /// What the block takes in memory, decoded or not.
    quint64 Size() const { return size; }

private:
    const FileIndexItem *item;
    BlockDecoderCfg cfg;
    QByteArray buffer; // keeps the stored bytes until they are decoded
    quint64 size;
    bool decoded = false;
    std::shared_ptr<const DecodedBlockMemory> memory;
};

/// Keeps decoded blocks, so that values are found and stepped through without decoding them again.
///
/// From 16 MiB on it forgets the oldest blocks. Whoever still looks at the memory of a block shares it, and
/// such blocks stay.
class SignalsDb
{
public:
    /// Null when the block isn't loaded.
    DecodedBlock *GetBlock(const FileIndexItem *item) const { return places.value(item); }

    /// The buffer, if there is one, owns the bytes that the description points at; else they must stay until
    /// the block is decoded.
    DecodedBlock *AddBlock(const FileIndexItem *item, const BlockDecoderCfg &cfg,
                           const QByteArray &buffer = {});

    quint64 Size() const { return size; }
    void Clear();

    /// While it is disabled no block is forgotten; enabling it frees memory at once.
    void setDisableMemoryManagement(bool disable);

private:
    void FreeMemory();

    std::list<DecodedBlock> blocks; // the oldest first
    QHash<const FileIndexItem *, DecodedBlock *> places;
    quint64 size = 0;
    int addCounter = 0; // blocks added since the last look at the size
    bool disableMemoryManagement = false;
};
