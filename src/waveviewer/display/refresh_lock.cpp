/*
 * A lock that its owner can take repeatedly; others wait for the HandOver that the last unlock
 * marks as done.
 */
#include "waveviewer/display/refresh_lock.h"

#include "capturetypes/vantel_intf.h"

void RefreshLock::lock()
{
    while (!try_lock()) {
        HandOver before;
        {
            const std::lock_guard held(mutex);
            if (depth == 0)
                continue;
            // Copied under the mutex, because the next owner puts a new one in its place. After
            // the wait another thread may be faster, hence the loop.
            before = freed;
        }
        if (VantelIntf *const asked = InGuiThread() ? appliance.load() : nullptr)
            asked->WaitFor([before] { before.Wait(); });
        else
            before.Wait();
    }
}

bool RefreshLock::try_lock()
{
    const std::lock_guard held(mutex);
    if (depth == 0) {
        owner = std::this_thread::get_id();
        freed = HandOver();
    } else if (owner != std::this_thread::get_id()) {
        return false;
    }
    ++depth;
    return true;
}

void RefreshLock::unlock()
{
    const std::lock_guard held(mutex);
    if (--depth == 0)
        freed.MarkDone();
}
