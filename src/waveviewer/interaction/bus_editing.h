#pragma once

#include "waveviewer/display/refresh_flags.h"
#include "waveviewer/model/waves_cfg_action.h"

#include <functional>

struct BusProposal;
class WavePanel;

/// The commands that write new signals into the database, and change the rows accordingly. They work on the
/// selected rows, in the worker thread; when these don't fit, nothing happens.
class BusEditing
{
public:
    /// The panel is borrowed.
    explicit BusEditing(WavePanel *panel);

    /// Makes a bus of the selected bits. Unless the user has switched that off, a dialog asks for their
    /// order.
    void BusCreate();
    /// Shows the bits in place of the bus.
    void BusSplit();
    /// Turns the order of the bits round.
    void BusSwap();
    /// Unfolds or folds the bits of a bus.
    void BusExpand(quint32 rowId);

private:
    using Edit = std::function<int(SdfIntf::Percent *progress, bool &written)>;
    void Run(const QString &text, RefreshFlags refresh, const Edit &edit);
    void Create(const QList<quint32> &rowIds, const BusProposal &bus);
    /// Null for a row that isn't there any more, or that is no bus; with the refresh lock held.
    WaveCfg *Bus(quint32 rowId) const;
    /// The only selected row, when it is a bus.
    std::optional<quint32> SelectedBus() const;

    WavePanel *panel;
    WavesCfg *wavesCfg;
};
