#include "applianceclient/engine/vt_engine_main.h"

#include "applianceclient/commands/vt_cmd_connection.h"
#include "applianceclient/commands/vt_cmd_files.h"
#include "applianceclient/transport/command_calls.h"
#include "capturetypes/zem_err_codes.h"
#include "foundation/work_stop.h"

static bool IsUrgent(const VtCmd *cmd)
{
    if (const auto *keepAlive = dynamic_cast<const VtCmdKeepAlive *>(cmd))
        return keepAlive->getKind() == KeepAliveKind::HeartBeat;
    const auto *files = dynamic_cast<const VtCmdFileManagement *>(cmd);
    return files && files->getDownloadFileAbort() && !files->getDownloadFile();
}

static void Refuse(ZemCmd *cmd)
{
    ZemRes ended;
    ended.AddErr("The command was not carried out, since the program ends.", ZemResErr::Error, false);
    cmd->setRes(ended);
}

VtEngineMain::VtEngineMain(VantelClient *client)
    : dispatcher(client), queue(MakeQueue("VtEngineMain")), urgentQueue(MakeQueue("VtEngineUrgent"))
{
    AddHandler(&dispatcher);
    connect(&dispatcher, &VtCmdHandlerMain::Log, this, &VtEngineMain::Log, Qt::DirectConnection);
    connect(&dispatcher, &VtCmdHandlerMain::ReqAppClose, this, &VtEngineMain::ReqAppClose,
            Qt::DirectConnection);
}

std::unique_ptr<ZemCmdQueue> VtEngineMain::MakeQueue(const QString &threadName)
{
    auto made = std::make_unique<ZemCmdQueue>(this, false, threadName);
    connect(made.get(), &ZemCmdQueue::Log, this, &VtEngineMain::Log, Qt::DirectConnection);
    return made;
}

void VtEngineMain::VtCmdSlot(VtCmd *cmd)
{
    if (IsStopped()) { // the queues deliver events while they are destroyed
        Refuse(cmd);
        delete cmd;
        return;
    }
    if (IsUrgent(cmd))
        return urgentQueue->Add(cmd);
    if (!cmd->getGuiThreadWaits() || !InGuiThread() || guiDepth == 0)
        return queue->Add(cmd);
    while (innerQueues.size() < guiDepth)
        innerQueues.push_back(MakeQueue("VtEngineInner"));
    innerQueues[guiDepth - 1]->Add(cmd);
}

void VtEngineMain::Handle(ZemCmd *cmd)
{
    std::unique_lock lock(mutex);
    if (stopped)
        return Refuse(cmd);
    ++runningCount;
    lock.unlock();

    if (cmd->getThreadType() != ZemCmd::GuiThread)
        CarryOut(static_cast<VtCmd &>(*cmd));
    else if (!RunInGuiThread([&] { HandleInGuiThread(cmd); }))
        Refuse(cmd);

    lock.lock();
    if (--runningCount == 0 && stopped)
        overAfterStop.MarkDone();
}

void VtEngineMain::CarryOut(VtCmd &cmd)
{
    const std::stop_token stop = cmd.getStop();
    DoStoppable(stop, [&] { CommandCalls::During([&] { ZemCmdHandler::Handle(&cmd); }); });
    if (ZemRes *result = cmd.getRes(); result && result->HasError() && stop.stop_requested())
        *result = ZemErrCodes::GivenUp();
}

void VtEngineMain::HandleInGuiThread(ZemCmd *cmd)
{
    if (IsStopped())
        return Refuse(cmd);
    ++guiDepth;
    ZemCmdHandler::Handle(cmd);
    --guiDepth;
}

bool VtEngineMain::IsStopped()
{
    const std::lock_guard lock(mutex);
    return stopped;
}

void VtEngineMain::Stop()
{
    queue->Stop();
    urgentQueue->Stop();
    {
        const std::lock_guard lock(mutex);
        stopped = true;
        if (runningCount == 0)
            overAfterStop.MarkDone();
    }
    dispatcher.StopEyeScans();
    overAfterStop.Wait();
}
