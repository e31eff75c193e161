#include "project_sections.h"

#include "xml_attributes.h"

ProjectSections &ProjectSections::operator=(const ProjectSections &other)
{
    probes = other.probes;
    coreInsertion = other.coreInsertion;
    designDebugging = other.designDebugging;
    system = other.system;
    Relink();
    return *this;
}

void ProjectSections::Relink()
{
    coreInsertion.Relink(probes);
    designDebugging.Relink(probes);
}

void ProjectSections::DropUnusedProbes()
{
    QList<int> used;
    coreInsertion.CaptureUnits()->AllRuvirIds(used);
    probes.CleanUp(QSet<int>(used.begin(), used.end()));
    Relink();
}

void ProjectSections::CfgToDoc(QDomElement parent) const
{
    probes.CfgToDoc(parent);
    coreInsertion.CfgToDoc(parent);
    designDebugging.CfgToDoc(parent);
    AddElement(parent, "System");
}

void ProjectSections::DocToCfg(const QDomElement &child)
{
    // A section that names no FPGA is one that the engineer hasn't finished, so the results don't matter.
    if (child.tagName() == "ProbesDictionary")
        probes.DocToCfg(child);
    else if (child.tagName() == "CoreInsertion")
        coreInsertion.DocToCfg(child, probes);
    else if (child.tagName() == "DesignDebugging")
        designDebugging.DocToCfg(child, probes);
}
