#pragma once

#include "config/debugging/cfg_db_equation_signal.h"
#include "config/storage/owned_list.h"

class CfgDBCaptureUnit;
class CfgDBDataGroup;

/// How an equation uses the events of the other capture units. The masks have one bit for each unit's index.
class CfgDBOtherCaptureUnits
{
public:
    void SetEnable(bool value) { enable = value; }
    bool Enable() const { return enable; }
    /// Whether the editors show the units' names.
    void SetShowLongNames(bool value) { showLongNames = value; }
    bool ShowLongNames() const { return showLongNames; }
    void SetCaptureUnitEnable(int mask) { captureUnitEnable = mask; }
    int CaptureUnitEnable() const { return captureUnitEnable; }
    void SetCaptureUnitInvert(int mask) { captureUnitInvert = mask; }
    int CaptureUnitInvert() const { return captureUnitInvert; }

    bool operator==(const CfgDBOtherCaptureUnits &other) const = default;

    static void VisitAttributes(auto attribute, auto &others);

private:
    bool enable = false;
    bool showLongNames = true;
    int captureUnitEnable = 0;
    int captureUnitInvert = 0;
};

/// Conditions that all must hold, or one of which must.
class CfgDBAndOrEquation
{
public:
    CfgDBEquationSignal *AddSignal(std::unique_ptr<CfgDBEquationSignal> condition);
    void RemoveSignal(uint index) { conditions.TakeAt(index); }
    void RemoveAllSignals() { conditions.Clear(); }
    QList<CfgDBEquationSignal *> EquationSignals() { return conditions.All(); }
    QList<const CfgDBEquationSignal *> EquationSignals() const { return conditions.All(); }
    /// The first condition on the probe, or null.
    CfgDBEquationSignal *Signal(const CfgDBRuvir &probe) { return conditions.At(PlaceOf(probe)); }
    const CfgDBEquationSignal *Signal(const CfgDBRuvir &probe) const { return conditions.At(PlaceOf(probe)); }
    int NrOfEnabledSignals() const;
    /// Also the other capture units, when it uses those.
    int NrOfInputs() const { return NrOfEnabledSignals() + otherCaptureUnits.Enable(); }
    /// Whether a condition does, be it enabled or not.
    bool ComparesSizes() const;

    CfgDBOtherCaptureUnits *OtherCaptureUnits() { return &otherCaptureUnits; }
    const CfgDBOtherCaptureUnits *OtherCaptureUnits() const { return &otherCaptureUnits; }

    /// Drops the conditions whose probe isn't in the data group any more.
    void UpdateCfg(const CfgDBDataGroup &group);
    /// Moves the conditions to these probes, by the ids of the former ones, and drops the others.
    void UpdateProbes(const QHash<int, RuvirPtr> &successors);
    /// Refers to the probes of this dictionary and drops the conditions whose probes it lacks.
    void Relink(const CfgDBProbesDictionary &dictionary);
    /// Takes the conditions of another core's equation, for the probes that both have: these, by the ids of
    /// the former ones. Conditions on probes that only this core has stay.
    void TakeOver(const CfgDBAndOrEquation &former, const QHash<int, RuvirPtr> &successors);

    bool operator==(const CfgDBAndOrEquation &other) const = default;

    void CfgToDoc(QXmlStreamWriter &xml, const QString &name) const;
    void DocToCfg(const XmlElement &element, const CfgDBProbesDictionary &dictionary);

private:
    int PlaceOf(const CfgDBRuvir &probe) const;

    OwnedList<CfgDBEquationSignal> conditions;
    CfgDBOtherCaptureUnits otherCaptureUnits;
};

/// What becomes of the results of an equation's two parts.
class CfgDBOutputEquation
{
public:
    void SetEnableAndInput(bool value) { enableAndInput = value; }
    bool EnableAndInput() const { return enableAndInput; }
    void SetInvertAndInput(bool value) { invertAndInput = value; }
    bool InvertAndInput() const { return invertAndInput; }
    void SetEnableOrInput(bool value) { enableOrInput = value; }
    bool EnableOrInput() const { return enableOrInput; }
    void SetInvertOrInput(bool value) { invertOrInput = value; }
    bool InvertOrInput() const { return invertOrInput; }
    /// Otherwise with OR.
    void SetCombineWithAnd(bool value) { combineWithAnd = value; }
    bool CombineWithAnd() const { return combineWithAnd; }
    void SetInvertCombined(bool value) { invertCombined = value; }
    bool InvertCombined() const { return invertCombined; }
    void SetMaskWithQualification(bool value) { maskWithQualification = value; }
    bool MaskWithQualification() const { return maskWithQualification; }

    bool operator==(const CfgDBOutputEquation &other) const = default;

    static void VisitAttributes(auto attribute, auto &output);

private:
    bool enableAndInput = true;
    bool invertAndInput = false;
    bool enableOrInput = false;
    bool invertOrInput = false;
    bool combineWithAnd = true;
    bool invertCombined = false;
    bool maskWithQualification = false;
};

class CfgDBTriggerEquation
{
public:
    CfgDBAndOrEquation *AndEquation() { return &andEquation; }
    const CfgDBAndOrEquation *AndEquation() const { return &andEquation; }
    CfgDBAndOrEquation *OrEquation() { return &orEquation; }
    const CfgDBAndOrEquation *OrEquation() const { return &orEquation; }
    CfgDBOutputEquation *OutputEquation() { return &outputEquation; }
    const CfgDBOutputEquation *OutputEquation() const { return &outputEquation; }
    /// What counts of it. A part without conditions is left out beside one that has some. Its switch stays as
    /// it is, so it counts again when the other one has none left.
    CfgDBOutputEquation OutputInUse() const;

    // See CfgDBAndOrEquation.
    void UpdateCfg(const CfgDBDataGroup &group);
    void UpdateProbes(const QHash<int, RuvirPtr> &successors);
    void Relink(const CfgDBProbesDictionary &dictionary);
    void TakeOver(const CfgDBTriggerEquation &former, const QHash<int, RuvirPtr> &successors);
    /// A part that has lost its last condition since then goes off, as when the engineer removes that: else
    /// an OR part would never hold, and an AND part always.
    void SwitchOffEmptied(const CfgDBTriggerEquation &before);

    bool operator==(const CfgDBTriggerEquation &other) const = default;

    void CfgToDoc(QXmlStreamWriter &xml, const QString &name) const;
    void DocToCfg(const XmlElement &element, const CfgDBProbesDictionary &dictionary);

private:
    CfgDBAndOrEquation andEquation;
    CfgDBAndOrEquation orEquation;
    CfgDBOutputEquation outputEquation;
};

/// When a capture unit triggers, and which samples it stores.
class CfgDBTriggerSettings
{
public:
    void Reset() { *this = {}; }

    CfgDBTriggerEquation *TriggerEquation() { return &triggerEquation; }
    const CfgDBTriggerEquation *TriggerEquation() const { return &triggerEquation; }
    CfgDBTriggerEquation *QualificationEquation() { return &qualificationEquation; }
    const CfgDBTriggerEquation *QualificationEquation() const { return &qualificationEquation; }

    /// What the unit's core can do of this. The rest waits in the project for a core that can.
    CfgDBTriggerSettings PossibleWith(const CfgDBCaptureUnit &unit) const;

    // See CfgDBAndOrEquation.
    void UpdateCfg(const CfgDBDataGroup &group);
    void UpdateProbes(const QHash<int, RuvirPtr> &successors);
    void Relink(const CfgDBProbesDictionary &dictionary);
    void TakeOver(const CfgDBTriggerSettings &former, const QHash<int, RuvirPtr> &successors);
    void SwitchOffEmptied(const CfgDBTriggerSettings &before);

    bool operator==(const CfgDBTriggerSettings &other) const = default;

    void CfgToDoc(QXmlStreamWriter &xml) const;
    void DocToCfg(const XmlElement &element, const CfgDBProbesDictionary &dictionary);

private:
    CfgDBTriggerEquation triggerEquation;
    CfgDBTriggerEquation qualificationEquation;
};
