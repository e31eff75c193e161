// The section of IPInsertXil's connecting script that leads the transceivers to new ports of the design.
#include "amdflow/hdl/link_clocks.h"
#include "amdflow/insert/ip_insert_xil.h"
#include "config/core_copy.h"
#include "fpga/catalogue/fpga_db.h"
#include "vendortool/hdl/core_ports.h"
#include "vendortool/hdl/template_text.h"
#include "vendortool/links/tcl_text.h"
#include "vendortool/steps/ref_clock_sharing.h"

namespace
{

/// A differential pair of the core, such as "gt_RX". Only the transmitters have lanes, and are outputs.
QString ConnectPair(const CoreCopy &cfg, const QString &pair, int lane = -1)
{
    const CfgDBCoreInsertion &core = cfg.coreInsertion;
    const bool output = lane >= 0;
    const auto portOf = [&](const QString &leg) { return DesignPortName(cfg, pair + leg, lane); };

    QString script = QString("zmi_create port {%2 %3} -direction %1 -diff_pair\n\n")
                         .arg(output ? "OUT" : "IN", portOf("_p"), portOf("_n"));
    for (const char *leg : {"_p", "_n"}) {
        const QString port = portOf(leg);
        const QString coreNet = TclWord(core.RunInsertion()->IndexedIpInstanceName() + '/' + pair + leg +
                                        (output ? QString("[%1]").arg(lane) : QString()));
        if (!core.LinkSettings()->FpgaType()->IsSeriesSeven())
            script +=
                FilledScript(":/insertion_scripts/ConnectPort.tcl", {{"port", port}, {"coreNet", coreNet}});
        else
            script += FilledScript(":/insertion_scripts/ConnectBufferedPort.tcl",
                                   {{"port", port},
                                    {"coreNet", coreNet},
                                    {"buffer", port.chopped(2) + (output ? "_obuf" : "_ibuf") + leg},
                                    {"primitive", output ? "OBUF" : "IBUF"},
                                    {"portPin", output ? "O" : "I"},
                                    {"corePin", output ? "I" : "O"}});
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
        script += FilledScript(":/insertion_scripts/ConnectSharedClock.tcl",
                               {{"core", runInsertion->IndexedIpInstanceName()}});
    } else {
        script += ConnectPair(*cfg, "gt_RefClk");
    }
    for (int lane = 0; lane < linkSettings->UpstreamSettings()->NrTransceiverLinks(); ++lane)
        script += ConnectPair(*cfg, "gt_TX", lane);
    return script + ConnectPair(*cfg, "gt_RX");
}
