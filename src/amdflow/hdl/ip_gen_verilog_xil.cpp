#include "amdflow/hdl/ip_gen_verilog_xil.h"

#include "config/main_app_cfg_db.h"
#include "vendortool/hdl/core_ports.h"
#include "vendortool/hdl/ip_gen_vhdl.h"

static QString Declarations(const QList<CorePort> &ports)
{
    QString text;
    for (const CorePort &port : ports) {
        const auto direction =
            port.direction == CorePort::In ? IPGenVerilogXil::Input : IPGenVerilogXil::Output;
        text += IPGenVerilogXil::AddIoWire(direction, port.Width(), port.name);
    }
    return text;
}

static QString Connections(const QList<CorePort> &ports)
{
    QString text;
    for (const CorePort &port : ports)
        text += IPGenVerilogXil::AddConnection(port.name);
    return text;
}

void IPGenVerilogXil::SetCfg(MainAppCfgDB *project) { units = project->CoreInsertion()->CaptureUnits(); }

QString IPGenVerilogXil::MakeTriggerAndDataEntity(int) const
{
    QString text = Declarations(TriggerAndDataPorts(*units));
    IPGenVhdl::RemoveLastCarriageReturn(text);
    return text;
}

QString IPGenVerilogXil::MakeTriggerAndDataInstanceConnections(int) const
{
    QList<CorePort> ports = TriggerAndDataPorts(*units);
    for (qsizetype i = 1; i < ports.size(); ++i) { // here the event comes before its enable
        if (ports[i].name.endsWith("_EventIn"))
            ports.swapItemsAt(i - 1, i);
    }
    QString text = Connections(ports);
    IPGenVhdl::RemoveLastCarriageReturn(text);
    return text;
}

QString IPGenVerilogXil::MakeCrossTriggerEntity(int) const { return Declarations(CrossTriggerPorts(*units)); }

QString IPGenVerilogXil::MakeCrossTriggerInstanceConnections(int) const
{
    return Connections(CrossTriggerPorts(*units));
}

QString IPGenVerilogXil::AddIoWire(IoDirection direction, unsigned width, const QString &name)
{
    constexpr int beforeName = 51;
    const QString kind = direction == Input ? "   input  wire" : "   output wire";
    const QString range = width > 1 ? QString("[%1:0] ").arg(width - 1) : QString();
    return kind.leftJustified(beforeName - range.size()) + range + name + ",\n";
}

QString IPGenVerilogXil::AddConnection(const QString &name) { return QString("   .%1(%1),\n").arg(name); }
