#pragma once

#include "foundation/hand_over.h"

#include <atomic>
#include <mutex>
#include <thread>

class VantelIntf;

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

    /// Who has the open database; null for a file of this machine. The GUI thread then waits as for each call
    /// to an appliance, since whoever holds the lock may be in one that hangs.
    std::atomic<VantelIntf *> appliance = nullptr;

private:
    std::mutex mutex;
    std::thread::id owner;
    int depth = 0;
    HandOver freed; // by the current owner
};
