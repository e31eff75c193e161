#pragma once

#include <functional>
#include <QObject>

class QThreadPool;

// Work for another thread, without waiting for it. Qt hands over under locks that the thread sanitizer can't
// see, so it takes all that travels with a queued call for a race. It can judge what travels with these.

/// Runs the work in the receiver's thread, in turn with its queued signals; never once the receiver is gone.
void PostWork(QObject *receiver, std::function<void()> work);

/// Connects a signal to a slot, or to another signal, that gets each call as posted work. A queued connection
/// would forget for whom the sender works, and so who gets a message box.
template <class Sender, class Signal, class Receiver, class Slot>
void ConnectPosted(Sender *sender, Signal signal, Receiver *receiver, Slot slot)
{
    const auto post = [=](const auto &...values) {
        PostWork(receiver, [=] { std::invoke(slot, receiver, values...); });
    };
    QObject::connect(sender, signal, receiver, post, Qt::DirectConnection);
}

/// Runs the work in a thread of the global pool, beyond the one that this has for each processor. So it may
/// wait, also for others there. What computes on all processors uses QtConcurrent, and never waits.
void PostWorkToPool(std::function<void()> work);
void PostWorkToPool(std::function<void()> work, QThreadPool &pool);
