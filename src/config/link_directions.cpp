#include "link_directions.h"

#include "cfg_db_fpga_type.h"
#include "frequency_units.h"
#include "xml_attributes.h"

namespace
{
/// The swing table follows from the family and the transceiver type, so both must be known by now.
void SelectSwings(AdvancedTransceiverSettings &swings, const CfgDBFpgaType &fpga, const QString &mgtType)
{
    swings.SelectUltraScaleAndMgt(fpga.IsUltraScale(), fpga.IsUltraScalePlus(), fpga.IsVersal(), mgtType);
}

void WriteEnable(QDomElement &element, const AdvancedTransceiverSettings &swings)
{
    if (swings.Enabled())
        element.setAttribute("AdvancedTransceivers", 1);
}

void ReadEnable(const QDomElement &element, AdvancedTransceiverSettings &swings)
{
    if (element.hasAttribute("AdvancedTransceivers"))
        swings.SetEnable(element.attribute("AdvancedTransceivers").toInt() != 0);
}
} // namespace

int CfgDBTransceiverLink::MgtInternalDataWidth(quint64 lineRate) const
{
    if (mgtType == "GTP")
        return 16;
    if (mgtType == "GTX" || mgtType == "GTH")
        return 32;
    return lineRate > GHzStr2HzUInt("6.6") ? 64 : 32;
}

int CfgDBTransceiverLink::MgtUserDataWidth(quint64 lineRate) const
{
    return lineRate > GHzStr2HzUInt("16.375") ? 128 : lineRate > GHzStr2HzUInt("6.6") ? 64 : 32;
}

void CfgDBTransceiverLink::WriteLanes(QDomElement element, const AdvancedTransceiverSettings &swings) const
{
    for (int lane = 0; lane < laneCount; ++lane) {
        element.setAttribute(QString("EnableMGT%1").arg(lane), int(lanes[lane]));
        if (swings.Enabled() && swings.GetTxDiffCtrl(lane) != swings.TxDiffCtrlDefault())
            element.setAttribute(QString("TxDiffCtrlMGT%1").arg(lane), swings.GetTxDiffCtrl(lane));
    }
}

void CfgDBTransceiverLink::ReadLanes(const QDomElement &element, AdvancedTransceiverSettings &swings)
{
    for (int lane = 0; lane < laneCount; ++lane) {
        lanes[lane] = element.attribute(QString("EnableMGT%1").arg(lane)).toInt() != 0;
        if (swings.Enabled()) // a missing or foreign swing isn't in the table and leaves the default
            swings.SetTxDiffCtrl(lane, element.attribute(QString("TxDiffCtrlMGT%1").arg(lane)).toInt());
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

void CfgDBLinkSettingsUpstream::Write(QDomElement element) const
{
    WriteAttributes(element, *this);
    WriteEnable(element, advanced);
    WriteLanes(element, advanced);
    if (advanced.Enabled())
        element.setAttribute("InsertVio", int(advanced.getInsertVio()));
}

void CfgDBLinkSettingsUpstream::Read(const QDomElement &element, const CfgDBFpgaType &fpga)
{
    ReadAttributes(element, *this);
    SelectSwings(advanced, fpga, mgtType);
    ReadEnable(element, advanced);
    ReadLanes(element, advanced);
    if (advanced.Enabled())
        advanced.setInsertVio(element.attribute("InsertVio").toInt() != 0);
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

void CfgDBLinkSettingsDownstream::Write(QDomElement element) const
{
    element.setAttribute("LinkType", linkType);
    WriteEnable(element, advanced);
    const QDomElement transceiver = AddElement(element, "TransceiverLink");
    VisitTransceiver(AttributeWriter(transceiver), *this);
    WriteLanes(transceiver, advanced);
    VisitI2C(AttributeWriter(AddElement(element, "I2CLink")), *this);
}

void CfgDBLinkSettingsDownstream::Read(const QDomElement &element, const CfgDBFpgaType &fpga)
{
    linkType = element.attribute("LinkType").toUInt();
    ForEachElement(element, [&](const QDomElement &child) {
        if (child.tagName() == "TransceiverLink") {
            VisitTransceiver(AttributeReader(child), *this);
            // The link page works the divisions out anew; the stored ones are those of older debug cores.
            preferredLinkRateDivision = linkRateDivision = 1;
            SelectSwings(advanced, fpga, mgtType);
            ReadEnable(element, advanced);
            ReadLanes(child, advanced);
        } else if (child.tagName() == "I2CLink") {
            VisitI2C(AttributeReader(child), *this);
        }
    });
}
