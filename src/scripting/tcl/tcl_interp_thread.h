#pragma once

#include "foundation/hand_over.h"
#include "scripting/tcl/commands_manager.h"

#include <condition_variable>
#include <mutex>
#include <optional>
#include <QThread>

/// The thread in which the interpreter is made, works and is deleted. Its functions are for other threads.
class TclInterpThread : public QThread
{
    Q_OBJECT

public:
    /// The function runs in the thread, before the first script.
    explicit TclInterpThread(std::function<void(commandsManager &)> registerCallBacks);
    ~TclInterpThread() override { End(); }

    /// One script at a time. Waits until it has ended or is cancelled.
    TclResult Eval(const QString &script, bool deliverEvents);
    /// Cancels the running script and all later ones.
    void Stop();
    /// Stops, and delivers events until the thread is over.
    void End();

    /// What scripts have written since the last call.
    QByteArray TakeOutput();

signals:
    /// Sent once, until the output is taken. A script waits while there is too much of it.
    void OutputWaits();

protected:
    void run() override;

private:
    void Write(QByteArrayView bytes);

    std::function<void(commandsManager &)> registerCallBacks;

    std::mutex mutex;
    std::condition_variable changed;
    commandsManager *commands = nullptr; // while a script runs
    std::optional<QString> nextScript;
    HandOver scriptDone;
    TclResult result;
    QByteArray output;
    bool stopped = false;
};
