#include "vendortool/hdl/instantiation_files.h"

#include "config/core_copy.h"
#include "foundation/files/replace_file.h"
#include "foundation/results/message_code.h"
#include "vendortool/hdl/port_texts.h"

namespace
{

constexpr char vhdlPackage[] =
    R"(-- Declares the debug core. Add this file and the core's netlist to your design.
library ieee;
use ieee.std_logic_1164.all;

package %1_pkg is

   component %1 is
      port (
%2
      );
   end component;

end package;
)";

constexpr char verilogModule[] =
    R"(// Declares the debug core. Add this file and the core's netlist to your design.
(* black_box *)
module %1 (
%2
);
endmodule
)";

/// The scripts that come with a Versal core see to this themselves.
constexpr char scopeNote[] = R"(%1 %2.xdc names pins from inside the core, so add it with this property:
%1    set_property SCOPED_TO_REF %2 [get_files %2.xdc]
)";

constexpr char vhdlTemplate[] = R"(-- The debug core in your top level: copy each section to its place.
%8
-- Before the entity
library ieee;
use ieee.std_logic_1164.all;
%1
-- Among the entity's ports, under these names: the pinout file places them
%2

-- Before the architecture's "begin"
%3

-- After it
   %4 : %5
      port map (
%6
      );

%7
)";

constexpr char verilogTemplate[] = R"(// The debug core in your top level: copy each section to its place.
%7
// Among the module's ports, under these names: the pinout file places them
%1

// In the module; tie the inputs that you don't use to 0
%2

   %3 %4 (
%5
   );

%6
)";

} // namespace

bool IPMakeFile::Write(const QString &fileName, const QString &text)
{
    const QString folder = cfg->coreInsertion.RunInsertion()->OutputFolderAbsolute();
    return !folder.isEmpty() && ReplaceFile(folder + '/' + fileName, text.toUtf8(), &reason);
}

int IPMakeVhdlComponent::Start()
{
    const QString text =
        QString(vhdlPackage).arg(componentName, JoinLines(VhdlDeclarations(WrapperPorts(*cfg)), 9, ";", ""));
    return Write(componentName + "_pkg.vhd", text) ? 0 : MessageCode::ComponentFileNotCreated;
}

int IPMakeVerilogModule::Start()
{
    const QString text =
        QString(verilogModule)
            .arg(componentName, JoinLines(VerilogDeclarations(WrapperPorts(*cfg)), 3, ",", ""));
    return Write(componentName + "_module.v", text) ? 0 : MessageCode::ComponentFileNotCreated;
}

bool IPMakeTemplate::IsVersal() const { return cfg->coreInsertion.LinkSettings()->FpgaType()->IsVersal(); }

int IPMakeTemplate::Start()
{
    Wiring wiring;
    wiring.wrapper = IsVersal() ? componentName + "_wrapper" : componentName;
    wiring.instance = "i_" + wiring.wrapper;
    for (const CorePort &port : WrapperPorts(*cfg)) {
        const CorePort outside{DesignPortName(*cfg, port.name), port.direction, port.vectorWidth};
        const bool onPins = GoesToPackagePin(*cfg->coreInsertion.LinkSettings(), port.name);
        wiring.connections.append({port.name, outside.name});
        (onPins && port.vectorWidth == 0 ? wiring.designPorts : wiring.wires).append(outside);
        for (int bit = 0; onPins && bit < port.vectorWidth; ++bit) {
            wiring.designPorts.append({DesignPortName(*cfg, port.name, bit), port.direction});
            wiring.lanes.append({wiring.designPorts.last().name, outside.name, bit});
        }
    }
    return Write(wiring.wrapper + '.' + extension, Text(wiring)) ? 0 : MessageCode::TemplateFileNotCreated;
}

/// A Versal wrapper comes as a source, without a package.
QString IPMakeVhdlTemplate::Text(const Wiring &wiring) const
{
    QStringList wires, connections, lanes;
    for (const CorePort &wire : wiring.wires) {
        const char *unused = wire.direction != CorePort::In ? ""
                             : wire.vectorWidth             ? " := (others => '0')"
                                                            : " := '0'";
        wires += "signal " + InColumn(wire.name) + ": " + VhdlType(wire) + unused;
    }
    for (const auto &[port, outside] : wiring.connections)
        connections += InColumn(port) + "=> " + outside;
    for (const Wiring::Lane &lane : wiring.lanes)
        lanes += QString("%1 <= %2(%3)").arg(lane.designPort, lane.wire).arg(lane.bit);
    return QString(vhdlTemplate)
        .arg(IsVersal() ? QString() : QString("use work.%1_pkg.all;\n").arg(wiring.wrapper),
             JoinLines(VhdlDeclarations(wiring.designPorts), 6, ";", ";"), JoinLines(wires, 3, ";", ";"),
             wiring.instance, IsVersal() ? "entity work." + wiring.wrapper : wiring.wrapper,
             JoinLines(connections, 9, ",", ""), JoinLines(lanes, 3, ";", ";"),
             IsVersal() ? QString() : QString(scopeNote).arg("--", wiring.wrapper));
}

QString IPMakeVerilogTemplate::Text(const Wiring &wiring) const
{
    QStringList wires, connections, lanes;
    for (const CorePort &wire : wiring.wires)
        wires += "wire " + VerilogRange(wire).rightJustified(9) + wire.name;
    for (const auto &[port, outside] : wiring.connections)
        connections += '.' + InColumn(port) + '(' + outside + ')';
    for (const Wiring::Lane &lane : wiring.lanes)
        lanes += QString("assign %1 = %2[%3]").arg(lane.designPort, lane.wire).arg(lane.bit);
    return QString(verilogTemplate)
        .arg(JoinLines(VerilogDeclarations(wiring.designPorts), 3, ",", ","), JoinLines(wires, 3, ";", ";"),
             wiring.wrapper, wiring.instance, JoinLines(connections, 6, ",", ""),
             JoinLines(lanes, 3, ";", ";"),
             IsVersal() ? QString() : QString(scopeNote).arg("//", wiring.wrapper));
}
