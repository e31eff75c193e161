#pragma once

#include "signaldb/decoder/block_decoder.h"

#include <list>
#include <QHash>

class FileIndexItem;

/// Keeps decoded blocks, so that values are found and stepped through without decoding them again.
///
/// From 16 MiB on it forgets the oldest blocks. Whoever still looks at the memory of a block shares it, and
/// such blocks stay.
class SignalsDb
{
public:
    using Block = std::shared_ptr<const DecodedBlockMemory>;

    /// Null when the block isn't loaded.
    Block GetBlock(const FileIndexItem *item) const { return blocks.value(item); }
    /// Only for a block that isn't loaded.
    void AddBlock(const FileIndexItem *item, const Block &block);

    quint64 Size() const { return size; }
    void Clear();

    /// While it is disabled no block is forgotten; enabling it frees memory at once.
    void setDisableMemoryManagement(bool disable);

private:
    void FreeMemory();

    QHash<const FileIndexItem *, Block> blocks;
    std::list<const FileIndexItem *> order; // the oldest first
    quint64 size = 0;
    int addCounter = 0; // blocks added since the last look at the size
    bool disableMemoryManagement = false;
};
