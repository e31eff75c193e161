#pragma once

#include "debugging/script/ch_db_tu_logic.h"
#include "debugging/script/ch_dd_equation_widget.h"

class DualEquationWidget;
class TriggerAndQualificationWidget;

/// The editor on one of the two tabs: "and", "or" and "output".
class chDdDualEquationWidget : public PanelScriptHandler
{
public:
    chDdDualEquationWidget(const QString &contextWord, const DualEquationWidget &editor);

private:
    chDdEquationWidget andEquation;
    chDdEquationWidget orEquation;
    chDbTULogic output;
};

/// "trigger" and "qualification": which of the two tabs is in front, and the editors on them.
class chDdTriggerAndQualificationWidget : public PanelScriptHandler
{
public:
    explicit chDdTriggerAndQualificationWidget(TriggerAndQualificationWidget *tabs);

private:
    chDdDualEquationWidget trigger;
    chDdDualEquationWidget qualification;
};
