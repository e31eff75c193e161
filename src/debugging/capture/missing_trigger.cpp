#include "debugging/capture/missing_trigger.h"

#include "config/main_app_cfg_db.h"
#include "debugging/capture/sent_condition.h"

namespace
{

/// Why a signal can't have the value that the trigger needs. Empty when it can.
using Reasons = QStringList;

/// Follows what is sent to one capture unit through its gates, from the output to the conditions.
struct Gates {
    const CfgDBCaptureUnits &units;
    const CfgDBDataGroup &group;
    const QSet<int> &runningUnits;
    const CfgDBTriggerEquation &equation;
    const QString equationName = "trigger";

    Reasons OfOutput() const;
    Reasons OfPart(const CfgDBAndOrEquation &part, bool isAnd, bool needed) const;
    Reasons OfGate(bool isAnd, bool needed, const QList<Reasons> &inputs) const;
    Reasons NoCondition() const;
};

/// The clicks leave the AND part alone, and not inverted. Without conditions it always holds then.
Reasons Gates::NoCondition() const
{
    const CfgDBOutputEquation &output = *equation.OutputEquation();
    QStringList clicks;
    if (!output.EnableAndInput())
        clicks += "the gate of the AND equation";
    if (output.EnableOrInput())
        clicks += "the gate of the OR equation";
    if (output.InvertAndInput() != output.InvertCombined())
        clicks += "the way round the inverter";
    return {QString("no active %1 condition (to capture anyway, click %2 in the %1's \"Output Equation\")")
                .arg(equationName, clicks.join(", then "))};
}

/// An AND holds when all its inputs do, and fails with any of them; an OR is the other way round.
Reasons Gates::OfGate(bool isAnd, bool needed, const QList<Reasons> &inputs) const
{
    const bool oneIsEnough = isAnd != needed;
    if (oneIsEnough && inputs.isEmpty())
        return NoCondition();
    Reasons all;
    for (const Reasons &input : inputs) {
        if (oneIsEnough && input.isEmpty())
            return {};
        all += input;
    }
    return all;
}

Reasons Gates::OfPart(const CfgDBAndOrEquation &part, bool isAnd, bool needed) const
{
    QList<Reasons> inputs;
    const auto add = [&](bool possible, const char *reason, const QString &name) {
        inputs.append(possible ? Reasons() : Reasons{QString(reason).arg(name)});
    };
    for (const SentCondition &condition : SentConditions(part, group))
        add(condition.CanBe(needed), "no value meets the condition of %1", condition.probe->Name());
    const CfgDBOtherCaptureUnits &others = *part.OtherCaptureUnits();
    for (int i = 0; others.Enable() && i < std::min(units.NrOfCaptureUnits(), 32); ++i) {
        const bool inverted = others.CaptureUnitInvert() >> i & 1;
        if (others.CaptureUnitEnable() >> i & 1)
            add(needed == inverted || runningUnits.contains(i), "start %1 together with it",
                units.CaptureUnitByIndex(i)->Name());
    }
    return OfGate(isAnd, needed, inputs);
}

Reasons Gates::OfOutput() const
{
    const CfgDBOutputEquation output = equation.OutputInUse();
    const bool needed = !output.InvertCombined();
    QList<Reasons> inputs;
    if (output.EnableAndInput())
        inputs.append(OfPart(*equation.AndEquation(), true, needed != output.InvertAndInput()));
    if (output.EnableOrInput())
        inputs.append(OfPart(*equation.OrEquation(), false, needed != output.InvertOrInput()));
    return inputs.isEmpty() ? NoCondition() : OfGate(output.CombineWithAnd(), needed, inputs);
}

} // namespace

QString WhyNoTrigger(const MainAppCfgDB &project, int captureUnitIndex, const QSet<int> &runningUnits)
{
    const CfgDBCaptureUnits &units = *project.Debugged().coreInsertion.CaptureUnits();
    const CfgDBCaptureUnit *const unit = units.CaptureUnitByIndex(captureUnitIndex);
    const CfgDBCaptureUnitSettings *const settings =
        project.DesignDebugging()->CaptureUnitSettingsByIndex(captureUnitIndex);
    const CfgDBDataGroup *const group =
        unit && settings ? unit->DataGroupByIndex(settings->DataGroup()) : nullptr;
    if (!group ||
        settings->CaptureControlSettings()->CrossTriggerMode() == CfgDBCaptureControlSettings::Slave)
        return {};
    const CfgDBTriggerSettings triggers = settings->AllDataGroupsSettings()
                                              ->DataGroupSettingsByIndex(settings->DataGroup())
                                              ->TriggerSettings()
                                              ->PossibleWith(*unit);
    Reasons reasons = Gates{units, *group, runningUnits, *triggers.TriggerEquation()}.OfOutput();

    // A unit that stores no sample never gets as far as its trigger. With both inputs off it stores all.
    const CfgDBTriggerEquation &qualification = *triggers.QualificationEquation();
    const CfgDBOutputEquation output = qualification.OutputInUse();
    if (output.EnableAndInput() || output.EnableOrInput())
        reasons += Gates{units, *group, runningUnits, qualification, "qualification"}.OfOutput();
    reasons.removeDuplicates();
    return reasons.join(", ");
}
