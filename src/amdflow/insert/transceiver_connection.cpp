// The section of IPInsertXil's connecting script that leads the transceivers to new ports of the design.
#include "amdflow/hdl/link_clocks.h"
#include "amdflow/insert/ip_insert_xil.h"
#include "config/main_app_cfg_db.h"
#include "fpga/catalogue/fpga_db.h"
#include "vendortool/hdl/core_ports.h"
#include "vendortool/links/tcl_text.h"
#include "vendortool/steps/ref_clock_sharing.h"

namespace
{

constexpr char section[] = R"(
#
# Connecting transceivers
#

puts "Connecting transceivers..."

%1
puts "Transceivers connected."
)";

constexpr char connectSharedClock[] = R"(# Connecting shared reference clock
connect_net -hier -net $buf_net -objects [get_pins %1/gt_RefClk_buf_o]
connect_net -hier -net $odiv2_net -objects [get_pins %1/gt_RefClk_buf_odiv2]

)";

// Both take the port and the core's net.
constexpr char directLeg[] = R"(zmi_create net %1_net
connect_net -net {%1_net} -objects [get_ports -filter { NAME =~ %1 }]
connect_net -net {%1_net} -objects [get_nets %2]

)";
// Then the buffer, its primitive, and its pins towards the port and towards the core.
constexpr char bufferedLeg[] = R"(zmi_create cell %3 -reference %4
zmi_create net %3_net
connect_net -net {%3_net} -objects [get_pins %3/%5]
connect_net -net {%3_net} -objects [get_ports -filter { NAME =~ %1 }]
zmi_create net %1_net
connect_net -net {%1_net} -objects [get_pins %3/%6]
connect_net -net {%1_net} -objects [get_nets %2]

)";

/// A differential pair of the core, such as "gt_RX". Only the transmitters have lanes, and are outputs.
QString ConnectPair(MainAppCfgDB &project, const QString &pair, int lane = -1)
{
    const CfgDBCoreInsertion &core = *project.CoreInsertion();
    const bool output = lane >= 0;
    const auto portOf = [&](const QString &leg) { return DesignPortName(project, pair + leg, lane); };

    QString script = QString("zmi_create port {%2 %3} -direction %1 -diff_pair\n\n")
                         .arg(output ? "OUT" : "IN", portOf("_p"), portOf("_n"));
    for (const char *leg : {"_p", "_n"}) {
        const QString port = portOf(leg);
        const QString coreNet = TclWord(core.RunInsertion()->IndexedIpInstanceName() + '/' + pair + leg +
                                        (output ? QString("[%1]").arg(lane) : QString()));
        if (!core.LinkSettings()->FpgaType()->IsSeriesSeven())
            script += QString(directLeg).arg(port, coreNet);
        else if (output)
            script +=
                QString(bufferedLeg).arg(port, coreNet, port.chopped(2) + "_obuf" + leg, "OBUF", "O", "I");
        else
            script +=
                QString(bufferedLeg).arg(port, coreNet, port.chopped(2) + "_ibuf" + leg, "IBUF", "I", "O");
    }
    return script;
}

} // namespace

QString IPInsertXil::ConnectMGTs() const
{
    QString script;
    RefClockSharing sharing(linkSettings, runInsertion, FpgaDb::GetInstance(), vivadoIntf);
    if (sharing.IsRefClockShared()) {
        sharing.RouteSharedClock(script, FreeRunningClock(*linkSettings).refClkDivRatio);
        script += QString(connectSharedClock).arg(runInsertion->IndexedIpInstanceName());
    } else {
        script += ConnectPair(*cfg, "gt_RefClk");
    }
    for (int lane = 0; lane < linkSettings->UpstreamSettigs()->NrTransceiverLinks(); ++lane)
        script += ConnectPair(*cfg, "gt_TX", lane);
    return QString(section).arg(script + ConnectPair(*cfg, "gt_RX"));
}
