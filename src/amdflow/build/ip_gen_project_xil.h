#pragma once

#include "vendortool/steps/build_steps.h"

class ShellIntf;

/// The project that the batch shell holds while the core is built.
class IPGenProjectXil : public IPGenProject
{
public:
    explicit IPGenProjectXil(ShellIntf *shell) : shell(shell) {}

    /// The project in which only the pins are looked at has a row of its own.
    void SetIoProject(bool value) { ioProject = value; }

    int Create() override;
    int Close() override;

private:
    void StartGui();
    int CreateAndSave(QString &reply);

    ShellIntf *shell;
    bool ioProject = false;
};
