#pragma once

#include "eco/state/eco_tasks.h"

class EcoRef;
class MainAppCfgDB;

/// The name that the project has for each pin, by data group.
QList<QStringList> NamesOnPins(MainAppCfgDB &cfg);

/// Gives the project's data groups the nets of the items, where it has others. Probes that stay on their pins
/// are kept as they are, with their conditions. The items must be of this project, and inProject has the nets
/// that it means so far, by data group and pin: its probes may have names of the engineer's own.
void RecordProbes(MainAppCfgDB &cfg, const EcoItems &items, const QList<QStringList> &inProject);

/// What a run changes: the edits, and every pin whose net is another in the design, as a failed run leaves
/// it, or in the project, which may have had an ECO that this design lacks.
EcoTasks PendingTasks(EcoRef reference, const QList<QStringList> &inProject,
                      const QList<QStringList> &inDesign, const EcoItems &items);
