#include "zpserver/service/rpc_server.h"

#include "zpserver/service/call.h"

#include <fcntl.h>
#include <grpcpp/grpcpp.h>
#include <grpcpp/impl/codegen/proto_utils.h>
#include <grpcpp/server_posix.h>
#include <grpcpp/support/method_handler.h>

namespace
{

using Stream = Call::Stream;

bool IsServedOn(Port port, Access access)
{
    if (access == Access::Anybody)
        return port != Port::Director;
    return port == (access == Access::Director      ? Port::Director
                    : access == Access::CapturePort ? Port::Capture
                                                    : Port::Control);
}

Routes AllRoutes()
{
    Routes all;
    for (const auto group : {CaptureRoutes, DatabaseRoutes, DirectorRoutes, FileRoutes, HardwareRoutes,
                             LoginRoutes, ProjectRoutes, SessionRoutes, TransceiverRoutes})
        std::ranges::copy(group(), std::back_inserter(all));
    return all;
}

class RoutedService : public grpc::Service
{
public:
    explicit RoutedService(Simulator &simulator) : simulator(simulator)
    {
        for (const Route &route : AllRoutes())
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
        paths.push_back('/' + route.Method()->service()->full_name() + '/' + route.name);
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
        return Call(simulator, *connection, lock, route, context, stream).Run();
    }

    Simulator &simulator;
    std::list<std::string> paths;
};

} // namespace

RpcServer::RpcServer(Simulator &simulator) : service(std::make_unique<RoutedService>(simulator))
{
    grpc::ServerBuilder builder;
    builder.SetMaxReceiveMessageSize(64 << 20);
    builder.RegisterService(service.get());
    server = builder.BuildAndStart();
}

QSet<QString> RpcServer::Calls()
{
    QSet<QString> names;
    for (const Route &route : AllRoutes())
        names.insert(route.name);
    return names;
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
