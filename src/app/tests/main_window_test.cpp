#include "app/dialogs/recent_cfg_files.h"
#include "app/main_window.h"
#include "app/tests/neighbour_notes.h"
#include "appliance/cmd_handler_irq.h"
#include "applianceclient/commands/vt_cmd_connection.h"
#include "applianceclient/tests/standins/used_records.h"
#include "foundation/logging/user_feedback.h"
#include "foundation/settings/app_persistent_settings.h"
#include "foundation/settings/app_volatile_settings.h"
#include "foundation/tests/standins/box_answer.h"
#include "foundation/widgets/log_window.h"
#include "foundation/widgets/zem_msg_box.h"
#include "insertion/capture/capture_units.h"
#include "insertion/capture/ip_tree.h"

#include <QAbstractButton>
#include <QContextMenuEvent>
#include <QFileDialog>
#include <QLabel>
#include <QLineEdit>
#include <QMenuBar>
#include <QPlainTextEdit>
#include <QSignalSpy>
#include <QStackedWidget>
#include <QTemporaryDir>
#include <QTest>
#include <thread>

namespace
{

QString Status(const char *key) { return AppVolatileSettings::GetInstance()->Value(key).toString(); }

QByteArray Content(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray("no such file");
}

/// The program's window between neighbours that take notes.
struct Program {
    explicit Program(const QStringList &arguments = {}, bool localServer = true)
    {
        auto vantelNotes = std::make_unique<VantelNotes>(calls);
        auto connectionNotes = std::make_unique<ConnectionNotes>(calls, vantelNotes.get());
        vantelNotes->local = localServer;
        vantel = vantelNotes.get();
        connection = connectionNotes.get();
        Neighbours neighbours;
        neighbours.initClt = std::make_unique<InitNotes>(calls);
        neighbours.vivadoIntf = std::make_unique<VivadoNotes>(calls);
        neighbours.vantelIntf = std::move(vantelNotes);
        neighbours.vantelConnection = std::move(connectionNotes);
        neighbours.vantelConnectionHandler = std::make_unique<chVantelConnection>(&project, vantel);
        neighbours.captureControl = std::make_unique<CaptureNotes>(calls);
        neighbours.coreInsertion = std::make_unique<CoreInsertion>();
        neighbours.designDebugging = std::make_unique<DesignDebuggingNotes>(pageCalls);
        neighbours.tclConsole = std::make_unique<TclConsoleWidget>();
        QObject::connect(neighbours.tclConsole.get(), &QObject::destroyed,
                         [this] { calls += "console is gone"; });
        root = neighbours.scriptRoot.get();
        neighbours.pythonIntf = std::make_unique<PythonNotes>(calls);
        insertion = neighbours.coreInsertion.get();
        debugging = neighbours.designDebugging.get();
        captures = neighbours.captureControl.get();
        applianceScripts = neighbours.vantelConnectionHandler.get();
        emit UserFeedback::GetInstance()->ShowLogMessage("There is no window yet.");
        window = std::make_unique<MainWindow>(project, log, std::move(neighbours),
                                              MainAppArgParser(QStringList{"ZembrelDashboard"} + arguments));
    }

    int Create(const QString &name, const QString &folder = QDir::currentPath())
    {
        return window->CreateProject("netlist", name, folder, "ZP-C");
    }
    QAction *Action(const char *name) const { return window->findChild<QAction *>(name); }
    QString ToolTip(const char *indicator) const { return window->findChild<QLabel *>(indicator)->toolTip(); }
    QString Log() const { return window->findChild<QPlainTextEdit *>()->toPlainText(); }
    CmdHandlerIrq *Irq() const { return window->findChild<CmdHandlerIrq *>(); }
    QWidget *Page() const { return window->findChild<QStackedWidget *>("stackedWidget")->currentWidget(); }

    /// What a script gets for an answer.
    QString Answer(const char *verb, const char *context, const QString &argument = {}) const
    {
        ScriptCmd command(verb, context, argument);
        ScriptCmdReply reply;
        root->Handle(&command, &reply);
        return reply.getErrCode() == 0 ? reply.getReply() : reply.getErrMsg();
    }

    QStringList calls;
    QStringList pageCalls;
    VantelNotes *vantel;
    ConnectionNotes *connection;
    CoreInsertion *insertion;
    DesignDebugging *debugging;
    CaptureControl *captures;
    chVantelConnection *applianceScripts;
    chMain *root;
    MainAppCfgDB project;
    LogWindow log;
    std::unique_ptr<MainWindow> window;
};

} // namespace

class MainWindowTest : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        AppPersistentSettings().clear();
        ZemMsgBox::setShowDialogs(false);
        for (const char *key : {"Vantel/Connected", "Ruvir/Connected", "Ruvir/Used", "IP/ValidId"})
            AppVolatileSettings::GetInstance()->SetValue(key, false);
        folder = std::make_unique<QTemporaryDir>();
        QDir::setCurrent(folder->path());
    }
    void cleanup()
    {
        QDir::setCurrent("/");
        folder.reset();
    }

    void OpensWhatItSaved()
    {
        Program program;
        QCOMPARE(program.Create("demo"), 0);
        const QString path = folder->filePath("demo.vpf");
        QCOMPARE(program.window->GetProjectFile(), path);
        QCOMPARE(program.window->windowTitle(), "Zembrel Ruvir Client - " + path);
        QCOMPARE(Status("Project/Name"), "demo");
        QCOMPARE(Status("Project/FilePath"), path);
        QVERIFY(program.Action("action_Save_Project")->isEnabled());
        QTRY_VERIFY(QFile::exists(folder->filePath("demo_CC.vpf.html")));
        QCOMPARE(program.calls.last(), "send " + path);

        program.project.CoreInsertion()->SetEcoId(7);
        QVERIFY(program.window->ProjectFileChanged());
        QCOMPARE(program.window->SaveProjectFile(), 0);
        program.window->CloseProject(false);
        QCOMPARE(program.project.CoreInsertion()->EcoId(), 0);
        QCOMPARE(program.window->windowTitle(), "Zembrel Ruvir Client");
        QVERIFY(!program.Action("action_Save_Project")->isEnabled());

        QCOMPARE(program.window->LoadProjectFile("demo.vpf", MainWindow::AddToRecentFiles), 0);
        QCOMPARE(program.project.CoreInsertion()->EcoId(), 7);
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
        program.project.CoreInsertion()->CaptureUnits()->AddCaptureUnit(true);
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

    void OpeningAProjectChangesNothing()
    {
        const QFileInfoList projects = QDir(PROJECTS).entryInfoList({"*.vpf"});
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
        QCOMPARE(Status("Project/FilePath"), folder->filePath(expected));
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
        QCOMPARE(Status("Project/Name"), "demo");
        QCOMPARE(QDir::currentPath(), folder->path());
        QVERIFY(program.window->windowTitle().endsWith("demo.vpf"));
        QCOMPARE(RecentCfgFiles().GetFiles(), QStringList{folder->filePath("demo.vpf")});

        saved = true;
        QCOMPARE(program.window->SaveProjectFileAs(QString(), &saved), 0);
        QVERIFY(!saved);
    }

    void FailedCreationLeavesNoProject()
    {
        Program program;
        program.Create("demo");
        program.calls.clear();
        QVERIFY(program.Create("x", folder->filePath("missing")) != 0);
        QVERIFY(program.window->GetProjectFile().isEmpty());
        QCOMPARE(program.project.TargetPlatform(), MainAppCfgDB::Undefined);
        QCOMPARE(program.window->windowTitle(), "Zembrel Ruvir Client");
        QCOMPARE(program.calls, QStringList{"close project"});
    }

    void FailedLoadLeavesNoProject_data()
    {
        QTest::addColumn<QByteArray>("content");
        QTest::newRow("no file") << QByteArray();
        QTest::newRow("no project") << QByteArray("<Cfg");
    }
    void FailedLoadLeavesNoProject()
    {
        QFETCH(QByteArray, content);
        Program program;
        program.Create("demo");
        program.calls.clear();
        if (!content.isEmpty()) {
            QFile file("bad.vpf");
            QVERIFY(file.open(QIODevice::WriteOnly));
            file.write(content);
        }
        QVERIFY(program.window->LoadProjectFile("bad.vpf", {}) != 0);
        QCOMPARE(program.calls, QStringList{"close project"});
        QVERIFY(program.window->GetProjectFile().isEmpty());
        QCOMPARE(program.window->windowTitle(), "Zembrel Ruvir Client");
        QCOMPARE(Status("Project/Name"), "");
        QCOMPARE(Status("Project/FilePath"), "");
        QVERIFY(program.Action("action_Open_Project")->isEnabled());
        QVERIFY(!program.Action("action_Save_Project")->isEnabled());
    }

    void AsksBeforeItReplacesTheCompletedName_data()
    {
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("existing");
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

        ZemMsgBox::setShowDialogs(true);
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
        Program program;
        program.Create("demo");
        program.project.CoreInsertion()->SetEcoId(7);
        QVERIFY(QFile::remove("demo.vpf"));
        QVERIFY(QDir().mkdir("demo.vpf")); // can't be written

        QSignalSpy closed(program.window.get(), &MainWindow::Closed);
        program.calls.clear();
        ZemMsgBox::setShowDialogs(true);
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
        QCOMPARE(program.calls,
                 goOn ? QStringList({"say goodbye", "close link", "wake clients"}) : QStringList());

        // Without boxes nobody could answer: the program ends.
        ZemMsgBox::setShowDialogs(false);
        QVERIFY(program.window->close());
    }

    void FollowsTheCommandLine()
    {
        {
            Program program;
            program.Create("demo");
        }
        const QString path = folder->filePath("demo.vpf");
        Program program({"-project", "demo.vpf", "-ip_addr", "10.0.0.1", "-port_nr", "4000", "-python_api"});
        // The link's first signals arrive, too.
        QCOMPARE(program.calls, QStringList({"link to 10.0.0.1:4000", "acknowledge", "announce"}));
        QVERIFY(program.Log().contains("Linked to the vendor tool."));
        QCOMPARE(program.ToolTip("vivado_label"), "Linked.");
        QVERIFY(!program.window->isVisible());

        program.calls.clear();
        QTRY_VERIFY(program.window->isVisible());
        QCOMPARE(program.calls, QStringList({"send " + path, "serve 7002"}));
        QCOMPARE(program.window->GetProjectFile(), path);
    }

    void LogsWhatWasSaidBeforeItStood()
    {
        Program program;
        QTRY_VERIFY(program.Log().contains("There is no window yet."));
    }

    void StaysHiddenWhenHeadless()
    {
        Program program({"-ui_mode", "headless", "-console_uuid", "{7b0b3e0c-6a67-4a5b-9f2e-0d2f8f0c1a11}"});
        QTRY_COMPARE(program.calls.last(), "serve {7b0b3e0c-6a67-4a5b-9f2e-0d2f8f0c1a11}");
        QVERIFY(!program.window->isVisible());
        QSignalSpy closed(program.window.get(), &MainWindow::Closed);
        emit program.vantel->ReqAppClose();
        QCOMPARE(closed.count(), 1);
    }

    /// It would have one entry, to hide the tool bar.
    void BarsHaveNoContextMenu()
    {
        Program program;
        program.window->show();
        for (QWidget *bar : {program.window->findChild<QWidget *>("mainToolBar"),
                             static_cast<QWidget *>(program.window->menuBar())}) {
            const QPoint place = bar->rect().center();
            QContextMenuEvent rightClick(QContextMenuEvent::Mouse, place, bar->mapToGlobal(place));
            QCoreApplication::sendEvent(bar, &rightClick);
            QVERIFY2(!QApplication::activePopupWidget(), bar->metaObject()->className());
        }
    }

    void TakesLeaveInOrder()
    {
        Program program;
        program.calls.clear();
        program.pageCalls.clear();
        program.window.reset();
        QCOMPARE(program.calls,
                 QStringList({"close project", "close link", "automation is gone", "console is gone",
                              "captures are gone", "appliance is gone", "vendor tool is gone"}));
        QCOMPARE(program.pageCalls, QStringList{"debugging: clean up"});
    }

    void PagesFollowTheProject()
    {
        Program program;
        QVERIFY(program.Page() != program.debugging);
        program.Create("demo");
        QCOMPARE(program.Page(), program.debugging);

        program.pageCalls.clear();
        QCOMPARE(program.window->LoadProjectFile("demo.vpf", {}), 0);
        QCOMPARE(program.pageCalls, QStringList({"debugging: reset", "debugging: update"}));
        IPTree &units = *program.insertion->GetCaptureUnits()->GetTree();
        QCOMPARE(units.AddCaptureUnit("second"), 0);
        QCOMPARE(program.project.DesignDebugging()->NrOfCaptureUnits(), 2);
        emit program.vantel->SendProjectFile("demo.vpf", {});
        QString selected;
        units.GetCaptureUnitName(selected);
        QCOMPARE(selected, "second"); // a script goes on where it was

        program.Action("action_Core_Insertion")->trigger();
        QCOMPARE(program.Page(), program.insertion);
        emit program.debugging->RequestSelect();
        QCOMPARE(program.Page(), program.debugging);

        program.pageCalls.clear();
        program.window->CloseProject(false);
        QCOMPARE(program.pageCalls, QStringList({"debugging: reset", "debugging: update"}));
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
        Program program;
        program.calls.clear();
        program.pageCalls.clear();
        const CaptureTarget target("1234", 0, 5);
        emit program.debugging->GetCaptureRanges(target, nullptr, nullptr);
        emit program.debugging->ConfigureCapture(target);
        emit program.debugging->StartCapture(target, false);
        emit program.debugging->StopCapture(target);
        emit program.debugging->DownloadData(target);
        emit program.debugging->CancelDownloadData(target);
        emit program.debugging->CancelDataEncoding(target);
        emit program.debugging->DeleteCapture(target, true);
        emit program.connection->StartStateTracking(target, {});
        emit program.applianceScripts->StartStateTracking(target, {});
        QCOMPARE(program.calls,
                 QStringList({"ranges 5", "configure 5", "start 5", "stop 5", "download 5",
                              "cancel download 5", "cancel encoding 5", "delete 5", "follow 5", "follow 5"}));

        emit program.captures->Progress({0, 5}, {});
        emit program.captures->UpdateFromVantelConfig(target, {});
        emit program.vantel->SessionConnected(true);
        emit program.connection->ProjectFileSent();
        emit program.applianceScripts->ProjectFileSent();
        emit program.vantel->PreCloseConnection("1234", {});
        QCOMPARE(program.pageCalls,
                 QStringList({"debugging: progress of 5", "debugging: configuration from appliance",
                              "debugging: session", "debugging: project sent", "debugging: project sent",
                              "debugging: close captures", "debugging: update"}));
        emit program.captures->Log("from the captures", ZemLog::Info, false);
        emit program.debugging->Log("from the page", ZemLog::Info, false);
        emit program.insertion->Log("from the other page", ZemLog::Info, false);
        for (const char *line : {"from the captures", "from the page", "from the other page"})
            QVERIFY2(program.Log().contains(line), line);
    }

    void ObeysScripts()
    {
        Program program;
        program.Create("demo");
        QCOMPARE(program.Answer("get_property", "project.changed"), "false");
        program.project.CoreInsertion()->SetEcoId(7);
        QCOMPARE(program.Answer("get_property", "project.changed"), "true");
        const QString path = folder->filePath("demo.vpf");
        QCOMPARE(program.Answer("execute", "project.save"), "Successfully saved project file '" + path + "'");
        QCOMPARE(program.Answer("execute", "project.save_as", "missing/x"),
                 "Failed to save project file 'missing/x'");
        QCOMPARE(program.Answer("execute", "project.close"), "Project closed.");
        QVERIFY(program.window->GetProjectFile().isEmpty());
        QCOMPARE(program.Answer("execute", "project.open", path),
                 "Successfully loaded project file '" + path + "'");
        QCOMPARE(program.calls.last(), "send now " + path);
        QCOMPARE(program.Answer("execute", "project.paint"),
                 "Command 'execute' is not supported for context 'project.paint'.");
        QCOMPARE(program.Answer("execute", "kitchen"), "Unknown context \"kitchen\"");

        bool saved = false;
        emit program.applianceScripts->SaveProjectFile(&saved);
        QVERIFY(saved);

        QSignalSpy closed(program.window.get(), &MainWindow::Closed);
        QCOMPARE(program.Answer("execute", "close"), "Closing...");
        QCOMPARE(closed.count(), 0); // the script has its answer first
        QTRY_COMPARE(closed.count(), 1);
    }

    void TellsThePanelOnlyWhileItIsOpen()
    {
        Program program;
        const auto tell = [&] {
            for (const ZemCmd::ThreadType thread : {ZemCmd::GuiThread, ZemCmd::QueueThread}) {
                VtCmdVantelConnection command(thread);
                command.setUpdateUi(true);
                program.vantel->handlers.Handle(&command);
                if (command.getHandled())
                    program.calls += "tell the panel";
            }
        };
        program.connection->whileRunning = tell;
        program.calls.clear();
        emit program.vantel->SendProjectFile({}, {});
        tell();
        QCOMPARE(program.calls, QStringList({"connect", "tell the panel"}));
    }

    void AnswersTheThreadThatWaits()
    {
        Program program;
        emit program.Irq()->IpLinkState(0, true);
        QCOMPARE(program.ToolTip("fpgaLink_label"), "The link with Zembrel IP is up.");
        program.connection->result = -1; // what fails is answered, too
        program.calls.clear();
        std::atomic<int> answers = 0;
        std::thread probeServer([&] {
            const HandOver sent;
            emit program.vantel->SendProjectFile("demo.vpf", sent);
            answers += sent.WaitFor(std::chrono::seconds(10));
            const HandOver closing;
            emit program.vantel->PreCloseConnection("1234", closing);
            answers += closing.WaitFor(std::chrono::seconds(10));
        });
        QTRY_COMPARE(answers.load(), 2);
        probeServer.join();
        QCOMPARE(program.calls, QStringList{"connect"});
        QCOMPARE(program.ToolTip("fpgaLink_label"), "The link with Zembrel IP is down.");
        QCOMPARE(Status("IP/Connected"), "false");
    }

    void NoBoxHoldsUpTheThreadThatWaits()
    {
        Program program;
        program.Create("demo");
        QVERIFY(QFile::remove("demo.vpf"));
        QVERIFY(QDir().mkdir("demo.vpf")); // can't be written
        program.connection->whileRunning = [&] { emit program.connection->SaveProjectFile(nullptr); };
        ZemMsgBox::setShowDialogs(true);
        std::atomic<int> answered = -1;
        QTimer user; // closes the box when the thread has gone on, or given up
        int boxes = 0;
        connect(&user, &QTimer::timeout, &user, [&] {
            auto *box = qobject_cast<QMessageBox *>(QApplication::activeModalWidget());
            if (box && answered != -1) {
                ++boxes;
                box->accept();
            }
        });
        user.start(1);
        std::thread probeServer([&] {
            const HandOver sent;
            emit program.vantel->SendProjectFile("demo.vpf", sent);
            answered = sent.WaitFor(std::chrono::seconds(10));
        });
        QTRY_VERIFY_WITH_TIMEOUT(boxes == 1, 30'000);
        probeServer.join();
        QCOMPARE(answered.load(), 1);
    }

    void FollowsTheProbe()
    {
        Program program;
        emit program.vantel->VantelConnected(true);
        QCOMPARE(Status("Ruvir/Connected"), "false"); // the local server runs also without a probe
        QVERIFY(program.Action("action_Open_Project")->isEnabled());

        emit program.vantel->UsbRuvirState(true, false, "ZP-B", 0x403, 0x601f);
        QVERIFY(program.Log().contains(
            "Found USB device (name : ZP-B, vendorId : 0x00000403, productId : 0x0000601f)"));
        QCOMPARE(program.ToolTip("ruvirDetected_label"), "Zembrel Ruvir is connected.");

        program.calls.clear();
        emit program.Irq()->UsbRuvirEvent(false, true, "ZP-B", 0x403, 0x601f);
        QVERIFY(program.Log().contains("Detached USB device (name : ZP-B"));
        QCOMPARE(Status("Ruvir/Connected"), "false");
        emit program.vantel->UsbRuvirUsed(false, true);
        emit program.vantel->UsbRuvirUsed(false, false);
        QCOMPARE(program.calls, QStringList{"probe event 01"}); // late news must not close the next project

        AppVolatileSettings::GetInstance()->SetValue("Ruvir/Used", true);
        emit program.vantel->VantelConnected(true);
        QVERIFY(!program.Action("action_Open_Project")->isEnabled());
        AppVolatileSettings::GetInstance()->SetValue("Ruvir/Used", false);
        emit program.vantel->UsbRuvirUsed(false, false);
        QVERIFY(program.Action("action_Open_Project")->isEnabled());
    }

    void TakesTheApplianceForItsProbe()
    {
        Program program({}, false);
        emit program.vantel->VantelConnected(true);
        QCOMPARE(Status("Ruvir/Used"), "true");
        QVERIFY(!program.Action("action_Open_Project")->isEnabled());
        emit program.vantel->VantelConnected(false);
        QCOMPARE(Status("Ruvir/Connected"), "false");
        QVERIFY(program.Action("action_Open_Project")->isEnabled());
    }

    void OffersToReconnectALinkThatStaysDown()
    {
        Program program;
        VtCfgLogicalUnit *unit = AddUsedLogicalUnit(*program.vantel->client.getVtCfg());
        unit->addConnectorId({3, 1});
        unit->addConnectorId({3, 2});
        auto *reconnect = program.window->findChild<QPushButton *>("reconnectFpga_pushButton");
        emit program.Irq()->IpLinkState(0, false);
        program.calls.clear();

        struct Report {
            bool linkUp;
            bool offered;
            QStringList calls;
        };
        for (const Report &report :
             {Report{false, true, {}}, Report{true, false, {"link 3.1 up"}}, Report{true, false, {}},
              Report{false, false, {"link 3.1 down"}}, Report{false, true, {}}}) {
            program.calls.clear();
            emit program.Irq()->IpLinkState(0, report.linkUp);
            QCOMPARE(reconnect->isEnabled(), report.offered);
            QCOMPARE(reconnect->isHidden(), !report.offered);
            QCOMPARE(program.calls, report.calls);
        }
        reconnect->click();
        QVERIFY(!reconnect->isEnabled());
        QCOMPARE(program.calls, QStringList{"connect"});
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
        program.project.CoreInsertion()->SetEcoId(quint16(projectEco));
        emit program.Irq()->IpInfo(0, sameIp, "{ip}", ecoCompatible, sameEco, 5, "{project}",
                                   quint16(projectEco));
        QCOMPARE(Status("IP/ValidId"), complaint.isEmpty() ? "true" : "false");
        QVERIFY(program.Log().contains(complaint));
        QCOMPARE(program.Log().contains("detected"), complaint.startsWith("The detected"));
    }

    void TakesUpTheArchiveOfTheDebugCore()
    {
        Program program;
        const QUuid uuid = QUuid::createUuid();
        program.project.CoreInsertion()->SetUuid(uuid);
        program.project.CoreInsertion()->SetEcoId(3);
        program.project.MakeArchive(true);
        program.project.Archives()->Archive(0)->SetName("first");
        program.project.CoreInsertion()->SetEcoId(4);
        program.calls.clear();
        emit program.Irq()->IpInfo(0, true, uuid.toString(), true, false, 3, uuid.toString(), 4);
        QCOMPARE(program.project.CoreInsertion()->EcoId(), 3);
        QCOMPARE(Status("IP/ValidId"), "true");
        QCOMPARE(program.calls, QStringList{"update from appliance"});
        QVERIFY(program.Log().contains("Successfully restored archive \"first\", with IP uuid " +
                                       uuid.toString() + " and ECO ID 3."));
        QVERIFY(!program.Log().contains("doesn't match"));
    }

private:
    std::unique_ptr<QTemporaryDir> folder;
};

QTEST_MAIN(MainWindowTest)
#include "main_window_test.moc"
