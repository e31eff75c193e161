#pragma once

#include "config/project_sections.h"

class MainAppCfgDB;

/// What a debug core is built from: a copy of the project's plan, whatever is debugged. So the project may be
/// edited or closed meanwhile.
struct CoreCopy : private ProjectSections {
    explicit CoreCopy(const MainAppCfgDB &project);

    using ProjectSections::coreInsertion; // its output folder is absolute
    using ProjectSections::probes;
    /// Then the probes are nets of the design, else the core's own pins.
    bool netlistFlow;

    /// What the project is to know of the core, with the output folder as it was entered.
    ProjectSections ForProject() const;

private:
    QString enteredOutputFolder;
};
