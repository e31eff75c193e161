#pragma once

#include "eco/state/eco_tasks.h"

class EcoRef;
class ProjectSections;

/// The name that a core's record has for each pin, by data group.
QList<QStringList> NamesOnPins(const ProjectSections &core);

/// Gives the data groups of a state the nets of the items, where it has others. Probes that stay on their
/// pins are kept as they are, with their conditions. The items must be of the same core, and inProject has
/// the nets that it means so far, by data group and pin: its probes may have names of the engineer's own. In
/// the netlist flow equal names mean a common net.
void RecordProbes(ProjectSections &state, const EcoItems &items, const QList<QStringList> &inProject,
                  bool netsKnown);

/// What a run changes: the edits, and every pin whose net is another in the design, as a failed run leaves
/// it, or in the project, which may have had an ECO that this design lacks.
EcoTasks PendingTasks(EcoRef reference, const QList<QStringList> &inProject,
                      const QList<QStringList> &inDesign, const EcoItems &items);
