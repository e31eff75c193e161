#include "cfg_db_link_settings.h"

#include "fpga_db.h"
#include "xml_attributes.h"

void CfgDBLinkSettings::Reset()
{
    fpgaType = {};
    upstream.Reset();
    downstream = {};
    refClock = {};
    connector = {};
}

bool CfgDBLinkSettings::InsertionCompatible(const CfgDBLinkSettings &other) const
{
    return fpgaType == other.fpgaType && upstream.InsertionCompatible(other.upstream) &&
           downstream.InsertionCompatible(other.downstream) && refClock == other.refClock &&
           connector == other.connector;
}

void CfgDBLinkSettingsRefClock::VisitAttributes(auto attribute, auto &clock)
{
    attribute("Bank", clock.bank);
    attribute("RefClock", clock.refClock);
    attribute("XilPllType", clock.xilPllType, KeepWhenMissing);
    attribute("Frequency", clock.frequency);
    attribute("LineRate", clock.lineRate);
    attribute("RefClockShared", clock.shared);
}

void CfgDBConnector::VisitAttributes(auto attribute, auto &connector)
{
    attribute("Type", connector.type);
    attribute("OutputPower", connector.outputPower);
}

void CfgDBLinkSettings::CfgToDoc(QDomElement parent) const
{
    const QDomElement element = AddElement(parent, "LinkSettings");
    WriteFpga(AddElement(element, "Fpga"));
    upstream.Write(AddElement(element, "Upstream"));
    downstream.Write(AddElement(element, "Downstream"));
    WriteAttributes(AddElement(element, "RefClock"), refClock);
    WriteAttributes(AddElement(element, "Connector"), connector);
}

int CfgDBLinkSettings::DocToCfg(const QDomElement &element)
{
    int result = 0;
    ForEachElement(element, [&](const QDomElement &child) {
        const QString name = child.tagName();
        if (name == "Fpga") {
            result = ReadFpga(child);
        } else if (name == "Upstream") {
            upstream.Read(child, fpgaType);
            if (child.hasAttribute("MGTType")) // stands for both directions
                downstream.SetMgtType(upstream.MgtType());
        } else if (name == "Downstream") {
            downstream.Read(child, fpgaType);
        } else if (name == "RefClock") {
            ReadAttributes(child, refClock);
            refClock.SetRefClockShared(child.attribute("RefClockShared").toInt() == 1);
        } else if (name == "Connector") {
            ReadAttributes(child, connector);
        }
    });
    return result;
}

void CfgDBLinkSettings::WriteFpga(QDomElement element) const
{
    element.setAttribute("Family", fpgaType.Family());
    element.setAttribute("Part", fpgaType.GivenPart());
    if (!fpgaType.TileType().isEmpty())
        element.setAttribute("TileType", fpgaType.TileType());
}

int CfgDBLinkSettings::ReadFpga(const QDomElement &element)
{
    fpgaType.SetFamily(element.attribute("Family").replace("XA", "Automotive"));

    if (element.hasAttribute("Package") && element.hasAttribute("SpeedGrade")) {
        // Older files have the device and the package in one attribute, and no name of the part.
        const QStringList names = element.attribute("Package").split('-');
        const FpgaFamily *const family = FpgaDb::GetInstance()->FindFamily(fpgaType.Family());
        if (names.size() == 2) {
            const QString speedGrade = '-' + element.attribute("SpeedGrade");
            const QString part = family ? family->Part(names[0], names[1], speedGrade) : QString();
            fpgaType.SetPart(part.isEmpty() ? names[0] + names[1] + speedGrade : part);
        }
        return 0;
    }
    const QString part = element.attribute("Part");
    if (part.isEmpty())
        return -1;
    fpgaType.SetPart(part);
    return 0;
}
