#pragma once

#include "applianceclient/engine/vt_cmd_handler_main.h"
#include "foundation/commands/zem_cmd_queue.h"

/// Runs the client's commands one at a time, through the dispatcher and then the handlers that were added.
///
/// Two kinds don't stand in line. A heartbeat and the abort of a download would wait for the very download,
/// or for an open dialog. And a command that the GUI thread waits for, while the engine waits for that
/// thread, would never have its turn.
class VtEngineMain : public ZemCmdHandler
{
    Q_OBJECT

public:
    explicit VtEngineMain(VantelClient *client);
    ~VtEngineMain() override { Stop(); }

    /// Takes the command over, in any thread.
    void VtCmdSlot(VtCmd *cmd);

    /// Refuses the commands that wait and all later ones, and returns when the running ones and the eye scans
    /// are over.
    void Stop();

    /// For the queues.
    void Handle(ZemCmd *cmd) override;

signals:
    void Log(const QString &text, ZemLog::MessageType type, bool msgBox);
    void ReqAppClose();

private:
    std::unique_ptr<ZemCmdQueue> MakeQueue(const QString &threadName);
    void CarryOut(VtCmd &cmd);
    void HandleInGuiThread(ZemCmd *cmd);
    bool IsStopped();

    VtCmdHandlerMain dispatcher;

    std::mutex mutex; // guards the two below
    int runningCount = 0;
    bool stopped = false;
    const HandOver overAfterStop;

    const std::unique_ptr<ZemCmdQueue> queue;
    const std::unique_ptr<ZemCmdQueue> urgentQueue;

    // The GUI thread's own: how many commands it is running inside each other, and a queue for each depth.
    size_t guiDepth = 0;
    std::vector<std::unique_ptr<ZemCmdQueue>> innerQueues;
};
