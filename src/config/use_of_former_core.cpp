#include "config/use_of_former_core.h"

#include "config/nets_of_core.h"
#include "config/probe_names.h"

#include <numeric>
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
    QList<int> places(unit.NrOfDataGroups());
    std::iota(places.begin(), places.end(), 0);
    std::ranges::replace_if(
        places, [&](int place) { return place >= formerUnit.NrOfDataGroups(); }, -1);
    return places;
}

/// Of trigger and qualification.
auto EquationsOf(auto &settings)
{
    auto &trigger = *settings.TriggerEquation();
    auto &qualification = *settings.QualificationEquation();
    return QList{trigger.AndEquation(), trigger.OrEquation(), qualification.AndEquation(),
                 qualification.OrEquation()};
}

/// The core's hardware tests each bit by itself then.
void DropComparisons(CfgDBTriggerSettings &settings)
{
    for (CfgDBAndOrEquation *const equation : EquationsOf(settings)) {
        const QList<CfgDBEquationSignal *> conditions = equation->EquationSignals();
        for (int i = int(conditions.size()) - 1; i >= 0; --i) {
            if (conditions[i]->ComparesSizes())
                equation->RemoveSignal(i);
        }
    }
}

/// The triggers of a data group, by the nets of their bits.
using Triggers = QHash<QStringList, RuvirPtr>;

Triggers TriggersOf(const CfgDBDataGroup &group, bool netsKnown)
{
    const QStringList bits = NetBitsOf(group, netsKnown);
    Triggers triggers;
    int place = 0;
    for (const CfgDBCaptureUnitSignal *signal : group.AllProbes()) {
        const int width = signal->Ruvir()->Width();
        if (signal->IsTrigger())
            triggers[bits.mid(place, width)] = signal->Ruvir();
        place += width;
    }
    return triggers;
}

Triggers Without(Triggers triggers, const Triggers &others)
{
    triggers.removeIf([&](const auto &trigger) { return others.contains(trigger.key()); });
    return triggers;
}

/// By the ids of the former ones.
QHash<int, RuvirPtr> Successors(const Triggers &former, const Triggers &triggers)
{
    QHash<int, RuvirPtr> successors;
    for (const auto &[nets, probe] : former.asKeyValueRange()) {
        if (const RuvirPtr same = triggers.value(nets))
            successors[probe->Id()] = same;
    }
    return successors;
}

/// The conditions of a data group, and which triggers have come to it and gone since the former core.
struct GroupConditions {
    CfgDBTriggerSettings *settings;
    bool compares;
    Triggers gained;
    const CfgDBTriggerSettings *former = nullptr; // null for a new group
    Triggers lost = {};
};

/// The conditions of a former core that have found no place yet, with the names of their probes.
using LeftOut = QHash<const CfgDBEquationSignal *, QString>;

/// On probes that the data group still has.
void KeepConditions(const GroupConditions &group, const QHash<int, RuvirPtr> &probes, LeftOut &leftOut)
{
    group.settings->TakeOver(*group.former, probes);
    if (!group.compares)
        DropComparisons(*group.settings);
    for (const CfgDBAndOrEquation *equation : EquationsOf(*group.former)) {
        for (const CfgDBEquationSignal *condition : equation->EquationSignals()) {
            if (probes.contains(condition->Ruvir()->Id()) && (group.compares || !condition->ComparesSizes()))
                leftOut.remove(condition);
        }
    }
    group.settings->SwitchOffEmptied(*group.former);
}

/// On probes that went from one data group to another one. That keeps a trigger of its own, and then gets the
/// conditions switched off.
void MoveConditions(const GroupConditions &from, const GroupConditions &to, LeftOut &leftOut)
{
    const QHash<int, RuvirPtr> moved = Successors(from.lost, to.gained);
    if (moved.isEmpty())
        return;
    const QList equations = EquationsOf(*to.settings);
    const QList formerEquations = EquationsOf(*from.former);
    const auto hasTrigger = [&] {
        return std::ranges::any_of(equations, [](auto *equation) { return equation->NrOfInputs() > 0; });
    };
    const bool hadTrigger = hasTrigger();
    for (int i = 0; i < equations.size(); ++i) {
        for (const CfgDBEquationSignal *condition : formerEquations[i]->EquationSignals()) {
            const RuvirPtr probe = moved.value(condition->Ruvir()->Id());
            if (!probe || (condition->ComparesSizes() && !to.compares))
                continue;
            CfgDBEquationSignal &added =
                *equations[i]->AddSignal(std::make_unique<CfgDBEquationSignal>(*condition));
            added.FollowProbe(probe);
            added.SetEnable(condition->Enable() && !hadTrigger);
            leftOut.remove(condition);
        }
    }
    if (hadTrigger || !hasTrigger())
        return;
    *to.settings->TriggerEquation()->OutputEquation() = *from.former->TriggerEquation()->OutputEquation();
    *to.settings->QualificationEquation()->OutputEquation() =
        *from.former->QualificationEquation()->OutputEquation();
    to.settings->SwitchOffEmptied(*from.former);
}
} // namespace

QStringList TakeUseOf(const ProjectSections &former, ProjectSections &core, bool netsKnown)
{
    CfgDBCaptureUnits &units = *core.coreInsertion.CaptureUnits();
    const CfgDBCaptureUnits &formerUnits = *former.coreInsertion.CaptureUnits();
    const QList<int> formerPlaces = FormerPlaces(UnitsOf(units, netsKnown), UnitsOf(formerUnits, netsKnown));
    const bool sameUnits =
        !formerPlaces.contains(-1) && units.NrOfCaptureUnits() == formerUnits.NrOfCaptureUnits();
    const CfgDBProbesDictionary ownNames = core.probes;
    ProbeNames names(formerUnits, core.probes, netsKnown);
    QList<GroupConditions> groups;
    LeftOut leftOut = former.designDebugging.Conditions();
    int otherUnits = 0; // whose events the conditions used, one bit for each

    core.designDebugging.UpdateCfg(units);
    for (int u = 0; u < units.NrOfCaptureUnits(); ++u) {
        CfgDBCaptureUnit &unit = *units.CaptureUnitByIndex(u);
        CfgDBCaptureUnitSettings &settings = *core.designDebugging.CaptureUnitSettingsByIndex(u);
        const CfgDBCaptureUnit *const formerUnit = formerUnits.CaptureUnitByIndex(formerPlaces[u]);
        const CfgDBCaptureUnitSettings *const before =
            former.designDebugging.CaptureUnitSettingsByIndex(formerPlaces[u]);
        QList<int> formerGroups(unit.NrOfDataGroups(), -1);
        if (before) {
            CfgDBCaptureControlSettings &control = *settings.CaptureControlSettings();
            const quint64 ownMemory = control.CaptureMemory();
            control = *before->CaptureControlSettings();
            if (!sameUnits)
                control.SetCaptureMemory(ownMemory);
            formerGroups = FormerGroups(unit, *formerUnit, netsKnown);
            settings.SetDataGroup(std::max(0, int(formerGroups.indexOf(before->DataGroup()))));
        }
        const bool compares = unit.TriggerUnitType() == CfgDBCaptureUnit::WithComparisons;
        for (int g = 0; g < unit.NrOfDataGroups(); ++g) {
            CfgDBDataGroup &group = *unit.DataGroupByIndex(g);
            CfgDBDataGroupSettings &use = *settings.AllDataGroupsSettings()->DataGroupSettingsByIndex(g);
            if (formerGroups[g] < 0) {
                names.TakeOver(nullptr, group);
                groups.append({use.TriggerSettings(), compares, TriggersOf(group, netsKnown)});
                continue;
            }
            const CfgDBDataGroup &formerGroup = *formerUnit->DataGroupByIndex(formerGroups[g]);
            const CfgDBDataGroupSettings &formerUse =
                *before->AllDataGroupsSettings()->DataGroupSettingsByIndex(formerGroups[g]);
            names.TakeOver(&formerGroup, group);
            const Triggers triggers = TriggersOf(group, netsKnown);
            const Triggers formerTriggers = TriggersOf(formerGroup, netsKnown);
            groups.append({use.TriggerSettings(), compares, Without(triggers, formerTriggers),
                           formerUse.TriggerSettings(), Without(formerTriggers, triggers)});
            KeepConditions(groups.last(), Successors(formerTriggers, triggers), leftOut);
            for (const CfgDBAndOrEquation *equation : EquationsOf(*formerUse.TriggerSettings())) {
                if (equation->OtherCaptureUnits()->Enable())
                    otherUnits |= equation->OtherCaptureUnits()->CaptureUnitEnable();
            }
            *use.WaveViewer() = *formerUse.WaveViewer();
        }
        if (before)
            settings.MoveOtherUnits(formerPlaces);
    }
    for (const GroupConditions &to : std::as_const(groups)) {
        for (const GroupConditions &from : std::as_const(groups)) {
            if (netsKnown) // else each group has pins of its own
                MoveConditions(from, to, leftOut);
        }
    }
    core.DropUnusedProbes();
    core.TellProbesApart(ownNames, ProjectSections::Names::TakenOver, netsKnown);
    core.designDebugging.UpdateCfg(units);

    QStringList lost = leftOut.values();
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
