#include "foundation/commands/zem_cmd_queue.h"

#include "foundation/commands/zem_cmd_handler.h"

/// Deletes a command that will never be handled, and lets its issuer know.
static void Refuse(std::unique_ptr<ZemCmd> cmd)
{
    ZemRes stopped;
    stopped.AddErr("The command was not carried out, since its queue was stopped.", ZemResErr::Error, false);
    cmd->setRes(stopped);
}

ZemCmdQueue::ZemCmdQueue(ZemCmdHandler *handler, bool forwardUnhandled, const QString &threadName)
    : handler(handler), forwardUnhandled(forwardUnhandled)
{
    thread.setObjectName(threadName);
    worker.moveToThread(&thread);
    thread.start();
}

ZemCmdQueue::~ZemCmdQueue()
{
    Stop();
    EndThread(thread);
    if (running) // it hung, and its thread was terminated
        Refuse(std::move(running));
}

void ZemCmdQueue::Add(ZemCmd *cmd)
{
    std::unique_ptr<ZemCmd> added(cmd);
    {
        const std::lock_guard lock(mutex);
        if (!stopped) {
            const bool wakeWorker = waiting.empty() && !running;
            waiting.push_back(std::move(added));
            if (wakeWorker)
                QMetaObject::invokeMethod(
                    &worker, [this] { Run(); }, Qt::QueuedConnection);
            return;
        }
    }
    Refuse(std::move(added));
}

bool ZemCmdQueue::Idle() const
{
    const std::lock_guard lock(mutex);
    return waiting.empty() && !running;
}

void ZemCmdQueue::Stop()
{
    Cmds refused;
    {
        const std::lock_guard lock(mutex);
        stopped = true;
        refused.swap(waiting);
    }
    for (std::unique_ptr<ZemCmd> &cmd : refused)
        Refuse(std::move(cmd));
}

void ZemCmdQueue::Run()
{
    for (;;) {
        {
            const std::lock_guard lock(mutex);
            if (waiting.empty())
                return;
            running = std::move(waiting.front());
            waiting.pop_front();
        }
        const WorkFor asker(running->getCause());
        handler->Handle(running.get());
        Finish();
    }
}

void ZemCmdQueue::Finish()
{
    ZemRes *res = running->getRes();
    const bool failed = res && res->HasError();
    if (failed)
        ReportErrors(*res, [this](const QString &text, ZemLog::MessageType type, bool msgBox) {
            emit Log(text, type, msgBox);
        });

    Cmds finished; // deleted without the lock, which wakes their issuers
    {
        const std::lock_guard lock(mutex);
        finished.push_back(std::move(running));
        while (failed && !waiting.empty() && waiting.front()->getIgnoreOnError()) {
            finished.push_back(std::move(waiting.front()));
            waiting.pop_front();
        }
    }
    if (forwardUnhandled && !finished.front()->getHandled())
        emit ZemCmdSignal(finished.front().release());
}
