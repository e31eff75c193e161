#include "waveviewer/model/signals_of_layout.h"

#include "waveviewer/model/cfg_object.h"
#include "waveviewer/model/same_edits.h"
#include "waveviewer/model/same_signals.h"

#include <algorithm>
#include <QMap>
#include <QSet>

namespace
{

/// All waves from top to bottom, also those inside others.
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

/// The first row of each signal, be it hidden.
using RowsById = QMap<quint32, const CfgRow *>;

RowsById FirstRows(const WavesCfgContent &layout)
{
    RowsById first;
    for (const CfgRow *wave : WavesOf(layout.rows) + WavesOf(layout.hiddenWaves)) {
        if (!first.contains(wave->signalId))
            first[wave->signalId] = wave;
    }
    return first;
}

QSet<quint32> ResultsOf(const QList<SdfAction> &edits)
{
    QSet<quint32> results;
    for (const SdfAction &edit : edits)
        results += QSet<quint32>(edit.dstIds.cbegin(), edit.dstIds.cend());
    return results;
}

/// Captured signals lie side by side in the order of their ids.
void AddBeside(QList<PlacedSignal> &captured, quint32 id, const QString &name, quint32 width)
{
    captured.append({id, name, width, captured.isEmpty() ? 0 : captured.last().End()});
}

QList<PlacedSignal> CapturedSignals(const RowsById &rows, const QSet<quint32> &results)
{
    QList<PlacedSignal> captured;
    for (const CfgRow *row : rows) {
        if (!results.contains(row->signalId))
            AddBeside(captured, row->signalId, row->sdfName, row->widthInBits);
    }
    return captured;
}

QList<PlacedSignal> CapturedSignals(const SdfIntf &sdfIntf)
{
    QList<PlacedSignal> captured;
    for (const SignalInfo *signal : sdfIntf.GetSignalInfoList()) {
        if (SdfIntf::IsCaptured(*signal))
            AddBeside(captured, signal->getId(), signal->getName(), signal->getWidthInBits());
    }
    return captured;
}

/// What became of the layout's signals.
struct Found {
    QHash<quint32, quint32> ids; // from those in the layout to those in the database, without what is gone
    // In captures of the same probes, which may have been joined and split since:
    QMap<quint32, PlacedSignal> places = {}; // of the layout's captured signals and of their bits
    QList<PlacedSignal> newcomers = {};      // which the layout doesn't know
};

QMap<quint32, PlacedSignal> PlacesOf(const QList<PlacedSignal> &captured, const QList<SdfAction> &edits)
{
    QMap<quint32, PlacedSignal> places;
    for (const PlacedSignal &signal : captured)
        places[signal.id] = signal;
    for (const SdfAction &edit : edits) {
        if (!edit.MakesBits())
            continue;
        const PlacedSignal bus = places.value(quint32(edit.srcIds.value(0)));
        for (quint32 bit = 0; bit < std::min(bus.width, quint32(edit.dstIds.size())); ++bit) {
            const auto id = quint32(edit.dstIds[bit]);
            places[id] = {id, {}, 1, bus.firstBit + bit};
        }
    }
    return places;
}

/// Buses that were made of signals side by side, with the first bit at either end.
QList<PlacedSignal> JoinedSignals(const QList<SdfAction> &edits, const QMap<quint32, PlacedSignal> &places)
{
    QList<PlacedSignal> joined;
    for (const SdfAction &edit : edits) {
        if (edit.type != SdfAction::CreateBus)
            continue;
        QList<quint64> bits;
        for (const int id : edit.srcIds) {
            if (places.contains(quint32(id)))
                bits += places[quint32(id)].firstBit;
        }
        if (bits.isEmpty() || bits.size() != edit.srcIds.size())
            continue;
        const auto [first, last] = std::ranges::minmax(bits);
        if (last - first + 1 == quint64(bits.size()))
            joined += {quint32(edit.dstIds.value(0)), {}, quint32(bits.size()), first};
    }
    return joined;
}

/// What was joined or split in the waves alone may be a probe now.
Found FindByPlace(const QList<PlacedSignal> &former, const QList<PlacedSignal> &present,
                  const QList<SdfAction> &edits)
{
    const QMap<quint32, PlacedSignal> places = PlacesOf(former, edits);
    const QHash<quint32, quint32> ids =
        SameSignals(places.values() + JoinedSignals(edits, places), present, true);
    const QSet<quint32> found(ids.cbegin(), ids.cend());
    QList<PlacedSignal> newcomers;
    for (const PlacedSignal &signal : present) {
        if (!found.contains(signal.id))
            newcomers += signal;
    }
    return {ids, places, newcomers};
}

Found FindCaptured(const WavesCfgContent &layout, const RowsById &rows, const SdfIntf &sdfIntf)
{
    const QSet<quint32> results = ResultsOf(layout.actions);
    const QList<PlacedSignal> former = CapturedSignals(rows, results);
    const QList<PlacedSignal> present = CapturedSignals(sdfIntf);
    const bool areOfSameProbes = !layout.captor.isEmpty() && layout.captor == sdfIntf.Captor() &&
                                 !former.isEmpty() && !present.isEmpty() &&
                                 former.last().End() == present.last().End();
    Found found = areOfSameProbes ? FindByPlace(former, present, layout.actions)
                                  : Found{SameSignals(former, present, false)};

    // Of a bus that has no row the layout tells only the id. It counts as long as all others have theirs.
    const auto hasItsId = [&](const PlacedSignal &signal) { return found.ids.value(signal.id) == signal.id; };
    if (!std::ranges::all_of(former, hasItsId))
        return found;
    for (const SdfAction &edit : layout.actions) {
        for (const int id : edit.srcIds) {
            if (!results.contains(quint32(id)) && sdfIntf.GetSignalInfo(quint32(id)))
                found.ids[quint32(id)] = quint32(id);
        }
    }
    return found;
}

/// The names of the buses that go with these edits.
QStringList LostBuses(const QList<SdfAction> &lost, const RowsById &rows, const Found &found)
{
    QStringList names;
    for (const SdfAction &edit : lost) {
        const auto bus = quint32((edit.MakesBits() ? edit.srcIds : edit.dstIds).value(0));
        if (rows.contains(bus) && !found.ids.contains(bus) && !found.places.contains(bus))
            names += rows[bus]->name;
    }
    names.removeDuplicates(); // one bus may have several edits
    return names;
}

struct NewBits {
    QList<int> ids;
    bool isUpward; // the first bit of the bus is its lowest row
};

/// Of buses that were split, by the highest bit that the layout knows. Those of an unfolded bus come by
/// themselves.
QHash<quint32, NewBits> NewBitsOf(const QList<SameEdits::WiderBus> &buses, const StoredRows &rows)
{
    const QList<const CfgRow *> waves = WavesOf(rows);
    const auto row = [&](int id) { return std::ranges::find(waves, quint32(id), &CfgRow::signalId); };
    QHash<quint32, NewBits> newBits;
    for (const SameEdits::WiderBus &bus : buses) {
        const int highest = bus.known.last();
        if (row(bus.id) == waves.end())
            newBits[quint32(highest)] = {bus.more, row(highest) < row(bus.known.first())};
    }
    return newBits;
}

/// Turns the rows of the layout into those of the database.
class RowWriter
{
public:
    RowWriter(const Found &found, const QHash<quint32, NewBits> &newBits) : found(found), newBits(newBits) {}
    StoredRows Write(const StoredRows &rows, bool areInsideWave);

private:
    void AddNewcomers(const CfgRow &gone, StoredRows &result);
    void AddNewBits(const CfgRow &last, StoredRows &result);

    // What is new goes from here to its first place.
    Found found;
    QHash<quint32, NewBits> newBits;
};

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

/// Where a signal is gone, those that have its bits now take its place. A row that nothing replaces stays
/// without a signal.
StoredRows RowWriter::Write(const StoredRows &rows, bool areInsideWave)
{
    StoredRows result;
    for (const std::shared_ptr<const StoredRow> &stored : rows) {
        const quint32 id = stored->row.signalId;
        const bool isWave = stored->type == CfgObject::Wave;
        const bool isGone = isWave && !found.ids.contains(id);
        if (!isGone || !found.places.contains(id)) {
            auto row = std::make_shared<StoredRow>(*stored);
            row->row.signalId = found.ids.value(id);
            row->children = isGone ? StoredRows() : Write(stored->children, isWave);
            result += row;
        }
        if (!isWave || areInsideWave)
            continue;
        if (isGone) {
            result += Write(stored->children, false);
            AddNewcomers(stored->row, result);
        } else {
            AddNewBits(stored->row, result);
        }
    }
    return result;
}

void RowWriter::AddNewcomers(const CfgRow &gone, StoredRows &result)
{
    const PlacedSignal place = found.places.value(gone.signalId);
    const auto isHere = [&place](const PlacedSignal &signal) { return signal.Overlaps(place); };
    for (const PlacedSignal &signal : std::as_const(found.newcomers)) {
        if (isHere(signal))
            result += RowLike(gone, signal.id, signal.width);
    }
    found.newcomers.removeIf(isHere);
}

/// Beside the last row.
void RowWriter::AddNewBits(const CfgRow &last, StoredRows &result)
{
    const NewBits bits = newBits.take(last.signalId);
    const qsizetype place = result.size() - 1;
    for (const int id : bits.ids)
        result.insert(bits.isUpward ? place : result.size(), RowLike(last, quint32(id), 1));
}

} // namespace

QStringList FindSignals(WavesCfgContent &layout, const SdfIntf &sdfIntf)
{
    const RowsById rows = FirstRows(layout);
    Found found = FindCaptured(layout, rows, sdfIntf);
    const SameEdits edits = FindEdits(layout.actions, sdfIntf, found.ids);
    const QStringList lostBuses = LostBuses(edits.lost, rows, found);

    RowWriter writer(found, NewBitsOf(edits.widerBuses, layout.rows));
    layout.rows = writer.Write(layout.rows, false);
    layout.hiddenWaves = writer.Write(layout.hiddenWaves, true);
    layout.actions = edits.found;
    return lostBuses;
}
