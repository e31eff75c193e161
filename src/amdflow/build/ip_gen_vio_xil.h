#pragma once

#include "vendortool/steps/ip_insert_base.h"

class ShellIntf;

/// Makes the virtual I/O core vio_err_gen in the shell's open project: the generator of link errors that a
/// developer can have built in.
class IPGenVioXil : public IpInsertBase
{
public:
    explicit IPGenVioXil(ShellIntf *shell) : shell(shell) {}

    int GenerateVioErrGen();

private:
    ShellIntf *shell;
};
