#include "app/tests/standins/what_is_captured.h"
#include "app/tests/standins/whole_program.h"
#include "eco/tests/standins/eco_user.h"
#include "foundation/tests/standins/box_answer.h"
#include "foundation/tests/standins/waiting.h"
#include "foundation/tests/standins/zp_server_process.h"
#include "foundation/work_for.h"
#include "fpga/catalogue/fpga_db.h"
#include "insertion/run/run_insertion.h"
#include "vendortool/tests/standins/vivado_stand_in.h"
#include "waveviewer/model/wave_cfg.h"

#include <QStackedWidget>

/// Ends the test when a step of it has failed: the next ones stand on it.
#define STEP(step)                                                                                           \
    do {                                                                                                     \
        step;                                                                                                \
        if (QTest::currentTestFailed())                                                                      \
            return;                                                                                          \
    } while (false)

/// One project in one run of the program, from its creation to its last capture. The expected samples follow
/// from the pattern in docs/simulated-probe.md.
class WholeRoadTest : public QObject
{
    Q_OBJECT

    const WorkFor script{WorkFor::Script}; // its calls are those of a script

    void Script(const QString &lines)
    {
        QVERIFY(ReplaceFile(folder->filePath("step.tcl"), lines.toUtf8()));
        const bool failed = program->Run("source $folder/step.tcl").startsWith("error: ");
        QVERIFY2(!failed, qPrintable(program->Run("set errorInfo") + program->Log()));
    }
    /// The FPGA gets this core. From then on the probe no longer agrees to any project.
    void LoadBitstream(const QUuid &core, int ecoId)
    {
        QVERIFY(server->Tell(QString("--core %1:%2").arg(core.toString(QUuid::WithoutBraces)).arg(ecoId)));
    }
    void Reopen(const QString &file, const QUuid &core)
    {
        // Without a project there is nothing to hold against the design.
        const qsizetype warnings = program->Log().count("already been placed");
        STEP(Script("save_project; close_project"));
        QCoreApplication::processEvents();
        QCOMPARE(program->Log().count("already been placed"), warnings);
        STEP(LoadBitstream(core, 0));
        STEP(Script("open_project $folder/" + file));
        QVERIFY(!program->window->ProjectFileChanged());
    }
    /// With the trigger at sample 10.
    void Capture()
    {
        EVENTUALLY(program->Run("set_property context {}; execute vantel.session.ip.valid") == "true");
        STEP(Script("set_trigger_position 10; start_capture"));
        EVENTUALLY(program->Run("get_capture_status") == "Done");
    }
    /// The line of names, and that of the trigger's sample.
    QString Export()
    {
        Script(R"(
            set_exportwave_samples all_samples
            set_exportwave_format comma_separated_value
            set_exportwave_radix hexadecimal
            set_exportwave_outputfolder $folder
            set_exportwave_filename waves.csv
            export_wave)");
        const QString table = Content(folder->filePath("waves.csv"));
        QFile::remove(folder->filePath("waves.csv"));
        const QStringList lines = table.split('\n');
        return lines.first() + '\n' + lines.filter(QRegularExpression("^10,")).join('\n');
    }
    QString AtTrigger(const QString &signal) const
    {
        return ShownSample(ShownWaves(*program->debugging), signal, 10);
    }
    QStringList Rows() const
    {
        QStringList names;
        for (const auto *wave : ShownWaves(*program->debugging).GetWavesCfg()->AllWaves())
            names += wave->getName();
        return names;
    }
    QWidget *Page() const
    {
        return program->window->findChild<QStackedWidget *>("stackedWidget")->currentWidget();
    }

    std::unique_ptr<QTemporaryDir> folder;
    std::unique_ptr<ZpServerProcess> server;
    std::unique_ptr<WholeProgram> program;

    QString Circumstances() const { return program->Log(); }

private slots:
    void initTestCase() { FpgaDb::GetInstance()->ReadFpgaDb(VivadoStandIn::DeviceDatabase()); }
    void init()
    {
        WorkFor::SetBoxes(false);
        folder = std::make_unique<QTemporaryDir>(QDir::tempPath() + "/Größe 1");
        qputenv("XDG_DATA_HOME", folder->filePath("data").toLocal8Bit());
        qputenv("XDG_CACHE_HOME", folder->filePath("cache").toLocal8Bit());
        server = std::make_unique<ZpServerProcess>(QList<ZpServerProcess::Account>{{"ann", "secret"}},
                                                   QStringList(), ProbeServer::Folder());
        QVERIFY(server->IsReady());
        qputenv(ProbeServer::addressVariable, server->getAddress().toLatin1());
        program = std::make_unique<WholeProgram>(true);
        program->Run("set folder {" + folder->path() + "}; set vivado {" + VivadoStandIn::Folder() + "}");
    }
    void cleanup()
    {
        program.reset();
        server.reset();
        QDir::setCurrent("/");
        folder.reset();
    }

    void AFailedInsertionFailsItsScript()
    {
        const VivadoStandIn tool;
        QVERIFY(tool.Link(*program->vivado));
        Ask(*program->vivado, "standin::before {update_design *} {error full}");
        const QString answer = program->Run("source {" + InProject("src/app/tests/insertion_job.tcl") + '}');
        QVERIFY2(answer.startsWith("error: The debug core isn't in the design."), qPrintable(answer));
    }

    void TheNetlistRoad()
    {
        VivadoStandIn tool;
        QVERIFY(tool.Link(*program->vivado));
        STEP(Script("source {" + InProject("src/app/tests/insertion_job.tcl") + '}'));
        QVERIFY2(Ask(*program->vivado, "get_cells -quiet u0_zmi_top") == "u0_zmi_top",
                 qPrintable(program->Log()));
        const QUuid core = program->project.Debugged().coreInsertion.Uuid();
        QVERIFY(!core.isNull());

        STEP(Reopen("scripted.vpf", core));
        QCOMPARE(program->Run("select_cu Converter; list [get_part] [get_fifo_depth]"),
                 "xc7k325tffg900-2 2048");
        STEP(Script(R"(
            select_design_debugging
            select_debugging_cu {Capture Unit 1}
            add_trigger_and_signal {core/pc[15..0]}
            select_trigger_and_signal {core/pc[15..0]}
            set_trigger_and_operation == 0123)"));
        QCOMPARE(Page(), program->debugging);
        STEP(Capture());
        EVENTUALLY(AtTrigger("core/pc[15..0]") == "0123");
        QCOMPARE(Export(), "# Sample Nr,u_core/tx_valid,core/pc[15..0]\n10,0,0123");

        program->project.Archives()->SetMaxArchives(2);
        program->Run("select_insertion");
        QVERIFY(qobject_cast<CoreInsertion *>(Page()));
        program->window->findChild<QPushButton *>("eco_pushButton")->click();
        const EcoUser user(*program->window->findChild<EcoUi *>());
        user.WaitForJobs();
        user.Apply("disconnect", {0});
        QVERIFY2(user.Drop(*user.Drag({"u_core|tx_last"}), 0), qPrintable(program->Log()));
        user.Find<QLineEdit>("bitstreamFile_lineEdit").setText("top.bit");
        user.Run();
        QVERIFY2(Content(folder->filePath("top.bit")).contains("tx_last"), qPrintable(program->Log()));

        // Until the FPGA has the new bitstream, the names are those of the old one.
        STEP(Script("select_design_debugging"));
        EVENTUALLY(program->project.Debugged().coreInsertion.EcoId() == 0);

        // By this the README's script waits for the next core.
        const QString waiting = QString(Content(InProject("README.md"))).section("```tcl\n", 3, 3);
        STEP(Script(waiting.section("set former", 0, 0).replace("example.vpf", "scripted.vpf")));
        const QString former = program->Run("core_in_fpga");
        QVERIFY2(former.contains(core.toString()), qPrintable(former));

        // The condition on the probe that stayed still holds.
        STEP(LoadBitstream(core, 1));
        EVENTUALLY(program->Log().contains("and ECO ID 1."));
        QVERIFY(program->Run("core_in_fpga") != former);
        STEP(Script("select_design_debugging; select_debugging_cu {Capture Unit 1}"));
        STEP(Capture());
        EVENTUALLY(AtTrigger("u_core/tx_last") == "0" && Rows().contains("u_core/tx_last"));
        QVERIFY(!Rows().contains("u_core/tx_valid"));
        QCOMPARE(Export(), "# Sample Nr,u_core/tx_last,core/pc[15..0]\n10,0,0123");

        // Neither does the plan get the names given to this core, nor the core what is planned.
        STEP(Script("rename_ruvir 0 last"));
        STEP(Script(R"(
            select_capture_configuration
            select_cu {Capture Unit 1}
            select_data_group [lindex [get_all_data_group_names] 0]
            remove_ruvir u_core/tx_last
            add_ruvir u_core/tx_valid
            select_design_debugging)"));
        STEP(Capture());
        EVENTUALLY(Rows().contains("last") && !Rows().contains("u_core/tx_valid"));
        STEP(Script("select_capture_configuration; select_cu {Capture Unit 1}"));
        STEP(Script("select_data_group [lindex [get_all_data_group_names] 0]"));
        QVERIFY(program->Run("get_all_ruvir_names").contains("u_core/tx_valid"));
        QVERIFY2(!program->Log().contains("Error :"), qPrintable(program->Log()));
    }

    void AProbeGetsTheCoreOfARunThatEndsBehindItsPage()
    {
        const auto sent = [&](const QUuid &core) {
            const VtCfgLink *link = program->vantel->getVantelClient()->CurrentLink();
            const VtCfgSession *session = link ? link->HeldSession() : nullptr;
            const VtCfgLogicalUnit *unit = session ? session->LogicalUnitByIndex(0) : nullptr;
            return unit && unit->getProjectFileContent().contains(core.toByteArray(QUuid::WithoutBraces));
        };
        const QObject user;
        connect(program->neighbours.coreInsertion.GetRunInsertion(), &RunInsertion::RunningChanged, &user,
                [&](bool running) {
                    if (!running)
                        return;
                    program->debugging->Select();
                    WorkFor::SetBoxes(true);
                    const BoxAnswer no(QMessageBox::No);
                    const WorkFor click(WorkFor::Click);
                    program->Action("action_Close_Project")->trigger();
                    WorkFor::SetBoxes(false);
                    QVERIFY(no.text.contains("The insertion run ends"));
                });
        STEP(Script("source {" + InProject("src/app/tests/generation_job.tcl") + '}'));
        QCOMPARE(Page(), program->debugging);
        EVENTUALLY(sent(program->project.Debugged().coreInsertion.Uuid()));
    }

    void TheRtlRoad()
    {
        STEP(Script("source {" + InProject("src/app/tests/generation_job.tcl") + '}'));
        QVERIFY2(QDir(folder->filePath("output")).entryList(QDir::Files).size() == 7,
                 qPrintable(program->Log()));
        const QUuid core = program->project.Debugged().coreInsertion.Uuid();
        QVERIFY(!core.isNull());

        // Straight on: the probe was given the project before it had a core.
        STEP(Script(R"(
            select_design_debugging
            select_debugging_cu {Capture Unit 1}
            make_ruvir_bus 0 8 {count[7..0]}
            rename_ruvir 1 carry
            add_trigger_and_signal {count[7..0]}
            select_trigger_and_signal {count[7..0]}
            set_trigger_and_operation == 5A)"));
        STEP(Capture());
        EVENTUALLY(AtTrigger("count[7..0]") == "5A" && Rows().contains("carry"));

        // Other names need no other core.
        STEP(Reopen("generated.vpf", core));
        STEP(Script("select_debugging_cu {Capture Unit 1}; rename_ruvir 1 overflow"));
        STEP(Capture());
        EVENTUALLY(AtTrigger("overflow") == "0" && Rows().contains("overflow"));
        QCOMPARE(Export(), "# Sample Nr,count[7..0],overflow\n10,5a,0");
        QVERIFY2(!program->Log().contains("Error :"), qPrintable(program->Log()));
    }
};

QTEST_MAIN(WholeRoadTest)
#include "whole_road_test.moc"
