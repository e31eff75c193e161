#pragma once

#include "automation/python_intf.h"
#include "automation/python_port_management.h"

#include <memory>
#include <thread>

class chMain;
class PythonGrpcService;
namespace grpc
{
class Server;
}

/// Serves proto/Python.proto on all interfaces, without a login. Until it is started it opens no port and
/// makes no folder.
class PythonServer : public PythonIntf
{
public:
    /// The root outlives it. The list of the pool's ports lies beside the folder that is current now.
    explicit PythonServer(chMain &root, PythonPortManagement::Pool pool = {}, quint16 mediatorPort = 7000);
    ~PythonServer() override;

    void Start(const QUuid &consoleUuid) override;
    void Start(quint32 port) override;
    void Close() override;
    void SendLinkState(quint32 slotNr, quint32 connectorNr, bool linkUp) override;

private:
    bool Listen(quint32 port);
    /// 0 when no port of the pool will do.
    quint16 ListenInPool();
    void Fail(const QString &text);

    chMain &root;
    const PythonPortManagement::Pool pool;
    const quint16 mediatorPort;
    const QString startFolder;
    std::unique_ptr<PythonGrpcService> service; // from the start on
    std::unique_ptr<grpc::Server> server;
    quint16 servedPort = 0;
    std::jthread closingWatch; // from the close on
};
