#include "vendortool/cores/core_pins.h"

#include "vendortool/hdl/core_ports.h"
#include "vendortool/hdl/probe_pins.h"

#include <QCoreApplication>

CorePins::CorePins(const CfgDBCaptureUnits &captureUnits, MainAppCfgDB::FlowTypes flow)
    : netsKnown(flow == MainAppCfgDB::Netlist)
{
    for (int u = 0; u < captureUnits.NrOfCaptureUnits(); ++u) {
        const CfgDBCaptureUnit &unit = *captureUnits.CaptureUnitByIndex(u);
        QList<Group> &groups = units.emplaceBack();
        for (int g = 0; g < unit.NrOfDataGroups(); ++g) {
            Group &group = groups.emplaceBack(Group{{}, TrigPortWidth(unit) + DataPortWidth(unit)});
            QStringList chosenBits;
            for (const ProbePin &pin : ProbePins(*unit.DataGroupByIndex(g), unit.NrOfTriggers())) {
                if (pin.bit == 0)
                    chosenBits = pin.signal->ChosenBits();
                group.pins.append({chosenBits.value(pin.bit), pin.net});
                netsOfBits[group.pins.last().chosenBit] = pin.net;
            }
        }
    }
}

std::optional<CorePins::Difference>
CorePins::FirstDifference(const CorePins &core, const std::function<bool(int, int)> &concerns) const
{
    for (int u = 0; u < units.size(); ++u) {
        for (int g = 0; g < units[u].size(); ++g) {
            if (concerns && !concerns(u, g))
                continue;
            const Group built = core.units.value(u).value(g, {{}, 0});
            for (int pin = 0; pin < units[u][g].pins.size(); ++pin) {
                const auto &[chosenBit, net] = units[u][g].pins[pin];
                const QString inCore = built.pins.value(pin).net;
                if (netsKnown ? core.netsOfBits.value(chosenBit, net) != inCore : pin >= built.width)
                    return Difference{u, net, inCore};
            }
        }
    }
    return {};
}

QString FalseWaveName(MainAppCfgDB &project, const std::function<bool(int, int)> &concerns)
{
    const CfgDBCoreInsertion &now = *project.CoreInsertion();
    const MainAppCfgArchive *const inserted =
        project.Archives()->Archive(project.Archives()->IndexOfInserted(now.Uuid(), now.EcoId()));
    if (!inserted || *inserted->CoreInsertion()->CaptureUnits() == *now.CaptureUnits())
        return {};
    const CorePins core(*inserted->CoreInsertion()->CaptureUnits(), project.FlowType());
    const auto other = CorePins(*now.CaptureUnits(), project.FlowType()).FirstDifference(core, concerns);
    if (!other)
        return {};
    const auto tr = [](const char *text) { return QCoreApplication::translate("CorePins", text); };
    const QString &unit = now.CaptureUnits()->CaptureUnitByIndex(other->unit)->Name();
    const QString text =
        other->inCore.isEmpty() || IsOnGroundedPort(other->inCore)
            ? tr("Capture unit \"%1\": the inserted debug core doesn't have \"%2\".").arg(unit, other->bit)
            : tr("Capture unit \"%1\": the inserted debug core has \"%2\" in place of \"%3\".")
                  .arg(unit, other->inCore, other->bit);
    return text + ' ' + tr("For waves with the right names, insert the core again or restore its archive.");
}
