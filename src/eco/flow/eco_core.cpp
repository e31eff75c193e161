#include "eco/flow/eco_core.h"

#include "config/main_app_cfg_db.h"
#include "fpga/catalogue/fpga_db.h"
#include "vendortool/links/tcl_text.h"

// Each cell of the top level, and the package pin of its first transmitter if it is a debug core.
static constexpr char listCells[] = R"(apply {{} {
    current_instance -quiet
    set found {}
    foreach cell [get_cells -quiet -filter {!IS_PRIMITIVE}] {
        set name [get_property NAME [list $cell]]
        set port [get_ports -quiet [list ${name}_gt_TX_0_p]]
        lappend found $name [expr {[llength $port] ? [get_package_pins -quiet -of_objects $port] : {}}]
    }
    return $found
}})";

EcoCore::EcoCore(MainAppCfgDB &cfg, VivadoIntf &link)
    : link(link), instanceName(cfg.CoreInsertion()->RunInsertion()->IpInstanceName())
{
    const CfgDBLinkSettings &settings = *cfg.CoreInsertion()->LinkSettings();
    bank = settings.UpstreamSettigs()->TransceiverBank();
    const FpgaFamily *family = FpgaDb::GetInstance()->FindFamily(settings.FpgaType()->Family());
    if (const Fpga *part = family ? family->FindFpgaByPartName(settings.FpgaType()->GivenPart()) : nullptr) {
        for (const FpgaPinMgt *pin : part->MgtPins(bank))
            bankPins += pin->Location();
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

/// The insertion puts "u0_", "u1_" and so on before the instance name, and the project doesn't keep which.
ToolReply EcoCore::FindCell() const
{
    const ToolReply reply = SourceInTool(link, listCells);
    if (!reply.ok)
        return reply;
    const QStringList cellsAndPins = SplitTclList(reply.text);
    QStringList named;
    QStringList inBank;
    for (qsizetype i = 0; i + 1 < cellsAndPins.size(); i += 2) {
        if (!cellsAndPins[i].endsWith('_' + instanceName))
            continue;
        named += cellsAndPins[i];
        if (bankPins.contains(cellsAndPins[i + 1]))
            inBank += cellsAndPins[i];
    }
    if (named.size() == 1 || inBank.size() == 1)
        return {true, named.size() == 1 ? named.first() : inBank.first()};
    if (named.isEmpty())
        return {false, QObject::tr("The design has no debug core \"%1\" at its top level. Cells found: none.")
                           .arg(instanceName)};
    return {false, QObject::tr("Not exactly one debug core \"%1\" transmits in bank %2. Cells found: %3.")
                       .arg(instanceName, bank, named.join(", "))};
}
