#include "amdflow/build/ip_gen_project_xil.h"
#include "amdflow/build/ip_gen_transceivers_xil.h"
#include "amdflow/build/ip_gen_vio_xil.h"
#include "amdflow/hdl/ip_gen_verilog_xil.h"
#include "amdflow/hdl/ip_gen_vhdl_xil.h"
#include "amdflow/hdl/link_clocks.h"
#include "amdflow/tests/standins/core_flow.h"
#include "foundation/tests/standins/run_tool.h"
#include "foundation/tests/standins/small_disk.h"
#include "vendortool/links/tcl_text.h"

#include <csignal>
#include <QDirIterator>
#include <QTest>

using namespace Qt::StringLiterals;

/// The build in the batch shell, what it fills in, and what is kept of it.
class BuildTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<CoreFlow> flow;

    /// In place of the example's. A unit is its groups, trigger width, data-only width, depth and pipes.
    void UseUnits(const QList<QList<int>> &units)
    {
        flow->units.Reset();
        for (int u = 0; u < units.size(); ++u) {
            CfgDBCaptureUnit &unit = *flow->units.AddCaptureUnit(false);
            unit.SetFifoDepth(units[u][3]);
            unit.SetNrOfPipes(units[u][4]);
            for (int g = 0; g < units[u][0]; ++g) {
                unit.AddDataGroup();
                flow->AddProbe(u, g, "trigger", units[u][1]);
                if (units[u][2] > 0)
                    flow->AddProbe(u, g, "data", units[u][2], false);
            }
        }
    }
    QString Sources() const
    {
        QString text;
        for (QDirIterator file(flow->folder + "/src", QDir::Files, QDirIterator::Subdirectories);
             file.hasNext();) {
            if (!file.next().contains(QRegularExpression(R"(_x\.\w+$)")))
                text += TextOf(file.filePath());
        }
        return text.simplified();
    }
    int Export(const QByteArray &netlist, const QByteArray &constraints = {})
    {
        const QString top = flow->home.filePath(IPExport::TopName(flow->plan));
        ReplaceFile(top + ".xdc", constraints);
        if (!netlist.isNull())
            ReplaceFile(top + ".edf", netlist);
        IPExportXil step;
        step.SetCfg(&flow->plan);
        step.SetTempDir(flow->home.path());
        return step.Start({});
    }

private slots:
    void initTestCase() { ReadCatalogues(); }
    void init()
    {
        flow.reset();
        flow = std::make_unique<CoreFlow>();
    }

    void BuildsASoundCore_data()
    {
        using Units = QList<QList<int>>;
        QTest::addColumn<QString>("settings");
        QTest::addColumn<Units>("units");
        QTest::addColumn<QStringList>("design"); // one that shares its reference clock
        QTest::addColumn<QStringList>("filled");
        const Units one{{1, 1, 0, 512, 0}};
        const Units mixed{{3, 8, 0, 1024, 0}, {1, 33, 40, 512, 2}, {2, 1, 1, 600, 1}};
        const QStringList none;

        QTest::newRow("GTX, one probe")
            << "rate=5 clockBank=116 clockPin=1" << one << none
            << QStringList{"gt_val_tx_pll {CPLL}", "tx_reference_clock {125.000}", "dfe_mode {LPM-Auto}",
                           "downto 0) := \"110\"", "c_tx_out_clk_period : real := 6.400000"};
        QTest::newRow("GTX, fast, 16 by 16")
            << "rate=10.3125 clock=156.25 lanes=0123 rx=2" << Units(16, {16, 5, 2, 512, 1}) << none
            << QStringList{"gt_val_tx_pll {QPLL}",     "x\"0680181\"",
                           "dfe_mode {DFE-Auto}",      "drp_clock {78.125}",
                           "c_rx_lane : natural := 2", "c_tx_usr_clk_gated : boolean := 1 = 1"};
        QTest::newRow("GTP, I2C") << "part=xc7a200tfbg484-2 type=GTP bank=216 rate=5 i2c name=my_xcore"
                                  << mixed << none
                                  << QStringList{"gt_val_tx_pll {PLL0}", "of SDA : signal is \"none\""};
        QTest::newRow("GTH, slow receiver")
            << "part=xc7vx330tffg1157-2 type=GTH rate=10 division=2 cross" << one << none
            << QStringList{"{DFE-Auto_(no_sliding_TAP)}", "rx_line_rate {5}", "rx_data_width {32}"};
        QTest::newRow("GTX, shared clock") << "" << one << QStringList{"design.tcl", "shared_clock.tcl"}
                                           << QStringList{"c_ref_clk_shared : boolean := 1 = 1"};
        QTest::newRow("UltraScale GTH, wide IP")
            << onUltraScale + "rate=12.5 wide clockBank=225" << Units{{1, 16, 1000, 512, 1}} << none
            << QStringList{"gthtxp_out", "clk0+1}", "TX_INT_DATA_WIDTH {32}", "INS_LOSS_NYQ {20}",
                           "c_swing_bits : positive := 4"};
        QTest::newRow("UltraScale GTY, I2C, slow receiver")
            << onUltraScale + "type=GTY bank=128 rate=2.5 clock=625 division=4 i2c lanes=13" << one << none
            << QStringList{"gtytxp_out", "RX_EQ_MODE {LPM}", "RX_JTOL_FC {0.374925}",
                           "c_ref_clk_div_ratio : positive := 2", "c_clk_div_ratio : positive := 17"};
        QTest::newRow("UltraScale+ GTY, shared clock")
            << onUltraScalePlus + "rate=25 lanes=0123" << mixed
            << QStringList{"ultrascale_plus.tcl", "shared_clock.tcl"}
            << QStringList{"TX_PLL_TYPE {QPLL", "RX_JTOL_FC {10}", "TXPROGDIV_FREQ_VAL {390.625}",
                           "c_ref_clk_shared : boolean := 1 = 1"};
        QTest::newRow("Versal") << onVersal +
                                       "rate=10.3125 clock=156.25 lanes=02 name=my_wrapper cross i2c rtl"
                                << one << none << QStringList{"-period 6.206 -name gt_rx_clk"};
    }
    void BuildsASoundCore()
    {
        QFETCH(QString, settings);
        QFETCH(QList<QList<int>>, units);
        QFETCH(QStringList, design);
        QFETCH(QStringList, filled);
        flow->Set(settings);
        UseUnits(units);
        const auto tool = design.isEmpty() ? nullptr : std::make_unique<VivadoStandIn>(design);
        const auto link = tool ? tool->Link() : nullptr;
        QVERIFY2(flow->Build(link.get()) == 0, qPrintable(flow->log));
        QVERIFY(flow->generator->GetIPCache()->GetZembrelIpNetlist() != "");
        const QString sources = Sources();
        for (const QString &text : filled)
            QVERIFY2(sources.contains(text), qPrintable(text));

        QStringList memories;
        for (const QList<int> &unit : units)
            memories += u"{%1 %2}"_s.arg(unit[3]).arg(unit[1] + unit[2]);
        const ToolRun judge =
            RunTool("tclsh", {InProject("resources/core/tests/judge.tcl"), "build", flow->folder,
                              flow->options.IpInstanceName(),
                              QString::number(flow->link.UpstreamSettings()->NrTransceiverLinks()),
                              memories.join(' '), flow->core.Uuid().toString(QUuid::Id128)});
        QVERIFY2(judge.succeeded, qPrintable(judge.output));
    }

    void EndsAtTheStepThatFails_data()
    {
        QTest::addColumn<QString>("settings");
        QTest::addColumn<QString>("shell");
        QTest::addColumn<uint>("code");
        QTest::addColumn<QString>("row");
        QTest::addColumn<QString>("words");
        const QString atSynthesis = "standin::before {launch_runs *} ";

        QTest::newRow("no project") << ""
                                    << "standin::before {create_project *} {error {no licence}}" << 0x80010405
                                    << "15"
                                    << "Vivado project.\nERROR: no licence";
        QTest::newRow("no pin planning")
            << onUltraScale << "standin::before {open_io_design *} {error a_b_c}" << 0x80010409 << "14"
            << "ERROR: a_b_c";
        QTest::newRow("no first site")
            << onUltraScalePlus + "lanes=01"
            << "standin::before {get_package_pins T1220} {error a_b_c}" << 0x80010409 << "14"
            << "ERROR: a_b_c";
        QTest::newRow("7 series, no such rate") << "rate=5.123"
                                                << "" << 0x80030513 << "16"
                                                << "5.123 Gb/s";
        QTest::newRow("UltraScale, no such rate") << onUltraScale + "rate=5.123"
                                                  << "" << 0x80030513 << "16"
                                                  << "5.123 Gb/s";
        QTest::newRow("receiver on an unused lane") << "rx=2"
                                                    << "" << 0x80030417 << "16"
                                                    << "Failed to configure";
        QTest::newRow("error in the HDL")
            << ""
            << atSynthesis + "{standin::WriteFile $zmi_build::sources/zmi_sync.vhd {entity zmi_sync was} 1}"
            << 0x80030481 << "19"
            << "ERROR: [GHDL] ./src/zmi_sync.vhd:1";
        QTest::newRow("shell dies") << "" << atSynthesis + "{puts {Out of memory}; flush stdout; exit 1}"
                                    << 0x80010408 << "19"
                                    << "Out of memory";
        QTest::newRow("error in a log that is announced in two pieces") << ""
                                                                        << R"(standin::before {write_xdc *} {
                   standin::WriteFile $zmi_build::output/runme.log "ERROR: bad timing" 1
                   puts -nonewline "Run output will be captured here: $zmi_build::output/run"
                   flush stdout
                   after 200
                   puts me.log
               })" << 0x80030415 << "19"
                                                                        << "ERROR: bad timing";
    }
    void EndsAtTheStepThatFails()
    {
        QFETCH(QString, settings);
        QFETCH(QString, shell);
        QFETCH(uint, code);
        QFETCH(QString, row);
        QFETCH(QString, words);
        flow->Set(settings);
        flow->InShell(shell.toUtf8() + "\nstandin::WriteFile [file dirname [info script]]/pid [pid] 1");
        QVERIFY2(uint(flow->Build()) == code, qPrintable(flow->log));
        QCOMPARE(flow->Rows("Error"), row);
        QVERIFY2(flow->log.contains(words), qPrintable(flow->log));
        QCOMPARE(flow->generator->GetIPCache()->GetZembrelIpNetlist(), "");
        const int shellProcess = TextOf(flow->home.filePath("pid")).toInt();
        QVERIFY(shellProcess > 0 && kill(shellProcess, 0) != 0);
    }

    void CancelEndsAfterTheRunningStep()
    {
        flow->onLog = {{"Reading EDA", [&] { flow->Cancel(); }}};
        QCOMPARE(flow->Build(), 0);
        QCOMPARE(flow->Rows(""), "11");

        flow->onLog = {{"Setting maximum threads", [&] { flow->Cancel(); }}};
        QCOMPARE(flow->Build(), 0);
        QCOMPARE(flow->Rows("Cancelled"), "19");
        QVERIFY(QFile::exists(flow->folder + "/zmi_top_wrapper.edf"));
        QCOMPARE(flow->generator->GetIPCache()->GetZembrelIpNetlist(), "");
    }

    void AbortDoesntWaitForTheTool()
    {
        flow->InShell("standin::before {launch_runs *} {after 1000000}");
        std::jthread other;
        flow->onLog = {{"Setting maximum", [&] { other = std::jthread([&] { flow->generator->Abort(); }); }}};
        flow->Build();
        QCOMPARE(flow->generator->GetIPCache()->GetZembrelIpNetlist(), "");
    }

    void AFullDiskLeavesNothingInTheCache()
    {
        std::optional<SmallDisk> disk;
        flow->onLog = {{"Exporting IP to cache", [&] { disk.emplace(1000); }},
                       {"Project", [&] { disk.reset(); }}};
        QCOMPARE(flow->Build(), 0);
        QVERIFY(flow->log.contains("0x80030602"));
        QCOMPARE(flow->generator->GetIPCache()->GetZembrelIpNetlist(), "");
    }

    void TheRtlFlowExportsAgainAndUnderAnotherName()
    {
        flow->Set("rtl");
        flow->InShell("standin::before {write_xdc *} {standin::WriteFile $zmi_build::output/ila.edn ila 1}");
        const auto filesOf = [](const QString &name) {
            QStringList files{"ila.edn"};
            for (const char *ending : {".edf", ".vho", ".vo", ".xdc", "_module.v", "_pinout.xdc", "_pkg.vhd"})
                files += name + "_wrapper" + ending;
            return files;
        };
        for (const char *skipped : {"", "12 15 16 17 18 19"}) {
            QVERIFY2(flow->Run() == 0, qPrintable(flow->log));
            QCOMPARE(flow->Rows("Skipped : used cache"), skipped);
            QCOMPARE(QDir(flow->output).entryList(QDir::Files), filesOf("zmi_top"));
        }
        const QString constraints = TextOf(flow->output + "/zmi_top_wrapper.xdc");
        QVERIFY(
            TextOf(flow->output + "/zmi_top_wrapper_pinout.xdc")
                .contains("create_clock -period 8 -name zmi_top_refclk [get_ports zmi_top_gt_RefClk_p]\n"));

        QVERIFY(QDir(flow->output).removeRecursively() && QDir().mkpath(flow->output));
        flow->Set("name=my_wrapper");
        QCOMPARE(flow->Run(), 0);
        QVERIFY(flow->Rows("Skipped").endsWith("19"));
        QCOMPARE(QDir(flow->output).entryList(QDir::Files), filesOf("my_wrapper"));
        QVERIFY(TextOf(flow->output + "/my_wrapper_wrapper.edf").contains("(cellref my_wrapper_wrapper "));
        QCOMPARE(TextOf(flow->output + "/my_wrapper_wrapper.xdc"), constraints);

        // Without its constraints a core is of no use, also one that was found just now.
        QVERIFY(QFile::remove(flow->cachedNetlist.chopped(3) + "xdc"));
        QCOMPARE(uint(flow->generator->Start(true)), 0x80030604);
        QCOMPARE(flow->generator->GetIPCache()->GetZembrelIpNetlist(), "");
    }

    void ReuseSkipsByFamily_data()
    {
        QTest::addColumn<QString>("settings");
        QTest::addColumn<QString>("skipped");
        QTest::newRow("UltraScale+") << onUltraScalePlus << "16 17 19";
        QTest::newRow("Versal") << onVersal << "15 16 17 19";
    }
    void ReuseSkipsByFamily()
    {
        QFETCH(QString, settings);
        flow->Set(settings);
        QCOMPARE(flow->Build(), 0);
        QCOMPARE(flow->Build(), 0);
        QTEST(flow->Rows("Skipped : used cache"), "skipped");
        QVERIFY(QFile::exists(flow->folder + '/' + IPExport::TopName(flow->plan) + ".xdc"));
    }

    void TheExportRenamesWholeNames()
    {
        flow->Set("name=zmi_top2");
        const QByteArray kept = "(cell zmi_top2_wrapper\n(cell zmi_top_core_wrapper\n(net zmi_top)\n";
        const QByteArray many = QByteArray("(cellref zmi_top)\n").repeated(40'000); // more than one block
        QCOMPARE(Export("(edif zmi_top_wrapper\n" + kept + many + "(cell zmi_top (cellref zmi_top"), 0);
        QVERIFY(TextOf(flow->output + "/zmi_top2_wrapper.edf") ==
                "(edif zmi_top2_wrapper\n" + kept + QByteArray(many).replace("top", "top2") +
                    "(cell zmi_top2 (cellref zmi_top\n");
    }

    void AFailedExportLeavesTheLastOne()
    {
        QCOMPARE(Export("good\n", "its constraints"), 0);
        QVERIFY(ReplaceFile(flow->home.filePath("zmi_top_wrapper.edf"), QByteArray(5000, 'x')));
        {
            const SmallDisk disk(1000);
            QCOMPARE(uint(Export({})), 0x80030423);
        }
        QFile::remove(flow->home.filePath("zmi_top_wrapper.edf"));
        QCOMPARE(uint(Export({})), 0x80030422);
        QCOMPARE(TextOf(flow->output + "/zmi_top_wrapper.edf"), "good\n");
        QCOMPARE(TextOf(flow->output + "/zmi_top_wrapper.xdc"), "its constraints");
    }

    void MakesTheVirtualIoCores()
    {
        ShellIntf shell;
        shell.SetEdaToolPath(VivadoStandIn::Folder());
        QCOMPARE(shell.OpenShell(), 0);
        IPGenVioXil vio(&shell);
        QCOMPARE(uint(vio.GenerateVioErrGen()), 0x80030473); // without a project
        IPGenProjectXil project(&shell);
        project.SetOutputDir(flow->home.path());
        QCOMPARE(project.Create(), 0);
        QCOMPARE(vio.GenerateVioErrGen(), 0);

        QCOMPARE(flow->Build(), 0);
        QString outputs;
        shell.SendCmd("source " + TclQuoted(flow->folder + "/src/vio_txdiffctrl.tcl") +
                          "; get_property CONFIG.C_NUM_PROBE_OUT [get_ips vio_txdiffctrl]",
                      &outputs);
        QCOMPARE(outputs, "5");
    }

    void WorksOutTheTransceiversValues_data()
    {
        QTest::addColumn<QString>("settings");
        // Receive rate, user and internal widths, free-running clock and its two dividers, clock source.
        QTest::addColumn<QString>("values");
        QTest::newRow("6.6 Gb/s") << "rate=6.6"
                                  << "6.6 32/32 32/32 41.6666666667 3*1 X clk0";
        QTest::newRow("just above") << "rate=6.600000001 division=2 clockBank=114"
                                    << "3.3000000005 64/64 32/32 62.5 2*1 X clk0-1";
        QTest::newRow("GTH") << onUltraScale + "rate=16.375 clockPin=1"
                             << "16.375 64/32 64/32 41.6666666667 3*1 X clk1";
        QTest::newRow("above 16.375") << onUltraScalePlus + "rate=25 clock=156.25 clockBank=124"
                                      << "25 128/64 128/64 78.125 2*1 X clk0+2";
        QTest::newRow("fast clock, slow link") << onUltraScalePlus + "rate=2 clock=500"
                                               << "2 32/32 32/32 50 5*2 X clk0";
        QTest::newRow("the same on 7 series") << "rate=2 clock=500"
                                              << "2 32/32 32/32 55.5555555556 9*1 X clk0";
        QTest::newRow("Versal") << onVersal + "rate=5 clock=322.265625"
                                << "5 32/32 32/32 161.1328125 2*1 X clk0";
        QTest::newRow("no rate") << "rate=0 division=0"
                                 << "0 32/32 32/32 125 1*1 X clk0";
    }
    void WorksOutTheTransceiversValues()
    {
        QFETCH(QString, settings);
        flow->Set(settings);
        IPGenTransceiversXil step;
        step.SetCfg(&flow->plan);
        const FreeRunningClock clock(flow->link);
        QString values;
        QTextStream(&values) << step.RxLineRate() << ' ' << step.TxDataWidth() << '/'
                             << step.TxInternalDataWidth() << ' ' << step.RxDataWidth() << '/'
                             << step.RxInternalDataWidth() << ' ' << step.FreeRunFreq() << ' '
                             << clock.clkDivRatio << '*' << clock.refClkDivRatio << ' '
                             << step.RefClockSites({"X"});
        QTEST(values, "values");
    }

    void WritesVerilogPorts()
    {
        flow->Set("wide");
        UseUnits({{1, 12, 1, 512, 1}});
        IPGenVerilogXil verilog;
        verilog.SetCfg(&flow->plan);
        QCOMPARE(verilog.MakeTriggerAndDataEntity(9),
                 "   input  wire                                     cu0_Clk,\n"
                 "   input  wire                              [11:0] cu0_dg0_Trig,\n"
                 "   input  wire                               [0:0] cu0_dg0_Data,\n"
                 "   input  wire                                     cu0_EventEn,\n"
                 "   input  wire                                     cu0_EventIn,\n"
                 "   output wire                                     cu0_EventOut,");
        QVERIFY(verilog.MakeTriggerAndDataInstanceConnections(9).endsWith(
            "   .cu0_EventIn(cu0_EventIn),\n   .cu0_EventEn(cu0_EventEn),\n   .cu0_EventOut(cu0_EventOut),"));
        QCOMPARE(verilog.MakeCrossTriggerEntity(9) + verilog.MakeCrossTriggerInstanceConnections(9), "");
        flow->Set("cross");
        QVERIFY(verilog.MakeCrossTriggerEntity(9).contains("[19:0] timeValue_in,\n"));
        QVERIFY(verilog.MakeCrossTriggerInstanceConnections(9).endsWith("(crossTrig_out),\n"));
    }

    void EditsSectionsAndNamesTheBufferAttribute()
    {
        const QStringList lines{"1", "-- <a>", "2", "-- </a>", "3", "<a>", "4"};
        QStringList removed = lines, kept = lines;
        IPGenVhdlXil::RemoveSection("a>", removed);
        IPGenVhdlXil::KeepSection("a>", kept);
        QCOMPARE(removed.join("") + ' ' + kept.join(""), "13 1234");

        for (const char *version : {"2017.1", "2018.1"})
            QCOMPARE(IPGenVhdlXil::BufferAttributeOf(version), "io_buffer_type");
        for (const char *version : {"2017.0", "2016.4", ""})
            QCOMPARE(IPGenVhdlXil::BufferAttributeOf(version), "buffer_type");
    }
};

QTEST_GUILESS_MAIN(BuildTest)
#include "build_test.moc"
