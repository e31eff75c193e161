// The trigger and qualification equations of the current capture unit.

#include "automation/calls/calls.h"
#include "foundation/results/message_code.h"

namespace Calls
{

// In the order of their enumerations. An unknown number gives the empty word, which the handlers refuse.
static const QStringList tabs = {"trigger", "qualification"};
static const QStringList crossTriggeringRoles = {"Master", "Slave", "Pass-through"};

static constexpr char outputContext[] = "design_debugging.capture_unit.trigger.output";

static QString BelowUnit(const QStringList &levels)
{
    return "design_debugging.capture_unit." + levels.join('.');
}

/// Empty when no unit is current.
static QString SelectedTab(const ScriptCall &call)
{
    ScriptCall question = call.Aside();
    QStringList selected;
    for (const QString &tab : tabs) {
        question.SelectContext(BelowUnit({tab}));
        if (question.GetFlag("selected"))
            selected += tab;
    }
    return selected.value(0);
}

/// Empty when no unit is current.
static QString GetTriggerSignalContext(const ScriptCall &call)
{
    const QString tab = SelectedTab(call);
    return tab.isEmpty() ? QString() : BelowUnit({tab, call.IsOrEquationSelected() ? "or" : "and", "signal"});
}

static void ExecuteForSignal(ScriptCall &call, const QString &action, const std::string &name)
{
    const QString context = GetTriggerSignalContext(call);
    call.SelectContext(context);
    call.Execute(action, {Text(name)});
    if (context.isEmpty())
        call.Refuse(-1, call.getReply().getErrMsg() + "\nSelect a capture unit first.");
}

/// The handler works on the signals that are selected in the equation's table.
static bool SelectSignal(ScriptCall &call, const std::string &name)
{
    ExecuteForSignal(call, "select", name);
    return !call.Failed();
}

/// The handler answers a list in double quotes, and a sentence when no signal is selected.
static QStringList GetSignalList(ScriptCall &call, const std::string &signal, const QString &property)
{
    QString list = SelectSignal(call, signal) ? call.Get(property) : QString();
    return list.startsWith('"') ? list.remove('"').split(", ", Qt::SkipEmptyParts) : QStringList();
}

void SelectEquation(ScriptCall &call, const SelectEquationInfo &request, Success &reply)
{
    if (SelectEquationInfo::Function_IsValid(request.function()))
        call.setOrEquationSelected(request.function() == SelectEquationInfo::OR);
    call.SelectContext(BelowUnit({tabs.value(request.type())}));
    call.Execute("select");
    HandleErrors(call, reply);
}

void SelectedEquation(ScriptCall &call, const Empty &, SelectEquationInfo &reply)
{
    if (SelectedTab(call) == tabs[SelectEquationInfo::Qualification])
        reply.set_type(SelectEquationInfo::Qualification);
    reply.set_function(call.IsOrEquationSelected() ? SelectEquationInfo::OR : SelectEquationInfo::AND);
}

void AddTrigger(ScriptCall &call, const Name &request, Success &reply)
{
    ExecuteForSignal(call, "add", request.name());
    HandleErrors(call, reply);
}

void RemoveTrigger(ScriptCall &call, const Name &request, Success &reply)
{
    if (SelectSignal(call, request.name()))
        call.Execute("remove");
    HandleErrors(call, reply);
}

void RemoveAllTriggers(ScriptCall &call, const Empty &, Success &reply)
{
    if (SelectedTab(call).isEmpty())
        call.Refuse(MessageCode::NoEquationSelected, "No capture unit selected.");
    for (const QString &tab : tabs) {
        for (const char *function : {"and", "or"}) {
            call.SelectContext(BelowUnit({tab, function}));
            if (!call.Failed())
                call.Execute("remove_all");
        }
    }
    HandleErrors(call, reply);
}

void SetTriggerSignalEnable(ScriptCall &call, const TriggerSignalEnableRequest &request, Success &reply)
{
    if (SelectSignal(call, request.signalname()))
        call.SetFlag("enable", request.enable());
    HandleErrors(call, reply);
}

void GetTriggerSignalEnable(ScriptCall &call, const Name &request, TriggerSignalEnableReply &reply)
{
    reply.set_enabled(SelectSignal(call, request.name()) && call.GetFlag("enable"));
    HandleErrors(call, *reply.mutable_success());
}

void SetTriggerOperation(ScriptCall &call, const TriggerOperationRequest &request, Success &reply)
{
    if (SelectSignal(call, request.signalname()))
        call.Set("operation", {Text(request.operation()), Text(request.value1()), Text(request.value2())});
    HandleErrors(call, reply);
}

void GetTriggerOperation(ScriptCall &call, const Name &request, TriggerOperationReply &reply)
{
    const QStringList pieces = GetSignalList(call, request.name(), "operation");
    reply.set_operation(pieces.value(0).toStdString());
    reply.set_value1(pieces.value(1).toStdString());
    if (pieces.size() == 3)
        reply.set_value2(pieces[2].toStdString());
    HandleErrors(call, *reply.mutable_success());
}

void SetTriggerRadix(ScriptCall &call, const TriggerRadixRequest &request, Success &reply)
{
    if (SelectSignal(call, request.signalname()))
        call.Set("radix", {Text(request.radix1()), Text(request.radix2())});
    HandleErrors(call, reply);
}

void GetTriggerRadix(ScriptCall &call, const Name &request, TriggerRadixReply &reply)
{
    const QStringList pieces = GetSignalList(call, request.name(), "radix");
    reply.set_radix1(pieces.value(0).toStdString());
    if (pieces.size() == 2)
        reply.set_radix2(pieces[1].toStdString());
    HandleErrors(call, *reply.mutable_success());
}

void SetOutputEquation(ScriptCall &call, const OutputEquation &request, Success &reply)
{
    const auto word = [](bool flag) { return flag ? "true" : "false"; };
    const std::pair<const char *, const char *> properties[] = {
        {"and_invert", word(request.andinvert())},
        {"or_invert", word(request.orinvert())},
        {"combine", request.combinetype() == OutputEquation::AND ? "and" : "or"},
        {"combine_invert", word(request.combineinvert())},
        {"qualification", word(request.usequalification())},
    };
    call.SelectContext(outputContext);
    for (const auto &[name, value] : properties) {
        if (!call.Failed())
            call.Set(name, value);
    }
    HandleErrors(call, reply);
}

void GetOutputEquation(ScriptCall &call, const Empty &, OutputEquationReply &reply)
{
    const auto get = [&](const char *name) { return call.Failed() ? QString() : call.Get(name); };
    call.SelectContext(outputContext);
    OutputEquation &equation = *reply.mutable_outputequation();
    equation.set_andinvert(get("and_invert") == "true");
    equation.set_orinvert(get("or_invert") == "true");
    equation.set_combinetype(get("combine") == "or" ? OutputEquation::OR : OutputEquation::AND);
    equation.set_combineinvert(get("combine_invert") == "true");
    equation.set_usequalification(get("qualification") == "true");
    HandleErrors(call, *reply.mutable_success());
}

void SetCrossTriggering(ScriptCall &call, const CrossTriggeringRequest &request, Success &reply)
{
    call.SelectContext(captureTriggerContext);
    call.Set("cross_triggering", crossTriggeringRoles.value(request.type()));
    HandleErrors(call, reply);
}

void GetCrossTriggering(ScriptCall &call, const Empty &, CrossTriggeringReply &reply)
{
    call.SelectContext(captureTriggerContext);
    reply.set_type(
        CrossTriggeringTypes(NumberOfWord(crossTriggeringRoles, call.Get("cross_triggering"), PassThrough)));
}

} // namespace Calls
