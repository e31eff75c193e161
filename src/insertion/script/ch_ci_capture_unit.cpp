#include "insertion/script/ch_ci_capture_unit.h"

#include "config/main_app_cfg_db.h"
#include "insertion/capture/capture_unit.h"
#include "insertion/capture/capture_units.h"
#include "insertion/capture/ip_tree.h"
#include "insertion/script/form_answers.h"

namespace
{

using Form = CaptureUnit;

const QStringList triggerUnitTypes = {"basic", "basic_with_comparison"};

struct CheckBox {
    const char *name;
    int (Form::*get)(bool &) const;
    int (Form::*set)(bool);
    const char *confirmation;
};
constexpr CheckBox checkBoxes[] = {
    {"storage_qualification", &Form::GetStorageQualification, &Form::SetStorageQualification,
     "Set storage qualification to %1."},
    {"data_input_resync", &Form::GetDataInputResync, &Form::SetDataInputResync,
     "Set data input resync to %1."},
    {"extended_sampling_frequency", &Form::GetExtendedSamplingFrequency, &Form::SetExtendedSamplingFrequency,
     "Set extended sampling frequency to %1."},
    {"link_bandwith_optimization", &Form::GetLinkBandwithOptimization, &Form::SetLinkBandwithOptimization,
     "Set link bandwith optimization to %1."},
};

struct Number {
    const char *name;
    int (Form::*get)(int &) const;
    int (Form::*set)(int);
    const char *confirmation;
    const char *refusal;
    bool onlyRtl = false; // in the netlist flow it follows from what is connected
    // For a number that only one kind of core has.
    std::optional<CfgDBCoreInsertion::IpTypes> onlyWith = {};
    const char *noGetter = nullptr;
    const char *noSetter = nullptr;

    bool Exists(const CaptureUnits &step) const
    {
        return !onlyWith || *onlyWith == step.GetCfg()->Plan().coreInsertion.IpType();
    }
};
constexpr Number numbers[] = {
    {"event_counter_width", &Form::GetEventCounterWidth, &Form::SetEventCounterWidth,
     "Set event counter width to %1.", "Event counter width %1 is invalid!"},
    {"fifo_depth", &Form::GetFifoDepth, &Form::SetFifoDepth, "Set fifo depth to %1.",
     "Fifo depth %1 is invalid!"},
    {"nr_of_data_groups", &Form::GetNrOfDataGroups, &Form::SetNrOfDataGroups,
     "Set number of data groups to %1.", "%1 is an invalid number of data groups!", true},
    {"nr_of_data_probes", &Form::GetNrOfDataProbes, &Form::SetNrOfDataProbes,
     "Set number of data probes to %1.", "%1 is an invalid number of data probes!", true},
    {"nr_of_data_only_probes", &Form::GetNrOfDataOnlyProbes, &Form::SetNrOfDataOnlyProbes,
     "Set number of data only probes to %1.", "%1 is an invalid number of data only probes!", true,
     CfgDBCoreInsertion::StandardIp,
     "'get_nr_of_data_only_probes' is only usable with the standard width IP.",
     "'set_nr_of_data_only_probes' is only usable with the standard width IP."},
    {"nr_of_trigger_probes", &Form::GetNrOfTriggerProbes, &Form::SetNrOfTriggerProbes,
     "Set number of trigger probes to %1.", "%1 is an invalid number of trigger probes!", true,
     CfgDBCoreInsertion::ExtendedWidthIp,
     "'get_nr_of_trigger_probes' is only usable with the extended width IP.",
     "'set_nr_of_tigger_probes' is only usable with the extended width IP."},
};

} // namespace

chCiCaptureUnit::chCiCaptureUnit(CaptureUnits *step) : PanelScriptHandler("capture_unit")
{
    Form *const form = step->GetCaptureUnit();
    AddTree(step->GetTree());
    AddNumbers(step);
    AddTriggering(form);
    AddSamplingClock(form);
    for (const CheckBox &box : checkBoxes) {
        Get(box.name, [=] { return ScriptAnswer::Flag(Read(form, box.get)); });
        Set(box.name, CheckBoxSetter(form, box.set, box.confirmation));
    }
}

void chCiCaptureUnit::AddTree(IPTree *tree)
{
    Get("all_names", [tree] { return tree->GetAllCaptureUnits(); });
    Get("name", [tree] {
        QString name;
        return tree->IsCaptureUnitSelected(false) && tree->GetCaptureUnitName(name) == 0 ? name
                                                                                         : NoCaptureUnit();
    });
    const auto rename =
        NameAction(tree, &IPTree::SetCaptureUnitName, "Set capture unit name to", "set capture unit name to");
    Add("set_property", "name", [=](const ScriptCmd &cmd) {
        return tree->IsCaptureUnitSelected(false) ? rename(cmd) : NoCaptureUnit();
    });
    Execute("add", NameAction(tree, &IPTree::AddCaptureUnit, "Added capture unit", "add capture unit"));
    Execute("remove",
            NameAction(tree, &IPTree::RemoveCaptureUnit, "Removed capture unit", "remove capture unit"));
    Execute("select",
            NameAction(tree, &IPTree::SelectCaptureUnit, "Selected capture unit", "select capture unit"));
}

void chCiCaptureUnit::AddNumbers(CaptureUnits *step)
{
    Form *const form = step->GetCaptureUnit();
    for (const Number &number : numbers) {
        Get(number.name, [=]() -> ScriptAnswer {
            if (!number.Exists(*step))
                return ScriptAnswer::Refusal(number.noGetter);
            return QString::number(Read(form, number.get));
        });
        Set(number.name, [=](const QString &word) {
            if (!number.Exists(*step))
                return ScriptAnswer::Refusal(number.noSetter);
            const std::optional<int> value = ScriptInt(word);
            if (!value)
                return ScriptAnswer::InvalidParameter(word);
            ScriptAnswer answer = ValueAnswer((form->*number.set)(*value) == 0, QString::number(*value),
                                              number.confirmation, number.refusal);
            if (answer.Failed() && number.onlyRtl && step->GetCfg()->FlowType() != MainAppCfgDB::Rtl)
                answer.message += QString("\n'%1' is only usable with the RTL flow.").arg(number.name);
            return answer;
        });
    }
}

void chCiCaptureUnit::AddTriggering(CaptureUnit *form)
{
    Get("trigger_unit_type", [form]() -> ScriptAnswer {
        const int type = Read(form, &Form::GetTriggerUnitType);
        if (type < 0 || type >= triggerUnitTypes.size())
            return ScriptAnswer::Refusal(
                QString("Tcl console doesn't suppoert trigger unit type %1!").arg(type));
        return triggerUnitTypes[type];
    });
    Set("trigger_unit_type", [form](const QString &word) {
        const int type = KnownWord(word, triggerUnitTypes);
        if (type < 0)
            return ScriptAnswer::Refusal(
                QString("Parameter %1 is not valid for trigger unit type!").arg(word));
        return ValueAnswer(form->SetTriggerUnitType(type) == 0, triggerUnitTypes[type],
                           "Set trigger unit type to %1.", "Trigger unit type %1 is invalid!");
    });

    Get("nr_of_pipes", [form] {
        const int count = Read(form, &Form::GetNrOfPipes);
        return count == 0 ? QString("disabled") : QString::number(count);
    });
    Set("nr_of_pipes", [form](const QString &word) {
        const std::optional<int> count = KnownWord(word, {"disabled"}) == 0 ? 0 : ScriptInt(word);
        if (!count)
            return ScriptAnswer::InvalidParameter(word);
        return ValueAnswer(form->SetNrOfPipes(*count) == 0,
                           *count == 0 ? "disabled" : QString::number(*count), "Set number of pipes to %1.",
                           "Number of pipes %1 is invalid!");
    });
}

void chCiCaptureUnit::AddSamplingClock(CaptureUnit *form)
{
    Get("sampling_clock", [form] { return Read(form, &Form::GetSamplingClock); });
    Set("sampling_clock", [form](const QString &net) {
        return SetAnswer(form->SetSamplingClock(net) == 0, QString("Set sampling clock to %1.").arg(net));
    });

    Get("sampling_clock_frequency",
        [form] { return QString::number(Read(form, &Form::GetSamplingClockFrequency)); });
    Set("sampling_clock_frequency", [form](const QString &word) {
        const std::optional<qint64> hertz = ScriptNumber(word, 0);
        return ValueAnswer(hertz && form->SetSamplingClockFrequency(quint64(*hertz)) == 0,
                           hertz ? QString::number(*hertz) : word, "Selected sampling frequency: %1 Hz.",
                           "Selected sampling clock frequency of %1 Hz is invalid!");
    });
}
