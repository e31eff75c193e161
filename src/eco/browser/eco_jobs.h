#pragma once

#include "foundation/work_for.h"

#include <deque>
#include <functional>
#include <QObject>
#include <QTimer>

/// Lets the jobs of the ECO page take turns. A job delivers all events while it waits for the vendor tool, so
/// clicks and scripts ask for the next one in the middle of it. Each starts from the event loop, when those
/// before it are over.
class EcoJobs : public QObject
{
public:
    void Add(std::function<void()> job)
    {
        jobs.push_back(ForSameCause(std::move(job)));
        if (jobs.size() == 1)
            QTimer::singleShot(0, this, &EcoJobs::RunAll);
    }
    bool IsIdle() const { return jobs.empty(); }

private:
    void RunAll()
    {
        for (; !jobs.empty(); jobs.pop_front())
            jobs.front()();
    }

    std::deque<std::function<void()>> jobs; // the first stays here while it runs
};
