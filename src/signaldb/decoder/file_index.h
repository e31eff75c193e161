#pragma once

#include "signaldb/decoder/find_value.h"
#include "signaldb/format/file_index_item.h"

#include <QHash>
#include <QList>
#include <unordered_map>
#include <vector>

struct PreloadDataCriteria;

/// Where the blocks of an open file lie. The blocks of a signal at one folding level stand in the order of
/// time.
class FileIndex
{
public:
    using Items = std::vector<FileIndexItem>;

    void Clear();
    /// Appends blocks in any order; only while the file is being opened.
    void AddItems(quint32 signalId, quint8 foldingLevel, const Items &items);
    /// After the last AddItems().
    void Sort();

    /// Whether there is an index of the stored values.
    bool HasSignal(quint32 signalId) const { return Find(signalId, 0); }
    /// The highest level at which the signal is stored.
    quint8 MaxFoldingLevel(quint32 signalId) const { return maxLevels.value(signalId); }

    /// The block that holds the value in force at the time: the last one that starts at or before it, else
    /// the first one. Null when the signal has no block at this level.
    const FileIndexItem *GetFileIndexItem(const FindValueCriteria &criteria) const;
    /// The neighbour of a block of this signal and level, null at the end.
    const FileIndexItem *GetNextFileIndexItem(quint32 signalId, quint8 foldingLevel,
                                              const FileIndexItem *item) const;
    const FileIndexItem *GetPreviousFileIndexItem(quint32 signalId, quint8 foldingLevel,
                                                  const FileIndexItem *item) const;

    /// The block in force at the first time and all that start after it, up to the last time.
    QList<const FileIndexItem *> GetFileIndexItems(const PreloadDataCriteria &window) const;

private:
    const Items *Find(quint32 signalId, quint8 foldingLevel) const;

    std::unordered_map<quint64, Items> lists; // by level and signal
    QHash<quint32, quint8> maxLevels;
};
