#pragma once

#include "debugging/capture/capture_progress.h"
#include "foundation/logging/log_message_type.h"

#include <condition_variable>
#include <deque>
#include <functional>
#include <list>
#include <mutex>
#include <QObject>
#include <thread>

class CaptureTarget;
class VantelIntf;

/// Asks the appliance how far the running captures have come, until they end.
///
/// Each request has a thread of its own, so a call that hangs holds up no other. A worker has a copy of its
/// target and never touches the project. Its news wait in a queue for the tracker's thread.
class CaptureProgressTracking : public QObject
{
    Q_OBJECT

public:
    explicit CaptureProgressTracking(VantelIntf *vantelIntf,
                                     std::chrono::milliseconds interval = std::chrono::milliseconds(100));
    /// Waits for the calls that are under way.
    ~CaptureProgressTracking() override;

    void StartTracking(const CaptureTarget &target);
    /// Nothing more is heard of what has been started so far. Returns at once.
    void StopAll();

signals:
    void Log(const QString &text, LogMessage::Type type, bool msgBox);
    void Progress(const RunningCapture &capture, const CaptureProgress &progress);

private slots:
    void DeliverNews();

private:
    struct Worker {
        std::thread thread;
        bool stopped = false;
        bool ended = false;
    };

    void StartWorker(const std::function<void(const Worker &)> &work);

    // In a worker's thread.
    void Track(const Worker &worker, const CaptureTarget &target);
    bool Poll(const Worker &worker, const CaptureTarget &unit, int &failures);
    bool Pause(const Worker &worker, std::chrono::milliseconds time);
    void Tell(const Worker &worker, std::function<void()> announce);

    VantelIntf *const vantelIntf;
    const std::chrono::milliseconds interval;

    std::mutex mutex; // for all below, and the flags of the workers
    std::condition_variable stopping;
    std::list<Worker> workers;
    std::deque<std::function<void()>> news;
};
