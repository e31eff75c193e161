#include "waveviewer/display/wave_panel_refresh.h"

WavePanelRefresh::WavePanelRefresh(Run run) : run(std::move(run))
{
    idle.MarkDone();
    thread = std::thread([this] { Work(); });
}

WavePanelRefresh::~WavePanelRefresh()
{
    {
        const std::lock_guard lock(mutex);
        disabled = stopping = true;
        waiting.clear();
        if (!busy)
            idle.MarkDone();
        changed.notify_all();
    }
    WaitIdle(); // the running refresh may need the GUI thread
    thread.join();
}

void WavePanelRefresh::Refresh(RefreshFlags request)
{
    const std::lock_guard lock(mutex);
    if (disabled)
        return;
    if (IsIdle())
        idle = HandOver();
    std::erase(waiting, request);
    waiting.push_back(request);
    changed.notify_all();
}

void WavePanelRefresh::Work()
{
    std::unique_lock lock(mutex);
    while (true) {
        changed.wait(lock, [this] { return stopping || !waiting.empty(); });
        if (stopping)
            return;
        const RefreshFlags request = waiting.front();
        waiting.pop_front();
        busy = true;
        lock.unlock();
        {
            const std::lock_guard held(refreshLock);
            run(request);
        }
        lock.lock();
        busy = false;
        if (IsIdle())
            idle.MarkDone();
    }
}

void WavePanelRefresh::WaitIdle()
{
    HandOver done;
    {
        const std::lock_guard lock(mutex);
        done = idle;
    }
    done.Wait();
}

void WavePanelRefresh::WaitIdleAndDisable()
{
    while (true) {
        WaitIdle();
        const std::lock_guard lock(mutex);
        if (IsIdle()) {
            disabled = true;
            return;
        }
    }
}
