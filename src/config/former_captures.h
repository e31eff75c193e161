#pragma once

#include "config/waves_of_core.h"

/// Removes those that nothing shows or has archived any more, now that a later one has come: neither the open
/// project nor a project file beside it.
void RemoveFormerCaptures(PlanAndCores &states, const StoredCapture &latest,
                          const QList<StoredCapture> &earlier);
