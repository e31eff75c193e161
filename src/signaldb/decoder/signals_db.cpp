#include "signaldb/decoder/signals_db.h"

void SignalsDb::AddBlock(const FileIndexItem *item, const Block &block)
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

    blocks.insert(item, block);
    order.push_back(item);
    size += block->Size();
}

void SignalsDb::Clear()
{
    blocks.clear();
    order.clear();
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

    for (auto item = order.begin(); item != order.end() && size >= bytesToKeep;) {
        const auto block = blocks.constFind(*item);
        const bool inUse = block->use_count() > 1;
        if (inUse) {
            ++item;
            continue;
        }
        size -= (*block)->Size();
        blocks.erase(block);
        item = order.erase(item);
    }
}
