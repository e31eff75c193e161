/*
 * Looks up probes by the indices of unit and group, and carries edits over to a newer state of the
 * pins. AddRuvir lays probes out without a gap, so a probe's offset is also the position of its
 * first net in GetNetNames. ProbesWithEdits cuts the current nets by that rule, and WithEdits
 * calls it for each data group.
 */
#include "eco/state/eco_items.h"

#include "eco/state/net_names.h"

#include <algorithm>

void EcoItemDataGroup::AddRuvir(const QString &probeName, EcoItemRuvir::Type type, int width)
{
    // Behind a probe with offset 4 and width 8, the next one starts at 12.
    const int offset = probes.isEmpty() ? 0 : probes.last().offset + probes.last().width;
    probes.append({probeName, type, width, offset, EcoItemRuvir::Unchanged});
}

int EcoItemDataGroup::NrOfTriggerNets() const
{
    int count = 0;
    for (const EcoItemRuvir &probe : probes)
        count += probe.type == EcoItemRuvir::DataAndTrigger ? probe.width : 0;
    return count;
}

QStringList EcoItemDataGroup::GetNetNames() const
{
    QStringList nets;
    for (const EcoItemRuvir &probe : probes)
        nets += NetsFromRuvir(probe.name, probe.width);
    return nets;
}

void EcoItemDataGroup::RenameNets(const QHash<QString, QString> &newNames)
{
    QList<EcoItemRuvir> renamed;
    for (const EcoItemRuvir &probe : std::as_const(probes)) {
        const QStringList nets = NetsFromRuvir(probe.name, probe.width);
        QStringList now = nets;
        for (QString &net : now)
            net = newNames.value(net, net);
        // Only dragged nets take new names, and only a probe with a changed net is regrouped.
        if (probe.state != EcoItemRuvir::Reconnected || now == nets) {
            renamed += probe;
            continue;
        }
        int offset = probe.offset;
        for (const NetRun &run : GroupNets(now)) {
            const int width = int(run.bits.size());
            // New names can break a bus apart: width 4 at offset 8 may become runs of 3 and 1 at 8
            // and 11. AddRuvir won't do here, since it would set the state to Unchanged.
            renamed.append({run.name, probe.type, width, offset, probe.state});
            offset += width;
        }
    }
    probes = renamed;
}

/// Probes that weren't edited follow the pins as they are now.
static QList<EcoItemRuvir> ProbesWithEdits(const EcoItemDataGroup &now, const EcoItemDataGroup &before,
                                           const EcoItemDataGroup &edited)
{
    const QStringList nets = now.GetNetNames();
    // Edits are dropped when the total or the trigger pin count differs, since their offsets would
    // then mean other pins.
    if (edited == before || nets.size() != edited.GetNetNames().size() ||
        now.NrOfTriggerNets() != edited.NrOfTriggerNets())
        return now.probes;
    EcoItemDataGroup result;
    for (const EcoItemRuvir &probe : edited.probes) {
        // All fields are compared, so a probe that only moved counts as edited too.
        if (!before.probes.contains(probe)) {
            result.probes += probe;
            continue;
        }
        // An unedited probe takes the nets now on its pins: offset 8 and width 4 cover nets 8 to
        // 11, in as many runs as they form.
        for (const NetRun &run : GroupNets(nets.mid(probe.offset, probe.width)))
            result.AddRuvir(run.name, probe.type, int(run.bits.size()));
    }
    return result.probes;
}

const EcoItemDataGroup *EcoItems::GetDataGroup(int cu, int dg) const
{
    if (cu < 0 || cu >= captureUnits.size() || dg < 0 || dg >= captureUnits[cu].dataGroups.size())
        return nullptr;
    return &captureUnits[cu].dataGroups[dg];
}

EcoItemDataGroup *EcoItems::GetDataGroup(int cu, int dg)
{
    // as_const picks the const overload for the range check; without it this would call itself
    // without end.
    return std::as_const(*this).GetDataGroup(cu, dg) ? &captureUnits[cu].dataGroups[dg] : nullptr;
}

QList<EcoItemRuvir> EcoItems::GetProbes(int cu, int dg) const
{
    const EcoItemDataGroup *group = GetDataGroup(cu, dg);
    return group ? group->probes : QList<EcoItemRuvir>();
}

QStringList EcoItems::GetCaptureUnitNames() const
{
    QStringList names;
    for (const EcoItemCaptureUnit &unit : captureUnits)
        names += unit.name;
    return names;
}

QStringList EcoItems::GetDataGroupNames(int cu) const
{
    QStringList names;
    // Ends at the first null, so an unknown unit gives an empty list.
    for (int dg = 0; const EcoItemDataGroup *group = GetDataGroup(cu, dg); ++dg)
        names += group->name;
    return names;
}

QList<std::pair<int, int>> EcoItems::DataGroups() const
{
    QList<std::pair<int, int>> groups;
    for (int cu = 0; cu < captureUnits.size(); ++cu) {
        for (int dg = 0; dg < captureUnits[cu].dataGroups.size(); ++dg)
            groups.append({cu, dg});
    }
    return groups;
}

bool EcoItems::AllNetsConnected() const
{
    // Also true when there are no probes at all.
    return std::ranges::all_of(DataGroups(), [this](const std::pair<int, int> &group) {
        return std::ranges::all_of(GetProbes(group.first, group.second), &EcoItemRuvir::IsConnected);
    });
}

EcoItems EcoItems::WithEdits(const EcoItems &before, const EcoItems &edited) const
{
    EcoItems result = *this;
    for (const auto &[cu, dg] : DataGroups()) {
        EcoItemDataGroup &group = *result.GetDataGroup(cu, dg);
        const EcoItemDataGroup *const groupBefore = before.GetDataGroup(cu, dg);
        const EcoItemDataGroup *const groupEdited = edited.GetDataGroup(cu, dg);
        // A group missing from either state keeps the probes it has now.
        if (groupBefore && groupEdited)
            group.probes = ProbesWithEdits(group, *groupBefore, *groupEdited);
    }
    return result;
}
