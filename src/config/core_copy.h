#pragma once

#include "config/project_sections.h"

/// A debug core apart from its project: a copy of the plan for the job that builds it, or of an inserted core
/// for the dialog that names its probes anew.
struct CoreCopy : ProjectSections {
    /// Then the probes are nets of the design, else the core's own pins.
    bool netlistFlow = true;
};
