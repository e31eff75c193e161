#include "applianceclient/transport/grpc_call.h"

#include "applianceclient/transport/command_calls.h"
#include "foundation/hand_over.h"
#include "foundation/work_for.h"
#include "foundation/work_stop.h"

#include <grpc/grpc.h>
#include <grpcpp/create_channel.h>
#include <QHostAddress>

using namespace std::chrono;

namespace
{

// The largest range of a file is 4 MiB, gRPC's own limit, but data that doesn't pack grows a little.
constexpr int largestReply = 64 << 20;

} // namespace

std::shared_ptr<grpc::Channel> NewGrpcChannel(const QHostAddress &address, unsigned port)
{
    // Left to itself, gRPC starts and ends its threads with each first and last channel, which takes long.
    static std::once_flag initialised;
    std::call_once(initialised, grpc_init);

    grpc::ChannelArguments arguments;
    arguments.SetMaxReceiveMessageSize(largestReply);
    // A login belongs to its connection, and a new attempt mustn't inherit the back-off of a failed one.
    arguments.SetInt(GRPC_ARG_USE_LOCAL_SUBCHANNEL_POOL, 1);
    // An appliance stands in the lab, not behind the proxy that the environment names.
    arguments.SetInt(GRPC_ARG_ENABLE_HTTP_PROXY, 0);
    // An appliance that freezes, or loses its cable or power, closes no connection. Pings notice that, but a
    // short outage costs nobody a session. Servers cut off who sends more than one in five minutes.
    arguments.SetInt(GRPC_ARG_KEEPALIVE_TIME_MS, 360'000);
    arguments.SetInt(GRPC_ARG_KEEPALIVE_TIMEOUT_MS, 60'000);
    arguments.SetInt(GRPC_ARG_HTTP2_MAX_PINGS_WITHOUT_DATA, 0); // any number
    const QString target =
        address.protocol() == QAbstractSocket::IPv6Protocol ? "ipv6:[%1]:%2" : "ipv4:%1:%2";
    return grpc::CreateCustomChannel(target.arg(address.toString(), QString::number(port)).toStdString(),
                                     grpc::InsecureChannelCredentials(), arguments);
}

void RunningCalls::Cancel(CallKind kind)
{
    const std::lock_guard lock(mutex);
    for (GrpcCall *call : std::as_const(calls)) {
        if (call->getKind() == kind)
            call->TryCancel();
    }
}

void RunningCalls::CancelAll(QDeadlineTimer deadline)
{
    const std::lock_guard lock(mutex);
    lastDeadline = std::min(lastDeadline, deadline);
    for (GrpcCall *call : std::as_const(calls))
        call->TryCancel();
}

CallLimit RunningCalls::Shortened(CallLimit limit) const
{
    const std::lock_guard lock(mutex);
    if (lastDeadline.isForever())
        return limit;
    const milliseconds left(lastDeadline.remainingTime());
    return std::min(limit.value_or(left), left);
}

GrpcCall::GrpcCall(RunningCalls &running, CallLimit limit, CallKind kind)
    : running(running), kind(kind), onGivenUp(WorkStop(), [this] { TryCancel(); })
{
    const std::lock_guard lock(running.mutex);
    running.calls.append(this);
    const CallLimit left = running.Shortened(limit);
    if (left)
        set_deadline(system_clock::now() + *left);
    if (left == 0ms)
        TryCancel();
    if (limit && WorkFor::IsAwaited())
        CommandCalls::Begin(this, *limit > shortCallLimit, [this] { TryCancel(); });
}

GrpcCall::~GrpcCall()
{
    CommandCalls::End(this);
    const std::lock_guard lock(running.mutex);
    running.calls.removeOne(this);
}

StallWatch::StallWatch(GrpcCall &call)
    : watch([this, &call](std::stop_token stop) {
          const HandOver over;
          const std::stop_callback wake(stop, [over] { over.MarkDone(); });
          nanoseconds waited(0);
          while (!over.WaitFor(ceil<milliseconds>(longCallLimit - waited))) {
              const Moment since = waitingSince;
              waited = since == paused ? 0ns : steady_clock::now() - since;
              if (waited >= longCallLimit)
                  return call.TryCancel();
          }
      })
{
}
