#include "app/tests/standins/whole_program.h"
#include "eco/tests/standins/eco_user.h"
#include "foundation/tests/standins/box_answer.h"
#include "foundation/tests/standins/impatient_user.h"
#include "foundation/tests/standins/test_files.h"
#include "insertion/capture/capture_units.h"
#include "insertion/capture/ip_tree.h"
#include "insertion/tests/standins/probe_dialog_user.h"
#include "vendortool/tests/standins/part_catalogues.h"
#include "vendortool/tests/standins/vivado_stand_in.h"

/// Vivado answers nothing while it places and routes. The window must.
class BusyToolTest : public QObject
{
    Q_OBJECT

    const QTemporaryDir folder;
    const VivadoStandIn tool{{"design.tcl", "shared_clock.tcl", "placed.tcl"}};
    std::unique_ptr<WholeProgram> program;

    template <class Widget>
    Widget &Find(const char *name = nullptr) const
    {
        return *program->neighbours.coreInsertion.findChild<Widget *>(name);
    }
    void Hold() const
    {
        QFile::remove(folder.filePath("go"));
        program->vivado->SendCmd("while {![file exists {" + folder.filePath("go") + "}]} {after 5}", nullptr);
    }
    void Release() const { WriteFile(folder.filePath("go"), {}); }

private slots:
    void initTestCase()
    {
        ReadCatalogues();
        program = std::make_unique<WholeProgram>(false);
        QVERIFY(tool.Link(*program->vivado));
        QFile::copy(VivadoStandIn::Example("example.vpf"), folder.filePath("example.vpf"));
        QCOMPARE(program->window->LoadProjectFile(folder.filePath("example.vpf"), {}), 0);
    }
    void cleanupTestCase() { program.reset(); }

    void WhoWaitsIsToldAndCanAbort_data()
    {
        QTest::addColumn<std::function<void()>>("ask");
        const auto row = [](const char *name, const std::function<void()> &ask) {
            QTest::newRow(name) << ask;
        };
        row("insertion", [this] {
            Hold();
            Find<QPushButton>("insert_pushButton").click();
        });
        row("ECO", [this] {
            Hold();
            Find<QPushButton>("eco_pushButton").click();
            EcoUser(Find<EcoUi>()).WaitForJobs();
            Find<QPushButton>("linkCfg_pushButton").click(); // the page would refresh itself later
        });
        row("probes", [this] {
            Hold();
            ShowUnits();
            Find<QPushButton>("EditProbes_pushButton").click();
        });
        row("a cell's nets", [this] {
            ShowUnits();
            ProbeDialogUser::Open(&Find<QPushButton>("EditProbes_pushButton"), [this](ProbeDialogUser &user) {
                Hold();
                user.Enter("core");
            });
        });
        row("attributes", [this] {
            Hold();
            Find<QPushButton>("readBdAttributes_pushButton").click();
        });
        row("a script", [this] {
            Hold();
            program->Run("set_implementation_name impl_1");
        });
    }
    void WhoWaitsIsToldAndCanAbort()
    {
        QFETCH(std::function<void()>, ask);
        const BoxAnswer boxes(QMessageBox::Ok);
        const auto reports = [this] { return program->Log().count("Gave up waiting for Vivado."); };
        const auto reportsBefore = reports();
        qint64 waited = 0;
        {
            const ImpatientUser user;
            QElapsedTimer clock;
            clock.start();
            ask();
            waited = clock.elapsed() - user.ShownAfter();
            QVERIFY(user.ShownAfter() > 0 && user.WindowWasAlive());
            QVERIFY(user.Text().contains("Vivado"));
        }
        Release();
        QTest::qWait(1); // the click is over
        QCOMPARE(Ask(*program->vivado, "list free"), "free");

        QVERIFY2(waited < 200 + slowMachine, qPrintable(QString::number(waited)));
        QCOMPARE(boxes.count, 0);
        EVENTUALLY_EQUAL(reports(), reportsBefore + 1);
    }

    /// The check of the design's reference clock is the program's own question.
    void NobodyWaitsForWhatNobodyAsked()
    {
        const BoxAnswer boxes(QMessageBox::Ok);
        Hold();
        QElapsedTimer clock;
        clock.start();
        QCOMPARE(program->window->LoadProjectFile(folder.filePath("example.vpf"), {}), 0);
        Find<QPushButton>("linkCfg_pushButton").click();
        while (clock.elapsed() < 2000) {
            QTest::qWait(10);
            QVERIFY(!QApplication::activeModalWidget());
        }
        const auto findings = [this] { return program->Log().count("Detected clock period"); };
        const auto before = findings();
        Release();
        EVENTUALLY(findings() > before);
    }

private:
    void ShowUnits() const
    {
        Find<QPushButton>("captureUnits_pushButton").click();
        Find<IPTree>().SelectDataGroup("Data Group 1");
    }
};

QTEST_MAIN(BusyToolTest)
#include "busy_tool_test.moc"
