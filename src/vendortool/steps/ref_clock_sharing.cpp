#include "vendortool/steps/ref_clock_sharing.h"

#include "config/insertion/cfg_db_run_insertion.h"
#include "config/link/cfg_db_link_settings.h"
#include "foundation/logging/log_message_type.h"
#include "vendortool/links/tcl_text.h"
#include "vendortool/links/vivado_intf.h"
#include "vendortool/steps/transceiver_pins.h"

namespace
{

constexpr char portOnPin[] = R"({pin} {
    set pins [get_package_pins -quiet $pin]
    if {[llength $pins] > 0} { get_ports -quiet -of_objects $pins }
})";

constexpr char clocksOnPort[] = R"({port} {
    current_instance -quiet
    set nets [get_nets -quiet -of_objects [get_ports $port]]
    if {[llength $nets] > 0} { get_clocks -quiet -of_objects $nets }
})";

constexpr char periodOfClock[] = "{clock} { get_property PERIOD [get_clocks $clock] }";

// Takes the pin, and the setting that ODIV2 needs (or nothing).
constexpr char findBuffer[] = R"(
# Finding the design's reference clock buffer
proc zmi_cells_behind {objects type} {
    if {[llength $objects] == 0} { return {} }
    set nets [get_nets -quiet -segments -of_objects $objects]
    if {[llength $nets] == 0} { return {} }
    return [get_cells -quiet -filter "REF_NAME =~ $type" -of_objects [get_pins -leaf -of_objects $nets]]
}
set refclk_pin %1
set refclk_source [get_ports -quiet -of_objects [get_package_pins $refclk_pin]]
set refclk_pad [zmi_cells_behind $refclk_source IBUF]
if {[llength $refclk_pad] == 1} { set refclk_source [get_pins [lindex $refclk_pad 0]/O] }
set refclk_buf [zmi_cells_behind $refclk_source IBUFDS_GT*]
if {[llength $refclk_buf] != 1} {
    return "ERROR: expected one reference clock buffer on pin $refclk_pin, found [llength $refclk_buf]."
}
set odiv2_setting %2
if {$odiv2_setting ne "" && [get_property REFCLK_HROW_CK_SEL $refclk_buf] ne $odiv2_setting} {
    return "ERROR: to share its clock, $refclk_buf must have REFCLK_HROW_CK_SEL set to $odiv2_setting."
}
)";

// Takes the names of new nets.
constexpr char takeOutputs[] = R"(proc zmi_output_net {pin new_net} {
    if {[llength [get_nets -quiet -of_objects $pin]] == 0} {
        create_net $new_net
        lappend ::zmi_created net $new_net
        connect_net -hier -net $new_net -objects $pin
    } else {
        foreach net [get_nets -segments -of_objects $pin] { dict set ::zmi_old_nets $net {} }
    }
    return [get_nets -of_objects $pin]
}
set buf_net [zmi_output_net [get_pins [lindex $refclk_buf 0]/O] %1]
set odiv2_net [zmi_output_net [get_pins [lindex $refclk_buf 0]/ODIV2] %2]

)";

} // namespace

RefClockSharing::RefClockSharing(const CfgDBLinkSettings *linkSettings, const CfgDBRunInsertion *runInsertion,
                                 const FpgaDb *catalogue, VivadoIntf *link, QObject *parent)
    : QObject(parent), linkSettings(linkSettings), runInsertion(runInsertion), catalogue(catalogue),
      link(link)
{
}

bool RefClockSharing::IsRefClockShared()
{
    const QString pin = RefClockPin();
    QString port;
    return link && link->IsLinked() && !pin.isEmpty() && link->IsSynthesisOpen(false) &&
           RefClockPortFromRefClockPin(pin, port) == 0 && port != "-";
}

QString RefClockSharing::FindBuffer(int ratio) const
{
    const CfgDBFpgaType &fpga = *linkSettings->FpgaType();
    const bool hasSetting = fpga.IsUltraScale() || fpga.IsUltraScalePlus();
    return QString(findBuffer)
        .arg(TclWord(RefClockPin()), TclWord(!hasSetting  ? ""
                                             : ratio == 2 ? "2'b01"
                                                          : "2'b00"));
}

void RefClockSharing::RouteSharedClock(QString &script, int ratio) const
{
    const QString core = runInsertion->IndexedIpInstanceName();
    script += FindBuffer(ratio) +
              QString(takeOutputs)
                  .arg(TclWord(core + "_gt_RefClk_buf_o_net"), TclWord(core + "_gt_RefClk_buf_odiv2_net"));
}

QString RefClockSharing::RefClockPin() const { return TransceiverPins(*linkSettings, catalogue).RefClock(); }

int RefClockSharing::RefClockPortFromRefClockPin(const QString &pin, QString &port)
{
    const int code = AskFirst(portOnPin, pin, port);
    if (port.isEmpty())
        port = "-";
    return code;
}

int RefClockSharing::RefClockBufFromRefClockPin(const QString &pin, QString &clock)
{
    clock.clear();
    QString port;
    const int code = AskFirst(portOnPin, pin, port);
    return port.isEmpty() ? code : AskFirst(clocksOnPort, port, clock);
}

int RefClockSharing::RefClockPeriodFromRefClockBuf(const QString &clock, QString &period)
{
    return AskFirst(periodOfClock, clock, period);
}

/// As a procedure, which leaves no variables in the engineer's tool.
int RefClockSharing::AskFirst(const char *procedure, const QString &argument, QString &answer)
{
    answer.clear();
    if (!link)
        return LinkCode::disconnected;
    QString reply;
    const int code = link->SendCmd(QString("apply {%1} %2").arg(procedure, TclWord(argument)), &reply);
    if (code == 0)
        answer = SplitTclList(reply).value(0);
    else if (!reply.isEmpty())
        emit Log(reply, LogMessage::Error, false);
    return code;
}
