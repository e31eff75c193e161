#include "zpserver/service/event_line.h"

#include "DovGrpc.grpc.pb.h"

#include <grpcpp/create_channel.h>
#include <QHostAddress>

namespace
{

using Stub = dovGrpc::DovGrpc::Stub;

/// An event and the request of its call have the same fields.
template <typename Events, typename Request, typename Reply>
bool CallForEach(const Events &events, Stub &stub,
                 grpc::Status (Stub::*call)(grpc::ClientContext *, const Request &, Reply *))
{
    return std::ranges::all_of(events, [&](const auto &event) {
        Request request;
        request.ParseFromString(event.SerializeAsString());
        Reply reply;
        grpc::ClientContext context;
        context.set_deadline(std::chrono::system_clock::now() + std::chrono::seconds(3));
        return (stub.*call)(&context, request, &reply).ok();
    });
}

} // namespace

EventLine::EventLine(Deliver deliver) : worker(&EventLine::Work, this, std::move(deliver)) {}

std::unique_ptr<EventLine> EventLine::CallingBack(const QHostAddress &address, quint32 port)
{
    grpc::ChannelArguments arguments;
    arguments.SetInt(GRPC_ARG_ENABLE_HTTP_PROXY, 0);
    arguments.SetInt(GRPC_ARG_USE_LOCAL_SUBCHANNEL_POOL, 1);
    const std::string target = QString("ipv4:%1:%2").arg(address.toString()).arg(port).toStdString();
    const std::shared_ptr<Stub> stub = dovGrpc::DovGrpc::NewStub(
        grpc::CreateCustomChannel(target, grpc::InsecureChannelCredentials(), arguments));
    return std::make_unique<EventLine>([stub](const Events &events) {
        return CallForEach(events.generic(), *stub, &Stub::HwUnitMsg) &&
               CallForEach(events.usbruvirevent(), *stub, &Stub::UsbRuvirEvent) &&
               CallForEach(events.iplinkstate(), *stub, &Stub::IpLinkState) &&
               CallForEach(events.ipinfo(), *stub, &Stub::IpInfo);
    });
}

EventLine::~EventLine()
{
    {
        const std::lock_guard lock(mutex);
        ending = true;
    }
    changed.notify_one();
    worker.join();
}

void EventLine::Add(const Events &events)
{
    const std::lock_guard lock(mutex);
    waiting.push_back(events);
    changed.notify_one();
}

void EventLine::Work(const Deliver &deliver)
{
    std::unique_lock lock(mutex);
    while (true) {
        changed.wait(lock, [this] { return ending || !waiting.empty(); });
        if (waiting.empty())
            return;
        const Events next = std::move(waiting.front());
        waiting.pop_front();
        lock.unlock();
        const bool delivered = deliver(next);
        lock.lock();
        if (!delivered)
            waiting.clear();
    }
}
