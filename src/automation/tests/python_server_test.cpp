#include "automation/python_intf.h"
#include "foundation/files/replace_file.h"
#include "foundation/hand_over.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/tests/standins/waiting.h"
#include "scripting/ch_main.h"
#include "scripting/console/qtcl_console.h"

#include <grpcpp/grpcpp.h>
#include <Mediator.grpc.pb.h>
#include <netinet/in.h>
#include <Python.grpc.pb.h>
#include <QDir>
#include <QRandomGenerator>
#include <QSignalSpy>
#include <QTcpServer>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>
#include <thread>
#include <unistd.h>

namespace
{

/// Notes what it is told. The real one is another program, for which there is no stand-in.
struct Mediator : dbGrpc::DbGrpc::Service {
    Mediator()
    {
        grpc::ServerBuilder builder;
        builder.AddListeningPort("127.0.0.1:0", grpc::InsecureServerCredentials(), &port);
        server = builder.RegisterService(this).BuildAndStart();
    }
    grpc::Status HostPresence(grpc::ServerContext *, const dbGrpc::Host *host, dbGrpc::Empty *) override
    {
        RunInGuiThread([&] { reports += QString("%1 %2").arg(host->uuid().c_str()).arg(host->portnr()); });
        return grpc::Status::OK;
    }

    int port = 0;
    QStringList reports;
    std::unique_ptr<grpc::Server> server;
};

/// Holds a port, and never answers.
struct Listener {
    explicit Listener(int port)
    {
        const sockaddr_in address{AF_INET, htons(quint16(port)), {htonl(INADDR_LOOPBACK)}, {}};
        listens = bind(handle, reinterpret_cast<const sockaddr *>(&address), sizeof address) == 0 &&
                  listen(handle, 1) == 0;
    }
    ~Listener() { close(handle); }

    const int handle = socket(AF_INET, SOCK_STREAM, 0);
    bool listens;
};

/// Answers the context in which it was asked, and delivers events meanwhile as a panel may. No real panel
/// tells whether two commands overlapped.
struct EchoHandler : ScriptCmdHandler {
    void Handle(ScriptCmd *cmd, ScriptCmdReply *reply) override
    {
        overlapped |= std::exchange(busy, true);
        HandOver().WaitFor(std::chrono::milliseconds(1));
        busy = false;
        reply->setReply(cmd->FullContext());
        cmd->setHandled(true);
    }

    bool busy = false;
    bool overlapped = false;
};

} // namespace

class PythonServerTest : public QObject
{
    Q_OBJECT

    QString ListFile() const { return folder->filePath("cfg/TcpPorts.cfg"); }
    QString Entry(int port) const { return QString("%1 %2\n").arg(port).arg(ownId); }
    PythonPortManagement::Pool Pool(int size) const { return {first, quint16(first + size - 1)}; }

private slots:
    void initTestCase() { qputenv("no_grpc_proxy", "127.0.0.1"); }

    void init()
    {
        folder = std::make_unique<QTemporaryDir>();
        QVERIFY(QDir(folder->path()).mkpath("work/project") && QDir::setCurrent(folder->filePath("work")));
        // Four free ports in a row, below those that the system hands out.
        const auto isFree = [](int port) { return Listener(port).listens; };
        do
            first = quint16(QRandomGenerator::system()->bounded(10'000, 32'000));
        while (!isFree(first) || !isFree(first + 1) || !isFree(first + 2) || !isFree(first + 3));
    }

    void HandsOutTheLowestFreePort_data()
    {
        QTest::addColumn<QString>("before"); // P is a process that runs
        QTest::addColumn<int>("port");
        QTest::addColumn<QString>("after");
        QTest::newRow("empty") << "" << 7002 << "7002 P\n";
        QTest::newRow("a gap") << "7004 P\n 7002   P" << 7003 << "7002 P\n7003 P\n7004 P\n";
        QTest::newRow("holder has ended") << "7002 4000000000\n7003 P\n" << 7002 << "7002 P\n7003 P\n";
        QTest::newRow("nonsense") << "7002 P P\n7002\n7002 x\n" << 7002 << "7002 P\n";
        QTest::newRow("all held") << "7002 P\n7003 P\n7004 P\n" << -1 << "7002 P\n7003 P\n7004 P\n";
    }
    void HandsOutTheLowestFreePort()
    {
        QFETCH(QString, before);
        QFETCH(QString, after);
        PythonPortManagement registry(QDir::currentPath(), {7002, 7004});
        QVERIFY(ReplaceFile(ListFile(), before.replace("P", QString::number(ownId)).toUtf8()));
        QTEST(registry.GetFreePort(ownId), "port");
        QCOMPARE(TextOf(ListFile()), after.replace("P", QString::number(ownId)));
    }

    void AReleaseKeepsWhatOthersHaveListed()
    {
        PythonPortManagement one(QDir::currentPath(), {}), other(QDir::currentPath(), {});
        QCOMPARE(one.GetFreePort(ownId), 7002);
        QCOMPARE(other.GetFreePort(ownId), 7003);
        one.ReleasePort(7002, ownId);
        QCOMPARE(TextOf(ListFile()), Entry(7003));
    }

    void ConsolesGetPortsOfThePoolAndReportThem()
    {
        Mediator mediator;
        const Listener stranger(first);
        QTcpServer halfAPort;
        QVERIFY(halfAPort.listen(QHostAddress::AnyIPv6, quint16(first + 1)));
        const QString uuid = "7b0b3e0c-6a67-4a5b-9f2e-0d2f8f0c1a11";
        chMain root;
        PythonIntf one(root, Pool(4), quint16(mediator.port)), two(root, Pool(4), quint16(mediator.port)),
            three(root, Pool(4), quint16(mediator.port));
        QVERIFY(!QFile::exists(folder->filePath("cfg")));
        QVERIFY(QDir::setCurrent("project"));
        QSignalSpy logged(&two, &PythonIntf::Log), gaveUp(&three, &PythonIntf::CloseApp);
        for (PythonIntf *server : {&one, &two, &three})
            server->Start(QUuid(uuid));

        const auto report = [&](int port) { return uuid + ' ' + QString::number(port); };
        QCOMPARE(mediator.reports, QStringList({report(first + 2), report(first + 3), report(0)}));
        QCOMPARE(TextOf(ListFile()), Entry(first + 2) + Entry(first + 3));
        QCOMPARE(logged.value(0).value(0).toString(),
                 QString("Python interface (UUID={%1}) started on port %2.").arg(uuid).arg(first + 3));
        QCOMPARE(gaveUp.value(0).value(0).toInt(), 1);
    }

    void StartsWithAMissingOrSilentMediator()
    {
        const Listener silent(first + 2);
        for (const int mediatorPort : {first + 2, first + 3}) {
            chMain root;
            PythonIntf server(root, Pool(2), quint16(mediatorPort));
            QSignalSpy logged(&server, &PythonIntf::Log);
            const QDeadlineTimer limit(15'000); // gRPC alone would wait for 20 s
            server.Start(QUuid::createUuid());
            QVERIFY(!limit.hasExpired());
            QVERIFY(logged.value(0).value(0).toString().contains("started on port"));
        }
    }

    void AScriptAndClientsTakeTurns()
    {
        EchoHandler echo;
        chMain root;
        root.AddHandler(&echo);
        struct Console : QtclConsole {
            using QtclConsole::interpretCommand;
            using QtclConsole::QtclConsole;
        } console(nullptr, {});
        console.SetScriptCmdHandler(&root);
        PythonIntf server(root);
        server.Start(first);

        std::atomic<int> calls = 0, strays = 0;
        const auto ask = [&](const std::stop_token &stop, auto call, const std::string &expected) {
            const auto stub = pythonGrpc::PythonGrpc::NewStub(grpc::CreateChannel(
                "127.0.0.1:" + std::to_string(first), grpc::InsecureChannelCredentials()));
            for (; !stop.stop_requested(); ++calls) {
                grpc::ClientContext context;
                pythonGrpc::Name reply;
                (stub.get()->*call)(&context, {}, &reply);
                strays += reply.name() != "design_debugging.capture_unit." + expected;
            }
        };
        using Stub = pythonGrpc::PythonGrpc::Stub;
        std::vector<std::jthread> clients;
        QTimer::singleShot(0, &console, [&] {
            clients.emplace_back(ask, &Stub::SelectedCaptureUnit, "name");
            clients.emplace_back(ask, &Stub::SelectedDataGroup, "data_group.name");
        });
        int code = -1;
        QString seen;
        // However late the clients get through, some of their calls meet the script.
        for (const QDeadlineTimer limit(patience); calls < 20 && !limit.hasExpired();)
            seen =
                console.interpretCommand("set_property context mine; for {set i 0} {$i < 300} {incr i} {set "
                                         "seen([get_property name]) 1}; array names seen",
                                         &code);
        for (std::jthread &client : clients)
            client.request_stop();
        RunBesideGuiThread([&] { clients.clear(); });

        QCOMPARE(seen, "mine.name");
        QVERIFY(calls >= 20);
        QCOMPARE(strays.load(), 0);
        QVERIFY(!echo.overlapped);
    }

private:
    const quint32 ownId = quint32(QCoreApplication::applicationPid());
    std::unique_ptr<QTemporaryDir> folder;
    quint16 first = 0;
};

QTEST_MAIN(PythonServerTest)
#include "python_server_test.moc"
