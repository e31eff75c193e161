#include "applianceclient/director/vt_emergency_discovery.h"
#include "applianceclient/director/vt_emergency_restart.h"
#include "applianceclient/director/vt_su.h"
#include "applianceclient/director/vt_su_zip_file.h"
#include "applianceclient/records/vt_cfg.h"
#include "applianceclient/tests/standins/result_codes.h"
#include "applianceclient/tests/standins/scripted_appliance.h"
#include "foundation/files/zip_archive.h"
#include "foundation/tests/standins/zp_server_process.h"

#include <QTemporaryFile>
#include <QTest>

using Answer = ScriptedAppliance::Answer;
using enum ScriptedAppliance::Then;

class DirectorTest : public QObject
{
    Q_OBJECT

private slots:
    void ScanReportsWhoAnswers();
    void Restarts_data();
    void Restarts();
    void Updates_data();
    void Updates();
    void WorksWithTheServer();
    void ReadsAPackage();
};

namespace
{

Answer Pong(const QString &ping) { return {{QString(ping).replace("ping", "pong") + R"( name: "lab")"}}; }

ZemRes Restart(const QHostAddress &address, VtEmergencyRestart::RestartType type, const QByteArray &password,
               QStringList &lines)
{
    LoggingQObject owner(nullptr);
    QObject::connect(&owner, &LoggingQObject::Log, &owner,
                     [&](const QString &line, ZemLog::MessageType kind) {
                         lines.append(line + '/' + QString::number(kind));
                     });
    VtEmergencyRestart restart(&owner);
    restart.setRestartType(type);
    restart.setAddress(address);
    restart.setDelay(3);
    restart.setUserName("ann");
    restart.setPassword(password);
    return restart.Run();
}

ZemRes Update(const QHostAddress &address, qsizetype size, QStringList &lines)
{
    QTemporaryFile package;
    package.open();
    package.write(QByteArray(size, 'x'));
    package.close();
    VtSu update;
    QObject::connect(&update, &VtSu::Feedback, [&](const QString &line) { lines.append(line); });
    return update.Run(address, package.fileName(), true);
}

} // namespace

void DirectorTest::ScanReportsWhoAnswers()
{
    ScriptedAppliance late, wrong, silent;
    late.On("Ping", [&](const QString &ping) {
        return late.Requests("Ping").size() < 2 ? Answer{{}, Break} : Pong(ping);
    });
    silent.On("Ping", {}, Hang);
    VtCfg cfg;
    VtCfgVantel *vantel = cfg.AddVantel(std::make_unique<VtCfgVantel>());
    for (const ScriptedAppliance *appliance : {&late, &wrong, &silent})
        vantel->AddNic(std::make_unique<VtCfgNic>(vantel), true)->setAddress(appliance->getAddress());

    QStringList found;
    VtEmergencyDiscovery scan(&cfg, nullptr);
    connect(&scan, &VtEmergencyDiscovery::DiscoveredServer, this,
            [&](const QString &address, const QString &name) { found << address << name; });
    scan.Run();
    QCOMPARE(found, QStringList({late.getAddress().toString(), "lab"}));
    QVERIFY(wrong.Requests("Ping").size() <= 3);
}

void DirectorTest::Restarts_data()
{
    QTest::addColumn<int>("type");
    QTest::addColumn<QStringList>("replies");
    QTest::addColumn<QString>("request");
    QTest::addColumn<QString>("codes");
    QTest::addColumn<QStringList>("lines");
    const QString rest = R"(delay: 3 requiresLogin: true login { userName: "ann" password: "pw" })";
    QTest::newRow("restart") << 0 << QStringList{R"(message: "a" messageType: 1)", "done: true success: true"}
                             << "restartServerSw: true " + rest << "" << QStringList{"a/1", "/0"};
    QTest::newRow("gone before the end") << 1 << QStringList{R"(message: "a" messageType: 99)"}
                                         << "reboot: true " + rest << "" << QStringList{"a/0"};
    QTest::newRow("refused") << 2 << QStringList{"done: true res { errorCode: 5 }"}
                             << rest + " shutdown: true"
                             << "5" << QStringList{"/0"};
    QTest::newRow("refused without a code") << 7 << QStringList{"done: true"} << rest + " shutdown: true"
                                            << "90010001" << QStringList{"/0"};
}

void DirectorTest::Restarts()
{
    QFETCH(int, type);
    QFETCH(QStringList, replies);
    ScriptedAppliance appliance;
    appliance.On("Restart", replies, Break);
    QStringList lines;
    const auto restart = [&] {
        return CodesOf(Restart(appliance.getAddress(), VtEmergencyRestart::RestartType(type), "pw", lines));
    };
    QCOMPARE(restart(), "90010004");
    appliance.On("Ping", Pong);
    QTEST(restart(), "codes");
    QTEST(appliance.Requests("Restart").join('|'), "request");
    QTEST(lines, "lines");
}

void DirectorTest::Updates_data()
{
    QTest::addColumn<int>("size");
    QTest::addColumn<QString>("verdict");
    QTest::addColumn<QStringList>("requests");
    QTest::addColumn<QString>("codes");
    const QString first = R"(start: true data: "<1048576>" dryRun: true)";
    const QString only = R"(start: true last: true data: "<1048576>" dryRun: true)";
    QTest::newRow("one piece") << (1 << 20) << "done: true success: true" << QStringList{only} << "";
    QTest::newRow("no verdict") << (1 << 20) + 1 << ""
                                << QStringList{first, R"(last: true data: "x" dryRun: true)"} << "";
    QTest::newRow("refused") << (1 << 20) << "done: true" << QStringList{only} << "90070005";
    QTest::newRow("broken off") << (64 << 20) << "" << QStringList{first} << "90070005";
}

void DirectorTest::Updates()
{
    QFETCH(int, size);
    QFETCH(QString, verdict);
    QFETCH(QStringList, requests);
    ScriptedAppliance appliance;
    appliance.On("Ping", Pong);
    appliance.On("SystemUpdate", [&](const QString &request) {
        return request == requests.last() ? Answer{{R"(message: "why")", verdict}} : Answer{{}, ReadOn};
    });
    QStringList lines;
    const ZemRes result = Update(appliance.getAddress(), size, lines);
    QTEST(CodesOf(result), "codes");
    QCOMPARE(appliance.Requests("SystemUpdate"), requests);
    QVERIFY(lines.contains("why") && !lines.contains(""));
    QCOMPARE(lines.contains("Update file sent."), requests.last().contains("last"));
    QCOMPARE(lines.last().startsWith("System update failed."), result.HasError());
}

void DirectorTest::WorksWithTheServer()
{
    ZpServerProcess server({{"ann", "secret", true}}, {"--appliance"});
    const QHostAddress address(server.getAddress());
    QStringList lines;
    QCOMPARE(CodesOf(Update(address, 3'000'000, lines)), "");
    const QByteArray digest =
        QCryptographicHash::hash(QByteArray(3'000'000, 'x'), QCryptographicHash::Sha256);
    QVERIFY2(lines.join('\n').contains(digest.toHex()), qPrintable(lines.join('\n')));
    QCOMPARE(CodesOf(VtSu().Run(address, "/no/such.vuf", false)), "90070001");

    QCOMPARE(CodesOf(Restart(address, VtEmergencyRestart::Reboot, "wrong", lines)), "80020007");
    QCOMPARE(CodesOf(Restart(address, VtEmergencyRestart::Reboot, ZpServerProcess::Digest("secret"), lines)),
             "");
}

void DirectorTest::ReadsAPackage()
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("a.vuf");
    VtSuZipFile package;
    const auto decode = [&](const QString &entry, const QByteArray &content) {
        WriteZipArchive(path, {{entry, content}});
        return package.Decode(path).getErrMsgs(false);
    };
    const QByteArray index =
        R"(<Update Id="4b3bb829-802d-4248-8343-4945deb7faf2" Version="2.5" Type="Full" Info="Faster"/>)";
    QVERIFY(package.Decode(path).getErrMsgs(false).contains(path));
    QCOMPARE(decode("index.xml", index), "");
    QCOMPARE(package.getVersion() + package.getType() + package.getInfo(), "2.5FullFaster");
    QVERIFY(decode("other.xml", index).contains(path));
    QVERIFY(decode("index.xml", index.chopped(2)).contains(path));
    QVERIFY(decode("index.xml", R"(<Update Id="1" Version="2.5"/>)").contains(path));
    QCOMPARE(package.getVersion(), "");
}

QTEST_GUILESS_MAIN(DirectorTest)
#include "director_test.moc"
