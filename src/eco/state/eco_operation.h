#pragma once

#include "eco/state/eco_items.h"
#include "foundation/results/zem_res.h"

/// An item of the design browser, as a drag carries it.
struct EcoSelectedNet {
    QString name; // from the design's top
    int width = 1;
    bool isCell = false;
};
using EcoSelectedNetlistNets = QList<EcoSelectedNet>;

/// One change of the edited probes.
struct EcoOperation {
    enum Type { None, Disconnect, Consolidate, Connect, ConnectPendingNets, ResetAll, ResetDataGroup };

    /// Only Connect can fail, and then changes nothing. So does an index that names no group or probe.
    ZemRes Run(EcoItems &items, const EcoItems &reference) const;

    Type type = None;
    int captureUnit = -1;
    int dataGroup = -1;
    QList<int> ecoSelectedIndices = {};      // Disconnect, Consolidate: rows, rising
    int ecoCurrentIndex = -1;                // Connect: the row that takes ...
    EcoSelectedNetlistNets netlistNets = {}; // ... these
};
