#include "vendortool/cores/open_design.h"

#include "config/link/cfg_db_link_settings.h"
#include "foundation/results/return_messages.h"
#include "vendortool/hdl/core_ports.h"
#include "vendortool/links/tcl_text.h"
#include "vendortool/links/vivado_intf.h"
#include "vendortool/steps/transceiver_pins.h"

// Takes package pins, and what the transmit pins of a core below the top level are called. Returns the part,
// the cores, and each of those package pins that is in use with its port. A design may have millions of
// cells: only its top level and what hangs on its ports are looked at.
static constexpr char readDesign[] = R"(apply {{packagePins transmitPin} {
    current_instance
    set used {}
    foreach packagePin $packagePins {
        set found [get_package_pins -quiet $packagePin]
        if {[llength $found] == 0} continue
        foreach port [get_ports -quiet -of_objects $found] { lappend used $packagePin $port }
    }

    set lanes {}
    foreach pin [get_pins -quiet {*/cu*_dg*_*[0]}] { dict set lanes [regsub {/[^/]*$} $pin {}] {} }
    foreach port [get_ports -quiet -filter {DIRECTION == OUT}] {
        set place [get_package_pins -quiet -of_objects $port]
        # The insertion calls the ports after its cell, and places them last.
        if {[regexp {^(.+)_gt_TX_\d+_p$} $port -> core] && [dict exists $lanes $core]} {
            if {[llength $place]} { dict lappend lanes $core $place }
            continue
        }
        set nets [get_nets -quiet -segments -of_objects $port]
        set buffer [get_pins -quiet -leaf -of_objects $nets -filter {REF_NAME == OBUF && DIRECTION == OUT}]
        if {[llength $buffer] == 1} {
            set input [get_pins [list [regsub {O$} [lindex $buffer 0] I]]]
            set nets [get_nets -quiet -segments -of_objects $input]
        }
        foreach pin [get_pins -quiet -of_objects $nets -filter "REF_PIN_NAME =~ $transmitPin*"] {
            set core [regsub {/[^/]*$} $pin {}]
            if {$transmitPin eq "gttxp_out"} {
                set core [regsub {gt$} $core core]
            } elseif {[llength [get_pins -quiet [list $core/cu*_dg*]]] == 0} {
                continue
            }
            dict lappend lanes $core [expr {[llength $place] ? $place : $port}]
        }
    }

    set cores {}
    dict for {core ends} $lanes {
        set probePins {}
        foreach pin [get_pins -quiet [list $core/cu*_dg*]] {
            lappend probePins [string range $pin [string length $core/] end]
        }
        lappend cores [list $core $probePins $ends [get_property -quiet ZMI_UUID [get_cells -quiet [list $core]]]]
    }
    list [get_property -quiet PART [current_design]] $cores $used
}})";

OpenDesign::OpenDesign(const CfgDBLinkSettings &link)
{
    const TransceiverPins pins(link);
    for (const auto leg : {TransceiverPins::Positive, TransceiverPins::Negative}) {
        for (int lane = 0; lane < link.UpstreamSettings()->NrTransceiverLinks(); ++lane)
            neededPins += pins.Transmit(lane, leg);
        neededPins += {pins.Receive(leg), pins.RefClock(leg)};
    }
    if (GoesToPackagePin(link, "SCL"))
        neededPins += {link.DownstreamSettings()->SclPin(), link.DownstreamSettings()->SdaPin()};
    neededPins.removeAll(QString());

    question = QStringList{readDesign, TclWord(TclListItems(neededPins)),
                           link.FpgaType()->IsVersal() ? "gttxp_out" : "gt_TX_p"}
                   .join(' ');
}

int OpenDesign::Read(VivadoIntf &link, QString &error)
{
    QString reply;
    if (const int code = link.SendCmd(question, &reply, VivadoIntf::noLimit)) {
        error = reply.isEmpty() ? ReturnMessages::GetInstance()->ShortMsg(code) : reply;
        return code;
    }
    const QStringList answer = SplitTclList(reply);
    part = answer.value(0);
    cores.clear();
    for (const QString &core : SplitTclList(answer.value(1))) {
        const QStringList facts = SplitTclList(core);
        cores += {facts.value(0), SplitTclList(facts.value(1)), SplitTclList(facts.value(2)),
                  QUuid(facts.value(3))};
    }
    ports.clear();
    const QStringList used = SplitTclList(answer.value(2));
    for (qsizetype i = 0; i + 1 < used.size(); i += 2)
        ports[used[i]] = used[i + 1];
    return 0;
}
