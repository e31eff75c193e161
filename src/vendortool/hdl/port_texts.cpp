#include "vendortool/hdl/port_texts.h"

QString InColumn(const QString &name) { return name.leftJustified(28) + ' '; }

QString VhdlType(const CorePort &port)
{
    return port.vectorWidth == 0 ? "std_logic"
                                 : QString("std_logic_vector(%1 downto 0)").arg(port.vectorWidth - 1);
}

QStringList VhdlDeclarations(const QList<CorePort> &ports)
{
    constexpr const char *modes[] = {": in  ", ": out ", ": inout "};
    QStringList lines;
    for (const CorePort &port : ports)
        lines += InColumn(port.name) + modes[port.direction] + VhdlType(port);
    return lines;
}

QString VerilogRange(const CorePort &port)
{
    return port.vectorWidth == 0 ? QString() : QString("[%1:0] ").arg(port.vectorWidth - 1);
}

QStringList VerilogDeclarations(const QList<CorePort> &ports)
{
    constexpr const char *modes[] = {"input  wire ", "output wire ", "inout  wire "};
    QStringList lines;
    for (const CorePort &port : ports)
        lines += modes[port.direction] + VerilogRange(port).rightJustified(9) + port.name;
    return lines;
}

QString JoinLines(const QStringList &lines, int indent, const QString &separator, const QString &last)
{
    const QString blanks(indent, ' ');
    return lines.isEmpty() ? QString() : blanks + lines.join(separator + '\n' + blanks) + last;
}
