#include "app/tests/standins/whole_program.h"
#include "appliance/issue_cmd.h"
#include "appliance/linktest/link_diagnostics_dialog.h"
#include "appliance/memory/unit_link_memory_management.h"
#include "appliance/probeserver/local_server.h"
#include "appliance/vantel_client_intf.h"
#include "applianceclient/commands/vt_cmd_session.h"
#include "debugging/settings/capture_settings_widget.h"
#include "foundation/files/replace_file.h"
#include "foundation/settings/app_volatile_settings.h"
#include "foundation/tests/standins/dialog_user.h"
#include "foundation/tests/standins/impatient_user.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/tests/standins/waiting.h"
#include "foundation/tests/standins/zp_server_process.h"
#include "foundation/work_for.h"

#include <QAction>
#include <QDialog>
#include <QDirIterator>
#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <qpa/qwindowsysteminterface.h>
#include <QPushButton>
#include <QTest>
#include <QTreeWidget>

namespace
{

bool Status(VolatileKey<bool> key) { return AppVolatileSettings::GetInstance()->Value(key); }

struct Program : WholeProgram {
    Program() : WholeProgram(true) {}

    bool ShowsUsed() const
    {
        return window->findChild<QLabel *>("ruvirUsed_label")->toolTip().endsWith("used.");
    }
    bool Ready() const
    {
        return ShowsUsed() && Status(VolatileKeys::IpConnected) && Status(VolatileKeys::IpValidId);
    }
    /// Ready, and the panels have the answers that they ask for by themselves: a release would cut them off.
    bool IsSettled() const
    {
        return Ready() &&
               std::ranges::all_of(window->findChildren<CaptureSettingsWidget *>(), [](auto *panel) {
                   return panel->WaitForRanges() && panel->Ranges().getSuccess();
               });
    }
    bool Free() const { return !ShowsUsed() && Action("action_Open_Project")->isEnabled(); }

    /// Opens the dialog of the action, and closes it unless the work has.
    void InDialog(const char *action, const std::function<void(QDialog &)> &work) const
    {
        const DialogUser<QDialog> user([&](QDialog &dialog) {
            work(dialog);
            dialog.close();
        });
        Action(action)->trigger();
        QVERIFY(user.Came());
    }
    void ClickUseOrRelease() const
    {
        InDialog("action_Connect_Ruvir", [](QDialog &dialog) { Click(dialog, "use_pushButton"); });
    }
};

} // namespace

/// No server lies where this program would start one: the test runs it.
class ProbeTest : public QObject
{
    Q_OBJECT

    const WorkFor script{WorkFor::Script}; // its calls are those of a script

    void Open(MainWindow::LoadOptions options = {})
    {
        QCOMPARE(program->window->LoadProjectFile(path, options), 0);
    }
    qsizetype Calls(const char *call) const { return server->Requests(call).size(); }
    /// As a run does at its end.
    void Insert(const QUuid &core)
    {
        ProjectSections built = program->project.Plan();
        built.coreInsertion.SetUuid(core);
        program->project.States().IsInserted(built);
        QVERIFY(program->window->SaveInsertedCore());
    }
    /// The probe's project describes this core, with so many capture units.
    void ProbeHas(const QUuid &core, int nrOfUnits) const
    {
        QDirIterator files(server->getHomeFolder(), {QFileInfo(path).fileName()}, QDir::Files,
                           QDirIterator::Subdirectories);
        QVERIFY(files.hasNext());
        MainAppCfgDB sent;
        QCOMPARE(sent.Read(files.next(), true, true), 0);
        QCOMPARE(sent.Debugged().coreInsertion.Uuid(), core);
        QCOMPARE(sent.Debugged().coreInsertion.CaptureUnits()->NrOfCaptureUnits(), nrOfUnits);
    }
    void LoadBitstream(const QUuid &core)
    {
        QVERIFY(server->Tell("--link down"));
        EVENTUALLY(!Status(VolatileKeys::IpConnected));
        QVERIFY(server->Tell("--core " + core.toString(QUuid::WithoutBraces)) && server->Tell("--link up"));
    }

    QString Circumstances() const { return program->Log(); }

private slots:
    void init()
    {
        WorkFor::SetBoxes(false);
        for (const VolatileKey<bool> key :
             {VolatileKeys::VantelConnected, VolatileKeys::RuvirConnected, VolatileKeys::RuvirUsed,
              VolatileKeys::IpConnected, VolatileKeys::IpValidId})
            AppVolatileSettings::GetInstance()->SetValue(key, false);
        folder = std::make_unique<QTemporaryDir>();
        qputenv("XDG_DATA_HOME", folder->filePath("data").toLocal8Bit());
        path = folder->filePath("first.vpf");
        QVERIFY(ReplaceFile(path, Content(ExampleProject())));
        server = std::make_unique<ZpServerProcess>(QList<ZpServerProcess::Account>{{"ann", "secret"}},
                                                   QStringList{"--trace"}, ProbeServer::Folder());
        QVERIFY(server->IsReady());
        qputenv(ProbeServer::addressVariable, server->getAddress().toLatin1());
        program = std::make_unique<Program>();
    }
    void cleanup()
    {
        program.reset();
        server.reset();
        QDir::setCurrent("/");
        folder.reset();
    }

    void BringsTheProjectToTheProbe()
    {
        // Another appliance in the file doesn't hide the server.
        program->vantel->getVantelClient()->VantelAdd(QHostAddress(ZpServerProcess::RandomAddress()));
        EVENTUALLY(Status(VolatileKeys::RuvirConnected));
        QVERIFY(program->Log().contains("Found USB device (name : Simulated Ruvir"));
        const QByteArray accounts = Content(ProbeServer::AccountsFile());
        QVERIFY(accounts.contains(ZpServerProcess::Digest("secret")) && accounts.contains("\"local\""));
        QVERIFY(!(QFile::permissions(ProbeServer::AccountsFile()) & (QFile::ReadGroup | QFile::ReadOther)));
        QVERIFY(!program->Log().contains(LocalServer::Password()));

        Open(MainWindow::SendNow);
        QCOMPARE(Calls("SendProjectFile"), 1);
        EVENTUALLY(program->IsSettled());
        QVERIFY(!program->Action("action_Open_Project")->isEnabled());
        QCOMPARE(program->project.DesignDebugging()
                     ->CaptureUnitSettingsByIndex(0)
                     ->getCaptureTarget()
                     ->getLogicalUnit(),
                 101u);

        program->ClickUseOrRelease();
        QVERIFY(program->Free());
        QVERIFY(!Status(VolatileKeys::IpValidId));
        program->ClickUseOrRelease();
        EVENTUALLY(program->IsSettled());

        const DialogUser<LinkDiagnosticsDialog> tester([&](QDialog &window) {
            EVENTUALLY(Calls("IbertState") > 0 && program->IsSettled());
            window.close();
        });
        program->Action("action_Ibert_Mode")->trigger();
        EVENTUALLY(tester.Came() && !program->window->findChild<LinkDiagnosticsDialog *>());
        QCOMPARE(Calls("SendProjectFile"), 3);
        QVERIFY(server->Requests("SendProjectFile").last().contains("ibertMode: true"));
        EVENTUALLY(program->Free()); // the test window gives the session up
        program->ClickUseOrRelease();
        EVENTUALLY(program->IsSettled());

        program->window->CloseProject(false);
        QVERIFY(program->Free());
        QCOMPARE(Calls("CloseProjectFile"), 1);
        QCOMPARE(Calls("SendProjectFile"), 4);
        QCOMPARE(Content(path), Content(ExampleProject()));
        QCOMPARE(program->Log().split('\n').filter("ERROR").join('\n'), "");
    }

    void TheNextProjectEndsUpOnTheProbe()
    {
        for (int round = 0; round < 50; ++round) {
            Open();
            QTest::qWait(round % 10 * 2); // the close comes at every stage
            program->window->CloseProject(false);
            const QString name = QString("next%1.vpf").arg(round);
            QVERIFY(QFile::copy(path, folder->filePath(name)));
            QCOMPARE(program->window->LoadProjectFile(folder->filePath(name), {}), 0);
            EVENTUALLY(server->Requests("SendProjectFile").join(' ').contains(name) && program->Ready());
            QCOMPARE(server->Requests("SendProjectFile").filter(name).size(), 1);
            QVERIFY(program->vantel->IsRuvirUsed());
            program->window->CloseProject(false);
        }
    }

    void ClosingFreesAProbeThatRefusedTheProject()
    {
        QVERIFY(server->Tell("--refuse SendProjectFile"));
        Open(MainWindow::SendNow);
        QVERIFY(program->ShowsUsed() && !Status(VolatileKeys::IpValidId));
        program->window->CloseProject(false);
        QVERIFY(program->Free());
        QCOMPARE(Calls("CloseProjectFile"), 0);
    }

    void FollowsThePlugAndTheSession()
    {
        Open();
        EVENTUALLY(program->Ready());
        QVERIFY(server->Tell("--probe off"));
        EVENTUALLY(program->Free() && !Status(VolatileKeys::RuvirConnected));
        QVERIFY(server->Tell("--probe on"));
        EVENTUALLY(program->Ready());

        // As a script does it. That is a release: the project doesn't wait for the probe.
        VantelClient &client = *program->vantel->getVantelClient();
        auto *leave = new VtCmdSessionConnection;
        leave->setCfgLink(LocalServer::Link(*client.getVtCfg()));
        leave->setUuid(1);
        leave->setDisconnect(true);
        QVERIFY(!RunCmd(client.Emitter(), leave).HasError());
        EVENTUALLY(program->Free());
        program->vantel->ReleaseRuvir();
        QVERIFY(server->Tell("--probe off") && server->Tell("--probe on"));
        EVENTUALLY(program->Log().count("Found USB device") == 3);
        program->window->CloseProject(false);
        QCOMPARE(Calls("SendProjectFile"), 2);
    }

    void HearsOfTheLinkAndTheCore()
    {
        Open();
        EVENTUALLY(program->Ready());
        auto *reconnect = program->window->findChild<QAbstractButton *>("reconnectFpga_pushButton");
        QVERIFY(server->Tell("--link down") && server->Tell("--link down"));
        EVENTUALLY(!reconnect->isHidden());
        QVERIFY(server->Tell("--refuse SendProjectFile:1"));
        reconnect->click();
        QVERIFY(!reconnect->isHidden() && reconnect->isEnabled());
        reconnect->click();
        EVENTUALLY(program->Ready() && reconnect->isHidden());
        QVERIFY(server->Tell("--link down") && server->Tell("--link down"));
        EVENTUALLY(!reconnect->isHidden());
        program->ClickUseOrRelease();
        QVERIFY(reconnect->isHidden());
        program->ClickUseOrRelease();
        EVENTUALLY(program->Ready());

        const QUuid archived = program->project.Debugged().coreInsertion.Uuid();
        program->project.MakeArchive(true);
        program->project.Debugged().coreInsertion.SetUuid(QUuid::createUuid());
        QVERIFY(server->Tell("--core " + QUuid::createUuid().toString(QUuid::WithoutBraces)));
        program->vantel->ProjectFileLoaded(path, true);
        EVENTUALLY(program->Log().contains("The detected IP doesn't match") &&
                   !Status(VolatileKeys::IpValidId));
        QVERIFY(server->Tell("--core " + archived.toString(QUuid::WithoutBraces)));
        program->vantel->ProjectFileLoaded(path, true);
        EVENTUALLY(program->project.Debugged().coreInsertion.Uuid() == archived && program->Ready());
    }

    void ARestoredArchiveIsHeldAgainstTheCoreInTheFpga()
    {
        Open();
        EVENTUALLY(program->Ready());
        MainAppCfgDB &project = program->project;
        const QUuid inFpga = project.Debugged().coreInsertion.Uuid();
        QVERIFY(server->Tell("--core " + inFpga.toString(QUuid::WithoutBraces)));
        const QUuid other = QUuid::createUuid();
        Insert(inFpga);
        Insert(other);
        const qsizetype sent = Calls("SendProjectFile");
        for (const QUuid &core : {other, inFpga, other}) {
            const int row = project.GetArchiveIndex(core, 0);
            program->InDialog("action_Project_Archive_Manager", [row](QDialog &dialog) {
                dialog.findChild<QTreeWidget *>()->topLevelItem(row)->setSelected(true);
                Click(dialog, "restoreArchive_pushButton");
            });
            program->Action("action_Core_Insertion")->trigger();
            program->Action("action_Design_Debugging")->trigger();
            QTest::qWait(100); // an answer would come by then
            QCOMPARE(project.Debugged().coreInsertion.Uuid(), core);
            QCOMPARE(Status(VolatileKeys::IpValidId), core == inFpga);
        }
        QCOMPARE(Calls("SendProjectFile"), sent);

        QVERIFY(server->Tell("--core " + other.toString(QUuid::WithoutBraces)));
        EVENTUALLY(program->Ready() && Calls("SendProjectFile") == sent + 1);
        QCOMPARE(project.Debugged().coreInsertion.Uuid(), other);
    }

    void EachCoreBringsItsNamesAndItsLastTriggers()
    {
        Open();
        EVENTUALLY(program->Ready());
        MainAppCfgDB &project = program->project;
        const auto unit = [&] {
            return project.Debugged().coreInsertion.CaptureUnits()->CaptureUnitByIndex(0);
        };
        const auto triggers = [&] {
            return project.DesignDebugging()->CaptureUnitSettingsByIndex(0)->CaptureControlSettings();
        };
        project.Archives()->SetMaxArchives(2);
        struct {
            QUuid uuid = QUuid::createUuid();
            QString name;
            int delay = 0;
        } cores[] = {{.name = "first"}, {.name = "second"}};
        for (const auto &core : cores) {
            unit()->SetName(core.name);
            project.Debugged().coreInsertion.SetUuid(core.uuid);
            project.MakeArchive(true);
        }
        const int nrOfArchives = project.Archives()->NrOfArchives();
        program->vantel->ProjectFileLoaded(path, true);

        const auto bringsItsState = [&](const auto &core) {
            QVERIFY(server->Tell("--core " + core.uuid.toString(QUuid::WithoutBraces)));
            EVENTUALLY(project.Debugged().coreInsertion.Uuid() == core.uuid && program->Ready());
            QCOMPARE(unit()->Name(), core.name);
            QCOMPARE(triggers()->TriggerDelay(), core.delay);
        };
        for (int round = 1; round <= 6; ++round) {
            auto &core = cores[round % 2];
            bringsItsState(core);
            triggers()->SetTriggerDelay(core.delay = round);
        }
        QCOMPARE(project.Archives()->NrOfArchives(), nrOfArchives); // not one for each round
    }

    /// The next core is inserted, but the FPGA has the former one until its bitstream is loaded.
    void TheInsertionPagesKeepWhatIsPlanned()
    {
        Open();
        EVENTUALLY(program->Ready());
        MainAppCfgDB &project = program->project;
        const CfgDBCaptureUnits &plan = *project.Plan().coreInsertion.CaptureUnits();
        const auto core = [&] { return project.Debugged().coreInsertion.Uuid(); };
        const auto nrOfUnits = [&] {
            return project.Debugged().coreInsertion.CaptureUnits()->NrOfCaptureUnits();
        };
        const int nrOfFormerUnits = nrOfUnits();
        const QUuid former = QUuid::createUuid();
        const QUuid next = QUuid::createUuid();
        project.Archives()->SetMaxArchives(5);
        Insert(former);
        LoadBitstream(former);
        EVENTUALLY(program->Ready() && core() == former);
        program->Run("add_cu next");
        Insert(next);

        EVENTUALLY(program->Ready());
        const qsizetype sent = Calls("SendProjectFile");
        const int nrOfArchives = project.Archives()->NrOfArchives();
        for (int edits = 1; edits <= 3; ++edits) {
            program->Action("action_Design_Debugging")->trigger();
            QVERIFY(core() == former && program->Ready());
            QCOMPARE(nrOfUnits(), nrOfFormerUnits);
            program->Action("action_Core_Insertion")->trigger();
            program->Run("add_cu more");
            QCOMPARE(plan.NrOfCaptureUnits(), nrOfFormerUnits + 1 + edits);
        }
        LoadBitstream(former); // or the board was switched off and on
        EVENTUALLY(program->Ready());
        QCOMPARE(Calls("SendProjectFile"), sent);
        QCOMPARE(project.Archives()->NrOfArchives(), nrOfArchives);
        QCOMPARE(program->Log().count("Debugging goes on"), 2); // a line and a box

        // A script that debugs gets its answer, whatever the user has to read.
        LoadBitstream(next);
        EVENTUALLY(core() == next && Status(VolatileKeys::IpValidId));
        WorkFor::SetBoxes(true);
        QTimer rescue; // of the test, when the script waits for the user
        rescue.callOnTimeout([] { QApplication::activeModalWidget()->close(); });
        rescue.start(10'000);
        program->Run("select_debugging_cu Counter");
        rescue.stop();
        auto *const box = qobject_cast<QMessageBox *>(QApplication::activeModalWidget());
        QVERIFY(box && box->text().startsWith("Debugging goes on"));
        box->close();
        WorkFor::SetBoxes(false);
        QCOMPARE(nrOfUnits(), nrOfFormerUnits + 1);
        QCOMPARE(Calls("SendProjectFile"), sent + 1);
        ProbeHas(next, nrOfFormerUnits + 1);

        QCOMPARE(program->window->SaveProjectFile(), 0);
        Open(MainWindow::SendNow);
        EVENTUALLY(program->Ready());
        ProbeHas(next, nrOfFormerUnits + 1);
        QCOMPARE(core(), next);
        QCOMPARE(plan.NrOfCaptureUnits(), nrOfFormerUnits + 4);

        // The board comes back with the former core while the user edits probes.
        program->debugging->findChild<QPushButton *>("editProbes_pushButton")->click();
        auto *const editor = qobject_cast<QDialog *>(QApplication::activeModalWidget());
        QVERIFY(editor);
        LoadBitstream(former);
        EVENTUALLY(Status(VolatileKeys::IpConnected));
        QTest::qWait(100);
        QVERIFY(core() == next && editor->isVisible());
        editor->reject();
        EVENTUALLY(core() == former && program->Ready());
    }

    void NewsOfACoreGoesWithItsProject()
    {
        Open();
        EVENTUALLY(program->Ready());
        program->Run("select_insertion"); // the news waits for the debugging page
        const QUuid core = QUuid::createUuid();
        Insert(core);
        LoadBitstream(core);
        EVENTUALLY(program->project.Debugged().coreInsertion.Uuid() == core);
        QCOMPARE(program->window->CreateProject("netlist", "next", folder->path(), "ZP-C"), 0);
        program->Action("action_Design_Debugging")->trigger();
        QVERIFY(!program->Log().contains("Debugging goes on"));
    }

    void TellsThatAnotherProgramHasTheProbe()
    {
        auto other = std::make_unique<VantelClientIntf>(true);
        other->ProjectFileLoaded(path, true);
        QVERIFY(other->IsRuvirUsed());
        AppVolatileSettings::GetInstance()->SetValue(VolatileKeys::RuvirUsed,
                                                     false); // it has its own in real life
        Open(MainWindow::SendNow);
        QVERIFY(program->Log().contains("The probe is in use by another program."));
        QVERIFY(program->Free());
        other.reset();
        program->ClickUseOrRelease();
        EVENTUALLY(program->Ready());
    }

    void ReportsATroubledServerOnceAndTriesAgain_data()
    {
        QTest::addColumn<QString>("option");
        QTest::addColumn<QString>("complaint");
        QTest::newRow("missing") << ""
                                 << "Vantel server not online.";
        QTest::newRow("refuses") << "--refuse ConnectUser"
                                 << "Failed to connect user on the Vantel server.";
        QTest::newRow("breaks") << "--break GetUsbRuvirState"
                                << "Vantel server not online.";
    }
    void ReportsATroubledServerOnceAndTriesAgain()
    {
        QFETCH(QString, option);
        QFETCH(QString, complaint);
        QVERIFY(option.isEmpty() ? server->Stop() : server->Tell(option));
        Open();
        EVENTUALLY(program->Log().contains(complaint));
        program->vantel->UsbRuvirEvent(true, false);
        QTest::qWait(300);
        QCOMPARE(program->Log().count(" : " + complaint), 1); // the log's lines; the console repeats a box
        QCOMPARE(program->Log().contains("/Helpers/ZpServer\""), complaint.contains("online"));
        QVERIFY(program->Free());

        QVERIFY(option.isEmpty() ? server->Start() : server->Tell("--heal"));
        program->ClickUseOrRelease();
        EVENTUALLY(program->Ready());
    }

    void OutlivesItsServer()
    {
        Open();
        EVENTUALLY(program->Ready());
        server->Kill();
        EVENTUALLY(program->Free() && !Status(VolatileKeys::RuvirConnected) &&
                   !Status(VolatileKeys::IpValidId));
        QVERIFY(server->Start());
        EVENTUALLY(program->Ready());
    }

    void EndsOnASilentServer()
    {
        Open();
        EVENTUALLY(program->Ready());
        for (const char *call : {"CloseProjectFile", "SessionUse", "KeepAlive", "DisconnectUser"})
            server->Tell(QString("--hang ") + call);
        const QDeadlineTimer limit(20'000); // a call may take a minute
        program.reset();
        QVERIFY(!limit.hasExpired());
    }

    void TheWindowClosesWhileAServerKeepsItWaiting_data()
    {
        QTest::addColumn<bool>("captures");
        QTest::newRow("with a project") << false;
        QTest::newRow("with a capture") << true;
    }
    void TheWindowClosesWhileAServerKeepsItWaiting()
    {
        QFETCH(bool, captures);
        if (captures)
            Open();
        EVENTUALLY(captures ? program->Ready() : Status(VolatileKeys::RuvirConnected));
        QVERIFY(server->Tell(captures ? "--hang SetCaptureConfig" : "--hang SendProjectFile"));
        bool closed = false;
        connect(program->window.get(), &MainWindow::Closed, this, [&] { closed = true; });
        const ImpatientUser user;
        QTimer close;
        connect(&close, &QTimer::timeout, this, [&] {
            if (user.ShownAfter() < 0 || QApplication::activeModalWidget())
                return; // the waiting keeps the window until "Abort"
            close.stop();
            using Asynchronous = QWindowSystemInterface::AsynchronousDelivery;
            QWindow *const window = program->window->windowHandle();
            // Opens no menu.
            for (const auto type : {QEvent::KeyPress, QEvent::KeyRelease})
                QWindowSystemInterface::handleKeyEvent<Asynchronous>(window, type, Qt::Key_F, Qt::AltModifier,
                                                                     "f");
            QWindowSystemInterface::handleCloseEvent<Asynchronous>(window);
        });
        close.start(10);
        const QDeadlineTimer limit(20'000); // a call may take a minute
        if (captures)
            program->neighbours.captureControl.Configure(
                *program->project.DesignDebugging()->CaptureUnitSettingsByIndex(0)->getCaptureTarget());
        else
            Open(MainWindow::SendNow);
        EVENTUALLY(closed);
        QVERIFY(user.ShownAfter() > 0 && !limit.hasExpired());
    }

    void SharesOutTheMemory()
    {
        const auto sizes = [this] {
            return UnitLinkMemoryManagement(&program->project).GetMemConfigInMBytes();
        };
        const auto distribute = [this] {
            program->InDialog("action_LogicalUnitMemConfig", [](QDialog &dialog) {
                const DialogUser<QDialog> user([](QDialog &how) { Click(how, "bySize_pushButton"); });
                Click(dialog, "distribute_pushButton");
                Click(dialog, "apply_pushButton");
            });
        };
        Open();
        EVENTUALLY(program->Ready());
        UnitLinkMemoryManagement(&program->project).UpdateMemoryAllocation({{0, 16}, {1, 16}});
        program->window->SaveProjectFile();
        const MemConfig before = sizes();
        const QByteArray saved = Content(path);
        QVERIFY(server->Tell("--refuse LinkMemoryAllocation:1"));
        distribute();
        QCOMPARE(sizes(), before);
        QCOMPARE(Content(path), saved);

        distribute();
        const quint32 share = 4096 / quint32(before.size());
        QVERIFY(server->Requests("LinkMemoryAllocation").last().contains(QString("size: %1").arg(share)));
        QCOMPARE(sizes()[0], share);
        QVERIFY(Content(path) != saved);
        QVERIFY(!program->project.ProjectChanged(MainAppCfgDB::MatchAll));

        // A project without any gets all of it, unasked.
        UnitLinkMemoryManagement(&program->project).UpdateMemoryAllocation({});
        program->window->SaveProjectFile();
        Open(MainWindow::SendNow);
        QVERIFY(sizes()[0] > 0);
        QVERIFY(!Content(path).contains("CaptureMemory=\"0\""));
    }

    void ProgramsTheFlash()
    {
        EVENTUALLY(Status(VolatileKeys::RuvirConnected));
        const QString file = folder->filePath("image.bin");
        const auto update = [&](const std::function<void(QDialog &)> &meanwhile = {}) {
            program->InDialog("action_Firmware_Update", [&](QDialog &dialog) {
                dialog.findChild<QLineEdit *>()->setText(file);
                if (meanwhile)
                    QTimer::singleShot(0, &dialog, [&] { meanwhile(dialog); });
                Click(dialog, "update_pushButton");
            });
        };
        program->Action("action_Firmware_Update")->setVisible(true);
        update();
        QVERIFY(program->Log().contains("Failed to read firmware file."));

        const QByteArray image = QByteArray("0123456").repeated(10'000);
        QVERIFY(ReplaceFile(file, image));
        update([](QDialog &dialog) { Click(dialog, "cancel_pushButton"); });
        QVERIFY(program->Log().contains("User aborted firmware update."));
        update();
        QCOMPARE(Content(server->getFolder() + "/flash1.bin"), image);
        QVERIFY(server->Tell("--refuse ProgramFlash"));
        update();
        QVERIFY(program->Log().contains("Firmware upgrade failed."));
    }

private:
    std::unique_ptr<QTemporaryDir> folder;
    QString path;
    std::unique_ptr<ZpServerProcess> server;
    std::unique_ptr<Program> program;
};

QTEST_MAIN(ProbeTest)
#include "probe_test.moc"
