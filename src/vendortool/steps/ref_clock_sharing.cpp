#include "vendortool/steps/ref_clock_sharing.h"

#include "config/insertion/cfg_db_run_insertion.h"
#include "config/link/cfg_db_link_settings.h"
#include "foundation/logging/log_message_type.h"
#include "vendortool/hdl/template_text.h"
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
    return FilledScript(":/insertion_scripts/FindRefClockBuffer.tcl",
                        {{"pin", TclWord(RefClockPin())},
                         {"odiv2Setting", TclWord(!hasSetting  ? ""
                                                  : ratio == 2 ? "2'b01"
                                                               : "2'b00")}});
}

void RefClockSharing::RouteSharedClock(QString &script, int ratio) const
{
    const QString core = runInsertion->IndexedIpInstanceName();
    script += FindBuffer(ratio) + FilledScript(":/insertion_scripts/TakeRefClockOutputs.tcl",
                                               {{"bufferNet", TclWord(core + "_gt_RefClk_buf_o_net")},
                                                {"odiv2Net", TclWord(core + "_gt_RefClk_buf_odiv2_net")}});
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
