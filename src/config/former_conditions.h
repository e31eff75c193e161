#pragma once

#include "config/captureunits/cfg_db_capture_units.h"
#include "config/debugging/cfg_db_design_debugging.h"

/// Brings the conditions of a former core to the data groups that have their nets now.
class FormerConditions
{
public:
    /// Both stay as they are meanwhile. The use has an entry for each data group.
    FormerConditions(const CfgDBCaptureUnits &units, const CfgDBDesignDebugging &use, bool netsKnown);

    /// Those of the former data group, on nets that this one still has. Null when it is new. Call it for
    /// each.
    void Keep(const CfgDBDataGroup *former, const CfgDBDataGroup &group, CfgDBTriggerSettings &settings,
              bool compares);
    /// The others, to data groups that have got their nets since. One that waits for something already goes
    /// on with that, and gets them switched off.
    void Move();

    /// The names of the probes whose conditions have found no place.
    QStringList LeftOut() const { return leftOut.values(); }
    /// The capture units whose events the kept conditions use, one bit for each.
    int OtherUnits() const { return otherUnits; }

private:
    /// The triggers of a data group, by their nets.
    using Triggers = QHash<QStringList, RuvirPtr>;
    struct FormerGroup {
        const CfgDBDataGroup *group;
        const CfgDBTriggerSettings *settings;
        Triggers triggers;
    };
    struct Group {
        CfgDBTriggerSettings *settings;
        bool compares;   // whether its unit can test sizes
        Triggers gained; // since the former core
    };
    using Names = QHash<const CfgDBEquationSignal *, QString>;

    Triggers TriggersOf(const CfgDBDataGroup &group) const;
    void Move(const FormerGroup &former, const Group &group, const Names &homeless);

    const bool netsKnown;
    QList<FormerGroup> formerGroups;
    QList<Group> groups;
    Names leftOut;
    int otherUnits = 0;
};
