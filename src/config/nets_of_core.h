#pragma once

#include "config/project_sections.h"

// What a debug core was built for, whatever its probes are called now: names and buses belong to debugging.
// In the netlist flow these are the design's nets, else the core's own pins.

/// The core's own name of a pin begins with the place of its unit and group, which may be another one in the
/// next core.
QString WithoutPlace(QString pin);
/// The bits of a data group, in the order of its probes. Equal texts mean the same in all cores of a project.
QStringList NetBitsOf(const CfgDBDataGroup &group, bool netsKnown);
/// The same for each of its probes.
QList<QStringList> NetsOfProbes(const CfgDBDataGroup &group, bool netsKnown);
/// Whether waves of the one core have the right names with the other.
bool HaveSameNets(const CfgDBCaptureUnits &units, const CfgDBCaptureUnits &others, bool netsKnown);
/// Whether the one state plans just the core that the other one describes.
bool IsPlanOf(const ProjectSections &plan, const ProjectSections &core, bool netsKnown);
/// Calls the probes what they were chosen as.
void ForgetNames(ProjectSections &plan, bool netsKnown);
/// What the core was built from, without any use.
ProjectSections PlanOf(const ProjectSections &core, bool netsKnown);
