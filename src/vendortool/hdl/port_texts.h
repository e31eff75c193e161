#pragma once

#include "vendortool/hdl/core_ports.h"

#include <QStringList>

// The core's ports as lines of HDL, without indentation and without what separates them.

QString VhdlType(const CorePort &port);
/// "cu0_Clk : in  std_logic", with the colons in one column.
QStringList VhdlDeclarations(const QList<CorePort> &ports);
/// "input  wire [7:0] cu0_dg0_Trig", with the names in one column.
QStringList VerilogDeclarations(const QList<CorePort> &ports);
/// "[7:0] ", or nothing for a plain wire.
QString VerilogRange(const CorePort &port);
/// A name with the blanks that line up what follows it.
QString InColumn(const QString &name);

/// Indents the lines and ends each with the separator, the last one with its own. No line end follows it.
QString JoinLines(const QStringList &lines, int indent, const QString &separator, const QString &last);
