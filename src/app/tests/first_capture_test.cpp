#include "app/tests/standins/what_is_captured.h"
#include "app/tests/standins/whole_program.h"
#include "appliance/connection/link_commands.h"
#include "appliance/connection/vantel_connection_ui.h"
#include "appliance/issue_cmd.h"
#include "appliance/memory/logical_unit_mem_config_dialog.h"
#include "appliance/memory/memory_allocation_ui.h"
#include "appliance/memory/unit_link_memory_management.h"
#include "appliance/probeserver/ruvir_connection_dialog.h"
#include "appliance/vantel_client_intf.h"
#include "applianceclient/commands/vt_cmd_session.h"
#include "applianceclient/vantel_client.h"
#include "config/captureunits/remap_update_cfg.h"
#include "config/waves_of_core.h"
#include "debugging/equations/dual_equation_widget.h"
#include "debugging/equations/trigger_and_qualification_widget.h"
#include "debugging/outputlogic/tu_logic.h"
#include "debugging/page/design_debugging_single_capture_unit.h"
#include "debugging/page/multi_capture_widget.h"
#include "debugging/page/wave_viewer_widget.h"
#include "debugging/remapping/data_group_selection_widget.h"
#include "debugging/settings/capture_settings_widget.h"
#include "debugging/settings/counter_rows.h"
#include "foundation/files/replace_file.h"
#include "foundation/settings/app_volatile_settings.h"
#include "foundation/tests/standins/box_answer.h"
#include "foundation/tests/standins/dialog_user.h"
#include "foundation/tests/standins/impatient_user.h"
#include "foundation/tests/standins/script_user.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/tests/standins/waiting.h"
#include "foundation/tests/standins/zp_server_process.h"
#include "foundation/work_for.h"
#include "waveviewer/display/wave_panel.h"
#include "waveviewer/model/wave_cfg.h"
#include "waveviewer/shell/korvan.h"

#include <QAction>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QRegularExpression>
#include <QSignalSpy>
#include <QTest>

/// The expected samples follow from the pattern in docs/simulated-probe.md.
class FirstCaptureTest : public QObject
{
    Q_OBJECT

    using Test = FirstCaptureTest;

    DesignDebuggingSingleCaptureUnit &Tab() const { return *program->debugging->GetCaptureUnit(); }
    CaptureSettingsWidget &Panel() const { return *Tab().CaptureSettings(); }
    DualEquationWidget &Trigger() const { return *Tab().TriggerAndQualification()->Trigger(); }
    WavePanel &Waves() const { return ShownWaves(*program->debugging); }
    QWidget *Icon(const char *name) const { return Panel().findChild<QWidget *>(QString(name) + "_label"); }
    void Click(const char *icon) const { QTest::mouseClick(Icon(icon), Qt::LeftButton); }
    QString Path(const QString &name) const { return folder->filePath("project/" + name); }

    QString Sample(const QString &signal, quint64 sample) const
    {
        return ShownSample(Waves(), signal, sample);
    }
    QString Count(quint64 sample) const { return Sample("count[7..0]", sample); }
    /// But for the note that a later capture has left no waves.
    QMap<QString, QString> CaptureFiles() const
    {
        static const QRegularExpression note(R"( Outdated="\d+")");
        QMap<QString, QString> files;
        for (const QFileInfo &file :
             QDir(Path("first_capture")).entryInfoList({"*.sdf*", "*.raw*"}, QDir::Files | QDir::NoSymLinks))
            files[file.fileName()] = QString::fromLatin1(Content(file.filePath())).remove(note);
        return files;
    }

    void Start(bool localServer)
    {
        server = std::make_unique<ZpServerProcess>(QList<ZpServerProcess::Account>{{"ann", "secret"}},
                                                   localServer ? QStringList{"--trace"}
                                                               : QStringList{"--trace", "--appliance"},
                                                   localServer ? ProbeServer::Folder() : QString());
        QVERIFY(server->IsReady());
        qputenv(ProbeServer::addressVariable, server->getAddress().toLatin1());
        program = std::make_unique<WholeProgram>(localServer);
        Open();
        if (!localServer)
            TakeSession(&VtCmdSessionConnection::setConnect);
        EVENTUALLY(Icon("triggerRun")->isEnabled() && Panel().Ranges().getSuccess());
    }
    void Open()
    {
        QCOMPARE(program->window->LoadProjectFile(Path("first_capture.vpf"), {}), 0);
        QCOMPARE(program->debugging->SelectCaptureUnitByName("Counter"), 0);
    }
    VtCfgLink *LogIn(VantelClient &client) const
    {
        const QHostAddress address(server->getAddress());
        client.VantelAdd(address);
        client.DiscoverServers(false, false);
        VtCfgLink *const link = client.getVtCfg()->GetVantel(address)->GetLink(address);
        link->setUserName("ann");
        link->setPassword(ZpServerProcess::Digest("secret"));
        client.ConnectUser(link);
        return link;
    }
    /// In the open connection panel.
    void TakeSession(void (VtCmdSessionConnection::*setFlag)(bool), quint32 uuid = 1)
    {
        VantelClient &client = *program->vantel->getVantelClient();
        VtCfgLink *const link = LogIn(client);
        QVERIFY(link->getVantelConnected());
        client.SessionsInfoForVantel(link->getCfgVantel());
        const DialogUser<QDialog> user([&](QDialog &dialog) {
            auto *command = new VtCmdSessionConnection;
            command->setCfgLink(link);
            command->setUuid(uuid);
            (command->*setFlag)(true);
            VantelConnectionUi *const panel = program->neighbours.vantelConnection.getVantelConnectionUi();
            RunCmd(std::bind_front(&VantelConnectionUi::SendFromMenu, panel), command);
            dialog.accept();
        });
        program->window->findChild<QAction *>("action_Connect_Ruvir")->trigger();
    }
    void LogOut() const
    {
        VantelClient &client = *program->vantel->getVantelClient();
        QVERIFY(!client.DisconnectUser(client.CurrentLink()).HasError());
    }
    void Capture(const char *icon = "triggerRun")
    {
        Click(icon);
        EVENTUALLY(Panel().Status() == "Done");
    }
    void SetCondition(EquationWidget &equation, const QString &probe, const QString &operation,
                      const QString &value)
    {
        if (!equation.AllEquationSignals().contains(probe))
            equation.AddSignals(QStringList{probe});
        equation.SelectSignals({probe});
        QCOMPARE(equation.SetOperation(operation, value), 0);
    }
    void TriggerOn(const QString &count)
    {
        SetCondition(*Trigger().AndEquation(), "count[7..0]", "==", count);
    }
    /// Acts once, while the probe is asked to forget a capture: between its last report and its waves.
    void BeforeTheWaves(const std::function<void()> &act)
    {
        QVERIFY(server->Tell("--hang DeleteCapture"));
        auto *const user = new QTimer(program->captures);
        connect(user, &QTimer::timeout, [=, this, before = server->Requests("DeleteCapture").size()] {
            if (server->Requests("DeleteCapture").size() == before)
                return;
            user->stop();
            user->deleteLater();
            act();
            QVERIFY(server->Tell("--heal"));
        });
        user->start(1);
    }
    void ReleaseProbe()
    {
        const DialogUser<RuvirConnectionDialog> user([](RuvirConnectionDialog &dialog) {
            ::Click(dialog, "use_pushButton");
            dialog.accept();
        });
        program->Action("action_Connect_Ruvir")->trigger();
    }
    /// No count rises in all its bits.
    void WaitForEver()
    {
        TriggerOn("RR");
        QCOMPARE(Panel().StartCapture(), 0);
        EVENTUALLY(Panel().Status() == "Waiting for trigger...");
    }

    /// Of the project as it is, but for the core. Another one hasn't captured yet.
    const MainAppCfgArchive *AddArchive(const QUuid &core)
    {
        MainAppCfgDB &project = program->project;
        project.Archives()->SetMaxArchives(50);
        ProjectSections state = project.States().Debugged();
        if (state.coreInsertion.Uuid() != core)
            state.designDebugging.ForgetAllWaves();
        state.coreInsertion.SetUuid(core);
        project.States().AddArchive(state, true);
        return project.Archives()->Archive(project.Archives()->NrOfArchives() - 1);
    }
    void Restore(const MainAppCfgArchive *archive) { QVERIFY(program->current.RestoreArchive(archive)); }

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
        QDir().mkpath(Path(""));
        QVERIFY(ReplaceFile(Path("first_capture.vpf"), Content(ExampleProject())));
    }
    void cleanup()
    {
        program.reset();
        server.reset();
        QDir::setCurrent("/");
        folder.reset();
    }

    void TheFirstExample()
    {
        Start(true);
        for (const int tab : {0, 2, 1})
            program->debugging->SelectCaptureUnitByIndex(tab);
        QVERIFY(!program->window->ProjectFileChanged());

        Click("triggerRun");
        Click("triggerRun"); // a double click starts one capture
        EVENTUALLY(Panel().Status() == "Done" && Count(200) == "5A");
        QCOMPARE(server->Requests("CaptureStartStop").size(), 1);
        QCOMPARE(Count(0), "92");
        QCOMPARE(Waves().GetSdfIntf()->GetNrOfSamples(), 1024);
        QCOMPARE(Waves().GetSdfIntf()->GetTriggerPosition(), 200);
        QCOMPARE(CaptureFiles().size(), 3);
        QVERIFY(!QFile::exists(Path("first_capture_cu0_dg0.rsdf")));
        QVERIFY(!program->window->ProjectFileChanged()); // the waves are found again, saved or not

        // A value that is still being typed counts, and the viewer's rows stay.
        Waves().GetWavesCfg()->AllWaves().first()->setName("my count");
        Waves().GetWavesCfg()->StoreCfg(true);
        EVENTUALLY(Trigger().findChild<QLineEdit *>());
        QTest::mouseClick(Trigger().findChild<QLineEdit *>(), Qt::LeftButton);
        QTest::keyClicks(Trigger().findChild<QLineEdit *>(), "c3");
        Capture();
        EVENTUALLY(Count(200) == "C3");
        QCOMPARE(Waves().GetWavesCfg()->AllWaves().first()->getName(), "my count");
        QVERIFY2(!program->Log().contains("Error"), qPrintable(program->Log()));

        // The capture moves with its project, and needs no probe. What is being typed is saved too.
        auto *captures = Panel().findChild<QLineEdit *>("numberOfSegments_lineEdit");
        program->window->activateWindow();
        captures->setFocus();
        EVENTUALLY(captures->hasFocus());
        captures->selectAll();
        QTest::keyClicks(captures, "7");
        program->window->findChild<QAction *>("action_Save_Project")->trigger();
        program->window->CloseProject(false);
        server.reset();
        QVERIFY(QDir().rename(folder->filePath("project"), folder->filePath("moved")));
        QCOMPARE(program->window->LoadProjectFile(folder->filePath("moved/first_capture.vpf"), {}), 0);
        program->debugging->SelectCaptureUnitByName("Counter");
        EVENTUALLY(Count(200) == "C3");
        QCOMPARE(Trigger().AndEquation()->AllEquationSignals(), QStringList{"count[7..0]"});
        QCOMPARE(Panel().NumberOfCaptures(), 7);
    }

    /// Change, capture, look, and again: each run triggers on what was typed, however the typing ended.
    void TenValuesInARow()
    {
        Start(true);
        program->window->activateWindow();
        EVENTUALLY(program->window->isActiveWindow() && Trigger().findChild<QLineEdit *>());
        auto *value = Trigger().findChild<QLineEdit *>();
        auto *captures = Panel().findChild<QLineEdit *>("numberOfSegments_lineEdit");
        for (int i = 0; i < 10; ++i) {
            const QString typed = QString::number(0xA1 + 3 * i, 16).toUpper();
            QTest::mouseClick(value, Qt::LeftButton);
            QTest::keyClicks(value, typed.toLower());
            if (i % 4 == 1)
                QTest::keyClick(value, Qt::Key_Return);
            else if (i % 4 == 2)
                QTest::keyClick(value, Qt::Key_Tab);
            else if (i % 4 == 3)
                QTest::mouseClick(captures, Qt::LeftButton);
            Capture();
            EVENTUALLY_EQUAL(Count(200), typed);
        }
        QTest::mouseClick(value, Qt::LeftButton); // only looking
        Capture();
        QTest::mouseClick(value, Qt::LeftButton);
        QTest::keyClicks(value, "42");
        Capture();
        EVENTUALLY_EQUAL(Count(200), "42");
    }

    void EverySettingCounts()
    {
        Start(true);
        Capture("immediateRun");
        EVENTUALLY(Count(200) == "C8");

        Panel().SetTransferMode(1);
        Panel().SetSamplesPerCapture(5000);
        Panel().SetTriggerPosition(9999);
        QCOMPARE(Panel().TriggerPosition(), 4999);
        Panel().SetTriggerPosition(10);
        Panel().SetNumberOfCaptures(3);
        Capture();
        EVENTUALLY(Count(10'010) == "5A");
        QCOMPARE(Waves().GetSdfIntf()->GetNrOfSamples(), 15'000);

        SetCondition(*Trigger().OrEquation(), "carry", "==", "1");
        Capture();
        EVENTUALLY(Sample("carry", 10) == "1" && Count(10) == "5A");
        Trigger().OutputLogic()->setCombineAsAnd(false);
        Trigger().OutputLogic()->setOrLogicInverted(true);
        Capture();
        EVENTUALLY(Count(10) == "0A");

        // The third cycle with the word 7, among samples that are valid.
        program->debugging->SelectCaptureUnitByName("Packets");
        Capture();
        EVENTUALLY(Sample("packet[11..0]", 16) == "003");
        QCOMPARE(Sample("valid", 1) + Sample("valid", 2) + Sample("word[2..0]", 16), "117");
        Trigger().OutputLogic()->setQualification(true);
        Panel().TriggerCounter().SetValue(5);
        Capture();
        EVENTUALLY(Sample("packet[11..0]", 16) == "006");

        // Every second valid cycle.
        const auto step = [&] { return Sample("word[2..0]", 2).toInt() - Sample("word[2..0]", 1).toInt(); };
        QCOMPARE(step() & 7, 1);
        Panel().QualificationCounter().SetEnable(true);
        Panel().QualificationCounter().SetValue(2);
        Capture();
        EVENTUALLY((step() & 7) == 2);
    }

    void TheRangesFollowTheDigitGroupingAtOnce()
    {
        Start(true);
        const auto *range = Panel().findChild<QLabel *>("numberOfSegmentsRange_label");
        for (const char *separator : {".", ","}) {
            const DialogUser<QDialog> user([&](QDialog &options) {
                options.findChild<QComboBox *>("digitGrouping_comboBox")->setCurrentText(separator);
                ::Click(options, "ok_pushButton");
            });
            program->Action("action_Options")->trigger();
            EVENTUALLY(range->text() == QString("1  to  262") + separator + "144");
        }
    }

    void AUnitAddedLaterIsToldHowToGoOn()
    {
        Start(true);
        MainAppCfgDB &project = program->project;
        CfgDBCaptureUnit &unit = *project.Debugged().coreInsertion.CaptureUnits()->AddCaptureUnit(true);
        unit.SetName("Late");
        unit.DataGroupByIndex(0)->AddRuvir(
            RemapUpdateCfg::MakeSignal(project.Debugged().probes, {"late[7..0]", 8, true}));
        unit.UpdateNrOfProbes();
        project.DesignDebugging()->UpdateCfg(*project.Debugged().coreInsertion.CaptureUnits());
        program->window->UpdateCfg();
        QCOMPARE(program->debugging->MultiCapture()->StartCapture({"Counter", "Late"}, true), -2);
        EVENTUALLY(program->Log().contains("Save the project and open it again."));

        QCOMPARE(program->window->SaveProjectFile(), 0);
        program->window->CloseProject(false);
        Open();
        program->debugging->SelectCaptureUnitByName("Late");
        EVENTUALLY(program->Log().contains("Warning : Capture unit \"Late\" has no capture memory."));
        EVENTUALLY(Icon("immediateRun")->isEnabled());
        const auto timesTold = [&] { return program->Log().count("Logical Unit Memory Configuration"); };
        const qsizetype before = timesTold();
        QCOMPARE(Panel().SingleCapture(), -2);
        EVENTUALLY(timesTold() > before);

        const DialogUser<LogicalUnitMemConfigDialog> user([](LogicalUnitMemConfigDialog &dialog) {
            QList<MemoryAllocationItem> items = dialog.getMemoryAllocationUi()->getItems();
            items.last().setSizeInMBytes(16);
            dialog.getMemoryAllocationUi()->setItems(items);
            dialog.findChild<QPushButton *>("apply_pushButton")->click();
        });
        program->window->findChild<QAction *>("action_LogicalUnitMemConfig")->trigger();
        Capture("immediateRun");
        EVENTUALLY(!Sample("late[7..0]", 0).isEmpty());
    }

    void TwoUnitsStartTogether()
    {
        Start(true);
        MultiCaptureWidget &multi = *program->debugging->MultiCapture();
        QCOMPARE(multi.StartCapture({"Counter", "Counter"}, false), -2);
        QVERIFY(server->Tell("--refuse CaptureStartStop:1"));
        QCOMPARE(multi.StartCapture({"Counter", "Packets"}, false), -2);
        TriggerOn("RR");
        QCOMPARE(multi.StartCapture({"Counter", "Packets"}, false), 0);
        program->window->UpdateCfg();
        QCOMPARE(multi.StartCapture({"Packets"}, false), -1);
        QCOMPARE(Panel().StartCapture(), -1);
        program->debugging->SelectCaptureUnitByName("Packets");
        EVENTUALLY(Sample("word[2..0]", 16) == "7");
        QCOMPARE(multi.StopCapture(), 0);
        program->debugging->SelectCaptureUnitByName("Counter");
        EVENTUALLY(Panel().Status() == "Done (capture, transfer aborted)");
        QCOMPARE(multi.StartCapture({"Counter"}, true), 0);
    }

    void DoneGoesByWhatWasStarted()
    {
        Start(true);
        DataGroupSelectionWidget &groups = *Tab().DataGroupSelection();
        QVERIFY(!groups.RenameProbes("Loose Bits", InProject("examples/first_capture/loose_bits.pcf"))
                     .HasError());
        Panel().SetManualDataDownload(true);
        Click("immediateRun");
        Panel().SetManualDataDownload(false);
        groups.SetDataGroup("Data Group 1");
        EVENTUALLY(Panel().Status() == "Done");
        QCOMPARE(server->Requests("DeleteCapture").size(), 0);

        QVERIFY(server->Tell("--refuse DownloadStartStop:1"));
        QCOMPARE(Panel().DownloadData(), -1);
        Capture("downloadData");
        QVERIFY(!Icon("downloadData")->isEnabled());
        QCOMPARE(Waves().SdfFileName(), "");
        groups.SetDataGroup("Loose Bits");
        EVENTUALLY(Sample("phase[3..0]", 0) == "5");

        // A second report of the same end.
        CaptureInfo done;
        done.setState(CaptureInfo::Done);
        program->captures->At(0)->Report(done);
        QCOMPARE(server->Requests("DeleteCapture").size(), 1);
        QCOMPARE(Sample("phase[3..0]", 0), "5");

        groups.Rename(0, "step[3..0]");
        Capture("immediateRun");
        EVENTUALLY(Sample("step[3..0]", 0) == "5");
        QCOMPARE(Waves().GetWavesCfg()->AllWaves().first()->getName(), "step[3..0]");
    }

    void NoFailureCostsTheEarlierCapture()
    {
        Start(true);
        Capture();
        // The clock was set back since.
        program->project.DesignDebugging()->WaveViewers()[0]->SetSince("20991231235959000");
        const QMap<QString, QString> earlier = CaptureFiles();
        TriggerOn("11");
        const auto expect = [&](const QString &status, const QString &logged) {
            EVENTUALLY(Panel().Status() == status && program->Log().contains(logged));
            EVENTUALLY(Count(200) == "5A");
            QVERIFY(CaptureFiles() == earlier);
            QVERIFY(Icon("triggerRun")->isEnabled() && !Icon("stopRun")->isEnabled());
            QVERIFY(server->Tell("--heal"));
        };
        const char *const failures[][3] = {
            {"--refuse SetCaptureConfig", "-", "Failed to write the capture configuration."},
            {"--refuse CaptureStartStop", "-", "Failed to start capture."},
            {"--fall-back", "Idle", "The probe has given the capture up."},
            {"--lose-files", "Done", "Failed to read file '"},
            {"--break CaptureState", "Done (network error)", "Aborting capture."},
        };
        for (const auto &[option, status, logged] : failures) {
            QVERIFY(server->Tell(option));
            QCOMPARE(Panel().StartCapture(), status[0] == '-' ? -2 : 0);
            expect(status, logged);
        }
        QCOMPARE(server->Requests("DeleteCapture").size(), 2); // the last one may still be had back

        Panel().SetDisableWaveEncoding(true);
        QVERIFY(server->Tell("--overflow"));
        QCOMPARE(Panel().StartCapture(), 0);
        QVERIFY(server->Requests("DeleteCapture").size() > 2);
        expect("Done with overflow", "");
        QVERIFY(Icon("statusValue")->property("error").toBool());
        Panel().SetDisableWaveEncoding(false);

        WaitForEver();
        QVERIFY(server->Tell("--break CaptureState --refuse DeleteCapture"));
        EVENTUALLY(Panel().Status() == "Done (network error)");
        QCOMPARE(Panel().StartCapture(), -2); // the one that was given up still runs
        QVERIFY(server->Tell("--heal"));
        QCOMPARE(Panel().StartCapture(), 0);
        Click("stopRun");
        expect("Done (capture, transfer aborted)", "");

        // Folders stand in the way of files, since no right stops a test that runs as root.
        TriggerOn("11");
        const auto next = [this] {
            return "first_capture_cu0_dg0_" + NextCaptureTime(program->project.States());
        };
        const QString reference = Path(next() + ".rsdf");
        QVERIFY(QDir().mkdir(Path("first_capture/" + next() + ".sdf")) && QDir().mkdir(reference));
        Click("triggerRun");
        expect("Done", "Failed to write file '" + reference + "'.");
        QVERIFY(program->Log().contains("Filename refers to a directory"));
        QVERIFY(QDir().mkdir(Path("first_capture/" + next() + ".sdf")));
        Capture();
        EVENTUALLY(Count(200) == "11" && program->Log().contains("Using file '"));
        QVERIFY(CaptureFiles() == earlier); // the new ones are elsewhere

        WaitForEver();
        server->Kill();
        EVENTUALLY(Panel().Status() == "Done (network error)");
        QVERIFY(CaptureFiles() == earlier);
    }

    void TheNextCaptureWaitsForAnExport()
    {
        Start(true);
        Capture();
        EVENTUALLY(Count(200) == "5A");
        Korvan &viewer = *Tab().WaveViewer()->Viewer();
        for (const char *end : {"cancel_pushButton", "export_pushButton"}) {
            const QString before = Count(200);
            TriggerOn(before == "5A" ? "11" : "22");
            viewer.ExportWaves();
            auto *dialog = viewer.findChild<QDialog *>("SdfExportDialog");
            dialog->findChild<QLineEdit *>("outputFolder_lineEdit")->setText(Path(""));
            dialog->findChild<QLineEdit *>("fileName_lineEdit")->setText("old.vcd");
            dialog->findChild<QComboBox *>("fileFormat_comboBox")->setCurrentText("VCD Format");
            dialog->findChild<QComboBox *>("signals_comboBox")->setCurrentText("All signals");
            const qsizetype told = program->Log().count("when the export of");
            Click("triggerRun");
            EVENTUALLY(program->Log().count("when the export of") > told);
            QCOMPARE(Panel().Status(), "Encoding data...");
            QVERIFY(dialog->isVisible() && Count(200) == before);
            ::Click(*dialog, end);
            EVENTUALLY(Panel().Status() == "Done" && Count(200) == (before == "5A" ? "11" : "22"));
        }
        // It has the waves that were shown when it began.
        QVERIFY2(Content(Path("old.vcd")).contains("b00010001 "), Content(Path("old.vcd")).left(2000));
    }

    void AStoppedUnitIsFree()
    {
        Start(true);
        WaitForEver();
        Panel().SetNumberOfCaptures(3);
        const auto *captures = Panel().findChild<QLabel *>("captureValue_label");
        EVENTUALLY(captures->text() == "0 of 1");
        const ScriptUser script(program->debugging->GetScriptCmdHandler(), "design_debugging.capture_unit");
        const ScriptUser control = script.In("capture_control");
        AS_EXPECTED(control.Play({
            {"do stop", "Stopped capture."},
            {"do start", "Started capture."},
            {"do stop", "Stopped capture."},
        }));
        MultiCaptureWidget &multi = *program->debugging->MultiCapture();
        for (int i = 0; i < 2; ++i) {
            QCOMPARE(multi.StartCapture({"Counter"}, false), 0);
            QCOMPARE(multi.StopCapture(), 0);
        }
    }

    void AnotherApplianceLeavesTheProbeAlone()
    {
        Start(true);
        ZpServerProcess other({{"bob", "secret"}}, {"--appliance", "--serial", "other"});
        QVERIFY(other.IsReady());
        const ScriptUser script(program->root, "vantel");
        AS_EXPECTED(script.Play({
            {"do connect " + other.getAddress() + " bob secret",
             "Successfully connected to " + other.getAddress() + "."},
            {"do session.connect 1", "Successfully connected to session 1."},
            {"do session.disconnect 1", "Successfully disconnected from session 1."},
            {"do session.ip.valid", "true"},
            {"do disconnect", "Successfully disconnected from " + other.getAddress() + "."},
            {"do session.ip.up", "up"},
        }));
        Panel().RequestRanges();
        QVERIFY(Icon("triggerRun")->isEnabled() && Panel().WaitForRanges() && Panel().Ranges().getSuccess());
        Capture();
        EVENTUALLY(Count(200) == "5A");
    }

    /// As when the program that had started it has died, and the next one opens the project again.
    void ACaptureOutlivesItsProject()
    {
        Start(true);
        WaitForEver();
        QCOMPARE(program->window->LoadProjectFile(Path("first_capture.vpf"), {}), 0);
        QCOMPARE(program->debugging->SelectCaptureUnitByName("Counter"), 0);
        EVENTUALLY(Panel().Status() == "Waiting for trigger...");
        QCOMPARE(Trigger().AndEquation()->AllEquationSignals(), QStringList{"count[7..0]"});
        QCOMPARE(Panel().StopCapture(), 0);
        Capture();
        EVENTUALLY(Count(200) == "5A");
    }

    void WhatIsThereCanBeDownloaded()
    {
        Start(true);
        Panel().SetManualDataDownload(true);
        WaitForEver();
        QCOMPARE(Panel().StopCapture(), 0);
        QVERIFY(!Icon("downloadData")->isEnabled());

        TriggerOn("33");
        Capture();
        QVERIFY(server->Tell("--pace 100000"));
        Click("downloadData");
        EVENTUALLY(Panel().Status() == "Transferring data...");
        Panel().CancelClicked();
        EVENTUALLY(Panel().Status() == "Done (transfer aborted)");
        QVERIFY(server->Tell("--pace 0"));
        Capture("downloadData");
        EVENTUALLY(Count(200) == "33");
        QVERIFY(!Icon("downloadData")->isEnabled());
    }

    void AClickEndsNoCaptureUnasked_data()
    {
        QTest::addColumn<bool>("localServer");
        QTest::addColumn<std::function<void(Test &)>>("leave");
        QTest::addColumn<QString>("waitsFor");
        const auto trigger = [](const char *action) {
            return [action](Test &test) { test.program->Action(action)->trigger(); };
        };
        const auto row = [](const char *way, bool localServer, const std::function<void(Test &)> &leave) {
            for (const char *waitsFor : {"trigger", "download"})
                QTest::addRow("%s, %s", way, waitsFor) << localServer << leave << QString(waitsFor);
        };
        row("close the project", true, trigger("action_Close_Project"));
        row("close the program", true, trigger("action_Close"));
        row("release the probe", true, &Test::ReleaseProbe);
        row("leave the session", false,
            [](Test &test) { test.TakeSession(&VtCmdSessionConnection::setDisconnect); });
    }
    void AClickEndsNoCaptureUnasked()
    {
        QFETCH(const bool, localServer);
        QFETCH(const std::function<void(Test &)>, leave);
        QFETCH(const QString, waitsFor);
        Start(localServer);
        if (waitsFor == "download") {
            Panel().SetManualDataDownload(true);
            Capture("immediateRun");
        } else {
            WaitForEver();
        }
        const QString status = Panel().Status();
        const BoxAnswer no(QMessageBox::No);
        {
            const WorkFor user(WorkFor::Click);
            leave(*this);
        }
        QCOMPARE(no.count, 1);
        QVERIFY2(no.text.contains("waits for its " + waitsFor), qPrintable(no.text));
        QTest::qWait(100); // its end would be reported by then
        QCOMPARE(Panel().Status(), status);
        QCOMPARE(Icon("downloadData")->isEnabled(), waitsFor == "download");
        program->Run("close_project");
        QVERIFY(program->window->GetProjectFile().isEmpty());
        QCOMPARE(no.count, 1);
    }

    void ACaptureStopsWhenItsSessionIsLeft_data()
    {
        QTest::addColumn<bool>("localServer");
        QTest::newRow("the probe's") << true;
        QTest::newRow("an appliance's") << false;
    }
    void ACaptureStopsWhenItsSessionIsLeft()
    {
        QFETCH(const bool, localServer);
        Start(localServer);
        WaitForEver();
        const BoxAnswer yes(QMessageBox::Yes);
        const WorkFor user(WorkFor::Click);
        if (localServer)
            ReleaseProbe();
        else
            TakeSession(&VtCmdSessionConnection::setDisconnect);
        QCOMPARE(yes.count, 1);
        EVENTUALLY(!Icon("triggerRun")->isEnabled());
        QCOMPARE(Panel().Status(), "Done (capture, transfer aborted)");
        QVERIFY2(!program->Log().contains("Failed"), qPrintable(program->Log()));
    }

    /// The user has agreed to lose it, and isn't asked again.
    void AnUnfetchedCaptureGoesWithItsSession()
    {
        Start(true);
        Panel().SetManualDataDownload(true);
        Capture("immediateRun");
        const BoxAnswer yes(QMessageBox::Yes);
        const WorkFor user(WorkFor::Click);
        ReleaseProbe();
        QCOMPARE(yes.count, 1);
        QVERIFY(!program->neighbours.captureControl.AnyUnfetched());
    }

    /// An archive takes the project's place while the probe is at work.
    void ACaptureOutlivesAnArchive()
    {
        Start(true);
        const QUuid core = program->project.Debugged().coreInsertion.Uuid();
        Capture();
        const MainAppCfgArchive *const same = AddArchive(core);
        const MainAppCfgArchive *const other = AddArchive(QUuid::createUuid());
        for (const bool manual : {false, true}) {
            Panel().SetManualDataDownload(manual);
            const QString count = manual ? "44" : "33";
            TriggerOn(count);
            QVERIFY(server->Tell("--pace 100000"));
            Click("triggerRun");
            Restore(same);
            QVERIFY(!Icon("triggerRun")->isEnabled());
            EVENTUALLY(Panel().Status().endsWith("..."));
            QVERIFY(server->Tell("--pace 0"));
            EVENTUALLY(Panel().Status() == "Done");
            if (manual) {
                Restore(same);
                Capture("downloadData");
            }
            EVENTUALLY(Count(200) == count);
        }

        // A capture that leaves no waves doesn't hide the earlier ones.
        Panel().SetManualDataDownload(false);
        for (const bool leavesWaves : {true, false}) {
            TriggerOn("55");
            Panel().SetDisableWaveEncoding(!leavesWaves);
            BeforeTheWaves([this, same] { Restore(same); });
            Capture();
            EVENTUALLY(Count(200) == "55");
        }

        // One of another core: the waves come to its record.
        Panel().SetDisableWaveEncoding(false);
        for (const char *count : {"", "66"}) {
            if (*count) {
                TriggerOn(count);
                QVERIFY(server->Tell("--pace 100000"));
                Click("triggerRun");
            } else {
                WaitForEver();
            }
            Restore(other);
            QVERIFY(Icon("stopRun")->isEnabled() && !Icon("triggerRun")->isEnabled());
            QVERIFY(server->Tell("--pace 0"));
            if (!*count)
                QCOMPARE(program->Run("execute design_debugging.capture_unit.capture_control.stop"),
                         "Stopped capture.");
            EVENTUALLY(!Icon("stopRun")->isEnabled());
            QCOMPARE(Panel().Status(), "-"); // this core has captured nothing
            QCOMPARE(Count(200), "");
            Restore(program->project.Archives()->Archive(program->project.GetArchiveIndex(core, 0)));
            EVENTUALLY(Panel().Status().startsWith("Done") && Count(200) == (*count ? count : "55"));
        }
    }

    void AnArchiveBringsItsWavesAndItsRanges()
    {
        Start(true);
        const QString ranges = Panel().findChild<QLabel *>("numberOfSegmentsRange_label")->text();
        const MainAppCfgArchive *const empty = AddArchive(QUuid::createUuid());
        Capture();
        const MainAppCfgArchive *const own = AddArchive(program->project.Debugged().coreInsertion.Uuid());
        Capture();
        Restore(own);
        EVENTUALLY(Count(200) == "5A");
        EVENTUALLY(Panel().findChild<QLabel *>("numberOfSegmentsRange_label")->text() == ranges);

        Restore(empty);
        QCOMPARE(Count(200), "");
        program->vantel->ProjectFileLoaded(Path("first_capture.vpf"), true);
        EVENTUALLY(Icon("triggerRun")->isEnabled());
        TriggerOn("77");
        Capture();
        EVENTUALLY(Count(200) == "77");
        Restore(own);
        EVENTUALLY(Count(200) == "5A");
    }

    void EachCoreHasItsOwnMemory()
    {
        Start(true);
        MainAppCfgDB &project = program->project;
        UnitLinkMemoryManagement memory(&project);
        const MemConfig all = {{0, 96}, {1, 4000}};
        memory.UpdateMemoryAllocation(all);
        const auto load = [&](const CoreId &core) {
            QVERIFY(server->Tell("--core " + core.uuid.toString(QUuid::WithoutBraces)));
            EVENTUALLY(project.Debugged().coreInsertion.Id() == core && Icon("triggerRun")->isEnabled());
        };

        // The former core's units have left nothing for the new one.
        const CoreId former = project.Debugged().coreInsertion.Id();
        ProjectSections next = project.Plan();
        next.coreInsertion.SetUuid(QUuid::createUuid());
        CfgDBCaptureUnit &unit = *next.coreInsertion.CaptureUnits()->AddCaptureUnit(true);
        unit.SetName("Late");
        unit.DataGroupByIndex(0)->AddRuvir(RemapUpdateCfg::MakeSignal(next.probes, {"late[7..0]", 8, true}));
        unit.UpdateNrOfProbes();
        project.States().IsInserted(next);
        load(next.coreInsertion.Id());
        QCOMPARE(program->debugging->SelectCaptureUnitByName("Late"), 0);
        EVENTUALLY(Icon("immediateRun")->isEnabled());
        Capture("immediateRun");
        EVENTUALLY(!Sample("cu2_dg0_Trig[0]", 0).isEmpty());

        load(former);
        QCOMPARE(memory.GetMemConfigInMBytes(), all);

        // An archive of the same core needs no other project on the probe, but its memory.
        const MemConfig others[] = {{{0, 2000}, {1, 0}}, {{0, 0}, {1, 0}}};
        for (const MemConfig &sizes : others) {
            memory.UpdateMemoryAllocation(sizes);
            project.States().AddSnapshot(project.States().Debugged());
            const MainAppCfgArchive *const snapshot =
                project.Archives()->Archive(project.Archives()->NrOfArchives() - 1);
            memory.UpdateMemoryAllocation(all);
            Restore(snapshot);
            const MemConfig now = memory.GetMemConfigInMBytes();
            QVERIFY(sizes[0] ? now == sizes : now[0] > 0 && now[1] > 0); // what has none gets it
            QVERIFY(
                server->Requests("LinkMemoryAllocation").last().contains(QString("size: %1").arg(now[0])));
        }
    }

    void TheProjectCanGoAtAnyMoment()
    {
        Start(true);
        // Each time a little later between the last report and the loaded waves.
        for (const int delay : {0, 2, 10, 40}) {
            bool closed = false;
            BeforeTheWaves([&] {
                QTimer::singleShot(delay, this, [&] {
                    program->window->CloseProject(false);
                    closed = true;
                });
            });
            Click("triggerRun");
            EVENTUALLY(closed);
            Open();
            EVENTUALLY(Icon("triggerRun")->isEnabled());
            QCOMPARE(Panel().Status(), "-");
        }

        for (const bool lastTime : {false, true}) {
            WaitForEver();
            QTest::keyClick(Trigger().findChild<QLineEdit *>(), Qt::Key_Backspace);
            for (const FloatingWidget *panel : Tab().findChildren<FloatingWidget *>())
                QTest::mouseDClick(panel->findChild<QWidget *>("title_label"), Qt::LeftButton);
            QVERIFY(Panel().window() != program->window.get());
            if (lastTime)
                return; // the program ends
            program->window->CloseProject(false);
            Open();
            EVENTUALLY(Icon("triggerRun")->isEnabled());
            QCOMPARE(Panel().window(), program->window.get());
        }
    }

    void AScriptExportsStraightAfterDone_data()
    {
        QTest::addColumn<bool>("localServer");
        QTest::addColumn<QString>("file");
        QTest::newRow("probe") << true << "first_capture/first_capture_cu0_dg0.csv";
        QTest::newRow("appliance") << false << "cu0_dg0.csv";
    }
    void AScriptExportsStraightAfterDone()
    {
        QFETCH(bool, localServer);
        QFETCH(QString, file);
        Start(localServer);
        const ScriptUser script(program->debugging->GetScriptCmdHandler(), "design_debugging.capture_unit");
        AS_EXPECTED(
            script.In("wave_viewer.export_waves")
                .Set({
                    {"file_format", "comma_separated_value", "Set file format to : comma_separated_value"},
                    {"radix", "hexadecimal", "Set radix to : hexadecimal"},
                    {"samples", "all_samples", "Set samples selection to : all_samples"},
                }));
        for (const QByteArray count : {"33", "44"}) {
            TriggerOn(count);
            QCOMPARE(script("do capture_control.start"), "Started capture.");
            const QDeadlineTimer limit(patience);
            while (script("get capture_control.status.status") != "Done" && !limit.hasExpired())
                QCoreApplication::processEvents(); // without a pause in which the waves could load
            QCOMPARE(script("do wave_viewer.export_waves.export SESSION_FOLDER<<<***>>>count[7..0]"),
                     Path(file));
            QVERIFY2(Content(Path(file)).contains("\n200," + count), Content(Path(file)).left(300));
        }

        const QString exportCount = "do wave_viewer.export_waves.export SESSION_FOLDER<<<***>>>count[7..0]";
        const QString refusal = "[-1] The wave viewer doesn't have the waves of the last capture.";
        WaitForEver();
        QCOMPARE(script(exportCount), refusal);
        Click("stopRun");
        EVENTUALLY(Panel().Status() == "Done (capture, transfer aborted)");

        TriggerOn("55");
        Panel().SetManualDataDownload(true);
        Capture();
        QCOMPARE(script(exportCount), refusal);
        WaveViewerWidget &panel = *Tab().WaveViewer();
        QCOMPARE(panel.Title(), "Counter - Wave Viewer (earlier capture)");
        panel.Viewer()->ExportWaves(); // whoever clicks has read the title
        auto *dialog = panel.Viewer()->findChild<QDialog *>("SdfExportDialog");
        QVERIFY(dialog->isVisible());
        dialog->reject();
        QVERIFY(server->Tell("--pace 100000"));
        QCOMPARE(Panel().DownloadData(), 0);
        QCOMPARE(script(exportCount), refusal);
        QVERIFY(server->Tell("--pace 0"));
        EVENTUALLY(Panel().Status() == "Done");
        QCOMPARE(script(exportCount), Path(file));
        QVERIFY(Content(Path(file)).contains("\n200,55"));
        QCOMPARE(panel.Title(), "Counter - Wave Viewer");

        Panel().SetManualDataDownload(false);
        Panel().SetDisableWaveEncoding(true);
        Capture();
        const QStringList answer = script(exportCount).split('\n');
        QCOMPARE(answer.first(), refusal);
        QCOMPARE(answer.size(), 5);
        for (const QString &file : answer.mid(2)) {
            QVERIFY2(localServer ? QFile::exists(file) : file.contains(":HOME/ann/"), qPrintable(file));
            QVERIFY2(program->Log().contains(file), qPrintable(program->Log()));
        }
        Panel().SetDisableWaveEncoding(false);
        QVERIFY(server->Tell("--lose-files"));
        Capture();
        const QString withReason = script(exportCount);
        QVERIFY2(withReason.startsWith(refusal + "\nFailed to read file"), qPrintable(withReason));

        // Without a status beside them nobody takes them for others, and no new capture has to replace them.
        if (localServer) { // the appliance has lost the earlier ones, too
            program->window->CloseProject(false);
            Open();
            QCOMPARE(Tab().WaveViewer()->Title(), "Counter - Wave Viewer (earlier capture)");
            QCOMPARE(script(exportCount), Path(file));
        }

        QVERIFY(server->Tell("--heal"));
        EVENTUALLY(Icon("triggerRun")->isEnabled());
        Capture();
        QCOMPARE(script(exportCount), Path(file));
    }

    void AnApplianceKeepsItsWavesAndItsCaptures()
    {
        Start(false);
        Capture();
        EVENTUALLY(Count(200) == "5A");
        QVERIFY(QFile::exists(Path("first_capture_cu0_dg0.rsdf")) && CaptureFiles().isEmpty());

        // Another appliance doesn't have the waves.
        qunsetenv(ProbeServer::addressVariable); // of a network, none is the probe's server
        auto other = std::make_unique<ZpServerProcess>(QList<ZpServerProcess::Account>{{"ann", "secret"}},
                                                       QStringList{"--appliance", "--serial", "other"});
        const auto goToTheOther = [&] {
            LogOut();
            server.swap(other);
            TakeSession(&VtCmdSessionConnection::setConnect);
        };
        goToTheOther();
        EVENTUALLY(program->Log().contains("aren't on the connected Vantel"));
        QVERIFY2(!program->Log().contains("Failed to open"), qPrintable(program->Log()));
        goToTheOther();
        EVENTUALLY(Count(200) == "5A");

        // The appliance loses this program during a capture.
        TriggerOn("33");
        Panel().SetTriggerPosition(77);
        Panel().SetManualDataDownload(true);
        QCOMPARE(program->window->SaveProjectFile(), 0);
        QVERIFY(server->Tell("--pace 100000"));
        QCOMPARE(Panel().StartCapture(), 0);
        program->vantel->getVantelClient()->BeginShutDown({});
        program.reset();

        program = std::make_unique<WholeProgram>(false);
        AppVolatileSettings::GetInstance()->SetValue(VolatileKeys::IpValidId, false);
        Open();
        Panel().SetTriggerPosition(5);
        TakeSession(&VtCmdSessionConnection::setReconnect);
        QVERIFY(server->Tell("--pace 0"));
        EVENTUALLY(Panel().Status() == "Done" && Icon("downloadData")->isEnabled());
        QCOMPARE(Panel().TriggerPosition(), 77);
        Capture("downloadData");
        EVENTUALLY(Count(77) == "33");
    }

    void WavesStayWithTheirAppliance()
    {
        Start(false);
        Capture();
        EVENTUALLY(Count(200) == "5A");
        qunsetenv(ProbeServer::addressVariable); // of a network, none is the probe's server
        auto other =
            std::make_unique<ZpServerProcess>(QList<ZpServerProcess::Account>{{"ann", "secret"}},
                                              QStringList{"--appliance", "--trace", "--serial", "other"});
        server.swap(other);
        TakeSession(&VtCmdSessionConnection::setConnect); // beside the first one's
        EVENTUALLY(Icon("triggerRun")->isEnabled() && Panel().Ranges().getSuccess());
        EVENTUALLY(Count(200) == "5A");
        QVERIFY(server->Requests("FileOpen").isEmpty());
        other->Kill();
        EVENTUALLY(!Waves().GetSdfIntf()->IsInitialised());
        Capture();
        EVENTUALLY(Count(200) == "5A" && !server->Requests("FileOpen").isEmpty());
        program.reset();
    }

    void TheFirmwareUpdateStaysWithTheSession()
    {
        Start(false);
        qunsetenv(ProbeServer::addressVariable); // of a network, none is the probe's server
        auto other = std::make_unique<ZpServerProcess>(QList<ZpServerProcess::Account>{{"ann", "secret"}},
                                                       QStringList{"--appliance", "--serial", "other"});
        server.swap(other);
        TakeSession(&VtCmdSessionConnection::setConnect);
        const QString image = Path("first_capture.vpf");
        const auto update = [&] {
            const WorkFor script(WorkFor::Script);
            const DialogUser<QDialog> user([&](QDialog &dialog) {
                dialog.findChild<QLineEdit *>()->setText(image);
                ::Click(dialog, "update_pushButton");
                dialog.close();
            });
            program->Action("action_Firmware_Update")->trigger();
        };
        update();
        QCOMPARE(Content(server->getFolder() + "/flash1.bin"), Content(image));

        VantelClient &client = *program->vantel->getVantelClient();
        while (client.CurrentLink()->getSessionConnected())
            QVERIFY(!client.DisconnectSession(client.CurrentLink(), 1, false, false).HasError());
        update();
        QVERIFY(program->Log().contains("Vantel not connected."));
        QVERIFY(!QFile::exists(other->getFolder() + "/flash1.bin"));
        program.reset();
    }

    void ACaptureGoesOnBesideAnotherSession()
    {
        Start(false);
        QVERIFY(server->Tell("--pace 60000"));
        Click("triggerRun");
        EVENTUALLY(Panel().Status() == "Prefetching...");
        const BoxAnswer no(QMessageBox::No);
        {
            const WorkFor user(WorkFor::Click);
            TakeSession(&VtCmdSessionConnection::setConnect, 2);
        }
        QCOMPARE(program->vantel->getVantelClient()->CurrentLink()->getSessionId(), 2u);
        QVERIFY(server->Tell("--pace 0"));
        EVENTUALLY(Panel().Status() == "Done" && Count(200) == "5A");
        QCOMPARE(no.count, 0);
        program.reset();
    }

    void OnlyWhatRunsInASessionEndsWithIt()
    {
        Start(false);
        QVERIFY(server->Tell("--pace 60000"));
        Click("triggerRun");
        TakeSession(&VtCmdSessionConnection::setConnect, 2);
        const auto startPackets = [this] {
            program->debugging->SelectCaptureUnitByName("Packets");
            EVENTUALLY(Icon("triggerRun")->isEnabled());
            Click("triggerRun");
        };
        startPackets();
        const WorkFor user(WorkFor::Click);
        const BoxAnswer yes(QMessageBox::Yes);
        TakeSession(&VtCmdSessionConnection::setDisconnect, 2);
        QCOMPARE(yes.count, 1);
        QVERIFY(server->Tell("--pace 0"));
        program->debugging->SelectCaptureUnitByName("Counter");
        EVENTUALLY(Panel().Status() == "Done" && Count(200) == "5A");

        TakeSession(&VtCmdSessionConnection::setConnect, 2);
        WaitForEver();
        TakeSession(&VtCmdSessionConnection::setReconnect, 1);
        QVERIFY(server->Tell("--pace 60000"));
        startPackets();
        program->neighbours.vantelConnection.getVantelConnectionUi()->SendFromMenu(
            LinkCommand(program->vantel->getVantelClient()->CurrentLink(), ZemCmd::QueueThread,
                        &VtCmdVantelConnection::setDisconnectUser));
        QCOMPARE(yes.count, 2); // for both
        QVERIFY(program->captures->RunningPlaces().isEmpty());
        program.reset();
    }

    void AnotherSessionOfTheApplianceMayEnd()
    {
        Start(false);
        Capture();
        EVENTUALLY(Count(200) == "5A");
        VantelClient &client = *program->vantel->getVantelClient();
        const VtCfgNic &nic = *client.CurrentLink()->getCfgNic();
        client.VantelAdd(nic.getAddress());
        VtCfgLink *const second = nic.getCfgVantel()->getLinks().last();
        second->setUserName("ann");
        second->setPassword(ZpServerProcess::Digest("secret"));
        QString folder;
        QVERIFY(!client.ConnectUser(second).HasError());
        QVERIFY(!client.ConnectSession(second, 2, false, folder).HasError());
        WaitForEver();
        auto *const leave = new VtCmdSessionConnection;
        leave->setCfgLink(second);
        leave->setUuid(2);
        leave->setDisconnect(true);
        program->neighbours.vantelConnection.getVantelConnectionUi()->SendFromMenu(leave);
        EVENTUALLY(!second->getSessionConnected());
        QCOMPARE(Panel().Status(), "Waiting for trigger..."); // nobody was asked about that capture
        QCOMPARE(Count(200), "5A");
        program.reset();
    }

    void ACaptureGoesWithItsSession()
    {
        Start(false);
        Panel().SetManualDataDownload(true);
        WaitForEver();
        VantelClient elsewhere;
        QVERIFY(!elsewhere.DisconnectSession(LogIn(elsewhere), 1, false, false).HasError());
        EVENTUALLY(Panel().Status() == "Done (session ended)");
        TakeSession(&VtCmdSessionConnection::setConnect);
        EVENTUALLY(Icon("triggerRun")->isEnabled());
        QVERIFY(!Icon("downloadData")->isEnabled());
        program.reset();
    }

    /// The next capture has the same name there.
    void AProjectKnowsItsCaptureOnAnAppliance_data()
    {
        QTest::addColumn<bool>("sameAppliance");
        QTest::addColumn<QString>("reason");
        QTest::newRow("same") << true << ".rsdf' are gone: a later capture has replaced them";
        QTest::newRow("other") << false << "aren't on the connected Vantel";
    }
    void AProjectKnowsItsCaptureOnAnAppliance()
    {
        QFETCH(bool, sameAppliance);
        QFETCH(QString, reason);
        Start(false);
        Capture();
        EVENTUALLY(Count(200) == "5A");
        QCOMPARE(program->window->SaveProjectFile(), 0);
        LogOut();
        qunsetenv(ProbeServer::addressVariable); // of a network, none is the probe's server
        auto other = std::make_unique<ZpServerProcess>(QList<ZpServerProcess::Account>{{"ann", "secret"}},
                                                       QStringList{"--appliance", "--serial", "other"});
        if (!sameAppliance)
            server.swap(other);
        WriteFile(Path("next.vpf"), Content(ExampleProject()));
        QCOMPARE(program->window->LoadProjectFile(Path("next.vpf"), {}), 0);
        program->debugging->SelectCaptureUnitByName("Counter");
        TakeSession(&VtCmdSessionConnection::setConnect);
        EVENTUALLY(Icon("triggerRun")->isEnabled() && Panel().Ranges().getSuccess());
        TriggerOn("33");
        Capture();
        EVENTUALLY(Count(200) == "33");

        QVERIFY(!program->Log().contains(reason));
        QCOMPARE(program->window->LoadProjectFile(Path("first_capture.vpf"), {}), 0);
        program->debugging->SelectCaptureUnitByName("Counter");
        TakeSession(&VtCmdSessionConnection::setReconnect);
        EVENTUALLY(program->Log().contains(reason));
        QCOMPARE(Count(200), "");
        const ScriptUser script(program->debugging->GetScriptCmdHandler(), "design_debugging.capture_unit");
        const QString answer = script("do wave_viewer.export_waves.export SESSION_FOLDER");
        QVERIFY2(answer.contains(sameAppliance ? reason : "Failed to load file"), qPrintable(answer));
        program.reset();
    }

    /// The window still shows it.
    void NobodyTakesALaterCaptureForTheShownOne()
    {
        Start(false);
        Capture();
        EVENTUALLY(Count(200) == "5A");
        const ScriptUser script(program->debugging->GetScriptCmdHandler(),
                                "design_debugging.capture_unit.wave_viewer.export_waves");
        const auto exportAs = [&](const QString &format) {
            script("set file_format " + format);
            return script("do export SESSION_FOLDER");
        };
        const QStringList formats = {"comma_separated_value", "raw"};
        for (const QString &format : formats)
            QVERIFY2(exportAs(format).startsWith(Path("")), qPrintable(exportAs(format)));

        const QString samples = server->getHomeFolder() + "/ann/1/101/cu0_dg0.rawd";
        ReplaceFile(samples, Content(samples).replace('\x5A', '\x33'));
        const QString reason = ".rsdf' are gone: a later capture has replaced them.";
        for (const QString &format : formats)
            QVERIFY2(exportAs(format).endsWith(reason), qPrintable(exportAs(format)));
        SdfIntf &waves = *Waves().GetSdfIntf();
        const auto isFolded = [](const SignalInfo *bus) {
            return bus->getWidthInBits() > 1 && !bus->HasChildren();
        };
        const QList<SignalInfo *> buses = waves.GetSignalInfoList();
        QList<int> bits;
        waves.ExpandBus(int((*std::ranges::find_if(buses, isFolded))->getId()), bits, nullptr, nullptr);
        QVERIFY(waves.EditProblem().endsWith(reason));
        program.reset();
    }

    void TheWindowAnswersWhileACallHangs_data()
    {
        QTest::addColumn<bool>("localServer");
        QTest::addColumn<std::function<void(Test &)>>("act");
        const auto row = [](const char *call, bool localServer, const std::function<void(Test &)> &act) {
            QTest::newRow(call) << localServer << act;
        };
        const auto run = [](Test &test) {
            test.Click("triggerRun");
            QCOMPARE(test.Panel().Refusal(), "Gave up waiting for the answer.");
        };
        const auto close = [](Test &test) { test.program->window->CloseProject(false); };
        const auto capture = [](Test &test) {
            test.Click("triggerRun");
            QVERIFY(WaitUntil([&] { return test.program->Log().contains("Gave up"); }));
        };
        row("DiskUsage", true, run);
        row("SetCaptureConfig", true, run);
        row("CaptureStartStop", true, run);
        row("CaptureRanges", true, [run](Test &test) {
            test.TypeCaptures("3");
            run(test);
        });
        row("MmrAccess", true, [](Test &test) { test.program->Run("execute mmr_rd 0"); });
        row("SendProjectFile", true, [](Test &test) {
            test.program->vantel->ProjectFileLoaded(test.Path("first_capture.vpf"), true);
        });
        row("CloseProjectFile", true, close);
        row("SessionUse", true, close);
        row("DeleteCapture", true, capture);
        row("FileExists", false, capture);
        row("DisconnectUser", false, close);
        row("FileMap", false, [close](Test &test) { // the waves are being loaded
            test.Capture();
            QVERIFY(WaitUntil([&] { return !test.server->Requests("FileMap").isEmpty(); }));
            close(test);
        });
    }
    void TheWindowAnswersWhileACallHangs()
    {
        QFETCH(bool, localServer);
        QFETCH(std::function<void(FirstCaptureTest &)>, act);
        Start(localServer);
        QVERIFY(server->Tell(QString("--hang ") + QTest::currentDataTag()));
        const QDeadlineTimer halfTheCallsLimit(30'000);
        const ImpatientUser user;
        act(*this);
        EVENTUALLY(user.ShownAfter() > 900 && program->Log().contains("Gave up"));
        QVERIFY(user.WindowWasAlive() && !halfTheCallsLimit.hasExpired());
        const QString log = program->Log();
        QVERIFY2(log.count("Gave up waiting for ") == 1 && !log.contains("Error"),
                 qPrintable(log.sliced(log.indexOf("Gave up"))));
    }

    void ARunEndsWithItsProject()
    {
        Start(true);
        QVERIFY(server->Tell("--hang DiskUsage"));
        QTimer script; // the window itself takes no clicks meanwhile
        connect(&script, &QTimer::timeout, [&] {
            if (server->Requests("DiskUsage").isEmpty())
                return;
            script.stop();
            Open();
            QVERIFY(server->Tell("--heal"));
        });
        script.start(10);
        Click("triggerRun");
        QVERIFY(!script.isActive() && server->Requests("CaptureStartStop").isEmpty());
        QVERIFY2(!program->Log().contains("Error"), qPrintable(program->Log()));
        EVENTUALLY(Icon("triggerRun")->isEnabled() && Panel().Ranges().getSuccess());
        Capture();
    }

    void NobodyWaitsForWhatNobodyAskedFor()
    {
        Start(true);
        const QString range = Panel().findChild<QLabel *>("numberOfSegmentsRange_label")->text();
        QVERIFY(server->Tell("--hang CaptureRanges"));
        const ImpatientUser user;
        TypeCaptures("300000");
        QCOMPARE(program->project.DesignDebugging()
                     ->CaptureUnitSettingsByIndex(0)
                     ->CaptureControlSettings()
                     ->NrOfSegments(),
                 300'000);
        QTest::qWait(2000);
        QCOMPARE(Panel().findChild<QLabel *>("numberOfSegmentsRange_label")->text(), range);
        program->window->CloseProject(false);
        QVERIFY(user.ShownAfter() < 0 && user.WindowWasAlive());

        // A run uses what the probe makes of the number.
        QVERIFY(server->Tell("--heal"));
        Open();
        EVENTUALLY(Icon("triggerRun")->isEnabled());
        TypeCaptures("300000");
        Capture();
        QCOMPARE(Panel().NumberOfCaptures(), 262'144);
    }

    void ClosedWavesWaitForNoAnswer()
    {
        Start(false);
        Capture();
        EVENTUALLY(Count(200) == "5A");
        QVERIFY(server->Tell("--hang FileClose"));
        const ImpatientUser user;
        program->window->CloseProject(false);
        EVENTUALLY(!server->Requests("FileClose").isEmpty());
        QVERIFY(user.ShownAfter() < 0 && user.WindowWasAlive());
    }

private:
    void TypeCaptures(const QString &number) const
    {
        auto *field = Panel().findChild<QLineEdit *>("numberOfSegments_lineEdit");
        field->selectAll();
        QTest::keyClicks(field, number);
        QTest::keyClick(field, Qt::Key_Return);
    }

    std::unique_ptr<QTemporaryDir> folder;
    std::unique_ptr<ZpServerProcess> server;
    std::unique_ptr<WholeProgram> program;
};

QTEST_MAIN(FirstCaptureTest)
#include "first_capture_test.moc"
