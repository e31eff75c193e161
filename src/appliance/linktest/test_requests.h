#pragma once

#include "applianceclient/commands/vs_eye_scan.h"
#include "applianceclient/commands/vs_ibert.h"
#include "applianceclient/commands/vt_cmd.h"

#include <QThreadPool>

class EyeScanProxy;

/// What the transceiver test asks of the appliance. The requests wait for their answer, so they are made in
/// jobs, which run beside the GUI thread: one after the other, in the order asked.
class TestRequests : public QObject
{
    Q_OBJECT

public:
    using Job = std::function<ZemRes()>;

    explicit TestRequests(const VtCmdEmit &send);

    void setCfgLink(VtCfgLink *value) { link = value; }
    bool SessionHeld() const;

    /// The sequel gets the job's result in the GUI thread, unless Finish was called meanwhile.
    void Start(const Job &job, const std::function<void(ZemRes)> &sequel = {});
    /// Drops the jobs that haven't begun, and returns after this last one.
    void Finish(const Job &last);

    // IBERT names a channel by its place among the used lanes.
    ZemRes SendIbertConfig(const QList<VsIbertConfig> &channels);
    ZemRes StartStopIbert(bool start, int channelCount);
    ZemRes ReadIbertState(VsIbertState &state);
    // An eye scan names it by the number of its lane.
    ZemRes OpenEyeScanValueChannel(quint32 lane, EyeScanProxy *proxy);
    ZemRes SendStartStopEyeScan(bool start, const QList<VsEyeScanRequest::Config> &lanes,
                                VsEyeScanReply *sizes = nullptr);
    ZemRes DisconnectSession(quint32 uuid);

private:
    ZemRes Issue(VtCmdVantel *command);

    const VtCmdEmit send;
    VtCfgLink *link = nullptr;
    bool finishing = false;
    QThreadPool jobs;
};
