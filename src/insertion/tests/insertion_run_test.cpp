#include "config/captureunits/remap_update_cfg.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/tests/standins/waiting.h"
#include "insertion/capture/capture_units.h"
#include "insertion/capture/ip_tree.h"
#include "insertion/probes/data_group.h"
#include "insertion/progress/insertion_progress_impl.h"
#include "insertion/tests/standins/example_pages.h"

#include <QCheckBox>
#include <QLineEdit>
#include <QPushButton>
#include <QTest>
#include <QTimer>

#include <csignal>

namespace
{

/// Also until the last lines have reached the log.
bool Ended(ExamplePages &pages)
{
    const bool ended = WaitUntil([&] { return !pages.run.GetRunning(); });
    QCoreApplication::processEvents();
    return ended;
}

bool RunToItsEnd(ExamplePages &pages)
{
    pages.log.clear();
    return pages.run.Start() == 0 && Ended(pages);
}

/// Whether the core with which debugging works has the probe.
bool IsDebugged(ExamplePages &pages, const QString &probe)
{
    return pages.project.States().Core() && pages.project.Debugged().probes.Ruvir(probe, 0);
}
} // namespace

class InsertionRunTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { ReadCatalogues(); }

    void InsertsImplementsAndReuses()
    {
        ExamplePages pages;
        const VivadoStandIn vivado({"design.tcl", InProject("src/amdflow/tests/design_audit.tcl")});
        QCOMPARE(pages.run.Start(), -1);
        QVERIFY(vivado.Link(pages.tool));
        InsertionProgressImpl &options = *pages.run.GetInsertionProgressImpl();
        QCOMPARE(options.SetImplementationName("impl_3"), -1);
        QCOMPARE(options.SetImplementationName("impl_2"), 0);
        options.SetGenerateBitstream(true);
        pages.settings.DownstreamSettings()->SetSymLink(false);
        ProjectSections named = pages.project.Debugged();
        named.probes.Rename(named.probes.Ruvir("u_core/tx_valid", 1)->Id(), "valid");
        pages.project.UpdateProbes(named);

        auto *button = pages.Find<QPushButton>("insert_pushButton");
        QTest::mouseClick(button, Qt::LeftButton);
        QTest::mouseDClick(button, Qt::LeftButton); // this alone is only the second click
        QTest::mouseRelease(button, Qt::LeftButton);
        pages.link.SetPart("xcvm"); // nothing of it reaches the run
        pages.page->UpdateCfg();
        QCOMPARE(button->text(), "Cancel Insertion    ");
        QVERIFY(!pages.Find<QCheckBox>("implement_checkBox")->isEnabled());
        EVENTUALLY(pages.Rows(pages.run, "Done").startsWith("10")); // a step may be over before anybody looks
        pages.link.SetPart("xc7k325tffg900-2");
        pages.link.SetLineRate(6'250'000'000);
        QVERIFY(Ended(pages));
        VERIFY_LOGGED(pages, "Zembrel IP insertion completed successfully.\n");
        VERIFY_LOGGED(pages, "write_bitstream Complete!\nImplementation completed successfully. [box]");
        QCOMPARE(pages.Rows(pages.run, "Done"), "10 11 12 15 16 17 18 19 21 22 23 24");
        QCOMPARE(Ask(pages.tool, "faults_of u0_zmi_top"), "");
        QVERIFY(pages.settings.DownstreamSettings()->SymLink() && IsDebugged(pages, "valid"));

        const QUuid built = pages.core.Uuid();
        pages.Open(pages.file);
        QVERIFY(!built.isNull() && pages.core.Uuid() == built);
        QVERIFY(pages.project.RestoreArchive(pages.project.GetArchiveIndex(built, 0))->Implemented());
        EVENTUALLY(pages.log.contains("Detected clock period"));
        QVERIFY(!pages.log.contains("already used")); // by the core itself
        QCOMPARE(pages.core.RunInsertion()->OutputFolder(), "output");
        QCOMPARE(pages.settings.FpgaType()->Part(), "xc7k325tffg900-2");

        // The same core for another net, in the design opened anew.
        const VivadoStandIn again;
        pages.tool.Close();
        QVERIFY(again.Link(pages.tool));
        DataGroup &group = *pages.page->GetCaptureUnits()->GetDataGroup();
        pages.page->GetCaptureUnits()->GetTree()->SelectDataGroup("Processor");
        QCOMPARE(group.RuvirRemove("gen[0].u_lane/q[7..0]") + group.RuvirAdd("gen[1].u_lane/q[7..0]"), 0);
        QCOMPARE(group.RuvirSetSelect("gen[1].u_lane/q[7..0]") + group.RuvirSetTrigger(false), 0);
        QVERIFY(IsDebugged(pages, "gen[0].u_lane/q[7..0]"));
        pages.run.SetUseCache(true);
        options.SetImplementDesign(false);
        QVERIFY(RunToItsEnd(pages));
        VERIFY_LOGGED(pages, "Reused Zembrel IP " + built.toString());
        VERIFY_LOGGED(pages, "completed successfully. [box]");
        QCOMPARE(pages.Rows(pages.run, "Skipped : used cache"), "12 15 16 17 18 19");
        VERIFY_LOGGED(pages, "names of its waves are right once the new bitstream is loaded.");
        QVERIFY(pages.core.Uuid() == built && TextOf(pages.file).contains(built.toString()));
        QVERIFY(IsDebugged(pages, "gen[1].u_lane/q[7..0]"));
        QCOMPARE(group.GetCfg()->Name(), "Processor"); // a run takes no choice away
        QCOMPARE(pages.Leftovers(), QStringList());
    }

    void FlowsAndFamilies_data()
    {
        QTest::addColumn<QString>("part");
        QTest::addColumn<QString>("design"); // none in the RTL flow
        QTest::addColumn<QString>("rows");
        QTest::addColumn<int>("files");
        QTest::newRow("7-series RTL") << "xc7k325tffg900-2"
                                      << ""
                                      << "10 11 12 15 16 17 18 19 23 25" << 7;
        QTest::newRow("UltraScale+ RTL") << "xcvu9p"
                                         << ""
                                         << "10 11 12 13 14 15 16 17 18 19 23 25" << 7;
        QTest::newRow("UltraScale+") << "xcvu9p"
                                     << "ultrascale_plus.tcl"
                                     << "10 11 12 13 14 15 16 17 18 19 21 22 23 24" << 0;
        QTest::newRow("Versal RTL") << "xcvm"
                                    << ""
                                    << "1 2 3 4 5 6 11 12 13 14 15 16 17 18 19 25" << 12;
        QTest::newRow("Versal") << "xcvm"
                                << "versal.tcl"
                                << "10 11 12 13 14 15 16 17 18 19 20 21 24" << 3;
    }
    void FlowsAndFamilies()
    {
        QFETCH(QString, part);
        QFETCH(QString, design);
        ExamplePages pages(design.isEmpty() ? MainAppCfgDB::Rtl : MainAppCfgDB::Netlist);
        std::optional<VivadoStandIn> vivado;
        if (!design.isEmpty())
            QVERIFY(vivado.emplace(QStringList{design}).Link(pages.tool));
        pages.link.SetPart(part);
        QCOMPARE(pages.run.GetInsertionProgressImpl() == nullptr, design.isEmpty());
        QVERIFY(RunToItsEnd(pages));
        VERIFY_LOGGED(pages, "completed successfully. [box]");
        QTEST(pages.Rows(pages.run, ""), "rows");
        QTEST(pages.Rows(pages.run, "Done"), "rows");
        QTEST(int(pages.Output().split(' ', Qt::SkipEmptyParts).size()), "files");
        QVERIFY(pages.project.GetArchiveIndex(pages.core.Uuid(), 0) >= 0);
        pages.Open(pages.file);
        QVERIFY(pages.project.GetArchiveIndex(pages.core.Uuid(), 0) >= 0);
    }

    void AnArchiveDescribesTheCoreThatWasBuilt()
    {
        ExamplePages pages(MainAppCfgDB::Rtl);
        pages.run.SetUseCache(true);
        CfgDBCaptureUnits &units = *pages.core.CaptureUnits();
        QCOMPARE(pages.run.Start(), 0);
        CfgDBCaptureUnit *const added = units.AddCaptureUnit(true);
        QVERIFY(Ended(pages));
        VERIFY_LOGGED(pages, "The project keeps the UUID of its former core");
        QVERIFY(pages.core.Uuid().isNull());
        const CfgDBCoreInsertion &built = *pages.project.Archives()->Archive(0)->CoreInsertion();
        QVERIFY(!built.Uuid().isNull());
        QCOMPARE(built.CaptureUnits()->NrOfCaptureUnits(), units.NrOfCaptureUnits() - 1);

        // The same core again, which keeps the names that it is debugged with.
        const QUuid uuid = built.Uuid();
        units.RemoveCaptureUnit(added);
        const CfgDBDataGroup &group =
            *pages.project.Debugged().coreInsertion.CaptureUnits()->CaptureUnitByIndex(0)->DataGroupByIndex(
                0);
        pages.project.Debugged().probes.Rename(group.Ruvir(0)->Ruvir()->Id(), "debugged");
        pages.project.Plan().probes.Rename(0, "planned");
        QVERIFY(RunToItsEnd(pages));
        VERIFY_LOGGED(pages, "Reused Zembrel IP " + uuid.toString());
        QVERIFY2(!pages.log.contains("bitstream"), qPrintable(pages.log));
        QVERIFY(pages.core.Uuid() == uuid && IsDebugged(pages, "debugged"));
    }

    void AProjectEditedMeanwhileKeepsWhatFitsTheCore_data()
    {
        using Edit = std::function<void(MainAppCfgDB &, CfgDBDataGroup &)>;
        QTest::addColumn<Edit>("edit");
        QTest::addColumn<bool>("fits");
        QTest::newRow("another name")
            << Edit([](MainAppCfgDB &, CfgDBDataGroup &group) { group.SetName("renamed"); }) << true;
        QTest::newRow("another net") << Edit([](MainAppCfgDB &project, CfgDBDataGroup &group) {
            const int width = group.Ruvir(0)->Ruvir()->Width();
            const bool trigger = group.Ruvir(0)->IsTrigger();
            group.RemoveRuvir(0);
            group.InsertRuvir(0,
                              RemapUpdateCfg::MakeSignal(project.Plan().probes, {"other", width, trigger}));
        }) << false;
        QTest::newRow("another line rate") << Edit([](MainAppCfgDB &project, CfgDBDataGroup &) {
            project.Plan().coreInsertion.LinkSettings()->RefClockSettings()->SetLineRate(5'000'000'000);
        }) << false;
        QTest::newRow("another lane") << Edit([](MainAppCfgDB &project, CfgDBDataGroup &) {
            CfgDBLinkSettingsUpstream &link =
                *project.Plan().coreInsertion.LinkSettings()->UpstreamSettings();
            link.SetTransceiverEnable(3, !link.TransceiverEnable(3));
        }) << false;
    }
    void AProjectEditedMeanwhileKeepsWhatFitsTheCore()
    {
        QFETCH(std::function<void(MainAppCfgDB &, CfgDBDataGroup &)>, edit);
        QFETCH(bool, fits);
        ExamplePages pages;
        const VivadoStandIn vivado;
        QVERIFY(vivado.Link(pages.tool));
        QCOMPARE(pages.run.Start(), 0);
        edit(pages.project, *pages.core.CaptureUnits()->CaptureUnitByIndex(0)->DataGroupByIndex(0));
        QVERIFY(Ended(pages));
        VERIFY_LOGGED(pages, "Zembrel IP insertion completed successfully.");
        const QUuid built = pages.project.Archives()->Archive(0)->CoreInsertion()->Uuid();
        QCOMPARE(pages.core.Uuid(), fits ? built : QUuid());
        QCOMPARE(pages.log.contains("The project keeps the UUID of its former core"), !fits);
    }

    void RefusesToStart()
    {
        WorkFor::Cause toldTo = WorkFor::Unknown;
        ExamplePages pages(MainAppCfgDB::Rtl);
        pages.run.SetInstanceName("[exec x]");
        QCOMPARE(quint32(pages.run.Start()), 0x8003041c);
        pages.run.SetInstanceName("core");
        pages.run.SetOutputFolder({});
        QCOMPARE(quint32(pages.run.Start()), 0x8003041d);
        pages.run.SetOutputFolder("init.tcl/below");
        QCOMPARE(quint32(pages.run.Start()), 0x8003041f);
        pages.run.SetOutputFolder("/proc"); // where nobody can write
        QCOMPARE(quint32(pages.run.Start()), 0x80030423);
        AppVolatileSettings::GetInstance()->SetValue(VolatileKeys::ProjectFilePath, "/proc/example.vpf");
        QCOMPARE(quint32(pages.run.Start()), 0x80010004);
        AppVolatileSettings::GetInstance()->SetValue(VolatileKeys::ProjectFilePath,
                                                     pages.home.filePath("example.vpf"));

        pages.run.SetOutputFolder("new/folder");
        auto *toolFolder = pages.Find<QLineEdit>("vivadoInstallationFolder_lineEdit");
        const QString former = toolFolder->text();
        toolFolder->setText(pages.home.path());
        QVERIFY(toolFolder->property("error").toBool());
        QCOMPARE(pages.core.RunInsertion()->EdaToolPath(), former);
        connect(pages.page.get(), &CoreInsertion::Log, this, [&] { toldTo = WorkFor::Now(); });
        QCOMPARE(pages.run.Start(), LinkCode::noExecutable);
        {
            const WorkFor later(WorkFor::Unknown); // as an event loop works for
            QCoreApplication::processEvents();
        }
        QCOMPARE(toldTo, WorkFor::Script); // which gets no box
        VERIFY_LOGGED(pages,
                      "Could not find Vivado executable.\n" + pages.home.filePath("vivado") + " [box]\n");
        QVERIFY(QDir(pages.home.path()).mkpath("bin"));
        WriteFile(pages.home.filePath("bin/vivado"), "");
        QVERIFY(pages.run.SetEdaInstallationFolder(pages.home.path())); // as its installer leaves it
    }

    void WarnsOfWhatTheCoreWontHave()
    {
        ExamplePages pages;
        const VivadoStandIn vivado;
        QVERIFY(vivado.Link(pages.tool));
        pages.settings.UpstreamSettings()->AdvancedSettings()->SetEnable(true);
        pages.settings.UpstreamSettings()->AdvancedSettings()->setInsertVio(true);
        pages.core.CaptureUnits()->CaptureUnitByIndex(0)->SetSamplingFrequency(0);
        pages.core.CaptureUnits()->CaptureUnitByIndex(1)->SetSamplingFrequency(100'000'000);
        pages.InShell("standin::before {create_project *} {exit 1}"); // the checks are over by then
        QVERIFY(RunToItsEnd(pages));
        VERIFY_LOGGED(pages, "This debug core has no Virtual IO for TxDiffCtrl.");
        VERIFY_LOGGED(pages,
                      "The sampling frequency of \"System\" is unknown, so its waves will have no times.");
        VERIFY_LOGGED(pages, "In the design adc_clk has 125 MHz, but the waves of \"Converter\"");
        QVERIFY(!pages.log.contains("In the design sys_clk"));
    }

    void FailuresSayWhy()
    {
        ExamplePages pages;
        VivadoStandIn vivado;
        QVERIFY(vivado.Link(pages.tool));
        const auto fails = [&](const QString &rows, const QString &message) {
            return RunToItsEnd(pages) && pages.Rows(pages.run, "Error") == rows &&
                   pages.log.contains(message) && pages.log.count("[box]") == 1 &&
                   pages.Leftovers().isEmpty();
        };
        Ask(pages.tool, "standin::before {launch_runs *} {set standin::implementationEnd $::end}");
        pages.InShell("standin::before {launch_runs *} {exit 1}");
        QVERIFY2(fails("19", "Zembrel IP insertion failed. "), qPrintable(pages.log));
        pages.InShell("standin::before {create_project *} {error {ERROR: no licence}}");
        QVERIFY2(fails("15", "no licence"), qPrintable(pages.log));
        pages.InShell("standin::before {launch_runs *} {proc standin::RunGhdlSynthesis args {"
                      "Fail {no such entity.\nERROR: the second.}}}");
        QVERIFY2(fails("19", "0x80030481\n\nERROR: [Stand-in] no such entity. [box]"), qPrintable(pages.log));
        pages.InShell({});
        pages.file = "/no such folder/saved.vpf";
        QVERIFY2(fails("", "ZEMBREL IP insertion aborted."), qPrintable(pages.log));
        QVERIFY(pages.core.Uuid().isNull() && pages.project.Archives()->NrOfArchives() == 0);
        QCOMPARE(Ask(pages.tool, "get_cells -quiet u0_zmi_top"), "");

        pages.file = pages.home.filePath("saved.vpf");
        Ask(pages.tool, "standin::before {update_design *} {error full}");
        QVERIFY2(fails("21", "full"), qPrintable(pages.log));
        QVERIFY(pages.core.Uuid().isNull() && pages.project.Archives()->NrOfArchives() == 0);
        Ask(pages.tool, "set standin::hooks {}; standin::before {launch_runs *} {set "
                        "standin::implementationEnd $::end}");

        pages.run.SetUseCache(true);
        Ask(pages.tool, "set ::end error");
        QVERIFY2(fails("24", "Implementation failed."), qPrintable(pages.log));
        const QUuid inserted = pages.core.Uuid();
        QVERIFY2(fails("10", "already exists in design"), qPrintable(pages.log));
        QCOMPARE(pages.core.Uuid(), inserted);
        Ask(pages.tool, "remove_net u_core/tx_valid");
        QVERIFY2(fails("10", "u_core/tx_valid"), qPrintable(pages.log));
        Ask(pages.tool, "standin::before get_hierarchy_separator {exit 1}");
        QVERIFY2(fails("10", "Vivado shell is disconnected."), qPrintable(pages.log));
        QCOMPARE(pages.log.count("disconnected"), 1); // beside the link's own line
    }

    void ACancelledInsertionLeavesNothing()
    {
        ExamplePages pages;
        const QTemporaryDir plain(pages.temporaryFolder + "/plain"); // most paths need no braces in Tcl
        qputenv("TMPDIR", plain.path().toUtf8());
        const QString hold = pages.home.filePath("hold");
        const VivadoStandIn vivado({"design.tcl", InProject("src/amdflow/tests/design_audit.tcl")});
        QVERIFY(vivado.Link(pages.tool));
        const QString ports = Ask(pages.tool, "get_ports");
        const QUuid former = pages.MarkInserted();
        Ask(pages.tool, "standin::before {connect_net *} {if {![info exists held]} {set held [close [open {" +
                            hold + "} w]]; while {[file exists {" + hold + "}]} {after 20}}}");
        pages.run.SetUseCache(true);
        QCOMPARE(pages.run.Start(), 0);
        EVENTUALLY(QFile::exists(hold));
        QCOMPARE(pages.core.Uuid(), former);
        QVERIFY(TextOf(pages.file).contains("Implemented=\"0\"")); // the next one's, in case all ends now
        pages.project.Archives()->SetMaxArchives(5);
        pages.project.States().AddSnapshot(pages.project.Plan());
        pages.run.Stop();
        QFile::remove(hold);
        QVERIFY(Ended(pages));
        VERIFY_LOGGED(pages, "Zembrel IP insertion cancelled. [box]");
        QCOMPARE(Ask(pages.tool, "get_cells -quiet u?_zmi*"), "");
        QCOMPARE(Ask(pages.tool, "get_ports"), ports);
        pages.Open(pages.file);
        QCOMPARE(pages.core.Uuid(), former);
        QVERIFY(pages.project.GetArchiveIndex(pages.core.Uuid(), 0) >= 0);
        QCOMPARE(pages.project.Archives()->NrOfArchives(), 2); // and what was archived meanwhile

        // The tool lets go of nothing.
        Ask(pages.tool,
            "standin::before {create_port *} {error full}; standin::before {remove_cell *} {error busy}");
        QVERIFY(RunToItsEnd(pages));
        VERIFY_LOGGED(pages, "The debug core may still be in the design. Please open the design anew. [box]");
        Ask(pages.tool, "set standin::hooks {}");
        QVERIFY(RunToItsEnd(pages));
        VERIFY_LOGGED(pages,
                      "u0_zmi_top is left of an insertion that didn't end. Open the design anew. [box]");
        QCOMPARE(pages.Rows(pages.run, "Error"), "10"); // before anything is built
    }

    void ImplementationEnds_data()
    {
        QTest::addColumn<QString>("end");
        QTest::addColumn<bool>("bitstream");
        QTest::addColumn<QString>("lines");
        const QString result = "Implementation completed, with this result:\n"
                               "route_design Complete, Failed Timing! [box]";
        QTest::newRow("failed timing")
            << "failed_timing" << false << "route_design Complete, Failed Timing!\n" + result;
        QTest::newRow("failed timing, then the bitstream")
            << "failed_timing" << true << "write_bitstream Complete!\n" + result;
        QTest::newRow("no bitstream") << "bitstream_error" << true << "Implementation failed.";
        QTest::newRow("cancelled") << "never" << false
                                   << "Implementation cancelled.\nThe debug core is in the design.";
    }
    void ImplementationEnds()
    {
        QFETCH(QString, end);
        QFETCH(bool, bitstream);
        QFETCH(QString, lines);
        ExamplePages pages;
        pages.run.GetInsertionProgressImpl()->SetGenerateBitstream(bitstream);
        const VivadoStandIn vivado({"design.tcl"}, "standin::before {reset_run *} {incr ::resets}\n"
                                                   "set standin::implementationEnd " +
                                                       end.toUtf8());
        QVERIFY(vivado.Link(pages.tool));
        QCOMPARE(pages.run.Start(), 0);
        if (end == "never") {
            EVENTUALLY(pages.log.contains("threads for implementation"));
            pages.run.Stop();
        }
        QVERIFY(Ended(pages));
        VERIFY_LOGGED(pages, lines);
        QCOMPARE(Ask(pages.tool, "set ::resets"), end == "never" ? "2" : "1");
    }

    void ClosingTheProjectInAnyStep_data()
    {
        QTest::addColumn<QByteArray>("command");
        QTest::addColumn<bool>("closesLink");
        QTest::newRow("in the batch shell") << QByteArray("create_project") << false;
        QTest::newRow("in the engineer's tool") << QByteArray("update_design") << false;
        QTest::newRow("with the program") << QByteArray("update_design") << true;
    }
    void ClosingTheProjectInAnyStep()
    {
        QFETCH(QByteArray, command);
        QFETCH(bool, closesLink);
        ExamplePages pages;
        const QString hold = pages.home.filePath("hold");
        const QString takenOut = pages.home.filePath("taken out");
        const QByteArray wait = "standin::before {" + command + " *} {close [open {" + hold.toUtf8() +
                                "} w]; while {[file exists {" + hold.toUtf8() + "}]} {after 20}}";
        pages.InShell(wait);
        const QUuid former = pages.MarkInserted();
        const VivadoStandIn vivado;
        QVERIFY(vivado.Link(pages.tool));
        Ask(pages.tool,
            wait + "; standin::before {remove_cell u0_zmi_top} {close [open {" + takenOut + "} w]}");
        QCOMPARE(pages.run.Start(), 0);
        EVENTUALLY(QFile::exists(hold));

        pages.Open(VivadoStandIn::Example("example.vpf"));
        if (closesLink)
            pages.tool.Close();
        QFile::remove(hold);
        QVERIFY(Ended(pages));
        VERIFY_LOGGED(pages, "its project was closed");
        if (closesLink)
            EVENTUALLY(QFile::exists(takenOut));
        else
            QCOMPARE(Ask(pages.tool, "get_cells -quiet u0_*"), "");
        QVERIFY2(!pages.log.contains("[box]") && !pages.log.contains("Failed"), qPrintable(pages.log));
        QVERIFY(!pages.project.ProjectChanged(MainAppCfgDB::MatchCoreInsertion));
        QCOMPARE(pages.Leftovers(), QStringList());
        pages.Open(pages.file);
        QCOMPARE(pages.core.Uuid(), former);
        QVERIFY(pages.project.GetArchiveIndex(pages.core.Uuid(), 0) >= 0);
    }

    void TheProjectKnowsTheCoreInTheOutputFolder_data()
    {
        QTest::addColumn<bool>("fails");
        QTest::addColumn<QString>("line");
        QTest::newRow("cancelled too late") << false << "Zembrel IP generation completed successfully. [box]";
        QTest::newRow("failed behind the netlist") << true << "Zembrel IP generation failed.";
    }
    void TheProjectKnowsTheCoreInTheOutputFolder()
    {
        QFETCH(bool, fails);
        QFETCH(QString, line);
        ExamplePages pages(MainAppCfgDB::Rtl);
        const QDir output(pages.home.filePath("output"));
        QTimer announced; // the core. No event is delivered from then on until the run is cancelled.
        connect(&announced, &QTimer::timeout, [&] {
            if (!QFile::exists(pages.file))
                return;
            announced.stop();
            while (!output.exists("zmi_top_wrapper.edf"))
                QThread::msleep(1);
            pages.run.Stop();
        });
        if (fails)
            output.mkdir("zmi_top_wrapper.xdc"); // in the way of the file
        else
            announced.start(0);
        QVERIFY(RunToItsEnd(pages));
        VERIFY_LOGGED(pages, line);
        pages.Open(pages.file);
        QVERIFY(!pages.core.Uuid().isNull() && pages.project.Archives()->OfCore(pages.core.Id()));
    }

    void CancelCloseAndQuit()
    {
        ExamplePages pages(MainAppCfgDB::Rtl);
        auto *button = pages.Find<QPushButton>("insert_pushButton");
        button->click();
        button->click();
        QVERIFY(!button->isEnabled() && Ended(pages) && button->isEnabled());
        VERIFY_LOGGED(pages, "Zembrel IP generation cancelled. [box]");
        QVERIFY(pages.core.Uuid().isNull() && pages.Output().isEmpty());

        const QString pidFile = pages.home.filePath("pid");
        pages.InShell("standin::before {launch_runs *} {standin::WriteFile {" + pidFile.toUtf8() +
                      "} [pid] 1; after 1000000}");
        for (const bool quit : {false, true}) {
            QFile::remove(pidFile);
            QCOMPARE(pages.run.Start(), 0);
            EVENTUALLY(TextOf(pidFile).toInt() > 0);
            if (quit) {
                pages.page.reset();
            } else {
                pages.Open(VivadoStandIn::Example("example.vpf"));
                QVERIFY(Ended(pages));
                QVERIFY(!pages.project.ProjectChanged(MainAppCfgDB::MatchCoreInsertion));
                QCOMPARE(pages.Rows(pages.run, "-"), pages.Rows(pages.run, ""));
                pages.project.SetFlowType(MainAppCfgDB::Rtl);
            }
            EVENTUALLY(kill(TextOf(pidFile).toInt(), 0) != 0);
            QCOMPARE(pages.Leftovers(), QStringList());
        }
    }
};

QTEST_MAIN(InsertionRunTest)
#include "insertion_run_test.moc"
