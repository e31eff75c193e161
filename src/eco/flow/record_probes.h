#pragma once

#include "eco/state/eco_tasks.h"

class EcoRef;
class MainAppCfgDB;

/// Gives the project's data groups the nets of the items: those with tasks, and any other whose nets the
/// project has wrong. Probes that stay on their pins are kept as they are, with their conditions. The items
/// must be of this project.
void RecordProbes(MainAppCfgDB &cfg, const EcoItems &items, const EcoTasks &tasks);

/// What a run changes: the edits, and every pin whose net is another in the design, as a failed run leaves
/// it, or in the project, which may have had an ECO that this design lacks.
EcoTasks PendingTasks(MainAppCfgDB &cfg, EcoRef reference, const QList<QStringList> &inDesign,
                      const EcoItems &items);
