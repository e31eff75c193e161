#include "config/debugging/cfg_db_trigger_settings.h"

#include "config/captureunits/cfg_db_capture_unit.h"
#include "config/storage/xml_attributes.h"

void CfgDBOtherCaptureUnits::VisitAttributes(auto attribute, auto &others)
{
    attribute("Enable", others.enable);
    attribute("ShowLongNames", others.showLongNames);
    attribute("CaptureUnitEnable", others.captureUnitEnable);
    attribute("CaptureUnitInvert", others.captureUnitInvert);
}

CfgDBEquationSignal *CfgDBAndOrEquation::AddSignal(std::unique_ptr<CfgDBEquationSignal> condition)
{
    return conditions.Add(std::move(condition));
}

int CfgDBAndOrEquation::PlaceOf(const CfgDBRuvir &probe) const
{
    return conditions.IndexOf([&](auto &condition) { return *condition.Ruvir() == probe; });
}

int CfgDBAndOrEquation::NrOfEnabledSignals() const
{
    return int(std::ranges::count_if(conditions, [](auto &condition) { return condition->Enable(); }));
}

bool CfgDBAndOrEquation::ComparesSizes() const
{
    return std::ranges::any_of(conditions, [](auto &condition) { return condition->ComparesSizes(); });
}

void CfgDBAndOrEquation::UpdateCfg(const CfgDBDataGroup &group)
{
    conditions.RemoveIf([&](auto &condition) { return !group.ContainsRuvir(*condition.Ruvir()); });
}

void CfgDBAndOrEquation::UpdateProbes(const QHash<int, RuvirPtr> &successors)
{
    conditions.RemoveIf([&](auto &condition) { return !successors.contains(condition.Ruvir()->Id()); });
    for (auto &condition : conditions)
        condition->FollowProbe(successors[condition->Ruvir()->Id()]);
}

void CfgDBAndOrEquation::Relink(const CfgDBProbesDictionary &dictionary)
{
    conditions.RemoveIf([&](auto &condition) { return !condition.Relink(dictionary); });
}

void CfgDBAndOrEquation::TakeOver(const CfgDBAndOrEquation &former, const QHash<int, RuvirPtr> &successors)
{
    const QList<RuvirPtr> common = successors.values();
    conditions.RemoveIf([&](auto &condition) { return common.contains(condition.Ruvir()); });
    for (const auto &condition : former.conditions) {
        if (const RuvirPtr successor = successors.value(condition->Ruvir()->Id()))
            conditions.Add(std::make_unique<CfgDBEquationSignal>(*condition))->FollowProbe(successor);
    }
    otherCaptureUnits = former.otherCaptureUnits;
}

void CfgDBAndOrEquation::CfgToDoc(QXmlStreamWriter &xml, const QString &name) const
{
    WriteElement(xml, name, [&](auto) {
        WriteElement(xml, "Signals", [&](auto) {
            for (const auto &condition : conditions)
                condition->CfgToDoc(xml);
        });
        WriteAttributes(xml, "OtherCaptureUnits", otherCaptureUnits);
    });
}

void CfgDBAndOrEquation::DocToCfg(const XmlElement &element, const CfgDBProbesDictionary &dictionary)
{
    for (const XmlElement &child : element.Children()) {
        if (child.Name() == "OtherCaptureUnits") {
            ReadAttributes(child, otherCaptureUnits);
        } else if (child.Name() == "Signals") {
            for (const XmlElement &item : child.Children()) {
                auto condition = std::make_unique<CfgDBEquationSignal>();
                if (item.Name() == "Signal")
                    condition->DocToCfg(item, dictionary);
                if (condition->Ruvir())
                    AddSignal(std::move(condition));
            }
        }
    }
}

void CfgDBOutputEquation::VisitAttributes(auto attribute, auto &output)
{
    attribute("EnableAndInput", output.enableAndInput);
    attribute("InvertAndInput", output.invertAndInput);
    attribute("EnableOrInput", output.enableOrInput);
    attribute("InvertOrInput", output.invertOrInput);
    attribute("CombineWithAnd", output.combineWithAnd);
    attribute("InvertCombined", output.invertCombined);
    attribute("MaskWithQualification", output.maskWithQualification);
}

CfgDBOutputEquation CfgDBTriggerEquation::OutputInUse() const
{
    const bool useAnd = outputEquation.EnableAndInput() && andEquation.NrOfInputs() > 0;
    const bool useOr = outputEquation.EnableOrInput() && orEquation.NrOfInputs() > 0;
    CfgDBOutputEquation output = outputEquation;
    if (useAnd || useOr) {
        output.SetEnableAndInput(useAnd);
        output.SetEnableOrInput(useOr);
    }
    return output;
}

void CfgDBTriggerEquation::UpdateCfg(const CfgDBDataGroup &group)
{
    andEquation.UpdateCfg(group);
    orEquation.UpdateCfg(group);
}

void CfgDBTriggerEquation::UpdateProbes(const QHash<int, RuvirPtr> &successors)
{
    andEquation.UpdateProbes(successors);
    orEquation.UpdateProbes(successors);
}

void CfgDBTriggerEquation::Relink(const CfgDBProbesDictionary &dictionary)
{
    andEquation.Relink(dictionary);
    orEquation.Relink(dictionary);
}

void CfgDBTriggerEquation::TakeOver(const CfgDBTriggerEquation &former,
                                    const QHash<int, RuvirPtr> &successors)
{
    andEquation.TakeOver(former.andEquation, successors);
    orEquation.TakeOver(former.orEquation, successors);
    outputEquation = former.outputEquation;
}

void CfgDBTriggerEquation::SwitchOffEmptied(const CfgDBTriggerEquation &before)
{
    if (before.andEquation.NrOfInputs() > 0 && andEquation.NrOfInputs() == 0)
        outputEquation.SetEnableAndInput(false);
    if (before.orEquation.NrOfInputs() > 0 && orEquation.NrOfInputs() == 0)
        outputEquation.SetEnableOrInput(false);
}

void CfgDBTriggerEquation::CfgToDoc(QXmlStreamWriter &xml, const QString &name) const
{
    WriteElement(xml, name, [&](auto) {
        andEquation.CfgToDoc(xml, "AndEquation");
        orEquation.CfgToDoc(xml, "OrEquation");
        WriteAttributes(xml, "OutputEquation", outputEquation);
    });
}

void CfgDBTriggerEquation::DocToCfg(const XmlElement &element, const CfgDBProbesDictionary &dictionary)
{
    for (const XmlElement &child : element.Children()) {
        if (child.Name() == "AndEquation")
            andEquation.DocToCfg(child, dictionary);
        else if (child.Name() == "OrEquation")
            orEquation.DocToCfg(child, dictionary);
        else if (child.Name() == "OutputEquation")
            ReadAttributes(child, outputEquation);
    }
}

CfgDBTriggerSettings CfgDBTriggerSettings::PossibleWith(const CfgDBCaptureUnit &unit) const
{
    CfgDBTriggerSettings possible = *this;
    if (!unit.CanQualify()) {
        possible.qualificationEquation = {};
        possible.triggerEquation.OutputEquation()->SetMaskWithQualification(false);
    }
    return possible;
}

void CfgDBTriggerSettings::UpdateCfg(const CfgDBDataGroup &group)
{
    const CfgDBTriggerSettings before = *this;
    triggerEquation.UpdateCfg(group);
    qualificationEquation.UpdateCfg(group);
    SwitchOffEmptied(before);
}

void CfgDBTriggerSettings::UpdateProbes(const QHash<int, RuvirPtr> &successors)
{
    const CfgDBTriggerSettings before = *this;
    triggerEquation.UpdateProbes(successors);
    qualificationEquation.UpdateProbes(successors);
    SwitchOffEmptied(before);
}

void CfgDBTriggerSettings::Relink(const CfgDBProbesDictionary &dictionary)
{
    triggerEquation.Relink(dictionary);
    qualificationEquation.Relink(dictionary);
}

void CfgDBTriggerSettings::TakeOver(const CfgDBTriggerSettings &former,
                                    const QHash<int, RuvirPtr> &successors)
{
    triggerEquation.TakeOver(former.triggerEquation, successors);
    qualificationEquation.TakeOver(former.qualificationEquation, successors);
}

void CfgDBTriggerSettings::SwitchOffEmptied(const CfgDBTriggerSettings &before)
{
    triggerEquation.SwitchOffEmptied(before.triggerEquation);
    qualificationEquation.SwitchOffEmptied(before.qualificationEquation);
}

void CfgDBTriggerSettings::CfgToDoc(QXmlStreamWriter &xml) const
{
    WriteElement(xml, "TriggerSettings", [&](auto) {
        triggerEquation.CfgToDoc(xml, "TriggerEquation");
        qualificationEquation.CfgToDoc(xml, "QualificationEquation");
    });
}

void CfgDBTriggerSettings::DocToCfg(const XmlElement &element, const CfgDBProbesDictionary &dictionary)
{
    Reset();
    for (const XmlElement &child : element.Children()) {
        if (child.Name() == "TriggerEquation")
            triggerEquation.DocToCfg(child, dictionary);
        else if (child.Name() == "QualificationEquation")
            qualificationEquation.DocToCfg(child, dictionary);
    }
}
