#include "config/link/cfg_db_link_settings.h"

#include "config/storage/xml_attributes.h"
#include "fpga/catalogue/fpga_db.h"
#include "fpga/catalogue/mgt_kinds.h"

void CfgDBLinkSettings::Reset()
{
    fpgaType = {};
    upstream.Reset();
    downstream = {};
    refClock = {};
    connector = {};
}

bool CfgDBLinkSettings::UsesDfe() const
{
    enum { Automatic, Lpm, Dfe };
    const quint32 choice = downstream.Equalization();
    return choice == Dfe || (choice == Automatic && refClock.LineRate() > narrowPathLimit);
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

void CfgDBLinkSettings::CfgToDoc(QXmlStreamWriter &xml) const
{
    WriteElement(xml, "LinkSettings", [&](auto) {
        WriteElement(xml, "Fpga", [&](auto attribute) {
            attribute("Family", fpgaType.Family());
            attribute("Part", fpgaType.GivenPart());
            attribute("TileType", fpgaType.TileType(), LeaveOutWhenZero);
        });
        upstream.CfgToDoc(xml);
        downstream.CfgToDoc(xml);
        WriteAttributes(xml, "RefClock", refClock);
        WriteAttributes(xml, "Connector", connector);
    });
}

int CfgDBLinkSettings::DocToCfg(const XmlElement &element)
{
    int result = 0;
    for (const XmlElement &child : element.Children()) {
        const QString name = child.Name();
        if (name == "Fpga") {
            result = ReadFpga(child);
        } else if (name == "Upstream") {
            upstream.DocToCfg(child, fpgaType);
            if (child.HasAttribute("MGTType")) // stands for both directions
                downstream.SetMgtType(upstream.MgtType());
        } else if (name == "Downstream") {
            downstream.DocToCfg(child, fpgaType);
        } else if (name == "RefClock") {
            ReadAttributes(child, refClock);
            refClock.SetRefClockShared(child.Attribute("RefClockShared").toInt() == 1);
        } else if (name == "Connector") {
            ReadAttributes(child, connector);
        }
    }
    return result;
}

int CfgDBLinkSettings::ReadFpga(const XmlElement &element)
{
    fpgaType.SetFamily(element.Attribute("Family").replace("XA", "Automotive"));

    if (element.HasAttribute("Package") && element.HasAttribute("SpeedGrade")) {
        // Older files have the device and the package in one attribute, and no name of the part.
        const QStringList names = element.Attribute("Package").split('-');
        const FpgaFamily *const family = FpgaDb::GetInstance()->FindFamily(fpgaType.Family());
        if (names.size() == 2) {
            const QString speedGrade = '-' + element.Attribute("SpeedGrade");
            const QString part = family ? family->Part(names[0], names[1], speedGrade) : QString();
            fpgaType.SetPart(part.isEmpty() ? names[0] + names[1] + speedGrade : part);
        }
        return 0;
    }
    const QString part = element.Attribute("Part");
    if (part.isEmpty())
        return -1;
    fpgaType.SetPart(part);
    return 0;
}
