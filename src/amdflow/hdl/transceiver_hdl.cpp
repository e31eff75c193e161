// The share of IPGenVhdlXil that fits the transceivers' HDL to the link settings.
#include "amdflow/hdl/ip_gen_vhdl_xil.h"
#include "amdflow/hdl/link_clocks.h"
#include "config/link/cfg_db_link_settings.h"
#include "foundation/results/return_messages.h"
#include "fpga/catalogue/mgt_kinds.h"

#include <QFile>

namespace
{

QString Real(double number) { return QString::number(number, 'f', 6); }
QString BitString(const QString &bits) { return '"' + bits + '"'; }

/// The user clock of one direction, "Tx" or "Rx".
TagValues UserClockValues(const QByteArray &side, const CfgDBLinkSettings &link,
                          const CfgDBTransceiverLink &direction, double rate)
{
    const CfgDBFpgaType &fpga = *link.FpgaType();
    const int internalWidth = direction.MgtInternalDataWidth(quint64(rate));
    const int ratio = direction.MgtUserDataWidth(quint64(rate)) / internalWidth;
    const bool canGate = fpga.IsKintex7() || fpga.IsVirtex7() ||
                         (fpga.IsZynq7000() && link.UpstreamSettings()->MgtType() == "GTX");
    return {{side + "UsrClkDivRatio", Decimal(ratio)},
            {side + "UsrClkGated", Decimal(ratio == 2 && canGate)},
            {side + "OutClkPeriod", Real(internalWidth / (rate / 1e6) * 1000)}};
}

/// Which of the six clocks that reach a quad its PLL takes: its own two, or two from either neighbour.
QString GetRefClockSource(const CfgDBLinkSettings &link)
{
    const CfgDBLinkSettingsRefClock &clock = *link.RefClockSettings();
    const int order = link.DownstreamSettings()->TransceiverBank().compare(clock.TransceiverBank());
    const int source = (order == 0 ? 1 : order > 0 ? 3 : 5) + (clock.RefClock() != 0);
    return BitString(QString::number(source, 2).rightJustified(3, '0'));
}

/// Four swings; those of the enabled lanes come first, as the core counts them.
QStringList GetTxDiffCtrls(const CfgDBLinkSettingsUpstream &upstream, int width)
{
    QStringList swings;
    for (quint8 lane = 0; lane < CfgDBTransceiverLink::laneCount; ++lane) {
        if (upstream.TransceiverEnable(lane))
            swings += BitString(upstream.AdvancedSettings()->GetTxDiffCtrlEncoded(lane, width));
    }
    while (swings.size() < CfgDBTransceiverLink::laneCount)
        swings += BitString(upstream.AdvancedSettings()->TxDiffCtrlDefaultEncoded(width));
    return swings;
}

/// Tells the band of a GTX quad's oscillator. Empty for a frequency in neither.
QString GtxQPllCfg(const PllParameters &pll)
{
    if (!pll.IsQPll || (pll.VcoFreq >= 5'930'000'000 && pll.VcoFreq <= 8'000'000'000))
        return "x\"06801C1\"";
    return pll.VcoFreq >= 9'800'000'000 && pll.VcoFreq <= 12'500'000'000 ? "x\"0680181\"" : "";
}

TagValues GthPhaseInterpolatorValues(const PllParameters &pll)
{
    static constexpr const char *fast[] = {"\"00\"", "\"11\"", "\"11\"", "\"11\"", "'0'", "'0'", "\"100\""};
    static constexpr const char *slow[] = {"\"00\"", "\"00\"", "\"00\"", "\"11\"", "'1'", "'1'", "\"001\""};
    TagValues values;
    for (const char *setting : pll.IsQPll || pll.VcoFreq > 3'300'000'000 ? fast : slow)
        values.insert("RxPiCfg" + QByteArray::number(values.size()), setting);
    return values;
}

/// What the wizard calls the serial pins: "gthtxp_out" for GTH.
TagValues SerialPinNames(const QString &type)
{
    TagValues names;
    for (const char *pin : {"rxn_in", "rxp_in", "txn_out", "txp_out"})
        names.insert(QByteArray("gt_") + pin, type.toLower() + pin);
    return names;
}

} // namespace

int IPGenVhdlXil::ConfigVhdlGtPackageFiles(const LinkPll &pll)
{
    if (!pll.problem.isEmpty())
        return Fail(MessageCode::RefClockInvalid, false, pll.problem);
    if (const int code = ConfigVhdlGtCommonPackageFiles(pll))
        return code;
    const bool hasFamilyPackage =
        Link().FpgaType()->IsSeriesSeven() &&
        QStringList{"GTP", "GTX", "GTH"}.contains(Link().UpstreamSettings()->MgtType());
    return hasFamilyPackage ? ConfigVhdlGtFamilyPackageFile(pll) : 0;
}

int IPGenVhdlXil::ConfigVhdlGtCommonPackageFiles(const LinkPll &pll)
{
    const CfgDBLinkSettings &link = Link();
    const CfgDBFpgaType &fpga = *link.FpgaType();
    const CfgDBLinkSettingsUpstream &upstream = *link.UpstreamSettings();
    const FreeRunningClock freeRunning(link);
    const bool sharedPll = upstream.MgtType() == "GTP" || upstream.UseQPllIP();
    const int swingBits =
        fpga.IsSeriesSeven() || (fpga.IsUltraScale() && upstream.MgtType() == "GTH") ? 4 : 5;
    int rxLane = 0;
    const int rxLaneCode = CalcRxLinkIndex(rxLane);

    TagValues values{
        {"ClkDivRatio", Decimal(freeRunning.clkDivRatio)},
        {"RefClkDivRatio", Decimal(freeRunning.refClkDivRatio)},
        {"UseSharedPll", Decimal(sharedPll)},
        {"IncludeSharedPll", Decimal(sharedPll)},
        {"SharedPllReset", Decimal(sharedPll)},
        {"SharedPllIndex", Decimal(sharedPll ? pll.outputIndex : 0)},
        {"SimGtRefClk", Real(link.RefClockSettings()->Frequency() / 1e6)},
        {"RefClkSel", GetRefClockSource(link)},
        {"KeepGtWidth", Decimal(fpga.IsSeriesSeven())},
        {"RxLinkIndex", Decimal(rxLane)},
        {"c_TXDIFFCTRL_WIDTH", Decimal(swingBits)},
        {"RxLinkRate", Real(DownstreamLineRate(link) / 1e9)},
        {"UsePowerGood", Decimal(!fpga.IsSeriesSeven())},
    };
    for (int lane = 0; const QString &swing : GetTxDiffCtrls(upstream, swingBits))
        values.insert("c_TXDIFFCTRL_" + QByteArray::number(lane++), swing);
    values.insert(UserClockValues("Tx", link, upstream, double(link.RefClockSettings()->LineRate())));
    values.insert(UserClockValues("Rx", link, *link.DownstreamSettings(), DownstreamLineRate(link)));

    const int code = FillTemplate("zmi_gt_pkg_x.vhd", MessageCode::TransceiverPackageNotRead,
                                  MessageCode::ConfigPackageNotWritten, values);
    return code != 0 ? code : rxLaneCode;
}

int IPGenVhdlXil::ConfigVhdlGtFamilyPackageFile(const LinkPll &pll)
{
    const QString &type = Link().UpstreamSettings()->MgtType();
    const PllParameters &dividers = pll.parameters;
    if (type == "GTX" && GtxQPllCfg(dividers).isEmpty()) {
        EmitLog(tr("Unexpected VCO frequency of %1 GHz for the GTX transceiver.\n"
                   "Valid VCO ranges are from 5.93GHz to 8.0GHz and from 9.8GHz and 12.5GHz.\n\n")
                        .arg(double(dividers.VcoFreq / 1'000'000) / 1000) +
                    ReturnMessages::GetInstance()->LongMsg(MessageCode::GtxVcoRangeInvalid),
                LogMessage::Error);
        return MessageCode::GtxVcoRangeInvalid;
    }

    const int clk25Div = Clk25Div(Link().RefClockSettings()->Frequency());
    TagValues values{
        {"PllFbDiv", Decimal(dividers.FbDiv)},
        {"PllFbDiv45", Decimal(dividers.FbDiv45)},
        {"PllRefClkDiv", Decimal(dividers.RefClkDiv)},
        {"TxClk25Div", Decimal(clk25Div)},
        {"RxClk25Div", Decimal(clk25Div)},
        {"TxOutDiv", Decimal(dividers.TxOutDiv)},
        {"RxOutDiv", Decimal(dividers.RxOutDiv)},
        {"RxLineBitRate", Decimal(qint64(pll.attributes->LineRateMHz))},
        // Each package has only some of these.
        {"QPllRefClkDiv", Decimal(dividers.RefClkDiv)},
        {"QPllFbDiv", Decimal(dividers.FbDiv)},
        {"QPllCfg", GtxQPllCfg(dividers)},
        {"GtxRxCdrCfg", pll.attributes->RxCdrCfgHdl},
        {"GthRxCdrCfg", pll.attributes->RxCdrCfgHdl},
    };
    values.insert(GthPhaseInterpolatorValues(dividers));
    return FillTemplate("7serie/zmi_gt_family_pkg_" + type.toLower() + "_x.vhd",
                        MessageCode::TransceiverPackageNotRead, MessageCode::ConfigPackageNotWritten, values);
}

int IPGenVhdlXil::ConfigVhdlGtWrapperFile(const QString &path)
{
    const QString &type = Link().UpstreamSettings()->MgtType();
    QStringList unwanted;
    if (Link().FpgaType()->IsUltraScale())
        unwanted += "ultrasscale_remove";
    if (Link().FpgaType()->IsUltraScale() && type == "GTY")
        unwanted += "ultrasscale_gty_remove";
    return FillTemplate(path, MessageCode::UltraScaleTransceiverNotRead,
                        MessageCode::UltraScaleTransceiverNotWritten, SerialPinNames(type), unwanted);
}

int IPGenVhdlXil::ConfigureGtRxTx(const LinkPll &pll)
{
    const QString &type = Link().UpstreamSettings()->MgtType();
    const QString path = DeviceFolder() + "/zmi_gt_rx_tx_" + type.toLower() + "_x.vhd";
    if (!QFile::exists(sourceFolder + '/' + path))
        return 0;
    const std::pair<const char *, bool> sections[] = {
        {"<opt_64b_tx>", Link().RefClockSettings()->LineRate() > narrowPathLimit},
        {"<opt_64b_rx>", quint64(DownstreamLineRate(Link())) > narrowPathLimit},
        {"<opt_cpll>", pll.name == "CPLL"},
        {"<opt_qpll>", pll.name == "QPLL"},
    };
    QStringList unwanted;
    for (const auto &[marker, needed] : sections) {
        if (!needed)
            unwanted += marker;
    }
    return FillTemplate(path, MessageCode::GtxTransceiverNotRead, MessageCode::GtxTransceiverNotWritten,
                        SerialPinNames(type), unwanted);
}

int IPGenVhdlXil::ConfigureGtUsrClk(const QString &path)
{
    const auto period = [](const CfgDBTransceiverLink &direction, double rate) {
        return QString::number(1e9 / (rate / direction.MgtUserDataWidth(quint64(rate))), 'g', 4);
    };
    return FillTemplate(
        path, MessageCode::UserClockNotRead, MessageCode::UserClockNotWritten,
        {{"txusrclk", period(*Link().UpstreamSettings(), double(Link().RefClockSettings()->LineRate()))},
         {"rxusrclk", period(*Link().DownstreamSettings(), DownstreamLineRate(Link()))}});
}
