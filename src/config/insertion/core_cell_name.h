#pragma once

#include <QRegularExpression>

// How the debug core's cell is called in the design: "u0_zmi_top" by the insertion, or with the next free
// index, which its script FindPlace.tcl looks for. In the RTL flow the engineer chooses what stands before
// the name.

inline QString CoreCellName(int index, const QString &instanceName)
{
    return QString("u%1_%2").arg(index).arg(instanceName);
}

/// The name of a cell, or of a port that the insertion has called after one, without "u0_".
inline QString WithoutCoreIndex(QString name)
{
    static const QRegularExpression index("\\Au\\d+_");
    return name.remove(index);
}

/// Whether the cell's name is that of a core with this instance name.
inline bool IsCoreCellName(const QString &cell, const QString &instanceName)
{
    return cell.endsWith('_' + instanceName);
}
