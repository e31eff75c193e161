#include "app/tests/standins/whole_program.h"
#include "eco/tests/standins/eco_user.h"
#include "foundation/tests/standins/box_answer.h"
#include "foundation/widgets/zem_log_widget.h"
#include "foundation/work_for.h"
#include "fpga/catalogue/fpga_db.h"
#include "vendortool/tests/standins/vivado_stand_in.h"

#include <QAction>

/// An ECO inside the main window, held up in the middle of the routing.
class EcoWindowTest : public QObject
{
    Q_OBJECT

    const WorkFor script{WorkFor::Script}; // its calls are those of a script

private slots:
    void RunLocksTheProject_data()
    {
        QTest::addColumn<QString>("meanwhile");
        QTest::addColumn<QString>("logged");
        QTest::newRow("nothing happens") << ""
                                         << "ECO flow finished successfully.";
        QTest::newRow("the user thinks better of closing the window") << "ask"
                                                                      << "ECO flow finished successfully.";
        QTest::newRow("the project is opened anew") << "open"
                                                    << "changed or closed meanwhile";
        QTest::newRow("the window is closed") << "close"
                                              << "Failed to route design.";
    }
    void RunLocksTheProject()
    {
        QFETCH(QString, meanwhile);
        QFETCH(QString, logged);
        WorkFor::SetBoxes(false);
        FpgaDb::GetInstance()->ReadFpgaDb(VivadoStandIn::DeviceDatabase());
        const QTemporaryDir folder;
        const QString file = folder.filePath("example.vpf");
        ReplaceFile(file, Content(VivadoStandIn::Example("example.vpf"))
                              .replace("{00000000-", "{5f0c8a52-")); // with a core that was inserted
        VivadoStandIn tool({"design.tcl", "placed.tcl"},
                           "standin::before route_design {puts held; flush stdout; while {![file exists {" +
                               folder.filePath("go").toUtf8() + "}]} {after 10}}");

        WholeProgram program(false);
        QVERIFY(tool.Link(*program.vivado));
        MainWindow &window = *program.window;
        QCOMPARE(window.LoadProjectFile(file, {}), 0);
        window.findChild<QPushButton *>("eco_pushButton")->click();
        const EcoUser user(*window.findChild<EcoUi *>());
        user.WaitForJobs();
        user.Apply("disconnect", {1});
        QVERIFY(user.Drop(*user.Drag({"u_core|tx_last"}), 1));
        user.Find<QLineEdit>("bitstreamFile_lineEdit").setText("top.bit");

        const auto canEdit = [&] {
            return window.findChild<QPushButton *>("captureUnits_pushButton")->isEnabled() +
                   window.findChild<QAction *>("action_Close_Project")->isEnabled() +
                   window.findChild<QAction *>("action_Open_Project")->isEnabled() +
                   window.findChild<QAction *>("action_Project_Archive_Manager")->isEnabled();
        };
        const auto lines = [&] { return window.findChild<ZemLogWidget *>()->toPlainText(); };
        bool locked = false;
        QString asked;
        QTimer look;
        connect(&look, &QTimer::timeout, [&] {
            if (!tool.Output().contains("held\n"))
                return;
            look.stop();
            locked = canEdit() == 0 && lines().contains("Routing nets...");
            if (meanwhile == "open")
                window.LoadProjectFile(file, {});
            if (meanwhile == "ask") {
                WorkFor::SetBoxes(true);
                const BoxAnswer no(QMessageBox::No);
                const WorkFor user(WorkFor::Click);
                program.Action("action_Close")->trigger();
                asked = no.text;
                WorkFor::SetBoxes(false);
            }
            if (meanwhile == "close")
                window.close();
            else
                ReplaceFile(folder.filePath("go"), {});
        });
        look.start(5);
        user.Run();

        QVERIFY(locked);
        QCOMPARE(asked.contains("The ECO ends"), meanwhile == "ask");
        QCOMPARE(canEdit(), 4);
        QVERIFY2(lines().contains(logged), qPrintable(lines()));
        const bool finished = meanwhile.isEmpty() || meanwhile == "ask";
        QCOMPARE(program.project.Debugged().coreInsertion.EcoId(), finished ? 1 : 0);
        QCOMPARE(QFile::exists(folder.filePath("top.bit")), finished);
        QVERIFY(!window.ProjectFileChanged());
        if (meanwhile != "close") { // the file has it, too
            QCOMPARE(window.LoadProjectFile(file, {}), 0);
            QCOMPARE(program.project.Debugged().coreInsertion.EcoId(), finished ? 1 : 0);
        }
    }
};

QTEST_MAIN(EcoWindowTest)
#include "eco_window_test.moc"
