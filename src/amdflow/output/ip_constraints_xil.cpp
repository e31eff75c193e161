#include "amdflow/output/ip_constraints_xil.h"

#include "config/core_copy.h"
#include "foundation/results/message_code.h"
#include "fpga/catalogue/fpga_db.h"
#include "vendortool/links/tcl_text.h"
#include "vendortool/links/vivado_intf.h"
#include "vendortool/steps/ref_clock_sharing.h"

int IPConstraintsXil::Start()
{
    const CfgDBCoreInsertion &core = cfg->coreInsertion;
    RefClockSharing sharing(core.LinkSettings(), core.RunInsertion(), FpgaDb::GetInstance(), vivadoIntf);
    refClockShared = sharing.IsRefClockShared();
    return IPConstraints::Start();
}

int IPConstraintsXil::GenerateMGTPinout(bool) { return IPConstraints::GenerateMGTPinout(!refClockShared); }

QString IPConstraintsXil::MakePinLocation(const QString &pin, const QString &port)
{
    return QString("set_property PACKAGE_PIN %1 [get_ports %2]\n").arg(TclWord(pin), TclWord(port));
}

QString IPConstraintsXil::MakeIoStandard(const QString &port, const QString &standard)
{
    return QString("set_property IOSTANDARD %1 [get_ports %2]\n").arg(TclWord(standard), TclWord(port));
}

void IPConstraintsXil::MakeMiscClkConstraints(QTextStream *stream, const QString &port, const QString &period)
{
    const CfgDBLinkSettings &link = *cfg->coreInsertion.LinkSettings();
    const bool definedByDesign =
        link.RefClockSettings()->RefClockShared() && cfg->netlistFlow && !link.FpgaType()->IsVersal();
    const QString positiveLeg = "gt_RefClk_p";
    if (definedByDesign || !port.endsWith(positiveLeg))
        return;
    *stream << QString("create_clock -period %1 -name %2 [get_ports %3]\n")
                   .arg(period, TclWord(port.chopped(positiveLeg.size()) + "refclk"), TclWord(port));
}

/// The constraints that the synthesis has written are about the cells inside the core.
int IPConstraintsXil::GenerateTiming()
{
    if (!cfg->netlistFlow)
        return 0;
    const CfgDBRunInsertion &run = *cfg->coreInsertion.RunInsertion();
    const QString files = TclListItem(folder + '/' + run.IpWrapperName() + ".xdc");
    const QString command =
        QString("read_xdc -no_add -cells %1 %2").arg(TclWord(run.IndexedIpInstanceName()), TclWord(files));
    QString reply;
    return vivadoIntf->SendCmd(command, &reply) == 0 ? 0 : MessageCode::TimingConstraintsNotAssigned;
}
