#include "config/project_sections.h"

#include "config/storage/xml_attributes.h"

namespace
{
/// In the RTL flow only the engineer's own HDL tells the nets.
bool SamePins(const CfgDBCaptureUnits &units, const CfgDBCaptureUnits &later, bool netsKnown)
{
    const auto pins = [](const CfgDBCaptureUnits &units) {
        QStringList bits;
        for (int u = 0; u < units.NrOfCaptureUnits(); ++u) {
            const CfgDBCaptureUnit &unit = *units.CaptureUnitByIndex(u);
            for (int g = 0; g < unit.NrOfDataGroups(); ++g) {
                for (const CfgDBCaptureUnitSignal *signal : unit.DataGroupByIndex(g)->AllProbes()) {
                    for (const QString &bit : signal->ChosenBits())
                        bits += signal->IsTrigger() ? bit + " triggers" : bit;
                }
            }
        }
        return bits;
    };
    return units.InsertionCompatible(later) && (!netsKnown || pins(units) == pins(later));
}

/// New units and groups come last; one that goes moves those behind it up.
bool SamePlaces(const CfgDBCaptureUnits &units, const CfgDBCaptureUnits &later)
{
    const auto moved = [](int place, int laterPlace) { return laterPlace >= 0 && laterPlace != place; };
    for (int u = 0; u < units.NrOfCaptureUnits(); ++u) {
        const CfgDBCaptureUnit &unit = *units.CaptureUnitByIndex(u);
        const CfgDBCaptureUnit *const laterUnit = later.CaptureUnitByIndex(u);
        if (!laterUnit || moved(u, later.CaptureUnitIndexByName(unit.Name())))
            return false;
        for (int g = 0; g < unit.NrOfDataGroups(); ++g) {
            if (!laterUnit->DataGroupByIndex(g) ||
                moved(g, laterUnit->DataGroupByName(unit.DataGroupByIndex(g)->Name())))
                return false;
        }
    }
    return true;
}
} // namespace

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

void ProjectSections::TakeLaterUse(const ProjectSections &later, bool netsKnown)
{
    CfgDBCaptureUnits &units = *coreInsertion.CaptureUnits();
    const CfgDBCaptureUnits &laterUnits = *later.coreInsertion.CaptureUnits();
    if (SamePins(units, laterUnits, netsKnown)) {
        probes = later.probes;
        units = laterUnits;
        designDebugging = later.designDebugging;
        DropUnusedProbes();
    } else if (SamePlaces(units, laterUnits)) {
        designDebugging.UpdateCfg(units); // an older file may lack some
        CfgDBDesignDebugging use = later.designDebugging;
        use.UpdateProbes(units);
        use.Relink(probes);
        use.UpdateCfg(units);
        QList<int> laterProbes;
        laterUnits.AllRuvirIds(laterProbes);
        use.KeepConditions(designDebugging, laterProbes);
        designDebugging = use;
    }
}

void ProjectSections::CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const
{
    probes.CfgToDoc(xml);
    coreInsertion.CfgToDoc(xml);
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
