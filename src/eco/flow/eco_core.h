#pragma once

#include "eco/flow/tool_calls.h"
#include "vendortool/cores/open_design.h"

#include <QSet>

/// The project's debug core in the design that the vendor tool has open, which may hold others too.
class EcoCore
{
public:
    /// In the GUI thread. It keeps nothing of the project, so that any thread may use it afterwards.
    EcoCore(MainAppCfgDB &cfg, VivadoIntf &link);

    VivadoIntf &Link() const { return link; }
    /// Runs a script whose <ipInstanceName> is the core's cell, which the first call looks for. It fails
    /// without exactly one such cell, and names those that there are; or when the cell has other probe pins.
    ToolReply Source(const QString &script, TagValues values = {});
    /// Whether a net lies inside the cell that has been found.
    bool Holds(const QString &net) const { return net.startsWith(cell + '/'); }
    /// Whether the project has this name for a net on one of its probes.
    bool IsProbed(const QString &net) const { return probedNets.contains(net); }

private:
    ToolReply FindCell();
    ToolReply CheckPins(const DesignCore &core) const;

    VivadoIntf &link;
    QString instanceName;
    QString bank;
    QStringList bankPins;
    QSet<QString> probePins;
    QSet<QString> probedNets;
    OpenDesign design;
    QString cell;
};
