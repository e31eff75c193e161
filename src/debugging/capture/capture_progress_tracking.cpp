#include "debugging/capture/capture_progress_tracking.h"

#include "capturetypes/vantel_intf.h"
#include "debugging/capture/capture_request.h"

constexpr int failuresTolerated = 10; // in a row

CaptureProgressTracking::CaptureProgressTracking(VantelIntf *vantelIntf, std::chrono::milliseconds interval)
    : vantelIntf(vantelIntf), interval(interval)
{
}

CaptureProgressTracking::~CaptureProgressTracking()
{
    StopAll();
    for (Worker &worker : workers)
        worker.thread.join();
}

void CaptureProgressTracking::StartTracking(const CaptureTarget &target)
{
    StartWorker([this, target](const Worker &worker) { Track(worker, target); });
}

void CaptureProgressTracking::StopAll()
{
    const std::lock_guard lock(mutex);
    for (Worker &worker : workers)
        worker.stopped = true;
    news.clear();
    stopping.notify_all();
}

void CaptureProgressTracking::StartWorker(const std::function<void(const Worker &)> &work)
{
    const std::lock_guard lock(mutex);
    workers.remove_if([](Worker &worker) {
        if (worker.ended)
            worker.thread.join();
        return worker.ended;
    });
    Worker &worker = workers.emplace_back();
    worker.thread = std::thread([this, &worker, work] {
        work(worker);
        const std::lock_guard lock(mutex);
        worker.ended = true;
    });
}

void CaptureProgressTracking::Track(const Worker &worker, const CaptureTarget &target)
{
    struct Unit {
        CaptureTarget target;
        int failures = 0;
    };
    std::list<Unit> running;
    for (const int index : CaptureUnitsOf(target))
        running.push_back({TargetOfUnit(target, index)});
    while (!running.empty() && Pause(worker, interval))
        running.remove_if(
            [&](Unit &unit) { return !Pause(worker, {}) || !Poll(worker, unit.target, unit.failures); });
}

/// Reads and reports the state of one unit. False when there will be no more to report.
bool CaptureProgressTracking::Poll(const Worker &worker, const CaptureTarget &unit, int &failures)
{
    const RunningCapture capture{unit.getLogicalUnit(), unit.CaptureUnitIndexAt(0)};
    const auto report = [&](const CaptureProgress &progress) {
        Tell(worker, [=, this] { emit Progress(capture, progress); });
    };
    const auto log = [&](const char *text, LogMessage::Type type) {
        Tell(worker, [=, this] { emit Log(QString(text).arg(capture.captureUnitIndex), type, false); });
    };

    if (CaptureInfo info; !vantelIntf->CaptureState(unit, info).HasError()) {
        report(info);
        if (std::exchange(failures, 0) > 0)
            log("Recovered capture state for capture unit %1.", LogMessage::Info);
        return CaptureProgress(info).getRunning();
    }
    if (++failures == 1)
        log("Failed to read capture state for capture unit %1.", LogMessage::Error);
    if (failures <= failuresTolerated)
        return true;
    report(CaptureProgress::NetworkError());
    log("Repeatedly failed to read capture state for capture unit %1.\nAborting capture.", LogMessage::Error);
    return false;
}

/// False when the worker has been stopped.
bool CaptureProgressTracking::Pause(const Worker &worker, std::chrono::milliseconds time)
{
    std::unique_lock lock(mutex);
    return !stopping.wait_for(lock, time, [&] { return worker.stopped; });
}

void CaptureProgressTracking::Tell(const Worker &worker, std::function<void()> announce)
{
    const std::lock_guard lock(mutex);
    if (worker.stopped)
        return;
    news.push_back(std::move(announce));
    QMetaObject::invokeMethod(this, "DeliverNews", Qt::QueuedConnection);
}

/// One piece for each call: a receiver may deliver events, and may stop all tracking.
void CaptureProgressTracking::DeliverNews()
{
    std::unique_lock lock(mutex);
    if (news.empty())
        return;
    const std::function<void()> announce = std::move(news.front());
    news.pop_front();
    lock.unlock();
    announce();
}
