#pragma once

#include "waveviewer/model/sdf_action.h"

#include <QHash>

/// What became of the bus edits of a layout in another capture or dump.
struct SameEdits {
    QList<SdfAction> found; // with the ids that their signals have there
    QList<SdfAction> lost;  // not all of their signals are there any more

    /// A split or unfolded bus that has more bits than the layout knows.
    struct WiderBus {
        int id;           // in the layout
        QList<int> known; // there, too, from the lowest bit up
        QList<int> more;  // the ones above, as the database has them
    };
    QList<WiderBus> widerBuses;
};

/// Finds the edits, and adds their results to the ids, which lead from the signals of the layout to those of
/// the database. Edits whose results the database lacks are to be made there: they get free ids.
SameEdits FindEdits(const QList<SdfAction> &edits, const SdfIntf &sdfIntf, QHash<quint32, quint32> &ids);
