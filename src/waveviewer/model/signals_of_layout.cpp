#include "waveviewer/model/signals_of_layout.h"

#include "waveviewer/model/cfg_object.h"
#include "waveviewer/model/same_signals.h"
#include "waveviewer/model/sdf_action_tree.h"
#include "waveviewer/model/sdf_intf.h"

#include <algorithm>
#include <QSet>

namespace
{

/// All waves, also those inside others.
QList<const CfgRow *> WavesOf(const StoredRows &rows)
{
    QList<const CfgRow *> waves;
    for (const std::shared_ptr<const StoredRow> &stored : rows) {
        if (stored->type == CfgObject::Wave)
            waves += &stored->row;
        waves += WavesOf(stored->children);
    }
    return waves;
}

/// A new row that looks like another one. The height and the curve of a bus are nothing for a bit.
std::shared_ptr<const StoredRow> RowLike(const CfgRow &other, quint32 id, quint32 width)
{
    auto row = std::make_shared<StoredRow>();
    row->type = CfgObject::Wave;
    if (width > 1 || other.widthInBits == 1)
        row->row = other;
    row->row.signalId = id;
    row->row.name = row->row.sdfName = QString(); // follow from the signal
    row->row.expanded = row->row.swappedBus = false;
    return row;
}

struct NewBits {
    QList<quint32> ids;
    bool isUpward; // the first bit of the bus is its lowest row
};

class Finder
{
public:
    Finder(WavesCfgContent &layout, const SdfIntf &sdfIntf);
    /// Changes the layout. Returns the buses that are lost.
    QStringList Run();

private:
    bool IsOfSameProbes(const SdfIntf &sdfIntf) const;
    QList<PlacedSignal> PlaceResults();
    QList<int> ResultsOf(const SdfAction &edit, qsizetype count);
    bool FindResults(SdfAction edit);
    void NoteNewBits(quint32 bus, QList<int> known, QList<int> present, bool isReversed);
    void NoteLost(const SdfAction &edit);
    StoredRows Rows(const StoredRows &rows, bool isInsideWave);

    WavesCfgContent &layout;
    const QList<const CfgRow *> shown; // from top to bottom
    QList<const CfgRow *> waves;       // also the hidden ones, by their ids
    QList<PlacedSignal> former;        // captured, as the layout has them
    QList<PlacedSignal> present;       // captured, as the database has them
    QHash<quint32, quint32> widths;    // of all signals, also those that edits are to make
    quint32 lastId = 0;
    // What edits make in the database, by their kind and what they are made of.
    QMultiHash<std::pair<int, QList<int>>, QList<int>> made;

    QHash<quint32, quint32> ids;         // from those in the layout, without what is gone
    QList<SdfAction> edits;              // with the ids of this database
    QSet<quint32> reversed;              // buses of this database whose first bit is the highest
    QHash<quint32, PlacedSignal> places; // of the layout's signals, in captures of the same probes
    QList<PlacedSignal> newcomers;       // of these probes, which the layout doesn't know
    QHash<quint32, NewBits> newBits;     // of a split bus, by the highest one that it had
    QStringList lostBuses;
};

Finder::Finder(WavesCfgContent &layout, const SdfIntf &sdfIntf) : layout(layout), shown(WavesOf(layout.rows))
{
    const auto add = [](QList<PlacedSignal> &all, quint32 id, const QString &name, quint32 width) {
        all.append({id, name, width, all.isEmpty() ? 0 : all.last().End()});
    };
    for (const SignalInfo *signal : sdfIntf.GetSignalInfoList()) {
        lastId = std::max(lastId, signal->getId());
        widths[signal->getId()] = signal->getWidthInBits();
        if (SdfIntf::IsCaptured(*signal))
            add(present, signal->getId(), signal->getName(), signal->getWidthInBits());
    }
    for (const SdfAction &edit : EditsOf(sdfIntf))
        made.insert({edit.type, edit.srcIds}, edit.dstIds);
    QSet<quint32> results;
    for (const SdfAction &edit : std::as_const(layout.actions)) {
        for (const int id : edit.dstIds)
            results += quint32(id);
    }
    for (const quint32 id : std::as_const(results))
        lastId = std::max(lastId, id);
    waves = shown + WavesOf(layout.hiddenWaves);
    std::ranges::sort(waves, {}, &CfgRow::signalId);
    for (const CfgRow *wave : std::as_const(waves)) {
        if (!results.contains(wave->signalId) && (former.isEmpty() || former.last().id != wave->signalId))
            add(former, wave->signalId, wave->sdfName, wave->widthInBits);
    }
    if (IsOfSameProbes(sdfIntf)) {
        for (const PlacedSignal &signal : std::as_const(former))
            places[signal.id] = signal;
        ids = SameSignals(former + PlaceResults(), present, true);
        const QSet<quint32> found(ids.cbegin(), ids.cend());
        newcomers = present;
        newcomers.removeIf([&](const PlacedSignal &signal) { return found.contains(signal.id); });
    } else {
        ids = SameSignals(former, present, false);
    }
    // Of a bus that has no row the layout tells only the id. It counts as long as all others have theirs.
    if (std::ranges::any_of(former, [this](const auto &signal) { return ids.value(signal.id) != signal.id; }))
        return;
    for (const SdfAction &edit : std::as_const(layout.actions)) {
        for (const int id : edit.srcIds) {
            if (!results.contains(quint32(id)) && widths.contains(quint32(id)))
                ids[quint32(id)] = quint32(id);
        }
    }
}

bool Finder::IsOfSameProbes(const SdfIntf &sdfIntf) const
{
    return !layout.captor.isEmpty() && layout.captor == sdfIntf.Captor() && !former.isEmpty() &&
           !present.isEmpty() && former.last().End() == present.last().End();
}

/// What was joined or split in the waves alone may be a probe now, with its first bit at either end.
QList<PlacedSignal> Finder::PlaceResults()
{
    QList<PlacedSignal> results;
    for (const SdfAction &edit : std::as_const(layout.actions)) {
        QList<quint64> bits;
        for (const int id : edit.srcIds) {
            const PlacedSignal source = places.value(quint32(id));
            for (quint64 bit = source.firstBit; bit < source.End(); ++bit)
                bits += bit;
        }
        if (edit.MakesBits()) {
            for (qsizetype i = 0; i < std::min(bits.size(), edit.dstIds.size()); ++i) {
                results += {quint32(edit.dstIds[i]), {}, 1, bits[i]};
                places[results.last().id] = results.last();
            }
        } else if (edit.type == SdfAction::CreateBus && !bits.isEmpty()) {
            const auto [first, last] = std::ranges::minmax(bits);
            if (last - first + 1 == quint64(bits.size()))
                results += {quint32(edit.dstIds.value(0)), {}, quint32(bits.size()), first};
        }
    }
    return results;
}

/// What the edit has made of these signals, or is to make: that keeps its ids where they are free.
QList<int> Finder::ResultsOf(const SdfAction &edit, qsizetype count)
{
    const std::pair<int, QList<int>> key(edit.MakesBits() ? SdfAction::ExpandBus : edit.type, edit.srcIds);
    if (made.contains(key, edit.dstIds))
        return edit.dstIds;
    QList<int> results = made.value(key);
    const auto isTaken = [this](int id) { return widths.contains(quint32(id)); };
    if (results.isEmpty() && edit.dstIds.size() == count && std::ranges::none_of(edit.dstIds, isTaken))
        results = edit.dstIds;
    while (results.size() < count)
        results += int(++lastId);
    made.insert(key, results);
    return results;
}

/// Finds the signals of an edit: what it was made of, and what it has made of that. False as long as a source
/// is missing.
bool Finder::FindResults(SdfAction edit)
{
    if (!std::ranges::all_of(edit.srcIds, [this](int id) { return ids.contains(quint32(id)); }))
        return false;
    const auto formerSource = quint32(edit.srcIds.value(0));
    const QList<int> known = edit.dstIds;
    std::ranges::transform(edit.srcIds, edit.srcIds.begin(),
                           [this](int id) { return int(ids[quint32(id)]); });
    const auto source = quint32(edit.srcIds.value(0));
    const quint32 width =
        edit.type == SdfAction::CreateBus ? quint32(edit.srcIds.size()) : widths.value(source);
    const qsizetype count = edit.MakesBits() ? width : 1;
    edit.dstIds = ResultsOf(edit, count);
    for (const int id : std::as_const(edit.dstIds))
        widths[quint32(id)] = edit.MakesBits() ? 1 : width;
    if (edit.type == SdfAction::SwapBus && !reversed.contains(source))
        reversed += quint32(edit.dstIds.first());

    // A bus may be wider or narrower now, at its highest bit. Former versions may have taken the bits of one
    // bus for those of another one, which the layout tells later.
    const qsizetype first = edit.MakesBits() && reversed.contains(source) ? count - known.size() : 0;
    for (qsizetype i = 0; i < known.size(); ++i) {
        if (const int id = edit.dstIds.value(first + i); id != 0 && !ids.contains(quint32(known[i])))
            ids[quint32(known[i])] = quint32(id);
    }
    if (count > known.size() && !known.isEmpty())
        NoteNewBits(formerSource, known, edit.dstIds, first > 0);
    edits += edit;
    return true;
}

/// Those of a bus that is unfolded come by themselves. Those of a split one stand beside the others.
void Finder::NoteNewBits(quint32 bus, QList<int> known, QList<int> present, bool isReversed)
{
    const auto row = [this](int id) { return std::ranges::find(shown, quint32(id), &CfgRow::signalId); };
    if (row(int(bus)) != shown.end())
        return;
    if (isReversed) {
        std::ranges::reverse(known);
        std::ranges::reverse(present);
    }
    NewBits bits{{}, row(known.last()) < row(known.first())};
    for (const int id : present.sliced(known.size()))
        bits.ids += quint32(id);
    newBits[quint32(known.last())] = bits;
}

void Finder::NoteLost(const SdfAction &edit)
{
    const auto bus = quint32((edit.MakesBits() ? edit.srcIds : edit.dstIds).value(0));
    const auto row = std::ranges::find(waves, bus, &CfgRow::signalId);
    if (row != waves.end() && !ids.contains(bus) && !places.contains(bus))
        lostBuses += (*row)->name;
}

/// Where a signal is gone, those that have its bits now take its place. A row that nothing replaces stays
/// without a signal.
StoredRows Finder::Rows(const StoredRows &rows, bool isInsideWave)
{
    StoredRows result;
    for (const std::shared_ptr<const StoredRow> &stored : rows) {
        const quint32 id = stored->row.signalId;
        const bool isWave = stored->type == CfgObject::Wave;
        const bool isGone = isWave && !ids.contains(id);
        if (!isGone || !places.contains(id)) {
            auto row = std::make_shared<StoredRow>(*stored);
            row->row.signalId = ids.value(id);
            row->children = isGone ? StoredRows() : Rows(stored->children, isWave);
            result += row;
        }
        if (isInsideWave || !isWave)
            continue;
        if (isGone)
            result += Rows(stored->children, false);
        const auto isHere = [&](const PlacedSignal &signal) {
            return isGone && signal.Overlaps(places.value(id));
        };
        for (const PlacedSignal &signal : std::as_const(newcomers)) {
            if (isHere(signal))
                result += RowLike(stored->row, signal.id, signal.width);
        }
        newcomers.removeIf(isHere);
        const NewBits bits = newBits.take(id);
        const qsizetype place = result.size() - 1;
        for (const quint32 bit : bits.ids)
            result.insert(bits.isUpward ? place : result.size(), RowLike(stored->row, bit, 1));
    }
    return result;
}

QStringList Finder::Run()
{
    // Some may stand before those whose results they use.
    while (layout.actions.removeIf([this](const SdfAction &edit) { return FindResults(edit); }) > 0) {
    }
    for (const SdfAction &edit : std::as_const(layout.actions))
        NoteLost(edit);
    layout.actions = edits;
    layout.rows = Rows(layout.rows, false);
    layout.hiddenWaves = Rows(layout.hiddenWaves, true);
    lostBuses.removeDuplicates(); // one bus may have several edits
    return lostBuses;
}

} // namespace

QStringList FindSignals(WavesCfgContent &layout, const SdfIntf &sdfIntf)
{
    return Finder(layout, sdfIntf).Run();
}
