#pragma once

#include "config/project_sections.h"

/// What a debug core begins with when it is first debugged: for the units, data groups and probes that the
/// former one has too, its names and buses, conditions, capture settings, chosen groups and waves; and the
/// capture memory, when the units are the same. The rest stays as the core has it. Returns the probes, and
/// the units with events, of the conditions that the core can't test.
///
/// The waves are those of the former core: unless both are the same, ForgetAllWaves() has to follow.
QStringList TakeUseOf(const ProjectSections &former, ProjectSections &core, bool netsKnown);

/// Older files don't tell which units and data groups belong together. From now on these do.
void ShareIdentities(CfgDBCaptureUnits &units, CfgDBCaptureUnits &others, bool netsKnown);
