#include "scripting/tcl/tcl_interp_thread.h"

#include "scripting/ch_main.h"

/// Little enough for the console to take it in between two paintings.
static constexpr qsizetype mostPendingOutput = 16 * 1024;

TclInterpThread::TclInterpThread(std::function<void(commandsManager &)> registerCallBacks)
    : registerCallBacks(std::move(registerCallBacks))
{
    setObjectName("TclInterpThread");
    start();
}

void TclInterpThread::End()
{
    Stop();
    EndThread(*this);
}

TclResult TclInterpThread::Eval(const QString &script, bool deliverEvents)
{
    std::unique_lock lock(mutex);
    result = {TclResult::Error, chMain::closingMessage};
    if (stopped)
        return result;
    const HandOver done;
    scriptDone = done;
    nextScript = script;
    changed.notify_all();
    if (!deliverEvents)
        changed.wait(lock, [&] { return done.IsDone(); });
    lock.unlock();
    done.Wait();
    lock.lock();
    return result;
}

void TclInterpThread::Stop()
{
    const std::lock_guard lock(mutex);
    stopped = true;
    if (commands)
        commands->Cancel();
    changed.notify_all();
    // A script that waits for another program doesn't notice. It must not keep this one from ending.
    scriptDone.MarkDone();
}

void TclInterpThread::run()
{
    // Not freed when the thread has to be terminated: Tcl can't delete an interpreter inside a script.
    auto *const interpreter = new commandsManager([this](QByteArrayView bytes) { Write(bytes); });
    registerCallBacks(*interpreter);

    std::unique_lock lock(mutex);
    while (true) {
        changed.wait(lock, [this] { return stopped || nextScript; });
        if (stopped)
            break;
        const QString script = *std::exchange(nextScript, {});
        commands = interpreter;
        lock.unlock();
        const TclResult outcome = interpreter->Eval(script);
        lock.lock();
        commands = nullptr;
        result = outcome;
        scriptDone.MarkDone();
        changed.notify_all();
    }
    lock.unlock();
    delete interpreter;
}

void TclInterpThread::Write(QByteArrayView bytes)
{
    std::unique_lock lock(mutex);
    changed.wait(lock, [this] { return stopped || output.size() < mostPendingOutput; });
    if (stopped)
        return;
    const bool isFirst = output.isEmpty();
    output.append(bytes);
    lock.unlock();
    if (isFirst)
        emit OutputWaits();
}

QByteArray TclInterpThread::TakeOutput()
{
    const std::lock_guard lock(mutex);
    changed.notify_all();
    return std::exchange(output, {});
}
