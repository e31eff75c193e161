#include "app/dialogs/recent_cfg_files.h"
#include "app/dialogs/save_changes_dialog.h"
#include "app/tests/standins/automation_client.h"
#include "app/tests/standins/whole_program.h"
#include "appliance/memory/unit_link_memory_management.h"
#include "applianceclient/commands/vt_cmd_connection.h"
#include "capturetypes/capture_name.h"
#include "config/captureunits/remap_update_cfg.h"
#include "debugging/page/design_debugging_single_capture_unit.h"
#include "debugging/settings/capture_settings_widget.h"
#include "foundation/logging/user_feedback.h"
#include "foundation/settings/app_persistent_settings.h"
#include "foundation/settings/app_volatile_settings.h"
#include "foundation/tests/standins/box_answer.h"
#include "foundation/tests/standins/dialog_user.h"
#include "foundation/tests/standins/read_only_folder.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/tests/standins/waiting.h"
#include "foundation/tests/standins/zp_server_process.h"
#include "foundation/widgets/application.h"
#include "foundation/widgets/zem_log_widget.h"
#include "foundation/work_for.h"
#include "insertion/capture/capture_units.h"
#include "insertion/capture/ip_tree.h"
#include "vendortool/links/link_datagram.h"
#include "vendortool/tests/standins/vivado_stand_in.h"

#include <QAbstractButton>
#include <QContextMenuEvent>
#include <QFileDialog>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QMenuBar>
#include <QPushButton>
#include <QSignalSpy>
#include <QStackedWidget>
#include <QTabBar>
#include <QTemporaryDir>
#include <QTest>
#include <thread>

namespace
{

auto Status(auto key) { return AppVolatileSettings::GetInstance()->Value(key); }

/// What the helpers of the vendor tools hear from programs, from now on.
struct Datagrams {
    Datagrams() { LinkDatagram::Listen(socket, LinkDatagram::toolsPort); }
    bool Heard(const char *word, qint64 number = QCoreApplication::applicationPid())
    {
        while (socket.hasPendingDatagrams())
            heard += LinkDatagram::Receive(socket);
        return heard.contains(LinkDatagram{word, number});
    }

    QUdpSocket socket;
    QList<LinkDatagram> heard;
};

enum Hardware { NoAppliance, LocalProbe };

struct Program : WholeProgram {
    explicit Program(Hardware hardware = NoAppliance, const QStringList &arguments = {})
        : WholeProgram(hardware == LocalProbe, arguments)
    {
    }

    int Create(const QString &name, const QString &folder = QDir::currentPath())
    {
        return window->CreateProject("netlist", name, folder, "ZP-C");
    }
    QString ToolTip(const char *indicator) const { return window->findChild<QLabel *>(indicator)->toolTip(); }
    CmdHandlerIrq *Irq() { return &neighbours.cmdHandlerIrq; }
    QWidget *Page() const { return window->findChild<QStackedWidget *>("stackedWidget")->currentWidget(); }

    /// What a script gets for an answer.
    QString Answer(const char *verb, const char *context, const QStringList &words = {}) const
    {
        ScriptCmd command(verb, context, words);
        ScriptCmdReply reply;
        root->Handle(&command, &reply);
        return reply.getErrCode() == 0 ? reply.getReply() : reply.getErrMsg();
    }

    CoreInsertion *const insertion = &neighbours.coreInsertion;
    VantelConnection *const connection = &neighbours.vantelConnection;
    VantelConnection *const scriptConnection = neighbours.vantelConnectionHandler.Sender();
};

} // namespace

class MainWindowTest : public QObject
{
    Q_OBJECT

    /// Before a program with the local probe is made.
    void StartServer(const QStringList &options = {})
    {
        server = std::make_unique<ZpServerProcess>(QList<ZpServerProcess::Account>{{"ann", "secret"}},
                                                   options + QStringList{"--trace"}, ProbeServer::Folder());
        QVERIFY(server->IsReady());
        qputenv(ProbeServer::addressVariable, server->getAddress().toLatin1());
    }
    qsizetype Calls(const char *call) const { return server->Requests(call).size(); }
    /// Returns when the probe has got it, and has found its core.
    void OpenExample(const Program &program)
    {
        WriteFile("demo.vpf", Content(ExampleProject()));
        QCOMPARE(program.window->LoadProjectFile("demo.vpf", MainWindow::SendNow), 0);
        EVENTUALLY(Status(VolatileKeys::IpConnected) && Status(VolatileKeys::IpValidId));
    }

private slots:
    void init()
    {
        AppPersistentSettings().clear();
        WorkFor::SetBoxes(false);
        for (const VolatileKey<bool> key :
             {VolatileKeys::VantelConnected, VolatileKeys::RuvirConnected, VolatileKeys::RuvirUsed,
              VolatileKeys::IpConnected, VolatileKeys::IpValidId})
            AppVolatileSettings::GetInstance()->SetValue(key, false);
        folder = std::make_unique<QTemporaryDir>();
        QDir::setCurrent(folder->path());
        qputenv("XDG_DATA_HOME", folder->filePath("data").toLocal8Bit());
        qputenv("HOME", folder->path().toLocal8Bit()); // no other program has the keys of a vendor tool
    }
    void cleanup()
    {
        server.reset();
        QDir::setCurrent("/");
        folder.reset();
    }

    void OpensWhatItSaved()
    {
        StartServer();
        Program program(LocalProbe);
        QCOMPARE(program.Create("demo"), 0);
        const QString path = folder->filePath("demo.vpf");
        QCOMPARE(program.window->GetProjectFile(), path);
        QCOMPARE(program.window->windowTitle(), "Zembrel Ruvir Client - " + path);
        QCOMPARE(Status(VolatileKeys::ProjectName), "demo");
        QCOMPARE(Status(VolatileKeys::ProjectFilePath), path);
        QVERIFY(program.Action("action_Save_Project")->isEnabled());
        EVENTUALLY(QFile::exists(folder->filePath("demo_CC.vpf.html")));
        EVENTUALLY(server->Requests("SendProjectFile").value(0).contains("demo.vpf"));

        program.project.Debugged().coreInsertion.SetEcoId(7);
        QVERIFY(program.window->ProjectFileChanged());
        QCOMPARE(program.window->SaveProjectFile(), 0);
        program.window->CloseProject(false);
        QCOMPARE(program.project.Debugged().coreInsertion.EcoId(), 0);
        QCOMPARE(program.window->windowTitle(), "Zembrel Ruvir Client");
        QVERIFY(!program.Action("action_Save_Project")->isEnabled());

        RecentCfgFiles().SetFiles({});
        QCOMPARE(program.window->LoadProjectFile("demo.vpf", {}), 0);
        QCOMPARE(program.project.Debugged().coreInsertion.EcoId(), 7);
        QCOMPARE(program.project.TargetPlatformName(), "ZP-C");
        QCOMPARE(RecentCfgFiles().GetFiles(), QStringList{path});
    }

    /// A project file names its captures relative to its own folder, whichever project was open before.
    void FindsTheCapturesOfAProject()
    {
        Program program;
        for (const char *name : {"a", "b"})
            QVERIFY(QDir().mkdir(name));
        QCOMPARE(program.Create("demo", folder->filePath("a")), 0);
        program.project.Debugged().coreInsertion.CaptureUnits()->AddCaptureUnit(true);
        program.window->UpdateCfg();
        const auto viewer = [&] {
            return program.project.DesignDebugging()
                ->CaptureUnitSettingsByIndex(0)
                ->AllDataGroupsSettings()
                ->DataGroupSettingsByIndex(0)
                ->WaveViewer();
        };
        const QString capture = folder->filePath("a/1.sdf");
        viewer()->SetSdfFile(capture, false);
        QCOMPARE(program.window->SaveProjectFile(), 0);
        QCOMPARE(program.window->SaveProjectFileAs(folder->filePath("b/copy.vpf")), 0);
        for (const char *project : {"a/demo.vpf", "b/copy.vpf"}) {
            QCOMPARE(program.window->LoadProjectFile(folder->filePath(project), {}), 0);
            QCOMPARE(viewer()->SdfFile(), capture);
        }
    }

    /// Whatever becomes of the original and its archives.
    void ACopyHasTheCapturesOfThatMoment_data()
    {
        QTest::addColumn<QString>("capture");
        QTest::addColumn<QString>("copied"); // its usual name
        QTest::addColumn<bool>("isLast");    // else a later one has left no waves
        QTest::newRow("on the disk") << "a/demo/demo_cu0_dg0_20260102030405006.sdf"
                                     << "b/copy/copy_cu0_dg0.sdf" << true;
        QTest::newRow("before one without waves") << "a/demo/demo_cu0_dg0_20260102030405006.sdf"
                                                  << "b/copy/copy_cu0_dg0.sdf" << false;
        QTest::newRow("of a former version") << "a/demo/demo_cu0_dg0.sdf"
                                             << "b/copy/copy_cu0_dg0.sdf" << true;
        QTest::newRow("on an appliance") << "a/demo_cu0_dg0_20260102030405006.rsdf"
                                         << "b/copy_cu0_dg0.rsdf" << true;
    }
    void ACopyHasTheCapturesOfThatMoment()
    {
        QFETCH(const QString, capture);
        QFETCH(const QString, copied);
        QFETCH(const bool, isLast);
        const auto path = [this](const QString &name) { return folder->filePath(name); };
        for (const bool isArchived : {false, true}) {
            EVENTUALLY(QDir(path("b")).removeRecursively()); // the former program's log may still be written
            WriteFile(path("b/copy.vpf"), "that of somebody else");
            WriteFile(path("b/copy/copy_cu3_dg0.sdf"), "of somebody else");
            const QString replaced = OwnName(path(copied), "20250102030405006");
            WriteFile(FilesOfCapture(replaced).first(), "raw");
            WriteFile(replaced, "of a former copy");
            LinkUsualNames(path("b/copy.vpf"), replaced);
            Program program;
            QVERIFY(QDir().mkpath(path("a")));
            QCOMPARE(program.Create("demo", path("a")), 0);
            CfgDBDesignDebugging &use = program.project.Plan().designDebugging;
            use.WaveViewers()[0]->SetCapture(path(capture), "20260102030405006");
            use.WaveViewers()[0]->SetOutdated(!isLast);
            if (isArchived) {
                program.project.States().AddSnapshot(program.project.Plan());
                use.ForgetAllWaves();
            }
            WriteFile(path(capture), "<then/>");
            QSignalSpy logged(UserFeedback::GetInstance(), &UserFeedback::ShowLogMessage);
            QCOMPARE(program.Answer("execute", "project.save_as", {path("b/copy.vpf")}),
                     "Successfully saved project file '" + path("b/copy.vpf") + "'");
            const bool isWarned = std::ranges::any_of(logged, [](const QVariantList &line) {
                return line[0].toString().contains("both projects");
            });
            QVERIFY(isArchived || isWarned == capture.endsWith("rsdf"));
            WriteFile(path(capture), "now");

            QCOMPARE(program.window->LoadProjectFile(path("b/copy.vpf"), {}), 0);
            const CfgDBDesignDebugging &opened =
                isArchived ? *program.project.Archives()->Archive(0)->DesignDebugging() : use;
            const QString file = opened.WaveViewers()[0]->SdfFile();
            QCOMPARE(UsualName(file), path(copied));
            QVERIFY(Content(file).startsWith("<then"));
            QVERIFY(IsOwn(StoredCapture(file), path("b/copy.vpf")));
            QVERIFY(isArchived || QFile::exists(path(copied)) == isLast);
            QVERIFY(isArchived || !isLast || Content(path(copied)) == Content(file));
            QCOMPARE(Content(path("b/copy/copy_cu3_dg0.sdf")), "of somebody else");
        }
    }

    /// Also one that was made before the last capture.
    void ACopyOfTheFileSavedOverTheProjectKeepsItsCaptures()
    {
        const auto path = [this](const QString &name) { return folder->filePath(name); };
        Program program;
        QCOMPARE(program.Create("demo", folder->path()), 0);
        const CfgDBCaptureUnit &unit =
            *program.project.Debugged().coreInsertion.CaptureUnits()->CaptureUnitByIndex(0);
        const Captor captor({}, unit.identity, unit.DataGroupByIndex(0)->identity);
        const auto capture = [&](const QString &name) {
            for (const char *extension : {".sdf", ".rawd"})
                WriteFile(path(name + extension), name.toUtf8());
            WriteFile(path(name + ".rawi"), "<RawDataInfo/>");
            StoredCapture stored(path(name + ".sdf"));
            stored.captor = captor;
            stored.time = name.last(17);
            QVERIFY(Note(stored));
        };
        const auto shown = [&] { return program.project.DesignDebugging()->WaveViewers()[0]->SdfFile(); };

        const QString first = "demo/demo_cu0_dg0_20260102030405006",
                      later = "demo/demo_cu0_dg0_20260102030405007";
        capture(first);
        QCOMPARE(program.window->LoadProjectFile(path("demo.vpf"), {}), 0);
        QCOMPARE(program.window->SaveProjectFile(), 0);
        QVERIFY(QFile::copy(path("demo.vpf"), path("copy.vpf")));
        capture(later);
        QCOMPARE(program.window->LoadProjectFile(path("copy.vpf"), {}), 0);
        QCOMPARE(shown(), path(first + ".sdf"));
        {
            const ReadOnlyFolder readOnly(folder->path());
            QVERIFY(program.window->SaveProjectFileAs(path("demo.vpf")) != 0);
        }
        QCOMPARE(shown(), path(first + ".sdf"));
        for (const bool isReopened : {false, true}) {
            QCOMPARE(isReopened ? program.window->LoadProjectFile(path("demo.vpf"), {})
                                : program.window->SaveProjectFileAs(path("demo.vpf")),
                     0);
            QCOMPARE(shown(), path(first + ".sdf"));
            for (const QString &name : {first, later})
                QCOMPARE(Content(path(name + ".sdf")), name.toUtf8());
        }
    }

    void OpeningAProjectChangesNothing()
    {
        const QFileInfoList projects = QDir(InProject("src/config/tests/projects")).entryInfoList({"*.vpf"});
        QVERIFY(!projects.isEmpty());
        Program program;
        for (const QFileInfo &project : projects) {
            QVERIFY(QFile::copy(project.filePath(), project.fileName()));
            QCOMPARE(program.window->LoadProjectFile(folder->filePath(project.fileName()), {}), 0);
            QVERIFY2(!program.window->ProjectFileChanged(), qPrintable(project.fileName()));
        }
    }

    void SavesUnderTheNameGiven_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<QString>("expected");
        QTest::newRow("relative, below the project") << "sub/x.vpf"
                                                     << "sub/x.vpf";
        QTest::newRow("without extension") << "x"
                                           << "x.vpf";
        QTest::newRow("capital extension") << "x.VPF"
                                           << "x.VPF.vpf";
        QTest::newRow("shorter than the extension") << "pf"
                                                    << "pf.vpf";
    }
    void SavesUnderTheNameGiven()
    {
        QFETCH(QString, name);
        QFETCH(QString, expected);
        QDir(folder->path()).mkdir("sub");
        Program program;
        program.Create("demo");
        bool saved = false;
        QCOMPARE(program.window->SaveProjectFileAs(name, &saved), 0);
        QVERIFY(saved);
        QVERIFY(QFile::exists(folder->filePath(expected)));
        QCOMPARE(program.window->GetProjectFile(), folder->filePath(expected));
        QCOMPARE(Status(VolatileKeys::ProjectFilePath), folder->filePath(expected));
        // The project's folder is the current one now; a second save must not follow it once more.
        QCOMPARE(program.window->SaveProjectFile(&saved), 0);
        QVERIFY(!QFile::exists(folder->filePath("sub/sub/x.vpf")));
    }

    void SavingWithoutAProjectOpensOne()
    {
        Program program;
        QCOMPARE(program.window->SaveProjectFileAs("first"), 0);
        QVERIFY(program.Action("action_Close_Project")->isEnabled());
    }

    void FailedSaveChangesNothing()
    {
        Program program;
        program.Create("demo");
        bool saved = true;
        QVERIFY(program.window->SaveProjectFileAs("missing/x.vpf", &saved) != 0);
        QVERIFY(!saved);
        QCOMPARE(program.window->GetProjectFile(), folder->filePath("demo.vpf"));
        QCOMPARE(Status(VolatileKeys::ProjectName), "demo");
        QCOMPARE(QDir::currentPath(), folder->path());
        QVERIFY(program.window->windowTitle().endsWith("demo.vpf"));
        QCOMPARE(RecentCfgFiles().GetFiles(), QStringList{folder->filePath("demo.vpf")});

        saved = true;
        QCOMPARE(program.window->SaveProjectFileAs(QString(), &saved), 0);
        QVERIFY(!saved);
    }

    void ProjectAndProbeStayWhenTheNextProjectFails()
    {
        StartServer();
        Program program(LocalProbe);
        OpenExample(program);
        program.project.Debugged().coreInsertion.LinkSettings()->DownstreamSettings()->SetSymLink(false);
        const QByteArray changed = program.project.GetByteArray();
        WriteFile("bad.vpf", "<Cfg");
        for (const char *line : {"open_project /nosuch.vpf", "open_project bad.vpf",
                                 "new_project rtl a /proc ZP-A", "save_project /proc/a.vpf"})
            QVERIFY2(program.Run(line).startsWith("error: "), line);
        QCOMPARE(program.project.GetByteArray(), changed);
        QCOMPARE(program.window->GetProjectFile(), folder->filePath("demo.vpf"));
        QVERIFY(program.window->windowTitle().endsWith("demo.vpf"));
        QCOMPARE(Calls("CloseProjectFile"), 0);
        QCOMPARE(Calls("SendProjectFile"), 1);
        QVERIFY(program.vantel->IsRuvirUsed() && Status(VolatileKeys::IpValidId));
    }

    void TheProgramEndsThoughItsUserIsBeingAsked()
    {
        for (const char *action : {"action_Close", "action_Close_Project"}) {
            Program program;
            QCOMPARE(program.Create(action), 0);
            program.project.MakeArchive(false); // the list of archives counts, too
            QVERIFY(!program.window->ProjectFileChanged());
            WorkFor::SetBoxes(true);
            QTest::mouseClick(program.Page(), Qt::LeftButton);
            const QSignalSpy closed(program.window.get(), &MainWindow::Closed);
            const DialogUser<SaveChangesDialog> user([&](SaveChangesDialog &question) {
                program.window->CloseWith(3);
                program.window->EndUnasked(); // a terminal that is closed sends more than one signal
                question.reject();            // as the end of the event loop does
            });
            program.Action(action)->trigger();
            QVERIFY(!closed.isEmpty());
            QCOMPARE(closed[0][0].toInt(), 3);
            QVERIFY(QFile::exists(QString(action) + "_unsaved.vpf"));
            QVERIFY(!QFile::exists(QString(action) + "_unsaved2.vpf"));
        }
    }

    /// A script has left the boxes off.
    void EditsByHandGoOnlyWhenAskedOrAreKept_data()
    {
        QTest::addColumn<QString>("way");
        QTest::addColumn<bool>("byHand"); // else a script has made them
        QTest::addColumn<QString>("outcome");
        const auto row = [](const char *way, bool byHand, const char *outcome) {
            QTest::addRow("%s, edits by %s", way, byHand ? "hand" : "a script") << way << byHand << outcome;
        };
        row("menu", true, "asked");
        row("menu", false, "asked");
        row("menu without questions", true, "kept");
        row("menu without questions, opens nothing", true, "open");
        row("window's close button", true, "asked");
        row("close_project", true, "kept");
        row("close_project", false, "gone");
        row("open_project other.vpf", true, "kept");
        row("new_project rtl another . ZP-A", true, "kept");
        row("open_project nosuch.vpf", true, "open");
        row("exit", true, "kept");
        row("exit", false, "gone");
        row("SIGTERM", true, "kept");
        row("request of an appliance", true, "asked");
    }
    void EditsByHandGoOnlyWhenAskedOrAreKept()
    {
        QFETCH(const QString, way);
        QFETCH(const bool, byHand);
        Program program;
        QCOMPARE(program.Create("other"), 0);
        QCOMPARE(program.Create("demo"), 0);
        AppPersistentSettings().setValue("OnClose/Confirm", !way.contains("without questions"));
        QTest::mouseClick(program.Page(), Qt::LeftButton);
        if (byHand || way == "menu")
            program.project.Debugged().coreInsertion.SetEcoId(7);

        bool asked = false;
        const DialogUser<SaveChangesDialog> user([&](SaveChangesDialog &question) {
            asked = true;
            question.reject();
        });
        const DialogUser<QFileDialog> changesMind(&QDialog::reject);
        const QSignalSpy closed(program.window.get(), &MainWindow::Closed);
        if (way.startsWith("menu")) {
            const char *const entry = way.contains("opens") ? "action_Open_Project" : "action_Close_Project";
            auto *const menu = program.window->findChild<QMenu *>("menuFile");
            menu->popup({});
            QTest::mouseClick(menu, Qt::LeftButton, {}, menu->actionGeometry(program.Action(entry)).center());
        } else if (way == "window's close button") {
            QCloseEvent close;
            QSpontaneKeyEvent::setSpontaneous(&close);
            qApp->notify(program.window.get(), &close);
        } else if (way == "SIGTERM") {
            WorkFor::SetBoxes(true);
            program.window->EndUnasked();
        } else if (way == "request of an appliance") {
            WorkFor::SetBoxes(true);
            emit program.vantel->ReqAppClose();
        } else {
            // Who clicks meanwhile can only answer the script.
            QTimer::singleShot(0, &program.neighbours.scriptRoot,
                               [&] { QTest::mouseClick(program.Page(), Qt::LeftButton); });
            program.Run("select_insertion; set_instance_name other; " + way);
        }
        if (way == "exit")
            EVENTUALLY_EQUAL(closed.count(), 1);

        MainAppCfgDB copy;
        const bool kept = QFile::exists("demo_unsaved.vpf");
        if (kept) {
            QCOMPARE(copy.Read(folder->filePath("demo_unsaved.vpf"), true, false), 0);
            QCOMPARE(copy.Debugged().coreInsertion.EcoId(), 7);
            QVERIFY(copy.Debugged().coreInsertion.RunInsertion()->IpInstanceName() != "other");
            EVENTUALLY(Content("demo_CC.vpf.html").contains("demo_unsaved.vpf"));
        }
        const bool isOpen = program.project.Debugged().coreInsertion.EcoId() == 7 && closed.isEmpty();
        QTEST(QString(asked ? "asked" : kept ? "kept" : isOpen ? "open" : "gone"), "outcome");
        QCOMPARE(isOpen, asked || way.contains("nosuch") || way.contains("opens"));
        if (way == "close_project") { // who comes back is told
            QCOMPARE(program.window->LoadProjectFile("demo.vpf", {}), 0);
            QCOMPARE(program.Log().contains("Changes that weren't saved are kept"), kept);
        }
    }

    /// What scripts and signals have left stays, and so does a copy with which somebody has gone on.
    void WhoDoesntWantToBeAskedHasOnlyTheLastChanges()
    {
        Program program;
        QCOMPARE(program.Create("demo"), 0);
        quint16 edit = 0;
        const auto copiesAfter = [&](WorkFor::Cause cause) {
            program.window->LoadProjectFile("demo.vpf", {});
            QTest::mouseClick(program.Page(), Qt::LeftButton);
            program.project.Debugged().coreInsertion.SetEcoId(++edit);
            const WorkFor closing(cause);
            program.window->CloseProject(false);
            return QDir().entryList({"demo_unsaved*.vpf"}).size();
        };
        QCOMPARE(copiesAfter(WorkFor::Script), 1);
        QCOMPARE(copiesAfter(WorkFor::Click), 2);
        QCOMPARE(copiesAfter(WorkFor::Click), 3); // who goes back to the former one finds it
        QCOMPARE(copiesAfter(WorkFor::Click), 3);
        QCOMPARE(program.window->LoadProjectFile("demo_unsaved2.vpf", {}), 0);
        QCOMPARE(program.project.Debugged().coreInsertion.EcoId(), edit);
        QCOMPARE(program.window->SaveProjectFile(), 0);
        QCOMPARE(copiesAfter(WorkFor::Click), 4);
    }

    void TheWindowComesBackWhenItsConsoleIsNeeded()
    {
        const AutomationClient client;
        for (const QStringList &arguments : {QStringList(), QStringList{client.Option()}}) {
            Program program(NoAppliance, arguments);
            EVENTUALLY(program.window->isVisible());
            program.Run("hide_gui");
            QCOMPARE(program.window->isVisible(), arguments.isEmpty());
        }
    }

    /// Another window has saved the project. Nobody holds up a script.
    void WhoeverClicksIsAskedBeforeAnothersVersionGoes_data()
    {
        QTest::addColumn<QString>("way");
        QTest::addColumn<bool>("agrees");
        QTest::newRow("Save, No") << "action_Save_Project" << false;
        QTest::newRow("Save, Yes") << "action_Save_Project" << true;
        QTest::newRow("Save As, Yes") << "action_Save_Project_As" << true;
        QTest::newRow("Close, No") << "action_Close_Project" << false;
        QTest::newRow("Close, Yes") << "action_Close_Project" << true;
    }
    void WhoeverClicksIsAskedBeforeAnothersVersionGoes()
    {
        QFETCH(const QString, way);
        QFETCH(const bool, agrees);
        AppPersistentSettings().setValue("OnClose/Confirm", false);
        AppPersistentSettings().setValue("OnClose/SaveProject", true);
        Program program;
        program.Create("demo");
        WorkFor::SetBoxes(true);
        const DialogUser<QFileDialog> user(
            [](QFileDialog &dialog) { QMetaObject::invokeMethod(&dialog, "accept"); });
        const auto titleOfBox = [&] {
            const BoxAnswer box(agrees ? QMessageBox::Yes : QMessageBox::No);
            const WorkFor click(WorkFor::Click);
            program.Action(way.toLatin1())->trigger();
            return box.title;
        };
        program.project.Debugged().coreInsertion.SetEcoId(7);
        WriteFile("demo.vpf", "another's");
        QCOMPARE(titleOfBox(), "Project File Has Changed");
        QCOMPARE(Content(agrees ? "demo.vpf.old" : "demo.vpf"), "another's");
        QCOMPARE(program.window->GetProjectFile().isEmpty(), agrees && way == "action_Close_Project");
        if (way != "action_Save_Project")
            return;

        WriteFile("demo.vpf", "another's again");
        program.Run("save_project");
        QCOMPARE(Content(agrees ? "demo.vpf.old2" : "demo.vpf.old"), "another's again");
        QCOMPARE(titleOfBox(), ""); // the script's version is its own
        QVERIFY(QFile::remove("demo.vpf"));
        QCOMPARE(titleOfBox(), "");
    }

    void AsksBeforeItReplacesTheCompletedName_data()
    {
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("existing");
        QTest::newRow("as it is") << "other.vpf"
                                  << "other.vpf";
        QTest::newRow("no extension") << "other"
                                      << "other.vpf";
        QTest::newRow("another extension") << "other.txt"
                                           << "other.txt.vpf";
    }
    void AsksBeforeItReplacesTheCompletedName()
    {
        QFETCH(QString, typed);
        QFETCH(QString, existing);
        Program program;
        program.Create("demo");
        QFile file(existing);
        QVERIFY(file.open(QIODevice::WriteOnly));
        file.write("precious");
        file.close();

        WorkFor::SetBoxes(true);
        BoxAnswer no(QMessageBox::No);
        bool typedAlready = false;
        QTimer user;
        connect(&user, &QTimer::timeout, &user, [&] {
            auto *dialog = qobject_cast<QFileDialog *>(QApplication::activeModalWidget());
            if (!dialog)
                return;
            if (std::exchange(typedAlready, true)) {
                dialog->reject();
                return;
            }
            dialog->findChild<QLineEdit *>("fileNameEdit")->setText(typed);
            QMetaObject::invokeMethod(dialog, "accept");
        });
        user.start(20);
        bool saved = true;
        program.window->SaveProjectFileAs(&saved);
        QCOMPARE(no.count, 1);
        QVERIFY(!saved);
        QCOMPARE(Content(existing), "precious");
    }

    /// Also where the list of completions takes the focus from the field.
    void SavesAsWhatIsTyped_data()
    {
        QTest::addColumn<bool>("wholePath");
        QTest::newRow("name") << false;
        QTest::newRow("path") << true;
    }
    void SavesAsWhatIsTyped()
    {
        QFETCH(const bool, wholePath);
        Program program;
        for (const char *name : {"demo", "other"})
            QCOMPARE(program.Create(name), 0);
        QVERIFY(QDir().mkpath("demo")); // for captures
        WorkFor::SetBoxes(true);
        const BoxAnswer yes(QMessageBox::Yes);
        const DialogUser<QFileDialog> user([&](QFileDialog &dialog) {
            QWidget completions;
            completions.show();
            completions.activateWindow();
            QVERIFY(QTest::qWaitForWindowActive(&completions));
            auto *const field = dialog.findChild<QLineEdit *>("fileNameEdit");
            field->selectAll();
            QTest::keyClicks(field, wholePath ? folder->filePath("demo.vpf") : "demo.vpf");
            QTest::keyClick(field, Qt::Key_Return);
            if (dialog.isVisible()) // it has gone elsewhere
                dialog.reject();
        });
        bool saved = false;
        QCOMPARE(program.window->SaveProjectFileAs(&saved), 0);
        QVERIFY(saved);
        QCOMPARE(program.window->GetProjectFile(), folder->filePath("demo.vpf"));
    }

    void ClosingAsksForAWayOutWhenTheSaveFails_data()
    {
        QTest::addColumn<bool>("goOn");
        QTest::newRow("keep the window") << false;
        QTest::newRow("drop the changes") << true;
    }
    void ClosingAsksForAWayOutWhenTheSaveFails()
    {
        QFETCH(bool, goOn);
        AppPersistentSettings().setValue("OnClose/Confirm", false);
        AppPersistentSettings().setValue("OnClose/SaveProject", true);
        const VivadoStandIn tool;
        AutomationClient client;
        Program program(NoAppliance, {client.Option()});
        program.Create("demo");
        QVERIFY(tool.Link(*program.vivado));
        EVENTUALLY(program.Log().contains("Python interface started"));
        client.Listen();
        EVENTUALLY(client.heard.contains("started"));
        program.project.Debugged().coreInsertion.SetEcoId(7);
        QVERIFY(QFile::remove("demo.vpf"));
        QVERIFY(QDir().mkdir("demo.vpf")); // can't be written

        QSignalSpy closed(program.window.get(), &MainWindow::Closed);
        Datagrams tools;
        WorkFor::SetBoxes(true);
        QStringList boxes;
        QTimer user;
        connect(&user, &QTimer::timeout, &user, [&] {
            auto *box = qobject_cast<QMessageBox *>(QApplication::activeModalWidget());
            if (!box)
                return;
            boxes += box->windowTitle();
            QAbstractButton *ok = box->button(QMessageBox::Ok);
            (ok ? ok : box->button(goOn ? QMessageBox::Yes : QMessageBox::No))->click();
        });
        user.start(1);
        QCOMPARE(program.window->close(), goOn);
        QCOMPARE(boxes, QStringList({"Project file error", "Project Not Saved"}));
        QCOMPARE(closed.count(), goOn ? 1 : 0);
        QCOMPARE(program.vivado->IsLinked(), !goOn);
        EVENTUALLY(tools.Heard(LinkDatagram::closed) == goOn && client.heard.contains("closed") == goOn);

        // Without boxes nobody could answer: a script ends the program, and nothing else does.
        WorkFor::SetBoxes(false);
        QCOMPARE(program.window->close(), goOn);
        const WorkFor script(WorkFor::Script);
        QVERIFY(program.window->close());
    }

    void FollowsTheCommandLine()
    {
        StartServer();
        WriteFile("demo.vpf", Content(ExampleProject()));
        const VivadoStandIn tool;
        const AutomationClient client;
        Datagrams tools;
        Program program(LocalProbe, {"-project", "demo.vpf", "-ip_addr", "127.0.0.1", "-port_nr",
                                     QString::number(tool.Port()), client.Option()});
        EVENTUALLY(tools.Heard(LinkDatagram::started));
        // The link's first signals arrive, too.
        EVENTUALLY(program.vivado->IsLinked() && !program.ToolTip("vivado_label").isEmpty() &&
                   program.Log().contains(program.ToolTip("vivado_label")));

        EVENTUALLY(program.window->isVisible());
        QCOMPARE(program.window->GetProjectFile(), folder->filePath("demo.vpf"));
        QVERIFY(RecentCfgFiles().GetFiles().isEmpty());
        EVENTUALLY(
            program.Log().contains("Python interface started on port " + client.Option().section(':', 1)));
        EVENTUALLY(Calls("SendProjectFile") == 1);
    }

    void TakesTheOfferOfAVendorTool()
    {
        const VivadoStandIn tool;
        Datagrams tools;
        Program program;
        LinkDatagram{LinkDatagram::offer, tool.Port()}.SendTo(LinkDatagram::programsPort);
        EVENTUALLY(tools.Heard(LinkDatagram::yes, tool.Port()) && program.vivado->IsLinked());
        QVERIFY(!program.Log().contains("Python interface")); // nobody has asked for it
    }

    void LogsWhatWasSaidBeforeItStood()
    {
        CurrentProject project;
        LogWindow log;
        Neighbours neighbours(project);
        emit UserFeedback::GetInstance()->ShowLogMessage("From before the window.");
        const MainWindow window(project, log, neighbours, MainAppArgParser({"test"}));
        QVERIFY(!window.isVisible()); // first the command line's project is loaded
        EVENTUALLY(window.findChild<ZemLogWidget *>()->toPlainText().contains("From before the window."));
    }

    void StaysHiddenWhenHeadless()
    {
        QVERIFY(QDir().mkdir("work") && QDir::setCurrent("work")); // the list of ports lies beside it
        const QString uuid = "{7b0b3e0c-6a67-4a5b-9f2e-0d2f8f0c1a11}";
        Program program(NoAppliance, {"-ui_mode", "headless", "-console_uuid", uuid});
        EVENTUALLY(program.Log().contains("Python interface (UUID=" + uuid + ") started"));
        QVERIFY(!program.window->isVisible());
        QCOMPARE(program.Create("demo"), 0);
        program.project.Debugged().coreInsertion.SetEcoId(7);
        QSignalSpy closed(program.window.get(), &MainWindow::Closed);
        emit program.vantel->ReqAppClose();
        QCOMPARE(closed.count(), 1);
    }

    /// It would have one entry, to hide the tool bar.
    void BarsHaveNoContextMenu()
    {
        Program program;
        for (QWidget *bar : {program.window->findChild<QWidget *>("mainToolBar"),
                             static_cast<QWidget *>(program.window->menuBar())}) {
            const QPoint place = bar->rect().center();
            QContextMenuEvent rightClick(QContextMenuEvent::Mouse, place, bar->mapToGlobal(place));
            QCoreApplication::sendEvent(bar, &rightClick);
            QVERIFY2(!QApplication::activePopupWidget(), bar->metaObject()->className());
        }
    }

    /// Also on the tab that is shown already.
    void AClickOnTheConsolesTabLetsTheUserType()
    {
        Program program;
        auto *const tabs = program.window->findChild<QTabWidget *>("tabWidget");
        for (int click = 0; click < 2; ++click) {
            program.window->menuBar()->setFocus();
            QTest::mouseClick(tabs->tabBar(), Qt::LeftButton, {}, tabs->tabBar()->tabRect(1).center());
            QCOMPARE(program.window->focusWidget(), tabs->widget(1)->focusProxy());
        }
    }

    void TakesLeaveInOrder()
    {
        StartServer();
        const VivadoStandIn tool;
        QStringList gone;
        {
            Program program(LocalProbe);
            OpenExample(program);
            QVERIFY(tool.Link(*program.vivado));
            const std::pair<QObject *, const char *> watched[] = {
                {&program.neighbours.pythonIntf, "automation"},
                {&program.neighbours.tclConsole, "console"},
                {program.captures, "captures"},
                {program.vantel->getVantelClient(), "appliance"},
                {program.vivado, "vendor tool"}};
            for (const auto &[object, name] : watched)
                connect(object, &QObject::destroyed, [&gone, name = name] { gone += name; });
            program.window.reset();
            QCOMPARE(Calls("CloseProjectFile"), 1);
            QVERIFY(!program.vivado->IsLinked());
            QVERIFY(!program.debugging->findChild<DesignDebuggingSingleCaptureUnit *>());
            QCOMPARE(gone, QStringList());
        }
        QCOMPARE(gone, QStringList({"automation", "console", "captures", "appliance", "vendor tool"}));
    }

    void PagesFollowTheProject()
    {
        StartServer();
        Program program(LocalProbe);
        QVERIFY(program.Page() != program.debugging);
        program.Create("demo");
        QCOMPARE(program.Page(), program.debugging);

        QCOMPARE(program.window->LoadProjectFile("demo.vpf", MainWindow::SendNow), 0);
        QCOMPARE(program.debugging->SelectCaptureUnitByName("Capture Unit 1"), 0);
        IPTree &units = *program.insertion->GetCaptureUnits()->GetTree();
        QCOMPARE(units.AddCaptureUnit("second"), 0);
        QCOMPARE(program.project.DesignDebugging()->NrOfCaptureUnits(), 2);
        emit program.vantel->SendProjectFile("demo.vpf");
        QString selected;
        units.GetCaptureUnitName(selected);
        QCOMPARE(selected, "second"); // a script goes on where it was

        program.Action("action_Core_Insertion")->trigger();
        QCOMPARE(program.Page(), program.insertion);
        emit program.debugging->RequestSelect();
        QCOMPARE(program.Page(), program.debugging);
        QCOMPARE(program.debugging->SelectCaptureUnitByName("second"), 0);

        program.window->CloseProject(false);
        QCOMPARE(program.debugging->SelectCaptureUnitByName("second"), -1);
        QCOMPARE(program.debugging->SelectCaptureUnitByName("Capture Unit 1"), 0);
        QCOMPARE(units.GetAllCaptureUnits(), "\"Capture Unit 1\"");
        QVERIFY(program.Page() != program.debugging);

        QFile file("debug_only.vpf");
        QVERIFY(file.open(QIODevice::WriteOnly));
        file.write("<Cfg><CoreInsertion Enable='false'/></Cfg>");
        file.close();
        QCOMPARE(program.window->LoadProjectFile("debug_only.vpf", {}), 0);
        emit program.insertion->SelectCoreInsertion();
        emit program.vantel->VantelConnected(true);
        QCOMPARE(program.Page(), program.debugging); // the one page for such a project
        QVERIFY(!program.Action("action_Core_Insertion")->isEnabled());
    }

    void BringsCapturesTogether()
    {
        StartServer();
        Program program(LocalProbe);
        OpenExample(program);
        DesignDebugging &page = *program.debugging;
        QCOMPARE(page.SelectCaptureUnitByName("Counter"), 0);
        const CaptureSettingsWidget &panel = *page.GetCaptureUnit()->CaptureSettings();
        const QWidget &runIcon = *panel.findChild<QWidget *>("triggerRun_label");
        EVENTUALLY(runIcon.isEnabled() && panel.Ranges().getSuccess());
        const CaptureTarget target =
            *program.project.DesignDebugging()->CaptureUnitSettingsByIndex(0)->getCaptureTarget();

        const std::pair<const char *, std::function<void()>> requests[] = {
            {"CaptureRanges", [&] { emit program.connection->ProjectFileSent(); }},
            {"CaptureRanges", [&] { emit program.scriptConnection->ProjectFileSent(); }},
            {"SetCaptureConfig", [&] { program.captures->Configure(target); }},
            {"CaptureStartStop", [&] { program.captures->Stop(target); }},
            {"DownloadStartStop", [&] { program.captures->Download(target); }},
            {"DownloadStartStop", [&] { program.captures->CancelDownload(target); }},
            {"EncodeStartStop", [&] { program.captures->CancelEncoding(target); }},
            {"DeleteCapture", [&] { program.captures->Delete(target, true); }},
            {"CaptureStartStop", [&] { page.GetCaptureUnit()->CaptureSettings()->StartCapture(); }},
        };
        for (const auto &request : requests) {
            const qsizetype before = Calls(request.first);
            request.second();
            EVENTUALLY(Calls(request.first) > before);
        }
        EVENTUALLY(panel.Status() == "Done" && runIcon.isEnabled());

        const auto askedFor = [before = Calls("CaptureRanges"), this] {
            return Calls("CaptureRanges") - before;
        };
        for (const bool session : {false, true}) {
            emit program.vantel->SessionConnected(session);
            emit program.connection->ProjectFileSent();
        }
        EVENTUALLY(askedFor() == program.project.Debugged().coreInsertion.CaptureUnits()->NrOfCaptureUnits());

        CaptureConfigVantel found;
        found.setTransferMode(CaptureConfigVantel::Burst);
        found.setNrOfCaptures(1);
        found.setSamplesPerCapture(1024);
        found.setTriggerPosition(77);
        emit program.connection->StartStateTracking(target, found);
        QCOMPARE(panel.TriggerPosition(), 77);
        EVENTUALLY(runIcon.isEnabled());
        found.setTriggerPosition(78);
        emit program.scriptConnection->StartStateTracking(target, found);
        QCOMPARE(panel.TriggerPosition(), 78);
        EVENTUALLY(runIcon.isEnabled());
        CfgDBWaveViewer &waves = *program.project.DesignDebugging()->WaveViewers()[0];
        waves.SetSdfFile("on the appliance.rsdf", true);
        waves.SetOpenSdfFile(true);
        emit program.vantel->PreCloseConnection("another", 0);
        emit program.Irq()->IpLinkState(0, false, "another");
        QVERIFY(runIcon.isEnabled() && waves.OpenSdfFile());
        emit program.vantel->PreCloseConnection(target.getDeviceSerialNr(), 0);
        QVERIFY(!runIcon.isEnabled() && !waves.OpenSdfFile());

        emit program.captures->Log("from the captures", ZemLog::Info, false);
        emit program.debugging->Log("from the page", ZemLog::Info, false);
        emit program.insertion->Log("from the other page", ZemLog::Info, false);
        for (const char *line : {"from the captures", "from the page", "from the other page"})
            QVERIFY2(program.Log().contains(line), line);
    }

    void ObeysScripts()
    {
        StartServer();
        Program program(LocalProbe);
        program.Create("demo");
        QCOMPARE(program.Answer("get_property", "project.changed"), "false");
        program.project.Debugged().coreInsertion.SetEcoId(7);
        QCOMPARE(program.Answer("get_property", "project.changed"), "true");
        const QString path = folder->filePath("demo.vpf");
        QCOMPARE(program.Answer("execute", "project.save"), "Successfully saved project file '" + path + "'");
        QCOMPARE(program.Answer("execute", "project.save_as", {"missing/x"}),
                 "Failed to save project file 'missing/x'\nFailed to open project file in write mode.\n" +
                     folder->filePath("missing/x.vpf") +
                     "\nNo such file or directory\nMessage id : 0x80010001");
        QCOMPARE(program.Answer("execute", "project.close"), "Project closed.");
        QVERIFY(program.window->GetProjectFile().isEmpty());
        const qsizetype sentBefore = Calls("SendProjectFile");
        QCOMPARE(program.Answer("execute", "project.open", {path}),
                 "Successfully loaded project file '" + path + "'");
        QCOMPARE(Calls("SendProjectFile"), sentBefore + 1); // before the script goes on
        QCOMPARE(program.Answer("execute", "project.paint"),
                 "Command 'execute' is not supported for context 'project.paint'.");
        QCOMPARE(program.Answer("execute", "kitchen"), "Unknown context \"kitchen\"");

        program.project.Plan().coreInsertion.SetEcoId(8);
        emit program.scriptConnection->SaveProjectFile();
        QVERIFY(!program.window->ProjectFileChanged());

        QSignalSpy closed(program.window.get(), &MainWindow::Closed);
        QCOMPARE(program.Answer("execute", "close"), "Closing...");
        QCOMPARE(closed.count(), 0); // the script has its answer first
        EVENTUALLY_EQUAL(closed.count(), 1);
    }

    void TellsThePanelOnlyWhileItIsOpen()
    {
        StartServer();
        Program program(LocalProbe);
        OpenExample(program);
        int told = 0;
        const auto tell = [&] {
            for (const ZemCmd::ThreadType thread : {ZemCmd::GuiThread, ZemCmd::QueueThread}) {
                VtCmdVantelConnection command(thread);
                command.setUpdateUi(true);
                program.neighbours.cmdHandlerUi.Handle(&command);
                told += command.getHandled();
            }
        };
        connect(program.connection, &VantelConnection::ProjectFileSent, tell);
        emit program.vantel->SendProjectFile({});
        QCOMPARE(told, 1);
        tell();
        QCOMPARE(told, 1);
    }

    void AnswersTheThreadThatWaits()
    {
        StartServer();
        Program program(LocalProbe);
        OpenExample(program);
        QCOMPARE(program.ToolTip("fpgaLink_label"), "The link with Zembrel IP is up.");
        QVERIFY(server->Tell("--refuse SendProjectFile")); // what fails is answered, too
        std::atomic<int> answers = 0;
        std::jthread probeServer([&] {
            answers += RunInGuiThread([&] { emit program.vantel->SendProjectFile("demo.vpf"); });
            answers += RunInGuiThread([&] { emit program.vantel->PreCloseConnection({}, 0); });
        });
        EVENTUALLY_EQUAL(answers.load(), 2);
        probeServer.join();
        QCOMPARE(Calls("SendProjectFile"), 2);
        QCOMPARE(program.ToolTip("fpgaLink_label"), "The link with Zembrel IP is down.");
        QVERIFY(!Status(VolatileKeys::IpConnected));
    }

    void NoBoxHoldsUpTheThreadThatWaits()
    {
        StartServer();
        Program program(LocalProbe);
        OpenExample(program);
        // Without capture memory it is given some, and saved.
        UnitLinkMemoryManagement(&program.project).UpdateMemoryAllocation({});
        QVERIFY(QFile::remove("demo.vpf"));
        QVERIFY(QDir().mkdir("demo.vpf")); // can't be written
        WorkFor::SetBoxes(true);
        std::atomic<bool> answered = false;
        const QDeadlineTimer limit(patience / 2);
        QTimer user; // closes the box when the thread has gone on, or is late
        int boxes = 0;
        connect(&user, &QTimer::timeout, &user, [&] {
            auto *box = qobject_cast<QMessageBox *>(QApplication::activeModalWidget());
            if (box && (answered || limit.hasExpired())) {
                ++boxes;
                box->accept();
            }
        });
        user.start(1);
        std::jthread probeServer(
            [&] { answered = RunInGuiThread([&] { emit program.vantel->SendProjectFile("demo.vpf"); }); });
        EVENTUALLY(boxes == 2); // neither written nor read
        probeServer.join();
        QVERIFY(!limit.hasExpired());
    }

    void WhatTheProbeAddsDoesNotReplaceAnothersVersion()
    {
        StartServer();
        Program program(LocalProbe);
        OpenExample(program);
        const auto getsMemory = [&] {
            UnitLinkMemoryManagement memory(&program.project);
            memory.UpdateMemoryAllocation({});
            emit program.vantel->SendProjectFile("demo.vpf");
            return memory.GetMemConfigInMBytes().value(0) != 0;
        };
        WriteFile("demo.vpf", "another's");
        QVERIFY(getsMemory());
        QCOMPARE(Content("demo.vpf"), "another's");
        QVERIFY(QFile::remove("demo.vpf"));
        QVERIFY(getsMemory());
        QVERIFY(QFile::exists("demo.vpf"));
    }

    void FollowsTheProbe()
    {
        StartServer({"--probe", "off"});
        Program program(LocalProbe);
        EVENTUALLY(Status(VolatileKeys::VantelConnected) && program.Log().contains("No USB device detected"));
        QVERIFY(!Status(VolatileKeys::RuvirConnected)); // the local server runs also without a probe
        QVERIFY(program.Action("action_Open_Project")->isEnabled());

        QVERIFY(server->Tell("--probe on"));
        const QRegularExpression found(
            R"(Found USB device \(name : Simulated Ruvir.*, vendorId : 0x0000\w{4}, productId : 0x0000\w{4}\))");
        EVENTUALLY(program.Log().contains(found));
        QCOMPARE(program.ToolTip("ruvirDetected_label"), "Zembrel Ruvir is connected.");

        OpenExample(program);
        QVERIFY(!program.Action("action_Open_Project")->isEnabled());
        // Late news must not close the next project.
        emit program.vantel->UsbRuvirUsed(false, true);
        emit program.vantel->UsbRuvirUsed(false, false);
        QVERIFY(program.vantel->IsRuvirUsed());
        QCOMPARE(Calls("CloseProjectFile"), 0);

        QVERIFY(server->Tell("--probe off"));
        EVENTUALLY(program.Log().contains("Detached USB device (name : Simulated Ruvir"));
        QVERIFY(!Status(VolatileKeys::RuvirConnected));
        EVENTUALLY(program.Action("action_Open_Project")->isEnabled());
    }

    void TakesTheApplianceForItsProbe()
    {
        Program program;
        emit program.vantel->VantelConnected(true);
        QVERIFY(program.Action("action_Open_Project")->isEnabled()); // the login has outlasted a project
        QCOMPARE(program.Create("demo"), 0);
        QVERIFY(Status(VolatileKeys::RuvirUsed));
        QVERIFY(!program.Action("action_Open_Project")->isEnabled());
        emit program.vantel->VantelConnected(false);
        QVERIFY(!Status(VolatileKeys::RuvirConnected));
        QVERIFY(program.Action("action_Open_Project")->isEnabled());
    }

    void OffersToReconnectALinkThatStaysDown()
    {
        StartServer();
        AutomationClient client;
        Program program(LocalProbe, {client.Option()});
        OpenExample(program);
        VtCfgLogicalUnit &unit =
            *program.vantel->getVantelClient()->CurrentLink()->HeldSession()->LogicalUnitByIndex(0);
        unit.addConnectorId({3, 2}); // only the first is named
        const auto [slot, connector] = unit.getConnectorIds().first();
        const QString link = QString("link %1.%2 ").arg(slot).arg(connector);
        client.Listen();
        EVENTUALLY(client.heard.contains("started"));

        auto *reconnect = program.window->findChild<QPushButton *>("reconnectFpga_pushButton");
        const struct {
            bool linkUp;
            bool offered;
        } reports[] = {{false, false}, {false, true},  {true, false},
                       {true, false},  {false, false}, {false, true}};
        for (const auto &report : reports) {
            emit program.Irq()->IpLinkState(0, report.linkUp);
            QCOMPARE(reconnect->isEnabled(), report.offered);
            QCOMPARE(reconnect->isHidden(), !report.offered);
        }
        reconnect->click();
        QVERIFY(!reconnect->isEnabled());
        QCOMPARE(Calls("SendProjectFile"), 2);
        // Clients hear only of changes. The last is the probe's own.
        EVENTUALLY_EQUAL(client.heard,
                         QStringList({"started", link + "down", link + "up", link + "down", link + "up"}));
        QVERIFY(program.Log().contains("Trying to reconnect to the FPGA..."));
    }

    void ChecksTheDebugCore_data()
    {
        QTest::addColumn<int>("projectEco");
        QTest::addColumn<bool>("sameIp");
        QTest::addColumn<bool>("ecoCompatible");
        QTest::addColumn<bool>("sameEco");
        QTest::addColumn<QString>("complaint");
        QTest::newRow("fits, no change expected") << 0 << true << false << false << "";
        QTest::newRow("fits") << 2 << true << true << true << "";
        QTest::newRow("other core") << 0 << false << true << true << "The detected IP doesn't match";
        QTest::newRow("too old for changes") << 2 << true << false << false << "is not ECO compatible";
        QTest::newRow("other change") << 2 << true << true << false << "The detected ECO Id doesn't match";
    }
    void ChecksTheDebugCore()
    {
        QFETCH(int, projectEco);
        QFETCH(bool, sameIp);
        QFETCH(bool, ecoCompatible);
        QFETCH(bool, sameEco);
        QFETCH(QString, complaint);
        Program program;
        program.project.Debugged().coreInsertion.SetEcoId(quint16(projectEco));
        emit program.Irq()->IpInfo(0, sameIp, "{ip}", ecoCompatible, sameEco,
                                   quint16(sameEco ? projectEco : 5), "{project}", quint16(projectEco));
        QCOMPARE(Status(VolatileKeys::IpValidId), complaint.isEmpty());
        QVERIFY(program.Log().contains(complaint));
        QCOMPARE(program.Log().contains("detected"), complaint.startsWith("The detected"));
    }

    void TheTipOfTheCoreTellsWhatIsWrong()
    {
        Program program;
        const auto tip = [&] {
            auto *icon = program.window->findChild<QLabel *>("validIp_label");
            QHelpEvent hover(QEvent::ToolTip, {}, {});
            QCoreApplication::sendEvent(icon, &hover);
            return icon->toolTip();
        };
        const QUuid uuid = QUuid::createUuid();
        program.project.Debugged().coreInsertion.SetUuid(uuid);
        QCOMPARE(tip(), "The connected IP is not valid.");
        emit program.Irq()->IpInfo(0, true, uuid.toString(), false, true, 0, uuid.toString(), 0);
        QCOMPARE(tip(), "The connected IP is valid.");
        emit program.Irq()->IpInfo(0, true, uuid.toString(), true, false, 3, uuid.toString(), 0);
        const QString remark = "has had an ECO that this project doesn't know";
        QVERIFY2(tip().startsWith("The connected IP is valid.\n") && tip().contains(remark),
                 qPrintable(tip()));
        QVERIFY(program.Log().contains(remark));
        const QString other = QUuid::createUuid().toString();
        emit program.Irq()->IpInfo(0, false, other, true, true, 0, uuid.toString(), 0);
        QVERIFY2(tip().startsWith("The connected IP is not valid.\n") && tip().contains(other),
                 qPrintable(tip()));
    }

    /// A link that flaps reports a core at any moment, also while the pages change.
    void TheInsertionPagesShowThePlanWhateverIsReported()
    {
        Program program;
        QCOMPARE(program.Create("demo"), 0);
        MainAppCfgDB &project = program.project;
        IPTree &units = *program.insertion->GetCaptureUnits()->GetTree();
        const struct {
            QUuid uuid = QUuid::createUuid();
            QString unit;
        } cores[] = {{.unit = "first"}, {.unit = "second"}};
        project.Archives()->SetMaxArchives(5);
        for (const auto &core : cores) {
            ProjectSections built = project.Plan();
            built.coreInsertion.SetUuid(core.uuid);
            built.coreInsertion.CaptureUnits()->CaptureUnitByIndex(0)->SetName(core.unit);
            project.States().IsInserted(built);
        }

        int reports = 0;
        const auto report = [&] {
            const QString uuid = cores[++reports % 2].uuid.toString();
            emit program.Irq()->IpInfo(0, true, uuid, true, true, 0, uuid, 0);
        };
        auto *pages = program.window->findChild<QStackedWidget *>("stackedWidget");
        connect(pages, &QStackedWidget::currentChanged, &program.current, report);
        QString planned = units.GetAllCaptureUnits();
        for (int round = 0; round < 4; ++round) {
            if (round >= 2) // one more, so that each core has its turn on both pages
                report();
            program.Action("action_Core_Insertion")->trigger();
            QCOMPARE(program.Page(), program.insertion);
            QCOMPARE(units.GetAllCaptureUnits(), planned);
            const QString added = QString("added %1").arg(round);
            QCOMPARE(units.AddCaptureUnit(added), 0);
            planned += " \"" + added + '"';
            program.Action("action_Design_Debugging")->trigger();
            QCOMPARE(program.debugging->SelectCaptureUnitByName(cores[reports % 2].unit), 0);
            QCOMPARE(program.debugging->SelectCaptureUnitByName(added), -1);
        }
        QCOMPARE(project.Plan().coreInsertion.CaptureUnits()->NrOfCaptureUnits(), 5);
        QCOMPARE(program.window->SaveProjectFile(), 0);
        QCOMPARE(program.window->LoadProjectFile("demo.vpf", {}), 0);
        QCOMPARE(units.GetAllCaptureUnits(), planned);
    }

    void TakesUpTheArchiveOfTheDebugCore()
    {
        StartServer();
        Program program(LocalProbe);
        OpenExample(program);
        const auto target = [&] {
            return program.project.DesignDebugging()->CaptureUnitSettingsByIndex(0)->getCaptureTarget();
        };
        *target() = {};
        const QUuid uuid = QUuid::createUuid();
        ProjectSections core = program.project.Plan();
        core.coreInsertion.SetUuid(uuid);
        for (const quint16 ecoId : {3, 0, 4}) {
            core.coreInsertion.SetEcoId(ecoId);
            program.project.States().AddArchive(core, true);
        }
        MainAppCfgArchives &archives = *program.project.Archives();
        archives.Rename(*archives.RecordOf({uuid, 3}), "first");
        for (const quint16 current : {0, 4}) {
            program.project.States().IsReported({uuid, current});
            program.project.FollowCoreToDebug();
            emit program.Irq()->IpInfo(0, true, uuid.toString(), true, false, 3, uuid.toString(), current);
            QCOMPARE(program.project.Debugged().coreInsertion.EcoId(), 3);
        }
        QVERIFY(Status(VolatileKeys::IpValidId));
        QCOMPARE(target()->getLogicalUnit(), 101u); // aimed at the session that is held
        EVENTUALLY(program.Log().contains("Debugging goes on with the core \"first\", with IP uuid " +
                                          uuid.toString() + " and ECO ID 3."));
        QVERIFY(!program.Log().contains("doesn't match"));
    }

private:
    std::unique_ptr<QTemporaryDir> folder;
    std::unique_ptr<ZpServerProcess> server;
};

int main(int argc, char *argv[])
{
    Application application(argc, argv);
    QTEST_SET_MAIN_SOURCE_PATH
    MainWindowTest test;
    return QTest::qExec(&test, argc, argv);
}
#include "main_window_test.moc"
