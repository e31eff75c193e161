#pragma once

#include "foundation/commands/panel_script_handler.h"

class TULogic;

/// "output": the gates that join the results of the two equations.
class chDbTULogic : public PanelScriptHandler
{
public:
    explicit chDbTULogic(TULogic *logic);
};
