// The client as the program uses it, by commands and direct calls, against simulated appliances.

#include "applianceclient/commands/vt_cmd_events.h"
#include "applianceclient/commands/vt_cmd_files.h"
#include "applianceclient/commands/vt_cmd_ibert.h"
#include "applianceclient/commands/vt_cmd_probe.h"
#include "applianceclient/commands/vt_cmd_users.h"
#include "applianceclient/files/vt_rfm_file_item.h"
#include "applianceclient/records/vt_user_accounts.h"
#include "applianceclient/tests/standins/client_user.h"
#include "applianceclient/tests/standins/result_codes.h"
#include "applianceclient/transport/eye_scan_proxy.h"
#include "capturetypes/capture_ranges.h"
#include "capturetypes/capture_state.h"
#include "capturetypes/capture_target.h"
#include "capturetypes/remote_path.h"
#include "foundation/commands/zem_cmd_handler.h"
#include "foundation/export_choices.h"
#include "foundation/files/replace_file.h"
#include "foundation/files/zem_dir_info.h"
#include "foundation/files/zem_file_remote.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/tests/standins/waiting.h"

#include <csignal>
#include <numeric>
#include <QElapsedTimer>
#include <QRegularExpression>
#include <QSignalSpy>
#include <QTest>
#include <thread>

#define COMPARE_CODES(call, codes) QCOMPARE(CodesOf(call), codes)

namespace
{

struct Appliance : ZpServerProcess {
    explicit Appliance(const QStringList &more = {})
        : ZpServerProcess({{"ann", "secret", true}, {"bob", "other", false}},
                          QStringList{"--appliance", "--trace"} + more)
    {
    }

    void Put(const QString &name, const QByteArray &content) const
    {
        ReplaceFile(getHomeFolder() + '/' + name, content);
    }
    void PutLargeFile() const
    {
        QByteArray noise(24 << 20, 0);
        QRandomGenerator(1).fillRange(reinterpret_cast<quint32 *>(noise.data()), noise.size() / 4);
        Put("large", noise);
    }
};

/// Stands behind the dispatcher, as the program's handlers do.
struct EventNotes : ZemCmdHandler {
    void Handle(ZemCmd *cmd) override
    {
        if (dynamic_cast<VtCmdVantelAddRemove *>(cmd))
            return;
        QMetaObject::invokeMethod(this, [this, type = cmd->getType()] { types.append(type); });
    }
    QList<int> types;
};

QStringList EntriesOf(const QTemporaryDir &folder)
{
    return QDir(folder.path()).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot);
}

/// Ann, logged in and in session 1.
VtCfgLink *Enter(ClientUser &user, const ZpServerProcess &appliance)
{
    VtCfgLink *link = user.Add(appliance);
    const bool failed = user.LogIn(link, "ann", "secret").HasError() || user.Take(link, 1).HasError();
    return failed ? nullptr : link;
}

CaptureTarget TargetOf(const VtCfgLink *link) { return {link->getCfgVantel()->getSerialNr(), 101, 0, 1}; }

ZemRes SendExample(ClientUser &user, VtCfgLink *link)
{
    const VtCfgSession *session = link->getCfgVantel()->SessionByUuid(1);
    VtCfgLogicalUnit *unit = session->LogicalUnitByIndex(0);
    unit->setProjectFileName(ExampleProject());
    unit->setProjectFileContent(Content(ExampleProject()));
    unit->setNrOfLanes(1);
    return user.client->SendProjectFile(link->getCfgVantel(), session, unit, {{0, 64}},
                                        "11111111-2222-3333-4444-555555555555", 0, 0);
}

/// 64 samples of a counter of 16 bits, from its start.
ZemRes Capture(VantelClient &client, const CaptureTarget &target)
{
    const QByteArray document = R"(<CaptureCfg id="f569471c-7a85-11eb-9439-0242ac130002">
        <CaptureUnitConfig index="0" fifoDepth="1024" nrOfProbes="16"><DataGroupSettings index="0"/>
        <CaptureControlSettings><Data transferMode="1" nrOfCaptures="1" samplesPerCapture="64"/>
        <TriggerAndQualification triggerPosition="0"/></CaptureControlSettings></CaptureUnitConfig></CaptureCfg>)";
    CaptureConfigVantel summary;
    summary.AddSignal({"count", 16, true});
    summary.setSamplingFrequency(100'000'000);
    summary.setSamplesFile("cu0_dg0.sdf");
    ZemRes result = client.SetCaptureConfig(target, document, &summary);
    result += client.CaptureStart(target, true);
    CaptureInfo info;
    const auto over = [&] {
        result += client.CaptureState(target, info);
        return result.HasError() || info.getState() == CaptureInfo::Done;
    };
    if (!WaitUntil(over))
        result.AddErr("The capture didn't end.", ZemResErr::Error, false);
    return result;
}

const QString captureFolder = "HOME/ann/1/101/";

auto Download(const QString &file, const QTemporaryDir &folder, VtCmdProgressProxy *progress = nullptr)
{
    return [=, path = folder.path()](VtCmdFileManagement &cmd) {
        cmd.setDownloadFile(true);
        cmd.setFileName(file);
        cmd.setDstFolder(path);
        cmd.setKeepHierarchy(false);
        cmd.setProgressProxy(progress);
    };
}

QStringList Listing(ClientUser &user, VtCfgLink *link)
{
    QList<VtRfmFileItem *> items;
    user.Run<VtCmdFileManagement>(link, [&](auto &cmd) {
        cmd.setGetFiles(true);
        cmd.setSrcFolder("HOME");
        cmd.setFileList(&items);
    });
    QStringList files;
    for (const VtRfmFileItem *item : items)
        if (item->getFileType() == VtRfmFileItem::File)
            files.append(item->getFileName());
    qDeleteAll(items);
    return files;
}

ZemRes OpenEyeScan(ClientUser &user, VtCfgLink *link, EyeScanProxy &proxy)
{
    return user.Run<VtCmdEyeScanValue>(link, [&](auto &cmd) { cmd.setEyeScanProxy(&proxy); });
}

} // namespace

class VantelClientTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<QTemporaryDir> dataFolder;

private slots:
    void init()
    {
        dataFolder = std::make_unique<QTemporaryDir>();
        qputenv("XDG_DATA_HOME", dataFolder->path().toUtf8());
        qunsetenv(ProbeServer::addressVariable);
    }

    void WalksTheMainRoad_data()
    {
        QTest::addColumn<QStringList>("options");
        QTest::newRow("message stream") << QStringList();
        QTest::newRow("callback server") << QStringList{"--legacy"};
    }
    void WalksTheMainRoad()
    {
        QFETCH(QStringList, options);
        const Appliance appliance(options);
        EventNotes events;
        ClientUser user;
        VantelClient &client = *user.client;
        client.AddHandler(&events);
        client.getVtCfg()->setDeleteVpfFileOnClose(true);
        QStringList states;
        connect(&client, &VantelClient::VantelConnected, &user,
                [&](bool on) { states += on ? "in" : "out"; });
        connect(&client, &VantelClient::SessionConnected, &user,
                [&](bool on) { states += on ? "taken" : "left"; });
        connect(&client, &VantelClient::PreCloseConnection, &user,
                [&] { states += client.CurrentLink()->HeldSession() ? "closing" : "closed too early"; });

        VtCfgLink *link = user.Add(appliance);
        QCOMPARE(link->getCfgVantel()->getName(), "Simulated Vantel");
        bool implemented = false;
        QCOMPARE(client.GetInitState(*link->getCfgNic(), implemented), "Up and running");
        COMPARE_CODES(user.LogIn(link, "ann", "secret"), "");
        COMPARE_CODES(user.Take(link, 1), "");
        QCOMPARE(link->HeldSession()->LogicalUnitByIndex(0)->getUuid(), 101u);
        COMPARE_CODES(SendExample(user, link), "");
        const QString folder = appliance.getHomeFolder() + captureFolder.sliced(4);
        QCOMPARE(Content(folder + "first_capture.vpf"), Content(ExampleProject()));
        EVENTUALLY(events.types.contains(VtCmd::IpInfo) && events.types.contains(VtCmd::HwUnitMsg));
        events.types.removeAll(VtCmd::HwUnitMsg);
        QCOMPARE(events.types, (QList<int>{VtCmd::IpLinkState, VtCmd::IpInfo}));

        CaptureRangesRequest request;
        request.setSampleWidth(16);
        request.setIpMemory(1024);
        CaptureRangesReply ranges;
        COMPARE_CODES(client.CaptureRanges(TargetOf(link), request, ranges), "");
        QCOMPARE(ranges.getSamplesPerCaptureList().last(), 1024u);
        COMPARE_CODES(Capture(client, TargetOf(link)), "");
        COMPARE_CODES(client.DeleteCapture(TargetOf(link), true), "");

        const QByteArray database = Content(folder + "cu0_dg0.sdf");
        {
            ZemFileRemote remote(&client);
            remote.setFileName(captureFolder + "cu0_dg0.sdf");
            QVERIFY(remote.open(QIODevice::ReadOnly));
            QCOMPARE(QByteArrayView(remote.map(100, 1000), 1000), database.sliced(100, 1000));
        }
        const QTemporaryDir local;
        VtCmdProgressProxy progress;
        QSignalSpy reports(&progress, &VtCmdProgressProxy::Progress);
        COMPARE_CODES(
            user.Run<VtCmdFileManagement>(link, Download(captureFolder + "cu0_dg0.sdf", local, &progress)),
            "");
        QCOMPARE(Content(local.filePath("cu0_dg0.sdf")), database);
        EVENTUALLY(!reports.isEmpty());

        COMPARE_CODES(user.Leave(link, 1), "");
        QCOMPARE(appliance.Requests("RemoveFile").size(), 1);
        QVERIFY(!QFile::exists(folder + "first_capture.vpf") && QFile::exists(folder + "cu0_dg0.sdf"));
        QVERIFY(!link->getCfgVantel()->SessionByUuid(1)->getState().getInUse());
        COMPARE_CODES(user.LogOut(link), "");
        EVENTUALLY_EQUAL(states.join(' '), "in taken closing left out");
    }

    void RemembersAppliancesAndLogins()
    {
        const Appliance appliance;
        QVERIFY(Enter(*std::make_unique<ClientUser>(), appliance));
        QCOMPARE(QFileInfo(VtUserAccounts::StoreFile()).permissions() & 0x77, 0);

        ClientUser user;
        VtCfgLink *link = user.client->getVtCfg()->GetVantel(0)->getLinks().first();
        QCOMPARE(link->getUserName(), "ann");
        COMPARE_CODES(user.LogIn(link, "ann", {}), "80010004"); // until it is discovered
        user.Discover();
        COMPARE_CODES(user.LogIn(link, "ann", {}), "");
        COMPARE_CODES(user.Take(link, 1), ""); // the first client left it when it ended
        COMPARE_CODES(user.Take(link, 1), ""); // it is the own one
        QVERIFY(!user.log.join(' ').contains(ZpServerProcess::Digest("secret")));
    }

    void NobodyWaitsForTheLimitsOfASessionThatIsLeft()
    {
        const Appliance appliance({"--hang", "CaptureRanges"});
        ClientUser user;
        VtCfgLink *link = Enter(user, appliance);
        QVERIFY(link);
        {
            const std::jthread asking([&, target = TargetOf(link)] {
                CaptureRangesReply ranges;
                user.client->CaptureRanges(target, {}, ranges);
            });
            EVENTUALLY(!appliance.Requests("CaptureRanges").isEmpty());
            COMPARE_CODES(user.Leave(link, 1), "");
        }
        QCoreApplication::processEvents();
        QVERIFY2(user.log.filter("ERROR").isEmpty(), qPrintable(user.log.join('\n')));
    }

    void KeepsTwoAppliancesApart()
    {
        Appliance first, second;
        first.Put("one", "1");
        second.Put("two", "2");
        ClientUser user;
        VantelClient &client = *user.client;
        VtCfgLink *one = Enter(user, first);
        ZemFileRemote opened(&client);
        opened.setFileName("HOME/one");
        QVERIFY(opened.open(QIODevice::ReadOnly));
        VtCfgLink *two = Enter(user, second);
        QVERIFY(one && two);

        QCOMPARE(Listing(user, one), QStringList{"one"});
        QCOMPARE(Listing(user, two), QStringList{"two"});
        QCOMPARE(client.CurrentLink(), two);
        QCOMPARE(*opened.map(0, 1), '1');
        quint32 value = 0;
        COMPARE_CODES(client.MmrRead(0, value), "80000010");
        COMPARE_CODES(SendExample(user, one), "");
        QCOMPARE(client.CurrentLink(), one);
        COMPARE_CODES(Capture(client, TargetOf(one)), "");
        QVERIFY(second.Requests("CaptureStartStop").isEmpty());
        qputenv(ProbeServer::addressVariable, first.getAddress().toUtf8());
        QCOMPARE(client.CurrentLink(), two);

        // The panel of the second: both appliances have a session 1.
        bool shown = false;
        client.getWindows().adminPanel = [&](VtCfgLink *link) {
            auto *update = new VtCmdSessionUpdate;
            update->setCfgLink(link);
            update->setSession(link->getCfgVantel()->SessionByUuid(1));
            client.VtCmdSlot(update);
            shown = true;
        };
        user.Send<VtCmdStartAdminConsole>(two, [](auto &) {});
        EVENTUALLY(shown && second.Requests("SessionUpdate").size() == 1);
        QVERIFY(first.Requests("SessionUpdate").isEmpty());

        second.Kill();
        EVENTUALLY(user.log.filter("Lost the connection").size() == 1);
        QVERIFY(!two->getVantelConnected() && !two->getSessionConnected());
        QVERIFY(one->getVantelConnected() && one->getSessionConnected());
        QCOMPARE(client.CurrentLink(), one);
        COMPARE_CODES(client.CaptureStop(TargetOf(two)), "80040004 9005000c");

        QVERIFY(second.Start());
        COMPARE_CODES(user.LogIn(two, "ann", {}), "");
    }

    /// Whatever else has been used since.
    void EachCallGoesToTheLinkThatItNames()
    {
        Appliance first, second;
        ClientUser user;
        VantelClient &client = *user.client;
        VtCfgLink *one = Enter(user, first);
        VtCfgLink *two = user.Add(second);
        QVERIFY(one);
        COMPARE_CODES(SendExample(user, one), "");
        COMPARE_CODES(Capture(client, TargetOf(one)), "");
        client.VantelAdd(one->getCfgNic()->getAddress());
        VtCfgLink *bobs = one->getCfgVantel()->getLinks().last(); // on the same appliance
        COMPARE_CODES(user.LogIn(bobs, "bob", "other"), "");

        const CaptureTarget unit = TargetOf(one);
        const VtCfgSession *session = one->HeldSession();
        const QString folder = RemotePath{unit.getDeviceSerialNr(), captureFolder}.Name();
        const QString file = folder + "cu0_dg0.sdf";
        const QTemporaryDir local;
        bool exists = false;
        quint64 size = 0;
        quint32 handle = 0;
        ZemDirInfo listing;
        CaptureInfo info;
        QList<int> bits;
        int bus = 0;
        enum Named { Login, Appliances };
        const struct {
            Named named;
            const char *request;
            std::function<ZemRes()> call;
        } calls[] = {
            {Login, "CaptureState", [&] { return client.CaptureState(unit, info); }},
            {Login, "LinkMemoryAllocation",
             [&] {
                 return client.LinkMemoryAllocation(one->getCfgVantel(), session, 101, {{0, 64}});
             }},
            {Login, "RemoveFile",
             [&] {
                 first.Put("spare", "");
                 return user.Run<VtCmdFileManagement>(one, [](auto &cmd) {
                     cmd.setDeleteFile(true);
                     cmd.setFileName("HOME/spare");
                 });
             }},
            {Appliances, "FileExists", [&] { return client.FileExists(file, exists); }},
            {Appliances, "FileSize", [&] { return client.FileSize(file, size); }},
            {Appliances, "FileOpen", [&] { return client.FileOpen(file, QIODevice::ReadOnly, handle); }},
            {Appliances, "DirInfo", [&] { return client.DirInfo(folder, listing); }},
            {Appliances, "DownloadFile", [&] { return client.StreamFile(file, [](auto...) {}); }},
            {Appliances, "SdfExpandBus", [&] { return client.SdfExpandBus(file, 1, bits = {}, nullptr); }},
            {Appliances, "SdfSwapBus", [&] { return client.SdfSwapBus(file, 1, bus = 0, nullptr); }},
            {Appliances, "SdfExport",
             [&] {
                 return client.SdfExport(file, local.filePath("waves.csv"), ExportRangeType::AllSamples, {},
                                         ExportSignals::All, {}, ExportFileFormat::Csv,
                                         ExportRadix::Hexadecimal, nullptr);
             }},
        };
        const auto reached = [&](const QList<Named> &there) {
            for (const auto &[named, request, call] : calls) {
                const qsizetype before = first.Requests(request).size();
                QVERIFY2(call().HasError() != there.contains(named), request);
                QVERIFY2((first.Requests(request).size() > before) == there.contains(named), request);
                QVERIFY2(second.Requests(request).isEmpty(), request);
            }
        };
        COMPARE_CODES(user.LogIn(two, "ann", "secret"), "");
        QCOMPARE(client.CurrentLink(), one); // to look isn't to use
        reached({Login, Appliances});
        COMPARE_CODES(user.Take(bobs, 2), "");
        COMPARE_CODES(user.Take(two, 1), "");
        QCOMPARE(client.CurrentLink(), two);
        reached({Login, Appliances});
        COMPARE_CODES(user.LogOut(one), "");
        reached({Appliances});
        first.Kill();
        EVENTUALLY(!bobs->getVantelConnected());
        reached({});
    }

    void ChecksWhoLogsIn()
    {
        const Appliance appliance;
        ClientUser user;
        VtCfgLink *link = user.Add(appliance);
        COMPARE_CODES(user.LogIn(link, "ann", "wrong"), "80020007 8003002e");
        COMPARE_CODES(user.LogIn(link, "bob", "other", true), "80020011");
        QVERIFY(!user.client->Connected());

        COMPARE_CODES(user.LogIn(link, "bob", "other"), "");
        COMPARE_CODES(user.LogIn(link, "ann", "guess", true), "80020007 8003002e");
        QVERIFY(link->getVantelConnected());
        QCOMPARE(link->getUserName(), "bob");
        COMPARE_CODES(user.LogIn(link, "ann", "secret", true), "");
        COMPARE_CODES(user.LogIn(link, "bob", "other"), ""); // although the link was an administrator's
        QCOMPARE(link->getRole(), VtCfgUser::Standard);
        COMPARE_CODES(user.client->VantelRemoveConnection(link), "80010003");
        COMPARE_CODES(user.LogOut(link), "");
        COMPARE_CODES(user.client->VantelRemoveConnection(link), "");
        QVERIFY(!Content(VtCfg::CfgFile()).contains("<Vantel "));
    }

    void RefusesAnotherApplianceAtTheAddress()
    {
        Appliance appliance;
        ClientUser user;
        VtCfgLink *link = user.Add(appliance);
        appliance.Stop();
        const Appliance other({"--serial", "other", "--address", appliance.getAddress()});
        COMPARE_CODES(user.LogIn(link, "ann", "secret"), "8003002e 8003002e");
        QVERIFY(other.Requests("UserConnect").isEmpty());
        user.Discover();
        link = user.client->getVtCfg()->GetVantel("other")->GetLink(QHostAddress(appliance.getAddress()));
        COMPARE_CODES(user.LogIn(link, "ann", "secret"), "");
    }

    void RefusesAnotherVersion()
    {
        const Appliance appliance({"--version", "2.10.0"});
        ClientUser user;
        COMPARE_CODES(user.LogIn(user.Add(appliance), "ann", "secret"), "90000009 8003002e");
        QVERIFY(!user.client->Connected());
        EVENTUALLY(user.log.join(' ').contains("Failed to connect"));
        QCOMPARE(user.log.join(' ').count("update the Vantel Client software to version 2.10.0"), 1);
    }

    void LeavesOnlyItsOwnSession()
    {
        const Appliance appliance;
        ClientUser ann, bob;
        VtCfgLink *anns = Enter(ann, appliance);
        VtCfgLink *bobs = bob.Add(appliance);
        COMPARE_CODES(bob.LogIn(bobs, "bob", "other"), "");
        COMPARE_CODES(bob.Take(bobs, 1), "80030019 80030030");
        COMPARE_CODES(bob.Take(bobs, 99), "80030030");
        COMPARE_CODES(bob.Leave(bobs, 99), "");
        COMPARE_CODES(bob.Take(bobs, 2), "");
        COMPARE_CODES(bob.Leave(bobs, 1), "80030019 80030032");
        COMPARE_CODES(bob.client->MmrWrite(4, 7, ~0u), "");

        QSignalSpy closing(bob.client.get(), &VantelClient::ReqAppClose);
        const auto throwOut = [](auto &cmd) {
            cmd.setDisconnectForce(true);
            cmd.setCloseClient(true);
            cmd.setUuid(2);
        };
        COMPARE_CODES(ann.Run<VtCmdSessionConnection>(anns, throwOut), "");
        EVENTUALLY(closing.size() == 1);
        QVERIFY(anns->getSessionConnected());
        COMPARE_CODES(ann.client->MmrWrite(4, 7, ~0u), "");

        CaptureInfo info; // of a capture that went with the session
        const CaptureTarget unit(bobs->getCfgVantel()->getSerialNr(), 102, 0, 2);
        COMPARE_CODES(bob.client->CaptureState(unit, info), "");
        QVERIFY(info.getState() == CaptureInfo::Done && info.getSessionEnded());
        COMPARE_CODES(bob.Take(bobs, 2), "");
        QVERIFY(bob.client->CaptureState(unit, info).HasError()); // there is none
    }

    void GivesASessionBackThatComesAfterAnAbort()
    {
        Appliance appliance;
        ClientUser user;
        VtCfgLink *const link = user.Add(appliance);
        COMPARE_CODES(user.LogIn(link, "ann", "secret"), "");
        QVERIFY(appliance.Tell("--delay 300"));
        std::stop_source abort;
        user.Send<VtCmdSessionConnection>(link, [&](auto &cmd) {
            cmd.setConnect(true);
            cmd.setUuid(1);
            cmd.setStop(abort.get_token());
        });
        EVENTUALLY(!appliance.Requests("SessionUse").isEmpty());
        abort.request_stop();
        EVENTUALLY(appliance.Requests("SessionUse").last().contains("disconnect: true"));
        QVERIFY(appliance.Tell("--delay 0"));
        COMPARE_CODES(user.Take(link, 1), "");
    }

    void HoldsItsSessionsUntilTheLogout()
    {
        const Appliance appliance;
        ClientUser ann, bob;
        VtCfgLink *anns = Enter(ann, appliance);
        VtCfgLink *bobs = bob.Add(appliance);
        COMPARE_CODES(bob.LogIn(bobs, "bob", "other"), "");
        COMPARE_CODES(bob.Take(bobs, 2), "");
        COMPARE_CODES(ann.Take(anns, 2), "80030019 80030030");
        COMPARE_CODES(ann.client->MmrWrite(4, 7, ~0u), "");

        COMPARE_CODES(bob.Leave(bobs, 2), "");
        COMPARE_CODES(SendExample(ann, anns), "");
        const CaptureTarget first = TargetOf(anns);
        COMPARE_CODES(ann.Take(anns, 2), "");
        VtCfgSession clone = *anns->getCfgVantel()->SessionByUuid(1); // with the same logical unit
        clone.setUuid(3);
        COMPARE_CODES(ann.client->AddRemoveSession(true, anns->getCfgVantel(), &clone), "");
        COMPARE_CODES(ann.client->SessionsInfoForVantel(anns->getCfgVantel()), "");
        COMPARE_CODES(ann.Take(anns, 3), "");
        COMPARE_CODES(Capture(*ann.client, first), ""); // it goes on in the first one
        COMPARE_CODES(bob.Take(bobs, 1), "80030019 80030030");
        COMPARE_CODES(ann.Take(anns, 1), "");
        COMPARE_CODES(ann.client->MmrWrite(4, 7, ~0u), "");
        COMPARE_CODES(ann.Leave(anns, 1), "");
        COMPARE_CODES(ann.client->MmrWrite(4, 7, ~0u), "8000000f"); // which isn't meant for the other one
        COMPARE_CODES(ann.LogOut(anns), "");
        for (const quint32 session : {1, 2})
            COMPARE_CODES(bob.Take(bobs, session), "");

        COMPARE_CODES(ann.LogIn(anns, "ann", "secret"), "");
        const auto throwOut = [](auto &cmd) {
            cmd.setDisconnectForce(true);
            cmd.setUuid(2);
        };
        COMPARE_CODES(ann.Run<VtCmdSessionConnection>(anns, throwOut), "");
        EVENTUALLY(!bobs->getVantelConnected()); // and the other session ends with the login
        CaptureInfo info;
        COMPARE_CODES(bob.client->CaptureState(first, info), "");
        QVERIFY(info.getSessionEnded());
    }

    void AdministersAccountsSessionsAndAddress()
    {
        const Appliance appliance;
        ClientUser user;
        VtCfgLink *link = Enter(user, appliance);
        VtCfgVantel *vantel = link->getCfgVantel();
        const auto addEve = [&](auto &cmd) {
            cmd.setAddUser(true);
            cmd.setCfgVantel(vantel);
            cmd.setNewCfgUser(std::make_unique<VtCfgUser>("eve", ZpServerProcess::Digest("new")));
        };
        COMPARE_CODES(user.Run<VtCmdUsersManagement>(nullptr, addEve), "");
        QVERIFY(CodesOf(user.Run<VtCmdUsersManagement>(nullptr, addEve)).endsWith("8002000d"));
        const auto deleteEve = [&](auto &cmd) {
            cmd.setDeleteUser(true);
            cmd.setCfgVantel(vantel);
            cmd.setCfgUser(vantel->GetUser("eve"));
        };
        COMPARE_CODES(user.Run<VtCmdUsersManagement>(nullptr, deleteEve), "");
        QCOMPARE(vantel->getUsers().size(), 2);

        VtCfgSession second;
        const auto readSecond = [&](auto &cmd) {
            cmd.setByUuid(true);
            cmd.setUuid(2);
            cmd.setVtCfgSession(&second);
        };
        COMPARE_CODES(user.Run<VtCmdSessionGetInfo>(link, readSecond), "");
        QVERIFY(second.LogicalUnitByUuid(102));
        const auto removeSecond = [&](auto &cmd) {
            cmd.setRemoveSesion(true);
            cmd.setSession(&second);
        };
        COMPARE_CODES(user.Run<VtCmdSessionAddRemove>(link, removeSecond), "");
        int count = 0;
        COMPARE_CODES(user.Run<VtCmdSessionCount>(link, [&](auto &cmd) { cmd.setCount(&count); }), "");
        QCOMPARE(count, 1);

        const QHostAddress moved(ZpServerProcess::RandomAddress());
        const auto move = [&](auto &cmd) {
            cmd.setChangeNicAddress(true);
            cmd.setCfgNic(link->getCfgNic());
            cmd.setNewIpAddress(moved);
            cmd.setNewSubnetMask(QHostAddress("255.0.0.0"));
            cmd.setNewGateway(QHostAddress("0.0.0.0"));
        };
        const ZemRes result = user.Run<VtCmdVantelNicManagement>(link, move);
        QVERIFY(Content(VtCfg::CfgFile()).contains(moved.toString().toUtf8()));
        QVERIFY(!link->getSessionConnected());
        QCOMPARE(user.client->Connected(), !result.HasError()); // a busy machine may move too slowly
    }

    void KeepsItsLastAdministrator()
    {
        const Appliance appliance;
        ClientUser user;
        VantelClient &client = *user.client;
        VtCfgVantel *const vantel = Enter(user, appliance)->getCfgVantel();
        const VtCfgUser ann("ann", ZpServerProcess::Digest("secret")); // as a standard user
        COMPARE_CODES(client.EditUser(vantel, &ann), "80020011 8002000e");
        COMPARE_CODES(client.DeleteUser(vantel, &ann), "80020011 8002000f");
        VtCfgUser bob("bob", ZpServerProcess::Digest("other"));
        COMPARE_CODES(client.EditUser(vantel, &bob), "");
        bob.setRole(VtCfgUser::Administrator);
        COMPARE_CODES(client.EditUser(vantel, &bob), "");
        COMPARE_CODES(client.EditUser(vantel, &ann), "");
    }

    void AdministersBesideAStandardUser()
    {
        const Appliance appliance;
        ClientUser user;
        VtCfgLink *bobs = user.Add(appliance);
        COMPARE_CODES(user.LogIn(bobs, "bob", "other"), "");
        COMPARE_CODES(user.Take(bobs, 1), "");
        user.Add(appliance);
        VtCfgVantel *vantel = bobs->getCfgVantel();
        COMPARE_CODES(user.LogIn(vantel->getLinks().last(), "ann", "secret", true), "");

        const VtCfgUser eve("eve", ZpServerProcess::Digest("new"));
        COMPARE_CODES(user.client->AddUser(vantel, &eve), "");
        COMPARE_CODES(user.client->SessionUpdate(vantel, vantel->SessionByUuid(2)), "");
        COMPARE_CODES(SendExample(user, bobs), ""); // the session is still reached through its own link
    }

    void EditsAccountsAndSessions()
    {
        const Appliance appliance;
        ClientUser user;
        VantelClient &client = *user.client;
        VtCfgLink *link = Enter(user, appliance);
        VtCfgVantel *vantel = link->getCfgVantel();
        VtCfgUser bob("bob", ZpServerProcess::Digest("other"));
        bob.setFullName("Bob Brown");
        bob.setEmailAddress("bob@lab");
        bob.setRole(VtCfgUser::Administrator);
        COMPARE_CODES(client.EditUser(vantel, &bob), "");
        COMPARE_CODES(client.ChangePassword(vantel, &bob, ZpServerProcess::Digest("changed")), "");
        COMPARE_CODES(user.LogIn(link, "bob", "changed", true), ""); // which reads the accounts anew
        QCOMPARE(vantel->GetUser("bob")->getFullName(), "Bob Brown");
        QCOMPARE(vantel->GetUser("bob")->getEmailAddress(), "bob@lab");

        VtCfgSession session = *vantel->SessionByUuid(2);
        session.setUuid(client.SessionNewUuid(vantel).getValue());
        COMPARE_CODES(client.AddRemoveSession(true, vantel, &session), "");
        session.setName("Bench");
        session.setNotes("Second floor");
        session.setAllowAllUsers(false);
        session.setAllowedUser({"ann"});
        session.LogicalUnitByIndex(0)->setUsedLanes({2, 3});
        COMPARE_CODES(client.SessionUpdate(vantel, &session), "");
        VtCfgSession stored;
        COMPARE_CODES(client.GetSessionInfoByUuid(vantel, 3, stored), "");
        QCOMPARE(stored.getName() + '/' + stored.getNotes(), "Bench/Second floor");
        QVERIFY(!stored.getAllowAllUsers() && stored.getAllowedUsers() == QStringList{"ann"});
        QCOMPARE(stored.LogicalUnitByIndex(0)->getUsedLanes(), (QList<quint8>{2, 3}));
    }

    void EditsBusesOfADatabaseInPlace()
    {
        const Appliance appliance;
        ClientUser user;
        VantelClient &client = *user.client;
        VtCfgLink *link = Enter(user, appliance);
        COMPARE_CODES(SendExample(user, link), "");
        COMPARE_CODES(Capture(client, TargetOf(link)), "");
        const QString database = captureFolder + "cu0_dg0.sdf";

        QList<int> bits(16);
        std::iota(bits.begin(), bits.end(), 100);
        int created = 200, swapped = 201;
        VantelClient::Percent progress = 0;
        COMPARE_CODES(client.SdfExpandBus(database, 1, bits, &progress), "");
        QCOMPARE(int(progress), 100);
        COMPARE_CODES(client.SdfCreateBus(database, {bits[2], bits[0]}, created, "pair", nullptr), "");
        COMPARE_CODES(client.SdfSwapBus(database, created, swapped, nullptr), "");
        QVERIFY(client.SdfSwapBus(database, 999, swapped, nullptr).HasError());

        const QTemporaryDir local;
        COMPARE_CODES(client.SdfExport(database, local.filePath("a.csv"), ExportRangeType::Samples, "3-4",
                                       ExportSignals::Selected, {1, bits[2], created, swapped},
                                       ExportFileFormat::Csv, ExportRadix::Binary, nullptr),
                      "");
        QCOMPARE(appliance.Requests("RemoveFile").size(), 1);
        const QByteArray table = Content(local.filePath("a.csv"));
        QVERIFY2(table.contains("count,count[2],pair,pair") &&
                     table.endsWith("0011,0,10,01\n1,0000000000000100,1,01,10\n"),
                 table);
    }

    void ReachesFlashAndRegistersOfTheProbe()
    {
        const ZpServerProcess probe({{"ann", "secret"}}, {"--trace", "--serial", "R42"});
        ClientUser user;
        VantelClient &client = *user.client;
        VtCfgLink *link = Enter(user, probe);
        QString name, serialNr;
        quint32 vendorId = 0, productId = 0, revision = 0, build = 0;
        bool connected = false, inUse = false, factory = true, golden = true;
        COMPARE_CODES(client.GetUsbRuvirState(link, connected, inUse, name, vendorId, productId), "");
        COMPARE_CODES(client.GetUsbRuvirInfo(link, serialNr, revision, build, factory, golden), "");
        QVERIFY(connected && inUse && serialNr == "R42" && revision == 0x100 && !factory && !golden);

        const QByteArray image = QByteArray("0123456").repeated(10'000); // three slices
        const auto flash = [&](quint32 target) {
            return user.Run<VtCmdProgramFlash>(link, [&](auto &cmd) {
                cmd.setTarget(target);
                cmd.setOffset(5);
                cmd.setData(image);
            });
        };
        COMPARE_CODES(flash(1), "");
        QVERIFY(Content(probe.getFolder() + "/flash1.bin") == QByteArray(5, 0) + image);
        QVERIFY(flash(3).HasError());
        EVENTUALLY(user.log.join(' ').contains("no target 3"));

        enum { Read, Write, WriteUnderMask };
        const auto ofProbe = [&](quint32 bank, quint32 index, quint32 type, quint32 data, quint32 mask) {
            return client.MmrAccessRuvir(bank, index, type, 0, 8, data, mask).HasError() ? ~0u : data;
        };
        const auto ofCore = [&](quint32 linkIndex, quint32 type, quint32 data, quint32 mask) {
            return client.MmrAccessIp(linkIndex, type, 0, 8, data, mask).HasError() ? ~0u : data;
        };
        quint32 value = 0;
        COMPARE_CODES(client.MmrWrite(8, 0x1234, 0x0ff0), "");
        ofProbe(1, 2, WriteUnderMask, 0xabcd, 0xff00);
        ofCore(3, Write, 0x77, 0);
        COMPARE_CODES(client.MmrRead(8, value), "");
        QCOMPARE((QList{value, ofProbe(1, 2, Read, 9, 0), ofProbe(2, 1, Read, 9, 0), ofCore(3, Read, 9, 0),
                        ofCore(0, Read, 9, 0)}),
                 (QList<quint32>{0x230, 0xab00, 0, 0x77, 0}));
        QCOMPARE(ofCore(0, 7, 0, 0), ~0u);
    }

    void RecoversAnAppliance()
    {
        const Appliance appliance;
        ClientUser user;
        VantelClient &client = *user.client;
        VtCfgLink *link = Enter(user, appliance);
        QStringList found;
        connect(&client, &VantelClient::DiscoveredServer, &user,
                [&](const QString &address, const QString &name) { found << address << name; });
        client.DiscoverServers(true, false);
        EVENTUALLY_EQUAL(found, (QStringList{appliance.getAddress(), "Simulated Vantel"}));

        const QHostAddress address(appliance.getAddress());
        const QByteArray password = ZpServerProcess::Digest("secret");
        QVERIFY(client.Reboot(address, 3, "bob", ZpServerProcess::Digest("other")).HasError());
        COMPARE_CODES(client.Restart(address, 3, "ann", password), "");
        EVENTUALLY(!link->getVantelConnected());
        COMPARE_CODES(user.LogIn(link, "ann", "secret"), "");
        COMPARE_CODES(client.Reboot(address, 3, "ann", password), "");
        COMPARE_CODES(client.Shutdown(address, 3, "ann", password), "");
        EVENTUALLY_EQUAL(
            user.log.filter(QRegularExpression("ing (down )?Simulated Vantel")).join(' '),
            "Restarting Simulated Vantel. Rebooting Simulated Vantel. Shutting down Simulated Vantel.");
        QCOMPARE(appliance.Requests("Restart").filter("delay: 3").size(), 4);
    }

    void TestsTheTransceiversOfItsSession()
    {
        const Appliance appliance;
        EyeScanProxy proxy;
        ClientUser user;
        int points = 0;
        connect(&proxy, &EyeScanProxy::NewEyeScanValue, &user,
                [&](const VsEyeScanValue &batch) { points += batch.ValueCount(); });
        VtCfgLink *link = Enter(user, appliance);
        VsIbertState state;
        const auto readState = [&](auto &cmd) {
            cmd.setIbertState(std::make_unique<VsCmdIbertState>());
            cmd.getIbertState()->setLinkUuid(link->getUuid());
            cmd.setVsIbertState(&state);
        };
        COMPARE_CODES(user.Run<VtCmdIbert>(link, readState), "");
        QCOMPARE(state.StatesCount(), 4);

        const auto start = [](auto &cmd) {
            cmd.setEyeScanControl(std::make_unique<VsCmdEyeScanControl>());
            cmd.getEyeScanControl()->getRequest()->AddConfig({0, VsEyeScanRequest::Fast});
            cmd.getEyeScanControl()->getRequest()->setStart(true);
        };
        COMPARE_CODES(OpenEyeScan(user, link, proxy), "");
        COMPARE_CODES(user.Run<VtCmdEyeScan>(link, start), "");
        EVENTUALLY(proxy.getEnded() && points == 17 * 17);
        COMPARE_CODES(user.Leave(link, 1), "");
        COMPARE_CODES(user.Run<VtCmdIbert>(link, readState), "80040004");
    }

    void FailsWithNobodyThere()
    {
        ClientUser user;
        VtCfgVantel vantel;
        VtCfgNic nic(&vantel);
        VtCfgLink link(&nic);
        EyeScanProxy proxy;
        const auto config = [](auto &cmd) { cmd.setConfigIbert(std::make_unique<VsCmdConfigIbert>()); };
        COMPARE_CODES(user.Run<VtCmdProgramFlash>(&link, [](auto &cmd) { cmd.setData("image"); }),
                      "8000000f");
        COMPARE_CODES(user.Run<VtCmdIbert>(&link, config), "8000000f");
        COMPARE_CODES(OpenEyeScan(user, &link, proxy), "8000000f");
        QVERIFY(proxy.getEnded());
        COMPARE_CODES(user.client->SetNicAddress(&link, &nic, {}, {}, {}), "8000000f");
        COMPARE_CODES(user.client->FileRemove("HOME/x"), "8000000f");
        COMPARE_CODES(
            user.Run<VtCmdKeepAlive>(&link, [](auto &cmd) { cmd.setKind(KeepAliveKind::HeartBeat); }), "");
        QVERIFY(user.Run<VtCmdGetUsbRuvirState>(&link, [](auto &) {}).HasError()); // no place for the answer
    }

    void LogsMessagesOfTheHardware()
    {
        ClientUser user;
        for (const auto &[type, text] : {std::pair(2, "too hot (0x000000ab)"), std::pair(5, "one\ntwo")}) {
            user.Run<VtCmdHwUnitMsg>(nullptr, [&](auto &cmd) {
                cmd.setType(VtCmdHwUnitMsg::Type(type));
                cmd.setErrCode(0xab);
                cmd.setMessage(text);
            });
        }
        EVENTUALLY_EQUAL(
            user.log,
            (QStringList{
                "(hw) : too hot (0x000000ab)",
                "(hw) : Received unknown message format Id '5'.\n(hw) : one\n(hw) : two (0x000000ab)."}));
    }

    void ServesADialogThatHoldsTheEngine()
    {
        const Appliance appliance;
        ClientUser user;
        VtCfgLink *link = user.Add(appliance);
        QString codes = "not shown";
        user.client->getWindows().connectionDialog = [&](VtCfgLink *shown) {
            codes = CodesOf(user.LogIn(shown, "ann", "wrong")) + '|';
            codes += CodesOf(user.LogIn(shown, "ann", "secret"));
            user.Send<VtCmdKeepAlive>(shown, [](auto &cmd) { cmd.setKind(KeepAliveKind::HeartBeat); });
            EVENTUALLY(!appliance.Requests("KeepAlive").isEmpty());
        };
        auto *show = new VtCmdVantelConnection(ZemCmd::GuiThread);
        show->setShowConnectionDialog(true);
        show->setCfgLink(link);
        user.client->VtCmdSlot(show);
        COMPARE_CODES(user.Take(link, 1), ""); // in line behind the dialog
        QCOMPARE(codes, "80020007 8003002e|");
        QCOMPARE(user.log.filter("Failed to connect to the Vantel").size(), 1);
    }

    void AbortsTheDownloadThatHoldsTheEngine()
    {
        Appliance appliance;
        appliance.PutLargeFile();
        const QTemporaryDir local;
        ReplaceFile(local.filePath("large"), "mine");
        VtCmdProgressProxy progress;
        QSignalSpy reports(&progress, &VtCmdProgressProxy::Progress);
        ClientUser user;
        VtCfgLink *link = Enter(user, appliance);
        QVERIFY(appliance.Tell("--delay 500"));
        user.Send<VtCmdFileManagement>(link, Download("HOME/large", local, &progress));
        EVENTUALLY(!reports.isEmpty());
        COMPARE_CODES(user.Run<VtCmdFileManagement>(link, [](auto &cmd) { cmd.setDownloadFileAbort(true); }),
                      "");
        QVERIFY(appliance.Tell("--delay 0"));
        QCOMPARE(Listing(user, link), QStringList{"large"}); // so the download is over
        QCOMPARE(EntriesOf(local), QStringList{"large"});
        QCOMPARE(Content(local.filePath("large")).left(10), "mine");
    }

    /// The next one has the same names there; this one also comes in the same second, with as many samples.
    void KnowsTheFilesOfItsCapture()
    {
        const Appliance appliance;
        ClientUser user;
        VantelClient *client = user.client.get();
        VtCfgLink *link = Enter(user, appliance);
        COMPARE_CODES(SendExample(user, link), "");
        COMPARE_CODES(Capture(*client, TargetOf(link)), "");
        const QString place = link->getCfgVantel()->getSerialNr() + ':' + captureFolder + "cu0_dg0.";
        const QString database = client->NameOfCapture(place + "sdf");
        const QString samples = client->NameOfCapture(place + "rawd");
        const QTemporaryDir local;
        QList<int> bits;
        quint32 handle = 0;
        const std::function<ZemRes()> calls[] = {
            [&] { return client->SdfExpandBus(database, 1, bits, nullptr); },
            [&] {
                return client->SdfExport(database, local.filePath("a.csv"), ExportRangeType::AllSamples, {},
                                         ExportSignals::All, {}, ExportFileFormat::Csv, ExportRadix::Binary,
                                         nullptr);
            },
            [&] { return client->FileOpen(database, QIODevice::ReadOnly, handle); },
            [&] { return client->StreamFile(samples, [](auto...) {}); },
            [&] { return client->FileRemove(samples); },
        };
        const QFileInfo file(appliance.getHomeFolder() + captureFolder.sliced(4) + "cu0_dg0.rawd");
        const QDateTime time = file.lastModified();
        QByteArray content = Content(file.filePath());
        for (const auto &call : calls)
            COMPARE_CODES(call(), "");

        std::ranges::reverse(content);
        ReplaceFile(file.filePath(), content);
        QFile next(file.filePath());
        QVERIFY(next.open(QIODevice::ReadWrite) && next.setFileTime(time, QFile::FileModificationTime));
        ClientUser late; // the first one may know by now that this second is over
        COMPARE_CODES(late.LogIn(late.Add(appliance), "ann", "secret"), "");
        client = late.client.get();
        for (const auto &call : calls)
            COMPARE_CODES(call(), "9005000f");
        QVERIFY(next.exists());
        COMPARE_CODES(client->FileRemove(place + "rawd"), "");
    }

    void ExportsWithoutSpoilingFiles()
    {
        Appliance appliance;
        ClientUser user;
        VtCfgLink *link = Enter(user, appliance);
        COMPARE_CODES(SendExample(user, link), "");
        COMPARE_CODES(Capture(*user.client, TargetOf(link)), "");
        const QTemporaryDir local;
        bool aborted = false;
        const auto exportTo = [&](const QString &name) {
            return user.client->SdfExport(captureFolder + "cu0_dg0.sdf", local.filePath(name),
                                          ExportRangeType::AllSamples, {}, ExportSignals::All, {},
                                          ExportFileFormat::Vcd, ExportRadix::Binary, &aborted);
        };
        ReplaceFile(local.filePath("waves.vcd"), "old");
        QVERIFY(appliance.Tell("--refuse DownloadFile:1"));
        QVERIFY(exportTo("waves").HasError());
        user.client->getWindows().copyWithProgress = [](auto, auto, const QString &folder, bool &cancelled) {
            cancelled = ReplaceFile(folder + "/half", "x");
            return ZemRes();
        };
        COMPARE_CODES(exportTo("waves.vcd"), "");
        QVERIFY(aborted);
        QCOMPARE(Content(local.filePath("waves.vcd")), "old");

        user.client->getWindows() = {};
        COMPARE_CODES(exportTo("waves"), "");
        QVERIFY(!aborted && Content(local.filePath("waves.vcd")).contains("$enddefinitions"));
        QDir(local.path()).mkdir("taken.vcd");
        COMPARE_CODES(exportTo("taken.vcd"), "90090004");
        QCOMPARE(EntriesOf(local), (QStringList{"taken.vcd", "taken_1.vcd", "waves.vcd"}));
        QCOMPARE(QDir(appliance.getHomeFolder() + captureFolder.sliced(4)).entryList({"*.vcd"}),
                 QStringList());
    }

    void LogsOutAndDiscoversBesideReaders()
    {
        const Appliance appliance;
        ClientUser user;
        VtCfgLink *link = Enter(user, appliance);
        const CaptureTarget target = TargetOf(link);
        const auto read = [&](std::stop_token stop) {
            while (!stop.stop_requested()) {
                CaptureInfo info;
                user.client->CaptureState(target, info);
                for (const VtCfgVantel *vantel : user.client->getVtCfg()->getVantels()) {
                    for (const VtCfgSession *session : vantel->getSessions())
                        VtCfgSession(*session).getName();
                    for (const VtCfgLink *other : vantel->getLinks())
                        other->getCfgNic()->getName().append(vantel->getName());
                }
            }
        };
        const std::jthread readers[] = {std::jthread(read), std::jthread(read)};
        for (int round = 0; round < 10; ++round) {
            COMPARE_CODES(user.LogOut(link), "");
            if (round % 2) // the next discovery then drops the record
                link->getCfgVantel()->setSerialNr("another");
            user.Discover();
            link = user.client->getVtCfg()->GetVantel(0)->getLinks().first();
            COMPARE_CODES(user.LogIn(link, "ann", "secret"), "");
            COMPARE_CODES(user.Take(link, 1), "");
        }
    }

    void LogsOutOfASilentApplianceSoonAndOfASlowOneInFull()
    {
        Appliance silent, slow;
        ClientUser ann, hers, bob;
        VtCfgLink *const gone = Enter(ann, silent);
        VtCfgLink *const late = Enter(hers, slow);
        kill(pid_t(silent.getProcess().processId()), SIGSTOP);
        QVERIFY(slow.Tell("--delay 1200"));
        hers.Send<VtCmdVantelConnection>(late, [](auto &cmd) { cmd.setDisconnectUser(true); });
        QElapsedTimer time;
        time.start();
        QVERIFY(ann.LogOut(gone).HasError());
        QCOMPARE_LT(time.elapsed(), 10'000);
        silent.Kill();
        EVENTUALLY(!late->getVantelConnected());
        QVERIFY(slow.Tell("--delay 0"));
        VtCfgLink *const bobs = bob.Add(slow);
        COMPARE_CODES(bob.LogIn(bobs, "bob", "other"), "");
        COMPARE_CODES(bob.Take(bobs, 1), "");
    }

    void EndsAtAnyMoment_data()
    {
        QTest::addColumn<QString>("moment");
        QTest::addColumn<QString>("call"); // the server's sign that the moment has come
        QTest::newRow("download") << "download"
                                  << "DownloadFile";
        QTest::newRow("eye scan") << "eye scan"
                                  << "EyeScanValue";
        QTest::newRow("login") << "login"
                               << "ConnectUser";
        QTest::newRow("window that doesn't answer") << "leave"
                                                    << "DisconnectUser";
        QTest::newRow("silent appliance") << "silence"
                                          << "SessionUse";
    }
    void EndsAtAnyMoment()
    {
        QFETCH(QString, moment);
        QFETCH(QString, call);
        Appliance appliance;
        const QTemporaryDir local;
        EyeScanProxy proxy;
        ClientUser user;
        VtCfgLink *link = moment == "login" ? user.Add(appliance) : Enter(user, appliance);
        if (moment == "download") {
            appliance.PutLargeFile();
            QVERIFY(appliance.Tell("--delay 500"));
            user.Send<VtCmdFileManagement>(link, Download("HOME/large", local));
        } else if (moment == "eye scan") {
            COMPARE_CODES(OpenEyeScan(user, link, proxy), "");
        } else if (moment == "login") {
            QVERIFY(appliance.Tell("--hang ConnectUser"));
            link->setUserName("ann");
            link->setPassword("x");
            user.Send<VtCmdVantelConnection>(link, [](auto &cmd) { cmd.setConnectUser(true); });
        } else if (moment == "leave") {
            bool leaves = false;
            const auto hold = [&] {
                user.client->BeginShutDown(std::chrono::seconds(5));
                leaves = WaitUntil([&] { return !appliance.Requests(call).isEmpty(); });
            };
            connect(user.client.get(), &VantelClient::PreCloseConnection, &user, hold,
                    Qt::SingleShotConnection);
            user.Send<VtCmdVantelConnection>(link, [](auto &cmd) { cmd.setDisconnectUser(true); });
            EVENTUALLY(leaves);
        } else {
            kill(pid_t(appliance.getProcess().processId()), SIGSTOP);
            user.Send<VtCmdFileManagement>(link, Download("HOME/large", local));
        }
        EVENTUALLY(!appliance.Requests(call).isEmpty());
        user.Send<VtCmdDiscoverServers>(nullptr, [](auto &) {});

        QElapsedTimer time;
        time.start();
        user.client.reset();
        QCOMPARE_LT(time.elapsed(), 10'000);
        QCOMPARE(EntriesOf(local), QStringList());
        QCOMPARE(proxy.getEnded(), moment == "eye scan");
        if (moment == "eye scan" || moment == "leave")
            QCOMPARE(appliance.Requests("DisconnectUser").size(), 1);
        appliance.Kill();
    }
};

QTEST_GUILESS_MAIN(VantelClientTest)
#include "vantel_client_test.moc"
