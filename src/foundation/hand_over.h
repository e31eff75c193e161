#pragma once

#include <chrono>
#include <functional>
#include <memory>

class QThread;

/// Which events the GUI thread goes on delivering while it waits.
enum class WaitEvents {
    WithoutUserInput, // painting, timers and queued signals
    All,              // clicks and keys too, where a dialog offers Cancel or Abort
};

/// A piece of work that one thread gives to another and waits for.
///
/// Copies stand for the same piece of work: the issuer keeps one to wait on, another travels with the request
/// and is marked done on every path. Waiting costs nothing, and a waiting GUI thread stays alive, so the
/// other thread may in turn need the GUI thread.
class HandOver
{
public:
    HandOver();

    /// Wakes everybody who waits. Further calls change nothing.
    void MarkDone() const;
    bool IsDone() const;

    void Wait(WaitEvents events = WaitEvents::WithoutUserInput) const;

    /// Whether the work was done in time.
    bool WaitFor(std::chrono::milliseconds time, WaitEvents events = WaitEvents::WithoutUserInput) const;

private:
    struct State;
    std::shared_ptr<State> state;
};

/// True in the thread of the application object, and while there is no application object.
bool InGuiThread();

/// Runs the work in the GUI thread and returns when it is over; at once when called there.
/// False when the program ended before the work could start.
bool RunInGuiThread(const std::function<void()> &work);

/// Runs long work and returns when it is over, for the GUI thread in the pool while events go on. Where it
/// waits for another program, call DoJob instead, which the user can abort (foundation/widgets/job_wait.h).
void RunBesideGuiThread(const std::function<void()> &work, WaitEvents events = WaitEvents::WithoutUserInput);

/// Ends the event loop of a thread and returns when the thread is over. What the thread is doing gets a
/// second, and may need the GUI thread meanwhile; after that it is terminated. Where even that doesn't help,
/// as with an endless loop, the program ends: what the thread works with is about to go.
void EndThread(QThread &thread);
