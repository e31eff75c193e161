#include "config/captureunits/cfg_db_capture_units.h"

#include "config/storage/xml_attributes.h"

CfgDBCaptureUnits &CfgDBCaptureUnits::operator=(const CfgDBCaptureUnits &other)
{
    crossTriggering = other.crossTriggering;
    units = other.units;
    for (auto &unit : units)
        *unit->list = this;
    return *this;
}

void CfgDBCaptureUnits::Reset()
{
    units.Clear();
    crossTriggering = {};
}

int CfgDBCaptureUnits::CaptureUnitIndex(const CfgDBCaptureUnit *unit) const
{
    return units.IndexOf([&](const CfgDBCaptureUnit &item) { return &item == unit; });
}

CfgDBCaptureUnit *CfgDBCaptureUnits::AddCaptureUnit(bool withDataGroup)
{
    CfgDBCaptureUnit *const unit = units.AddNumbered();
    *unit->list = this;
    if (withDataGroup)
        unit->AddDataGroup();
    return unit;
}

bool CfgDBCaptureUnits::AddFirstUnit()
{
    if (NrOfCaptureUnits() > 0)
        return false;
    CfgDBCaptureUnit *const unit = AddCaptureUnit(true);
    unit->CheckMinNrOfPipes();
    unit->UpdateNrOfProbes();
    return true;
}

void CfgDBCaptureUnits::RemoveCaptureUnit(const CfgDBCaptureUnit *unit)
{
    units.RemoveIf([&](const CfgDBCaptureUnit &item) { return &item == unit; });
}

void CfgDBCaptureUnits::AllRuvirIds(QList<int> &ids) const
{
    ids.clear();
    for (const auto &unit : units)
        unit->AllRuvirIds(ids);
}

void CfgDBCaptureUnits::KeepNets()
{
    for (auto &unit : units) {
        for (int group = 0; group < unit->NrOfDataGroups(); ++group)
            unit->DataGroupByIndex(group)->KeepNets();
    }
}

void CfgDBCaptureUnits::UpdateProbes(const CfgDBCaptureUnits &other, const CfgDBProbesDictionary &dictionary)
{
    for (int i = 0; i < std::min(NrOfCaptureUnits(), other.NrOfCaptureUnits()); ++i)
        CaptureUnitByIndex(i)->UpdateProbes(*other.CaptureUnitByIndex(i), dictionary);
}

void CfgDBCaptureUnits::Relink(const CfgDBProbesDictionary &dictionary)
{
    for (auto &unit : units)
        unit->Relink(dictionary);
}

bool CfgDBCaptureUnits::InsertionCompatible(const CfgDBCaptureUnits &other) const
{
    return crossTriggering.enable == other.crossTriggering.enable && // adds ports to the core
           std::ranges::equal(units, other.units,
                              [](auto &mine, auto &theirs) { return mine->InsertionCompatible(*theirs); });
}

void CfgDBCaptureUnits::CfgToDoc(QXmlStreamWriter &xml) const
{
    WriteElement(xml, "CaptureUnits", [&](auto) {
        WriteElement(xml, "CrossTriggering", [&](auto attribute) {
            attribute("Enabled", crossTriggering.enable);
            attribute("Clock", crossTriggering.frequency);
        });
        for (const auto &unit : units)
            unit->CfgToDoc(xml);
    });
}

void CfgDBCaptureUnits::DocToCfg(const XmlElement &element, const CfgDBProbesDictionary &dictionary)
{
    units.Clear();
    for (const XmlElement &child : element.Children()) {
        if (child.Name() == "CrossTriggering") {
            crossTriggering.enable = child.Attribute("Enabled").toInt() != 0;
            crossTriggering.frequency = child.Attribute("Clock").toULongLong();
            if (crossTriggering.frequency < 1000) // older files have megahertz
                crossTriggering.frequency *= 1'000'000;
        } else if (child.Name() == "CaptureUnit") {
            AddCaptureUnit(false)->DocToCfg(child, dictionary);
        }
    }
}
