#pragma once

#include "eco/flow/known_core.h"
#include "eco/flow/tool_calls.h"
#include "vendortool/cores/open_design.h"

/// A debug core of the project in the design that the vendor tool has open.
class EcoCore
{
public:
    /// In the GUI thread, with the core's state and the nets that its record knows. The design may have been
    /// read already. It keeps nothing of the project, so that any thread may use it afterwards.
    EcoCore(const ProjectSections &state, const QList<QStringList> &knownNets, const OpenDesign &design,
            VivadoIntf &link);

    VivadoIntf &Link() const { return link; }
    /// Runs a script whose <ipInstanceName> is the core's cell, which the first call looks for. It fails
    /// without exactly one such cell, and names those that there are; or when the cell has other probe pins.
    ToolReply Source(const QString &script, TagValues values = {});
    /// Whether a net lies inside the cell that has been found.
    bool Holds(const QString &net) const { return net.startsWith(cell + '/'); }
    /// Whether the project has this name for a net on one of its probes.
    bool IsProbed(const QString &net) const { return probedNets.contains(net); }

private:
    VivadoIntf &link;
    KnownCore known;
    QSet<QString> probedNets;
    OpenDesign design;
    QString cell;
};
