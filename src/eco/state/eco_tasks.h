#pragma once

#include "eco/state/eco_items.h"

/// What has been edited in a data group. Both lists cover the same pins.
struct EcoDataGroupTasks {
    int cu;
    int dg;
    QList<EcoItemRuvir> disconnectedProbes; // of the reference
    QList<EcoItemRuvir> reconnectedProbes;  // of the edited state
};

/// The data groups that differ from the reference, in their order.
using EcoTasks = QList<EcoDataGroupTasks>;

/// A probe stays when its name, width and offset do.
EcoTasks MakeTasks(const EcoItems &reference, const EcoItems &items);
bool HasTasks(const EcoTasks &tasks, int cu, int dg);
