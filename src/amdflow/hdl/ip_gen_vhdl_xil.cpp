#include "amdflow/hdl/ip_gen_vhdl_xil.h"

#include "amdflow/hdl/link_clocks.h"
#include "config/core_copy.h"
#include "foundation/results/message_code.h"
#include "fpga/catalogue/fpga_db.h"
#include "fpga/catalogue/mgt_kinds.h"
#include "vendortool/hdl/core_archive.h"
#include "vendortool/hdl/core_ports.h"
#include "vendortool/links/shell_intf.h"
#include "vendortool/steps/ref_clock_sharing.h"

#include <QDir>

CfgDBLinkSettings &IPGenVhdlXil::Link() const { return *cfg->coreInsertion.LinkSettings(); }

QString IPGenVhdlXil::DeviceFolder() const { return Link().FpgaType()->DeviceFolder(); }

int IPGenVhdlXil::Generate(bool reuse)
{
    Link().UpstreamSettings()->SetScrambleSync(true);
    if (!reuse)
        BeginStep(FlowStep::ConfigureCore);
    int code = UnzipIP(CoreArchive::builtIn);
    if (code == 0)
        code = SelectVhdlFiles();
    if (code == 0)
        code = ConfigVhdlFiles();

    if (reuse) {
        SetStatusSkipped(FlowStep::ConfigureCore);
        return code;
    }
    if (code != 0)
        EmitLog(tr("Failed to configure debug core."), LogMessage::Error, true);
    else
        EmitLog(tr("Debug core configured."));
    return EndStep(code);
}

int IPGenVhdlXil::SelectVhdlFiles() const
{
    for (const char *family : {"7serie", "ultrascale", "versal"}) {
        if (family != DeviceFolder() && !QDir(sourceFolder + '/' + family).removeRecursively())
            return MessageCode::CoreSourcesNotSelected;
    }
    return 0;
}

int IPGenVhdlXil::ConfigVhdlFiles()
{
    const bool versal = Link().FpgaType()->IsVersal();
    const bool seriesSeven = Link().FpgaType()->IsSeriesSeven();
    const QString stem =
        DeviceFolder() + '/' + (versal ? cfg->coreInsertion.RunInsertion()->IpInstanceName() : "zmi");
    const LinkPll pll(Link());

    const std::function<int()> steps[] = {
        [&] { return RenameVhdlWrapperFiles(); },
        [&] { return ConfigVhdlWrapperFile(stem + "_wrapper_x.vhd"); },
        [&] { return versal ? ConfigVhdlWrapperFile(stem + "_wrapper_x.v") : 0; },
        [&] { return versal ? ConfigureGtUsrClk("versal/zmi1_gtusrclk_x.xdc") : 0; },
        [&] { return ConfigVhdlTopLevelFile("zmi_top_x.vhd"); },
        [&] { return ConfigVhdlCoreWrapperFile(stem + "_core_wrapper_x.vhd"); },
        [&] { return ConfigVhdlCfgPackageFile(); },
        [&] { return ConfigVhdlGtPackageFiles(pll); },
        [&] { return seriesSeven ? 0 : ConfigVhdlGtWrapperFile(stem + "_gt_wrapper_x.vhd"); },
        [&] { return versal ? ConfigVhdlGtWrapperFile(stem + "_gt_wrapper_x.v") : 0; },
        [&] { return ConfigureGtRxTx(pll); },
    };
    for (const auto &step : steps) {
        if (const int code = step())
            return code;
    }
    DeleteUnwantedFiles();
    return 0;
}

/// The built-in archive has none of these files; another one may.
void IPGenVhdlXil::DeleteUnwantedFiles() const
{
    const CfgDBFpgaType &fpga = *Link().FpgaType();
    const QString &type = Link().UpstreamSettings()->MgtType();
    const bool ultraScale = fpga.IsUltraScale() || fpga.IsUltraScalePlus();
    const bool resetsReceiver =
        fpga.IsSeriesSeven() && (type == "GTP" || (type == "GTH" && fpga.IsVirtex7()));
    const std::pair<bool, QStringList> rules[] = {
        {!resetsReceiver, {"gt_rx_reset_seq"}},
        {!fpga.IsSeriesSeven(), {"zmi_gt_refclk", "gt_rx16_tx32_gtx", "user_clock", "startup_clock"}},
        {!fpga.IsUltraScale(), {"zmi_gt_refclk_u", "gt_rx16_tx32_gthu", "startup_clock_u"}},
        {!fpga.IsUltraScalePlus(), {"zmi_gt_refclk_up"}},
        {!ultraScale, {"user_clock_u", "zmi_gt_wrapper_x"}},
        {ultraScale,
         {"gt_link", "gt_link_ctrl", "gt_reset_ctrl", "shared_pll_gth", "shared_pll_gtp", "shared_pll_gtx"}},
        {ultraScale || Link().RefClockSettings()->LineRate() <= narrowPathLimit, {"zmi_tx_buffer"}},
        {true, {"zmi_rx_msg_ram_wrapper_xil", "zmi_pointer_fifo_x_wrapper_xil", "zmi_mem_cu_x_wrapper_xil"}},
    };
    for (const auto &[unwanted, names] : rules) {
        for (const QString &name : unwanted ? names : QStringList())
            QFile::remove(sourceFolder + '/' + name + ".vhd");
    }
}

QString IPGenVhdlXil::BufferAttributeOf(const QString &version)
{
    const int year = version.left(4).toInt();
    const bool renamed = year > 2017 || (year == 2017 && version.back() >= '1' && version.back() <= '9');
    return renamed ? "io_buffer_type" : "buffer_type";
}

QString IPGenVhdlXil::GetBufferAttribute() const
{
    if (!shell)
        return "io_buffer_type";
    QString version;
    shell->VivadoVersion(version);
    return BufferAttributeOf(version);
}

QString IPGenVhdlXil::MakeBufferAttributes(int indent)
{
    const CfgDBCaptureUnits &units = *cfg->coreInsertion.CaptureUnits();
    const bool versal = Link().FpgaType()->IsVersal();
    QStringList ports;
    for (const CorePort &port : TriggerAndDataPorts(units) + CrossTriggerPorts(units))
        ports += port.name;
    if (!versal)
        ports << "gt_RefClkBufOut"
              << "gt_RefClkODiv2Out"
              << "gt_RefClkCESyncOut"
              << "gt_RefClkClrSyncOut";
    if (Link().DownstreamSettings()->LinkType() != CfgDBLinkSettingsDownstream::TransceiverLink)
        ports << "SCL"
              << "SDA";
    if (!versal)
        ports << "gt_RefClk_p"
              << "gt_RefClk_n"
              << "gt_TX_p"
              << "gt_TX_n"
              << "gt_RX_p"
              << "gt_RX_n"
              << "gt_RefClk_buf_o"
              << "gt_RefClk_buf_odiv2"
              << "gt_txdiffctrl_in"
              << "gt_txdiffctrl_ovrd";

    constexpr int width = 48;
    const QString attribute = "attribute " + GetBufferAttribute();
    QString text = PadSpaces(attribute, width, indent) + ": string;";
    for (const QString &port : std::as_const(ports))
        text += '\n' + PadSpaces(attribute + " of " + port, width, indent) + ": signal is \"none\";";
    return text;
}

void IPGenVhdlXil::SetLinkParameters(TagValues &package)
{
    RefClockSharing sharing(&Link(), cfg->coreInsertion.RunInsertion(), FpgaDb::GetInstance(), vivadoIntf);
    IPGenVhdl::SetLinkParameters(package);
    package["RefClkShared"] = Decimal(sharing.IsRefClockShared());
}
