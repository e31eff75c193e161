#pragma once

#include <algorithm>
#include <chrono>

/// The best of several runs, in seconds: other work on the machine only ever slows a run down. 0 when one of
/// them returns false.
template <class Work>
double BestTime(Work work)
{
    double best = 1e9;
    for (int run = 0; run < 5; ++run) {
        const auto start = std::chrono::steady_clock::now();
        if (!work())
            return 0;
        best =
            std::min(best, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    return best;
}
