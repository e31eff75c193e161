#include "config/main_app_cfg_db.h"
#include "vendortool/cores/open_design.h"
#include "vendortool/tests/standins/part_catalogues.h"
#include "vendortool/tests/standins/vivado_stand_in.h"

#include <QTest>

class OpenDesignTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { ReadCatalogues(); }

    void FindsTheCores_data()
    {
        QTest::addColumn<QStringList>("design");
        QTest::addColumn<QString>("changes");
        QTest::addColumn<QString>("part");  // the project's
        QTest::addColumn<QString>("cores"); // with the number of probe pins, and the lanes
        QTest::newRow("none") << QStringList{"design.tcl"} << ""
                              << ""
                              << "";
        QTest::newRow("two") << QStringList{"design.tcl", "placed_two_cores.tcl"} << ""
                             << ""
                             << "u0_zmi_top 88 P2, u1_zmi_top 88 Y2";
        // The engineer's own instance, its port behind a buffer.
        const QString own =
            "example::module u_core/u_debug a; example::module u_core/u_debug/u_zmi b;"
            "create_pin -direction IN u_core/u_debug/u_zmi/cu0_Clk {u_core/u_debug/u_zmi/cu0_dg0_Trig[0]};"
            "create_pin -direction OUT {u_core/u_debug/u_zmi/gt_TX_p[0]};"
            "example::port OUT serial Y2; create_net serial_unbuffered;"
            "example::primitive OBUF serial_obuf I serial_unbuffered O serial;"
            "connect_net -hier -net serial_unbuffered -objects {u_core/u_debug/u_zmi/gt_TX_p[0]}";
        QTest::newRow("RTL") << QStringList{"design.tcl"} << own << ""
                             << "u_core/u_debug/u_zmi 1 Y2";
        QTest::newRow("Versal") << QStringList{"versal.tcl"} << ""
                                << "xcvm1802-vsva2197-2MP-e-S"
                                << "u_debug/i_zmi_top_core 0 zmi_top_gt_TX_0_p";
    }
    void FindsTheCores()
    {
        QFETCH(QStringList, design);
        QFETCH(QString, changes);
        QFETCH(QString, part);
        CoreCopy plan = VivadoStandIn::ExamplePlan();
        CfgDBFpgaType &fpga = *plan.coreInsertion.LinkSettings()->FpgaType();
        if (!part.isEmpty()) {
            fpga.SetFamily(FpgaDb::GetInstance()->FindFamilyByPartName(part)->Name());
            fpga.SetPart(part);
        }
        const VivadoStandIn tool(design);
        const std::unique_ptr<VivadoIntf> link = tool.Link();
        QVERIFY(link);
        if (!changes.isEmpty())
            QCOMPARE(Ask(*link, changes), "");

        OpenDesign open(*plan.coreInsertion.LinkSettings());
        QString error;
        QCOMPARE(open.Read(*link, error), 0);
        QCOMPARE(open.Part(), fpga.Part());
        QStringList cores;
        for (const DesignCore &core : open.Cores())
            cores += QString("%1 %2 %3")
                         .arg(core.cell)
                         .arg(core.probePins.size())
                         .arg(core.transmitPins.join(' '));
        QTEST(cores.join(", "), "cores");

        Ask(*link, "close_design");
        QVERIFY(open.Read(*link, error) != 0);
        QVERIFY2(error.contains("No open design"), qPrintable(error));
    }
};

QTEST_GUILESS_MAIN(OpenDesignTest)
#include "open_design_test.moc"
