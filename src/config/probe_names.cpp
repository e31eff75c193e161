#include "config/probe_names.h"

#include "config/nets_of_core.h"

ProbeNames::ProbeNames(const CfgDBCaptureUnits &formerUnits, CfgDBProbesDictionary &probes, bool netsKnown)
    : probes(probes), netsKnown(netsKnown)
{
    for (int u = 0; u < formerUnits.NrOfCaptureUnits(); ++u) {
        const CfgDBCaptureUnit &unit = *formerUnits.CaptureUnitByIndex(u);
        for (int g = 0; g < unit.NrOfDataGroups(); ++g) {
            const CfgDBDataGroup &group = *unit.DataGroupByIndex(g);
            const QList<QStringList> nets = NetsOfProbes(group, netsKnown);
            for (int i = 0; i < nets.size(); ++i) {
                if (!nets[i].isEmpty())
                    formerProbes[nets[i].first()].append({&group, group.Ruvir(i)->Ruvir(), nets[i]});
            }
        }
    }
}

void ProbeNames::TakeOver(const CfgDBDataGroup *former, CfgDBDataGroup &group)
{
    const QStringList nets = NetBitsOf(group, netsKnown);
    QHash<int, RuvirPtr> own; // by their first bits
    QList<bool> isTrigger;    // of each bit
    for (const CfgDBCaptureUnitSignal *signal : group.AllProbes()) {
        own[int(isTrigger.size())] = signal->Ruvir();
        isTrigger.insert(isTrigger.size(), signal->Ruvir()->Width(), signal->IsTrigger());
    }

    const auto formerProbeAt = [&](int bit) {
        RuvirPtr found;
        for (const auto &[itsGroup, probe, itsNets] : formerProbes.value(nets.value(bit))) {
            const bool fits = nets.mid(bit, itsNets.size()) == itsNets &&
                              !isTrigger.mid(bit, itsNets.size()).contains(!isTrigger[bit]);
            if (fits && (itsGroup == former || (netsKnown && !found))) // else it has pins of another port
                found = probe;
        }
        return found;
    };
    // Each core may have buses that the other one has cut, so they go to where both have an end.
    const auto formerProbesFrom = [&](int bit) {
        QList<RuvirPtr> found;
        do {
            const RuvirPtr probe = formerProbeAt(bit);
            if (!probe)
                return QList<RuvirPtr>();
            found += probe;
            bit += probe->Width();
        } while (bit < isTrigger.size() && !own.contains(bit));
        return found;
    };
    const auto isSame = [&](const CfgDBRuvir &probe, const CfgDBRuvir &formerProbe) {
        return probe.Width() == formerProbe.Width() &&
               (netsKnown ? probe.Name() == formerProbe.Name()
                          : WithoutPlace(probe.Name()) == WithoutPlace(formerProbe.Name()));
    };

    QList<RuvirPtr> named;
    bool changed = false;
    for (int bit = 0; bit < isTrigger.size();) {
        QList<RuvirPtr> found = formerProbesFrom(bit);
        if (found.isEmpty() || isSame(*own[bit], *found[0])) {
            found = {own[bit]};
        } else {
            std::ranges::transform(found, found.begin(), [this](auto &probe) { return SuccessorOf(probe); });
            changed = true;
        }
        named += found;
        for (const RuvirPtr &probe : std::as_const(found))
            bit += probe->Width();
    }
    if (!changed)
        return;
    if (netsKnown) // else they are the core's pins
        group.KeepNets();
    group.Regroup(named);
}

RuvirPtr ProbeNames::SuccessorOf(const RuvirPtr &formerProbe)
{
    RuvirPtr &successor = successors[formerProbe->Id()];
    if (!successor)
        successor = probes.AddRuvir(*formerProbe);
    return successor;
}
