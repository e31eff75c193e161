#include "amdflow/hdl/ip_gen_verilog_xil.h"

#include "config/core_copy.h"
#include "vendortool/hdl/ip_gen_vhdl.h"
#include "vendortool/hdl/port_texts.h"

/// A vector of one bit has a range too: in the core's netlist its pin is called "cu0_dg0_Trig[0]".
static QString AddIoWire(const CorePort &port)
{
    constexpr int beforeName = 51;
    const QString kind = port.direction == CorePort::In ? "   input  wire" : "   output wire";
    const QString range = VerilogRange(port);
    return kind.leftJustified(beforeName - range.size()) + range + port.name + ",\n";
}

static QString AddConnection(const CorePort &port) { return QString("   .%1(%1),\n").arg(port.name); }

static QString Lines(const QList<CorePort> &ports, QString (*line)(const CorePort &))
{
    QString text;
    for (const CorePort &port : ports)
        text += line(port);
    return text;
}

void IPGenVerilogXil::SetCfg(const CoreCopy *core) { units = core->coreInsertion.CaptureUnits(); }

QString IPGenVerilogXil::MakeTriggerAndDataEntity(int) const
{
    QString text = Lines(TriggerAndDataPorts(*units), AddIoWire);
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
    QString text = Lines(ports, AddConnection);
    IPGenVhdl::RemoveLastCarriageReturn(text);
    return text;
}

QString IPGenVerilogXil::MakeCrossTriggerEntity(int) const
{
    return Lines(CrossTriggerPorts(*units), AddIoWire);
}

QString IPGenVerilogXil::MakeCrossTriggerInstanceConnections(int) const
{
    return Lines(CrossTriggerPorts(*units), AddConnection);
}
