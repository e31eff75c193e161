#pragma once

#include "config/captureunits/cfg_db_capture_units.h"

/// Gives the probes of a core the names and buses that the former one has for the same nets.
class ProbeNames
{
public:
    ProbeNames(const CfgDBCaptureUnits &formerUnits, CfgDBProbesDictionary &probes, bool netsKnown);

    /// A net may have been in any data group. Where several had it, the former one of this group counts; null
    /// for none.
    void TakeOver(const CfgDBDataGroup *former, CfgDBDataGroup &group);

private:
    struct FormerProbe {
        const CfgDBDataGroup *group;
        RuvirPtr probe;
        QStringList nets;
    };

    RuvirPtr SuccessorOf(const RuvirPtr &formerProbe);

    CfgDBProbesDictionary &probes;
    const bool netsKnown;
    QHash<QString, QList<FormerProbe>> formerProbes; // by their first nets
    QHash<int, RuvirPtr> successors;                 // several data groups may have one
};
