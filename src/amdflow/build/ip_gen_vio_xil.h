#pragma once

#include "vendortool/steps/build_steps.h"

class ShellIntf;

/// Makes the virtual I/O core vio_err_gen in the shell's open project.
class IPGenVioXil : public IPGenVio
{
public:
    explicit IPGenVioXil(ShellIntf *shell) : shell(shell) {}

protected:
    int GenerateVioErrGen() override;

private:
    ShellIntf *shell;
};
