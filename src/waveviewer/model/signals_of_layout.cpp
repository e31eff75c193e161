#include "waveviewer/model/signals_of_layout.h"

#include "waveviewer/model/cfg_object.h"
#include "waveviewer/model/sdf_intf.h"

#include <algorithm>
#include <QSet>

namespace
{

using Ids = QHash<quint32, quint32>; // from the old one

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

QStringList FindSignals(WavesCfgContent &layout, const QList<SignalInfo *> &signalList)
{
    QSet<quint32> captured;
    QSet<quint32> madeByEdits;
    QHash<std::pair<QString, quint32>, QList<quint32>> byName; // and width
    quint32 lastId = 0;
    for (const SignalInfo *signal : signalList) {
        lastId = std::max(lastId, signal->getId());
        if (!SdfIntf::IsCaptured(*signal)) {
            madeByEdits += signal->getId();
            continue;
        }
        captured += signal->getId();
        byName[{signal->getName(), signal->getWidthInBits()}] += signal->getId();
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
        if (captured.contains(result)) {
            result = ++lastId;
            isOther = true;
        }
    }
    QList<const CfgRow *> waves = WavesOf(layout.rows) + WavesOf(layout.hiddenWaves);
    std::ranges::sort(waves, {}, &CfgRow::signalId); // signals of one name keep their order
    for (const CfgRow *wave : std::as_const(waves)) {
        if (ids.contains(wave->signalId))
            continue;
        QList<quint32> &found = byName[{wave->sdfName, wave->widthInBits}];
        if (found.isEmpty()) {
            isOther |= !madeByEdits.contains(wave->signalId);
            continue;
        }
        isOther |= found.first() != wave->signalId;
        ids[wave->signalId] = found.takeFirst();
    }
    if (!isOther)
        return {};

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
