#include "signaldb/decoder/file_index.h"

#include "signaldb/decoder/preload_data_criteria.h"

#include <algorithm>

namespace
{
quint64 Key(quint32 signalId, quint8 foldingLevel) { return quint64(foldingLevel) << 32 | signalId; }

/// The block in force at the time.
FileIndex::Items::const_iterator InForce(const FileIndex::Items &items, quint64 timestamp)
{
    const auto later = std::upper_bound(items.begin(), items.end(), FileIndexItem(0, 0, timestamp, 0),
                                        FileIndexItem::timestampLessThan);
    return later == items.begin() ? later : later - 1;
}
} // namespace

void FileIndex::Clear()
{
    lists.clear();
    maxLevels.clear();
}

void FileIndex::AddItems(quint32 signalId, quint8 foldingLevel, const Items &items)
{
    Items &list = lists[Key(signalId, foldingLevel)];
    list.insert(list.end(), items.begin(), items.end());

    quint8 &maxLevel = maxLevels[signalId];
    maxLevel = std::max(maxLevel, foldingLevel);
}

void FileIndex::Sort()
{
    for (auto &[key, list] : lists) {
        if (!std::ranges::is_sorted(list, FileIndexItem::timestampLessThan))
            std::ranges::stable_sort(list, FileIndexItem::timestampLessThan);
    }
}

const FileIndex::Items *FileIndex::Find(quint32 signalId, quint8 foldingLevel) const
{
    const auto found = lists.find(Key(signalId, foldingLevel));
    return found == lists.end() ? nullptr : &found->second;
}

const FileIndexItem *FileIndex::GetFileIndexItem(const FindValueCriteria &criteria) const
{
    const Items *items = Find(criteria.signalId, criteria.foldingLevel);
    return items && !items->empty() ? &*InForce(*items, criteria.timestamp) : nullptr;
}

const FileIndexItem *FileIndex::GetNextFileIndexItem(quint32 signalId, quint8 foldingLevel,
                                                     const FileIndexItem *item) const
{
    return item == &Find(signalId, foldingLevel)->back() ? nullptr : item + 1;
}

const FileIndexItem *FileIndex::GetPreviousFileIndexItem(quint32 signalId, quint8 foldingLevel,
                                                         const FileIndexItem *item) const
{
    return item == &Find(signalId, foldingLevel)->front() ? nullptr : item - 1;
}

QList<const FileIndexItem *> FileIndex::GetFileIndexItems(const PreloadDataCriteria &window) const
{
    QList<const FileIndexItem *> result;
    const Items *items = Find(window.signalId, window.foldingLevel);
    if (!items || items->empty())
        return result;
    auto item = InForce(*items, window.firstTimestamp);
    do
        result.append(&*item++);
    while (item != items->end() && item->getTimestamp() <= window.lastTimestamp);
    return result;
}
