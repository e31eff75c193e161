#pragma once

#include <functional>

class QObject;
class QThreadPool;

// Work for another thread, without waiting for it. Qt hands over under locks that the thread sanitizer can't
// see, so it takes all that travels with a queued call for a race. It can judge what travels with these.

/// Runs the work in the receiver's thread, in turn with its queued signals; never once the receiver is gone.
void PostWork(QObject *receiver, std::function<void()> work);

/// Runs the work in a thread of the global pool, beyond the one that this has for each processor. So it may
/// wait, also for others there. What computes on all processors uses QtConcurrent, and never waits.
void PostWorkToPool(std::function<void()> work);
void PostWorkToPool(std::function<void()> work, QThreadPool &pool);
