#pragma once

#include <QSet>

#include <memory>
#include <string>

class Simulator;
class Socket;
namespace grpc
{
class Server;
class Service;
} // namespace grpc

/// Serves the calls of both gRPC services on the connections that it is given, each call in a thread.
class RpcServer
{
public:
    explicit RpcServer(Simulator &simulator);
    /// The names of all that it may serve.
    static QSet<QString> Calls();
    /// Cancels the calls that still run.
    ~RpcServer();

    /// Returns the name by which the calls on this connection know their peer.
    std::string Serve(const Socket &connection);

private:
    std::unique_ptr<grpc::Service> service;
    std::unique_ptr<grpc::Server> server;
};
