#include "appliance/issue_cmd.h"

#include "applianceclient/records/vt_cfg_vantel.h"
#include "applianceclient/transport/command_calls.h"
#include "applianceclient/vantel_client.h"
#include "capturetypes/zem_err_codes.h"
#include "foundation/post_work.h"
#include "foundation/system/probe_server.h"
#include "foundation/widgets/job_wait.h"
#include "foundation/widgets/zem_msg_box.h"
#include "foundation/work_stop.h"

#include <QTimer>
#include <semaphore>

using namespace std::chrono_literals;

namespace
{

/// Cuts off what keeps the engine's queue, once started.
struct QueueClearing : QTimer {
    QueueClearing()
    {
        setInterval(100ms);
        callOnTimeout(CommandCalls::CutOffOverdue);
    }
};

} // namespace

QString PeerName(const VtCfgLink *link)
{
    const VtCfgLock lock;
    if (link && link->getCfgNic()->getAddress() == QHostAddress(ProbeServer::Address()))
        return QObject::tr("the probe server");
    const QString name = link ? link->getCfgVantel()->getName() : QString();
    return name.isEmpty() ? QObject::tr("the Vantel") : QObject::tr("Vantel '%1'").arg(name);
}

bool WaitForAppliance(const QString &peer, const HandOver &done, std::stop_source stop)
{
    if (!InGuiThread()) // it is part of a job, whose "Abort" clears the queue
        return WaitForJob(peer, done, [&] { stop.request_stop(); });
    QueueClearing clearing;
    return WaitForJob(peer, done, [&] {
        stop.request_stop();
        clearing.start();
    });
}

void WaitImpatiently(const HandOver &done)
{
    QueueClearing clearing;
    clearing.start();
    WaitForJob(PeerName(nullptr), done, [] {});
}

ZemRes AskAppliance(const QString &peer, const std::function<ZemRes()> &question,
                    std::chrono::milliseconds undisturbed)
{
    if (!InGuiThread()) { // it is part of a job
        const ZemRes answer = question();
        return answer.HasError() && WorkStop().stop_requested() ? ZemErrCodes::GivenUp() : answer;
    }
    ZemRes result;
    const HandOver done;
    const std::stop_source stop;
    const auto answered = std::make_shared<std::binary_semaphore>(0);
    PostWorkToPool([&, done, answered, token = stop.get_token()] {
        DoStoppable(token, [&] { result = question(); });
        answered->release();
        done.MarkDone();
    });
    if (!answered->try_acquire_for(undisturbed) && !WaitForAppliance(peer, done, stop) && result.HasError())
        return ZemErrCodes::GivenUp();
    return result;
}

ZemRes RunCmd(const VtCmdEmit &send, VtCmd *command)
{
    ZemRes result;
    const HandOver done;
    const std::stop_source stop;
    const auto *const addressed = dynamic_cast<const VtCmdVantel *>(command);
    const QString peer = PeerName(addressed ? addressed->getCfgLink() : nullptr);
    command->setIssuerRes(&result);
    command->setDone(done);
    command->setStop(stop.get_token());
    command->setGuiThreadWaits(InGuiThread());
    send(command);
    WaitForAppliance(peer, done, stop);
    return result;
}

void WarnIfFailed(QWidget *window, const ZemRes &result, const QString &outcome)
{
    QStringList reasons;
    for (qsizetype i = 0; i < result.ErrCount(); ++i) {
        if (result.ErrAt(i).getHandled() && result.ErrAt(i).getShowDialog() && result.getShowDialog())
            return;
        if (result.ErrAt(i).IsError())
            reasons += result.ErrAt(i).getErrMsg();
    }
    if (!reasons.isEmpty() && window->isVisible())
        ZemMsgBox::warning(window, outcome + "\n\n" + reasons.first());
}
