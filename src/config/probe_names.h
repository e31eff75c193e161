#pragma once

#include "config/captureunits/cfg_db_capture_units.h"

/// Gives the probes of a core the names and buses that the former one has for the same nets.
class ProbeNames
{
public:
    /// The former units stay as they are meanwhile.
    ProbeNames(const CfgDBCaptureUnits &formerUnits, CfgDBProbesDictionary &probes, bool netsKnown);

    /// A net may have been in any data group. Where several had it, the former one of this group counts; null
    /// for none.
    void TakeOver(const CfgDBDataGroup *former, CfgDBDataGroup &group);

private:
    /// Some successive probes of a group, from a bit on.
    struct Run {
        int first = 0;
        int place = 0;
        int count = 0;
        int width = 0;
    };
    struct FormerPlace {
        const CfgDBDataGroup *group;
        Run run;
    };

    static int WidthAt(const CfgDBDataGroup &group, int position);
    static bool GoOn(const CfgDBDataGroup &group, Run &run);
    static bool GoOnToCommonBorder(const CfgDBDataGroup &former, Run &before, const CfgDBDataGroup &group,
                                   Run &run);
    bool TakeOver(FormerPlace former, CfgDBDataGroup &group, const QStringList &bits, Run &run);
    void TakeNames(const CfgDBDataGroup &former, const Run &before, CfgDBDataGroup &group, const Run &run);

    CfgDBProbesDictionary &probes;
    const bool netsKnown;
    QHash<const CfgDBDataGroup *, QStringList> formerBits;
    QHash<QString, QList<FormerPlace>> formerPlaces; // of the probes from this bit on
    QHash<int, RuvirPtr> successors;                 // several groups may have one
};
