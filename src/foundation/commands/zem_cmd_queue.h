#pragma once

#include "foundation/commands/zem_cmd.h"
#include "foundation/logging/zem_log.h"

#include <deque>
#include <memory>
#include <mutex>
#include <QThread>

class ZemCmdHandler;

/// Runs commands one at a time, in the order added, in a thread of its own.
class ZemCmdQueue : public QObject
{
    Q_OBJECT

public:
    /// With forwardUnhandled, a command that no handler took goes out through ZemCmdSignal.
    ZemCmdQueue(ZemCmdHandler *handler, bool forwardUnhandled,
                const QString &threadName = "ZemCmdQueueWorker");
    /// Called in the GUI thread, which goes on serving the running command.
    ~ZemCmdQueue() override;

    /// Takes the command over, from any thread.
    void Add(ZemCmd *cmd);

    /// Whether every command is done.
    bool Idle() const;

    /// No further command starts: those that wait, and all that are added later, are deleted with an error in
    /// their result. The destructor stops too, and gives the running command a second.
    void Stop();

signals:
    /// The receiver owns the command.
    void ZemCmdSignal(ZemCmd *cmd);
    /// Why a command failed.
    void Log(const QString &text, ZemLog::MessageType type, bool msgBox);

private:
    using Cmds = std::deque<std::unique_ptr<ZemCmd>>;

    void Run();
    void Finish();

    ZemCmdHandler *handler;
    const bool forwardUnhandled;

    mutable std::mutex mutex; // guards the three below
    Cmds waiting;
    std::unique_ptr<ZemCmd> running;
    bool stopped = false;

    QThread thread;
    QObject worker; // lives in the thread
};
