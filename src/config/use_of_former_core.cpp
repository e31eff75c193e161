#include "config/use_of_former_core.h"

#include "config/former_conditions.h"
#include "config/nets_of_core.h"
#include "config/probe_names.h"

#include <QCryptographicHash>

namespace
{
/// A capture unit or data group, to be found in another state of the project.
struct Item {
    Identity identity;
    QString name;
    QStringList bits;
};

/// The former place of each item, or -1. Where one of two doesn't tell who it is, their names do, else what
/// they have in common.
QList<int> FormerPlaces(const QList<Item> &items, const QList<Item> &formerItems)
{
    struct Match {
        int certainty;
        qsizetype common;
        int item;
        int former;
    };
    QList<Match> matches;
    for (int i = 0; i < items.size(); ++i) {
        const QSet<QString> bits(items[i].bits.begin(), items[i].bits.end());
        for (int f = 0; f < formerItems.size(); ++f) {
            const Item &item = items[i], &former = formerItems[f];
            const qsizetype common =
                std::ranges::count_if(former.bits, [&](const QString &bit) { return bits.contains(bit); });
            if (item.identity.IsKnown() && former.identity.IsKnown()) {
                if (item.identity == former.identity)
                    matches += {2, common, i, f};
            } else if (const bool sameName = item.name == former.name; sameName || common > 0) {
                matches += {sameName, common, i, f};
            }
        }
    }
    std::ranges::stable_sort(matches, std::greater(),
                             [](const Match &match) { return std::pair(match.certainty, match.common); });
    QList<int> places(items.size(), -1);
    for (const Match &match : std::as_const(matches)) {
        if (places[match.item] < 0 && !places.contains(match.former))
            places[match.item] = match.former;
    }
    return places;
}

QList<Item> GroupsOf(const CfgDBCaptureUnit &unit, bool netsKnown)
{
    QList<Item> groups;
    for (int g = 0; g < unit.NrOfDataGroups(); ++g) {
        const CfgDBDataGroup &group = *unit.DataGroupByIndex(g);
        groups.append({group.identity, group.Name(), NetBitsOf(group, netsKnown)});
    }
    return groups;
}

QList<Item> UnitsOf(const CfgDBCaptureUnits &units, bool netsKnown)
{
    QList<Item> all;
    for (int u = 0; u < units.NrOfCaptureUnits(); ++u) {
        const CfgDBCaptureUnit &unit = *units.CaptureUnitByIndex(u);
        all.append({unit.identity, unit.Name(), {}});
        for (const Item &group : GroupsOf(unit, netsKnown))
            all.last().bits += group.bits;
    }
    return all;
}

/// Without nets a data group is a port of the core.
QList<int> FormerGroups(const CfgDBCaptureUnit &unit, const CfgDBCaptureUnit &formerUnit, bool netsKnown)
{
    if (netsKnown)
        return FormerPlaces(GroupsOf(unit, true), GroupsOf(formerUnit, true));
    QList<int> places;
    for (int g = 0; g < unit.NrOfDataGroups(); ++g)
        places += g < formerUnit.NrOfDataGroups() ? g : -1;
    return places;
}
} // namespace

QStringList TakeUseOf(const ProjectSections &former, ProjectSections &core, bool netsKnown)
{
    CfgDBCaptureUnits &units = *core.coreInsertion.CaptureUnits();
    const CfgDBCaptureUnits &formerUnits = *former.coreInsertion.CaptureUnits();
    const QList<int> formerPlaces = FormerPlaces(UnitsOf(units, netsKnown), UnitsOf(formerUnits, netsKnown));
    const bool sameUnits =
        !formerPlaces.contains(-1) && units.NrOfCaptureUnits() == formerUnits.NrOfCaptureUnits();
    CfgDBDesignDebugging formerUse = former.designDebugging;
    formerUse.UpdateCfg(formerUnits); // older files may lack some
    const CfgDBProbesDictionary ownNames = core.probes;
    ProbeNames names(formerUnits, core.probes, netsKnown);
    FormerConditions conditions(formerUnits, formerUse, netsKnown);

    core.designDebugging.UpdateCfg(units);
    for (int u = 0; u < units.NrOfCaptureUnits(); ++u) {
        CfgDBCaptureUnit &unit = *units.CaptureUnitByIndex(u);
        CfgDBCaptureUnitSettings &settings = *core.designDebugging.CaptureUnitSettingsByIndex(u);
        const CfgDBCaptureUnit *const formerUnit = formerUnits.CaptureUnitByIndex(formerPlaces[u]);
        CfgDBCaptureUnitSettings *const formerSettings =
            formerUse.CaptureUnitSettingsByIndex(formerPlaces[u]);
        QList<int> formerGroups(unit.NrOfDataGroups(), -1);
        if (formerUnit) {
            CfgDBCaptureControlSettings &control = *settings.CaptureControlSettings();
            const quint64 ownMemory = control.CaptureMemory();
            control = *formerSettings->CaptureControlSettings();
            if (!sameUnits)
                control.SetCaptureMemory(ownMemory);
            formerGroups = FormerGroups(unit, *formerUnit, netsKnown);
            settings.SetDataGroup(std::max(0, int(formerGroups.indexOf(formerSettings->DataGroup()))));
        }
        const bool compares = unit.TriggerUnitType() == CfgDBCaptureUnit::WithComparisons;
        for (int g = 0; g < unit.NrOfDataGroups(); ++g) {
            CfgDBDataGroup &group = *unit.DataGroupByIndex(g);
            CfgDBDataGroupSettings &use = *settings.AllDataGroupsSettings()->DataGroupSettingsByIndex(g);
            const CfgDBDataGroup *const formerGroup =
                formerUnit ? formerUnit->DataGroupByIndex(formerGroups[g]) : nullptr;
            names.TakeOver(formerGroup, group);
            conditions.Keep(formerGroup, group, *use.TriggerSettings(), compares);
            if (formerGroup)
                *use.WaveViewer() = *formerSettings->AllDataGroupsSettings()
                                         ->DataGroupSettingsByIndex(formerGroups[g])
                                         ->WaveViewer();
        }
        if (formerUnit)
            settings.MoveOtherUnits(formerPlaces);
    }
    conditions.Move();
    core.DropUnusedProbes();
    core.TellProbesApart(ownNames, ProjectSections::Names::TakenOver, netsKnown);
    core.designDebugging.UpdateCfg(units);

    QStringList lost = conditions.LeftOut();
    const int otherUnits = conditions.OtherUnits();
    for (int f = 0; f < std::min(formerUnits.NrOfCaptureUnits(), 32); ++f) {
        if (otherUnits >> f & 1 && !formerPlaces.contains(f))
            lost += formerUnits.CaptureUnitByIndex(f)->Name();
    }
    lost.sort();
    lost.removeDuplicates();
    return lost;
}

void ShareIdentities(CfgDBCaptureUnits &units, CfgDBCaptureUnits &others, bool netsKnown)
{
    // A new one tells the place, so that it is the same whenever the file is opened: captures note it.
    const auto share = [](NotCompared<Identity> &identity, NotCompared<Identity> &other, int place) {
        if (!identity->IsKnown() && !other->IsKnown())
            identity = Identity(QString::number(place + 1, 16));
        if (!other->IsKnown())
            other = identity;
        if (!identity->IsKnown())
            identity = other;
    };
    const QList<int> places = FormerPlaces(UnitsOf(others, netsKnown), UnitsOf(units, netsKnown));
    for (int u = 0; u < places.size(); ++u) {
        CfgDBCaptureUnit *const unit = units.CaptureUnitByIndex(places[u]);
        CfgDBCaptureUnit &other = *others.CaptureUnitByIndex(u);
        if (!unit)
            continue;
        share(unit->identity, other.identity, places[u]);
        const QList<int> groups = FormerGroups(other, *unit, netsKnown);
        for (int g = 0; g < groups.size(); ++g) {
            if (groups[g] >= 0)
                share(unit->DataGroupByIndex(groups[g])->identity, other.DataGroupByIndex(g)->identity,
                      places[u] * CfgDBCaptureUnit::maxDataGroups + groups[g]);
        }
    }
    // What the first one doesn't have is known by its name.
    const auto name = [](NotCompared<Identity> &identity, const QString &name) {
        if (!identity->IsKnown())
            identity =
                Identity(QCryptographicHash::hash(name.toUtf8(), QCryptographicHash::Md5).toHex().first(16));
    };
    for (int u = 0; u < others.NrOfCaptureUnits(); ++u) {
        CfgDBCaptureUnit &unit = *others.CaptureUnitByIndex(u);
        name(unit.identity, unit.Name());
        for (int g = 0; g < unit.NrOfDataGroups(); ++g)
            name(unit.DataGroupByIndex(g)->identity, unit.Name() + '/' + unit.DataGroupByIndex(g)->Name());
    }
}
