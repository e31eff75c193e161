#include "config/use_of_former_core.h"

#include "config/nets_of_core.h"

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

/// The bits of a data group that it has from this former one, which lacks them now. The others are empty.
QStringList MovedBits(const QList<Item> &groups, const QList<Item> &formerGroups, const QList<int> &places,
                      int group, int former)
{
    const QStringList had = formerGroups.value(places[group]).bits;
    const QStringList stayed = groups.value(places.indexOf(former)).bits;
    QSet<QString> others(had.begin(), had.end());
    others.unite({stayed.begin(), stayed.end()});
    QStringList bits = groups[group].bits;
    for (QString &bit : bits) {
        if (others.contains(bit))
            bit.clear();
    }
    return bits;
}

/// Gives the probes of a core the names and buses that a former one has for the same bits.
class ProbeNames
{
public:
    ProbeNames(CfgDBProbesDictionary &probes, bool netsKnown) : probes(probes), netsKnown(netsKnown) {}

    /// For these bits of the group, of which others are empty. Returns its triggers by the ids of the former
    /// ones.
    QHash<int, RuvirPtr> TakeOver(const CfgDBDataGroup &former, CfgDBDataGroup &group,
                                  const QStringList &bits)
    {
        const QStringList formerBits = NetBitsOf(former, netsKnown);
        QHash<QString, Run> formerRuns; // the probes from this bit on
        for (Run run; run.first < former.NrOfProbes();
             run = {run.first + 1, run.place + WidthAt(former, run.first)})
            formerRuns[formerBits.value(run.place)] = run;

        QHash<int, RuvirPtr> successors;
        for (Run run; run.first < group.NrOfProbes(); run = {run.first + run.count, run.place + run.width}) {
            Run before = formerRuns.value(bits.value(run.place), {former.NrOfProbes()});
            if (!GoOnToCommonBorder(former, before, group, run) ||
                bits.mid(run.place, run.width) != formerBits.mid(before.place, before.width)) {
                run.count = 1;
                run.width = WidthAt(group, run.first);
                continue;
            }
            TakeNames(former, before, group, run);
            run.count = before.count;
            for (int i = 0; i < run.count; ++i) {
                if (group.Ruvir(run.first + i)->IsTrigger()) // others have no conditions
                    successors[former.Ruvir(before.first + i)->Ruvir()->Id()] =
                        group.Ruvir(run.first + i)->Ruvir();
            }
        }
        return successors;
    }

private:
    /// Some successive probes of a group, from a bit on.
    struct Run {
        int first = 0;
        int place = 0;
        int count = 0;
        int width = 0;
    };

    static int WidthAt(const CfgDBDataGroup &group, int position)
    {
        return group.Ruvir(position)->Ruvir()->Width();
    }
    /// Takes one more probe. False when there is none that is there for the same.
    static bool GoOn(const CfgDBDataGroup &group, Run &run)
    {
        const int next = run.first + run.count;
        if (next >= group.NrOfProbes() ||
            group.Ruvir(next)->IsTrigger() != group.Ruvir(run.first)->IsTrigger())
            return false;
        run.width += WidthAt(group, next);
        ++run.count;
        return true;
    }
    /// Each of the two may have made buses of its own, or cut some.
    static bool GoOnToCommonBorder(const CfgDBDataGroup &former, Run &before, const CfgDBDataGroup &group,
                                   Run &run)
    {
        bool found = GoOn(group, run) && GoOn(former, before);
        while (found && run.width != before.width)
            found = run.width < before.width ? GoOn(group, run) : GoOn(former, before);
        return found;
    }
    void TakeNames(const CfgDBDataGroup &former, const Run &before, CfgDBDataGroup &group, const Run &run)
    {
        const auto name = [this](const CfgDBDataGroup &of, int position) {
            const QString &given = of.Ruvir(position)->Ruvir()->Name();
            return netsKnown ? given : WithoutPlace(given);
        };
        bool same = run.count == before.count;
        for (int i = 0; same && i < run.count; ++i)
            same = name(group, run.first + i) == name(former, before.first + i);
        if (same)
            return;
        if (netsKnown) // else they are the core's pins
            group.KeepNets();
        const CfgDBCaptureUnitSignal purpose = *group.Ruvir(run.first);
        for (int i = 0; i < run.count; ++i)
            group.RemoveRuvir(run.first);
        for (int i = 0; i < before.count; ++i) {
            const CfgDBRuvir &wanted = *former.Ruvir(before.first + i)->Ruvir();
            RuvirPtr &named = successorsInDictionary[wanted.Id()]; // several groups may have it
            if (!named)
                named = probes.AddRuvir(wanted);
            auto signal = std::make_unique<CfgDBCaptureUnitSignal>(purpose);
            signal->SetRuvir(named);
            group.InsertRuvir(run.first + i, std::move(signal));
        }
    }

    CfgDBProbesDictionary &probes;
    bool netsKnown;
    QHash<int, RuvirPtr> successorsInDictionary;
};

/// Of trigger and qualification.
auto EquationsOf(auto &settings)
{
    auto &trigger = *settings.TriggerEquation();
    auto &qualification = *settings.QualificationEquation();
    return QList{trigger.AndEquation(), trigger.OrEquation(), qualification.AndEquation(),
                 qualification.OrEquation()};
}

auto &TriggersOf(auto &unit, int group)
{
    return *unit.AllDataGroupsSettings()->DataGroupSettingsByIndex(group)->TriggerSettings();
}

bool HasTrigger(const CfgDBTriggerSettings &settings)
{
    return std::ranges::any_of(EquationsOf(settings), &CfgDBAndOrEquation::NrOfInputs);
}

bool HasConditionsOn(const QHash<int, RuvirPtr> &probes, const CfgDBTriggerSettings &settings)
{
    return std::ranges::any_of(EquationsOf(settings), [&](const CfgDBAndOrEquation *equation) {
        return std::ranges::any_of(equation->EquationSignals(), [&](const CfgDBEquationSignal *condition) {
            return probes.contains(condition->Ruvir()->Id());
        });
    });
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
} // namespace

QStringList TakeUseOf(const ProjectSections &former, ProjectSections &core, bool netsKnown)
{
    CfgDBCaptureUnits &units = *core.coreInsertion.CaptureUnits();
    const CfgDBCaptureUnits &formerUnits = *former.coreInsertion.CaptureUnits();
    const QList<int> formerPlaces = FormerPlaces(UnitsOf(units, netsKnown), UnitsOf(formerUnits, netsKnown));
    const bool sameUnits =
        !formerPlaces.contains(-1) && units.NrOfCaptureUnits() == formerUnits.NrOfCaptureUnits();
    const CfgDBProbesDictionary ownNames = core.probes;
    ProbeNames names(core.probes, netsKnown);
    QHash<const CfgDBEquationSignal *, QString> leftOut = former.designDebugging.Conditions();
    int otherUnits = 0; // whose events the conditions used, one bit for each

    core.designDebugging.UpdateCfg(units);
    for (int u = 0; u < units.NrOfCaptureUnits(); ++u) {
        const CfgDBCaptureUnitSettings *const before =
            former.designDebugging.CaptureUnitSettingsByIndex(formerPlaces[u]);
        if (!before)
            continue;
        CfgDBCaptureUnitSettings &settings = *core.designDebugging.CaptureUnitSettingsByIndex(u);
        CfgDBCaptureControlSettings &control = *settings.CaptureControlSettings();
        const quint64 ownMemory = control.CaptureMemory();
        control = *before->CaptureControlSettings();
        if (!sameUnits)
            control.SetCaptureMemory(ownMemory);

        CfgDBCaptureUnit &unit = *units.CaptureUnitByIndex(u);
        const CfgDBCaptureUnit &formerUnit = *formerUnits.CaptureUnitByIndex(formerPlaces[u]);
        const QList<int> formerGroups = FormerGroups(unit, formerUnit, netsKnown);
        settings.SetDataGroup(std::max(0, int(formerGroups.indexOf(before->DataGroup()))));
        const QList<Item> groups = GroupsOf(unit, netsKnown), itsFormer = GroupsOf(formerUnit, netsKnown);
        const bool compares = unit.TriggerUnitType() == CfgDBCaptureUnit::WithComparisons;
        const auto take = [&](int g, int f, const QHash<int, RuvirPtr> &successors) {
            CfgDBTriggerSettings &triggers = TriggersOf(settings, g);
            const CfgDBTriggerSettings &formerTriggers = TriggersOf(*before, f);
            triggers.TakeOver(formerTriggers, successors);
            if (!compares)
                DropComparisons(triggers);
            for (const CfgDBAndOrEquation *equation : EquationsOf(formerTriggers)) {
                for (const CfgDBEquationSignal *condition : equation->EquationSignals()) {
                    if (successors.contains(condition->Ruvir()->Id()) &&
                        (compares || !condition->ComparesSizes()))
                        leftOut.remove(condition);
                }
                if (equation->OtherCaptureUnits()->Enable())
                    otherUnits |= equation->OtherCaptureUnits()->CaptureUnitEnable();
            }
            triggers.SwitchOffEmptied(formerTriggers);
        };
        for (int g = 0; g < unit.NrOfDataGroups(); ++g) {
            const int f = formerGroups[g];
            if (f < 0)
                continue;
            take(g, f,
                 names.TakeOver(*formerUnit.DataGroupByIndex(f), *unit.DataGroupByIndex(g), groups[g].bits));
            *settings.AllDataGroupsSettings()->DataGroupSettingsByIndex(g)->WaveViewer() =
                *before->AllDataGroupsSettings()->DataGroupSettingsByIndex(f)->WaveViewer();
        }
        // What has gone to another data group takes its conditions along, unless that has a trigger.
        for (int g = 0; netsKnown && g < unit.NrOfDataGroups(); ++g) {
            for (int f = 0; f < formerUnit.NrOfDataGroups(); ++f) {
                const QHash<int, RuvirPtr> successors =
                    names.TakeOver(*formerUnit.DataGroupByIndex(f), *unit.DataGroupByIndex(g),
                                   MovedBits(groups, itsFormer, formerGroups, g, f));
                if (HasConditionsOn(successors, TriggersOf(*before, f)) &&
                    !HasTrigger(TriggersOf(settings, g)))
                    take(g, f, successors);
            }
        }
        settings.MoveOtherUnits(formerPlaces);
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
