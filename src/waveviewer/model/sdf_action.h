#pragma once

#include "waveviewer/model/sdf_intf.h"

/// A bus edit that the user made on a signal database, so that it can be made again on one that lacks its
/// results.
struct SdfAction {
    enum Type {
        CreateBus, // the sources, bit 0 first, become one bus
        ExpandBus, // the bus gets signals for its bits
        SplitBus,  // the same, but then the bits are shown in place of the bus
        SwapBus,   // a copy of the bus with its bits in reverse
    };

    Type type;
    QList<int> srcIds = {};
    QList<int> dstIds = {}; // empty until they are known
    QString busName = {};   // of a created bus; not stored

    bool operator==(const SdfAction &) const = default;
    /// The results are the bits of the source.
    bool MakesBits() const { return type == ExpandBus || type == SplitBus; }

    /// "Creating bus" and the like.
    QString ActionName() const;
    /// Makes the edit, unless the database has its result, and notes the ids of the result. 0 or an error
    /// code, which is logged.
    int Exec(SdfIntf *sdfIntf, SdfIntf::Percent *progress = nullptr, bool *written = nullptr);
};
