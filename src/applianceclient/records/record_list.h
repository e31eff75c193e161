#pragma once

#include "applianceclient/records/vt_cfg_lock.h"

#include <memory>
#include <QList>

/// The records that another record owns, in their order.
///
/// Links, windows and queued signals point to records, so one that is dropped stays alive as long as the
/// list.
template <typename Record>
class RecordList
{
public:
    RecordList() = default;
    RecordList(const RecordList &other) { *this = other; }
    RecordList &operator=(const RecordList &other)
    {
        const VtCfgLock lock;
        const QList<Record *> originals = other.listed;
        DropAll();
        for (const Record *original : originals)
            Append(std::make_unique<Record>(*original));
        return *this;
    }
    ~RecordList()
    {
        qDeleteAll(listed);
        qDeleteAll(dropped);
    }

    QList<Record *> All() const
    {
        const VtCfgLock lock;
        return listed;
    }
    int Count() const { return int(All().size()); }
    /// Null for an index outside the list.
    Record *At(int index) const { return All().value(index); }
    /// The first record that matches, or null.
    Record *Find(auto matches) const
    {
        const VtCfgLock lock;
        const auto found = std::ranges::find_if(listed, matches);
        return found == listed.end() ? nullptr : *found;
    }

    Record *Append(std::unique_ptr<Record> record)
    {
        const VtCfgLock lock;
        listed.append(record.get());
        return record.release();
    }
    /// Null when the record isn't listed.
    std::unique_ptr<Record> Take(Record *record)
    {
        const VtCfgLock lock;
        return std::unique_ptr<Record>(listed.removeOne(record) ? record : nullptr);
    }
    /// Whether the record was listed.
    bool Drop(Record *record)
    {
        const VtCfgLock lock;
        if (!listed.removeOne(record))
            return false;
        dropped.append(record);
        return true;
    }
    void DropAll()
    {
        const VtCfgLock lock;
        dropped += std::exchange(listed, {});
    }
    void Sort(auto before)
    {
        const VtCfgLock lock;
        std::ranges::stable_sort(listed, before);
    }

private:
    QList<Record *> listed;
    QList<Record *> dropped;
};
