#include "amdflow/tests/standins/core_flow.h"
#include "vendortool/cores/open_design.h"
#include "vendortool/links/tcl_text.h"

#include <QTest>

/// The insertion into the example design, over the live link.
class InsertionTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<CoreFlow> flow;
    std::unique_ptr<VivadoStandIn> tool;
    std::unique_ptr<VivadoIntf> link;

    void Open(const QStringList &design = {"design.tcl"})
    {
        link.reset();
        const QString audit = InProject("src/amdflow/tests/design_audit.tcl");
        tool = std::make_unique<VivadoStandIn>(design + QStringList{audit});
        link = tool->Link();
        QVERIFY(link);
    }
    uint Run() { return flow->Run(link.get()); }
    QString FaultsOf(const QString &core) { return Ask(*link, "faults_of " + core); }
    QString DriverOf(const QString &pin)
    {
        return SplitTclList(Ask(*link, "get_pins -leaf -filter {DIRECTION == OUT} -of_objects [get_nets " +
                                           TclWord(pin) + ']'))
            .join(' ');
    }
    /// All but the pins, and the marks that have kept some through the synthesis.
    QString Objects()
    {
        return Ask(
            *link,
            "current_instance; list [lsort [get_cells -hier]] [lsort [get_nets -hier]] "
            "[lsort [get_ports]] [lsort [get_clocks]] [lsort [get_nets -hier -filter MARK_DEBUG]] "
            "[lsort [get_nets -hier -filter DONT_TOUCH]] [lsort [get_cells -hier -filter DONT_TOUCH]]");
    }
    /// The netlist and the constraints.
    QString Design()
    {
        const QString path = flow->home.filePath("design");
        Ask(*link, QString("current_instance; write_edif -force %1; write_xdc -force %2")
                       .arg(TclWord(path + ".edf"), TclWord(path + ".xdc")));
        return TextOf(path + ".edf") + TextOf(path + ".xdc");
    }

private slots:
    void initTestCase() { ReadCatalogues(); }
    void init()
    {
        flow.reset();
        flow = std::make_unique<CoreFlow>();
    }
    void cleanup()
    {
        if (QTest::currentTestFailed())
            qInfo().noquote() << flow->log;
    }

    void PutsTheExampleIntoItsDesign_data()
    {
        QTest::addColumn<QString>("settings");
        QTest::addColumn<QStringList>("design");
        QTest::addColumn<QString>("ports"); // ">" leads through a buffer
        QTest::newRow("Kintex-7")
            << "" << QStringList{"design.tcl"}
            << "gt_RX_n=AA3>gt_RX_n gt_RX_p=AA4>gt_RX_p gt_RefClk_n=R7>gt_RefClk_n "
               "gt_RefClk_p=R8>gt_RefClk_p gt_TX_0_n=Y1>gt_TX_n[0] gt_TX_0_p=Y2>gt_TX_p[0]";
        QTest::newRow("Kintex-7, shared clock, cross-triggering")
            << "cross" << QStringList{"design.tcl", "shared_clock.tcl"}
            << "gt_RX_n=AA3>gt_RX_n gt_RX_p=AA4>gt_RX_p gt_TX_0_n=Y1>gt_TX_n[0] gt_TX_0_p=Y2>gt_TX_p[0]";
        QTest::newRow("UltraScale+, two lanes")
            << onUltraScalePlus + "lanes=13" << QStringList{"ultrascale_plus.tcl"}
            << "gt_RX_n=S1223-gt_RX_n gt_RX_p=R1223-gt_RX_p gt_RefClk_n=D1220-gt_RefClk_n "
               "gt_RefClk_p=C1220-gt_RefClk_p gt_TX_0_n=U1221-gt_TX_n[0] gt_TX_0_p=T1221-gt_TX_p[0] "
               "gt_TX_1_n=U1223-gt_TX_n[1] gt_TX_1_p=T1223-gt_TX_p[1]";
        QTest::newRow("UltraScale+, I2C, shared clock")
            << onUltraScalePlus + "i2c" << QStringList{"ultrascale_plus.tcl", "shared_clock.tcl"}
            << "SCL=A1>SCL SDA=A2-SDA gt_RX_n=S1220-gt_RX_n gt_RX_p=R1220-gt_RX_p "
               "gt_TX_0_n=U1220-gt_TX_n[0] gt_TX_0_p=T1220-gt_TX_p[0]";
    }
    void PutsTheExampleIntoItsDesign()
    {
        QFETCH(QString, settings);
        QFETCH(QStringList, design);
        flow->Set(settings);
        Open(design);
        flow->onLog = {{"Inserting", [&] { Ask(*link, "current_instance u_core"); }},
                       {"Connecting", [&] { Ask(*link, "current_instance u_core"); }}};
        QCOMPARE(Run(), 0u);
        QCOMPARE(FaultsOf("u0_zmi_top"), "");
        QTEST(Ask(*link, "ports_of u0_zmi_top"), "ports");
        QCOMPARE(
            Ask(*link, "standin::CoreId u0_zmi_top/i_zmi_top_core/i_core/i_rom"), // what tools/example loads
            flow->core.Uuid().toString(QUuid::WithoutBraces) + ":0");
        QCOMPARE(DriverOf("u0_zmi_top/cu0_dg1_Data[8]"), "u0_zmi_top_GND/G");

        const bool shared = design.contains("shared_clock.tcl");
        QCOMPARE(DriverOf("u0_zmi_top/gt_RefClk_buf_o"), shared ? "link_refclk_ibuf/O" : "u0_zmi_top_GND/G");
        QCOMPARE(DriverOf("u0_zmi_top/gt_RefClk_buf_odiv2"),
                 shared ? "link_refclk_ibuf/ODIV2" : "u0_zmi_top_GND/G");
        QCOMPARE(Ask(*link, "get_clocks -quiet u0_*"), shared ? "" : "u0_zmi_top_refclk");

        OpenDesign read(flow->link);
        QString error;
        QCOMPARE(read.Read(*link, error), 0);
        QCOMPARE(read.Cores().value(0).uuid, flow->core.Uuid());
    }

    void ProbesThatAnEcoHasGroundedStaySo()
    {
        Open();
        flow->AddProbe(1, 0, "const0_cu1_dg0_Trig[15..14]", 2);
        flow->AddProbe(1, 0, "reset");
        QCOMPARE(Run(), 0u);
        QCOMPARE(DriverOf("u0_zmi_top/cu1_dg0_Trig[15]"), "u0_zmi_top_GND/G");
        QCOMPARE(DriverOf("u0_zmi_top/cu1_dg0_Trig[16]"), DriverOf("reset"));
    }

    void ACachedCoreLeavesTheSameDesign()
    {
        Open();
        QCOMPARE(Run(), 0u);
        const QString first = Design();
        QVERIFY(first.contains("set_false_path") && first.contains("u0_zmi_top_refclk"));

        Open();
        flow->InShell("standin::before {launch_runs *} {exit 1}");
        QCOMPARE(Run(), 0u);
        QCOMPARE(flow->Rows("Skipped : used cache"), "12 15 16 17 18 19");
        QVERIFY(Design() == first);

        Open();
        flow->Set("name=other");
        QCOMPARE(Run(), 0u);
        QCOMPARE(FaultsOf("u0_other"), "");
    }

    void ASecondCoreNeedsLanesOfItsOwn()
    {
        Open();
        flow->Set("lanes=2");
        QCOMPARE(Run(), 0u);
        const QString withOne = Design();
        QCOMPARE(Run(), 0x80030504);
        QVERIFY(flow->log.contains("ERROR: cell u0_zmi_top(zmi_top) already exists in design."));
        QVERIFY(flow->Rows("Error") == "10" && flow->Rows("") == "10"); // before anything is built
        QVERIFY(Design() == withOne);

        flow->Set("bank=116");
        QCOMPARE(Run(), 0u);
        QCOMPARE(FaultsOf("u0_zmi_top") + FaultsOf("u1_zmi_top"), "");
        QCOMPARE(Ask(*link, "llength [get_package_pins -of_objects [get_ports u1_zmi_top_*]]"), "6");
    }

    void TheCheckNamesWhatIsMissing()
    {
        Open();
        const QString before = Design();
        const auto refused = [&](uint code, const QString &words) {
            return Run() == code && flow->Rows("") == "10" && flow->Rows("Error") == "10" &&
                   flow->log.contains(words);
        };
        flow->options.Implementation()->SetCurrentImplementation("impl_1; exit");
        QVERIFY(refused(0x8003050d, "implementation was not found"));
        flow->options.Implementation()->SetCurrentImplementation("");
        QVERIFY(refused(0x8003050c, "No implementation selected."));
        flow->units.CaptureUnitByIndex(1)->SetSamplingClock("reset");
        QVERIFY(refused(0x80030504, "ERROR: Couldn't find following clocks:\nreset\n"));
        flow->AddProbe(0, 0, "u_core/spare");
        flow->AddProbe(0, 0, "u_core/tx_v*");
        QVERIFY(refused(0x80030504, "ERROR: Couldn't find following nets:\nu_core/tx_v*\n"
                                    "ERROR: Following nets have no driver:\nu_core/spare\n"));
        flow->AddProbe(0, 0, "gone[24..0]", 25);
        QVERIFY(refused(0x80030504, "gone[17]\ngone[18]\n...\n"));
        QVERIFY(Design() == before);
    }

    void NoNameBecomesACommand_data()
    {
        QTest::addColumn<QString>("settings");
        QTest::addColumn<QString>("design");
        QTest::addColumn<QString>("core");
        QTest::newRow("7 series") << ""
                                  << "design.tcl"
                                  << "u0_zmi_top";
        QTest::newRow("Versal") << onVersal << "versal.tcl"
                                << "u_debug/i_zmi_top_core";
    }
    void NoNameBecomesACommand()
    {
        QFETCH(QString, settings);
        QFETCH(QString, design);
        QFETCH(QString, core);
        const QStringList names{"a b", "[exit]", "x}; exit; {", "$y\"", "z\\", "%1<CLOCK_NETS>", "größe"};
        const QString clock = "c} [exit] {";
        flow->Set(settings);
        Open({design});
        Ask(*link, "example::primitive BUFG odd_bufg I sys_clk_unbuffered O " + TclWord(clock));
        flow->units.CaptureUnitByIndex(1)->SetSamplingClock(clock);
        for (int i = 0; i < names.size(); ++i) {
            Ask(*link,
                QString("example::primitive FDRE odd%1 Q %2").arg(QString::number(i), TclWord(names[i])));
            flow->AddProbe(1, 0, names[i]);
        }
        QCOMPARE(Run(), 0u);
        QCOMPARE(DriverOf(core + "/cu1_Clk"), "odd_bufg/O");
        for (int i = 0; i < names.size(); ++i)
            QCOMPARE(DriverOf(core + QString("/cu1_dg0_Trig[%1]").arg(14 + i)), QString("odd%1/Q").arg(i));
    }

    void RefusesWhatHasDriftedApart_data()
    {
        QTest::addColumn<QString>("settings");
        QTest::addColumn<QStringList>("design");
        QTest::addColumn<QString>("changes");
        QTest::addColumn<QString>("words"); // none where the core fits
        const QStringList kintex{"design.tcl"};
        const QString onPins = "Ports of the design are on package pins that the debug core needs: ";
        QTest::newRow("other part")
            << "part=xc7vx485tffg1761-2 bank=113" << kintex << ""
            << "The open design is for xc7k325tffg900-2, the project for xc7vx485tffg1761-2.";
        QTest::newRow("same pins, other transceivers")
            << "part=xc7vx485tffg1157-2 bank=116" << kintex
            << "standin::Store design synth_1 PART xc7vx690tffg1157-2"
            << "The open design is for xc7vx690tffg1157-2, the project for xc7vx485tffg1157-2.";
        QTest::newRow("other device and speed grade, same pins") << "part=xc7k410tfbg900-3" << kintex << ""
                                                                 << "";
        QTest::newRow("part that nobody knows")
            << "" << kintex << "standin::Store design synth_1 PART xc7new-1"
            << "";
        QTest::newRow("tool that doesn't tell")
            << "" << kintex << "standin::before {get_ports *DIRECTION*} {error busy}"
            << "";
        QTest::newRow("port on a lane")
            << "" << kintex << "example::port OUT serial Y1" << onPins + "serial (Y1).";
        QTest::newRow("port on the receiver")
            << "rx=1" << kintex << "example::port IN serial Y6" << onPins + "serial (Y6).";
        QTest::newRow("port on an I2C pin") << onUltraScalePlus + "i2c" << QStringList{"ultrascale_plus.tcl"}
                                            << "example::port IN key A1" << onPins + "key (A1).";
        QTest::newRow("port elsewhere") << "" << kintex << "example::port IN key A1"
                                        << "";
        QTest::newRow("shared clock") << "" << kintex + QStringList{"shared_clock.tcl"} << ""
                                      << "";
        QTest::newRow("shared clock without a buffer")
            << "" << kintex << "example::port IN clock R8"
            << "expected one reference clock buffer on pin R8, found 0";
        QTest::newRow("shared clock, divided")
            << onUltraScale + "rate=2.5 clock=625" << QStringList{"ultrascale.tcl", "shared_clock.tcl"} << ""
            << "must have REFCLK_HROW_CK_SEL set to 2'b01";
        // One was inserted, the other is the engineer's own instance, whose ports have no place yet.
        QTest::newRow("other cores")
            << "" << kintex
            << "source $::standin::home/example/debug_core.tcl; example::debug_core u0_zmi_top P2;"
               "example::module u1_own zmi; create_pin -direction IN {u1_own/cu0_dg0_Trig[0]};"
               "create_pin -direction OUT {u1_own/gt_TX_p[0]}; create_port -direction OUT own_tx;"
               "create_net own_tx; connect_net -net own_tx -objects [get_ports own_tx];"
               "connect_net -net own_tx -objects [get_pins {u1_own/gt_TX_p[0]}]"
            << "";
        QTest::newRow("core without an end")
            << "" << kintex
            << "example::module u0_old zmi; create_pin -direction IN {u0_old/cu0_dg0_Trig[0]}; "
               "create_port -direction OUT u0_old_gt_TX_0_p"
            << "u0_old is left of an insertion that didn't end. Open the design anew.";
        QTest::newRow("Versal") << onVersal << QStringList{"versal.tcl"} << ""
                                << "";
        QTest::newRow("Versal, other part")
            << onVersal << QStringList{"versal.tcl"} << "standin::Store design synth_1 PART xc7k325tffg900-2"
            << "The open design is for xc7k325tffg900-2, the project for xcvm";
        QTest::newRow("Versal, more lanes") << onVersal + "lanes=01" << QStringList{"versal.tcl"} << ""
                                            << "Number of lanes: 1 in the design's wrapper, 2 in";
        QTest::newRow("Versal, faster") << onVersal + "rate=10" << QStringList{"versal.tcl"} << ""
                                        << "Bits to send: 32 in the design's wrapper, 64 in";
    }
    void RefusesWhatHasDriftedApart()
    {
        QFETCH(QString, settings);
        QFETCH(QStringList, design);
        QFETCH(QString, changes);
        QFETCH(QString, words);
        flow->Set(settings);
        Open(design);
        QVERIFY(!Ask(*link, changes).startsWith("ERROR"));
        const QString before = Design();
        QCOMPARE(flow->Check(link.get()), words.isEmpty() ? 0 : int(0x80030504));
        QVERIFY(flow->log.contains(words));
        QCOMPARE(flow->log.contains("has no part \"xc7new-1\""), changes.contains("xc7new-1"));
        QCOMPARE(flow->log.contains("isn't checked:\nERROR: busy"), changes.contains("busy"));
        QVERIFY(Design() == before);
    }

    void ACoreMayShareAnothersClock()
    {
        Open();
        QCOMPARE(Run(), 0u);
        const QString before = Objects();
        flow->Set("bank=116 clockBank=115");
        flow->onLog = {{"Generating constraints", [&] { flow->Cancel(); }}};
        QCOMPARE(Run(), 0u);
        QCOMPARE(Objects(), before); // also inside the other core
        flow->onLog.clear();
        QCOMPARE(Run(), 0u);
        QCOMPARE(FaultsOf("u0_zmi_top") + FaultsOf("u1_zmi_top"), "");
        QCOMPARE(DriverOf("u1_zmi_top/gt_RefClk_buf_o"), "u0_zmi_top/i_zmi_top_gt/g_ref_clk_i_buffer/O");
    }

    void LeavesNothingAtTheStepThatFails()
    {
        const struct {
            const char *tool;
            uint code;
            const char *row;
            const char *words;
        } cases[] = {
            {"standin::before {update_design *} {error {no licence}}", 0x80030502, "21", "ERROR: no licence"},
            {"standin::before {update_design *} {set ip_index none}", 0x80030502, "21", "error:\nnone"},
            {"standin::before {create_port *} {error {no port}}", 0x80030503, "22", "ERROR: no port"},
            {"standin::before {create_port *TX_0_p *} {exit 1}", 0x80030503, "22", "0x80010408"},
            {"standin::before {create_cell *GND *} {error {no ground}}", 0x80030503, "22", "no ground"},
            {"standin::before {read_xdc * -cells *} {error {no timing}}", 0x8003050a, "23",
             "ERROR: no timing"},
        };
        flow->Set(onUltraScalePlus + "i2c");
        for (const auto &failure : cases) {
            Open({"ultrascale_plus.tcl", "shared_clock.tcl"});
            const QString before = Objects();
            Ask(*link, failure.tool);
            QCOMPARE(Run(), failure.code);
            QCOMPARE(flow->Rows("Error"), failure.row);
            QVERIFY2(flow->log.contains(failure.words), failure.words);
            QCOMPARE(flow->isWhole, link->IsLinked());
            if (!link->IsLinked())
                continue;
            QCOMPARE(Objects(), before);
            Ask(*link, "set standin::hooks {}");
            QCOMPARE(Run(), 0u);
            QCOMPARE(FaultsOf("u0_zmi_top"), "");
            QCOMPARE(Ask(*link, "get_cells -quiet u1_*"), "");
        }
    }

    void LeavesNothingWhenCancelled()
    {
        // From there, nets of these names go to the top, and one on to a second pin.
        flow->AddProbe(1, 0, "u_core/odd*");
        for (const int unit : {0, 1})
            flow->units.CaptureUnitByIndex(unit)->SetSamplingClock("u_core/clock");
        for (const auto &[step, row] : {std::pair("Inserting debug core", "21"),
                                        {"Connecting probes", "22"},
                                        {"Generating constraints", ""}}) {
            Open();
            Ask(*link, "example::primitive FDRE odd Q u_core/odd*; create_net odd_one;"
                       "example::primitive BUFG u_core/bufg I sys_clk_unbuffered O u_core/clock;"
                       "set_property -dict {MARK_DEBUG 1 DONT_TOUCH 1} [get_nets u_core/clock]");
            const QString before = Objects();
            flow->onLog = {{step, [&] { flow->Cancel(); }}};
            QCOMPARE(Run(), 0u);
            QCOMPARE(flow->Rows("Cancelled"), row);
            QVERIFY(flow->isWhole);
            QCOMPARE(Objects(), before);
            flow->onLog.clear();
            QCOMPARE(Run(), 0u);
            QCOMPARE(FaultsOf("u0_zmi_top"), "cu0_Clk cu1_Clk"); // on another clock than the example's
        }
    }

    void OnVersalTheCoreReplacesTheDummy()
    {
        flow->Set(onVersal);
        Open({"versal.tcl"});
        flow->onLog = {{"Inserting", [&] { Ask(*link, "current_instance u_core"); }}};
        QCOMPARE(Run(), 0u);
        QCOMPARE(FaultsOf("u_debug/i_zmi_top_core"), "");
        QCOMPARE(Ask(*link, "get_cells -quiet u_debug/*dummy"), "");
        QCOMPARE(Ask(*link, "get_pins -quiet u_debug/*/gt_* -filter !IS_CONNECTED"), "");
        QCOMPARE(DriverOf("u_debug/i_zmi_top_core/gt_rx_data_in[31]"),
                 "u_debug/i_zmi_top_gt/gt_rx_data_driver[31]/O");

        QCOMPARE(Run(), 0x80030504); // before anything is built
        QVERIFY(flow->Rows("") == "10" && flow->log.contains("zmi_top is in the design already."));
        QVERIFY(flow->isWhole);
        Open({"versal.tcl"});
        flow->onLog = {{"Inserting", [&] { flow->Cancel(); }}};
        QCOMPARE(Run(), 0u);
        QVERIFY(!flow->isWhole); // nobody can bring the dummy back
        Open({"ultrascale_plus.tcl"});
        QCOMPARE(Run(), 0x80030504);
        QVERIFY(flow->Rows("") == "10" && flow->log.contains("needs one instance of the wrapper"));
    }

    /// The design may have become another one while the core was built.
    void OnVersalTheDesignStaysWhole()
    {
        const struct {
            const char *change;
            const char *words;
            bool isKnown;
        } cases[] = {
            {"example::module u_twin zmi_top_wrapper", "\n-2\n", true},
            {"standin::before {get_cells -quiet -hierarchical *} {error busy}", "ERROR: busy", false},
            {"standin::before {remove_cell *} {error {no licence}}", "ERROR: no licence", true},
        };
        flow->Set(onVersal);
        for (const auto &other : cases) {
            Open({"versal.tcl"});
            QString before;
            flow->onLog = {{"Inserting", [&] {
                                Ask(*link, other.change);
                                before = Design() + Objects();
                            }}};
            QCOMPARE(Run(), 0x80030502);
            QCOMPARE(flow->isWhole, other.isKnown);
            QVERIFY2(flow->Rows("Error") == "21" && flow->log.contains(other.words), other.words);
            QCOMPARE(Design() + Objects(), before);
        }
    }
};

QTEST_GUILESS_MAIN(InsertionTest)
#include "insertion_test.moc"
