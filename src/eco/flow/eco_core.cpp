#include "eco/flow/eco_core.h"

#include "config/insertion/core_cell_name.h"
#include "config/main_app_cfg_db.h"
#include "eco/state/eco_ref.h"
#include "fpga/catalogue/fpga_db.h"
#include "vendortool/hdl/core_ports.h"
#include "vendortool/links/tcl_text.h"

#include <algorithm>

EcoCore::EcoCore(MainAppCfgDB &cfg, VivadoIntf &link)
    : link(link), instanceName(cfg.CoreInsertion()->RunInsertion()->IpInstanceName()), design(cfg)
{
    const CfgDBLinkSettings &settings = *cfg.CoreInsertion()->LinkSettings();
    bank = settings.UpstreamSettigs()->TransceiverBank();
    const FpgaFamily *family = FpgaDb::GetInstance()->FindFamily(settings.FpgaType()->Family());
    if (const Fpga *part = family ? family->FindFpgaByPartName(settings.FpgaType()->GivenPart()) : nullptr) {
        for (const FpgaPinMgt *pin : part->MgtPins(bank))
            bankPins += pin->Location();
    }
    for (const CorePort &port : TriggerAndDataPorts(*cfg.CoreInsertion()->CaptureUnits())) {
        for (int bit = 0; bit < port.vectorWidth; ++bit)
            probePins += QString("%1[%2]").arg(port.name).arg(bit);
    }
    EcoRef recorded;
    recorded.MakeFromCfg(cfg);
    for (const auto &[cu, dg] : recorded.DataGroups()) {
        for (const QString &net : recorded.GetDataGroup(cu, dg)->GetNetNames())
            probedNets += net;
    }
}

ToolReply EcoCore::Source(const QString &script, TagValues values)
{
    if (cell.isEmpty()) {
        const ToolReply found = FindCell();
        if (!found.ok)
            return found;
        cell = found.text;
    }
    values["ipInstanceName"] = TclWord(cell);
    return SourceInTool(link, script, values);
}

/// The project doesn't keep the index that the insertion has given the cell. It puts the core at the top
/// level.
ToolReply EcoCore::FindCell()
{
    QString error;
    if (design.Read(link, error) != 0)
        return {false, error};
    QList<DesignCore> named = design.Cores();
    named.removeIf([&](const DesignCore &core) {
        return core.cell.contains('/') || !IsCoreCellName(core.cell, instanceName);
    });
    QList<DesignCore> inBank = named;
    inBank.removeIf([&](const DesignCore &core) {
        return std::ranges::none_of(core.transmitPins, [&](auto &pin) { return bankPins.contains(pin); });
    });
    if (named.size() == 1 || inBank.size() == 1)
        return CheckPins(named.size() == 1 ? named.first() : inBank.first());
    if (named.isEmpty())
        return {false, QObject::tr("The design has no debug core \"%1\" at its top level. Cells found: none.")
                           .arg(instanceName)};
    QStringList cells;
    for (const DesignCore &core : std::as_const(named))
        cells += core.cell;
    return {false, QObject::tr("Not exactly one debug core \"%1\" transmits in bank %2. Cells found: %3.")
                       .arg(instanceName, bank, cells.join(", "))};
}

/// A core with more pins was made for another state of the project: what hangs on them can't be shown, and
/// where a unit or probe was removed, the others would get the wrong nets. Pins that implementation has
/// removed are no reason, nor are copies that it has made, whose names go on behind the index.
ToolReply EcoCore::CheckPins(const DesignCore &core) const
{
    QStringList unknown = core.probePins;
    unknown.removeIf([&](const QString &pin) { return probePins.contains(pin) || !pin.endsWith(']'); });
    if (unknown.isEmpty())
        return {true, core.cell};
    return {false,
            QObject::tr("The debug core in the design has probe pins that the project doesn't know, such as "
                        "%1. Restore the archive of this core, or insert the core again.")
                .arg(unknown.first())};
}
