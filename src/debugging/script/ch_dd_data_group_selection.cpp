#include "debugging/script/ch_dd_data_group_selection.h"

#include "debugging/remapping/data_group_selection_widget.h"
#include "debugging/remapping/remap_errors.h"
#include "foundation/commands/script_setters.h"

namespace
{

using Panel = DataGroupSelectionWidget;

ScriptAnswer MakeBus(Panel &panel, int row, const QStringList &words)
{
    const int count = ScriptInt(words[1], 1).value_or(0);
    QString name;
    if (const int code = panel.MakeBus(row, count, words[2], name))
        return ScriptAnswer::Refusal(RemapError::Text(code, true));
    return QString("Created bus %1 at offset %2 from %3 probes.")
        .arg(name, QString::number(row), QString::number(count));
}

ScriptAnswer SplitBus(Panel &panel, int row, const QStringList &)
{
    QString name;
    if (const int code = panel.SplitBus(row, name))
        return ScriptAnswer::Refusal(RemapError::Text(code, false, name));
    return QString("Split bus %1 at offset %2.").arg(name, QString::number(row));
}

ScriptAnswer Rename(Panel &panel, int row, const QStringList &words)
{
    if (const int code = panel.Rename(row, words[1]))
        return ScriptAnswer::Refusal(RemapError::Text(code, false));
    return QString("Renamed offset %1 to %2.").arg(QString::number(row), words[1]);
}

ScriptAnswer Restore(Panel &panel, int row, const QStringList &)
{
    QString name;
    if (const int code = panel.Restore(row, name))
        return ScriptAnswer::Refusal(RemapError::Text(code, false));
    return QString("Restored offset %1 to %2.").arg(QString::number(row), name);
}

/// Its first word is the offset.
struct RowEdit {
    const char *name;
    ScriptAnswer (*run)(Panel &panel, int row, const QStringList &words);
    int nrOfWords;
    const char *usage;
    bool hasWidth = false; // as its second word
};
constexpr RowEdit rowEdits[] = {
    {"edit_probes.make_bus", MakeBus, 3,
     "The make_bus command requires exactly three integer parameters : offset, width and name", true},
    {"edit_probes.split_bus", SplitBus, 1,
     "The split_bus command requires exactly one integer parameter : offset"},
    {"edit_probes.rename", Rename, 2, "The rename command requires exactly two parameters : offset and name"},
    {"edit_probes.restore", Restore, 1,
     "The restore command requires exactly one integer parameter : offset"},
};

ScriptAnswer EditRow(Panel &panel, const RowEdit &edit, const QStringList &words)
{
    if (words.size() != edit.nrOfWords || words.contains(""))
        return ScriptAnswer::Refusal(edit.usage);
    const std::optional<int> row = ScriptInt(words[0], 0);
    QStringList problems;
    if (!row)
        problems += "The offset parameters is not a valid positive integer value.";
    if (edit.hasWidth && !ScriptInt(words[1], 1))
        problems += "The width parameters is not a valid positive integer value.";
    return problems.isEmpty() ? edit.run(panel, *row, words) : ScriptAnswer::Refusal(problems.join('\n'));
}

ScriptAnswer Outcome(ZemRes result, const QString &text = "Probes successfully updated.")
{
    return result.HasError() ? ScriptAnswer::Refusal(result.getErrMsgs(true)) : text;
}

} // namespace

chDdDataGroupSelection::chDdDataGroupSelection(DataGroupSelectionWidget *panel)
    : PanelScriptHandler("data_group")
{
    Get("name", [panel] { return panel->DataGroup(); });
    Execute("select", [panel](const ScriptCmd &cmd) {
        return StatusAnswer(panel->SetDataGroup(cmd.Text()),
                            "Selected data group " + cmd.getArguments() + '.',
                            "Failed to select data group " + cmd.getArguments() + '.');
    });
    for (const RowEdit &edit : rowEdits)
        Execute(edit.name, [=](const ScriptCmd &cmd) { return EditRow(*panel, edit, cmd.Words()); });

    // The page's handler has counted the words of these three, and chosen this tab by them.
    Execute("edit_probes.rename_data_group_probes", [panel](const ScriptCmd &cmd) {
        return Outcome(panel->RenameProbes(cmd.Words()[1], cmd.Words()[2]));
    });
    Execute("edit_probes.rename_probes",
            [panel](const ScriptCmd &cmd) { return Outcome(panel->RenameProjectProbes(cmd.Text())); });
    Execute("edit_probes.get_probes", [panel](const ScriptCmd &cmd) {
        QString table;
        const ZemRes result = panel->GetProbes(cmd.Words()[1], table);
        return Outcome(result, table);
    });
}
