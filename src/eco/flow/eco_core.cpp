#include "eco/flow/eco_core.h"

#include "eco/flow/record_probes.h"
#include "vendortool/links/tcl_text.h"

EcoCore::EcoCore(const ProjectSections &state, const QList<QStringList> &knownNets, const OpenDesign &design,
                 VivadoIntf &link)
    : link(link), known(state), design(design)
{
    for (const QStringList &nets : NamesOnPins(state) + knownNets)
        probedNets += QSet(nets.begin(), nets.end());
}

ToolReply EcoCore::Source(const QString &script, TagValues values)
{
    if (cell.isEmpty()) {
        QString error;
        if (design.Cores().isEmpty() && design.Read(link, error) != 0)
            return {false, error};
        const DesignCore *const found = known.FindIn(design.Cores(), error);
        if (!found)
            return {false, error};
        cell = found->cell;
    }
    values["ipInstanceName"] = TclWord(cell);
    return SourceInTool(link, script, values);
}
