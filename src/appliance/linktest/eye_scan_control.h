#pragma once

#include "applianceclient/commands/vs_eye_scan.h"
#include "foundation/results/zem_res.h"

#include <map>
#include <stop_token>

class TestRequests;

/// Starts and stops the eye scans of lanes, and passes their values on. For the GUI thread.
///
/// Of each scan come, in this order: its start, the size of its grid, its values and its end.
class EyeScanControl : public QObject
{
    Q_OBJECT

public:
    using Lanes = QList<VsEyeScanRequest::Config>;

    explicit EyeScanControl(TestRequests &requests) : requests(requests) {}

    bool Running(quint32 lane) const { return scans.contains(lane); }
    /// Those that run already go on.
    void Start(Lanes lanes);
    void Stop(Lanes lanes);
    /// Cuts all streams off without another signal. Gives the lanes on which the appliance may still scan.
    Lanes Abandon();

signals:
    void RunningChanged(quint32 lane, bool running);
    void StartFailed(const ZemRes &result);
    void SetEyeScanSize(const VsEyeScanReply::Config &size);
    /// The flag marks the last value of a scan.
    void SetEyeScanValue(const VsEyeScanValue::Value &value, bool last);

private:
    struct Scan {
        quint32 lane = 0;
        std::stop_source stream;
        bool sized = false;
        bool over = false;
        QList<VsEyeScanValue> batches; // they flow before the reply with the size is here
    };
    using Scans = QList<std::shared_ptr<Scan>>;

    /// In a job.
    ZemRes OpenStream(const std::shared_ptr<Scan> &scan);
    void Started(const Scans &started, const VsEyeScanReply &sizes);
    void Failed(const Scans &failed, const ZemRes &result);
    void PassOn(const std::shared_ptr<Scan> &scan);
    /// False for a scan that was stopped, of which something still comes in.
    bool IsCurrent(const std::shared_ptr<Scan> &scan) const;

    TestRequests &requests;
    std::map<quint32, std::shared_ptr<Scan>> scans; // by lane
    Scans stopping;                                 // the appliance hasn't been told yet
};
