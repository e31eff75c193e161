#pragma once

#include "foundation/commands/panel_script_handler.h"

class EquationWidget;

/// The conditions of one equation. Most commands mean those that are selected in its table.
class chDdEquationWidget : public PanelScriptHandler
{
public:
    chDdEquationWidget(const QString &contextWord, EquationWidget *editor);
};
