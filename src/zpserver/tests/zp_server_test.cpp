#include "config/main_app_cfg_db.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/tests/standins/waiting.h"
#include "rawcapture/raw_data_info.h"
#include "signaldb/tests/database_text.h"
#include "zpserver/tests/plain_client.h"

#include <cmath>
#include <csignal>
#include <QNetworkProxy>
#include <QTcpSocket>
#include <QtEndian>
#include <QTest>
#include <sys/resource.h>

#define VERIFY_HAS(text, part)                                                                               \
    do {                                                                                                     \
        const QString whole = text;                                                                          \
        QVERIFY2(whole.contains(part), qPrintable('"' + whole + '"'));                                       \
    } while (false)

class ZpServerTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void cleanup();

    void CapturesTheFirstExample();
    void LaysOutSamples();
    void RefusesWithoutLogin();
    void KeepsAccounts();
    void SharesASession();
    void DefinesSessions();
    void LosesClients();
    void TakesProjects();
    void RefusesCaptures();
    void StopsInEveryState_data();
    void StopsInEveryState();
    void TidiesUpAfterAKilledServer();
    void KeepsWholeCapturesAndDownloadsOnRequest();
    void CapturesWithQuirks();
    void StaysInItsFolder();
    void ServesFiles();
    void EditsAndExportsDatabases();
    void GoesOnWithAFullDisk();
    void ServesRegistersAndFlash();
    void TestsTransceivers();
    void FailsAsTold();
    void AnswersDiscoveryAndMoves();
    void DirectsRestartsAndUpdates();
    void SurvivesRubbishAndVanishingClients();
    void EndsWhenUnused();

private:
    void Start(const QStringList &options = {});
    QString OutputFile(const QString &name) const { return server->getHomeFolder() + "/ann/1/101/" + name; }

    std::unique_ptr<ZpServerProcess> server;
    std::unique_ptr<PlainClient> ann; // an administrator, who has session 1 and has sent a project
};

static const QString unit = PlainClient::firstUnit;
static const QString success = "success: true";
static const CaptureXml never{.trigger = CaptureXml::Equation("", "", "")};

static QByteArray Inflated(const std::string &packed)
{
    return qUncompress(QByteArray("\0\0\1\0", 4) + QByteArray::fromStdString(packed));
}

static QByteArray Download(const PlainChannel &channel, const QString &path)
{
    const auto call = channel.Open("DownloadFile", QString("fileName: '%1'").arg(path));
    QByteArray content;
    pb::DownloadFileReply piece;
    while (!piece.endoffile() && call->Read(piece))
        content += piece.filedata().empty() ? QByteArray() : Inflated(piece.filedata());
    return piece.success() && !piece.filedata().empty() ? content : "failed";
}

void ZpServerTest::Start(const QStringList &options)
{
    ann.reset();
    server = std::make_unique<ZpServerProcess>(
        QList<ZpServerProcess::Account>{{"ann", "ann", true}, {"bob", "bob"}}, options);
    QVERIFY(server->IsReady());
    ann = std::make_unique<PlainClient>(*server, "ann");
    QVERIFY(ann->Listen() && ann->Take() && ann->SendProject());
    QCOMPARE(ann->events->Read(),
             QString("ipLinkState { logicalUnitUuid: 101 linkUp: true } ipInfo { logicalUnitUuid: 101 "
                     "matchingIpUuid: true ipUuid: \"%1\" projectIpUuid: \"%1\" ecoCompatible: true "
                     "matchingEcoId: true ecoId: 3 projectEcoid: 3 }")
                 .arg(PlainClient::core));
    VERIFY_HAS(ann->events->Read(), "type: 2 message: \"Simulated probe: captures show a test pattern");
}

void ZpServerTest::init() { Start(); }

void ZpServerTest::cleanup()
{
    ann.reset();
    QVERIFY(server->Stop()); // else it crashed, or a sanitizer complained
}

void ZpServerTest::CapturesTheFirstExample()
{
    MainAppCfgDB project;
    QCOMPARE(project.Read(ExampleProject(), true, false), 0U);
    const CfgDBCaptureUnit *counter = project.Debugged().coreInsertion.CaptureUnits()->CaptureUnitByIndex(0);
    CfgDBCaptureUnitSettings *settings = project.DesignDebugging()->CaptureUnitSettingsByIndex(0);
    CfgDBTriggerSettings *triggers =
        settings->AllDataGroupsSettings()->DataGroupSettingsByIndex(0)->TriggerSettings();
    QString summary;
    QString conditions;
    int offset = 0;
    for (const CfgDBCaptureUnitSignal *signal : counter->DataGroupByIndex(0)->AllProbes()) {
        const CfgDBRuvir &probe = *signal->Ruvir();
        summary +=
            QString("ruvirInfo {name: '%1' width: %2 isTrigger: true} ").arg(probe.Name()).arg(probe.Width());
        if (const CfgDBEquationSignal *condition = triggers->TriggerEquation()->AndEquation()->Signal(probe))
            conditions += CaptureXml::Signal(offset, condition->Value1Binary(), int(condition->Operation()));
        offset += probe.Width();
    }
    QVERIFY(ann->Start({.trigger = CaptureXml::Equation(conditions),
                        .position = settings->CaptureControlSettings()->TriggerPosition(),
                        .size = settings->CaptureControlSettings()->SamplesPerSegment()},
                       summary));
    QCOMPARE(ann->WaitFor(9).ShortDebugString(),
             "success: true state: 9 captureNr: 1 progress: 100 outputFolder: \"HOME/ann/1/101\"");
    VERIFY_HAS(ann->capture("GetCaptureConfig", unit), "samplesPerCapture: 1024 triggerPosition: 200");
    QVERIFY(ann->capture.Does("DeleteCapture", unit));
    QCOMPARE(ann->capture("GetCaptureConfig", unit), success);
    QCOMPARE(ann->State().state(), 0U);

    QCOMPARE(Content(OutputFile("c.rawt")), QByteArray("\x92\0\0\0\0\0\0\0", 8)); // cycle 146
    const QByteArray raw = Download(ann->control, "HOME/ann/1/101/c.rawd");
    QCOMPARE(raw.size(), 1024 * 4);
    QByteArray count = "count[7..0]:";
    QByteArray ramp = "ramp[15..0]:";
    for (quint32 sample = 0, cycle = 146; sample < 1024; ++sample, ++cycle) {
        QCOMPARE(qFromLittleEndian<quint32>(raw.data() + 4 * sample), 3 * cycle << 16 | cycle);
        count += ' ' + QByteArray::number(sample) + '=' +
                 QByteArray::number(cycle % 256, 2).rightJustified(8, '0');
        ramp +=
            ' ' + QByteArray::number(sample) + '=' + QByteArray::number(3 * cycle, 2).rightJustified(16, '0');
    }
    QCOMPARE(raw.mid(200 * 4, 4).toHex(), "5a010e04");
    const QByteArrayList waves = DatabaseText(OutputFile("c.sdf"));
    QCOMPARE(waves.value(0), count);
    QCOMPARE(waves.value(3), ramp);
    VERIFY_HAS(Download(ann->control, "HOME/../log/VantelManLog.html"), "ended with 1 whole captures");
}

void ZpServerTest::LaysOutSamples()
{
    const QString signalList =
        "ruvirInfo {name: 'data' width: 12} ruvirInfo {name: 'go' width: 8 isTrigger: true} ";
    QVERIFY(ann->Start({.dataGroup = 1}, signalList + "dataPadding: 13"));
    QVERIFY(ann->WaitFor(9).success());
    QCOMPARE(Content(OutputFile("c.rawd")).mid(6, 6).toHex(), "060008000a00");
    RawDataInfo info;
    QVERIFY(!info.ReadFile(OutputFile("c.rawi")).HasError());
    QCOMPARE(info.SignalAt(0)->name, "go");
    QCOMPARE(info.getSignalPadding(), 13U);

    QVERIFY(ann->Start({.captures = 2}, signalList + "dataPadding: 4294967290 disableWaveEncoding: true"));
    QCOMPARE(ann->WaitFor(9).capturenr(), 2U);
    QCOMPARE(Content(OutputFile("c.rawd")).size(), 2 * 32 * 4);
    QCOMPARE(Content(OutputFile("c.rawt")).size(), 2 * 8);
    QVERIFY(!QFile::exists(OutputFile("c.sdf"))); // it would show the capture before
}

void ZpServerTest::RefusesWithoutLogin()
{
    const PlainChannel stranger(server->getAddress(), 5000);
    VERIFY_HAS(stranger.Refusal("ConnectUser", PlainClient::Login("ann", "bob")), "80020007");
    VERIFY_HAS(stranger.Refusal("ConnectUser", "userName: 'local'"), "80020007");
    VERIFY_HAS(stranger.Refusal("DisconnectUser", QString("uuid: %1").arg(ann->loginId)), "80060001");
    QCOMPARE(stranger("DisconnectUser"), success);
    QCOMPARE(stranger("Version"),
             QString("version: \"%1\" build: \"%2\"").arg(AppVersion()).arg(appBuildNumber));
    QCOMPARE(stranger("MsgStream", "ping: 66"), "pong: 66");
    QCOMPARE(stranger("KeepAlive"), "status 16");
    QCOMPARE(stranger("SessionCount"), "sessions: -1");

    // Every call of the schema: served on its own port only, and on the control port only after a login.
    const QStringList open = {"LastError",   "Version",        "GetInitState",
                              "ConnectUser", "DisconnectUser", "MsgStream"};
    const google::protobuf::ServiceDescriptor *service = pb::Empty::descriptor()->file()->service(0);
    QStringList notServed;
    for (int i = 0; i < service->method_count(); ++i) {
        const QString name = QString::fromStdString(service->method(i)->name());
        stranger("LastError");
        if (open.contains(name))
            continue;
        if (stranger(name) != "status 12") {
            VERIFY_HAS(stranger("LastError"), name + " needs a login");
            QCOMPARE(ann->capture(name), "status 12");
        } else if (ann->capture(name) == "status 12") {
            notServed += name;
        }
    }
    // The program never makes these; some are what it answers itself.
    QCOMPARE(notServed.join(' '),
             "UsbRuvirEvent UsbRuvirEventAck Ping GetNics SendIrq HwUnitMsg IpLinkState IpInfo SystemInfo "
             "LogicalUnitCount LogicalUnitInfo LogicalUnitAdd LogicalUnitRemove CaptureFeatures ShutDown");
    QCOMPARE(ann->control("LastError"), "");
}

void ZpServerTest::KeepsAccounts()
{
    const QString file = ProbeServer::AccountsFile(server->getFolder());
    const QByteArray before = Content(file);
    const QString cat = QString("userInfo {userName: 'cat' fullName: 'C & T'} password: '%1' ")
                            .arg(ZpServerProcess::Digest("x"));
    const PlainClient bob(*server, "bob");
    for (const char *call : {"AddUser", "EditUser", "DeleteUser", "ChangePassword", "SessionAdd",
                             "SessionUpdate", "SessionRemove", "SetNicAddress"})
        VERIFY_HAS(bob.control.Refusal(call), "80020011");
    VERIFY_HAS(ann->control.Refusal("AddUser", "userInfo {userName: '../cfg'} password: 'x'"),
               "can't be the name");
    VERIFY_HAS(
        ann->control.Refusal("ChangePassword", "userInfo {userName: 'bob'} password: 'x' newPassword: 'y'"),
        "80020007");
    QCOMPARE(Content(file), before);

    QVERIFY(ann->control.Does("AddUser", cat));
    VERIFY_HAS(ann->control.Refusal("AddUser", cat), "exists already");
    QVERIFY(ann->control.Does("ChangePassword",
                              cat + QString("newPassword: '%1'").arg(ZpServerProcess::Digest("cat"))));
    VERIFY_HAS(bob.control("GetUserInfo", "userName: 'cat'"), "fullName: \"C & T\" userName: \"cat\" }");
    QVERIFY(ann->control.Does("EditUser", "userInfo {userName: 'cat' role: 1}"));
    const PlainClient newcomer(*server, "cat");
    QVERIFY(newcomer.control.Does("DeleteUser", "userInfo {userName: 'bob'}"));
    QCOMPARE(ann->control("GetUsersInfo"),
             "userInfoList { userName: \"ann\" online: true role: 1 } "
             "userInfoList { userName: \"cat\" online: true role: 1 } success: true");
    QVERIFY(!QFile::permissions(file).testAnyFlags(QFile::ReadGroup | QFile::ReadOther));
}

void ZpServerTest::SharesASession()
{
    QCOMPARE(ann->session.targetfolder().c_str(), QDir(server->getHomeFolder() + "/ann/1").canonicalPath());
    QCOMPARE(ann->control("GetUsbRuvirState"), "connected: true inUse: true name: \"Simulated Ruvir\"");
    PlainClient bob(*server, "bob");
    const PlainClient twin(*server, "ann");
    const QString leave = "sessionUuid: 1 disconnect: true ";
    VERIFY_HAS(twin.control.Refusal("SessionUse", "sessionUuid: 1 connect: true"), "80030019");
    VERIFY_HAS(twin.control.Refusal("SessionUse", "sessionUuid: 1 reconnect: true"), "80030019");
    VERIFY_HAS(bob.control.Refusal("SessionUse", leave), "80030019");
    VERIFY_HAS(bob.control.Refusal("SessionUse", leave + "force: true"), "80020011");

    QVERIFY(ann->Start(never));
    QVERIFY(twin.control.Does("SessionUse", leave + "closeClient: true"));
    QCOMPARE(ann->events->Read(), "requestDisconnect: true closeClient: true");
    QVERIFY(bob.Listen() && bob.Take() && bob.SendProject());
    QCOMPARE(ann->capture("CaptureState", unit), "status 14");
    QCOMPARE(bob.State().state(), 0U);
    QVERIFY(ann->control.Does("SessionUse", leave + "force: true"));
    ann->events->Write("stop: true");
    QCOMPARE(ann->events->Finish(), "stopped: true");
    QVERIFY(ann->Take()); // a stream that is stopped ends no login
}

void ZpServerTest::DefinesSessions()
{
    QCOMPARE(ann->control("SessionNewUuid"), "success: true uuid: 2");
    VERIFY_HAS(ann->control.Refusal("SessionAdd", "sessionInfo {uuid: 2 logicalUnit {uuid: 102}}"), "102");
    QVERIFY(ann->control.Does("SessionAdd",
                              "sessionInfo {uuid: 2 logicalUnit {uuid: 101} users {allowedUsers: 'ann'}}"));
    VERIFY_HAS(ann->control("GetSessionInfo", "byIndex: true index: 1"), "memory: 4096 connectorId: 65537");
    VERIFY_HAS(ann->control("GetSessionInfo", "byUuid: true uuid: 2"), "isFunctional: false");
    QVERIFY(ann->control.Does("SessionUpdate",
                              "sessionUpdate {uuid: 2 name: 'b'} usersUpdate {allowedUsers: 'bob'} "
                              "logicUnitUpdate {uuid: 101 usedLanes: 2}"));
    const QString take = "sessionUuid: 2 connect: true";
    VERIFY_HAS(ann->control.Refusal("SessionUse", take), "may not use");
    const PlainClient bob(*server, "bob");
    QVERIFY(bob.control.Does("SessionUse", take));
    VERIFY_HAS(ann->control.Refusal("SessionRemove", "uuid: 2"), "in use");
    QVERIFY(bob.control.Does("DisconnectUser", QString("uuid: %1").arg(bob.loginId)));
    QVERIFY(ann->control.Does("SessionRemove", "uuid: 2"));
    QCOMPARE(ann->control("SessionCount"), "sessions: 1");
}

void ZpServerTest::LosesClients()
{
    PlainClient bob(*server, "bob");
    ann->events->Cancel();
    QVERIFY(WaitUntil([&] { return bob.session.success() || bob.Take(); }));
    QCOMPARE(bob.control("KeepAlive", "start: true setMaxDelay: true maxDelay: 1"), "");
    EVENTUALLY_EQUAL(bob.control("GetUsbRuvirInfo"), "status 16");
    QVERIFY(PlainClient(*server, "ann").Take());

    Start({"--appliance"});
    QVERIFY(ann->Start(never));
    ann.reset();
    PlainClient back(*server, "ann");
    EVENTUALLY(back.Take("reconnect"));
    QCOMPARE(back.WaitFor(2).state(), 2U);
    QVERIFY(!PlainClient(*server, "bob").Take("reconnect"));
}

void ZpServerTest::TakesProjects()
{
    QCOMPARE(Content(OutputFile("a.vpf")), "xml");
    QVERIFY(ann->Start(never) && ann->SendProject());
    QCOMPARE(ann->WaitFor(2).state(), 2U);
    QVERIFY(!ann->SendProject("../b.vpf"));

    const auto slices = ann->capture.Open("StreamProjectFile", unit + "start: true data: 'one '");
    slices->Write(unit + "last: true data: 'two'");
    QCOMPARE(slices->Finish(), success);
    QVERIFY(ann->capture.Does("SendProjectFile", unit + "sessionUuid: 1 fileName: 'b.vpf' memorySegment {}"));
    QCOMPARE(Content(OutputFile("b.vpf")), "one two");
    QCOMPARE(ann->State().state(), 0U);

    VERIFY_HAS(ann->capture.Refusal("CaptureRanges", unit), "no memory");
    VERIFY_HAS(ann->capture.Refusal("LinkMemoryAllocation", unit + "memorySegment {size: 4097}"), "4096 MiB");
    QVERIFY(ann->capture.Does("LinkMemoryAllocation", unit + "memorySegment {size: 1}"));
    VERIFY_HAS(ann->capture("CaptureRanges", unit + "sampleWidth: 32 ipMemory: 64 samplesPerCapture: 60"),
               "nrOfCapturesRange { min: 1 max: 4096 } nrOfCaptures: 1 samplesPerCaptureRange { min: 32 max: "
               "262144 } "
               "samplesPerCaptureList: 32 samplesPerCaptureList: 64 samplesPerCapture: 64 "
               "triggerPositionRange { max: 63 }");
    VERIFY_HAS(ann->control("GetSessionInfo", "byIndex: true"), "projectFile: \"b.vpf\"");
    QVERIFY(ann->capture.Does("CloseProjectFile", unit));
    VERIFY_HAS(ann->capture.Refusal("SetCaptureConfig", PlainClient::ConfigRequest({})), "has no project");
}

void ZpServerTest::RefusesCaptures()
{
    const auto configure = [this](const CaptureXml &xml) {
        return ann->capture.Refusal("SetCaptureConfig", PlainClient::ConfigRequest(xml));
    };
    VERIFY_HAS(configure({.trigger = "<"}), "80060001 The capture configuration is not valid");
    VERIFY_HAS(configure({.size = 100}), "out of range");
    VERIFY_HAS(configure({.position = 32}), "out of range");
    VERIFY_HAS(configure({.unit = 2}), "no capture unit 2");
    VERIFY_HAS(ann->capture.Refusal("CaptureState", "logicalUnitUuid: 102"), "no logical unit 102");

    QCOMPARE(configure(never), "");
    VERIFY_HAS(ann->capture.Refusal("CaptureStartStop", unit + unit + "captureUnitIndex: [0, 1] start: true"),
               "unit 1 has no configuration");
    QCOMPARE(ann->State().state(), 0U);
    QVERIFY(ann->Control("start"));
    QVERIFY(ann->State().state() != 0);
    QVERIFY(!ann->Control("start"));
    VERIFY_HAS(configure({}), "is running");
}

void ZpServerTest::StopsInEveryState_data()
{
    QTest::addColumn<quint32>("state");
    QTest::addColumn<QString>("call");
    QTest::addColumn<QString>("outcome");
    const QString nothing = "state: 9 progress: 100 captureAborted: true transferAborted: true o";
    QTest::newRow("stop in 1") << 1U << "CaptureStartStop" << nothing;
    QTest::newRow("stop in 2") << 2U << "CaptureStartStop" << nothing;
    QTest::newRow("stop in 3") << 3U << "CaptureStartStop" << nothing;
    QTest::newRow("cancel in 5") << 5U << "DownloadStartStop"
                                 << "100 transferAborted: true o";
    QTest::newRow("cancel in 7") << 7U << "EncodeStartStop"
                                 << "100 encodingAborted: true o";
    QTest::newRow("delete in 2") << 2U << "DeleteCapture"
                                 << "success: true o";
    QTest::newRow("delete in 7") << 7U << "DeleteCapture"
                                 << "success: true o";
}

/// Lets a capture go on to a state, where it stays. A busy machine gets another, slower try.
static bool HoldIn(quint32 state, ZpServerProcess &server, PlainClient &client, const CaptureXml &xml,
                   const QString &summary = "ruvirInfo {name: 'a' width: 32}")
{
    for (int pace = 100; pace <= 6400; pace *= 4) {
        client.capture("DeleteCapture", unit);
        if (server.Tell(QString("--pace %1").arg(pace)) && client.Start(xml, summary) &&
            client.WaitFor(state).state() == state && server.Tell("--pace 100000000") &&
            client.State().state() == state)
            return true;
    }
    return false;
}

void ZpServerTest::StopsInEveryState()
{
    QFETCH(quint32, state);
    QFETCH(QString, call);
    QFETCH(QString, outcome);
    QVERIFY(HoldIn(state, *server, *ann, {}));
    WriteFile(OutputFile("c.rawd"), "older");
    QVERIFY(ann->capture.Does(call,
                              unit + "captureUnitIndex: 0" + (call == "DeleteCapture" ? "" : " stop: true")));
    VERIFY_HAS(ann->WaitFor(0).ShortDebugString().c_str(), outcome);
    QCOMPARE(Content(OutputFile("c.rawd")), "older");
    QCOMPARE(QDir(OutputFile({})).entryList({".unfinished*"}, QDir::Dirs | QDir::Hidden), QStringList());
}

void ZpServerTest::TidiesUpAfterAKilledServer()
{
    const auto unfinished = [&] {
        return QDir(OutputFile({})).entryList({".unfinished*"}, QDir::Dirs | QDir::Hidden).size();
    };
    QVERIFY(HoldIn(7, *server, *ann, {}));
    QVERIFY(ZpServerProcess({}, {}, server->getFolder()).IsReady());
    QCOMPARE(unfinished(), 1); // its server still lives

    server->Kill();
    QVERIFY(server->Start());
    QCOMPARE(unfinished(), 0);
}

void ZpServerTest::KeepsWholeCapturesAndDownloadsOnRequest()
{
    QVERIFY(HoldIn(3, *server, *ann, {.captures = 100},
                   "ruvirInfo {name: 'a' width: 32} manualDataDownload: true"));
    QVERIFY(server->Tell("--pace 100000")); // a second for each capture
    EVENTUALLY(ann->State().capturenr() > 0);
    QVERIFY(ann->Control("stop"));
    const pb::CaptureStateReply stopped = ann->WaitFor(9);
    QVERIFY(stopped.captureaborted() && !stopped.transferaborted() && stopped.capturenr() < 100);

    QVERIFY(ann->capture.Does("DownloadStartStop", unit + "start: true"));
    QCOMPARE(ann->State().state(), 5U);
    QVERIFY(server->Tell("--pace 0"));
    QCOMPARE(ann->WaitFor(9).capturenr(), stopped.capturenr());
    QCOMPARE(Content(OutputFile("c.rawd")).size(), qsizetype(stopped.capturenr() * 32 * 4));
}

void ZpServerTest::CapturesWithQuirks()
{
    QVERIFY(ann->Start(never) && server->Tell("--fall-back"));
    QCOMPARE(ann->WaitFor(0).state(), 0U);
    QVERIFY(server->Tell("--heal --overflow") && ann->Start({}));
    QVERIFY(ann->WaitFor(9).overflow() && QFile::exists(OutputFile("c.sdf")));
    QVERIFY(server->Tell("--heal --lose-files") && ann->Start({}));
    VERIFY_HAS(ann->WaitFor(9).ShortDebugString().c_str(),
               "state: 9 captureNr: 1 progress: 100 outputFolder");
    QCOMPARE(QDir(OutputFile({})).entryList(QDir::Files), QStringList{"a.vpf"});
}

void ZpServerTest::StaysInItsFolder()
{
    const QTemporaryDir outside;
    const QString home = server->getHomeFolder();
    WriteFile(outside.filePath("secret"), "x");
    QVERIFY(QFile::link(outside.path(), home + "/out") &&
            QFile::link(outside.filePath("new"), home + "/dangling"));
    QVERIFY(QDir().mkdir(home + "work"));
    for (const QString &path :
         QStringList{"HOME/../cfg/UserAccounts.xml", "HOME/../log/../cfg", "HOME/..", "HOMEwork",
                     home + "work", outside.filePath("secret"), "HOME/out/secret", "HOME/dangling",
                     "HOME/none/../out/secret", "HOME/out/..", "secret", "HOME/..\\0/x", ""}) {
        const QString name = QString("fileName: '%1' ").arg(path);
        for (const char *call :
             {"FileSize", "FileExists", "FileRemove", "RemoveFile", "DownloadFile", "SdfSwapBus"})
            VERIFY_HAS(ann->control.Refusal(call, name), "is not allowed");
        VERIFY_HAS(ann->control.Refusal("FileOpen", name + "mode: 2"), "is not allowed");
        VERIFY_HAS(ann->control.Refusal("DirInfo", QString("path: '%1'").arg(path)), "is not allowed");
    }
    VERIFY_HAS(ann->control.Refusal("FileOpen", "fileName: 'HOME/../log/x' mode: 4"), "is not allowed");
    VERIFY_HAS(ann->control.Refusal("RemoveFile", "fileName: 'HOME/ann/..'"), "HOME can't be removed");
    QVERIFY(!ann->control("DirInfo", "path: 'HOME'").contains("secret"));

    QVERIFY(QFile::link(outside.path(), home + "/ann/out"));
    QVERIFY(ann->control.Does("RemoveFile", "fileName: 'HOME/ann'") && !QFile::exists(home + "/ann"));
    QCOMPARE(QDir(outside.path()).entryList(QDir::Files), QStringList{"secret"});
}

void ZpServerTest::ServesFiles()
{
    const PlainChannel &control = ann->control;
    const auto open = [&](int mode) {
        const auto reply =
            control.Ask<pb::FileOpenReply>("FileOpen", QString("fileName: 'HOME/ann/f' mode: %1").arg(mode));
        return QString("handle: %1 ").arg(reply.handle());
    };
    QString file = open(2);
    QVERIFY(control.Does("FileWrite", file + "data: 'abcdef' size: 6") && control.Does("FileClose", file));
    VERIFY_HAS(control.Refusal("FileRead", file), "No file is open");
    file = open(1);
    QCOMPARE(control("FileRead", file + "maxLen: 4"), "data: \"abcd\" bytesRead: 4 success: true");
    QCOMPARE(Inflated(control.Ask<pb::FileMapReply>("FileMap", file + "offset: 1 size: 2").buf()), "bc");
    QCOMPARE(control("FileRead", file + "maxLen: 4000000000000"), "data: \"ef\" bytesRead: 2 success: true");
    for (const char *range : {"offset: 5 size: 2", "offset: -1 size: 1", "size: -1"})
        VERIFY_HAS(control.Refusal("FileMap", file + range), "bytes to read");
    QCOMPARE(PlainClient(*server, "bob").control("FileIsOpen", file), success); // not for another client

    VERIFY_HAS(control("GetFolderInfo", "folderName: 'HOME'"),
               "folderName: \"ann\" folderAttributes { size: 9 ");
    VERIFY_HAS(control("DirInfo", "path: 'HOME/ann'"), "name: \"a.vpf\"");
    QVERIFY(control.Ask<pb::DiskUsageReply>("DiskUsage").free() > 0);

    QByteArray large(1 << 20, 0);
    QRandomGenerator(1).fillRange(reinterpret_cast<quint32 *>(large.data()), large.size() / 4);
    for (const QByteArray &content : {QByteArray(), large + 'x'}) {
        WriteFile(OutputFile("d"), content);
        QVERIFY(Download(control, OutputFile("d")) == content);
    }
    QVERIFY(server->Tell("--delay 300"));
    const auto download = control.Open("DownloadFile", "fileName: 'HOME/ann/1/101/d'");
    QCOMPARE(download->Read(), "fileName: \"HOME/ann/1/101/d\" startOfFile: true");
    QVERIFY(control.Does("DownloadFileAbort"));
    QVERIFY(download->Finish().endsWith("aborted: true"));
}

void ZpServerTest::EditsAndExportsDatabases()
{
    const PlainChannel &control = ann->control;
    QVERIFY(ann->Start({.captures = 2}, "ruvirInfo {name: 'n' width: 2}") && ann->WaitFor(9).success());
    const QString file = "fileName: 'HOME/ann/1/101/c.sdf' ";
    VERIFY_HAS(control("SdfExpandBus", file + "busId: 1"),
               "newBusId: 2 newBusId: 3 progress: 100 success: true");
    VERIFY_HAS(control("SdfCreateBus", file + "signalId: [3, 2] newBusId: 9 newBusName: 'm'"),
               "newBusId: 9 progress: 100 s");
    VERIFY_HAS(control("SdfSwapBus", file + "busId: 1"), "newBusId: 10 progress: 100 success: true");
    VERIFY_HAS(control.Refusal("SdfSwapBus", file + "busId: 77"), "no signal");
    VERIFY_HAS(control.Refusal("SdfSwapBus", "fileName: 'HOME/ann/1/101/a.vpf'"), "can't be opened");

    const QString from = "sdfFile: 'HOME/ann/1/101/c.sdf' ";
    const auto exported = control.Ask<pb::SdfExportReply>(
        "SdfExport",
        from + "fileFormat: Csv rangeType: RangeOfSample ranges: '1-2' selectedSignals: SelectedSignals "
               "selectedSignalIds: [1, 9]");
    VERIFY_HAS(Download(control, exported.outputfile().c_str()),
               QRegularExpression(",01,10\r?\n.*,10,01\r?\n$"));
    VERIFY_HAS(control("SdfExport", from + "fileFormat: Vcd"), ".vcd\" success: true");
    VERIFY_HAS(control.Refusal("SdfExport", from), "Only CSV and VCD");
    VERIFY_HAS(control.Refusal("SdfExport", from + "fileFormat: Csv rangeType: RangeOfCaptures ranges: '3'"),
               "range '3'");

    const QStringList before = QDir(OutputFile({})).entryList();
    QVERIFY(server->Tell("--delay 200"));
    const auto slow = control.Open("SdfExport", from + "fileFormat: Csv");
    slow->Read();
    QVERIFY(control.Does("SdfExportAbort"));
    QVERIFY(slow->Finish().endsWith("aborted: true"));
    QCOMPARE(QDir(OutputFile({})).entryList(), before);
}

void ZpServerTest::GoesOnWithAFullDisk()
{
    QVERIFY(ann->Start({}) && ann->WaitFor(9).success());
    const QByteArray older = Content(OutputFile("c.sdf"));
    const auto limit = [this](rlim_t bytes) {
        const rlimit size{bytes, RLIM_INFINITY};
        return prlimit(pid_t(server->getProcess().processId()), RLIMIT_FSIZE, &size, nullptr) == 0;
    };
    QVERIFY(limit(1000));
    QVERIFY(ann->Start({.size = 1024}) && ann->WaitFor(9).transferaborted());
    VERIFY_HAS(ann->events->Read(), "Failed to write file c.rawd");
    QVERIFY(ann->Start({.position = 5}) && ann->WaitFor(9).encodingaborted());
    QCOMPARE(Content(OutputFile("c.sdf")), older);

    QVERIFY(limit(1));
    VERIFY_HAS(
        ann->capture.Refusal("SendProjectFile", unit + "sessionUuid: 1 fileName: 'b' fileContent: 'xml'"),
        "Failed to write");
    VERIFY_HAS(ann->control.Refusal("DeleteUser", "userInfo {userName: 'bob'}"), "Failed to write");
    VERIFY_HAS(ann->control.Refusal("ProgramFlash", "last: true data: 'abc'"), "Failed to write");
    const quint32 handle =
        ann->control.Ask<pb::FileOpenReply>("FileOpen", "fileName: 'HOME/f' mode: 2").handle();
    VERIFY_HAS(ann->control.Refusal("FileWrite", QString("handle: %1 data: 'abc' size: 3").arg(handle)),
               "Failed to write");
    QVERIFY(limit(RLIM_INFINITY));
    QVERIFY(PlainClient(*server, "bob").loginId != 0);
}

void ZpServerTest::ServesRegistersAndFlash()
{
    const PlainChannel &capture = ann->capture;
    QVERIFY(capture.Does("MmrAccess", "write: true address: 4 data: 255 mask: 15"));
    QCOMPARE(capture("MmrAccess", "address: 4"), "success: true data: 15");
    QVERIFY(capture.Does("MmrAccesRuvir", "bank: 1 mmrAcces {type: 1 addr: 4 data {value: 255 mask: 1}}"));
    QVERIFY(capture.Does("MmrAccesRuvir", "bank: 1 mmrAcces {type: 2 addr: 4 data {value: 0 mask: 3}}"));
    QCOMPARE(capture("MmrAccesRuvir", "bank: 1 mmrAcces {addr: 4}"), "success: true data: 252");
    QCOMPARE(capture("MmrAccesIp", "linkIndex: 1 mmrAcces {addr: 4}"), "success: true data: 0");
    VERIFY_HAS(capture.Refusal("MmrAccesIp", "mmrAcces {type: 3}"), "type 3");

    const auto flash = ann->control.Open("ProgramFlash", "target: 1 start: true address: 1 data: 'ab'");
    QCOMPARE(flash->Read(), success);
    flash->Write("target: 1 last: true address: 3 data: 'c'");
    QCOMPARE(flash->Finish(), success);
    QCOMPARE(Content(server->getFolder() + "/flash1.bin"), QByteArray("\0abc", 4));
    VERIFY_HAS(ann->control.Refusal("ProgramFlash", "target: 3"), "no target 3");
    VERIFY_HAS(ann->control.Refusal("ProgramFlash", "address: 4294967295 data: 'ab'"), "16 MiB");
}

void ZpServerTest::TestsTransceivers()
{
    const PlainChannel &capture = ann->capture;
    QVERIFY(ann->control.Does("SessionUpdate",
                              "sessionUpdate {uuid: 1} logicUnitUpdate {uuid: 101 usedLanes: [2, 3]}"));
    VERIFY_HAS(capture.Refusal("IbertControl", unit + "channelIndex: 2 start: true"), "no channel 2");
    QVERIFY(capture.Does("IbertControl", unit + "channelIndex: [0, 1] start: true"));
    QVERIFY(capture.Does("IbertConfig", unit +
                                            "ibertConfig {txInjectError: true} ibertConfig {channelIndex: 1 "
                                            "rxInvPolarity: true resetStats: true}"));
    VERIFY_HAS(capture("IbertState", unit),
               QRegularExpression(R"(^ibertState \{ locked: true bits: \S+ errors: 1 bitErrorRate: \S+ \} )"
                                  R"(ibertState \{ channelIndex: 1 \} success)"));

    VERIFY_HAS(capture.Refusal("EyeScanControl", unit + "config {chId: 0} start: true"), "no channel 0");
    const auto fast = capture.Open("EyeScanValue", unit + "channelIndex: 2");
    const auto stopped = capture.Open("EyeScanValue", unit + "channelIndex: 3");
    QCOMPARE(fast->Read(), "started: true");
    QCOMPARE(stopped->Read(), "started: true");
    QCOMPARE(capture("EyeScanControl", unit + "config {chId: 2} start: true"),
             "config { chId: 2 xSteps: 17 ySteps: 17 } success: true");
    QVERIFY(capture.Does("EyeScanControl", unit + "config {chId: 3} stop: true"));
    QCOMPARE(stopped->Finish(), "done: true");
    pb::EyeScanValueReply column;
    for (quint32 x = 0; x < 17; ++x) {
        QVERIFY(fast->Read(column) && column.value_size() == 17);
        QCOMPARE(column.done(), x == 16);
        QCOMPARE(column.value(8).xpos(), x);
        QCOMPARE(column.value(8).value(), std::pow(10, std::abs(x - 8.0) - 8.5));
        QCOMPARE(column.value(0).value(), std::pow(10, -0.5));
    }
}

void ZpServerTest::FailsAsTold()
{
    Start({"--trace", "--refuse", "DiskUsage:2"});
    QVERIFY(!ann->control.Does("DiskUsage") && !ann->control.Does("DiskUsage") &&
            ann->control.Does("DiskUsage"));
    QCOMPARE(server->Requests("ConnectUser"), QStringList{"userName: \"ann\""});
    QVERIFY(!server->Requests("SendProjectFile").join(' ').contains("xml"));

    for (const char *option : {"--refuse", "--hang", "--break"})
        QCOMPARE(QProcess::execute(ZpServerProcess::Program(), {option, "NoSuchCall"}), 2);
    QVERIFY(server->Tell("--break DiskUsage --break DownloadFile --hang SessionCount"));
    QCOMPARE(ann->control("DiskUsage"), "status 14");
    QVERIFY(ann->control("DownloadFile", "fileName: 'HOME/ann/1/101/a.vpf'")
                .endsWith("startOfFile: true\nstatus 14"));
    const auto hanging = ann->control.Open("SessionCount");
    EVENTUALLY_EQUAL(server->Requests("SessionCount").size(), 1);
    QVERIFY(ann->control.Does("SessionAdd", "sessionInfo {uuid: 7}") && server->Tell("--heal"));
    QCOMPARE(hanging->Finish(), "sessions: 2");

    QVERIFY(server->Tell("--probe off") && server->Tell("--link down"));
    QCOMPARE(ann->events->Read(), "usbRuvirEvent { detached: true name: \"Simulated Ruvir\" }");
    QCOMPARE(ann->events->Read(), "ipLinkState { logicalUnitUuid: 101 }");
    QCOMPARE(ann->control("GetUsbRuvirState"), "");
    QVERIFY(server->Tell(QString("--core %1:4").arg(PlainClient::core)));
    VERIFY_HAS(ann->events->Read(), "ecoCompatible: true ecoId: 4 projectEcoid: 3");
    QVERIFY(server->Tell("--link up"));
    const QString news = ann->events->Read();
    VERIFY_HAS(news, "linkUp: true");
    VERIFY_HAS(news, "ecoCompatible: true ecoId: 4 projectEcoid: 3");
    const auto ecoAfterSending = [&](const QString &option) {
        const bool sent =
            server->Tell(QString("%1 %2:5").arg(option, PlainClient::core)) && ann->SendProject();
        const QString loaded = ann->events->Read();
        const QString greeting = ann->events->Read();
        ann->events->Read(); // that this is a simulation
        static const QRegularExpression id(" ecoId: (\\d)");
        return sent ? id.match(loaded).captured(1) + id.match(greeting).captured(1) : QString();
    };
    QCOMPARE(ecoAfterSending("--load"), "53");
    QCOMPARE(ecoAfterSending("--core"), "55");

    const ZpServerProcess legacy({}, {"--legacy"});
    QCOMPARE(PlainChannel(legacy.getAddress(), 5000)("MsgStream", "ping: 66"), "status 12");
}

static QByteArray Exchange(const QString &address, quint16 port, const QByteArrayList &pieces)
{
    QTcpSocket socket;
    socket.setProxy(QNetworkProxy::NoProxy);
    socket.connectToHost(address, port);
    if (!socket.waitForConnected())
        return "closed";
    for (const QByteArray &piece : pieces) {
        socket.write(piece);
        socket.waitForBytesWritten();
    }
    socket.waitForDisconnected();
    return socket.readAll();
}

static QString Discover(const QString &address)
{
    QDataStream in(Exchange(address, 61234,
                            {QByteArray::fromHex("5426409a266011ebadc10242ac120002"),
                             QByteArray::fromHex("000000060031002e00300000000200c0a80114")}));
    QUuid tag;
    qint32 kind = 0;
    QString version, name, serial, count, nic, mode;
    QHostAddress own, subnet, gateway;
    in >> tag >> version >> kind >> name >> serial >> count;
    QStringList fields = {tag.toString().first(9), version, QString::number(kind), name, serial};
    for (int i = 0; i < count.toInt(); ++i) {
        in >> nic >> own >> subnet >> gateway >> mode;
        fields << nic << own.toString() << subnet.toString() << mode;
    }
    return fields.join('|');
}

void ZpServerTest::AnswersDiscoveryAndMoves()
{
    QCOMPARE(Discover(server->getAddress()),
             QString("{6eee098a|1.0|2|Simulated probe server|SIM-%1|localhost|%1|255.0.0.0|fixed")
                 .arg(server->getAddress()));
    const QString next = ZpServerProcess::RandomAddress();
    QCOMPARE(Exchange(next, 5000, {}), "closed");

    Start({"--appliance", "--serial", "7", "--spare-nic", "127.0.0.9"});
    VERIFY_HAS(ann->control("SetNicAddress", "name: 'eth0' address: '10.0.0.1'"), "errorCode");
    QVERIFY(ann->control.Does(
        "SetNicAddress", QString("name: 'eth0' address: '%1' subnet: '255.255.0.0' delay: 100").arg(next)));
    QCOMPARE(Discover(next),
             QString("{6eee098a|1.0|2|Simulated Vantel|7|eth0|%1|255.255.0.0|changeable|eth1|127.0.0.9|"
                     "255.255.0.0|fixed")
                 .arg(next));
    QCOMPARE(Exchange(server->getAddress(), 5000, {}), "closed");
}

void ZpServerTest::DirectsRestartsAndUpdates()
{
    const PlainChannel director(server->getAddress(), 4999);
    VERIFY_HAS(director("Ping", "pingId: 5"), "pongId: 5 name: \"Simulated probe server\"");
    const auto update = director.Open("SystemUpdate", "start: true data: 'a'");
    update->Write("last: true data: 'bc'");
    VERIFY_HAS(update->Finish(),
               QRegularExpression("3 bytes with SHA-256 ba7816bf.*\n.*done: true success: true$"));

    const auto as = [](const char *name, const char *password) {
        return " login {" + PlainClient::Login(name, password) + '}';
    };
    QCOMPARE(quint32(director.Ask<vdGrpc::RestartReply>("Restart", "reboot: true").res().errorcode()),
             0x80020007);
    QCOMPARE(quint32(director.Ask<vdGrpc::RestartReply>("Restart", "reboot: true" + as("bob", "bob"))
                         .res()
                         .errorcode()),
             0x80020011);
    QVERIFY(ann->State().success());
    QVERIFY(director.Does("Restart", "reboot: true" + as("ann", "ann")));
    QCOMPARE(ann->events->Finish(), "status 14");
    QVERIFY(PlainClient(*server, "bob").Take());
    QVERIFY(director.Does("Restart", "shutdown: true" + as("ann", "ann")));
    QVERIFY(server->getProcess().waitForFinished());
}

void ZpServerTest::SurvivesRubbishAndVanishingClients()
{
    for (const quint32 port : {5000U, 4999U, 61234U, ann->session.portnr()})
        QVERIFY(Exchange(server->getAddress(), quint16(port), {QByteArray(5000, '\xff')}) != "closed");

    QVERIFY(ann->Start({.size = 1024, .captures = 50}) && ann->WaitFor(9).success());
    QVERIFY(server->Tell("--delay 20"));
    const std::pair<const char *, QString> calls[] = {
        {"DownloadFile", "fileName: 'HOME/ann/1/101/c.rawd'"},
        {"SdfExport", "sdfFile: 'HOME/ann/1/101/c.sdf' fileFormat: Csv"},
        {"SdfExpandBus", "fileName: 'HOME/ann/1/101/c.sdf' busId: 1"},
        {"ProgramFlash", "data: 'a'"},
        {"MsgStream", "start: true"},
    };
    for (const auto &[name, request] : calls) {
        const PlainClient bob(*server, "bob");
        const auto call = bob.control.Open(name, request);
        call->Read();
        call->Cancel();
    }
    const auto scan = ann->capture.Open("EyeScanValue", unit);
    const auto upload = ann->capture.Open("StreamProjectFile", unit + "data: 'a'");
    scan->Read();
    QVERIFY(ann->Start({.size = 1024, .captures = 1000}));
    QVERIFY(ann->control.Does("SessionUse", "sessionUuid: 1 disconnect: true"));
    QVERIFY(ann->Take() && ann->SendProject() && ann->Start({}) && ann->WaitFor(9).success());
}

void ZpServerTest::EndsWhenUnused()
{
    const QTemporaryDir folder;
    const auto run = [&](const QString &address) {
        return QProcess::execute(ZpServerProcess::Program(),
                                 {"--address", address, "--folder", folder.path()});
    };
    QCOMPARE(run(server->getAddress()), 1);
    QCOMPARE(run("0.0.0.0"), 2);
    QVERIFY(QDir(folder.path()).isEmpty() && ann->State().success());

    // As the program starts it: without arguments.
    QProcess owner;
    owner.start("cat", {});
    const QString address = ZpServerProcess::RandomAddress();
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert(ProbeServer::addressVariable, address);
    environment.insert(ProbeServer::ownerVariable, QString::number(owner.processId()));
    environment.insert("XDG_DATA_HOME", folder.path());
    QProcess owned;
    owned.setProcessEnvironment(environment);
    owned.start(ZpServerProcess::Program(), {});
    QVERIFY(owned.waitForReadyRead());
    QVERIFY(QFile::exists(ProbeServer::HomeFolder(ProbeServer::Folder(folder.path()))));

    const PlainChannel second(address, 5000);
    const auto events = second.Open("MsgStream", "start: true");
    QCOMPARE(events->Read(), "started: true");
    kill(pid_t(owner.processId()), SIGKILL); // and nobody notices yet
    QVERIFY(!owned.waitForFinished(1500));
    const QDeadlineTimer grace(500, Qt::PreciseTimer); // in which a client whose stream broke may come back
    events->Cancel();
    QVERIFY(owned.waitForFinished() && owned.exitCode() == 0);
    QVERIFY(grace.hasExpired());
    owner.waitForFinished();
}

QTEST_GUILESS_MAIN(ZpServerTest)
#include "zp_server_test.moc"
