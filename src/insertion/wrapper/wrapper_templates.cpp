#include "insertion/wrapper/wrapper_templates.h"

#include "amdflow/build/ip_gen_transceivers_xil.h"
#include "amdflow/hdl/ip_gen_verilog_xil.h"
#include "amdflow/hdl/ip_gen_vhdl_xil.h"
#include "amdflow/hdl/link_clocks.h"
#include "config/core_copy.h"
#include "fpga/catalogue/mgt_kinds.h"
#include "vendortool/hdl/template_text.h"
#include "vendortool/links/tcl_text.h"
#include "vendortool/steps/transceiver_pins.h"

namespace
{
/// By name: whether the section stays.
using Sections = QMap<QString, bool>;

const CfgDBLinkSettings &LinkOf(CoreCopy &core) { return *core.coreInsertion.LinkSettings(); }

const MgtKind &TransceiversOf(CoreCopy &core)
{
    return FindMgtKind(LinkOf(core).UpstreamSettings()->MgtType());
}

QByteArray FillHdl(const QByteArray &text, const TagValues &values, const Sections &sections)
{
    QStringList lines = QString::fromUtf8(ReplaceTemplate(text, values)).split('\n');
    for (auto section = sections.begin(); section != sections.end(); ++section)
        (section.value() ? IPGenVhdlXil::KeepSection : IPGenVhdlXil::RemoveSection)(section.key() + '>',
                                                                                    lines);
    return lines.join('\n').toUtf8();
}

/// Those that all HDL templates have.
TagValues LinkTags(CoreCopy &core)
{
    const CfgDBRunInsertion &options = *core.coreInsertion.RunInsertion();
    const CfgDBLinkSettings &link = LinkOf(core);
    const CfgDBLinkSettingsUpstream &up = *link.UpstreamSettings();
    const quint64 rate = link.RefClockSettings()->LineRate();
    return {{"InstanceName", options.IpInstanceName()},
            {"EntityName", options.IpWrapperName()},
            {"LinkWidth", Decimal(up.NrTransceiverLinks())},
            {"c_TXDIFFCTRL_WIDTH", "5"},
            {"GtRxDataWidth", Decimal(up.MgtUserDataWidth(quint64(DownstreamLineRate(link))))},
            {"GtDataWidth", Decimal(up.MgtUserDataWidth(rate))}};
}

template <class Generator>
TagValues PortTags(CoreCopy &core)
{
    Generator ports;
    ports.SetCfg(&core);
    return {{"TriggerAndDataEntity", ports.MakeTriggerAndDataEntity(6)},
            {"CrossTriggerEntity", ports.MakeCrossTriggerEntity(6)},
            {"TriggerAndDataComponent", ports.MakeTriggerAndDataEntity(9)},
            {"CrossTriggerComponent", ports.MakeCrossTriggerEntity(9)},
            {"TriggerAndDataInstance", ports.MakeTriggerAndDataInstanceConnections(9)},
            {"CrossTriggerInstance", ports.MakeCrossTriggerInstanceConnections(9)}};
}

/// The smallest divider that makes the reference clock slower than the transceivers' word clocks.
qint64 InitClockDivider(const CfgDBLinkSettings &link)
{
    const quint64 rate = link.RefClockSettings()->LineRate();
    const int width = std::max(link.UpstreamSettings()->MgtUserDataWidth(rate),
                               link.DownstreamSettings()->MgtUserDataWidth(rate));
    return qint64(link.RefClockSettings()->Frequency() / double(std::max<quint64>(1, rate / width))) + 1;
}

/// The wrapper counts its lanes, while the block design's serial pins go by their place in the quad.
QString MakeMgtConnections(const CfgDBLinkSettings &link, Hdl language)
{
    const bool vhdl = language == Hdl::Vhdl;
    const QString transmit = vhdl ? "gttxp_out(%1)       <= GT_Serial_gtx_p(%2);\n"
                                    "gttxn_out(%1)       <= GT_Serial_gtx_n(%2);\n"
                                  : "assign gttxp_out[%1]       = GT_Serial_gtx_p[%2];\n"
                                    "assign gttxn_out[%1]       = GT_Serial_gtx_n[%2];\n";
    const QString receive = vhdl ? "GT_Serial_grx_p(%1) <= gtrxp_in;\n"
                                   "GT_Serial_grx_n(%1) <= gtrxn_in;\n\n"
                                 : "assign GT_Serial_grx_p[%1] = gtrxp_in;\n"
                                   "assign GT_Serial_grx_n[%1] = gtrxn_in;\n";
    QString upstream;
    for (int lane = 0, count = 0; lane < CfgDBTransceiverLink::laneCount; ++lane) {
        if (link.UpstreamSettings()->TransceiverEnable(lane))
            upstream += transmit.arg(count++).arg(lane);
    }
    const int receiving = TransceiverPins(link).ReceivingLane();
    return upstream + '\n' + (receiving < 0 ? QString() : receive.arg(receiving));
}

/// In decibels. A high loss makes the wizard choose the DFE equaliser, a low one LPM.
int InsertionLoss(const CfgDBLinkSettings &link) { return link.UsesDfe() ? 20 : 4; }

/// Those that all scripts have.
TagValues ScriptTags(CoreCopy &core)
{
    const CfgDBRunInsertion &options = *core.coreInsertion.RunInsertion();
    return {{"InstanceName", TclQuoted(options.IpInstanceName())},
            {"EntityName", TclQuoted(options.IpWrapperName())}};
}
} // namespace

QByteArray ConfigWrapperFile(const QByteArray &text, CoreCopy &core, Hdl language)
{
    TagValues values = LinkTags(core);
    values.insert(language == Hdl::Vhdl ? PortTags<IPGenVhdlXil>(core) : PortTags<IPGenVerilogXil>(core));
    const bool swings = TransceiversOf(core).swingPorts;
    return FillHdl(text, values, {{"Versal GTY only", swings}, {"Versal GTM only", !swings}});
}

QByteArray ConfigGtWrapperFile(const QByteArray &text, CoreCopy &core, Hdl language)
{
    const CfgDBLinkSettings &link = LinkOf(core);
    const MgtKind &kind = TransceiversOf(core);
    TagValues values = LinkTags(core);
    values.insert(TagValues{{"DeviceFamily", link.FpgaType()->WrapperDeviceFamily()},
                            {"RefClkDivRatio", "1"},
                            {"ClkDivRatio", Decimal(InitClockDivider(link))},
                            {"GtInterfaceBits", Decimal(kind.interfaceBits)},
                            {"IBUFDS_TYPE", kind.clockBuffer},
                            {"TransceiverChannelMapping", MakeMgtConnections(link, language)}});
    Sections channels;
    for (int channel = 0; channel < CfgDBTransceiverLink::laneCount; ++channel)
        channels["with_channel_" + Decimal(channel)] =
            channel < link.UpstreamSettings()->NrTransceiverLinks();
    return FillHdl(text, values, channels);
}

QByteArray ConfigDummyFile(const QByteArray &text, CoreCopy &core, Hdl)
{
    return FillHdl(text, LinkTags(core), {{"Versal GTY only", TransceiversOf(core).swingPorts}});
}

QByteArray ConfigBlockDesignScript(const QByteArray &text, CoreCopy &core)
{
    const CfgDBLinkSettings &link = LinkOf(core);
    IPGenTransceiversXil transceivers;
    transceivers.SetCfg(&core);
    QString channels;
    for (int lane = 0; lane < CfgDBTransceiverLink::laneCount; ++lane) {
        if (link.UpstreamSettings()->TransceiverEnable(lane))
            channels += ' ' + Decimal(lane);
    }
    const int receiving = TransceiverPins(link).ReceivingLane();

    TagValues values = ScriptTags(core);
    values.insert(TagValues{{"overwrite", "1"},
                            {"PART", TclQuoted(link.FpgaType()->Part())},
                            {"GT_TYPE", TclQuoted(transceivers.MgtType())},
                            {"USED_CHANNELS", '{' + channels + " }"},
                            {"RX_CHANNEL_INDEX", Decimal(std::max(0, receiving))},
                            {"TX_LINE_RATE", transceivers.TxLineRate()},
                            {"TX_REFCLK_FREQUENCY", transceivers.RefClockFreq()},
                            {"TX_USER_DATA_WIDTH", Decimal(transceivers.TxDataWidth())},
                            {"TX_INT_DATA_WIDTH", Decimal(transceivers.TxInternalDataWidth())},
                            {"RX_LINE_RATE", transceivers.RxLineRate()},
                            {"RX_REFCLK_FREQUENCY", transceivers.RefClockFreq()},
                            {"RX_USER_DATA_WIDTH", Decimal(transceivers.RxDataWidth())},
                            {"RX_INT_DATA_WIDTH", Decimal(transceivers.RxInternalDataWidth())},
                            {"INS_LOSS_NYQ", Decimal(InsertionLoss(link))},
                            {"FREERUN_FREQUENCY", transceivers.FreeRunFreq()}});
    return ReplaceTemplate(text, values);
}

QByteArray ConfigProjectScript(const QByteArray &text, CoreCopy &core)
{
    TagValues values = ScriptTags(core);
    values["MODE"] = TclQuoted(core.netlistFlow ? "netlist" : "rtl");
    return ReplaceTemplate(text, values);
}
