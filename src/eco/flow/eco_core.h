#pragma once

#include "eco/flow/tool_calls.h"

class MainAppCfgDB;

/// The project's debug core in the design that the vendor tool has open, which may hold others too.
class EcoCore
{
public:
    /// In the GUI thread. It keeps nothing of the project, so that any thread may use it afterwards.
    EcoCore(MainAppCfgDB &cfg, VivadoIntf &link);

    VivadoIntf &Link() const { return link; }
    /// Runs a script whose <ipInstanceName> is the core's cell, which the first call looks for. Without
    /// exactly one such cell it fails, and names those that there are.
    ToolReply Source(const QString &script, TagValues values = {});
    /// Whether a net lies inside the cell that has been found.
    bool Holds(const QString &net) const { return net.startsWith(cell + '/'); }

private:
    ToolReply FindCell() const;

    VivadoIntf &link;
    QString instanceName;
    QString bank;
    QStringList bankPins;
    QString cell;
};
