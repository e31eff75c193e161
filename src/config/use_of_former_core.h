#pragma once

#include "config/project_sections.h"

// What a debug core that was just inserted takes over from the one that was debugged before it.

/// For the units, data groups and probes that both cores have: names and buses, conditions, capture settings,
/// chosen groups and waves; and the capture memory, when the units are the same. What was only renamed counts
/// as the same. In the netlist flow the nets tell the probes, else their places. The rest stays as the core
/// has it.
void TakeUseOf(const ProjectSections &former, ProjectSections &core, bool netsKnown);

/// Whether waves of the one core have the right names with the other.
bool HaveSameNets(const CfgDBCaptureUnits &units, const CfgDBCaptureUnits &others, bool netsKnown);

/// For two cores with the same nets: their probes come from the same bits then, whatever they are called.
void TakeChosenBits(const CfgDBCaptureUnits &from, const CfgDBCaptureUnits &units);
