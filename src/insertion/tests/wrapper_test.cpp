#include "foundation/tests/standins/dialog_user.h"
#include "foundation/tests/standins/run_tool.h"
#include "foundation/tests/standins/small_disk.h"
#include "foundation/tests/standins/test_files.h"
#include "insertion/tests/standins/example_pages.h"

#include <QLineEdit>
#include <QMessageBox>
#include <QPushButton>
#include <QTest>

class WrapperTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { ReadCatalogues(); }

    void ToolsTakeTheWrapper_data()
    {
        QTest::addColumn<bool>("rtl");
        QTest::addColumn<bool>("gtm");
        QTest::addColumn<QString>("lanes");
        for (const bool rtl : {false, true}) {
            for (const bool gtm : {false, true}) {
                for (const char *lanes : {"0001", "0101", "1111"})
                    QTest::addRow("%s %s %s", rtl ? "RTL" : "netlist", gtm ? "GTM" : "GTY", lanes)
                        << rtl << gtm << lanes;
            }
        }
    }
    void ToolsTakeTheWrapper()
    {
        QFETCH(bool, rtl);
        QFETCH(bool, gtm);
        QFETCH(QString, lanes);
        ExamplePages pages(rtl ? MainAppCfgDB::Rtl : MainAppCfgDB::Netlist);
        const int count = int(lanes.count('1'));
        const int last = 3 - int(lanes.indexOf('1'));
        QVERIFY(pages.link.SetPart("xcvm") && pages.link.SetUpTransceiverBank(gtm ? "202" : "103"));
        pages.link.SetUpTransceiverLanes(lanes);
        pages.link.SetDnTransceiverLane('1' + QString(last, '0'));
        if (count == 4)
            QVERIFY(pages.link.SetLineRate(12'500'000'000));
        pages.core.CaptureUnits()->SetCrossTriggeringEnable(count == 2);
        pages.wrapper.setInstanceName("my_x");
        QVERIFY2(pages.wrapper.StartGeneration(true) == 0, qPrintable(pages.log));
        QCOMPARE(pages.Rows(pages.wrapper, "Done"), "1 2 3 4 5 6");
        QCOMPARE(pages.Output(), QString("generate_gt_link_bd.tcl %1my_x_gt_wrapper.v my_x_gt_wrapper.vhd "
                                         "my_x_wrapper.v my_x_wrapper.vhd my_x_wrapper.vho my_x_wrapper.vo "
                                         "my_x_wrapper_pinout.xdc non_project_mode_read_files.tcl "
                                         "project_mode_add_files.tcl")
                                     .arg(rtl ? "" : "my_x_core_dummy.v my_x_core_dummy.vhd "));
        QCOMPARE(pages.Leftovers(), QStringList());
        const QString transceivers = TextOf(pages.home.filePath("output/my_x_gt_wrapper.v"));
        QVERIFY(transceivers.contains(
            QString("gttxn_out[%1]       = GT_Serial_gtx_n[%2]").arg(count - 1).arg(last)));
        QVERIFY(transceivers.contains(QString("GT_Serial_grx_p[%1] = gtrxp_in").arg(last)));

        const auto judge = [&](const QStringList &question) {
            const QString judge = InProject("resources/core/tests/judge.tcl");
            const ToolRun tclsh = RunTool("tclsh", QStringList{judge} + question);
            return (tclsh.succeeded ? "good: " : "bad: ") + tclsh.output;
        };
        const QString ports = judge({"versal_wrappers", pages.home.filePath("output"), "my_x"});
        QVERIFY2(ports.startsWith("good") && ports.contains(QString("gt_TX_p output %1").arg(count)),
                 qPrintable(ports));
        QCOMPARE(ports.contains("gt_txdiffctrl_in input 20"), !gtm);
        QCOMPARE(ports.contains("cu1_dg0_Trig input 14"), rtl);

        if (rtl || gtm)
            return;
        // Without an open project the script makes one.
        const QString script = pages.home.filePath("output/generate_gt_link_bd.tcl");
        QCOMPARE(judge({"in_standin", "source -notrace {" + script + '}'}), "good: 0\n");
        QVERIFY(TextOf(pages.home.filePath("output/my_x_gt_link/my_x_gt_link.bd"))
                    .contains(QString("joined /quad/RX%1_GT_IP_Interface /bridge/GT_RX0").arg(last)));
    }

    void WithI2cTheFirstUpstreamLaneReceives()
    {
        ExamplePages pages;
        QVERIFY(pages.link.SetPart("xcvm") && pages.link.SetUpTransceiverBank("103"));
        pages.link.SetUpTransceiverLanes("0110");
        pages.link.SetDnTransceiverLane("0100");
        QVERIFY(pages.link.SetConnectorType(0));
        pages.wrapper.setInstanceName("x");
        QVERIFY2(pages.wrapper.StartGeneration(true) == 0, qPrintable(pages.log));
        const QString transceivers = TextOf(pages.home.filePath("output/x_gt_wrapper.v"));
        QVERIFY(transceivers.contains("GT_Serial_grx_p[1] = gtrxp_in"));
        QCOMPARE(transceivers.count("= gtrxp_in"), 1);
    }

    void FailuresEndItsStep()
    {
        ExamplePages pages;
        const auto ending = [&] {
            const quint32 code = pages.wrapper.StartGeneration(true);
            return QString::number(code, 16) + " in " + pages.Rows(pages.wrapper, "Error");
        };
        QCOMPARE(ending(), "80030484 in 1"); // no Versal part
        pages.link.SetPart("xcvm");
        pages.wrapper.setInstanceName("../x");
        QCOMPARE(pages.run.GetInstanceName(), "../x");
        QCOMPARE(ending(), "8003041c in 1");
        pages.wrapper.setInstanceName("zmi");
        pages.wrapper.setOutputFolder({});
        QCOMPARE(ending(), "8003041d in 1");

        pages.wrapper.setOutputFolder("new/folder");
        {
            WorkFor::SetBoxes(true);
            int second = 0; // waits for nothing: the question can't return before it has
            const DialogUser<QMessageBox> no([&](QMessageBox &question) {
                second = pages.wrapper.StartGeneration(true);
                question.button(QMessageBox::No)->click();
            });
            QCOMPARE(ending(), "8003041e in 1");
            QCOMPARE(second, -1);
            WorkFor::SetBoxes(false);
        }
        for (const auto &[file, expected] : {std::pair("zmi_wrapper.v", "80030486 in 2"),
                                             {"zmi_wrapper_pinout.xdc", "80030505 in 3"},
                                             {"project_mode_add_files.tcl", "80030414 in 5"},
                                             {"zmi_wrapper.vo", "80030425 in 6"}}) {
            QDir inTheWay(pages.home.filePath("new/folder/") + file);
            QFile::remove(inTheWay.path());
            inTheWay.mkpath(".");
            pages.log.clear();
            QCOMPARE(ending(), expected);
            QVERIFY2(pages.log.count("[box]") == 1 && pages.log.contains("refers to a directory [box]"),
                     qPrintable(pages.log));
            inTheWay.removeRecursively();
        }
        {
            const SmallDisk full;
            QVERIFY(pages.wrapper.StartGeneration(true) != 0);
        }
        QVERIFY(!pages.log.contains("Successfully"));

        pages.wrapper.StartGeneration(false);
        QCOMPARE(ending(), "0 in ");
        QCOMPARE(pages.log.count("Successfully created the IP wrapper [box]"), 1);
        pages.wrapper.StartGeneration(false);
        pages.page.reset();
        QCOMPARE(pages.Leftovers(), QStringList());
    }
};

QTEST_MAIN(WrapperTest)
#include "wrapper_test.moc"
