#include "waveviewer/model/signals_of_layout.h"

#include "waveviewer/model/cfg_object.h"
#include "waveviewer/model/same_signals.h"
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
    void KeepResults();
    bool IsAsStored() const;
    bool IsLost(const SdfAction &edit);
    void FitWidth(SdfAction &edit);
    StoredRows Rows(const StoredRows &rows, bool isInsideWave);

    WavesCfgContent &layout;
    const QList<const CfgRow *> shown; // from top to bottom
    QList<const CfgRow *> waves;       // also the hidden ones, by their ids
    QList<PlacedSignal> former;        // captured, as the layout has them
    QList<PlacedSignal> present;       // captured, as the database has them
    QSet<quint32> captured;            // the ids of these
    QHash<quint32, quint32> widths;    // of all signals, also those that edits are to make
    quint32 lastId = 0;

    QHash<quint32, quint32> ids;         // from those in the layout, without what is gone
    QHash<quint32, PlacedSignal> places; // of the layout's signals, in captures of the same probes
    QList<PlacedSignal> newcomers;       // of these probes, which the layout doesn't know
    QHash<quint32, NewBits> newBits;     // of a split bus, by the last one that it had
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
        if (SdfIntf::IsCaptured(*signal)) {
            add(present, signal->getId(), signal->getName(), signal->getWidthInBits());
            captured += signal->getId();
        }
    }
    QSet<quint32> results;
    for (const SdfAction &edit : std::as_const(layout.actions)) {
        for (const int id : edit.dstIds)
            results += quint32(id);
    }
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
    KeepResults();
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

/// What edits made has its old id, unless the database has another signal there.
void Finder::KeepResults()
{
    for (const SdfAction &edit : std::as_const(layout.actions)) {
        for (const int id : edit.dstIds)
            lastId = std::max(lastId, quint32(id));
    }
    for (const SdfAction &edit : std::as_const(layout.actions)) {
        for (const int id : edit.dstIds) {
            if (!ids.contains(quint32(id)))
                ids[quint32(id)] = captured.contains(quint32(id)) ? ++lastId : quint32(id);
        }
    }
}

bool Finder::IsAsStored() const
{
    const auto isSame = [this](const PlacedSignal &signal) {
        return ids.contains(signal.id) ? widths.value(signal.id) == signal.width
                                       : widths.contains(signal.id) && !captured.contains(signal.id);
    };
    return std::ranges::all_of(former, isSame) &&
           std::all_of(ids.keyValueBegin(), ids.keyValueEnd(),
                       [](const auto &id) { return id.first == id.second; });
}

/// An edit needs all its sources.
bool Finder::IsLost(const SdfAction &edit)
{
    if (std::ranges::all_of(edit.srcIds, [this](int id) { return ids.contains(quint32(id)); }))
        return false;
    for (const int id : edit.dstIds) { // what the later edits made of them is lost, too
        if (!captured.contains(ids.value(quint32(id))))
            ids.remove(quint32(id));
    }
    const auto bus = quint32((edit.MakesBits() ? edit.srcIds : edit.dstIds).value(0));
    const auto row = std::ranges::find(waves, bus, &CfgRow::signalId);
    if (row != waves.end() && !ids.contains(bus) && !places.contains(bus))
        lostBuses += (*row)->name;
    return true;
}

/// A bus that was unfolded or split has as many bits as it is wide now.
void Finder::FitWidth(SdfAction &edit)
{
    const auto bus = quint32(edit.srcIds.value(0));
    const quint32 width = widths.value(ids.value(bus));
    if (!edit.MakesBits()) {
        const auto result = quint32(edit.dstIds.value(0));
        widths[ids.value(result)] = edit.type == SdfAction::SwapBus ? width : quint32(edit.srcIds.size());
        return;
    }
    while (edit.dstIds.size() > width)
        ids.remove(quint32(edit.dstIds.takeLast()));
    if (edit.dstIds.isEmpty() || edit.dstIds.size() == width)
        return;
    const auto row = [this](int id) { return std::ranges::find(shown, quint32(id), &CfgRow::signalId); };
    const int last = edit.dstIds.last();
    NewBits bits{{}, row(last) < row(edit.dstIds.first())};
    while (edit.dstIds.size() < width) {
        ++lastId;
        ids[lastId] = lastId;
        edit.dstIds += int(lastId);
        bits.ids += lastId;
    }
    if (row(int(bus)) == shown.end())
        newBits[quint32(last)] = bits;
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
    if (IsAsStored())
        return {};
    QList<SdfAction> edits;
    for (SdfAction &edit : layout.actions) {
        if (IsLost(edit))
            continue;
        FitWidth(edit);
        edits += edit;
    }
    for (SdfAction &edit : edits) {
        for (QList<int> *const side : {&edit.srcIds, &edit.dstIds})
            std::ranges::transform(*side, side->begin(), [&](int id) { return int(ids[quint32(id)]); });
    }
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
