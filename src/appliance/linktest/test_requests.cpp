#include "appliance/linktest/test_requests.h"

#include "appliance/issue_cmd.h"
#include "applianceclient/commands/vt_cmd_ibert.h"
#include "applianceclient/commands/vt_cmd_session.h"
#include "applianceclient/records/vt_cfg_link.h"

TestRequests::TestRequests(const VtCmdEmit &send) : send(send) { jobs.setMaxThreadCount(1); }

bool TestRequests::SessionHeld() const { return link && link->getSessionConnected(); }

void TestRequests::Start(const Job &job, const std::function<void(ZemRes)> &sequel)
{
    if (finishing)
        return;
    jobs.start([this, job, sequel] {
        const auto goOn = [this, sequel, result = job()] {
            if (sequel && !finishing)
                sequel(result);
        };
        QMetaObject::invokeMethod(this, goOn, Qt::QueuedConnection);
    });
}

void TestRequests::Finish(const Job &last)
{
    if (std::exchange(finishing, true))
        return;
    jobs.clear();
    const HandOver done;
    jobs.start([&last, done] {
        last();
        done.MarkDone();
    });
    WaitImpatiently(done);
}

ZemRes TestRequests::Issue(VtCmdVantel *command)
{
    command->setCfgLink(link);
    return RunCmd(send, command);
}

ZemRes TestRequests::SendIbertConfig(const QList<VsIbertConfig> &channels)
{
    auto request = std::make_unique<VsCmdConfigIbert>();
    for (const VsIbertConfig &channel : channels)
        request->AddConfig(int(channel.getChId()), channel);
    auto *command = new VtCmdIbert;
    command->setConfigIbert(std::move(request));
    return Issue(command);
}

ZemRes TestRequests::StartStopIbert(bool start, int channelCount)
{
    VsIbertControl control;
    for (int channel = 0; channel < channelCount; ++channel)
        control.AddChId(channel);
    control.setStart(start);
    control.setStop(!start);
    auto *command = new VtCmdIbert;
    command->setControlIbert(std::make_unique<VsCmdControlIbert>());
    command->getControlIbert()->setIbertControl(control);
    return Issue(command);
}

ZemRes TestRequests::ReadIbertState(VsIbertState &state)
{
    auto *command = new VtCmdIbert;
    command->setIbertState(std::make_unique<VsCmdIbertState>());
    command->setVsIbertState(&state);
    return Issue(command);
}

ZemRes TestRequests::OpenEyeScanValueChannel(quint32 lane, EyeScanProxy *proxy)
{
    auto *command = new VtCmdEyeScanValue;
    command->setChannelIndex(lane);
    command->setEyeScanProxy(proxy);
    return Issue(command);
}

ZemRes TestRequests::SendStartStopEyeScan(bool start, const QList<VsEyeScanRequest::Config> &lanes,
                                          VsEyeScanReply *sizes)
{
    auto control = std::make_unique<VsCmdEyeScanControl>();
    control->getRequest()->setStart(start);
    control->getRequest()->setStop(!start);
    for (const VsEyeScanRequest::Config &lane : lanes)
        control->getRequest()->AddConfig(lane);
    control->setReply(sizes);
    auto *command = new VtCmdEyeScan;
    command->setEyeScanControl(std::move(control));
    return Issue(command);
}

ZemRes TestRequests::DisconnectSession(quint32 uuid)
{
    auto *command = new VtCmdSessionConnection;
    command->setDisconnect(true);
    command->setUuid(uuid);
    return Issue(command);
}
