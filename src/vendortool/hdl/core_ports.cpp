#include "vendortool/hdl/core_ports.h"

#include "config/core_copy.h"
#include "fpga/catalogue/mgt_kinds.h"

namespace
{

constexpr int bitPerLane = -1;
enum OnVersal { Never, Always, WithSwings };

constexpr struct {
    const char *name;
    CorePort::IoDirection direction;
    int vectorWidth;
    OnVersal onVersal;
} fixedPorts[] = {
    {"gt_RefClkBufOut", CorePort::Out, 0, Never},
    {"gt_RefClkODiv2Out", CorePort::Out, 0, Never},
    {"gt_RefClkCESyncOut", CorePort::Out, 0, Never},
    {"gt_RefClkClrSyncOut", CorePort::Out, 0, Never},
    {"SCL", CorePort::In, 0, Never},
    {"SDA", CorePort::InOut, 0, Never},
    {"gt_RefClk_p", CorePort::In, 0, Always},
    {"gt_RefClk_n", CorePort::In, 0, Always},
    {"gt_TX_p", CorePort::Out, bitPerLane, Always},
    {"gt_TX_n", CorePort::Out, bitPerLane, Always},
    {"gt_RX_p", CorePort::In, 0, Always},
    {"gt_RX_n", CorePort::In, 0, Always},
    {"gt_RefClk_buf_o", CorePort::In, 0, Never},
    {"gt_RefClk_buf_odiv2", CorePort::In, 0, Never},
    {"gt_txdiffctrl_in", CorePort::In, 20, WithSwings},
    {"gt_txdiffctrl_ovrd", CorePort::In, 0, WithSwings},
};

} // namespace

int TrigPortWidth(const CfgDBCaptureUnit &unit) { return std::max(1, unit.NrOfTriggers()); }
int DataPortWidth(const CfgDBCaptureUnit &unit) { return std::max(0, unit.NrOfDataOnlyProbes()); }

QString GroundedPortName(int unit, int group, bool trigger)
{
    return "const0_" + ProbePortName(unit, group, trigger);
}

bool IsOnGroundedPort(const QString &net) { return net.startsWith("const0_cu"); }

QList<CorePort> TriggerAndDataPorts(const CfgDBCaptureUnits &units)
{
    QList<CorePort> ports;
    for (int u = 0; u < units.NrOfCaptureUnits(); ++u) {
        const auto addWire = [&](const char *name, CorePort::IoDirection direction) {
            ports.append(
                {QString("cu%1_%2").arg(u).arg(name), direction, 0, QString("cu_%1(%2)").arg(name).arg(u)});
        };
        const auto addProbes = [&](int group, bool trigger, int width) {
            const QString inside = trigger ? "cu_Trig(%1)(%2)(%3 downto 0)" : "cu_Data(%1)(%2)(%3 downto 0)";
            ports.append({ProbePortName(u, group, trigger), CorePort::In, width,
                          inside.arg(u).arg(group).arg(width - 1)});
        };
        const CfgDBCaptureUnit &unit = *units.CaptureUnitByIndex(u);
        const int trigWidth = TrigPortWidth(unit);
        addWire("Clk", CorePort::In);
        for (int group = 0; group < unit.NrOfDataGroups(); ++group) {
            addProbes(group, true, trigWidth);
            if (DataPortWidth(unit) > 0)
                addProbes(group, false, DataPortWidth(unit));
        }
        addWire("EventEn", CorePort::In);
        addWire("EventIn", CorePort::In);
        addWire("EventOut", CorePort::Out);
    }
    return ports;
}

QList<CorePort> CrossTriggerPorts(const CfgDBCaptureUnits &units)
{
    if (!units.CrossTriggeringEnable())
        return {};
    return {
        {"timeClk_in", CorePort::In, 0, "ct_TimeClk"},
        {"timeValue_in", CorePort::In, 20, "ct_TimeValue"},
        {"crossTrig_in", CorePort::In, 0, "ct_TrigIn"},
        {"crossTrig_out", CorePort::Out, 0, "ct_TrigOut"},
    };
}

QList<CorePort> WrapperPorts(const CoreCopy &core)
{
    const CfgDBLinkSettings &link = *core.coreInsertion.LinkSettings();
    const CfgDBCaptureUnits &units = *core.coreInsertion.CaptureUnits();
    const CfgDBLinkSettingsUpstream &upstream = *link.UpstreamSettings();
    const bool versal = link.FpgaType()->IsVersal();
    const bool swings = FindMgtKind(upstream.MgtType()).swingPorts;

    QList<CorePort> ports;
    if (!versal || !core.netlistFlow)
        ports = TriggerAndDataPorts(units) + CrossTriggerPorts(units);
    for (const auto &port : fixedPorts) {
        if (versal && (port.onVersal == Never || (port.onVersal == WithSwings && !swings)))
            continue;
        ports.append({port.name, port.direction,
                      port.vectorWidth == bitPerLane ? upstream.NrTransceiverLinks() : port.vectorWidth});
    }
    return ports;
}

QString DesignPortName(const CoreCopy &core, const QString &corePort, int bit)
{
    const CfgDBRunInsertion &run = *core.coreInsertion.RunInsertion();
    const bool madeByInsertion =
        core.netlistFlow && !core.coreInsertion.LinkSettings()->FpgaType()->IsVersal();
    const QString name =
        (madeByInsertion ? run.IndexedIpInstanceName() : run.IpInstanceName()) + '_' + corePort;
    return bit < 0 ? name : name.chopped(1) + QString::number(bit) + name.right(2);
}

bool GoesToPackagePin(const CfgDBLinkSettings &link, const QString &corePort)
{
    if (corePort != "SCL" && corePort != "SDA")
        return corePort.endsWith("_p") || corePort.endsWith("_n");
    return link.DownstreamSettings()->LinkType() != CfgDBLinkSettingsDownstream::TransceiverLink &&
           !link.FpgaType()->IsVersal();
}
