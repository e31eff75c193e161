#include "automation/python_intf.h"

#include "automation/mediator_report.h"
#include "automation/python_grpc_service.h"
#include "automation/stuck_connections.h"

#include <cstdio>
#include <grpcpp/server.h>
#include <grpcpp/server_builder.h>
#include <QCoreApplication>
#include <QDir>
#include <QTcpServer>

/// The time that the last answers get to leave.
static constexpr std::chrono::seconds farewell(1);

/// gRPC would be content with one side of a port, and the other might lead its clients to another program.
static bool IsFree(quint16 port)
{
    for (const auto side : {QHostAddress::AnyIPv6, QHostAddress::AnyIPv4}) {
        QTcpServer probe;
        if (!probe.listen(side, port) && (probe.serverError() == QAbstractSocket::AddressInUseError ||
                                          probe.serverError() == QAbstractSocket::SocketAccessError))
            return false;
    }
    return true;
}

PythonIntf::PythonIntf(chMain &root, PythonPortManagement::Pool pool, quint16 mediatorPort)
    : root(root), pool(pool), mediatorPort(mediatorPort), startFolder(QDir::currentPath())
{
}

PythonIntf::~PythonIntf()
{
    if (!server)
        return;
    Close();
    // A call may still need this thread to hear that it is refused.
    RunBesideGuiThread([this] { server->Shutdown(std::chrono::system_clock::now() + farewell); });
}

void PythonIntf::Start(const QUuid &consoleUuid)
{
    const quint16 port = ListenInPool();
    RunBesideGuiThread([&] { ReplyMediator(mediatorPort, consoleUuid, port); });
    const QString uuid = consoleUuid.toString();
    if (port == 0)
        return Fail(
            QString("Failed to start Python interface (UUID=%1). No valid port could be found.").arg(uuid));
    emit Log(QString("Python interface (UUID=%1) started on port %2.").arg(uuid).arg(port), ZemLog::Info,
             false);
}

void PythonIntf::Start(quint32 port)
{
    if (!Listen(port))
        return Fail(QString("Failed to start Python interface on port %1.").arg(port));
    emit Log(QString("Python interface started on port %1.").arg(port), ZemLog::Info, false);
}

void PythonIntf::Close()
{
    if (!server || closingWatch.joinable())
        return;
    service->CloseWaitingClients();
    closingWatch = std::jthread([port = servedPort](const std::stop_token &serverIsGone) {
        const HandOver gone;
        const std::stop_callback wake(serverIsGone, [&] { gone.MarkDone(); });
        while (!gone.WaitFor(farewell))
            HangUpStuckConnections(port);
    });
}

void PythonIntf::SendLinkState(quint32 slotNr, quint32 connectorNr, bool linkUp)
{
    if (service)
        service->getMsgServer().SendLinkState(slotNr, connectorNr, linkUp);
}

bool PythonIntf::Listen(quint32 port)
{
    if (port == 0 || port > 65535 || !IsFree(quint16(port)))
        return false;
    if (!service)
        service = std::make_unique<PythonGrpcService>(root, [this] { emit CloseApp(0); });
    grpc::ServerBuilder builder;
    builder.AddChannelArgument(GRPC_ARG_ALLOW_REUSEPORT, 0); // or two programs would share their clients
    builder.AddListeningPort("[::]:" + std::to_string(port), grpc::InsecureServerCredentials());
    builder.RegisterService(service.get());
    server = builder.BuildAndStart();
    servedPort = quint16(port);
    return server != nullptr;
}

quint16 PythonIntf::ListenInPool()
{
    PythonPortManagement registry(startFolder, pool);
    const auto processId = quint32(QCoreApplication::applicationPid());
    for (int port; (port = registry.GetFreePort(processId)) != -1;) {
        if (Listen(quint32(port)))
            return quint16(port);
        registry.ReleasePort(quint16(port), processId);
        registry.SkipPort(quint16(port));
    }
    return 0;
}

void PythonIntf::Fail(const QString &text)
{
    emit Log(text, ZemLog::Info, false);
    fprintf(stderr, "%s\n", qPrintable(text));
    emit CloseApp(1);
}
