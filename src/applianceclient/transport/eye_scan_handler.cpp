#include "applianceclient/transport/eye_scan_handler.h"

#include "applianceclient/transport/eye_scan_proxy.h"
#include "capturetypes/zem_err_codes.h"

namespace
{

constexpr std::chrono::seconds startLimit(5);

} // namespace

ZemRes EyeScanHandler::AddChannel(EyeScanProxy *proxy, const Stream &stream)
{
    // Taken first: once the stream runs, the proxy may end and be deleted at any moment.
    const HandOver startedOrEnded = proxy->getStartedOrEnded();
    const std::shared_ptr<Channel> channel = StartChannel(proxy, stream);
    if (!channel) {
        proxy->setEnded();
        return ZemErrCodes::Failure(ZemErrCodes::NotConnected);
    }
    if (startedOrEnded.WaitFor(startLimit))
        return channel->hasResult ? channel->result : ZemRes();

    channel->cancel.request_stop();
    channel->ended.Wait();
    return ZemErrCodes::Failure(ZemErrCodes::Network);
}

std::shared_ptr<EyeScanHandler::Channel> EyeScanHandler::StartChannel(EyeScanProxy *proxy,
                                                                      const Stream &stream)
{
    const std::lock_guard lock(mutex);
    if (stopped)
        return {};
    channels.remove_if([](const std::shared_ptr<Channel> &channel) { return channel->ended.IsDone(); });
    const auto channel = channels.emplace_back(std::make_shared<Channel>());
    channel->cancel = proxy->getCancel();
    channel->thread = std::jthread([&own = *channel, proxy, stream] {
        own.result = stream(own.cancel.get_token());
        own.hasResult = true;
        proxy->setEnded();
        own.ended.MarkDone();
    });
    return channel;
}

void EyeScanHandler::StopAll()
{
    std::list<std::shared_ptr<Channel>> running;
    {
        const std::lock_guard lock(mutex);
        stopped = true;
        running.swap(channels);
    }
    for (const std::shared_ptr<Channel> &channel : running)
        channel->cancel.request_stop();
    for (const std::shared_ptr<Channel> &channel : running)
        channel->thread.join();
}
