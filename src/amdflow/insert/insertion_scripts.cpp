// The Tcl that IPInsertXil has the engineer's tool source. Names from a project stand only in lists, and the
// queries take lists of patterns: hence [list $name] wherever one name is meant.
#include "amdflow/insert/ip_insert_xil.h"
#include "config/main_app_cfg_db.h"
#include "vendortool/hdl/core_ports.h"
#include "vendortool/links/tcl_text.h"
#include "vendortool/steps/transceiver_pins.h"

namespace
{

// Takes what the names are, the names, and the option that finds only that kind of net.
constexpr char checkNames[] = R"(set %1_names {%2}

set noDriverCntr 0
set noDriverErrMsg "ERROR: Following %1s have no driver:\n"
set noNetCntr 0
set noNetErrMsg "ERROR: Couldn't find following %1s:\n"
foreach %1_name $%1_names {
    set %1 [get_nets -quiet %3[list $%1_name]]
    if {[llength $%1] != 1 || [get_property NAME $%1] ne $%1_name} {
        append noNetErrMsg "$%1_name\n"
        if {[incr noNetCntr] == 20} {
            append noNetErrMsg "...\n"
            break
        }
    } elseif {[get_property DRIVER_COUNT $%1] == 0} {
        append noDriverErrMsg "$%1_name\n"
        if {[incr noDriverCntr] == 20} {
            append noDriverErrMsg "...\n"
            break
        }
    }
}
set msg ""
if {$noNetCntr != 0} { append msg $noNetErrMsg }
if {$noDriverCntr != 0} { append msg $noDriverErrMsg }
if {$msg ne ""} {
    puts $msg
    return [string map {"\n" " - "} $msg]
}
)";

constexpr char check[] = R"(
#
# Check probes
#

puts "Validating probes..."
current_instance
%1
#
# Check clocks
#
%2
puts "Probes validation done."

#
# Check that the core has a place
#
%3
return 0
)";

// Names the new cell, unless a core of that name has the same lanes.
constexpr char nameCell[] = R"(
set insert_ip 0
set tx0_pin %1
set ip_name %2
set ip_index 0
while {!$insert_ip} {
    set ip_cell u${ip_index}_$ip_name
    if {[llength [get_cells -quiet -filter NAME==$ip_cell]] == 0} {
        set insert_ip 1
    } elseif {[get_package_pins -quiet -of_objects [get_ports -quiet ${ip_cell}_gt_TX_0_p]] eq $tx0_pin} {
        return "ERROR: cell ${ip_cell}($ip_name) already exists in design. Open the design anew."
    } else {
        incr ip_index
    }
}
)";

// What a run has created, in that order as kind and name. Until the next run.
constexpr char recording[] = R"(
proc zmi_create {kind names args} {
    create_$kind {*}$args {*}$names
    foreach name $names { lappend ::zmi_created $kind $name }
}
)";

// Takes the run's folder, the search for a place, and the netlist.
constexpr char insert[] = R"(current_instance

#
# Insert Zembrel IP
#

puts "Inserting Zembrel IP..."
set zmi_run %1
set zmi_created {}
set zmi_old_nets {}
%2
zmi_create cell $ip_cell -reference ${ip_cell}_wrapper -black_box
update_design -cells $ip_cell -from_file %3
puts "Zembrel IP insertion done."
return $ip_index
)";

// Takes the run's folder. Pins that connect_net has made in the design's own cells stay.
constexpr char takeOut[] = R"(current_instance
if {![info exists zmi_run] || ![string equal $zmi_run %1] || [llength $zmi_created] == 0} { return 0 }

# The nets that have led the connections through the levels between
set zmi_core [lindex $zmi_created 1]
set zmi_pins [get_pins -quiet -of_objects [get_cells -quiet [list $zmi_core]]]
foreach net [get_nets -quiet -segments -of_objects $zmi_pins] {
    if {![dict exists $zmi_old_nets $net]} { lappend zmi_created net $net }
}

set zmi_kept {}
foreach wanted {port cell net} {
    foreach {kind name} $zmi_created {
        if {$kind ne $wanted} continue
        foreach found [get_${kind}s -quiet [list $name]] {
            if {$found ne $name} continue
            if {$kind eq "port"} { # or the tool may keep it
                catch {set_property PACKAGE_PIN {} [list $found]}
                catch {disconnect_net -objects [list $found]}
            }
            if {[catch {remove_$kind [list $found]} problem]} { lappend zmi_kept $problem }
        }
    }
}
if {[llength $zmi_kept]} { return "ERROR: [lindex $zmi_kept 0]" }
return 0
)";

// Takes the property, the same in lower case, and how its error begins. No caller looks at that.
constexpr char removeProperty[] = R"(proc zmi_remove_%2 {nets} {
    set marked [get_nets $nets -filter {%1 == 1 && IS_INTERNAL == 0} -quiet]
    if {[llength $marked] == 0} {
        puts "   No %1 found. Done."
        return
    }
    set_property %1 0 $marked
    set kept [get_nets $marked -filter {%1 == 1} -quiet]
    if {[llength $kept] == 0} {
        puts "   %1 removal done."
        return
    }
    puts "!!!! ERROR : ZEMBREL IP connecting probe failed !!!!"
    puts "!!!! ERROR : unable to remove %1 on following nets: "
    puts $kept
    return "%3 connecting probe failed: unable to remove %1 : $kept"
}
)";

// Takes the nets that will be connected. Each connection may lead its net to levels where it wasn't.
constexpr char rememberNets[] = R"(current_instance
foreach net [get_nets -segments {%1}] { dict set zmi_old_nets $net {} }
)";

constexpr char connectProbes[] = R"(
#
# Connecting probes
#

puts "Connecting probes..."

set data_net_names {%1}
set data_ruvir_names {%2}

set trigger_net_names {%3}
set trigger_ruvir_names {%4}

%5
%6
foreach probe_kind {data trigger} {
    puts "ZEMBREL: handling $probe_kind nets"
    set net_names [set ${probe_kind}_net_names]
    if {[llength $net_names] == 0} {
        puts "Nothing to handle. Done"
        continue
    }
    set net_segments [get_nets -segments $net_names]
    zmi_remove_mark_debug $net_segments
    zmi_remove_dont_touch $net_segments
    foreach net_name $net_names ruvir_name [set ${probe_kind}_ruvir_names] {
        connect_net -hier -net [get_nets [list $net_name]] -objects [get_pins [list $ruvir_name]]
    }
}
puts "Probes connected."
)";

constexpr char connectClocks[] = R"(
#
# Connecting capture clocks
#

puts "Connecting capture clocks..."
set clock_nets {%1}
set clock_pins {%2}
foreach clock_net $clock_nets clock_pin $clock_pins {
    set net_segments [get_nets -segments [list $clock_net]]
    zmi_remove_mark_debug $net_segments
    zmi_remove_dont_touch $net_segments
    connect_net -hier -net [get_nets [list $clock_net]] -objects [get_pins [list $clock_pin]]
}
puts "Capture clocks connected."
)";

// The buffer of SDA is inside the core.
constexpr char connectI2C[] = R"(
#
# Connecting the I2C interface
#

puts "Connecting the I2C interface..."
zmi_create port %1_SCL -direction IN
zmi_create cell %1_SCL_ibuf -reference IBUF
zmi_create net %1_SCL_ibuf_net
connect_net -net {%1_SCL_ibuf_net} -objects [get_ports -filter { NAME =~ %1_SCL }]
connect_net -net {%1_SCL_ibuf_net} -objects [get_pins %1_SCL_ibuf/I]
zmi_create net %1_SCL_net
connect_net -net {%1_SCL_net} -objects [get_pins %1_SCL_ibuf/O]
connect_net -net {%1_SCL_net} -objects [get_nets %1/SCL]

zmi_create port %1_SDA -direction INOUT
zmi_create net %1_SDA_net
connect_net -hier -net {%1_SDA_net} -objects [get_nets %1/SDA]
connect_net -hier -net {%1_SDA_net} -objects [get_ports -filter { NAME =~ %1_SDA }]
puts "I2C interface connected."
)";

constexpr char tieOff[] = R"(
#
# Tie off unconnected nets
#

puts "Tie off unconnected nets."
set gndCellName %1_GND
set gndNetName %1_GND_net
if {[llength [get_cells -quiet $gndCellName]] == 0} {
    zmi_create cell $gndCellName -reference GND
}
if {[llength [get_nets -quiet $gndNetName]] == 0} {
    zmi_create net $gndNetName
    connect_net -net $gndNetName -objects $gndCellName/G
}
connect_net -hier -net $gndNetName -objects \
    [get_pins -of_objects [get_cells %1] -filter {IS_CONNECTED==false && DIRECTION==IN}]
puts "Tie off done."
return 0
)";

} // namespace

QString IPInsertXil::CheckScript() const
{
    QStringList nets;
    for (const RuvirConnection &probe : SelectedProbes())
        nets += probe.net;
    return QString(check).arg(
        QString(checkNames).arg("net", ListItems(nets), ""),
        QString(checkNames).arg("clock", ListItems(Clocks().nets), "-filter {TYPE=~*CLOCK*} "), FindPlace());
}

QString IPInsertXil::FindPlace() const
{
    return QString(nameCell).arg(TclWord(TransceiverPins(*linkSettings).Transmit(0)),
                                 TclWord(runInsertion->IpInstanceName()));
}

QString IPInsertXil::InsertScript(const QString &netlist) const
{
    const QString path = netlist.isEmpty() ? folder + '/' + runInsertion->IpWrapperName() + ".edf" : netlist;
    return recording + QString(insert).arg(TclWord(folder), FindPlace(), TclWord(path));
}

QString IPInsertXil::TakeOutScript() const { return QString(takeOut).arg(TclWord(folder)); }

/// A query of the netlist explorer may have left the tool inside a cell.
QString IPInsertXil::ConnectScript() const
{
    QStringList nets = Clocks().nets;
    for (const RuvirConnection &probe : SelectedProbes())
        nets += probe.net;
    return QStringList{QString(rememberNets).arg(ListItems(nets)),
                       ConnectProbes(),
                       ConnectCaptureClocks(),
                       ConnectMGTs(),
                       ConnectI2C(),
                       TieOffUnconnected()}
        .join("");
}

QString IPInsertXil::ConnectProbes() const
{
    const auto [data, trigger] = ProbesByKind();
    return QString(connectProbes)
        .arg(ListItems(data.nets), ListItems(data.pins), ListItems(trigger.nets), ListItems(trigger.pins),
             QString(removeProperty).arg("MARK_DEBUG", "mark_debug", "ERROR:"),
             QString(removeProperty).arg("DONT_TOUCH", "dont_touch", "ERROR :"));
}

QString IPInsertXil::ConnectCaptureClocks() const
{
    const Connections clocks = Clocks();
    return QString(connectClocks).arg(ListItems(clocks.nets), ListItems(clocks.pins));
}

QString IPInsertXil::ConnectI2C() const
{
    return GoesToPackagePin(*cfg, "SCL") ? QString(connectI2C).arg(runInsertion->IndexedIpInstanceName())
                                         : QString();
}

QString IPInsertXil::TieOffUnconnected() const
{
    return QString(tieOff).arg(runInsertion->IndexedIpInstanceName());
}
