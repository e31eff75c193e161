#include "zpserver/service/rpc_server.h"

#include "zpserver/files/accounts.h"
#include "zpserver/service/call.h"
#include "zpserver/service/replies.h"

#include <fcntl.h>
#include <grpcpp/grpcpp.h>
#include <grpcpp/impl/codegen/proto_utils.h>
#include <grpcpp/server_posix.h>
#include <grpcpp/support/method_handler.h>

namespace
{

// On the wire every kind of call is a stream both ways. Served as that, all take one road.
using Stream = grpc::ServerReaderWriter<grpc::ByteBuffer, grpc::ByteBuffer>;
using Method = google::protobuf::MethodDescriptor;
using Coding = grpc::SerializationTraits<Message>;

const Method *MethodOf(const Route &route)
{
    return route.request->GetDescriptor()->file()->service(0)->FindMethodByName(route.name);
}

bool IsServedOn(Port port, Access access)
{
    if (access == Access::Anybody)
        return port != Port::Director;
    return port == (access == Access::Director      ? Port::Director
                    : access == Access::CapturePort ? Port::Capture
                                                    : Port::Control);
}

/// A call from its first request to its status, with the faults that the options ask for.
class RunningCall final : public Call
{
public:
    RunningCall(Simulator &simulator, Connection &connection, std::unique_lock<std::mutex> &lock,
                const Route &route, grpc::ServerContext &context, Stream &stream)
        : Call(simulator, connection), lock(lock), route(route), name(route.name), context(context),
          stream(stream)
    {
    }

    grpc::Status Run();

    void Unlock() override { lock.unlock(); }
    bool Read(Message &request) override;
    bool Write(const Message &reply) override
    {
        return Unlocked([&] { return WriteUnlocked(reply); });
    }
    bool WriteUnlocked(const Message &reply) override { return Send(reply, {}); }
    bool Wait(QDeadlineTimer until) override { return Wait(lock, until); }
    void Break() override { context.TryCancel(); }

private:
    bool Unlocked(const std::function<bool()> &work);
    bool Wait(std::unique_lock<std::mutex> &held, QDeadlineTimer until);
    bool Send(const Message &reply, grpc::WriteOptions options);
    ZemRes CheckAccess();
    grpc::Status Answer(const Message &request);

    std::unique_lock<std::mutex> &lock;
    const Route &route;
    const QString name;
    grpc::ServerContext &context;
    Stream &stream;
    bool hasRead = false;
    bool hasWritten = false; // with the mutex
    std::atomic<bool> broken = false;
};

bool RunningCall::Unlocked(const std::function<bool()> &work)
{
    if (!lock.owns_lock())
        return work();
    lock.unlock();
    const bool result = work();
    lock.lock();
    return result;
}

/// Nothing wakes a thread whose call is cancelled, so it looks now and then.
bool RunningCall::Wait(std::unique_lock<std::mutex> &held, QDeadlineTimer until)
{
    simulator.changed.wait_for(held, std::min(until, QDeadlineTimer(50)).remainingTimeAsDuration());
    return !context.IsCancelled();
}

bool RunningCall::Read(Message &request)
{
    if (std::exchange(hasRead, true) && simulator.options.breaking.contains(name))
        broken = true;
    grpc::ByteBuffer bytes;
    if (broken ||
        !Unlocked([&] { return stream.Read(&bytes) && Coding::Deserialize(&bytes, &request).ok(); }))
        return false;
    simulator.sinceLastCall.start();
    if (simulator.options.trace)
        Print(name + ' ' + TraceOf(request));
    return true;
}

bool RunningCall::Send(const Message &reply, grpc::WriteOptions options)
{
    {
        std::unique_lock held(simulator.mutex);
        QElapsedTimer waited;
        for (waited.start(); waited.elapsed() < simulator.options.delay;)
            if (!Wait(held, QDeadlineTimer(simulator.options.delay - waited.elapsed(), Qt::PreciseTimer)))
                return false;
        if (std::exchange(hasWritten, true) && simulator.options.breaking.contains(name))
            broken = true;
    }
    grpc::ByteBuffer bytes;
    bool isOwnBuffer = false;
    return !broken && Coding::Serialize(reply, &bytes, &isOwnBuffer).ok() && stream.Write(bytes, options);
}

ZemRes RunningCall::CheckAccess()
{
    if ((route.access == Access::User || route.access == Access::Administrator) && !connection.login)
        return Refusal(QString("%1 needs a login.").arg(name));
    if (const auto left = simulator.options.refusals.find(name);
        left != simulator.options.refusals.end() && *left != 0) {
        *left -= *left != Options::always;
        return Refusal(QString("%1 is refused, as the simulator was told.").arg(name));
    }
    return route.access == Access::Administrator ? NeedAdministrator() : ZemRes();
}

grpc::Status RunningCall::Run()
{
    const std::unique_ptr<Message> request(route.request->New());
    const Method *method = MethodOf(route);
    if (!Read(*request)) // an upload of nothing has no request
        return method->client_streaming() ? grpc::Status::OK : grpc::Status(grpc::INVALID_ARGUMENT, {});
    while (simulator.options.hanging.contains(name))
        if (!Wait(QDeadlineTimer::Forever))
            return grpc::Status::CANCELLED;

    const bool beginsWithReply =
        method->server_streaming() && (!method->client_streaming() || name == "MsgStream");
    const bool breaks = simulator.options.breaking.contains(name);
    const grpc::Status status = breaks && !beginsWithReply ? grpc::Status::OK : Answer(*request);
    return breaks || broken ? grpc::Status(grpc::UNAVAILABLE, "The simulator broke the call.") : status;
}

grpc::Status RunningCall::Answer(const Message &request)
{
    const std::unique_ptr<Message> reply(route.reply->New());
    const bool lacksLogin = route.access == Access::User && !connection.login;
    ZemRes result = CheckAccess();
    if (!result.HasError())
        result = route.serve(*this, request, *reply);
    if (!lock.owns_lock())
        lock.lock();
    simulator.sinceLastCall.start();

    if (result.HasError()) {
        constexpr qsizetype mostErrors = 100; // of a client that never asks for them
        connection.errors.append(result.ErrAt(0));
        if (connection.errors.size() > mostErrors)
            connection.errors.removeFirst();
        simulator.log.Add(QString("Refused %1: %2").arg(name, result.ErrAt(0).getErrMsg()));
    }
    if (!SetOutcome(*reply, result))
        return {lacksLogin ? grpc::UNAUTHENTICATED : grpc::FAILED_PRECONDITION,
                result.ErrAt(0).getErrMsg().toStdString()};
    lock.unlock();
    if (withLastReply)
        Send(*reply, grpc::WriteOptions().set_last_message());
    lock.lock();
    if (afterwards)
        afterwards();
    return grpc::Status::OK;
}

class RoutedService : public grpc::Service
{
public:
    explicit RoutedService(Simulator &simulator) : simulator(simulator)
    {
        for (const auto group : {CaptureRoutes, DatabaseRoutes, DirectorRoutes, FileRoutes, HardwareRoutes,
                                 LoginRoutes, ProjectRoutes, SessionRoutes, TransceiverRoutes})
            for (const Route &route : group())
                if (!simulator.options.legacy || route.name != std::string_view("MsgStream"))
                    Add(route);
    }

private:
    void Add(const Route &route)
    {
        using namespace grpc::internal;
        const auto serve = [route](RoutedService *self, grpc::ServerContext *context, Stream *stream) {
            return self->Serve(route, *context, *stream);
        };
        paths.push_back('/' + MethodOf(route)->service()->full_name() + '/' + route.name);
        AddMethod(new RpcServiceMethod(
            paths.back().c_str(), RpcMethod::BIDI_STREAMING,
            new BidiStreamingHandler<RoutedService, grpc::ByteBuffer, grpc::ByteBuffer>(serve, this)));
    }

    grpc::Status Serve(const Route &route, grpc::ServerContext &context, Stream &stream)
    {
        std::shared_ptr<Connection> connection; // may end here, but not while the mutex is held
        std::unique_lock lock(simulator.mutex);
        const auto found = std::ranges::find(simulator.connections, context.peer(), &Connection::peer);
        if (found == simulator.connections.end())
            return grpc::Status::CANCELLED;
        connection = *found;
        if (!IsServedOn(connection->port, route.access))
            return {grpc::UNIMPLEMENTED, "The call is served on another port."};
        return RunningCall(simulator, *connection, lock, route, context, stream).Run();
    }

    Simulator &simulator;
    std::list<std::string> paths;
};

} // namespace

ZemRes Call::NeedAdministrator() const
{
    return Accounts(simulator.storage.getFolder()).CheckAdministrator(connection.login->userName);
}

RpcServer::RpcServer(Simulator &simulator) : service(std::make_unique<RoutedService>(simulator))
{
    grpc::ServerBuilder builder;
    builder.SetMaxReceiveMessageSize(64 << 20);
    builder.RegisterService(service.get());
    server = builder.BuildAndStart();
}

/// The last reply of a shut-down gets a moment to leave.
RpcServer::~RpcServer()
{
    server->Shutdown(std::chrono::system_clock::now() + std::chrono::milliseconds(100));
}

std::string RpcServer::Serve(const Socket &connection)
{
    const int descriptor = fcntl(connection.getDescriptor(), F_DUPFD_CLOEXEC, 0); // which gRPC closes
    if (descriptor < 0)
        connection.HangUp();
    else
        grpc::AddInsecureChannelFromFd(server.get(), descriptor);
    return "fd:" + std::to_string(descriptor);
}
