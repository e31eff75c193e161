// The Tcl that IPInsertXil has the engineer's tool source, out of the folder "scripts". Names from a project
// stand only in lists, and the queries take lists of patterns: hence [list $name] wherever one name is meant.
#include "amdflow/insert/ip_insert_xil.h"
#include "config/core_copy.h"
#include "vendortool/hdl/core_ports.h"
#include "vendortool/hdl/template_text.h"
#include "vendortool/links/tcl_text.h"
#include "vendortool/steps/transceiver_pins.h"

QString IPInsertXil::CheckScript() const
{
    QStringList nets;
    for (const RuvirConnection &probe : SelectedProbes())
        nets += probe.net;
    const auto check = [](const char *kind, const QStringList &names, const char *filter) {
        return FilledScript(":/insertion_scripts/CheckNets.tcl",
                            {{"kind", kind}, {"names", ListItems(names)}, {"filter", filter}});
    };
    return FilledScript(":/insertion_scripts/CheckRuvir.tcl",
                        {{"CheckNets", check("net", nets, "")},
                         {"CheckClocks", check("clock", Clocks().nets, "-filter {TYPE=~*CLOCK*} ")},
                         {"FindPlace", FindPlace()}});
}

/// Names the new cell, as core_cell_name.h does, unless a core of that name has the same lanes.
QString IPInsertXil::FindPlace() const
{
    return FilledScript(":/insertion_scripts/FindPlace.tcl",
                        {{"transmitPin", TclWord(TransceiverPins(*linkSettings).Transmit(0))},
                         {"instanceName", TclWord(runInsertion->IpInstanceName())}});
}

/// From there on the tool records what the run creates, and which marks it removes, for TakeOutScript().
QString IPInsertXil::InsertScript(const QString &netlist) const
{
    const QString path = netlist.isEmpty() ? folder + '/' + runInsertion->IpWrapperName() + ".edf" : netlist;
    return FilledScript(":/insertion_scripts/InsertIp.tcl",
                        {{"runFolder", TclWord(folder)},
                         {"FindPlace", FindPlace()},
                         {"netlist", TclWord(path)},
                         {"uuid", cfg->coreInsertion.Uuid().toString(QUuid::WithoutBraces)}});
}

QString IPInsertXil::TakeOutScript() const
{
    return FilledScript(":/insertion_scripts/TakeOut.tcl", {{"runFolder", TclWord(folder)}});
}

/// A query of the netlist explorer may have left the tool inside a cell. Each connection may lead its net to
/// levels where it wasn't.
QString IPInsertXil::ConnectScript() const
{
    const auto [data, trigger] = ProbesByKind();
    const Connections clocks = Clocks();
    QStringList nets = clocks.nets;
    for (const RuvirConnection &probe : SelectedProbes())
        nets += probe.net;
    const QString core = runInsertion->IndexedIpInstanceName();
    // No caller looks at how the errors begin.
    const auto removeProperty = [](const char *property, const char *inLowerCase, const char *error) {
        return FilledScript(":/insertion_scripts/RemoveProperty.tcl",
                            {{"PROPERTY", property}, {"property", inLowerCase}, {"ERROR", error}});
    };
    return FilledScript(
        ":/insertion_scripts/ConnectRuvir.tcl",
        {{"nets", ListItems(nets)},
         {"removeMarkDebug", removeProperty("MARK_DEBUG", "mark_debug", "ERROR:")},
         {"removeDontTouch", removeProperty("DONT_TOUCH", "dont_touch", "ERROR :")},
         {"dataNets", ListItems(data.nets)},
         {"dataPins", ListItems(data.pins)},
         {"triggerNets", ListItems(trigger.nets)},
         {"triggerPins", ListItems(trigger.pins)},
         {"clockNets", ListItems(clocks.nets)},
         {"clockPins", ListItems(clocks.pins)},
         {"ConnectTransceivers", ConnectMGTs()},
         {"ConnectI2C", GoesToPackagePin(*linkSettings, "SCL") // the buffer of SDA is inside the core
                            ? FilledScript(":/insertion_scripts/ConnectI2C.tcl", {{"core", core}})
                            : QString()},
         {"core", core}});
}
