/*
 * Finds what differs between the reference and the edited probes, group by group. Without walks
 * two lists side by side and is run both ways: once for probes that are gone, once for those that
 * are new.
 */
#include "eco/state/eco_tasks.h"

#include <algorithm>

/// Both lists rise by their offsets.
static QList<EcoItemRuvir> Without(const QList<EcoItemRuvir> &probes, const QList<EcoItemRuvir> &others)
{
    QList<EcoItemRuvir> rest;
    auto other = others.begin();
    for (const EcoItemRuvir &probe : probes) {
        while (other != others.end() && other->offset < probe.offset)
            ++other;
        // Type and state don't count. A bus of 8 split into two of 4 is listed on both sides,
        // since the widths differ even at the same offset.
        if (other == others.end() || other->offset != probe.offset || other->width != probe.width ||
            other->name != probe.name)
            rest += probe;
    }
    return rest;
}

EcoTasks MakeTasks(const EcoItems &reference, const EcoItems &items)
{
    EcoTasks tasks;
    for (const auto &[cu, dg] : reference.DataGroups()) {
        const QList<EcoItemRuvir> before = reference.GetProbes(cu, dg);
        const QList<EcoItemRuvir> after = items.GetProbes(cu, dg);
        const EcoDataGroupTasks group{cu, dg, Without(before, after), Without(after, before)};
        if (!group.disconnectedProbes.isEmpty() || !group.reconnectedProbes.isEmpty())
            tasks += group;
    }
    return tasks;
}

bool HasTasks(const EcoTasks &tasks, int cu, int dg)
{
    return std::ranges::any_of(tasks, [&](auto &group) { return group.cu == cu && group.dg == dg; });
}
