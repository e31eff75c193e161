#pragma once

#include "eco/state/eco_items.h"
#include "foundation/results/zem_res.h"

class EcoCore;

/// Puts the core's probe pins on their new nets.
class EcoFlowNetReconnect
{
public:
    explicit EcoFlowNetReconnect(EcoCore &core) : core(core) {}

    /// Reconnects the pins of a data group that hang on other nets than the items say. It goes by what the
    /// design has now: a run that failed, or the engineer, may have changed it since the page read it.
    ZemRes Run(const EcoItems &items, int cu, int dg);
    /// One entry in each list for each pin.
    ZemRes Reconnect(int cu, int dg, const QStringList &oldNets, const QStringList &pinNames,
                     const QStringList &newNets);

    // Of all calls so far.
    int NrOfTouchedPins() const { return touchedPins; }
    bool PlaceNeeded() const { return placeNeeded; }

private:
    EcoCore &core;
    int touchedPins = 0;
    bool placeNeeded = false;
};
