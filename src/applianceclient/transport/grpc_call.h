#pragma once

#include <atomic>
#include <chrono>
#include <functional>
#include <grpcpp/channel.h>
#include <grpcpp/client_context.h>
#include <mutex>
#include <optional>
#include <QDeadlineTimer>
#include <QList>
#include <stop_token>
#include <thread>

class QHostAddress;

/// A channel with a connection of its own, which it makes with the first call.
std::shared_ptr<grpc::Channel> NewGrpcChannel(const QHostAddress &address, unsigned port);

/// How long a call may take. A stream has no limit: it lasts as long as its work.
using CallLimit = std::optional<std::chrono::milliseconds>;
constexpr std::chrono::seconds shortCallLimit(5); // where the appliance has nothing to work out
constexpr std::chrono::seconds longCallLimit(60);

/// The streams that have an abort call of their own.
enum class CallKind { Other, Download, Export };

class GrpcCall;

/// The calls that run on one channel, so that another thread can end them.
class RunningCalls
{
public:
    void Cancel(CallKind kind);
    /// Later calls end at the deadline at the latest. A deadline never moves away.
    void CancelAll(QDeadlineTimer deadline);
    /// What the deadline leaves of a limit.
    CallLimit Shortened(CallLimit limit) const;

private:
    friend class GrpcCall;

    mutable std::recursive_mutex mutex;
    QList<GrpcCall *> calls;
    QDeadlineTimer lastDeadline = QDeadlineTimer::Forever;
};

/// The context of one call, which counts as running for as long as this lives.
class GrpcCall : public grpc::ClientContext
{
public:
    GrpcCall(RunningCalls &running, CallLimit limit, CallKind kind = CallKind::Other);
    ~GrpcCall();

    CallKind getKind() const { return kind; }

private:
    RunningCalls &running;
    const CallKind kind;
    const std::stop_callback<std::function<void()>> onGivenUp; // whoever waits for this work
};

/// Cancels a transfer when nothing gets through for as long as a call may take.
class StallWatch
{
public:
    explicit StallWatch(GrpcCall &call);

    /// The transfer goes on, and waits for the appliance again.
    void NoteProgress() { waitingSince = std::chrono::steady_clock::now(); }
    /// The caller uses what has come, for as long as it likes.
    void Pause() { waitingSince = paused; }

private:
    using Moment = std::chrono::steady_clock::time_point;
    static constexpr Moment paused = Moment::max();

    std::atomic<Moment> waitingSince = std::chrono::steady_clock::now();
    const std::jthread watch;
};
