#include "amdflow/build/ip_gen_transceivers_xil.h"

#include "amdflow/hdl/link_clocks.h"
#include "config/core_copy.h"
#include "foundation/files/replace_file.h"
#include "foundation/results/message_code.h"
#include "fpga/catalogue/mgt_kinds.h"
#include "vendortool/hdl/template_file.h"
#include "vendortool/links/shell_intf.h"
#include "vendortool/links/tcl_text.h"
#include "vendortool/steps/transceiver_pins.h"

#include <QFile>

static QString Precise(double number) { return QString::number(number, 'g', 12); }

static int InternalDataWidth(const QString &type, quint64 rate)
{
    return type != "GTH" && rate > narrowPathLimit ? 64 : 32;
}

CfgDBLinkSettings &IPGenTransceiversXil::Link() const { return *cfg->coreInsertion.LinkSettings(); }

QString IPGenTransceiversXil::MgtType() const { return Link().UpstreamSettings()->MgtType(); }

QString IPGenTransceiversXil::TxLineRate() const
{
    return Precise(double(Link().RefClockSettings()->LineRate()) / 1e9);
}

QString IPGenTransceiversXil::RxLineRate() const { return Precise(DownstreamLineRate(Link()) / 1e9); }

QString IPGenTransceiversXil::RefClockFreq() const
{
    return Precise(Link().RefClockSettings()->Frequency() / 1e6);
}

int IPGenTransceiversXil::TxDataWidth() const
{
    return Link().UpstreamSettings()->MgtUserDataWidth(Link().RefClockSettings()->LineRate());
}

int IPGenTransceiversXil::RxDataWidth() const
{
    return Link().DownstreamSettings()->MgtUserDataWidth(quint64(DownstreamLineRate(Link())));
}

int IPGenTransceiversXil::TxInternalDataWidth() const
{
    return InternalDataWidth(MgtType(), Link().RefClockSettings()->LineRate());
}

int IPGenTransceiversXil::RxInternalDataWidth() const
{
    return InternalDataWidth(MgtType(), quint64(DownstreamLineRate(Link())));
}

QString IPGenTransceiversXil::FreeRunFreq() const { return Precise(FreeRunningClock(Link()).megahertz); }

QString IPGenTransceiversXil::RefClockSites(const QStringList &sites) const
{
    const CfgDBLinkSettingsRefClock &clock = *Link().RefClockSettings();
    const qint64 quadsAway =
        qint64(clock.TransceiverBank().toInt()) - Link().UpstreamSettings()->TransceiverBank().toInt();
    QString source = "clk" + Decimal(clock.RefClock());
    if (quadsAway != 0)
        source += QString::asprintf("%+lld", quadsAway);
    QStringList words;
    for (const QString &site : sites)
        words << site << source;
    return words.join(' ');
}

int IPGenTransceiversXil::GetSites()
{
    BeginStep(FlowStep::ReadTransceiverSites);
    const int code = ReadSites();
    if (code != 0)
        EmitLog(tr("Failed to retrieve transceiver sites."), LogMessage::Error, true);
    else
        EmitLog(tr("Retrieve transceiver sites."));
    return EndStep(code);
}

int IPGenTransceiversXil::ReadSites()
{
    QString reply;
    if (const int code = shell->SendCmd("set_property design_mode PinPlanning [current_fileset]"))
        return code;
    if (const int code = Ask("open_io_design -name io_1", reply))
        return code;

    const TransceiverPins pins(Link());
    QStringList sites;
    for (int lane = 0; lane < Link().UpstreamSettings()->NrTransceiverLinks(); ++lane) {
        const QString pin = TclWord(pins.Transmit(lane));
        if (const int code = Ask(QString("get_sites -of_objects [get_package_pins %1]").arg(pin), reply))
            return code;
        const QStringList parts = reply.split('_'); // GTHE4_CHANNEL_X0Y4
        if (parts.size() != 3)
            return Fail(MessageCode::PinFormatInvalid, false, reply);
        sites += TclListItem(parts.last());
    }
    Link().UpstreamSettings()->SetTransceiverSites(sites);
    return 0;
}

int IPGenTransceiversXil::Ask(const QString &command, QString &reply)
{
    if (const int code = shell->SendCmd(command, &reply, ShellIntf::defaultLimit, true))
        return code;
    if (!reply.startsWith("ERROR:"))
        return 0;
    EmitLog(reply, LogMessage::Error);
    return MessageCode::PinFormatInvalid;
}

int IPGenTransceiversXil::Generate()
{
    BeginStep(FlowStep::GenerateTransceivers);
    int code = GenerateTransceiver();
    if (code == 0)
        code = ConfigVioTxDiffCtrl();
    if (code != 0)
        EmitLog(tr("Failed to generate transceiver."), LogMessage::Error, true);
    else
        EmitLog(tr("Generated transceiver."));
    return EndStep(code);
}

int IPGenTransceiversXil::GenerateTransceiver()
{
    const LinkPll pll(Link());
    if (!pll.problem.isEmpty())
        return Fail(MessageCode::RefClockInvalid, false, pll.problem);
    QString version;
    if (const int code = shell->VivadoVersion(version))
        return code;
    if (!Link().FpgaType()->IsSeriesSeven())
        return FillScript("zmi_gt_x.tcl", MessageCode::TopLevelTimingNotRead,
                          MessageCode::TopLevelTimingNotWritten, UltraScaleValues(pll));

    const TagValues values = SeriesSevenValues(pll);
    for (const char *name : {"zmi_gtp7s_x.tcl", "zmi_gtx7s_x.tcl", "zmi_gth7s_x.tcl"}) {
        if (!QFile::exists(folder + "/src/" + name))
            continue;
        if (const int code = FillScript(name, MessageCode::TransceiverTemplateNotRead,
                                        MessageCode::TransceiverFileNotWritten, values))
            return code;
    }
    return 0;
}

int IPGenTransceiversXil::ConfigVioTxDiffCtrl()
{
    return FillScript("vio_txdiffctrl_x.tcl", MessageCode::TxDiffControlNotRead,
                      MessageCode::TxDiffControlNotWritten, {});
}

int IPGenTransceiversXil::FillScript(const QString &name, int unreadable, int unwritable,
                                     const TagValues &values)
{
    const QString path = folder + "/src/" + name;
    const std::optional<QByteArray> text = TakeTemplate(path);
    if (!text)
        return Fail(unreadable, false, name);
    return ReplaceFile(FilledName(path), ReplaceTemplate(*text, values)) ? 0 : Fail(unwritable, false, name);
}

/// Also noted in the settings, for the synthesis script.
QString IPGenTransceiversXil::PllName(const LinkPll &pll) const
{
    const QString name = pll.name == "QPLL" ? QString(pll.name + Decimal(pll.index)) : pll.name;
    Link().UpstreamSettings()->SetGeneratedPllName(name);
    return name;
}

TagValues IPGenTransceiversXil::SeriesSevenValues(const LinkPll &pll) const
{
    const CfgDBFpgaType &fpga = *Link().FpgaType();
    const bool gtp = fpga.IsArtix7() || (fpga.IsZynq7000() && MgtType() == "GTP");
    const QString pllType = gtp ? QString("PLL" + Decimal(pll.outputIndex)) : pll.name;
    const QString dfe = MgtType() == "GTH" ? "DFE-Auto_(no_sliding_TAP)" : "DFE-Auto";
    const QString refClock = QString::number(Link().RefClockSettings()->Frequency() / 1e6, 'f', 3);
    const FreeRunningClock freeRunning(Link(), pll.attributes->LineRateMHz * 1e6);
    const PllParameters &dividers = pll.parameters;
    return {
        {"CPLL_REFCLK_DIV", Decimal(dividers.RefClkDiv)},
        {"QPLL_REFCLK_DIV", Decimal(dividers.RefClkDiv)},
        {"CPLL_FBDIV", Decimal(dividers.FbDiv)},
        {"QPLL_FB_DIV", Decimal(dividers.FbDiv)},
        {"CPLL_FBDIV_45", Decimal(dividers.FbDiv45)},
        {"FREERUN_FREQUENCY", QString::number(freeRunning.megahertz, 'g', 6)},
        {"TX_OUT_DIV", Decimal(dividers.TxOutDiv)},
        {"TX_USER_DATA_WIDTH", Decimal(gtp ? 32 : TxDataWidth())},
        {"TX_LINE_RATE", TxLineRate()},
        {"TX_REFCLK_FREQUENCY", refClock},
        {"TX_PLL_TYPE", pllType},
        {"RX_OUT_DIV", Decimal(dividers.RxOutDiv)},
        {"RX_USER_DATA_WIDTH", Decimal(gtp ? 32 : RxDataWidth())},
        {"RX_LINE_RATE", RxLineRate()},
        {"RX_REFCLK_FREQUENCY", refClock},
        {"RX_PLL_TYPE", pllType},
        {"RX_EQ_MODE", Link().UsesDfe() ? dfe : "LPM-Auto"},
    };
}

TagValues IPGenTransceiversXil::UltraScaleValues(const LinkPll &pll) const
{
    const QStringList &sites = Link().UpstreamSettings()->TransceiverSites();
    const QString pllType = PllName(pll);
    const double txMegabits = double(Link().RefClockSettings()->LineRate()) / 1e6;
    const double jitterCorner = std::min(DownstreamLineRate(Link()) / 1e9 / 12.5 * 7.4985003, 10.0);
    return {
        {"GT_TYPE", TclListItem(MgtType())},
        {"CHANNEL_ENABLE", sites.join(' ')},
        {"PLL_TYPE", pllType},
        {"FREERUN_FREQUENCY", FreeRunFreq()},
        {"TX_MASTER_CHANNEL", sites.value(0)},
        {"TX_PLL_TYPE", pllType},
        {"TX_LINE_RATE", TxLineRate()},
        {"TX_REFCLK_FREQUENCY", RefClockFreq()},
        {"TX_REFCLK_SOURCE", RefClockSites(sites)},
        {"TX_USER_DATA_WIDTH", Decimal(TxDataWidth())},
        {"TX_INT_DATA_WIDTH", Decimal(TxInternalDataWidth())},
        {"TXPROGDIV_FREQ_SOURCE", pllType},
        {"TXPROGDIV_FREQ_VAL", Precise(txMegabits / TxInternalDataWidth())},
        {"RX_MASTER_CHANNEL", sites.value(0)},
        {"RX_PLL_TYPE", pllType},
        {"RX_LINE_RATE", RxLineRate()},
        {"RX_REFCLK_FREQUENCY", RefClockFreq()},
        {"RX_REFCLK_SOURCE", RefClockSites(sites)},
        {"RX_USER_DATA_WIDTH", Decimal(RxDataWidth())},
        {"RX_INT_DATA_WIDTH", Decimal(RxInternalDataWidth())},
        {"RX_EQ_MODE", Link().UsesDfe() ? "DFE" : "LPM"},
        {"RX_JTOL_FC", QString::number(jitterCorner, 'g', 6)},
        {"INS_LOSS_NYQ", Link().UsesDfe() ? "20" : "4"},
    };
}
