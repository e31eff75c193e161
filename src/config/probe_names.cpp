#include "config/probe_names.h"

#include "config/nets_of_core.h"

ProbeNames::ProbeNames(const CfgDBCaptureUnits &formerUnits, CfgDBProbesDictionary &probes, bool netsKnown)
    : probes(probes), netsKnown(netsKnown)
{
    for (int u = 0; u < formerUnits.NrOfCaptureUnits(); ++u) {
        const CfgDBCaptureUnit &unit = *formerUnits.CaptureUnitByIndex(u);
        for (int g = 0; g < unit.NrOfDataGroups(); ++g) {
            const CfgDBDataGroup &group = *unit.DataGroupByIndex(g);
            const QStringList bits = formerBits[&group] = NetBitsOf(group, netsKnown);
            for (Run run; run.first < group.NrOfProbes();
                 run = {run.first + 1, run.place + WidthAt(group, run.first)})
                formerPlaces[bits.value(run.place)].append({&group, run});
        }
    }
}

void ProbeNames::TakeOver(const CfgDBDataGroup *former, CfgDBDataGroup &group)
{
    const QStringList bits = NetBitsOf(group, netsKnown);
    for (Run run; run.first < group.NrOfProbes(); run = {run.first + run.count, run.place + run.width}) {
        QList<FormerPlace> places = formerPlaces.value(bits.value(run.place));
        const auto isOwn = [&](const FormerPlace &place) { return place.group == former; };
        const auto others = std::ranges::stable_partition(places, isOwn);
        if (!netsKnown) // they are pins of other ports
            places.erase(others.begin(), others.end());
        const bool found = std::ranges::any_of(
            places, [&](const FormerPlace &place) { return TakeOver(place, group, bits, run); });
        if (!found) {
            run.count = 1;
            run.width = WidthAt(group, run.first);
        }
    }
}

int ProbeNames::WidthAt(const CfgDBDataGroup &group, int position)
{
    return group.Ruvir(position)->Ruvir()->Width();
}

/// Takes one more probe. False when there is none that is there for the same.
bool ProbeNames::GoOn(const CfgDBDataGroup &group, Run &run)
{
    const int next = run.first + run.count;
    if (next >= group.NrOfProbes() || group.Ruvir(next)->IsTrigger() != group.Ruvir(run.first)->IsTrigger())
        return false;
    run.width += WidthAt(group, next);
    ++run.count;
    return true;
}

/// Each of the two may have made buses of its own, or cut some.
bool ProbeNames::GoOnToCommonBorder(const CfgDBDataGroup &former, Run &before, const CfgDBDataGroup &group,
                                    Run &run)
{
    bool found = GoOn(group, run) && GoOn(former, before);
    while (found && run.width != before.width)
        found = run.width < before.width ? GoOn(group, run) : GoOn(former, before);
    return found;
}

/// False when these aren't the same bits.
bool ProbeNames::TakeOver(FormerPlace former, CfgDBDataGroup &group, const QStringList &bits, Run &run)
{
    Run same{run.first, run.place};
    if (!GoOnToCommonBorder(*former.group, former.run, group, same) ||
        bits.mid(same.place, same.width) != formerBits[former.group].mid(former.run.place, former.run.width))
        return false;
    TakeNames(*former.group, former.run, group, same);
    run = same;
    run.count = former.run.count;
    return true;
}

void ProbeNames::TakeNames(const CfgDBDataGroup &former, const Run &before, CfgDBDataGroup &group,
                           const Run &run)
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
        RuvirPtr &named = successors[wanted.Id()];
        if (!named)
            named = probes.AddRuvir(wanted);
        auto signal = std::make_unique<CfgDBCaptureUnitSignal>(purpose);
        signal->SetRuvir(named);
        group.InsertRuvir(run.first + i, std::move(signal));
    }
}
