#pragma once

#include "config/project_sections.h"

/// A copy of the debugged core, in which its probes get other names and buses.
struct EditedProbes : ProjectSections {
    /// Then the probes are nets of the design, else the core's own pins.
    bool netlistFlow;
};
