#pragma once

#include "foundation/gui_thread_work.h"
#include "foundation/post_work.h"
#include "foundation/widgets/job_wait.h"
#include "foundation/work_for.h"

#include <QThread>

#include <memory>

/// The thread of a page's job. Only for the GUI thread.
class JobThread
{
public:
    /// From Start() until ended is called.
    bool IsRunning() const { return thread != nullptr; }

    /// Ended is called in the GUI thread, after all that the job has signalled.
    void Start(const QString &name, const std::function<void()> &job, const std::function<void()> &ended)
    {
        over = {};
        const auto finish = [this, ended, over = over] {
            if (thread) {
                thread->wait();
                thread.release()->deleteLater();
                ended();
            }
            over.MarkDone();
        };
        thread.reset(QThread::create([job = ForSameCause(job), finish] {
            job();
            PostWork(QThread::currentThread(), finish); // that object lives in the GUI thread
        }));
        thread->setObjectName(name);
        thread->start();
    }

    /// Waits as for any job. False after "Abort", which cancels it, and at once while the job asks the user
    /// something, since the box can't return before the caller has.
    bool Wait(const QString &name, const std::function<void()> &cancel) const
    {
        if (GuiThreadWorksFor(thread.get()))
            return false;
        return !thread || WaitForJob(name, HandOver(over), cancel);
    }

    /// For a page that goes, once it has cancelled the job: waits for what the job is doing, and delivers
    /// events meanwhile. Ended isn't called.
    void End()
    {
        if (const std::unique_ptr<QThread> running = std::move(thread)) {
            over.Wait(); // on a slow disk for long, but a thread that is terminated leaves its files behind
            running->wait();
        }
    }

private:
    std::unique_ptr<QThread> thread;
    HandOver over;
};
