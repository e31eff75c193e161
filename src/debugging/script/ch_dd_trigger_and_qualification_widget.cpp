#include "debugging/script/ch_dd_trigger_and_qualification_widget.h"

#include "debugging/equations/dual_equation_widget.h"
#include "debugging/equations/trigger_and_qualification_widget.h"
#include "foundation/results/message_code.h"

chDdDualEquationWidget::chDdDualEquationWidget(const QString &contextWord, const DualEquationWidget &editor)
    : PanelScriptHandler(contextWord), andEquation("and", editor.AndEquation()),
      orEquation("or", editor.OrEquation()), output(editor.OutputLogic())
{
    AddHandler(&andEquation);
    AddHandler(&orEquation);
    AddHandler(&output);
}

chDdTriggerAndQualificationWidget::chDdTriggerAndQualificationWidget(TriggerAndQualificationWidget *tabs)
    : trigger("trigger", *tabs->Trigger()), qualification("qualification", *tabs->Qualification())
{
    using enum TriggerAndQualificationWidget::Tab;
    AddHandler(&trigger);
    AddHandler(&qualification);

    Get("trigger.selected", [tabs] { return ScriptAnswer::Flag(tabs->SelectedTab() == TriggerTab); });
    Execute("trigger.select", [tabs](const ScriptCmd &) {
        return tabs->SelectTab(TriggerTab) == -1 ? "" : "Selected trigger tab.";
    });

    Get("qualification.selected",
        [tabs] { return ScriptAnswer::Flag(tabs->SelectedTab() == QualificationTab); });
    Execute("qualification.select", [tabs](const ScriptCmd &) -> ScriptAnswer {
        if (tabs->SelectTab(QualificationTab) == QualificationTab)
            return "Selected qualification tab.";
        ScriptAnswer refusal = ScriptAnswer::CatalogueError(MessageCode::QualificationNotSelected);
        refusal.text = "Failed to select qualification tab.";
        return refusal;
    });
}
