#pragma once

#include "seconds.h"

#include <algorithm>

/// The best of several runs, in seconds: other work on the machine only ever slows a run down. 0 when one of
/// them returns false.
template <class Work>
double BestTime(Work work)
{
    double best = 1e9;
    for (int run = 0; run < 5; ++run) {
        bool worked = false;
        best = std::min(best, Seconds([&] { worked = work(); }));
        if (!worked)
            return 0;
    }
    return best;
}
