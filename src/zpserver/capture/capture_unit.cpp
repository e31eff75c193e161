#include "zpserver/capture/capture_unit.h"

#include "zpserver/capture/capture_files.h"
#include "zpserver/files/server_log.h"

CaptureUnit::Status CaptureUnit::TakeStatus()
{
    const std::lock_guard lock(mutex);
    const Status now = status;
    status.failure.clear();
    return now;
}

bool CaptureUnit::IsRunning()
{
    const std::lock_guard lock(mutex);
    return status.state != Idle && status.state != Done;
}

void CaptureUnit::Join()
{
    if (worker.joinable())
        worker.join();
}

void CaptureUnit::Start(const CaptureDocuments &documents, bool forced, const QString &folder)
{
    Join();
    started = *document;
    outputFolder = folder;
    status = {};
    Enter(Prefetching);
    worker = std::thread([this, documents, forced] {
        sampler = std::make_unique<Sampler>(documents, started.pattern.unit, forced);
        CountCaptures();
        if (!started.config.getManualDataDownload())
            Download();
        Finish();
    });
}

bool CaptureUnit::StartDownload()
{
    if (IsRunning())
        return false;
    Join();
    if (status.state != Done || status.wholeCaptures == 0 || !started.config.getManualDataDownload())
        return false;
    status.transferAborted = status.encodingAborted = false;
    Enter(Transferring);
    worker = std::thread([this] {
        Download();
        Finish();
    });
    return true;
}

void CaptureUnit::Stop()
{
    const std::lock_guard lock(mutex);
    status.captureAborted |= status.state != Idle && status.state < Transferring; // else it is complete
    changed.notify_all();
}

void CaptureUnit::CancelDownload()
{
    const std::lock_guard lock(mutex);
    status.transferAborted |= status.state != Idle && status.state <= Transferring;
    changed.notify_all();
}

void CaptureUnit::CancelEncoding()
{
    const std::lock_guard lock(mutex);
    status.encodingAborted |= status.state != Idle && status.state != Done;
    changed.notify_all();
}

void CaptureUnit::QuirksChanged()
{
    const std::lock_guard lock(mutex);
    changed.notify_all();
}

void CaptureUnit::Delete()
{
    {
        const std::lock_guard lock(mutex);
        deleting = true;
        changed.notify_all();
    }
    Join();
    deleting = false;
    status = {};
    document.reset();
}

void CaptureUnit::Enter(State state)
{
    const std::lock_guard lock(mutex);
    status.state = state;
    status.progress = 0;
    entered = Clock::now();
}

bool CaptureUnit::GoesOn() const
{
    if (deleting || quirks.fallBack || status.transferAborted)
        return false;
    if (status.state == Encoding)
        return !status.encodingAborted;
    return status.state == Transferring || !status.captureAborted;
}

bool CaptureUnit::Stay(double share)
{
    std::unique_lock lock(mutex);
    while (GoesOn()) {
        const auto end = entered + std::chrono::microseconds(qint64(1000 * share * quirks.pace));
        if (share == untilStopped)
            changed.wait(lock);
        else if (Clock::now() < end)
            changed.wait_until(lock, end);
        else
            return true;
    }
    return false;
}

/// The samples follow from the equations alone, so they needn't be kept until they are transferred.
void CaptureUnit::CountCaptures()
{
    const bool fills = sampler->EverStores() || started.config.getTriggerPosition() == 0;
    if (!Stay(fills ? 1 : untilStopped))
        return;
    Enter(Waiting);
    if (!Stay(sampler->EverTriggers() ? 1 : untilStopped))
        return;
    Enter(Capturing);
    const quint64 size = started.config.getSamplesPerCapture();
    const quint64 total = size * started.config.getNrOfCaptures();
    const quint64 step = std::max<quint64>(total / 100, 1);
    for (quint64 stored = 0; stored < total;) {
        stored = std::min(stored + step, total);
        if (!Stay(sampler->EverStores() ? double(stored) / double(total) : untilStopped))
            return;
        const std::lock_guard lock(mutex);
        status.wholeCaptures = stored / size;
        status.sampleNr = stored % size;
    }
}

void CaptureUnit::Download()
{
    if (status.wholeCaptures == 0)
        return;
    CaptureFiles files(started, status.wholeCaptures, outputFolder);
    const auto progress = [this](int percent) { return ShowProgress(percent); };
    Enter(Transferring);
    if (!Succeeded(files.WriteRawFiles(*sampler, progress)) || !Stay())
        return;
    if (!started.config.getDisableWaveEncoding()) {
        Enter(Encoding);
        if (!Succeeded(files.Encode(progress)) || !Stay())
            return;
    }
    if (quirks.loseFiles)
        files.Lose();
    Succeeded(files.PutInPlace());
}

/// A failure counts as the abort of the step in which it came.
bool CaptureUnit::Succeeded(ZemRes result)
{
    if (!result.HasError())
        return true;
    const std::lock_guard lock(mutex);
    (status.state == Encoding ? status.encodingAborted : status.transferAborted) = true;
    status.failure = result.getErrMsgs(false);
    return false;
}

bool CaptureUnit::ShowProgress(int percent)
{
    const std::lock_guard lock(mutex);
    status.progress = percent;
    return GoesOn();
}

void CaptureUnit::Finish()
{
    const std::lock_guard lock(mutex);
    status.sampleNr = 0;
    status.transferAborted |= status.wholeCaptures == 0;
    status.overflow = quirks.overflow;
    status.progress = 100;
    status.state = Done;
    log.Add(QString("Capture unit %1 ended with %2 whole captures. %3")
                .arg(started.pattern.unit)
                .arg(status.wholeCaptures)
                .arg(status.failure));
    if (quirks.fallBack)
        status = {};
}
