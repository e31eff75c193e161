#include "debugging/script/ch_dd_equation_widget.h"

#include "capturetypes/trigger_radix.h"
#include "debugging/equations/equation_widget.h"
#include "foundation/commands/script_setters.h"

namespace
{

/// One name may hold blanks, and one word may be a list of names.
QStringList NamesIn(const ScriptCmd &cmd, const EquationWidget &editor,
                    bool (EquationWidget::*valid)(const QStringList &, QStringList &) const)
{
    if (QStringList invalid; (editor.*valid)({cmd.Text()}, invalid))
        return {cmd.Text()};
    return cmd.Words().size() == 1 ? cmd.Values() : cmd.Words();
}

ScriptAnswer GetAllNames(EquationWidget &editor, const ScriptCmd &)
{
    const QStringList names = editor.AllEquationSignals();
    return names.isEmpty() ? "No signals." : names.join(' ');
}

ScriptAnswer RemoveAll(EquationWidget &editor, const ScriptCmd &)
{
    editor.RemoveAllSignals();
    return "Removed all signals.";
}

ScriptAnswer Select(EquationWidget &editor, const ScriptCmd &cmd)
{
    const QStringList names = NamesIn(cmd, editor, &EquationWidget::ValidEquationSignals);
    if (QStringList invalid; !editor.ValidEquationSignals(names, invalid))
        return ScriptAnswer::Refusal("Following signals are not valid trigger signals  : " +
                                     invalid.join(' '));
    editor.SelectSignals(names);
    return QString("Selected signals %1").arg(names.join(' '));
}

ScriptAnswer AddSignals(EquationWidget &editor, const ScriptCmd &cmd)
{
    QStringList names = NamesIn(cmd, editor, &EquationWidget::ValidDataGroupSignals);
    if (QStringList invalid; names.isEmpty() || !editor.ValidDataGroupSignals(names, invalid))
        return ScriptAnswer::Refusal("Following signals are not valid trigger signals : " +
                                     invalid.join(' '));
    const QStringList wanted = names;
    for (const QString &present : editor.AllEquationSignals())
        names.removeAll(present);
    editor.AddSignals(names);
    editor.SelectSignals(wanted);
    return QString("Added signals %1").arg(names.join(' '));
}

ScriptAnswer Remove(EquationWidget &editor, const ScriptCmd &)
{
    editor.RemoveSignals();
    return "Removed selected signals.";
}

ScriptAnswer GetName(EquationWidget &editor, const ScriptCmd &) { return editor.SelectedSignals().join(' '); }

ScriptAnswer GetEnable(EquationWidget &editor, const ScriptCmd &)
{
    QList<bool> enabled;
    editor.SignalsEnabled(enabled);
    QStringList words;
    for (const bool on : std::as_const(enabled))
        words += ScriptAnswer::Flag(on).text;
    return words.join(' ');
}

ScriptAnswer SetEnable(EquationWidget &editor, const ScriptCmd &cmd)
{
    const std::optional<bool> on = ScriptFlag(cmd.Text());
    if (!on)
        return ScriptAnswer::Refusal("Command enable accepts two paramater values: true or false.");
    editor.EnableSignals(*on);
    return *on ? "Enabled selected signals." : "Disabled selected signals.";
}

ScriptAnswer GetOperation(EquationWidget &editor, const ScriptCmd &)
{
    QString text;
    editor.Operation(text);
    return text;
}

/// "1 000" would be taken for 1. Only a range may have both its values in one word.
bool HasBrokenValue(const ScriptCmd &cmd)
{
    const QStringList words = cmd.Words();
    return words.size() > 1 && !words[0].endsWith("[...]") && words[1].trimmed().contains(' ');
}

ScriptAnswer SetOperation(EquationWidget &editor, const ScriptCmd &cmd)
{
    const QStringList words = cmd.Values();
    if (words.size() != 2 && words.size() != 3)
        return ScriptAnswer::Refusal("Command operation has two mandatory and one optional parameters.\n"
                                     "The third parameter is only used when triggering on a range.\n");
    const int status = HasBrokenValue(cmd) ? -1 : editor.SetOperation(words[0], words[1], words.value(2));
    if (status != 0)
        return ScriptAnswer::Refusal(WithReason("Failed to change operation.\n"
                                                "Check that the operation and trigger value are valid.",
                                                status));
    QString stored;
    editor.Operation(stored);
    return QString("Set operation to %1.").arg(stored.remove('"').simplified());
}

ScriptAnswer GetRadix(EquationWidget &editor, const ScriptCmd &)
{
    QString text;
    editor.SignalsRadix(text);
    return text;
}

ScriptAnswer SetRadix(EquationWidget &editor, const ScriptCmd &cmd)
{
    QStringList words = cmd.Values();
    for (QString &word : words)
        word = word.toLower();
    const std::optional<TriggerRadix> first = TriggerRadixOf(words.value(0));
    const std::optional<TriggerRadix> second = TriggerRadixOf(words.value(1));
    if (!first || words.size() > 2 || (words.size() == 2 && !second))
        return ScriptAnswer::Refusal("Command radix has one mandatory and one optional parameter.\n"
                                     "The second parameter is only used when triggering on a range.\n"
                                     "The paramaters accept three values: bin, dec or hex.");
    if (editor.SetSignalsRadix(*first, second) != 0)
        return ScriptAnswer::Refusal("Failed to change radix.\n"
                                     "Check that the current value can be converted to the target radix.");
    return QString("Set selected signals radix to %1.").arg(words.join(" and "));
}

struct EquationCommand {
    const char *verb;
    const char *name;
    ScriptAnswer (*run)(EquationWidget &editor, const ScriptCmd &cmd);
    bool needsSelection;
};
constexpr EquationCommand equationCommands[] = {
    {"get_property", "all_names", GetAllNames, false},
    {"execute", "remove_all", RemoveAll, false},
    {"execute", "signal.select", Select, false},
    {"execute", "signal.add", AddSignals, false},
    {"execute", "signal.remove", Remove, true},
    {"get_property", "signal.name", GetName, true},
    {"get_property", "signal.enable", GetEnable, true},
    {"set_property", "signal.enable", SetEnable, true},
    {"get_property", "signal.operation", GetOperation, true},
    {"set_property", "signal.operation", SetOperation, true},
    {"get_property", "signal.radix", GetRadix, true},
    {"set_property", "signal.radix", SetRadix, true},
};

/// For a setter it is an error: the capture would trigger on anything.
ScriptAnswer NoSelection(const ScriptCmd &cmd)
{
    const QString text = "No signals selected.";
    return cmd.getName() == "set_property" ? ScriptAnswer::Refusal(text) : ScriptAnswer(text);
}

} // namespace

chDdEquationWidget::chDdEquationWidget(const QString &contextWord, EquationWidget *editor)
    : PanelScriptHandler(contextWord)
{
    for (const EquationCommand &command : equationCommands) {
        Add(command.verb, command.name, [=](const ScriptCmd &cmd) {
            if (command.needsSelection && editor->SelectedSignals().isEmpty())
                return NoSelection(cmd);
            return command.run(*editor, cmd);
        });
    }
}
