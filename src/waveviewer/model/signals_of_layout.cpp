#include "waveviewer/model/signals_of_layout.h"

#include "waveviewer/model/cfg_object.h"
#include "waveviewer/model/sdf_intf.h"

#include <algorithm>
#include <QRegularExpression>
#include <QSet>

namespace
{

using Ids = QHash<quint32, quint32>; // from the old one

/// A captured signal, of the layout or of the database.
struct Captured {
    quint32 id;
    QString name;
    quint32 width;
    quint64 firstBit; // in a sample
};

void Append(QList<Captured> &all, quint32 id, const QString &name, quint32 width)
{
    all.append({id, name, width, all.isEmpty() ? 0 : all.last().firstBit + all.last().width});
}

/// Finds those that weren't found yet by what both have. Signals that have the same keep their order.
template <typename What>
void FindBy(What what, const QList<Captured> &former, const QList<Captured> &present, Ids &ids)
{
    const QSet<quint32> taken(ids.cbegin(), ids.cend());
    QHash<std::invoke_result_t<What, Captured>, QList<quint32>> left;
    for (const Captured &signal : present) {
        if (!taken.contains(signal.id))
            left[what(signal)] += signal.id;
    }
    for (const Captured &signal : former) {
        if (ids.contains(signal.id))
            continue;
        if (QList<quint32> &found = left[what(signal)]; !found.isEmpty())
            ids[signal.id] = found.takeFirst();
    }
}

std::pair<quint64, quint32> Bits(const Captured &signal) { return {signal.firstBit, signal.width}; }
std::pair<QString, quint32> NameAndWidth(const Captured &signal) { return {signal.name, signal.width}; }
std::pair<QString, bool> NameOfBus(const Captured &signal)
{
    static const QRegularExpression range(R"(\[\d+(\.\.|:)0\]$)");
    return {QString(signal.name).remove(range), signal.width > 1};
}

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

StoredRows WithIds(const StoredRows &rows, const Ids &ids)
{
    StoredRows result;
    for (const std::shared_ptr<const StoredRow> &stored : rows) {
        auto row = std::make_shared<StoredRow>(*stored);
        row->row.signalId = ids.value(stored->row.signalId);
        row->children = WithIds(stored->children, ids);
        result += row;
    }
    return result;
}

} // namespace

QStringList FindSignals(WavesCfgContent &layout, const SdfIntf &sdfIntf)
{
    QList<Captured> present;
    QSet<quint32> madeByEdits;
    QHash<quint32, quint32> widths;
    quint32 lastId = 0;
    for (const SignalInfo *signal : sdfIntf.GetSignalInfoList()) {
        lastId = std::max(lastId, signal->getId());
        widths[signal->getId()] = signal->getWidthInBits();
        if (SdfIntf::IsCaptured(*signal))
            Append(present, signal->getId(), signal->getName(), signal->getWidthInBits());
        else
            madeByEdits += signal->getId();
    }

    Ids ids;
    for (const SdfAction &action : std::as_const(layout.actions)) {
        for (const int result : action.dstIds) {
            ids[quint32(result)] = quint32(result);
            lastId = std::max(lastId, quint32(result));
        }
    }
    bool isOther = false; // than when the layout was stored
    for (quint32 &result : ids) {
        if (widths.contains(result) && !madeByEdits.contains(result)) {
            result = ++lastId;
            isOther = true;
        }
    }
    QList<const CfgRow *> waves = WavesOf(layout.rows) + WavesOf(layout.hiddenWaves);
    std::ranges::sort(waves, {}, &CfgRow::signalId);
    QList<Captured> former;
    for (const CfgRow *wave : std::as_const(waves)) {
        if (!ids.contains(wave->signalId) && (former.isEmpty() || former.last().id != wave->signalId))
            Append(former, wave->signalId, wave->sdfName, wave->widthInBits);
    }
    if (layout.captor == sdfIntf.Captor() && !layout.captor.isEmpty())
        FindBy(Bits, former, present, ids);
    FindBy(NameAndWidth, former, present, ids);
    FindBy(NameOfBus, former, present, ids);
    for (const Captured &signal : std::as_const(former)) {
        const bool isFound = ids.contains(signal.id);
        isOther |= isFound ? ids[signal.id] != signal.id || widths[signal.id] != signal.width
                           : !madeByEdits.contains(signal.id);
    }
    if (!isOther)
        return {};

    // A bus that was unfolded has as many bits as it is wide now.
    for (SdfAction &action : layout.actions) {
        const quint32 width = widths.value(ids.value(quint32(action.srcIds.value(0))));
        const auto result = quint32(action.dstIds.value(0));
        if (action.type == SdfAction::CreateBus)
            widths[ids.value(result)] = quint32(action.srcIds.size());
        else if (action.type == SdfAction::SwapBus)
            widths[ids.value(result)] = width;
        else if (width > 0) {
            while (action.dstIds.size() > width)
                ids.remove(quint32(action.dstIds.takeLast()));
            for (; action.dstIds.size() < width; action.dstIds += int(lastId)) {
                ++lastId;
                ids[lastId] = lastId;
            }
        }
    }

    QStringList lostBuses;
    const auto isLost = [&](const SdfAction &action) {
        if (std::ranges::all_of(action.srcIds, [&](int id) { return ids.contains(quint32(id)); }))
            return false;
        for (const int result : action.dstIds) // what the later edits made of them is lost, too
            ids.remove(quint32(result));
        const bool isWhole = action.type == SdfAction::CreateBus || action.type == SdfAction::SwapBus;
        const int bus = (isWhole ? action.dstIds : action.srcIds).value(0);
        const auto row = std::ranges::find(waves, quint32(bus), &CfgRow::signalId);
        if (row != waves.end())
            lostBuses += (*row)->name;
        return true;
    };
    layout.actions.removeIf(isLost);
    lostBuses.removeDuplicates(); // one bus may have several edits
    layout.rows = WithIds(layout.rows, ids);
    layout.hiddenWaves = WithIds(layout.hiddenWaves, ids);
    for (SdfAction &action : layout.actions) {
        for (QList<int> *const side : {&action.srcIds, &action.dstIds})
            std::ranges::transform(*side, side->begin(), [&](int id) { return int(ids[quint32(id)]); });
    }
    return lostBuses;
}
