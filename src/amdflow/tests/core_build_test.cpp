#include "amdflow/hdl/ip_gen_vhdl_xil.h"
#include "amdflow/output/ip_cache_xil.h"
#include "amdflow/output/ip_constraints_xil.h"
#include "amdflow/output/ip_export_xil.h"
#include "foundation/files/zip_archive.h"
#include "foundation/tests/standins/box_answer.h"
#include "foundation/tests/standins/run_tool.h"
#include "foundation/tests/standins/small_disk.h"
#include "foundation/tests/standins/test_files.h"
#include "fpga/catalogue/fpga_db.h"
#include "vendortool/cache/ip_cache_manager_dialog.h"
#include "vendortool/hdl/core_ports.h"
#include "vendortool/hdl/ip_gen_id_rom.h"
#include "vendortool/links/tcl_text.h"
#include "vendortool/steps/ip_insert.h"
#include "vendortool/steps/ref_clock_sharing.h"
#include "vendortool/tests/standins/part_catalogues.h"
#include "vendortool/tests/standins/vivado_stand_in.h"

#include <QSemaphore>
#include <QSignalSpy>
#include <QTest>
#include <QTreeWidget>

namespace
{

/// The cache, with a core just built.
struct Cache : IPCacheXil {
    Cache(const CoreCopy &plan, const QString &archive, const QString &version = "2024.2")
    {
        SetCfg(&plan);
        SetEdaTool("AMD", version, archive);
        SetTempDir(built.path());
        SetTopName("top");
        WriteFile(built.filePath("top.edf"), "netlist");
        WriteFile(built.filePath("top.xdc"), "timing");
    }

    const QTemporaryDir built;
};

} // namespace

class CoreBuildTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<QTemporaryDir> folder;
    CoreCopy plan{MainAppCfgDB()};
    CfgDBCoreInsertion &core = plan.coreInsertion;
    CfgDBRunInsertion &run = *core.RunInsertion();
    CfgDBCaptureUnits &units = *core.CaptureUnits();
    CfgDBLinkSettings &link = *core.LinkSettings();
    CfgDBLinkSettingsUpstream &upstream = *link.UpstreamSettings();
    CfgDBLinkSettingsDownstream &downstream = *link.DownstreamSettings();
    CfgDBLinkSettingsRefClock &clock = *link.RefClockSettings();

    CfgDBCaptureUnit &Unit(int index) { return *units.CaptureUnitByIndex(index); }
    QString Path(const QString &name) const { return folder->filePath(name); }
    void OpenExample() { plan = VivadoStandIn::ExamplePlan(); }
    void UseI2C(const QString &sda = "AC21")
    {
        downstream.SetLinkType(CfgDBLinkSettingsDownstream::I2CLink);
        downstream.SetSclPin("AC20");
        downstream.SetSdaPin(sda);
    }
    void UseLanes(const QString &lanes)
    {
        for (int lane = 0; lane < 4; ++lane)
            upstream.SetTransceiverEnable(lane, lanes.contains(QString::number(lane)));
    }
    void UsePart(const QString &family, const QString &part, const QString &bank)
    {
        link.FpgaType()->SetFamily(family);
        QCOMPARE(link.FpgaType()->SetPart(part), 0);
        upstream.SetTransceiverBank(bank);
        downstream.SetTransceiverBank(bank);
        clock.SetTransceiverBank(bank);
    }
    void UseVersal() { UsePart(FpgaFamily::NameConvert("versalprime"), "xcvm1802-vsva2197-2MP-e-S", "103"); }

    /// What a compiler has to say against the files; nothing when it takes them.
    QString Complaint(const QString &compiler, const QStringList &arguments) const
    {
        const ToolRun run = RunTool(compiler, arguments, folder->path());
        return (run.succeeded ? QString() : compiler + " failed: ") + run.output;
    }

private slots:
    void initTestCase() { ReadCatalogues(); }
    void init()
    {
        folder = std::make_unique<QTemporaryDir>(QDir::tempPath() + "/core [build] $");
        qputenv("XDG_DATA_HOME", Path("data").toUtf8());
        OpenExample();
    }

    void TicksWhileTheStepIsBlocked()
    {
        IpInsertBase flow, step;
        IpInsertBase::ConnectSignals(&step, &flow);
        QStringList status;
        QSemaphore reported;
        connect(&flow, &IpInsertBase::StatusUpdate, [&](quint32, const QString &text) {
            status += text;
            reported.release();
        });
        step.BeginStep(FlowStep::Synthesize);
        QVERIFY(reported.tryAcquire(2, 60'000));
        step.EndStep(1);
        QVERIFY(status[1] > "0:00:00");
        QVERIFY(status.last().startsWith("Error (0:0"));
    }

    void ChecksTheProject()
    {
        const auto rtl = [&](const QString &output) {
            plan.netlistFlow = false;
            run.SetOutputFolder(output);
        };
        const std::pair<quint32, std::function<void()>> cases[] = {
            {0, [] {}},
            {0, [&] { UseI2C(); }},
            {0, [&] { rtl(folder->path()), Unit(1).SetSamplingClock(""); }},
            {0x8003041c, [&] { run.SetIpInstanceName("../x"); }},
            {0x8003041c, [&] { run.SetIpInstanceName("a__b"); }},
            {0x8003041c, [&] { run.SetIpInstanceName("a_"); }},
            {0x8003041c, [&] { run.SetIpInstanceName("a\n"); }},
            {0x8003041d, [&] { rtl(""); }},
            {0x8003041e, [&] { rtl(Path("missing")); }},
            {0x80030511, [&] { UseLanes(""); }},
            {0x80030511, [&] { link.FpgaType()->SetPart("[exit]"); }},
            {0x80030511, [&] { upstream.SetTransceiverBank("14"); }},
            {0x80030511, [&] { upstream.SetMgtType("GTX;"); }},
            {0x80030512, [&] { downstream.SetTransceiverEnable(0, false); }},
            {0x80030512, [&] { UseI2C("[exit]"); }},
            {0x80030512, [&] { UseI2C("AC20"); }},
            {0x80030512, [&] { UseI2C("AD20"); }}, // such as another part has
            {0x80030513, [&] { clock.SetFrequency(0); }},
            {0x80030513, [&] { clock.SetFrequency(750e6); }},
            {0x80030513, [&] { downstream.SetLinkRateDivision(0); }},
            {0x80030513, [&] { clock.SetRefClock(2); }},
            {0x8003051a, [&] { Unit(1).SetSamplingFrequency(0), Unit(1).SetTimeStamping(true); }},
            {0x80030515, [&] { Unit(1).SetSamplingClock(""); }},
            {0x8003051b, [&] { UseLanes("0123"), Unit(1).SetLinkBandwidthOptimization(true); }},
            {0,
             [&] {
                 UseLanes("0123"), Unit(1).SetLinkBandwidthOptimization(true);
                 core.SetIpType(CfgDBCoreInsertion::ExtendedWidthIp); // without that option
             }},
            {0x80030510, [&] { Unit(1).AddDataGroup(); }},
            {0x8003051c, [&] { units.SetCrossTriggeringEnable(true); }},
        };
        for (const auto &[code, change] : cases) {
            OpenExample();
            change();
            IPInsert insertion;
            insertion.SetCfg(&plan);
            const QSignalSpy lines(&insertion, &IpInsertBase::Log);
            QCOMPARE(quint32(insertion.CheckCfg()), code);
            QCOMPARE(lines.count(), code == 0 ? 0 : 1);
        }
    }

    void GivesEachProbeBitAPin()
    {
        // The trigger probes go first, wherever they stand.
        CfgDBDataGroup &packets = *Unit(0).DataGroupByIndex(0);
        packets.InsertRuvir(0, packets.SignalListTakeAt(2));
        plan.probes.Rename(4, "up[1..8]");
        plan.probes.Rename(packets.Ruvir(1)->Ruvir()->Id(), "fixed[1..-2]");
        IPInsert insertion;
        insertion.SetCfg(&plan);
        QMap<QString, QString> pins;
        for (const IPInsert::RuvirConnection &bit : insertion.SelectedProbes())
            pins[bit.net] = bit.triggerPin + '|' + bit.dataPin;
        QCOMPARE(pins.size(), 37 + 24 + 14);
        QCOMPARE(pins["fixed[-2]"], "u0_zmi_top/cu0_dg0_Trig[0]|");
        QCOMPARE(pins["fixed[1]"], "u0_zmi_top/cu0_dg0_Trig[3]|");
        QCOMPARE(pins["u_core/tx_valid"], "u0_zmi_top/cu0_dg0_Trig[4]|");
        QCOMPARE(pins["u_core/tx_data[10]"], "u0_zmi_top/cu0_dg0_Trig[15]|");
        QCOMPARE(pins["u_core/tx_data[11]"], "|u0_zmi_top/cu0_dg0_Data[0]");
        QCOMPARE(pins["up[8]"], "|u0_zmi_top/cu0_dg1_Data[0]");
        QCOMPARE(pins["up[1]"], "|u0_zmi_top/cu0_dg1_Data[7]");
        QCOMPARE(pins["u_adc/echo_seen"], "u0_zmi_top/cu1_dg0_Trig[13]|");
    }

    void TheExampleProjectFitsTheExampleDesign()
    {
        const VivadoStandIn tool;
        const auto vivado = tool.Link();
        IPInsert insertion;
        insertion.SetCfg(&plan);
        QStringList nets{Unit(0).SamplingClock(), Unit(1).SamplingClock()};
        for (const IPInsert::RuvirConnection &bit : insertion.SelectedProbes())
            nets += bit.net;
        for (const QString &net : nets)
            QCOMPARE(Ask(*vivado, "get_property DRIVER_COUNT [get_nets " + TclWord(net) + ']'), "1");
    }

    void WritesTheRom()
    {
        core.SetUuid(QUuid("{0f2a7c11-52e3-4b0e-9c3d-1a6b8f40d2e7}"));
        IPGenIdRom rom;
        rom.SetCfg(&plan);
        QCOMPARE(rom.WriteRomContentFile(Path("rom.mem")), 0);
        QCOMPARE(TextOf(Path("rom.mem")),
                 QString("00000001 0f2a7c11 52e34b0e 9c3d1a6b 8f40d2e7 00000000 00000001 00000002 "
                         "00000002 00000010 00000015 00000400 00000001 0000000e 00000000 00000400 ")
                         .replace(' ', '\n') +
                     QString("00000000\n").repeated(112));
        QCOMPARE(rom.WriteRomContentFile(Path("missing/rom.mem")), int(0x80030410));
    }

    void TheToolReadsThePinout()
    {
        UseLanes("13");
        UseI2C();
        const VivadoStandIn tool;
        const auto vivado = tool.Link();
        IPConstraintsXil constraints;
        constraints.SetCfg(&plan);
        constraints.SetVivadoIntf(vivado.get());
        constraints.SetTempDir(folder->path());
        QCOMPARE(constraints.Start(), int(0x80030506)); // the ports aren't there yet

        const QMap<QString, QString> expected{{"gt_TX_0_p", "MGTXTXP1_115"},
                                              {"gt_TX_0_n", "MGTXTXN1_115"},
                                              {"gt_TX_1_p", "MGTXTXP3_115"},
                                              {"gt_TX_1_n", "MGTXTXN3_115"},
                                              {"gt_RX_p", "MGTXRXP1_115"},
                                              {"gt_RX_n", "MGTXRXN1_115"},
                                              {"SCL", "AC20"},
                                              {"gt_RefClk_p", "MGTREFCLK0P_115"},
                                              {"SDA", "AC21"},
                                              {"gt_RefClk_n", "MGTREFCLK0N_115"}};
        for (const QString &port : expected.keys())
            Ask(*vivado, "create_port -direction IN u0_zmi_top_" + port);
        WriteFile(Path("zmi_top_wrapper.xdc"), "");
        Ask(*vivado, "create_cell -black_box -reference zmi_top_wrapper u0_zmi_top");
        QCOMPARE(constraints.Start(), 0);
        const Fpga &part =
            *FpgaDb::GetInstance()->FindFamily("Kintex-7")->FindFpgaByPartName("xc7k325tffg900-2");
        for (const auto &[port, pin] : expected.asKeyValueRange()) {
            const QString ball = Ask(*vivado, "get_property PACKAGE_PIN [get_ports u0_zmi_top_" + port + ']');
            QCOMPARE(port.startsWith("gt") ? part.FpgaPinFromPinLocation(ball)->Name() : ball, pin);
        }
        QCOMPARE(Ask(*vivado, "get_property PERIOD [get_clocks u0_zmi_top_refclk]").toDouble(), 8.0);

        const QString whole = TextOf(Path("zmi_top_wrapper_pinout.xdc"));
        const SmallDisk disk;
        QCOMPARE(constraints.Start(), int(0x80030505));
        QCOMPARE(TextOf(Path("zmi_top_wrapper_pinout.xdc")), whole);
    }

    void SharesTheDesignsReferenceClock_data()
    {
        QTest::addColumn<QString>("design");
        QTest::addColumn<int>("ratio");
        QTest::addColumn<bool>("fits");
        QTest::newRow("7 series") << "design.tcl" << 2 << true;
        QTest::newRow("UltraScale") << "ultrascale.tcl" << 1 << true;
        QTest::newRow("UltraScale, other ratio") << "ultrascale.tcl" << 2 << false;
    }
    void SharesTheDesignsReferenceClock()
    {
        QFETCH(const QString, design);
        QFETCH(const int, ratio);
        QFETCH(const bool, fits);
        if (design != "design.tcl")
            UsePart(FpgaFamily::NameConvert("kintexu"), "xcku095-ffvb2104-2-e", "224");
        QVERIFY(!RefClockSharing(&link, &run, FpgaDb::GetInstance(), nullptr).IsRefClockShared());
        const VivadoStandIn tool({design});
        const auto vivado = tool.Link();
        RefClockSharing sharing(&link, &run, FpgaDb::GetInstance(), vivado.get());
        QString script, name, period, nets;
        sharing.RouteSharedClock(script, ratio);
        ReplaceFile(Path("route.tcl"), script.toUtf8() + "list $buf_net $odiv2_net");
        QVERIFY(!sharing.IsRefClockShared());
        QCOMPARE(vivado->SourceScript(Path("route.tcl"), nets), LinkCode::errorReply);
        QVERIFY2(nets.contains("found 0"), qPrintable(nets));

        QCOMPARE(vivado->SourceScript(VivadoStandIn::Example("shared_clock.tcl")), 0);
        QVERIFY(sharing.IsRefClockShared());
        QCOMPARE(sharing.RefClockBufFromRefClockPin(sharing.RefClockPin(), name), 0);
        QCOMPARE(sharing.RefClockPeriodFromRefClockBuf(name, period), 0);
        QCOMPARE(period.toDouble(), 8.0);
        vivado->SourceScript(Path("route.tcl"), nets);
        QVERIFY2(fits ? nets == "link_refclk u0_zmi_top_gt_RefClk_buf_odiv2_net" : nets.contains("2'b01"),
                 qPrintable(nets));
    }

    void CompilersTakeTheExportedFiles()
    {
        plan.netlistFlow = false;
        units.SetCrossTriggeringEnable(true);
        UseI2C();
        run.SetOutputFolder(folder->path());
        QDir().mkdir(Path("run"));
        IPConstraintsXil constraints;
        constraints.SetCfg(&plan);
        constraints.SetTempDir(Path("run"));
        QCOMPARE(constraints.Start(), 0);
        IPExportXil files;
        files.SetCfg(&plan);
        files.SetTempDir(Path("run"));
        WriteFile(Path("run/zmi_top_wrapper.edf"), "(edif zmi_top_wrapper)");
        QCOMPARE(files.Start({}), int(0x8003041a));
        ReplaceFile(Path("run/zmi_top_wrapper.xdc"), "timing");
        ReplaceFile(Path("zmi_top_wrapper.xdc"), "of the former core");
        QCOMPARE(files.Start({}), 0);
        QCOMPARE(QDir(folder->path()).entryList({"*.old*"}), QStringList());
        QCOMPARE(TextOf(Path("zmi_top_wrapper.xdc")), "timing");

        // As the engineer would paste the templates together.
        QString vhdl = TextOf(Path("zmi_top_wrapper.vho"));
        vhdl.replace("-- Among", "entity top is port ( --")
            .replace("-- Before the arch", "clk : in std_logic); end; architecture a of top is --")
            .replace("-- After it", "begin");
        QString verilog = TextOf(Path("zmi_top_wrapper.vo"));
        for (const QString &text : {vhdl, verilog})
            QVERIFY(text.contains("SCOPED_TO_REF zmi_top_wrapper [get_files zmi_top_wrapper.xdc]"));
        verilog.replace("// Among", "`default_nettype none\nmodule top ( //")
            .replace("// In the", "input wire clk); //");
        ReplaceFile(Path("top.vhd"), vhdl.toUtf8() + "end;");
        ReplaceFile(Path("top.v"), verilog.toUtf8() + "endmodule");
        QCOMPARE(Complaint("ghdl", {"-a", "zmi_top_wrapper_pkg.vhd", "top.vhd"}), "");
        QCOMPARE(Complaint("iverilog", {"-Wall", "-tnull", "zmi_top_wrapper_module.v", "top.v"}), "");
        const QStringList placed = TextOf(Path("zmi_top_wrapper_pinout.xdc")).split("[get_ports ").mid(1);
        QCOMPARE(placed.size(), 11);
        for (const QString &line : placed)
            QVERIFY(verilog.contains(' ' + line.section(']', 0, 0) + ",\n"));
    }

    void FillsTheTemplates()
    {
        units.SetCrossTriggeringEnable(true);
        const QByteArray use = "library ieee; use ieee.std_logic_1164.all;\n";
        WriteZipArchive(
            Path("core.zip"),
            {{"zmi_cfg_pkg_x.vhd", "<LinkWidth> <FullDuplex> <GtDataWidth> <TriggerWidths> <DataWidths>"},
             {"a_x.b/my_xtop_x.vhd", use + R"(entity <EntityName> is port (
                 <TriggerAndDataEntity> <CrossTriggerEntity> fixed : in bit;
                 gt_RefClkBufOut, gt_RefClkODiv2Out, gt_RefClkCESyncOut, gt_RefClkClrSyncOut, gt_RefClk_p,
                 gt_RefClk_n, gt_TX_p, gt_TX_n, gt_RX_p, gt_RX_n, gt_RefClk_buf_o, gt_RefClk_buf_odiv2,
                 gt_txdiffctrl_in, gt_txdiffctrl_ovrd : in bit := '0');
                 <BufferAttributes> attribute clock_buffer_type : string;
                 <CrossTriggerTimeClkBufferType> end;
             architecture a of <InstanceName>_wrapper is
                 type groups is array (0 to 1) of std_logic_vector(31 downto 0);
                 type probes is array (0 to 1) of groups;
                 signal cu_Trig, cu_Data : probes;
                 signal cu_Clk, cu_EventEn, cu_EventIn, cu_EventOut : std_logic_vector(0 to 1);
                 signal ct_TimeClk, ct_TrigIn, ct_TrigOut : std_logic;
                 signal ct_TimeValue : std_logic_vector(19 downto 0);
             begin <Connections> <CrossTriggerConnections>
                 i : entity work.<EntityName> port map (<TriggerAndDataInstance> <CrossTriggerInstance> fixed => '0');
             end;)"}});
        IPGenVhdlXil hdl;
        hdl.SetCfg(&plan);
        hdl.SetOutputDir(folder->path());
        QCOMPARE(hdl.UnzipIP(Path("core.zip")), 0);
        QCOMPARE(hdl.ConfigVhdlWrapperFile("a_x.b/my_xtop_x.vhd"), 0);
        QCOMPARE(Complaint("ghdl", {"-a", "src/a_x.b/my_xtop.vhd"}), "");
        QCOMPARE(hdl.ConfigVhdlWrapperFile("a_x.b/my_xtop_x.vhd"), int(0x80030418));
        QCOMPARE(hdl.ConfigVhdlCfgPackageFile(), 0);
        QCOMPARE(TextOf(Path("src/zmi_cfg_pkg.vhd")), "1 1 32 (0 => 16, 1 => 14) (0 => 21, 1 => 0)");

        int index = -1;
        UseLanes("13");
        QCOMPARE(hdl.CalcRxLinkIndex(index), int(0x80030417));
        downstream.SetTransceiverEnable(0, false);
        downstream.SetTransceiverEnable(3, true);
        QCOMPARE(hdl.CalcRxLinkIndex(index), 0);
        QCOMPARE(index, 1);
    }

    void KeepsTheVersalWrappersOfTheFlow()
    {
        UseVersal();
        run.SetIpInstanceName("dbg");
        IPGenVhdlXil hdl;
        hdl.SetCfg(&plan);
        hdl.SetOutputDir(folder->path());
        const QDir versal(Path("src/versal"));
        for (const bool rtl : {true, false}) {
            plan.netlistFlow = !rtl;
            QCOMPARE(hdl.UnzipIP(CoreArchive::builtIn), 0);
            const QString wrapper =
                TextOf(versal.filePath(rtl ? "zmi_wrapper_rtl_x.v" : "zmi_wrapper_netlist_x.v"));
            QCOMPARE(hdl.RenameVhdlWrapperFiles(), 0);
            QCOMPARE(TextOf(versal.filePath("dbg_wrapper_x.v")), wrapper);
            QCOMPARE(versal.entryList({"zmi_*_x.v*"}), QStringList());
            QCOMPARE(versal.entryList({"dbg_*"}).size(), rtl ? 5 : 7);
            QCOMPARE(WrapperPorts(plan).size(), rtl ? 8 + 13 : 8);
        }
        QCOMPARE(hdl.RenameVhdlWrapperFiles(), int(0x80030484));
    }

    void RefusesArchivesThatLeadOutside()
    {
        IPGenVhdlXil hdl;
        hdl.SetOutputDir(folder->path());
        for (const QString name : {"../evil", "/a/evil", "a/../..", "damaged"}) {
            QVERIFY(WriteZipArchive(Path("core.zip"), {{"first", "content"}, {name, "x"}}));
            if (name == "damaged") {
                QByteArray bytes = Content(Path("core.zip"));
                ++bytes[bytes.indexOf("PK\1\2") + 16]; // the first file's checksum
                WriteFile(Path("core.zip"), bytes);
            }
            QCOMPARE(hdl.UnzipIP(Path("core.zip")), int(0x80030408));
            QVERIFY(!QFile::exists(Path("src")));
        }
        QCOMPARE(hdl.UnzipIP(Path("missing.zip")), int(0x80030408));
    }

    void FindsOnlyCoresThatFit()
    {
        const QString archive = Path("core.zip");
        const auto nothing = [] {};
        const auto named = [&](const char *name) { return [&, name] { run.SetIpInstanceName(name); }; };
        const auto stored = [&] {
            return IPCache::Folder() + "/AMD/2024.2/" + core.Uuid().toString().mid(1, 36);
        };
        const struct {
            const char *name;
            bool hit;
            std::function<void()> before, after;
        } cases[] = {
            {"other nets", true, nothing, [&] { plan.probes.Rename(1, "other"); }},
            {"default name", true, nothing, named("dbg")},
            {"same name", true, named("dbg"), nothing},
            {"other name", false, named("dbg"), named("zmi_top")},
            {"default name on Versal", false, [&] { UseVersal(); }, named("dbg")},
            {"other lane", false, [&] { UseLanes("01"); }, [&] { UseLanes("02"); }},
            {"other depth", false, nothing, [&] { Unit(1).SetFifoDepth(2048); }},
            {"other width", false, nothing, [&] { Unit(1).DataGroupByIndex(0)->RemoveRuvir(0); }},
            {"shared clock", false, nothing, [&] { clock.SetRefClockShared(true); }},
            {"archive zipped anew", true, nothing,
             [&] {
                 WriteZipArchive(archive, {{"top", "1"}});
             }},
            {"other archive", false, nothing,
             [&] {
                 WriteZipArchive(archive, {{"top", "2"}});
             }},
            {"no netlist", false, nothing, [&] { QFile::remove(stored() + "/zmi_top.edf"); }},
            {"no description", false, nothing, [&] { QFile::remove(stored() + "/zmi_top.xml"); }},
            {"cut description", false, nothing,
             [&] { QFile::resize(stored() + "/zmi_top.xml", QFile(stored() + "/zmi_top.xml").size() - 5); }},
        };
        for (const auto &[name, hit, before, after] : cases) {
            QDir(IPCache::Folder()).removeRecursively();
            WriteZipArchive(archive, {{"top", "1"}});
            OpenExample();
            core.SetUuid(QUuid::createUuid());
            before();
            QCOMPARE(Cache(plan, archive).StoreIPs(), 0);
            after();
            const QString home = stored();
            core.SetUuid({});
            Cache cache(plan, archive);
            QVERIFY2(cache.GetZembrelIpNetlist() == (hit ? home + "/zmi_top.edf" : QString()), name);
            QCOMPARE(cache.LastHitFolder(), hit ? home : QString());
            QCOMPARE(Cache(plan, archive, "2023.1").GetZembrelIpNetlist(), "");
        }
        Cache cache(plan, archive);
        const SmallDisk disk;
        QCOMPARE(cache.StoreIPs(), int(0x80030603));
        QVERIFY(!QFile::exists(stored()));
    }

    void TheManagerDeletesTheSelectedCores()
    {
        for (const char *name : {"kept", "unwanted"}) {
            core.SetUuid(QUuid::createUuid());
            run.SetIpInstanceName(name);
            QCOMPARE(Cache(plan, CoreArchive::builtIn).StoreIPs(), 0);
        }
        IPCacheManagerDialog dialog;
        const QTreeWidget &cores = *dialog.findChild<QTreeWidget *>();
        QTreeWidgetItem *unwanted = cores.findItems("unwanted", Qt::MatchExactly, 2).value(0);
        QVERIFY(unwanted);
        QCOMPARE(unwanted->text(1), "xc7k325tffg900-2");
        QVERIFY(!unwanted->text(3).isEmpty());
        unwanted->setSelected(true);
        for (const auto answer : {QMessageBox::No, QMessageBox::Yes}) {
            const BoxAnswer user(answer);
            dialog.findChild<QPushButton *>("delete_pushButton")->click();
            QCOMPARE(cores.topLevelItemCount(), answer == QMessageBox::No ? 2 : 1);
        }
        QCOMPARE(cores.topLevelItem(0)->text(2), "kept");
        QCOMPARE(Cache(plan, CoreArchive::builtIn).GetZembrelIpNetlist(), "");
    }
};

QTEST_MAIN(CoreBuildTest)
#include "core_build_test.moc"
