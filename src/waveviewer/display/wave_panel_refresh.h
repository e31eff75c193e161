#pragma once

#include "waveviewer/display/refresh_flags.h"
#include "waveviewer/display/refresh_lock.h"

#include <condition_variable>
#include <deque>
#include <functional>

/// Carries out the refreshes of a panel one after the other, in a thread of its own.
///
/// A request that equals a waiting one takes its place, so a burst of them costs one refresh.
class WavePanelRefresh
{
public:
    /// One refresh; called with the lock held.
    using Run = std::function<void(RefreshFlags)>;

    explicit WavePanelRefresh(Run run);
    /// Lets the running refresh end and drops the waiting ones.
    ~WavePanelRefresh();

    /// Returns at once, in any thread.
    void Refresh(RefreshFlags request);

    /// To be held by whoever changes the database or the rows.
    RefreshLock &getRefreshMutex() { return refreshLock; }

    /// Returns when all requests are carried out.
    void WaitIdle();
    /// The same, and ignores all later requests.
    void WaitIdleAndDisable();

private:
    void Work();
    bool IsIdle() const { return !busy && waiting.empty(); }

    Run run;
    RefreshLock refreshLock;

    std::mutex mutex; // guards what follows; the lock above is never taken with it held
    std::condition_variable changed;
    std::deque<RefreshFlags> waiting;
    bool busy = false;
    HandOver idle; // done while there is nothing to do
    bool disabled = false;
    bool stopping = false;

    std::thread thread;
};
