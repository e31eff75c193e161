/*
 * Builds the state that edits are measured against, with a fingerprint of the insertion it came
 * from. MakeFromCfg turns the pins of each data group into probes; UpdateFromNetlist then replaces
 * those of one group. It needs MakeFromCfg first, since group and trigger width come from the
 * probes already there. Describes takes the fingerprint again and compares.
 */
#include "eco/state/eco_ref.h"

#include "config/project_sections.h"
#include "eco/state/net_names.h"
#include "vendortool/hdl/probe_pins.h"

#include <QXmlStreamWriter>

namespace
{

EcoItemRuvir::Type TypeOfPins(bool trigger)
{
    return trigger ? EcoItemRuvir::DataAndTrigger : EcoItemRuvir::DataOnly;
}

EcoItemDataGroup MakeDataGroup(const CfgDBCaptureUnit &unit, int cu, int dg)
{
    const CfgDBDataGroup &source = *unit.DataGroupByIndex(dg);
    const int triggerWidth = unit.NrOfTriggers();
    const QList<ProbePin> pins = ProbePins(source, triggerWidth);
    EcoItemDataGroup group{source.Name(), {}};
    // A probe is a run of pins with one signal on one input, so a signal that crosses from Trig to
    // Data gives two.
    for (qsizetype first = 0, end = 0; first < pins.size(); first = end) {
        while (end < pins.size() && pins[end].signal == pins[first].signal &&
               pins[end].onTrigger == pins[first].onTrigger)
            ++end;
        group.AddRuvir(RuvirFromNets(pins[first].net, pins[end - 1].net), TypeOfPins(pins[first].onTrigger),
                       int(end - first));
    }

    int used = int(pins.size());
    // Fills up Trig, then Data: with 8 trigger pins, 4 data-only pins and 5 used, one ground probe
    // covers pins 5 to 7 and another 8 to 11.
    for (const int end : {triggerWidth, triggerWidth + unit.NrOfDataOnlyProbes()}) {
        if (used >= end)
            continue;
        group.AddRuvir(MakeGroundLabel(cu, dg, used, end - used, triggerWidth),
                       TypeOfPins(used < triggerWidth), end - used);
        used = end;
    }
    return group;
}

QByteArray OriginOf(const CfgDBCoreInsertion &core)
{
    QByteArray origin;
    QXmlStreamWriter xml(&origin);
    core.CaptureUnits()->CfgToDoc(xml);

    QStringList facts{core.RunInsertion()->IpInstanceName(), core.Uuid().toString(),
                      QString::number(core.EcoId())};
    for (int cu = 0; const CfgDBCaptureUnit *unit = core.CaptureUnits()->CaptureUnitByIndex(cu); ++cu) {
        for (int dg = 0; const CfgDBDataGroup *group = unit->DataGroupByIndex(dg); ++dg) {
            for (const CfgDBCaptureUnitSignal *signal : group->AllProbes())
                facts << signal->Ruvir()->Name() << QString::number(signal->Ruvir()->Width());
        }
    }
    return origin + facts.join('\n').toUtf8();
}

} // namespace

void EcoRef::MakeFromCfg(const ProjectSections &core)
{
    captureUnits.clear();
    const CfgDBCaptureUnits &units = *core.coreInsertion.CaptureUnits();
    for (int cu = 0; const CfgDBCaptureUnit *unit = units.CaptureUnitByIndex(cu); ++cu) {
        captureUnits.append({unit->Name(), {}});
        for (int dg = 0; dg < unit->NrOfDataGroups(); ++dg)
            captureUnits.last().dataGroups += MakeDataGroup(*unit, cu, dg);
    }
    origin = OriginOf(core.coreInsertion);
}

void EcoRef::UpdateFromNetlist(int cu, int dg, const QStringList &nets)
{
    EcoItemDataGroup &group = *GetDataGroup(cu, dg);
    // Read before the clear, as it is summed from the probes.
    const int triggerWidth = group.NrOfTriggerNets();
    group.probes.clear();
    // Grouped per input, so no bus spans both: of 12 nets with trigger width 8, the first 8 and
    // the last 4 are grouped apart.
    for (const bool trigger : {true, false}) {
        for (const NetRun &run : GroupNets(trigger ? nets.mid(0, triggerWidth) : nets.mid(triggerWidth)))
            group.AddRuvir(run.name, TypeOfPins(trigger), int(run.bits.size()));
    }
}

// A cleared reference matches no core: its origin is empty, while OriginOf returns at least the
// line breaks between its facts.
bool EcoRef::Describes(const ProjectSections &core) const { return origin == OriginOf(core.coreInsertion); }
