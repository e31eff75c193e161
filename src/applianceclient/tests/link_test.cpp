#include "applianceclient/commands/vt_cmd_connection.h"
#include "applianceclient/commands/vt_cmd_events.h"
#include "applianceclient/files/vt_rfm_file_item.h"
#include "applianceclient/links/port_owner.h"
#include "applianceclient/links/vt_vantel_link_pool.h"
#include "applianceclient/records/vt_user_accounts.h"
#include "applianceclient/tests/standins/link_with_records.h"
#include "applianceclient/tests/standins/result_codes.h"
#include "applianceclient/tests/standins/scripted_appliance.h"
#include "capturetypes/capture_state.h"
#include "foundation/files/replace_file.h"
#include "foundation/files/zem_dir_info.h"
#include "foundation/tests/standins/small_disk.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/tests/standins/waiting.h"

#include <csignal>
#include <future>
#include <QTcpServer>
#include <QTest>
#include <sys/fsuid.h>
#include <thread>
#include <unistd.h>

class LinkTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void LogsInAgainFromTheStore();
    void TriesAChangedLoginAside();
    void KeepsAccountsInStep();
    void LogsInWithoutTheStore();
    void FindsWhoListens_data();
    void FindsWhoListens();
    void KeepsTheLoginFromAnotherAccount();
    void GetsEventsEitherWay_data();
    void GetsEventsEitherWay();
    void KeepsTheOrderOfOneMessage();
    void ReportsABreakButNoStop();
    void ClosesOnlyItsOwnSession();
    void StreamsALargeProject();
    void FollowsAnAddressChange();
    void ReadsFiles();
    void AbortsADownload();
    void OutlastsSilence();
    void EndsTransfersThatStall();
    void ShutsDownDuringALogin();
    void LeavesAFrozenAppliance_data() { GetsEventsEitherWay_data(); }
    void LeavesAFrozenAppliance();
};

namespace
{

const QList<ZpServerProcess::Account> accounts{{"ann", "secret", true}, {"bob", "plain", false}};
const QString network = "90010001";

/// A link that notes its events, each in a word or two.
struct Client : LinkWithRecords {
    explicit Client(const QString &address, const QString &user = "ann", const QString &password = "secret")
        : LinkWithRecords(address, user, password)
    {
        QObject::connect(&link, &VtVantelLink::VtCmdSignal, [this](VtCmd *command) {
            const std::lock_guard lock(mutex);
            events.append(Describe(*std::unique_ptr<VtCmd>(command)));
        });
    }
    ~Client() { link.Stop(); }

    QString Describe(const VtCmd &command) const
    {
        if (const auto *message = dynamic_cast<const VtCmdHwUnitMsg *>(&command))
            return "message " + message->getMessage().left(9);
        if (const auto *probe = dynamic_cast<const VtCmdUsbRuvirEvent *>(&command))
            return probe->getAttached() ? "attached" : "detached";
        if (const auto *state = dynamic_cast<const VtCmdIpLinkState *>(&command))
            return state->getLinkUp() ? "up" : "down";
        if (const auto *core = dynamic_cast<const VtCmdIpInfo *>(&command))
            return QString("core %1").arg(core->getEcoId());
        const auto &connection = dynamic_cast<const VtCmdVantelConnection &>(command);
        if (connection.getCfgLink() != cfg)
            return "without its link";
        return connection.getMsgStreamFailure() ? "broken" : connection.getCloseClient() ? "close" : "leave";
    }

    QString Events()
    {
        const std::lock_guard lock(mutex);
        return events.join(", ");
    }

    ZemRes SendProject(const QByteArray &content = "<Project/>")
    {
        ProjectFileTransfer project;
        project.sessionUuid = 1;
        project.logicalUnitUuid = 101;
        project.fileName = "a.vpf";
        project.content = content;
        project.memoryAllocation = {{0, 64}};
        project.ecoId = 5;
        return link.SendProjectFile(project);
    }

    ZemRes Poll()
    {
        CaptureInfo info;
        const auto capture = link.CaptureOf(1);
        return capture ? capture->CaptureState(101, 0, info)
                       : ZemErrCodes::Failure(ZemErrCodes::NotConnected);
    }

    std::mutex mutex;
    QStringList events;
};

QByteArray Noise(qsizetype size)
{
    QByteArray bytes(size, 0);
    QRandomGenerator(1).fillRange(reinterpret_cast<quint32 *>(bytes.data()), size / 4);
    return bytes;
}

QByteArray StoredPassword(const QString &user)
{
    VtUserAccounts store;
    store.Read();
    return store.AccountExists(user) ? store.GetAccount(user).getValue()->getPassword() : QByteArray();
}

} // namespace

void LinkTest::init()
{
    QFile::remove(VtUserAccounts::StoreFile());
    QFile::remove(VtUserAccounts::StoreFile() + ".bak");
    qputenv("http_proxy", "http://127.0.0.1:9"); // where nobody listens
}

void LinkTest::LogsInAgainFromTheStore()
{
    ZpServerProcess server(accounts, {"--trace"});
    Client client(server.getAddress(), "ann", "");
    QCOMPARE(CodesOf(client.link.Start()), "80020007");
    QCOMPARE(server.Requests("ConnectUser").size(), 0);

    client.SetLogin("ann", "wrong");
    QCOMPARE(CodesOf(client.link.Start()), "80020007");
    QVERIFY(!client.cfg->getVantelConnected() && StoredPassword("ann").isEmpty());

    for (const char *password : {"secret", ""}) {
        client.link.Stop();
        client.SetLogin("ann", password);
        QCOMPARE(CodesOf(client.link.Start()), "");
        QVERIFY(client.cfg->getVantelConnected());
        QCOMPARE(client.link.SessionCount().getValue(), 1);
    }
    QCOMPARE(CodesOf(client.link.Stop()), "");
    QCOMPARE(server.Requests("DisconnectUser").last(), QString("uuid: %1").arg(client.cfg->getUuid()));
    QCOMPARE(CodesOf(client.link.SessionCount()), "8000000f");
    QCOMPARE(client.Events(), "");
}

void LinkTest::TriesAChangedLoginAside()
{
    ZpServerProcess server(accounts);
    Client client(server.getAddress(), "bob", "plain");
    client.link.Start();
    const auto check = [&](const QString &user, const QString &password) {
        client.SetLogin(user, password);
        const ZemResV<bool> changed = client.link.CheckChangedLogin();
        return CodesOf(changed) + (changed.getValue() ? "changed " : " ") + client.cfg->getUserName();
    };
    QCOMPARE(check("bob", "plain"), " bob");
    QCOMPARE(check("ann", "guess"), "80020007 bob");
    QCOMPARE(client.cfg->getPassword(), ZpServerProcess::Digest("plain"));
    QCOMPARE(check("ann", ""), "80020007 bob");
    QCOMPARE(check("ann", "secret"), "changed ann");

    // The trial has neither ended bob's login nor lent it ann's rights.
    const VtCfgUser eve("eve", ZpServerProcess::Digest("x"));
    QCOMPARE(CodesOf(client.link.AddUser(&client.vantel, &eve)), "80020011");
}

void LinkTest::KeepsAccountsInStep()
{
    ZpServerProcess server(accounts);
    Client client(server.getAddress());
    client.link.Start();
    VtCfgVantel *vantel = &client.vantel;
    QCOMPARE(CodesOf(client.link.GetUsersInfo(vantel)), "");
    QCOMPARE(client.cfg->getRole(), VtCfgUser::Administrator);

    VtCfgUser eve("eve", ZpServerProcess::Digest("first"));
    QCOMPARE(CodesOf(client.link.AddUser(vantel, &eve)), "");
    eve.setFullName("Eve Ng");
    QCOMPARE(CodesOf(client.link.EditUser(vantel, &eve)), "");
    QCOMPARE(vantel->GetUser("eve")->getFullName(), "Eve Ng");
    QCOMPARE(CodesOf(client.link.ChangePassword(vantel, &eve, ZpServerProcess::Digest("second"))), "");
    QCOMPARE(StoredPassword("eve"), ZpServerProcess::Digest("second"));
    QCOMPARE(CodesOf(Client(server.getAddress(), "eve", "").link.Start()), "");

    QCOMPARE(CodesOf(client.link.DeleteUser(vantel, vantel->GetUser("eve"))), "");
    QVERIFY(!vantel->GetUser("eve") && StoredPassword("eve").isEmpty());
}

void LinkTest::LogsInWithoutTheStore()
{
    ZpServerProcess server(accounts);
    QStringList warnings;
    Client client(server.getAddress());
    QObject::connect(&client.link, &VtVantelLink::Log, [&](const QString &text, ZemLog::MessageType type) {
        if (type == ZemLog::Warning)
            warnings += text;
    });
    const QString file = VtUserAccounts::StoreFile();
    QFile::remove(file + ".old");
    ReplaceFile(file, "damaged");
    QCOMPARE(CodesOf(client.link.Start()), "");
    QCOMPARE(warnings.size(), 1);
    QCOMPARE(Content(file + ".old"), "damaged");
    QCOMPARE(StoredPassword("ann"), ZpServerProcess::Digest("secret"));
    client.link.Stop();

    QFile::remove(file);
    const SmallDisk full;
    QCOMPARE(CodesOf(client.link.Start()), "");
    QCOMPARE(CodesOf(client.TakeSession(1)), "");
    QCOMPARE(warnings.size(), 3);
}

void LinkTest::FindsWhoListens_data()
{
    QTest::addColumn<QString>("tcp");
    QTest::addColumn<QString>("tcp6");
    QTest::addColumn<int>("account");
    const QString all6 = QString(32, '0');
    const QString mapped = "0000000000000000FFFF00000100007F";
    const auto line = [](const QString &place, int account, const char *state = "0A") {
        return QString(" 1: %1 00000000:0000 %2 00000000:00000000 00:00000000 00000000 %3 0 77 1 0 100 0 0 "
                       "10 0\n")
            .arg(place, state)
            .arg(account, 5);
    };
    const QString here = "0100007F:1388";
    QTest::newRow("the address") << line(here, 7) << "" << 7;
    QTest::newRow("all addresses") << line("00000000:1388", 7) << "" << 7;
    QTest::newRow("all of version 6") << "" << line(all6 + ":1388", 7) << 7;
    QTest::newRow("as version 6") << "" << line(mapped + ":1388", 7) << 7;
    QTest::newRow("the address goes first") << line("00000000:1388", 7) + line(here, 8) << "" << 8;
    QTest::newRow("others") << line("0200007F:1388", 7) + line("0100007F:1389", 7) + line(here, 7, "01")
                            << line("00000000000000000000000001000000:1388", 7) << -1;
    QTest::newRow("none") << ""
                          << "" << -1;
}

void LinkTest::FindsWhoListens()
{
    QFETCH(const QString, tcp);
    QFETCH(const QString, tcp6);
    const QTemporaryDir tables;
    const QString head =
        "  sl  local_address rem_address   st tx_queue rx_queue tr tm->when retrnsmt   uid\n";
    WriteFile(tables.filePath("tcp"), (head + tcp).toUtf8());
    WriteFile(tables.filePath("tcp6"), (head + tcp6).toUtf8());
    const std::optional<uint> account = ListeningAccount(QHostAddress("127.0.0.1"), 5000, tables.path());
    QTEST(account ? int(*account) : -1, "account");
}

void LinkTest::KeepsTheLoginFromAnotherAccount()
{
    if (geteuid() != 0)
        QSKIP("Only root can listen as somebody else.");
    const QString address = ZpServerProcess::RandomAddress();
    qputenv(ProbeServer::addressVariable, address.toLatin1());
    QTcpServer server;
    setfsuid(65534);
    const bool listens = server.listen(QHostAddress(address), 5000);
    setfsuid(0);
    QVERIFY(listens);

    Client client(address);
    ZemRes result = client.link.Start();
    qunsetenv(ProbeServer::addressVariable);
    const QString text = result.getErrMsgs(false);
    QVERIFY2(text.contains(address) && text.contains("5000"), qPrintable(text));
    QVERIFY(!server.waitForNewConnection(200));
}

void LinkTest::GetsEventsEitherWay_data()
{
    QTest::addColumn<QStringList>("options");
    QTest::newRow("message stream") << QStringList{"--trace"};
    QTest::newRow("callback server") << QStringList{"--trace", "--legacy"};
}

void LinkTest::GetsEventsEitherWay()
{
    QFETCH(QStringList, options);
    const bool legacy = options.contains("--legacy");
    ZpServerProcess server(accounts, options);
    Client client(server.getAddress());
    Client other(server.getAddress(), "bob", "plain");
    QCOMPARE(CodesOf(other.link.Start()), "");
    QCOMPARE(CodesOf(client.link.Start()), "");
    const unsigned port = client.cfg->getClientIrqPort();
    QCOMPARE(port != other.cfg->getClientIrqPort(), legacy);

    QCOMPARE(CodesOf(client.TakeSession(1)), "");
    QCOMPARE(CodesOf(client.SendProject()), "");
    server.Tell("--link down");
    server.Tell("--probe off");
    EVENTUALLY_EQUAL(client.Events(), "up, core 5, message Simulated, down, detached");

    QCOMPARE(CodesOf(client.link.Stop()), "");
    QCOMPARE(server.Requests("EnableIrq").contains(QString("portNr: %1").arg(port)), legacy);
}

void LinkTest::KeepsTheOrderOfOneMessage()
{
    ScriptedAppliance appliance;
    appliance.On("MsgStream", [](const QString &request) -> ScriptedAppliance::Answer {
        if (request.startsWith("ping"))
            return {{"pong: 0"}};
        return {{"started: true closeClient: true",
                 R"(requestDisconnect: true closeClient: true ipInfo { ecoId: 65543 } ipLinkState {}
                    usbRuvirEvent { attached: true } generic { message: "a" } generic { message: "b" })",
                 R"(stopped: true generic { message: "late" })"}};
    });
    Client client(appliance.getAddress().toString());
    QCOMPARE(CodesOf(client.link.Start()), "");
    EVENTUALLY(client.Events().contains("close"));
    client.link.Stop();
    QCOMPARE(client.Events(), "message a, message b, attached, down, core 7, close");
}

void LinkTest::ReportsABreakButNoStop()
{
    ZpServerProcess server(accounts);
    Client client(server.getAddress());
    client.link.Start();
    server.Kill();
    EVENTUALLY_EQUAL(client.Events(), "broken");
    QCOMPARE(CodesOf(client.link.SessionCount()), network);
    QCOMPARE(CodesOf(client.link.Stop()), network);
    QCOMPARE(CodesOf(client.link.Start()), network);
    client.link.Stop();

    QVERIFY(server.Start());
    QCOMPARE(CodesOf(client.link.Start()), "");
    client.link.Stop();
    QCOMPARE(client.Events(), "broken");
}

void LinkTest::ClosesOnlyItsOwnSession()
{
    ZpServerProcess server(accounts, {"--appliance"});
    Client ann(server.getAddress());
    Client bob(server.getAddress(), "bob", "plain");
    ann.link.Start();
    bob.link.Start();
    QCOMPARE(CodesOf(ann.Poll()), "8000000f");
    QCOMPARE(CodesOf(ann.TakeSession(1)), "");
    QCOMPARE(CodesOf(bob.TakeSession(1)), "80030019");
    QCOMPARE(CodesOf(bob.TakeSession(2)), "");
    QCOMPARE(CodesOf(ann.SendProject()), "");

    QCOMPARE(CodesOf(ann.link.DisconnectSession("ann", 2, false, false)), "80030019");
    QCOMPARE(CodesOf(ann.link.DisconnectSession("ann", 2, true, false)), "");
    EVENTUALLY_EQUAL(bob.Events(), "leave");
    QCOMPARE(CodesOf(ann.Poll()), "");
    QCOMPARE(ann.link.getSessions(), QList{1u});

    const std::jthread polls([&](std::stop_token end) {
        while (!end.stop_requested())
            ann.Poll();
    });
    QCOMPARE(CodesOf(ann.link.DisconnectSession("ann", 1, false, false)), "");
    QCOMPARE(CodesOf(ann.Poll()), "8000000f");
    QVERIFY(ann.link.getSessions().isEmpty());
}

void LinkTest::StreamsALargeProject()
{
    ZpServerProcess server(accounts, {"--trace"});
    Client client(server.getAddress());
    client.link.Start();
    client.TakeSession(1);
    for (const qsizetype size : {2 << 20, (2 << 20) + 1}) {
        const QByteArray content = Noise(size);
        QCOMPARE(CodesOf(client.SendProject(content)), "");
        QCOMPARE(server.Requests("StreamProjectFile").isEmpty(), size == 2 << 20);
        QFile stored(server.getHomeFolder() + "/ann/1/101/a.vpf");
        QVERIFY(stored.open(QIODevice::ReadOnly) && stored.readAll() == content);
    }
    server.Tell("--refuse StreamProjectFile");
    QVERIFY(client.SendProject(Noise(3 << 20)).HasError());
    QCOMPARE(server.Requests("SendProjectFile").size(), 2);
}

void LinkTest::FollowsAnAddressChange()
{
    ZpServerProcess server(accounts, {"--appliance", "--trace"});
    Client client(server.getAddress());
    client.link.Start();
    const auto move = [&](const QHostAddress &address) {
        return client.link.SetNicAddress(client.nic, address, QHostAddress("255.0.0.0"),
                                         QHostAddress("0.0.0.0"));
    };
    const QHostAddress address(ZpServerProcess::RandomAddress());
    server.Tell("--refuse SetNicAddress:1");
    QVERIFY(move(address).HasError());
    QVERIFY(client.link.IsStarted() && client.cfg->getVantelConnected());
    QCOMPARE(client.nic->getAddress().toString(), server.getAddress());

    // On a busy machine the server may be late at its new address; the next login finds it there.
    QCOMPARE(move(address).HasError(), !client.link.IsStarted());
    QCOMPARE(client.nic->getAddress(), address);
    EVENTUALLY(!client.link.Start().HasError());
    QCOMPARE(server.Requests("SetNicAddress").last(),
             QString(R"(name: "eth0" address: "%1" subnet: "255.0.0.0" gateway: "0.0.0.0" delay: 100)")
                 .arg(address.toString()));
}

void LinkTest::ReadsFiles()
{
    ZpServerProcess server(accounts);
    Client client(server.getAddress());
    client.link.Start();
    const QByteArray content = Noise(10 << 20); // packs to more than gRPC takes by itself
    QVERIFY(ReplaceFile(server.getHomeFolder() + "/a.bin", content));

    unsigned handle = 0;
    QCOMPARE(CodesOf(client.link.FileOpen("HOME/a.bin", QIODevice::ReadOnly, handle)), "");
    QByteArray read(content.size(), 0);
    uchar *const memory = reinterpret_cast<uchar *>(read.data());
    QCOMPARE(CodesOf(client.link.FileMap(handle, 0, read.size(), memory)), "");
    QVERIFY(read == content);

    read.fill(0);
    std::vector<MapBurstItem> regions;
    for (qint64 offset = 0; offset < (1 << 20); offset += 4096)
        regions.emplace_back(offset, 4096, memory + offset);
    regions.emplace_back(1 << 20, 5 << 20, memory + (1 << 20)).AddPiece(4 << 20, memory + (6 << 20));
    QList<MapBurstItem *> items;
    for (MapBurstItem &region : regions)
        items.append(&region);
    QCOMPARE(CodesOf(client.link.FileMapBurst(handle, &items)), "");
    QVERIFY(read == content);
    QCOMPARE(CodesOf(client.link.FileClose(handle)), "");
    QVERIFY(CodesOf(client.link.FileMapBurst(handle, &items)).startsWith("80060001"));

    QList<VtRfmFileItem *> entries;
    client.link.GetFolderInfo("HOME", entries);
    QCOMPARE(entries.last()->getAttributes().getSize(), content.size());
    QVERIFY(entries.last()->getAttributes().getModified().isValid());
    qDeleteAll(entries);
    ZemDirInfo listing;
    client.link.DirInfo("HOME", listing);
    QCOMPARE(listing.getDirInfoItem()->DirInfoItemAt(0)->getName(), "a.bin");
}

void LinkTest::AbortsADownload()
{
    ZpServerProcess server(accounts);
    Client client(server.getAddress());
    client.link.Start();
    const QByteArray content = Noise(16 << 20);
    QVERIFY(ReplaceFile(server.getHomeFolder() + "/a.bin", content));
    const QTemporaryDir folder;
    QCOMPARE(CodesOf(client.link.DownloadFile("HOME/a.bin", folder.path(), false)), "");

    server.Tell("--delay 300");
    connect(
        &client.link, &VtVantelLink::Progress, &client.link, [&] { client.link.DownloadFileAbort(); },
        Qt::SingleShotConnection);
    bool aborted = false;
    QCOMPARE(CodesOf(client.link.DownloadFile("HOME/a.bin", folder.path(), false, &aborted)), "");
    QVERIFY(aborted);
    QFile file(folder.filePath("a.bin"));
    QVERIFY(file.open(QIODevice::ReadOnly) && file.readAll() == content);
    QCOMPARE(QDir(folder.path()).entryList(QDir::Files), QStringList{"a.bin"});
}

void LinkTest::OutlastsSilence()
{
    ZpServerProcess server(accounts, {"--trace"});
    Client client(server.getAddress());
    client.link.Start();
    client.TakeSession(1);
    server.Tell("--hang CaptureState");
    server.Tell("--hang DownloadFile");
    const QTemporaryDir folder;
    auto download = std::async([&] { return client.link.DownloadFile("HOME/a", folder.path(), false); });
    QCOMPARE(CodesOf(client.Poll()), network);

    EVENTUALLY(!server.Requests("DownloadFile").isEmpty());
    client.link.Stop();
    QCOMPARE(CodesOf(download.get()), network);
    QCOMPARE(CodesOf(client.link.Start()), "");
}

/// It takes a minute, since so long a transfer has.
void LinkTest::EndsTransfersThatStall()
{
    ZpServerProcess server(accounts);
    Client client(server.getAddress());
    QCOMPARE(CodesOf(client.link.Start()), "");
    client.TakeSession(1);
    QVERIFY(server.Tell("--hang DownloadFile --hang StreamProjectFile"));
    const QTemporaryDir folder;
    auto download = std::async([&] { return client.link.DownloadFile("HOME/a", folder.path(), false); });
    QVERIFY(client.SendProject(Noise(8 << 20)).HasError());
    QCOMPARE(CodesOf(download.get()), network);
}

void LinkTest::ShutsDownDuringALogin()
{
    QTcpServer silent;
    QVERIFY(silent.listen(QHostAddress(ZpServerProcess::RandomAddress()), 5000));
    const LinkWithRecords records(silent.serverAddress().toString(), "ann", "secret");
    VtVantelLinkPool pool;
    auto login = std::async([&] { return pool.NewLink(nullptr, records.cfg)->Start(); });
    QVERIFY(silent.waitForNewConnection(30'000));
    pool.BeginShutDown(QDeadlineTimer(0));
    // The login, the message stream and the logout would each take five seconds.
    QCOMPARE(login.wait_for(std::chrono::seconds(9)), std::future_status::ready);
    QCOMPARE(CodesOf(login.get()), network);
}

void LinkTest::LeavesAFrozenAppliance()
{
    QFETCH(QStringList, options);
    ZpServerProcess server(accounts, options);
    Client client(server.getAddress());
    QCOMPARE(CodesOf(client.link.Start()), "");
    kill(pid_t(server.getProcess().processId()), SIGSTOP);
    client.link.BeginShutDown(QDeadlineTimer(200));
    auto logout = std::async([&] { return client.link.Stop(); });
    const std::future_status status = logout.wait_for(std::chrono::seconds(9));
    const QString events = client.Events();
    server.Kill();
    QCOMPARE(status, std::future_status::ready);
    QVERIFY(logout.get().HasError());
    QCOMPARE(events, "");
}

QTEST_GUILESS_MAIN(LinkTest)
#include "link_test.moc"
