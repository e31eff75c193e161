#include "waveviewer/actions/user_action_queue.h"

#include "waveviewer/actions/user_actions.h"

#include <QThread>

namespace
{

const UserActionLoadFile *AsLoad(const std::unique_ptr<UserAction> &action)
{
    return dynamic_cast<const UserActionLoadFile *>(action.get());
}

/// Two of these aren't one: the second takes the first back.
bool Toggles(const UserAction &action)
{
    return action.getType() == UserAction::LockMarker || action.getType() == UserAction::ToggleSnap ||
           action.getType() == UserAction::ToggleAllSignals ||
           action.getType() == UserAction::ToggleShortNames;
}

} // namespace

UserActionQueue::UserActionQueue(UserActionHandler *topHandler)
    : topHandler(topHandler), thread(QThread::create([this] { Run(); }))
{
    thread->setObjectName("UserActionQueueWorker");
    thread->start();
}

UserActionQueue::~UserActionQueue()
{
    RefuseLoads();
    // Pending actions may need the GUI thread, so it goes on delivering events.
    const HandOver ended;
    connect(thread.get(), &QThread::finished, [ended] { ended.MarkDone(); });
    {
        const std::lock_guard lock(mutex);
        closing = true;
        changed.notify_all();
    }
    ended.Wait();
    thread->wait();
}

void UserActionQueue::Add(UserAction *action)
{
    std::unique_ptr<UserAction> dropped(action); // deleted after the lock: somebody may wait for it
    const std::lock_guard lock(mutex);
    if (closing)
        return;
    const UserActionLoadFile *load = AsLoad(dropped);
    const bool repeat =
        !pending.empty() && *action == *pending.back() && !Toggles(*action) && !(load && load->IsAwaited());
    if (!repeat)
        pending.push_back(std::move(dropped));
    else if (const UserActionLoadFile *last = AsLoad(pending.back()); !last || !last->IsAwaited())
        std::swap(pending.back(),
                  dropped); // equal actions may differ in what isn't compared: the newer counts
    changed.notify_all();
}

void UserActionQueue::RefuseLoads()
{
    std::deque<std::unique_ptr<UserAction>> refused;
    const std::lock_guard lock(mutex);
    for (std::unique_ptr<UserAction> &action : pending)
        if (AsLoad(action))
            refused.push_back(std::move(action));
    std::erase(pending, nullptr);
}

void UserActionQueue::Run()
{
    while (true) {
        std::unique_ptr<UserAction> action;
        {
            std::unique_lock lock(mutex);
            changed.wait(lock, [this] { return closing || !pending.empty(); });
            if (pending.empty())
                return;
            action = std::move(pending.front());
            pending.pop_front();
        }
        const WorkFor asker(action->getCause());
        if (action->getThreadType() == UserAction::GuiThread)
            RunInGuiThread([&] { topHandler->Handle(action.get()); });
        else
            topHandler->Handle(action.get());
    }
}
