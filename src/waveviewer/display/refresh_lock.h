#pragma once

#include "foundation/hand_over.h"

#include <mutex>
#include <thread>

/// Keeps the refreshes of a panel apart from everything that changes its database or its rows.
///
/// To be held with std::lock_guard, for as often as a thread likes. A waiting GUI thread goes on painting. It
/// never handles events while it holds the lock itself.
class RefreshLock
{
public:
    void lock();
    bool try_lock();
    void unlock();

private:
    std::mutex mutex;
    std::thread::id owner;
    int depth = 0;
    HandOver freed; // by the current owner
};
