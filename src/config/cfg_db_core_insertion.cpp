#include "cfg_db_core_insertion.h"

#include "xml_attributes.h"

void CfgDBEcoFlow::CfgToDoc(QDomElement parent) const
{
    const QDomElement element = AddElement(parent, "EcoFlow");
    QDomElement bitstream = AddElement(element, "Bitstream");
    bitstream.setAttribute("Enable", int(generateBitstream));
    bitstream.setAttribute("FileName", bitstreamFileName);
    AddElement(element, "DesignCheckpoint").setAttribute("Enable", int(enableDesignCheckpoint));
}

void CfgDBEcoFlow::DocToCfg(const QDomElement &element)
{
    ForEachElement(element, [&](const QDomElement &child) {
        if (child.tagName() == "Bitstream") {
            generateBitstream = true; // whatever the file says
            bitstreamFileName = child.attribute("FileName");
        } else if (child.tagName() == "DesignCheckpoint") {
            enableDesignCheckpoint = child.attribute("Enable").toInt() != 0;
        }
    });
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

void CfgDBCoreInsertion::CfgToDoc(QDomElement parent) const
{
    QDomElement element = AddElement(parent, "CoreInsertion");
    linkSettings.CfgToDoc(element);
    captureUnits.CfgToDoc(element);
    runInsertion.CfgToDoc(element);
    ecoFlow->CfgToDoc(element);
    element.setAttribute("IpType", ipType);
    element.setAttribute("Uuid", uuid.toString());
    if (ecoId != 0)
        element.setAttribute("EcoId", ecoId);
    if (!enable)
        element.setAttribute("Enable", "false");
}

int CfgDBCoreInsertion::DocToCfg(const QDomElement &element, const CfgDBProbesDictionary &dictionary)
{
    ipType = IpTypes(element.attribute("IpType").toUInt());
    int result = 0;
    ForEachElement(element, [&](const QDomElement &child) {
        const QString name = child.tagName();
        if (name == "LinkSettings")
            result = linkSettings.DocToCfg(child);
        else if (name == "CaptureUnits")
            captureUnits.DocToCfg(child, dictionary);
        else if (name == "RunInsertion")
            runInsertion.DocToCfg(child);
        else if (name == "EcoFlow")
            ecoFlow->DocToCfg(child);
    });
    if (ipType == ExtendedWidthIp) {
        for (int i = 0; i < captureUnits.NrOfCaptureUnits(); ++i)
            captureUnits.CaptureUnitByIndex(i)->SetDataOnlyProbesEnable(true);
    }
    if (element.hasAttribute("Uuid"))
        uuid = QUuid(element.attribute("Uuid"));
    ecoId = quint16(element.attribute("EcoId").toUInt());
    if (element.attribute("Enable") == "false")
        enable = false;
    return result;
}
