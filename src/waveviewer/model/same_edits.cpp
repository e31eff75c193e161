#include "waveviewer/model/same_edits.h"

#include "waveviewer/model/sdf_action_tree.h"

#include <algorithm>
#include <utility>

namespace
{

/// The signals of a database, and those that edits are to make there.
class EditedSignals
{
public:
    /// New signals get ids that the edits don't use either.
    EditedSignals(const SdfIntf &sdfIntf, const QList<SdfAction> &edits);

    /// What the edit has made of its sources, or is to make.
    QList<int> ResultsOf(const SdfAction &edit);
    /// The first bit is the highest.
    bool IsReversed(int id) const { return all.value(id).isReversed; }

private:
    struct Signal {
        quint32 width = 0;
        bool isReversed = false;
    };
    QList<int> NewResults(const SdfAction &edit);

    QHash<int, Signal> all;
    // The results of edits, by the kind of these and by what they are made of.
    QMultiHash<std::pair<SdfAction::Type, QList<int>>, QList<int>> made;
    int lastId = 0;
};

EditedSignals::EditedSignals(const SdfIntf &sdfIntf, const QList<SdfAction> &edits)
{
    for (const SignalInfo *signal : sdfIntf.GetSignalInfoList()) {
        const auto id = int(signal->getId());
        all[id] = {signal->getWidthInBits(), signal->getSwappedBus()};
        lastId = std::max(lastId, id);
    }
    for (const SdfAction &edit : edits) {
        for (const int id : edit.dstIds)
            lastId = std::max(lastId, id);
    }
    for (const SdfAction &edit : EditsOf(sdfIntf))
        made.insert({edit.type, edit.srcIds}, edit.dstIds);
}

QList<int> EditedSignals::ResultsOf(const SdfAction &edit)
{
    const std::pair key(edit.MakesBits() ? SdfAction::ExpandBus : edit.type, edit.srcIds);
    if (made.contains(key, edit.dstIds)) // one of several
        return edit.dstIds;
    if (!made.contains(key))
        made.insert(key, NewResults(edit));
    return made.value(key);
}

/// They keep the ids of the layout where these are free.
QList<int> EditedSignals::NewResults(const SdfAction &edit)
{
    const Signal source = all.value(edit.srcIds.value(0));
    const qsizetype count = edit.MakesBits() ? source.width : 1;
    QList<int> results = edit.dstIds;
    if (results.size() != count ||
        std::ranges::any_of(results, [this](int id) { return all.contains(id); })) {
        results.clear();
        while (results.size() < count)
            results += ++lastId;
    }
    for (const int id : std::as_const(results)) {
        if (edit.MakesBits())
            all[id] = {1};
        else if (edit.type == SdfAction::CreateBus)
            all[id] = {quint32(edit.srcIds.size())};
        else
            all[id] = {source.width, !source.isReversed};
    }
    return results;
}

/// The same edit with the ids of the database.
SdfAction InDatabase(SdfAction edit, const QHash<quint32, quint32> &ids, EditedSignals &database)
{
    for (int &id : edit.srcIds)
        id = int(ids.value(quint32(id)));
    edit.dstIds = database.ResultsOf(edit);
    return edit;
}

void AddIds(const QList<int> &known, const QList<int> &present, QHash<quint32, quint32> &ids)
{
    for (qsizetype i = 0; i < std::min(known.size(), present.size()); ++i) {
        // Former versions may have taken the bits of one bus for those of another one, which comes later.
        if (!ids.contains(quint32(known[i])))
            ids[quint32(known[i])] = quint32(present[i]);
    }
}

} // namespace

SameEdits FindEdits(const QList<SdfAction> &edits, const SdfIntf &sdfIntf, QHash<quint32, quint32> &ids)
{
    EditedSignals database(sdfIntf, edits);
    const auto isThere = [&ids](int id) { return ids.contains(quint32(id)); };
    SameEdits result;
    result.lost = edits;
    QList<SdfAction> tried;
    while (result.lost.size() != tried.size()) { // some stand before those whose results they use
        tried = std::exchange(result.lost, {});
        for (const SdfAction &edit : std::as_const(tried)) {
            if (!std::ranges::all_of(edit.srcIds, isThere)) {
                result.lost += edit;
                continue;
            }
            const SdfAction found = InDatabase(edit, ids, database);
            result.found += found;

            // A bus may be wider or narrower now, at its highest bit.
            QList<int> known = edit.dstIds;
            QList<int> present = found.dstIds;
            if (edit.MakesBits() && database.IsReversed(found.srcIds.value(0))) {
                std::ranges::reverse(known);
                std::ranges::reverse(present);
            }
            AddIds(known, present, ids);
            if (present.size() > known.size() && !known.isEmpty())
                result.widerBuses += {edit.srcIds.value(0), known, present.sliced(known.size())};
        }
    }
    return result;
}
