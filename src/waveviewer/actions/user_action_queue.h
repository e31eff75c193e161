#pragma once

#include "foundation/gui_thread_work.h"
#include "waveviewer/actions/user_action_handler.h"

#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>

class QThread;

/// Carries out what the user asks of one viewer: one action at a time, in the order of the requests.
///
/// Long work runs in the queue's own thread, so that the window stays alive. Actions for the GUI thread run
/// there while the queue waits.
class UserActionQueue : public QObject
{
    Q_OBJECT

public:
    /// The handler is borrowed, like those added to it.
    explicit UserActionQueue(UserActionHandler *topHandler);
    /// Carries out what is still pending, but for loads.
    ~UserActionQueue() override;

    void AddHandler(UserActionHandler *handler) { topHandler->AddHandler(handler); }

    /// Gives up the loads that haven't begun: who waits for one learns that it failed.
    void RefuseLoads();

    /// Whether the present action is in the GUI thread, which asks this: a file dialog may be open. Who waits
    /// there for a later action waits for ever.
    bool HoldsGuiThread() const { return GuiThreadWorksFor(thread.get()); }

public slots:
    /// Takes the action over, from any thread. One that repeats the last pending action takes its place, so
    /// a burst of mouse moves or scroll steps never piles up; but toggles all count. While the queue is being
    /// deleted actions are refused.
    void Add(UserAction *action);

private:
    void Run();

    UserActionHandler *topHandler;

    std::mutex mutex;
    std::condition_variable changed;
    std::deque<std::unique_ptr<UserAction>> pending;
    bool closing = false;

    std::unique_ptr<QThread> thread; // the last to be made: it uses all of the above
};
