#pragma once

#include "foundation/hand_over.h"
#include "foundation/results/zem_res.h"

#include <atomic>
#include <list>
#include <mutex>
#include <thread>

class EyeScanProxy;

/// Runs the value streams of eye scans, each in a thread of its own: a stream lasts as long as its scan, and
/// a link may have more lanes than a pool has threads.
class EyeScanHandler
{
public:
    /// Reads one stream into its proxy, and returns soon after the token asks for it.
    using Stream = std::function<ZemRes(std::stop_token cancel)>;

    ~EyeScanHandler() { StopAll(); }

    /// Returns when the stream has started, or with its errors when it has ended. One that does neither in
    /// time is cancelled. The proxy is ended on every path.
    ZemRes AddChannel(EyeScanProxy *proxy, const Stream &stream);

    /// Cancels the streams and waits for them. No more are started afterwards.
    void StopAll();

private:
    struct Channel {
        std::stop_source cancel;
        ZemRes result;
        std::atomic<bool> hasResult = false;
        HandOver ended;
        std::jthread thread;
    };

    /// Null after StopAll.
    std::shared_ptr<Channel> StartChannel(EyeScanProxy *proxy, const Stream &stream);

    std::mutex mutex;
    std::list<std::shared_ptr<Channel>> channels;
    bool stopped = false;
};
