#include "config/insertion/cfg_db_core_insertion.h"

#include "config/storage/project_paths.h"
#include "config/storage/xml_attributes.h"

void CfgDBEcoFlow::CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const
{
    WriteElement(xml, "EcoFlow", [&](auto) {
        WriteElement(xml, "Bitstream", [&](auto attribute) {
            attribute("Enable", generateBitstream);
            attribute("FileName", MakeRelative(bitstreamFileName, projectFolder));
        });
        WriteElement(xml, "DesignCheckpoint",
                     [&](auto attribute) { attribute("Enable", enableDesignCheckpoint); });
    });
}

void CfgDBEcoFlow::DocToCfg(const XmlElement &element)
{
    for (const XmlElement &child : element.Children()) {
        if (child.Name() == "Bitstream") {
            generateBitstream = true; // whatever the file says
            bitstreamFileName = child.Attribute("FileName");
        } else if (child.Name() == "DesignCheckpoint") {
            enableDesignCheckpoint = child.Attribute("Enable").toInt() != 0;
        }
    }
}

void CfgDBCoreInsertion::Reset()
{
    enable = true;
    linkSettings.Reset();
    captureUnits.Reset();
    runInsertion.Reset();
    ipType = StandardIp;
    ecoId = 0;
}

bool CfgDBCoreInsertion::InsertionCompatible(const CfgDBCoreInsertion &other) const
{
    return ipType == other.ipType && linkSettings.InsertionCompatible(other.linkSettings) &&
           captureUnits.InsertionCompatible(other.captureUnits);
}

void CfgDBCoreInsertion::CfgToDoc(QXmlStreamWriter &xml, const QString &projectFolder) const
{
    WriteElement(xml, "CoreInsertion", [&](auto attribute) {
        attribute("IpType", ipType);
        attribute("Uuid", uuid.toString());
        attribute("EcoId", ecoId, LeaveOutWhenZero);
        if (!enable)
            attribute("Enable", QString("false"));
        linkSettings.CfgToDoc(xml);
        captureUnits.CfgToDoc(xml);
        runInsertion.CfgToDoc(xml, projectFolder);
        ecoFlow->CfgToDoc(xml, projectFolder);
    });
}

int CfgDBCoreInsertion::DocToCfg(const XmlElement &element, const CfgDBProbesDictionary &dictionary)
{
    ipType = IpTypes(element.Attribute("IpType").toUInt());
    int result = 0;
    for (const XmlElement &child : element.Children()) {
        const QString name = child.Name();
        if (name == "LinkSettings")
            result = linkSettings.DocToCfg(child);
        else if (name == "CaptureUnits")
            captureUnits.DocToCfg(child, dictionary);
        else if (name == "RunInsertion")
            runInsertion.DocToCfg(child);
        else if (name == "EcoFlow")
            ecoFlow->DocToCfg(child);
    }
    if (ipType == ExtendedWidthIp) {
        for (int i = 0; i < captureUnits.NrOfCaptureUnits(); ++i)
            captureUnits.CaptureUnitByIndex(i)->SetDataOnlyProbesEnable(true);
    }
    if (element.HasAttribute("Uuid"))
        uuid = QUuid(element.Attribute("Uuid"));
    ecoId = quint16(element.Attribute("EcoId").toUInt());
    if (element.Attribute("Enable") == "false")
        enable = false;
    return result;
}
