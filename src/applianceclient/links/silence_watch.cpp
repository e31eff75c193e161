#include "applianceclient/links/silence_watch.h"

#include "applianceclient/transport/grpc_call.h"
#include "foundation/hand_over.h"

#include <DovGrpc.grpc.pb.h>

using namespace std::chrono;
using Stub = dovGrpc::DovGrpc::Stub;
using Moment = steady_clock::time_point;

namespace
{

constexpr unsigned managementPort = 5000;
constexpr seconds period(5);
constexpr seconds longestSilence(15); // a short outage shall cost nobody a session

/// Asks anew some time after each answer, and has no limit: a late one is a sign of life too.
template <class Reply>
std::jthread KeepAsking(const QHostAddress &address,
                        grpc::Status (Stub::*question)(grpc::ClientContext *, const dovGrpc::Empty &,
                                                       Reply *),
                        std::atomic<Moment> &lastAnswer)
{
    return std::jthread([=, &lastAnswer](std::stop_token stop) {
        const HandOver stopped;
        const std::stop_callback wake(stop, [stopped] { stopped.MarkDone(); });
        while (!stopped.WaitFor(period)) {
            Stub stub(NewGrpcChannel(address, managementPort));
            grpc::ClientContext context;
            const std::stop_callback giveUp(stop, [&context] { context.TryCancel(); });
            Reply reply;
            const grpc::StatusCode outcome = (stub.*question)(&context, {}, &reply).error_code();
            if (outcome != grpc::UNAVAILABLE && outcome != grpc::CANCELLED)
                lastAnswer = steady_clock::now();
        }
    });
}

} // namespace

std::jthread WatchForSilence(const QHostAddress &address, const std::function<Moment()> &lastAnswer,
                             const std::function<void()> &lost)
{
    return std::jthread([=](std::stop_token stop) {
        const HandOver stopped;
        const std::stop_callback wake(stop, [stopped] { stopped.MarkDone(); });
        std::atomic<Moment> lastOwnAnswer = steady_clock::now();
        // Two, since an appliance may be stuck in one of them.
        const std::jthread questions[] = {KeepAsking(address, &Stub::Version, lastOwnAnswer),
                                          KeepAsking(address, &Stub::GetInitState, lastOwnAnswer)};
        nanoseconds silence(0);
        while (silence < longestSilence) {
            if (stopped.WaitFor(ceil<milliseconds>(longestSilence - silence)))
                return;
            silence = steady_clock::now() - std::max(lastOwnAnswer.load(), lastAnswer());
        }
        lost();
    });
}
