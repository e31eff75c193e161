#pragma once

#include "foundation/commands/panel_script_handler.h"

class GenerateWrapper;

/// "generate_wrapper". Its "start" answers when the generation is over.
class chCiGenerateWrapper : public PanelScriptHandler
{
public:
    explicit chCiGenerateWrapper(GenerateWrapper *step);
};
