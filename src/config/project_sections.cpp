#include "config/project_sections.h"

#include "config/storage/free_name.h"
#include "config/storage/xml_attributes.h"

ProjectSections &ProjectSections::operator=(const ProjectSections &other)
{
    probes = other.probes;
    coreInsertion = other.coreInsertion;
    designDebugging = other.designDebugging;
    system = other.system;
    Relink();
    return *this;
}

bool ProjectSections::operator==(const ProjectSections &other) const
{
    return probes == other.probes && coreInsertion == other.coreInsertion &&
           designDebugging == other.designDebugging && system == other.system &&
           designDebugging.HasMemoryAndCapturesOf(other.designDebugging);
}

void ProjectSections::Reset()
{
    probes.Reset();
    coreInsertion.Reset();
    coreInsertion.SetUuid({});
    designDebugging.Reset();
}

void ProjectSections::Relink()
{
    coreInsertion.Relink(probes);
    designDebugging.Relink(probes);
}

void ProjectSections::DropUnusedProbes()
{
    QSet<int> used;
    for (int u = 0; u < coreInsertion.CaptureUnits()->NrOfCaptureUnits(); ++u) {
        const CfgDBCaptureUnit &unit = *coreInsertion.CaptureUnits()->CaptureUnitByIndex(u);
        for (int g = 0; g < unit.NrOfDataGroups(); ++g) {
            for (const CfgDBCaptureUnitSignal *signal : unit.DataGroupByIndex(g)->AllProbes())
                used.insert(signal->Ruvir()->Id());
        }
    }
    probes.CleanUp(used);
    Relink();
}

void ProjectSections::TellProbesApart(const CfgDBProbesDictionary &before, Names names, bool netsKnown)
{
    const auto isNamed = [&](const RuvirPtr &probe) {
        const RuvirPtr former = before.Ruvir(probe->Id());
        return !former || former->Name() != probe->Name();
    };
    CfgDBCaptureUnits &units = *coreInsertion.CaptureUnits();
    QList<RuvirPtr> givingWay;
    for (int u = 0; u < units.NrOfCaptureUnits(); ++u) {
        for (int g = 0; g < units.CaptureUnitByIndex(u)->NrOfDataGroups(); ++g) {
            QList<RuvirPtr> probesOfGroup;
            for (const CfgDBCaptureUnitSignal *signal :
                 units.CaptureUnitByIndex(u)->DataGroupByIndex(g)->AllProbes())
                probesOfGroup += signal->Ruvir();
            std::ranges::stable_partition(probesOfGroup, isNamed);
            QHash<QString, RuvirPtr> owners;
            for (const RuvirPtr &probe : std::as_const(probesOfGroup)) {
                RuvirPtr &owner = owners[probe->Name()];
                if (!owner)
                    owner = probe;
                else if (owner != probe && isNamed(owner) && (names == Names::Given || !isNamed(probe)) &&
                         !givingWay.contains(probe))
                    givingWay += probe;
            }
        }
    }
    if (!givingWay.isEmpty() && netsKnown)
        units.KeepNets();
    for (const RuvirPtr &probe : std::as_const(givingWay))
        probes.Rename(probe->Id(),
                      FreeName(probe->Name(), [this](auto &name) { return bool(probes.Ruvir(name, 0)); }));
}

void ProjectSections::CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const
{
    probes.CfgToDoc(xml);
    coreInsertion.CfgToDoc(xml, projectFolder);
    designDebugging.CfgToDoc(xml, projectFolder);
    xml.writeEmptyElement("System");
}

void ProjectSections::DocToCfg(const XmlElement &child, const QString &projectFolder)
{
    // A section that names no FPGA is one that the engineer hasn't finished, so the results don't matter.
    if (child.Name() == "ProbesDictionary")
        probes.DocToCfg(child);
    else if (child.Name() == "CoreInsertion")
        coreInsertion.DocToCfg(child, probes);
    else if (child.Name() == "DesignDebugging")
        designDebugging.DocToCfg(child, probes, projectFolder);
}
