#include "config/link/link_directions.h"

#include "config/link/cfg_db_fpga_type.h"
#include "config/storage/xml_attributes.h"
#include "fpga/catalogue/frequency_units.h"
#include "fpga/catalogue/mgt_kinds.h"

namespace
{
/// The swing table follows from the family and the transceiver type, so both must be known by now.
void SelectSwings(AdvancedTransceiverSettings &swings, const CfgDBFpgaType &fpga, const QString &mgtType)
{
    swings.SelectUltraScaleAndMgt(fpga.IsUltraScale(), fpga.IsUltraScalePlus(), fpga.IsVersal(), mgtType);
}

void ReadEnable(const XmlElement &element, AdvancedTransceiverSettings &swings)
{
    if (element.HasAttribute("AdvancedTransceivers"))
        swings.SetEnable(element.Attribute("AdvancedTransceivers").toInt() != 0);
}
} // namespace

int CfgDBTransceiverLink::MgtInternalDataWidth(quint64 lineRate) const
{
    const int fixedWidth = FindMgtKind(mgtType).internalDataWidth;
    return fixedWidth ? fixedWidth : lineRate > narrowPathLimit ? 64 : 32;
}

int CfgDBTransceiverLink::MgtUserDataWidth(quint64 lineRate) const
{
    return lineRate > GHzStr2HzUInt("16.375") ? 128 : lineRate > narrowPathLimit ? 64 : 32;
}

void CfgDBTransceiverLink::WriteLanes(AttributeWriter attribute,
                                      const AdvancedTransceiverSettings &swings) const
{
    for (int lane = 0; lane < laneCount; ++lane) {
        attribute(QString("EnableMGT%1").arg(lane), lanes[lane]);
        if (swings.Enabled() && swings.GetTxDiffCtrl(lane) != swings.TxDiffCtrlDefault())
            attribute(QString("TxDiffCtrlMGT%1").arg(lane), swings.GetTxDiffCtrl(lane));
    }
}

void CfgDBTransceiverLink::ReadLanes(const XmlElement &element, AdvancedTransceiverSettings &swings)
{
    for (int lane = 0; lane < laneCount; ++lane) {
        lanes[lane] = element.Attribute(QString("EnableMGT%1").arg(lane)).toInt() != 0;
        if (swings.Enabled()) // a missing or foreign swing isn't in the table and leaves the default
            swings.SetTxDiffCtrl(lane, element.Attribute(QString("TxDiffCtrlMGT%1").arg(lane)).toInt());
    }
}

void CfgDBLinkSettingsUpstream::Reset()
{
    *this = {};
    *derived = {};
}

bool CfgDBLinkSettingsUpstream::InsertionCompatible(const CfgDBLinkSettingsUpstream &other) const
{
    return mgtType == other.mgtType && bank == other.bank && MemoryUnitWidth() == other.MemoryUnitWidth() &&
           advanced == other.advanced;
}

void CfgDBLinkSettingsUpstream::VisitAttributes(auto attribute, auto &link)
{
    attribute("ScrambleSync", link.scrambleSync, KeepWhenMissing);
    attribute("Bank", link.bank);
    attribute("MGTType", link.mgtType, KeepWhenMissing);
}

void CfgDBLinkSettingsUpstream::CfgToDoc(QXmlStreamWriter &xml) const
{
    WriteElement(xml, "Upstream", [&](auto attribute) {
        VisitAttributes(attribute, *this);
        attribute("AdvancedTransceivers", advanced.Enabled(), LeaveOutWhenZero);
        WriteLanes(attribute, advanced);
        if (advanced.Enabled())
            attribute("InsertVio", advanced.getInsertVio());
    });
}

void CfgDBLinkSettingsUpstream::DocToCfg(const XmlElement &element, const CfgDBFpgaType &fpga)
{
    ReadAttributes(element, *this);
    SelectSwings(advanced, fpga, mgtType);
    ReadEnable(element, advanced);
    ReadLanes(element, advanced);
    if (advanced.Enabled())
        advanced.setInsertVio(element.Attribute("InsertVio").toInt() != 0);
}

QString CfgDBLinkSettingsDownstream::IOStandardTypeToName(quint32 standard)
{
    static constexpr const char *names[] = {"LVCMOS12", "LVCMOS15", "LVCMOS18", "LVCMOS25", "LVCMOS33"};
    return standard < std::size(names) ? names[standard] : QString();
}

bool CfgDBLinkSettingsDownstream::InsertionCompatible(const CfgDBLinkSettingsDownstream &other) const
{
    return linkType == other.linkType && CfgDBTransceiverLink::operator==(other) &&
           symLink == other.symLink && linkRateDivision == other.linkRateDivision &&
           equalization == other.equalization;
}

void CfgDBLinkSettingsDownstream::VisitTransceiver(auto attribute, auto &link)
{
    attribute("Bank", link.bank);
    attribute("Equalization", link.equalization, KeepWhenMissing);
    attribute("SymLink", link.symLink);
    attribute("PreferredLinkRateDivision", link.preferredLinkRateDivision, KeepWhenMissing);
    attribute("LinkRateDivision", link.linkRateDivision, KeepWhenMissing);
}

void CfgDBLinkSettingsDownstream::VisitI2C(auto attribute, auto &link)
{
    attribute("SclPin", link.sclPin);
    attribute("SclType", link.sclType);
    attribute("SdaPin", link.sdaPin);
    attribute("SdaType", link.sdaType);
}

void CfgDBLinkSettingsDownstream::CfgToDoc(QXmlStreamWriter &xml) const
{
    WriteElement(xml, "Downstream", [&](auto attribute) {
        attribute("LinkType", linkType);
        attribute("AdvancedTransceivers", advanced.Enabled(), LeaveOutWhenZero);
        WriteElement(xml, "TransceiverLink", [&](auto attribute) {
            VisitTransceiver(attribute, *this);
            WriteLanes(attribute, advanced);
        });
        WriteElement(xml, "I2CLink", [&](auto attribute) { VisitI2C(attribute, *this); });
    });
}

void CfgDBLinkSettingsDownstream::DocToCfg(const XmlElement &element, const CfgDBFpgaType &fpga)
{
    linkType = element.Attribute("LinkType").toUInt();
    for (const XmlElement &child : element.Children()) {
        if (child.Name() == "TransceiverLink") {
            VisitTransceiver(AttributeReader(child), *this);
            // The link page works the divisions out anew; the stored ones are those of older debug cores.
            preferredLinkRateDivision = linkRateDivision = 1;
            SelectSwings(advanced, fpga, mgtType);
            ReadEnable(element, advanced);
            ReadLanes(child, advanced);
        } else if (child.Name() == "I2CLink") {
            VisitI2C(AttributeReader(child), *this);
        }
    }
}
