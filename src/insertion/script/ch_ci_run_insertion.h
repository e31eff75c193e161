#pragma once

#include "foundation/commands/panel_script_handler.h"

class RunInsertion;

/// "run_insertion". Its "start" answers at once; a script follows the run by "running" and "status".
class chCiRunInsertion : public PanelScriptHandler
{
public:
    explicit chCiRunInsertion(RunInsertion *step);

private:
    void AddFields();
    void AddImplementation();
    void AddRun();
    /// For a property of the implementation, which the RTL flow doesn't have.
    void AddForNetlistFlow(const QString &name, Getter get, Setter set);

    RunInsertion *step;
};
