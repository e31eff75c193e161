#pragma once

#include "eco/state/eco_tasks.h"

class MainAppCfgDB;

/// Gives the project's data groups the nets of the items: those with tasks, and any other whose nets the
/// project has wrong. Probes that stay on their pins are kept as they are, with their conditions. The items
/// must be of this project.
void RecordProbes(MainAppCfgDB &cfg, const EcoItems &items, const EcoTasks &tasks);

/// The data groups whose nets the project has otherwise. A failed run leaves such nets in the design, where a
/// refresh finds them; they still lack their id and their bitstream.
EcoTasks UnrecordedTasks(MainAppCfgDB &cfg, const EcoItems &items);
