#include "debugging/script/ch_design_debugging.h"

#include "debugging/page/design_debugging.h"
#include "debugging/page/design_debugging_single_capture_unit.h"
#include "debugging/settings/capture_settings_widget.h"
#include "foundation/commands/script_setters.h"

#include <QPointer>

namespace
{

const QStringList editProbesLevels = {"capture_unit", "data_group", "edit_probes"};
const QStringList editsOfCurrentTab = {"make_bus", "split_bus", "rename", "restore"};

/// An edit of probes that chooses its tab itself.
struct EditWithTab {
    const char *command;
    int nrOfWords;
    bool namesUnit; // in its first word; else it begins at the first unit
    const char *usage;
};
constexpr EditWithTab editsWithTab[] = {
    {"rename_data_group_probes", 3, true,
     "The rename_data_group_probes command requires exactly three parameters : capture unit name, data group "
     "name and configuration file."},
    {"rename_probes", 1, false,
     "The _rename_probes command requires exactly one parameters : configuration file."},
    {"get_probes", 2, true,
     "The get_probes command requires exactly two parameters : capture unit name and data group name."},
};

} // namespace

chDesignDebugging::chDesignDebugging(DesignDebugging *page)
    : PanelScriptHandler("design_debugging"), page(page), multiCapture(page->MultiCapture())
{
    AddHandler(&multiCapture);
    Add({}, "select", [page](const ScriptCmd &) {
        page->Select();
        return "Selected design debugging.";
    });
    Get("capture_unit.name", [page] { return page->CaptureUnitName(); });
    Execute("capture_unit.select", [page](const ScriptCmd &cmd) {
        return StatusAnswer(page->SelectCaptureUnitByName(cmd.Text()),
                            "Selected capture unit " + cmd.getArguments(),
                            "Failed to select capture unit " + cmd.getArguments());
    });
}

void chDesignDebugging::PassOn(ScriptCmd *cmd, ScriptCmdReply *reply)
{
    const QStringList levels = cmd->CurrentContext().split('.');
    if (cmd->getName() == "execute" && levels.mid(0, editProbesLevels.size()) == editProbesLevels) {
        const QString command = levels.value(editProbesLevels.size(), levels.last());
        if (const ScriptAnswer refusal = PrepareEditProbes(command, cmd->Words()); refusal.Failed())
            return refusal.Give(cmd, reply);
    }
    if (const QPointer tab = page->GetCaptureUnit()) {
        const int before = tab->CaptureSettings()->TimesReplaced();
        tab->GetScriptCmdHandler()->Handle(cmd, reply);
        // After a wait in there the tab may have another unit, which isn't the one that was meant.
        if (tab && tab->CaptureSettings()->TimesReplaced() != before)
            return ScriptAnswer::Of(CoreHasGone()).Give(cmd, reply);
    }
    if (!cmd->getHandled())
        PanelScriptHandler::PassOn(cmd, reply);
    // These contexts are known, but to the tab of a unit.
    if (!cmd->getHandled() && levels.first() == "capture_unit" && !page->GetCaptureUnit())
        ScriptAnswer::Refusal(
            QString("Unknown context \"%1\"\nSelect a capture unit first.").arg(cmd->FullContext()))
            .Give(cmd, reply);
}

/// Makes the tab current whose handler is to carry the edit out.
ScriptAnswer chDesignDebugging::PrepareEditProbes(const QString &command, const QStringList &words)
{
    if (editsOfCurrentTab.contains(command))
        return {};
    const auto *edit = std::ranges::find(editsWithTab, command,
                                         [](const EditWithTab &known) { return QString(known.command); });
    if (edit == std::end(editsWithTab))
        return ScriptAnswer::Refusal(
            QString("Unknown child context '%1' for local context 'edit_probes'").arg(command));

    if (words.size() != edit->nrOfWords)
        return ScriptAnswer::Refusal(edit->usage);
    if (!edit->namesUnit)
        page->SelectCaptureUnitByIndex(1);
    else if (page->SelectCaptureUnitByName(words.first()) != 0)
        return ScriptAnswer::Refusal(QString("Failed to select capture unit '%1'.").arg(words.first()));
    return {};
}
