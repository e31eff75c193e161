#pragma once

#include "automation/python_port_management.h"
#include "foundation/logging/zem_log.h"

#include <memory>
#include <QUuid>
#include <thread>

class chMain;
class PythonGrpcService;
namespace grpc
{
class Server;
}

/// Serves proto/Python.proto on all interfaces, without a login. Until it is started it opens no port and
/// makes no folder. When it can't start, it says so in the log and asks the program to end with 1.
class PythonIntf : public QObject
{
    Q_OBJECT

public:
    /// The root outlives it. The list of the pool's ports lies beside the folder that is current now.
    explicit PythonIntf(chMain &root, PythonPortManagement::Pool pool = {}, quint16 mediatorPort = 7000);
    ~PythonIntf() override;

    /// Takes a free port and reports it for the console with this identifier.
    void Start(const QUuid &consoleUuid);
    void Start(quint32 port);
    /// The program closes: no command runs any more, and the clients that wait for that are told.
    void Close();
    /// Tells the clients that follow the link to the debug core.
    void SendLinkState(quint32 slotNr, quint32 connectorNr, bool linkUp);

signals:
    void Log(const QString &text, ZemLog::MessageType type, bool msgBox);
    void CloseApp(int exitCode);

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
