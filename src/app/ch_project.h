#pragma once

#include "foundation/commands/script_cmd.h"

class MainWindow;

/// The script commands for the open project.
class chProject : public ScriptCmdHandler
{
public:
    explicit chProject(MainWindow *window) : window(window) {}

    void Handle(ScriptCmd *cmd, ScriptCmdReply *reply) override;

private:
    MainWindow *window;
};
