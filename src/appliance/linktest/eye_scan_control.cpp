#include "appliance/linktest/eye_scan_control.h"

#include "appliance/linktest/test_requests.h"
#include "applianceclient/transport/eye_scan_proxy.h"

void EyeScanControl::Start(Lanes lanes)
{
    Scans started;
    lanes.removeIf([this](const VsEyeScanRequest::Config &lane) { return Running(lane.chId); });
    for (const VsEyeScanRequest::Config &lane : std::as_const(lanes)) {
        started += scans[lane.chId] = std::make_shared<Scan>();
        started.last()->lane = lane.chId;
        emit RunningChanged(lane.chId, true);
    }
    if (started.isEmpty())
        return;

    const auto sizes = std::make_shared<VsEyeScanReply>();
    const auto job = [=, this] {
        for (const std::shared_ptr<Scan> &scan : started)
            if (ZemRes opened = OpenStream(scan); opened.HasError())
                return opened;
        return requests.SendStartStopEyeScan(true, lanes, sizes.get());
    };
    requests.Start(job, [=, this](const ZemRes &result) {
        if (result.HasError())
            Failed(started, result);
        else
            Started(started, *sizes);
    });
}

ZemRes EyeScanControl::OpenStream(const std::shared_ptr<Scan> &scan)
{
    // Nobody owns the proxy: its stream may outlast the window.
    auto *proxy = new EyeScanProxy(scan->stream);
    proxy->moveToThread(thread());
    connect(proxy, &EyeScanProxy::NewEyeScanValue, this, [this, scan](const VsEyeScanValue &batch) {
        scan->batches += batch;
        PassOn(scan);
    });
    connect(proxy, &EyeScanProxy::Ended, this, [this, scan] {
        scan->over = true;
        PassOn(scan);
    });
    connect(proxy, &EyeScanProxy::Ended, proxy, &QObject::deleteLater);
    return requests.OpenEyeScanValueChannel(scan->lane, proxy);
}

void EyeScanControl::Started(const Scans &started, const VsEyeScanReply &sizes)
{
    for (const std::shared_ptr<Scan> &scan : started) {
        for (int i = 0; i < sizes.ConfigCount() && IsCurrent(scan); ++i)
            if (sizes.ConfigAt(i).chId == scan->lane)
                emit SetEyeScanSize(sizes.ConfigAt(i));
        scan->sized = true;
        PassOn(scan);
    }
}

void EyeScanControl::Failed(const Scans &failed, const ZemRes &result)
{
    for (const std::shared_ptr<Scan> &scan : failed) {
        scan->stream.request_stop();
        if (IsCurrent(scan)) {
            scans.erase(scan->lane);
            emit RunningChanged(scan->lane, false);
        }
    }
    emit StartFailed(result);
}

void EyeScanControl::PassOn(const std::shared_ptr<Scan> &scan)
{
    if (!scan->sized || !IsCurrent(scan))
        return;
    for (const VsEyeScanValue &batch : std::exchange(scan->batches, {}))
        for (int i = 0; i < batch.ValueCount(); ++i)
            emit SetEyeScanValue(batch.ValueAt(i), batch.getDone() && i + 1 == batch.ValueCount());
    if (scan->over)
        Stop({{scan->lane}});
}

bool EyeScanControl::IsCurrent(const std::shared_ptr<Scan> &scan) const
{
    const auto found = scans.find(scan->lane);
    return found != scans.end() && found->second == scan;
}

void EyeScanControl::Stop(Lanes lanes)
{
    Scans stopped;
    lanes.removeIf([this](const VsEyeScanRequest::Config &lane) { return !Running(lane.chId); });
    for (const VsEyeScanRequest::Config &lane : std::as_const(lanes)) {
        if (const auto scan = scans.extract(lane.chId))
            stopped += scan.mapped();
        emit RunningChanged(lane.chId, false);
    }
    if (stopped.isEmpty())
        return;

    stopping += stopped;
    const auto job = [=, this] {
        const ZemRes result = requests.SessionHeld() ? requests.SendStartStopEyeScan(false, lanes) : ZemRes();
        for (const std::shared_ptr<Scan> &scan : stopped) // or it would take the values of the next scan
            scan->stream.request_stop();
        return result;
    };
    requests.Start(job, [this, count = stopped.size()](const ZemRes &) { stopping.remove(0, count); });
}

EyeScanControl::Lanes EyeScanControl::Abandon()
{
    for (const auto &[lane, scan] : std::exchange(scans, {}))
        stopping += scan;
    Lanes lanes;
    for (const std::shared_ptr<Scan> &scan : std::as_const(stopping)) {
        scan->stream.request_stop();
        lanes.emplaceBack(scan->lane);
    }
    return lanes;
}
