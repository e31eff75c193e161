#pragma once

#include "foundation/commands/panel_script_handler.h"

class DataGroupSelectionWidget;

/// "data_group": the choice of the data group, and new names and buses for its probes. An offset is a row of
/// the group's list, not a bit.
class chDdDataGroupSelection : public PanelScriptHandler
{
public:
    explicit chDdDataGroupSelection(DataGroupSelectionWidget *panel);
};
