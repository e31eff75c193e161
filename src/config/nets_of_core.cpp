#include "config/nets_of_core.h"

#include "config/captureunits/probe_port_name.h"
#include "config/captureunits/remap_update_cfg.h"

#include <QRegularExpression>

namespace
{
/// Single bits, each port's counted by itself.
QList<CfgDBRuvir> PinsOf(const CfgDBDataGroup &group, int unitIndex, int groupIndex)
{
    QList<CfgDBRuvir> pins;
    int next[2] = {};
    for (const CfgDBCaptureUnitSignal *signal : group.AllProbes()) {
        for (int bit = 0; bit < signal->Ruvir()->Width(); ++bit) {
            CfgDBRuvir &pin = pins.emplaceBack();
            pin.SetName(QString("%1[%2]")
                            .arg(ProbePortName(unitIndex, groupIndex, signal->IsTrigger()))
                            .arg(next[signal->IsTrigger()]++));
            pin.SetWidth(1);
        }
    }
    return pins;
}

/// In the order of the core's pins: the triggers come first.
QStringList NetsOnPins(const CfgDBDataGroup &group, bool netsKnown)
{
    const QList<QStringList> nets = NetsOfProbes(group, netsKnown);
    QStringList pins;
    for (const bool triggers : {true, false}) {
        for (int i = 0; i < nets.size(); ++i) {
            if (group.Ruvir(i)->IsTrigger() == triggers)
                pins += nets[i];
        }
    }
    return pins;
}

/// In place of the present probes.
void ChooseNets(CfgDBDataGroup &group, const QList<CfgDBRuvir> &nets, auto makeSignal)
{
    const auto isSame = [](const CfgDBCaptureUnitSignal *signal, const CfgDBRuvir &net) {
        return signal->Ruvir()->Name() == net.Name() && signal->Ruvir()->Width() == net.Width();
    };
    if (std::ranges::equal(group.AllProbes(), nets, isSame))
        return;
    QList<RuvirPtr> probes;
    for (const CfgDBRuvir &net : nets)
        probes += makeSignal({net.Name(), net.Width()})->Ruvir();
    group.Regroup(probes);
}
} // namespace

QString WithoutPlace(QString pin)
{
    static const QRegularExpression place("^cu\\d+_dg\\d+_");
    return pin.remove(place);
}

QStringList NetBitsOf(const CfgDBDataGroup &group, bool netsKnown)
{
    QList<CfgDBRuvir> nets = group.Nets();
    if (nets.isEmpty() && !netsKnown)
        nets = PinsOf(group, 0, 0);
    if (nets.isEmpty()) {
        for (const CfgDBCaptureUnitSignal *signal : group.AllProbes())
            nets += *signal->Ruvir();
    }
    QStringList bits;
    for (const CfgDBRuvir &net : std::as_const(nets)) {
        const QString name = netsKnown ? net.Name() : WithoutPlace(net.Name());
        for (int bit = 0; bit < net.Width(); ++bit)
            bits += name + ':' + QString::number(bit);
    }
    return bits;
}

QList<QStringList> NetsOfProbes(const CfgDBDataGroup &group, bool netsKnown)
{
    const QStringList bits = NetBitsOf(group, netsKnown);
    QList<QStringList> nets;
    int place = 0;
    for (const CfgDBCaptureUnitSignal *signal : group.AllProbes()) {
        nets += bits.mid(place, signal->Ruvir()->Width());
        place += signal->Ruvir()->Width();
    }
    return nets;
}

bool HaveSameNets(const CfgDBCaptureUnits &units, const CfgDBCaptureUnits &others, bool netsKnown)
{
    bool same = units.InsertionCompatible(others);
    for (int u = 0; same && netsKnown && u < units.NrOfCaptureUnits(); ++u) {
        const CfgDBCaptureUnit &unit = *units.CaptureUnitByIndex(u), &other = *others.CaptureUnitByIndex(u);
        for (int g = 0; same && g < unit.NrOfDataGroups(); ++g)
            same =
                NetsOnPins(*unit.DataGroupByIndex(g), true) == NetsOnPins(*other.DataGroupByIndex(g), true);
    }
    return same;
}

bool IsPlanOf(const ProjectSections &plan, const ProjectSections &core, bool netsKnown)
{
    if (plan.coreInsertion.Id() != core.coreInsertion.Id() ||
        !HaveSameNets(*plan.coreInsertion.CaptureUnits(), *core.coreInsertion.CaptureUnits(), netsKnown))
        return false;
    CfgDBCoreInsertion sameProbes = core.coreInsertion;
    sameProbes.UpdateProbes(plan.coreInsertion, plan.probes);
    return plan.coreInsertion == sameProbes;
}

void ForgetNames(ProjectSections &plan, bool netsKnown)
{
    const auto makeSignal = [&](const RemapUpdateCfg::RuvirInfo &net) {
        return netsKnown ? RemapUpdateCfg::MakeSignal(plan.probes, net)
                         : RemapUpdateCfg::MakeOwnSignal(plan.probes, net);
    };
    for (int u = 0; u < plan.coreInsertion.CaptureUnits()->NrOfCaptureUnits(); ++u) {
        CfgDBCaptureUnit &unit = *plan.coreInsertion.CaptureUnits()->CaptureUnitByIndex(u);
        for (int g = 0; g < unit.NrOfDataGroups(); ++g) {
            CfgDBDataGroup &group = *unit.DataGroupByIndex(g);
            if (!group.Nets().isEmpty())
                ChooseNets(group, group.Nets(), makeSignal);
            else if (!netsKnown)
                ChooseNets(group, PinsOf(group, u, g), makeSignal);
            group.ForgetNets();
        }
    }
    plan.DropUnusedProbes();
}

ProjectSections PlanOf(const ProjectSections &core, bool netsKnown)
{
    ProjectSections plan = core;
    plan.designDebugging.Reset();
    ForgetNames(plan, netsKnown);
    return plan;
}
