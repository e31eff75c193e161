#include "config/use_of_former_core.h"

namespace
{
/// The bits that a signal captures, as both cores call them.
QStringList BitsOf(const CfgDBCaptureUnitSignal &signal, int place, bool netsKnown)
{
    QStringList bits = signal.ChosenBits();
    for (int i = 0; !netsKnown && i < bits.size(); ++i)
        bits[i] = QString::number(place + i);
    return bits;
}

/// In the order of the core's pins.
QList<CfgDBCaptureUnitSignal *> SignalsOf(const CfgDBDataGroup &group)
{
    QList<CfgDBCaptureUnitSignal *> signalList = group.AllProbes();
    std::ranges::stable_partition(signalList, &CfgDBCaptureUnitSignal::IsTrigger);
    return signalList;
}

QStringList BitsOf(const CfgDBDataGroup &group, bool netsKnown)
{
    QStringList bits;
    for (const CfgDBCaptureUnitSignal *signal : SignalsOf(group))
        bits += BitsOf(*signal, int(bits.size()), netsKnown);
    return bits;
}

QList<QStringList> GroupsOf(const CfgDBCaptureUnit &unit, bool netsKnown)
{
    QList<QStringList> groups;
    for (int g = 0; g < unit.NrOfDataGroups(); ++g)
        groups += BitsOf(*unit.DataGroupByIndex(g), netsKnown);
    return groups;
}

/// A net that was removed and chosen again has another id.
QList<QStringList> NamesOf(const CfgDBCaptureUnit &unit)
{
    QList<QStringList> groups;
    for (int g = 0; g < unit.NrOfDataGroups(); ++g) {
        groups.emplaceBack();
        for (const CfgDBCaptureUnitSignal *signal : SignalsOf(*unit.DataGroupByIndex(g)))
            groups.last() += signal->Ruvir()->Name();
    }
    return groups;
}

/// The former place of each unit or group, or -1: by its name, else of one that was only renamed.
template <class Content>
QList<int> FormerPlaces(const QList<std::pair<QString, Content>> &items,
                        const QList<std::pair<QString, Content>> &formerItems)
{
    const auto placeOf = [](const auto &list, const QString &name) {
        return int(std::ranges::find(list, name, [](auto &item) { return item.first; }) - list.begin());
    };
    QList<int> places;
    for (const auto &[name, content] : items) {
        int place = placeOf(formerItems, name);
        for (int other = 0; place == formerItems.size() && other < formerItems.size(); ++other) {
            const auto &[otherName, otherContent] = formerItems[other];
            if (otherContent == content && placeOf(items, otherName) == items.size() &&
                !places.contains(other))
                place = other;
        }
        places += place == formerItems.size() ? -1 : place;
    }
    return places;
}

QList<int> FormerUnits(const CfgDBCaptureUnits &units, const CfgDBCaptureUnits &formerUnits, bool netsKnown)
{
    const auto list = [netsKnown](const CfgDBCaptureUnits &all) {
        QList<std::pair<QString, QList<QStringList>>> items;
        for (int u = 0; u < all.NrOfCaptureUnits(); ++u)
            items.emplaceBack(all.CaptureUnitByIndex(u)->Name(),
                              GroupsOf(*all.CaptureUnitByIndex(u), netsKnown));
        return items;
    };
    return FormerPlaces(list(units), list(formerUnits));
}

QList<int> FormerGroups(const CfgDBCaptureUnit &unit, const CfgDBCaptureUnit &formerUnit, bool netsKnown)
{
    const auto list = [netsKnown](const CfgDBCaptureUnit &all) {
        QList<std::pair<QString, QStringList>> items;
        for (int g = 0; g < all.NrOfDataGroups(); ++g)
            items.emplaceBack(all.DataGroupByIndex(g)->Name(), BitsOf(*all.DataGroupByIndex(g), netsKnown));
        return items;
    };
    return FormerPlaces(list(unit), list(formerUnit));
}

/// Gives the probes of a core the names and buses that a former one has for the same bits.
class ProbeNames
{
public:
    ProbeNames(CfgDBProbesDictionary &probes, bool netsKnown) : probes(probes), netsKnown(netsKnown) {}

    /// Returns the group's triggers by the ids of the former ones.
    QHash<int, RuvirPtr> TakeOver(const CfgDBDataGroup &former, CfgDBDataGroup &group)
    {
        QHash<QString, std::pair<RuvirPtr, QStringList>> formerProbes; // by their first bits
        int place = 0;
        for (const CfgDBCaptureUnitSignal *signal : former.AllProbes()) {
            const QStringList bits = BitsOf(*signal, place, netsKnown);
            place += int(bits.size());
            formerProbes[bits.value(0)] = {signal->Ruvir(), bits};
        }
        QHash<int, RuvirPtr> successors;
        place = 0;
        for (int first = 0; first < group.NrOfProbes(); ++first) {
            const CfgDBCaptureUnitSignal &signal = *group.Ruvir(first);
            QStringList bits = BitsOf(signal, place, netsKnown);
            const auto [probe, wanted] = formerProbes.value(bits.value(0));
            int next = first + 1;
            for (; probe && bits.size() < wanted.size() && next < group.NrOfProbes() &&
                   group.Ruvir(next)->IsTrigger() == signal.IsTrigger();
                 ++next)
                bits += BitsOf(*group.Ruvir(next), place + int(bits.size()), netsKnown);
            const bool same = probe && bits == wanted;
            const RuvirPtr before = same ? probe : netsKnown ? ChosenAgain(former, *signal.Ruvir()) : nullptr;
            if (same)
                Join(group, first, next, *probe);
            if (before && signal.IsTrigger()) // others have no conditions
                successors[before->Id()] = signal.Ruvir();
            place += group.Ruvir(first)->Ruvir()->Width();
        }
        return successors;
    }

private:
    /// A net that was removed and chosen again has another id.
    static RuvirPtr ChosenAgain(const CfgDBDataGroup &former, const CfgDBRuvir &probe)
    {
        for (const CfgDBCaptureUnitSignal *signal : former.AllProbes()) {
            if (signal->Ruvir()->Name() == probe.Name() && signal->Ruvir()->Width() == probe.Width())
                return signal->Ruvir();
        }
        return nullptr;
    }
    /// Makes one signal of several, with this name.
    void Join(CfgDBDataGroup &group, int first, int next, const CfgDBRuvir &former)
    {
        if (next == first + 1 && group.Ruvir(first)->Ruvir()->Name() == former.Name())
            return;
        RuvirPtr &named = successorsInDictionary[former.Id()]; // several groups may have it
        if (!named) {
            named = std::make_shared<CfgDBRuvir>(former);
            probes.AddRuvir(named);
        }
        QStringList chosenBits;
        for (int i = first; i < next; ++i)
            chosenBits += group.Ruvir(i)->ChosenBits();
        while (next > first + 1)
            group.RemoveRuvir(--next);
        std::unique_ptr<CfgDBCaptureUnitSignal> signal = group.SignalListTakeAt(first);
        signal->SetRuvir(named);
        signal->SetChosenBits(netsKnown ? chosenBits : QStringList());
        group.InsertRuvir(first, std::move(signal));
    }

    CfgDBProbesDictionary &probes;
    bool netsKnown;
    QHash<int, RuvirPtr> successorsInDictionary;
};
} // namespace

void TakeUseOf(const ProjectSections &former, ProjectSections &core, bool netsKnown)
{
    const CfgDBCaptureUnits &units = *core.coreInsertion.CaptureUnits();
    const CfgDBCaptureUnits &formerUnits = *former.coreInsertion.CaptureUnits();
    const QList<int> formerPlaces = FormerUnits(units, formerUnits, netsKnown);
    const bool sameUnits =
        !formerPlaces.contains(-1) && units.NrOfCaptureUnits() == formerUnits.NrOfCaptureUnits();
    ProbeNames names(core.probes, netsKnown);

    core.designDebugging.UpdateCfg(units);
    for (int u = 0; u < units.NrOfCaptureUnits(); ++u) {
        CfgDBCaptureUnitSettings *const before =
            former.designDebugging.CaptureUnitSettingsByIndex(formerPlaces[u]);
        if (!before)
            continue;
        CfgDBCaptureUnitSettings &settings = *core.designDebugging.CaptureUnitSettingsByIndex(u);
        CfgDBCaptureControlSettings &control = *settings.CaptureControlSettings();
        control = *before->CaptureControlSettings();
        if (sameUnits)
            control.SetCaptureMemory(before->CaptureControlSettings()->CaptureMemory());

        const CfgDBCaptureUnit &unit = *units.CaptureUnitByIndex(u);
        const CfgDBCaptureUnit &formerUnit = *formerUnits.CaptureUnitByIndex(formerPlaces[u]);
        const QList<int> formerGroups = FormerGroups(unit, formerUnit, netsKnown);
        settings.SetDataGroup(std::max(0, int(formerGroups.indexOf(before->DataGroup()))));
        for (int g = 0; g < unit.NrOfDataGroups(); ++g) {
            if (formerGroups[g] < 0)
                continue;
            const QHash<int, RuvirPtr> successors =
                names.TakeOver(*formerUnit.DataGroupByIndex(formerGroups[g]), *unit.DataGroupByIndex(g));
            CfgDBDataGroupSettings &use = *settings.AllDataGroupsSettings()->DataGroupSettingsByIndex(g);
            CfgDBDataGroupSettings &formerUse =
                *before->AllDataGroupsSettings()->DataGroupSettingsByIndex(formerGroups[g]);
            use.TriggerSettings()->TakeOver(*formerUse.TriggerSettings(), successors);
            *use.WaveViewer() = *formerUse.WaveViewer();
        }
        settings.MoveOtherUnits(formerPlaces);
    }
    core.DropUnusedProbes();
    core.designDebugging.UpdateCfg(units);
}

bool HaveSameNets(const CfgDBCaptureUnits &units, const CfgDBCaptureUnits &others, bool netsKnown)
{
    bool same = units.InsertionCompatible(others);
    for (int u = 0; same && netsKnown && u < units.NrOfCaptureUnits(); ++u) {
        const CfgDBCaptureUnit &unit = *units.CaptureUnitByIndex(u), &other = *others.CaptureUnitByIndex(u);
        same = GroupsOf(unit, true) == GroupsOf(other, true) || NamesOf(unit) == NamesOf(other);
    }
    return same;
}

void TakeChosenBits(const CfgDBCaptureUnits &from, const CfgDBCaptureUnits &units)
{
    for (int u = 0; u < units.NrOfCaptureUnits(); ++u) {
        const CfgDBCaptureUnit &unit = *units.CaptureUnitByIndex(u);
        for (int g = 0; g < unit.NrOfDataGroups(); ++g) {
            QStringList bits = BitsOf(*from.CaptureUnitByIndex(u)->DataGroupByIndex(g), true);
            for (CfgDBCaptureUnitSignal *const signal : SignalsOf(*unit.DataGroupByIndex(g))) {
                const QStringList own = bits.mid(0, signal->Ruvir()->Width());
                bits.remove(0, own.size());
                if (signal->ChosenBits() != own)
                    signal->SetChosenBits(own);
            }
        }
    }
}
