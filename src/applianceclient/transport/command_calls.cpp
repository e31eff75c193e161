/*
 * Registers calls that run inside a command or may take long, and cancels those still registered
 * after one second whenever CutOffOverdue() runs.
 */
#include "applianceclient/transport/command_calls.h"

#include <map>
#include <mutex>
#include <QDeadlineTimer>

namespace
{

constexpr std::chrono::seconds patience(1);

struct Call {
    QDeadlineTimer due;
    std::function<void()> cancel;
};

std::mutex mutex;
std::map<const void *, Call> calls;
// Kept per thread, so During() affects only calls begun on its own thread.
thread_local bool inCommand = false;

} // namespace

void CommandCalls::During(const std::function<void()> &work)
{
    inCommand = true;
    work();
    inCommand = false;
}

void CommandCalls::CutOffOverdue()
{
    const std::lock_guard lock(mutex);
    for (const auto &[key, call] : calls) {
        // The entry stays until End(), and the lock is held, so cancel must tolerate repetition
        // and must not call Begin() or End().
        if (call.due.hasExpired())
            call.cancel();
    }
}

void CommandCalls::Begin(const void *call, bool mayTakeLong, const std::function<void()> &cancel)
{
    if (!inCommand && !mayTakeLong)
        return;
    const std::lock_guard lock(mutex);
    calls[call] = {QDeadlineTimer(patience), cancel};
}

void CommandCalls::End(const void *call)
{
    const std::lock_guard lock(mutex);
    calls.erase(call);
}
