#include "foundation/hand_over.h"

#include "foundation/gui_thread_work.h"
#include "foundation/post_work.h"

#include <algorithm>
#include <condition_variable>
#include <mutex>
#include <QAbstractEventDispatcher>
#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QThread>
#include <QTimer>
#include <vector>

struct HandOver::State {
    std::mutex mutex;
    std::condition_variable changed;
    bool done = false;
    // While the GUI thread waits, it sleeps in its event loop instead of on the condition.
    QAbstractEventDispatcher *waitingEventLoop = nullptr;
};

HandOver::HandOver() : state(std::make_shared<State>()) {}

void HandOver::MarkDone() const
{
    const std::shared_ptr<State> kept = state; // once it is done, its waiter may delete this object
    const std::lock_guard lock(kept->mutex);
    kept->done = true;
    kept->changed.notify_all();
    if (kept->waitingEventLoop)
        kept->waitingEventLoop->wakeUp();
}

bool HandOver::IsDone() const
{
    const std::lock_guard lock(state->mutex);
    return state->done;
}

void HandOver::Wait(WaitEvents events) const { WaitFor(std::chrono::milliseconds::max(), events); }

bool HandOver::WaitFor(std::chrono::milliseconds time, WaitEvents events) const
{
    const bool unlimited = time == std::chrono::milliseconds::max();
    const bool deliverEvents = QCoreApplication::instance() && InGuiThread();
    if (!deliverEvents) {
        std::unique_lock lock(state->mutex);
        const auto isDone = [this] { return state->done; };
        if (!unlimited)
            return state->changed.wait_for(lock, time, isDone);
        state->changed.wait(lock, isDone);
        return true;
    }

    if (IsDone())
        return true;
    QEventLoop::ProcessEventsFlags flags = QEventLoop::WaitForMoreEvents;
    if (events == WaitEvents::WithoutUserInput)
        flags |= QEventLoop::ExcludeUserInputEvents;
    const QDeadlineTimer deadline =
        unlimited ? QDeadlineTimer(QDeadlineTimer::Forever) : QDeadlineTimer(time);
    QTimer wakeAtDeadline;
    // A coarse timer may fire too early. The loop would then sleep for the whole time once more.
    wakeAtDeadline.setTimerType(Qt::PreciseTimer);
    if (!unlimited)
        wakeAtDeadline.start(time);
    // Called while an event is handled, the event loop would sleep although more events wait behind it.
    QCoreApplication::sendPostedEvents();
    // Set before every turn: an event that is delivered here may itself wait for this work, and clears the
    // event loop when it gives up.
    const auto sleepUntilDone = [this](QAbstractEventDispatcher *eventLoop) {
        const std::lock_guard lock(state->mutex);
        state->waitingEventLoop = eventLoop;
        return !state->done;
    };
    while (sleepUntilDone(QAbstractEventDispatcher::instance()) && !deadline.hasExpired())
        QCoreApplication::processEvents(flags);
    sleepUntilDone(nullptr);
    // It may have used up the wake-up of the wait that it was called from: that one must look again.
    QAbstractEventDispatcher::instance()->wakeUp();
    return IsDone();
}

bool InGuiThread()
{
    const QCoreApplication *application = QCoreApplication::instance();
    return !application || application->thread() == QThread::currentThread();
}

/// The threads for which the GUI thread is at work. Only that one uses the list.
static std::vector<const QThread *> served;

bool GuiThreadWorksFor(const QThread *thread) { return std::ranges::count(served, thread) > 0; }

bool RunInGuiThread(const std::function<void()> &work)
{
    if (InGuiThread()) {
        work();
        return true;
    }
    struct Call {
        const std::function<void()> &work;
        const QThread *caller = QThread::currentThread();
        bool ran = false;
    };
    const HandOver handOver;
    const auto call = std::make_shared<Call>(Call{work});
    // Qt destroys the request after it ran, and also when the application ends before: both wake the caller.
    std::shared_ptr<void> wakeCaller(nullptr, [handOver](void *) { handOver.MarkDone(); });
    PostWork(QCoreApplication::instance(),
             [request = std::weak_ptr<Call>(call), wakeCaller = std::move(wakeCaller)] {
                 // Gone when the caller's thread was terminated.
                 if (const std::shared_ptr<Call> wanted = request.lock()) {
                     wanted->ran = true;
                     served.push_back(wanted->caller);
                     wanted->work();
                     served.pop_back();
                 }
             });
    handOver.Wait();
    return call->ran;
}

void RunBesideGuiThread(const std::function<void()> &work, WaitEvents events)
{
    if (!InGuiThread())
        return work();
    const HandOver done;
    PostWorkToPool([&work, done] {
        work();
        done.MarkDone();
    });
    done.Wait(events);
}

void EndThread(QThread &thread)
{
    const HandOver ended;
    QObject::connect(&thread, &QThread::finished, [ended] { ended.MarkDone(); });
    thread.quit();
    if (!thread.isRunning() || ended.WaitFor(std::chrono::seconds(1))) {
        thread.wait();
        return;
    }
    thread.terminate();
    if (!thread.wait(1000))
        qFatal("Thread %s hangs and can't be ended.", qPrintable(thread.objectName()));
}
