#include "eco/page/eco_ui.h"
#include "foundation/results/return_messages.h"
#include "foundation/tests/standins/script_user.h"
#include "foundation/tests/standins/waiting.h"
#include "insertion/capture/capture_units.h"
#include "insertion/netlist/netlist_explorer.h"
#include "insertion/tests/standins/example_pages.h"
#include "vendortool/steps/instance_name.h"

#include <QLineEdit>
#include <QSignalSpy>
#include <QTest>

namespace
{

using Settings = QList<ScriptUser::Setting>;

/// The example: units "System" (groups "Packets" and "Processor") and one more, on one lane of bank 115.
struct ScriptedPages : ExamplePages {
    explicit ScriptedPages(MainAppCfgDB::FlowTypes flow = MainAppCfgDB::Netlist) : ExamplePages(flow)
    {
        AppVolatileSettings::GetInstance()->SetValue(VolatileKeys::ProjectName, "example");
        QObject::connect(page.get(), &CoreInsertion::CfgUpdated, [this] { project.FollowCaptureUnits(); });
    }
    void Reopen()
    {
        project.Write(file);
        Open(file);
    }

    const ScriptUser top{page->GetScriptCmdHandler(), "core_insertion"};
    const ScriptUser linkStep = top.In("link_configuration");
    const ScriptUser capture = top.In("capture_configuration");
    const ScriptUser unit = capture.In("capture_unit");
    const ScriptUser group = capture.In("data_group");
    const ScriptUser runStep = top.In("run_insertion");
    const ScriptUser wrapperStep = top.In("generate_wrapper");
};

QString LongText(quint32 code) { return ReturnMessages::GetInstance()->LongMsg(int(code)); }

} // namespace

class InsertionScriptTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { ReadCatalogues(); }

    void FindsTheStep()
    {
        const ScriptedPages pages;
        const QSignalSpy shown(pages.page.get(), &CoreInsertion::SelectCoreInsertion);
        AS_EXPECTED(pages.top.Play({
            {"do link_configuration.select", "Selected link configuration."},
            {"do capture_configuration.select", "Selected capture configuration."},
            {"do generate_wrapper.select", "Selected generate wrapper."},
            {"do run_insertion.select", "Selected run insertion."},
            {"get run_insertion.select", "?"},
            {"do generate_wrapper", "?"},
            {"set link_configuration.clock_pll_type QPLL", "?"},
        }));
        QCOMPARE(shown.size(), 4);
        QVERIFY(pages.run.isVisibleTo(pages.page.get()));
        AppVolatileSettings::GetInstance()->SetValue(VolatileKeys::ProjectName, "");
        QVERIFY(pages.capture("get ip_type").startsWith("[-1] No project defined.\n"));
    }

    void TheLinkReachesTheProject()
    {
        ScriptedPages pages;
        const Settings link = {
            {"family", "Virtex UltraScale+", "Selected family \"Virtex UltraScale+\"."},
            {"package", "flga2104", "Selected package \"flga2104\"."},
            {"speed_grade", "-2", "Selected speed grade \"-2\"."},
            {"part", "xcvu9p-flga2104-2-i", "Selected part \"xcvu9p-flga2104-2-i\"."},
            {"connector_type", "SFP", "Selected SFP connector."},
            {"up_transceiver_bank", "125", "Selected upstream transceiver bank 125."},
            {"up_transceiver_lanes", "0111", "Selected upstream lanes 0111."},
            {"down_transceiver_lane", "0100", "Selected downstream lane 0100."},
            {"down_equalization", "DFE", "Selected DFE equalization."},
            {"clock_transceiver_bank", "124", "Selected clock transceiver bank 124."},
            {"clock_input", "10", "Selected clock lane 10."},
            {"clock_frequency", "156250000", "Selected frequency: 156250000 Hz."},
            {"up_line_rate", "10000000000", "Selected line rate: 10000000000 bits/s."},
        };
        AS_EXPECTED(pages.linkStep.Set(link));
        pages.Reopen();
        AS_EXPECTED(pages.linkStep.Get(link));

        AS_EXPECTED(pages.linkStep.Play({{"get up_link_rate", "30000000000"}}));
    }

    void TheLinkTakesWhatItIsGivenOrRefusesIt()
    {
        ScriptedPages pages;
        AS_EXPECTED(
            pages.linkStep.Set({{"part", "xcvu9p-flga2104-2-i", "Selected part \"xcvu9p-flga2104-2-i\"."}}));
        const QString match = "Please select a downstream lane matching one of the upstream lanes.";
        const QString disabled = "Selected upstream lanes 0011.\nDownstream lane 2 was disabled because no "
                                 "upstream lane is matching.\n";
        const QString onePin =
            "Missing parameters.\nCommand down_i2c_pins requires two paramaters, SCL and SDA "
            "respectively.";
        const struct {
            QString property, given, answer, stored;
        } inputs[] = {
            {"family", "kintex ultrascale", "Selected family \"Kintex UltraScale\".", "Kintex UltraScale"},
            {"family", "Kintex", "[-1] \"Kintex\" is not a valid family!", "Kintex UltraScale"},
            {"part", "XCVU9", "Selected part \"xcvu9p-flga2104-2-i\".", "xcvu9p-flga2104-2-i"},
            {"part", "none", "[-1] \"none\" is not a valid part!", "xcvu9p-flga2104-2-i"},
            {"up_transceiver_bank", "1", "[-1] Selected upstream transceiver bank 1 is invalid!", "122"},
            {"up_transceiver_lanes", "111", "Selected upstream lanes 0111.", "0111"},
            {"up_transceiver_lanes", "2", "[-1] Selected upstream lanes 2 is invalid!", "0111"},
            {"up_transceiver_lanes", "10001", "[-1] Selected upstream lanes 10001 is invalid!", "0111"},
            {"down_transceiver_lane", "100", "Selected downstream lane 0100.", "0100"},
            {"down_transceiver_lane", "0000", "[-1] Selected downstream lane 0000 is invalid!", "0100"},
            {"down_transceiver_lane", "0110", "[-1] Selected downstream lane 0110 is invalid!", "0100"},
            {"down_transceiver_lane", "1000", "[-1] " + match, "0100"},
            {"up_transceiver_lanes", "0011", disabled + match, "0011"},
            {"down_equalization", "lpm", "Selected LPM equalization.", "LPM"},
            {"down_equalization", "none", "[-1] Equalization type none is invalid!", "LPM"},
            {"clock_input", "10", "Selected clock lane 10.", "10"},
            {"clock_input", "11", "[-1] Selected clock lane 11 is invalid!", "10"},
            {"clock_frequency", "fast", "[-1] Selected clock frequency of fast Hz is invalid!", "125000000"},
            {"up_line_rate", "7", "[-1] Selected line rate of 7 bits/s is invalid!", "6250000000"},
            {"connector_type", "sfp", "Selected SFP connector.", "SFP"},
            {"connector_type", "HDMI2", "[-1] Connector type HDMI2 is invalid!", "SFP"},
            {"connector_type", "Hdmi", "Selected HDMI connector.", "HDMI"},
            {"down_i2c_pins", "a3 A4", "Set I2C pin configuration to: SCL = A3, SDA = A4", "A3 A4"},
            {"down_i2c_pins", "A5 %1", "[-1] Failed to set I2C pin configuration to: SCL = A5, SDA = %1!",
             "A3 A4"},
            {"down_i2c_pins", "A5 ", "[-1] " + onePin, "A3 A4"},
            {"down_i2c_io_standard", "lvcmos25 LVCMOS18",
             "Set I2C standard configuration to: SCL = LVCMOS25, SDA = LVCMOS18", "LVCMOS25 LVCMOS18"},
        };
        QString surprises;
        for (const auto &[property, given, answer, stored] : inputs)
            surprises +=
                pages.linkStep.Play({{"set " + property + ' ' + given, answer}, {"get " + property, stored}});
        QVERIFY2(surprises.isEmpty(), qPrintable(surprises));
        QCOMPARE(pages.settings.DownstreamSettings()->SclPin() +
                     pages.settings.DownstreamSettings()->SdaPin(),
                 "A3A4");
    }

    void AUnitReachesTheProject()
    {
        ScriptedPages pages(MainAppCfgDB::Rtl);
        const Settings core = {
            {"capture_units.cross_triggering", "true", "Set cross-triggering to true."},
            {"capture_units.cross_triggering_counter", "62.5",
             "Set cross-triggering counter frequency to 62.5MHz."},
        };
        const Settings unit = {
            {"name", "Mine %2", "Set capture unit name to Mine %2."},
            {"trigger_unit_type", "basic_with_comparison", "Set trigger unit type to basic_with_comparison."},
            {"event_counter_width", "8", "Set event counter width to 8."},
            {"storage_qualification", "true", "Set storage qualification to true."},
            {"data_input_resync", "true", "Set data input resync to true."},
            {"nr_of_pipes", "disabled", "Set number of pipes to disabled."},
            {"fifo_depth", "2048", "Set fifo depth to 2048."},
            {"nr_of_data_groups", "3", "Set number of data groups to 3."},
            {"nr_of_data_probes", "20", "Set number of data probes to 20."},
            {"nr_of_data_only_probes", "4", "Set number of data only probes to 4."},
            {"sampling_clock", "u/clk[0]", "Set sampling clock to u/clk[0]."},
            {"sampling_clock_frequency", "125000000", "Selected sampling frequency: 125000000 Hz."},
            {"link_bandwith_optimization", "true", "Set link bandwith optimization to true."},
            {"extended_sampling_frequency", "false", "Set extended sampling frequency to false."},
        };
        QCOMPARE(pages.unit("do add \"New Unit\""), "Added capture unit \"New Unit\".");
        AS_EXPECTED(pages.capture.Set(core));
        AS_EXPECTED(pages.unit.Set(unit));
        AS_EXPECTED(pages.capture.Play({
            {"set ip_type wide", "[-1] IP type \"wide\" is not valid.\n"
                                 "Please select \"standard_ip\" or \"extended_width_ip\"."},
            {"set capture_units.cross_triggering_counter fast", "[-1] Parameter fast is invalid!"},
        }));
        AS_EXPECTED(pages.unit.Play({
            {"set trigger_unit_type best", "[-1] Parameter best is not valid for trigger unit type!"},
            {"set storage_qualification no", "[-1] Parameter no is invalid!"},
            {"set fifo_depth 2k", "[-1] Parameter 2k is invalid!"},
            {"set fifo_depth 2000", "[-1] Fifo depth 2000 is invalid!"},
            {"set nr_of_pipes 99", "[-1] Number of pipes 99 is invalid!"},
            {"set nr_of_pipes 4294967296", "[-1] Parameter 4294967296 is invalid!"},
            {"set nr_of_data_groups 0", "[-1] 0 is an invalid number of data groups!"},
            {"set sampling_clock_frequency -1",
             "[-1] Selected sampling clock frequency of -1 Hz is invalid!"},
            {"set nr_of_trigger_probes x",
             "[-1] 'set_nr_of_tigger_probes' is only usable with the extended width IP."},
        }));
        pages.Reopen();
        QCOMPARE(pages.unit("do select \"Mine %2\""), "Selected capture unit \"Mine %2\".");
        AS_EXPECTED(pages.capture.Get(core) + pages.unit.Get(unit));

        AS_EXPECTED(pages.capture.Set({
            {"ip_type", "extended_width_ip", "Selected extended_width_ip."},
            {"capture_unit.nr_of_trigger_probes", "12", "Set number of trigger probes to 12."},
        }));
        QCOMPARE(pages.unit("get nr_of_data_only_probes"),
                 "[-1] 'get_nr_of_data_only_probes' is only usable with the standard width IP.");
    }

    void UnitsGroupsAndProbes()
    {
        ScriptedPages pages;
        const QString second = pages.core.CaptureUnits()->CaptureUnitByIndex(1)->Name();
        AS_EXPECTED(pages.unit.Play({
            {"do remove " + second, "Removed capture unit " + second + '.'},
            {"do remove System", "[-1] Failed to remove capture unit System."},
            {"do select None", "[-1] Failed to select capture unit None."},
            {"do select System", "Selected capture unit System."},
            {"get all_names", "\"System\""},
            {"set nr_of_data_probes 8", "[-1] 8 is an invalid number of data probes!\n"
                                        "'nr_of_data_probes' is only usable with the RTL flow."},
        }));
        AS_EXPECTED(pages.group.Play({
            {"get all_names", "\"Packets\" \"Processor\""},
            {"set name x", "[-1] No data group selected!"},
            {"get probes.all_names", "[-1] No data group selected!"},
            {"do add", "[-1] Please specify a probe name."},
            {"do remove Packets", "Removed data group Packets."},
            {"do remove Processor", "[-1] Failed to remove data group Processor."},
            {"do add New", "Added data group New."},
            {"do select New", "Selected data group New."},
            {"set name \"My Group\"", "Set data group name to \"My Group\"."},
            {"get all_names", "[-1] No capture unit selected!"},
            {"get probes.all_names", ""},
            {"set probes.trigger true", "[-1] Failed to set trigger to true."},
            {"do probes.add uptime[7..0]", "Added probe uptime[7..0]."},
            {"do probes.add u_core/tx_valid", "Added probe u_core/tx_valid."},
            {"do probes.add spare", "Added probe spare."},
            {"do probes.remove spare", "Removed probe spare."},
            {"do probes.remove spare", "[-1] Failed to remove probe spare!"},
            {"do probes.select spare", "[-1] Failed to select probe spare!"},
            {"do probes.select uptime[7..0]", "Selected probe uptime[7..0]."},
            {"set probes.trigger false", "Set trigger to false."},
        }));
        QCOMPARE(pages.unit("get name"), "[-1] No capture unit selected!");
        pages.Reopen();
        AS_EXPECTED(pages.group.Play({
            {"do select \"My Group\"", "Selected data group \"My Group\"."},
            {"get name", "My Group"},
            {"get probes.all_names", "\"uptime[7..0]\" \"u_core/tx_valid\""},
            {"do probes.select uptime[7..0]", "Selected probe uptime[7..0]."},
            {"get probes.name", "uptime[7..0]"},
            {"get probes.trigger", "false"},
            {"do probes.select u_core/tx_valid", "Selected probe u_core/tx_valid."},
            {"get probes.trigger", "true"},
        }));
    }

    void ProbesGoToTheSelectedUnit()
    {
        ScriptedPages pages;
        QCOMPARE(pages.group("do select Packets"), "Selected data group Packets.");
        const QString before = pages.group("get probes.all_names");
        QCOMPARE(pages.unit("do add New"), "Added capture unit New.");
        QCOMPARE(pages.group("do probes.add spare"), "Added probe spare.");
        const CfgDBCaptureUnit &added = *pages.core.CaptureUnits()->CaptureUnitByIndex(2);
        QCOMPARE(added.Name(), "New");
        QCOMPARE(added.DataGroupByIndex(0)->NrOfProbes(), 1);

        pages.unit("do select System");
        pages.group("do select Packets");
        QCOMPARE(pages.group("get probes.all_names"), before);

        pages.unit("do select New");
        emit pages.Find<EcoUi>("eco_page")->CfgUpdated(); // other nets on some probes
        QCOMPARE(pages.group("do probes.add second"), "Added probe second.");
        QCOMPARE(added.DataGroupByIndex(0)->NrOfProbes(), 2);
    }

    void AsksTheDesign()
    {
        const VivadoStandIn vivado;
        ScriptedPages pages;
        NetlistExplorer explorer(&pages.tool);
        const ScriptUser cells = pages.group.In("cells");
        AS_EXPECTED(cells.Play({
            {"do get_top", "[-1] Unable to find top cell."},
            {"do get_cells", "[-1] Unable to find cells for path ."},
            {"do get_nets *", "[-1] Unable to find nets."},
        }));
        pages.page->GetCaptureUnits()->SetNetlistExplorer(&explorer);
        for (const char *query : {"do get_top", "do get_cells", "do get_nets *"})
            QVERIFY2(cells(query).startsWith("[-1] "), qPrintable(cells(query)));
        QVERIFY(vivado.Link(pages.tool));

        const QString lonelyNoCase =
            "Option '-nocase' can only be used in combination with option '-regexp'\n";
        AS_EXPECTED(cells.Play({
            {"do get_top", "echo_top"},
            {"do get_cells core", "core/u_alu core/u_regs"},
            {"do get_cells nowhere", ""},
            {"do get_nets -cell nowhere", "[-1] Failed to find cell nowhere."},
            {"do get_nets -clock -filter sys*", "sys_clk"},
            {"do get_nets sys* uptime*", "uptime[23..0]"},
            {"do get_nets -hierarchical -mark_debug -filter *state*", "u_core/u_ctrl/state[3..0]"},
            {"do get_nets -regs_only -filter sys*", ""},
            {"do get_nets -regexp UP.*", ""},
            {"do get_nets -regexp UP.* -nocase", "uptime[23..0]"},
            {"do get_nets -nocase -cell -clock -regexp",
             "[-1] " + lonelyNoCase +
                 "Missing value for option '-cell'\nMissing value for option '-filter'\n"},
            {"do get_nets -regexp a -nocase -nocase", "[-1] " + lonelyNoCase},
        }));
        Ask(pages.tool, "close_project");
        QCOMPARE(cells("do get_top"), "");
    }

    void ASamplingClockBringsAFrequencyOnlyWhereNoneIsGiven()
    {
        const VivadoStandIn vivado;
        ScriptedPages pages;
        NetlistExplorer explorer(&pages.tool);
        pages.page->GetCaptureUnits()->SetNetlistExplorer(&explorer);
        const auto frequencyOf = [&](const QString &clock) {
            pages.unit("set sampling_clock " + clock);
            return pages.unit("get sampling_clock_frequency");
        };
        pages.unit("do select System");
        pages.unit("set sampling_clock_frequency 0");
        QCOMPARE(frequencyOf("sys_clk"), "0"); // nobody to ask

        QVERIFY(vivado.Link(pages.tool));
        const QLineEdit *field = pages.Find<QLineEdit>("SamplingClockFrequency_lineEdit");
        QCOMPARE(frequencyOf("u_core/tx_valid"), "0"); // no clock
        QVERIFY(field->text().isEmpty() && field->property("error").toBool());
        QCOMPARE(frequencyOf("u_core/u_fifo/adc_clk"), "125000000");
        QCOMPARE(frequencyOf("sys_clk"), "100000000"); // the former one was only the design's
        QVERIFY(!field->property("error").toBool());
        pages.unit("set sampling_clock_frequency 7000000");
        for (const char *clock : {"sys_clk", "u_core/tx_valid"})
            QCOMPARE(frequencyOf(clock), "7000000");

        pages.unit("set sampling_clock_frequency 0");
        Ask(pages.tool, "close_project");
        QCOMPARE(frequencyOf("sys_clk"), "0");
    }

    void RunsTheInsertion()
    {
        const VivadoStandIn vivado;
        ScriptedPages pages;
        const auto refuses = [&](const QString &command, const QString &failure, const QString &reason) {
            const QString answer = pages.runStep(command);
            QVERIFY2(answer.startsWith("[-1] " + failure + '\n') && answer.contains(reason),
                     qPrintable(answer));
        };
        const QString unlinked = "is not connected to Vivado.";
        refuses("do start", "Failed to start the insertion.", unlinked);
        refuses("set implementation_name impl_9", "Failed to select implementation impl_9!", unlinked);
        QVERIFY(vivado.Link(pages.tool));
        const Settings options = {
            {"vivado_installation_folder", VivadoStandIn::Folder(),
             "Set Vivado folder to \"" + VivadoStandIn::Folder() + "\"."},
            {"instance_name", "my_core", "Set Zembrel IP instance name to \"my_core\"."},
            {"generate_bitstream", "true", "Set generate bitstream to true."},
            {"implement_design", "true", "Set implement design to true."},
            {"implementation_name", "impl_2", "Selected implementation impl_2."},
        };
        AS_EXPECTED(pages.runStep.Set(options));
        pages.Reopen();
        AS_EXPECTED(pages.runStep.Get(options));
        AS_EXPECTED(pages.runStep.Play({
            {"set vivado_installation_folder /opt",
             "[-1] Failed to set Vivado folder to \"/opt\".\nIt has no program \"vivado\"."},
            {"get vivado_installation_folder", VivadoStandIn::Folder()},
            {"set use_cache True", "Set use cache to true."},
            {"get use_cache", "true"},
            {"set use_cache 1", "[-1] Command use_cache accepts two paramaters: true or false."},
            {"set implementation_name impl_9", "[-1] Failed to select implementation impl_9!"},
            {"get status", "Idle"},
            {"do stop", "[-1] Not running!"},
            {"do start", "Started."},
            {"get running", "true"},
            {"do start", "[-1] Already running!"},
        }));
        EVENTUALLY(pages.runStep("get status") != "Idle");
        QCOMPARE(pages.runStep("do stop"), "Stopping, this can take a while....");
        EVENTUALLY_EQUAL(pages.runStep("get running"), "false");
        Ask(pages.tool, "close_project");
        refuses("do start", "Failed to start the insertion.", "Please open a synthesised design.");
    }

    void WhatHasNoRoomSaysSo()
    {
        const ScriptedPages pages;
        QString answer;
        for (int count = 3; count <= 17; ++count)
            answer = pages.unit("do add u");
        QCOMPARE(answer, "[80010b01] Failed to add capture unit u.\n" + LongText(0x80010b01));
        pages.unit("do select System");
        QCOMPARE(pages.group("do probes.add wide[4095..0]"),
                 "[-1] Failed to add probe wide[4095..0]!\n" + LongText(MessageCode::TooManyProbes));
    }

    void AJobThatFailsSaysWhy()
    {
        const ScriptedPages pages(MainAppCfgDB::Rtl);
        AS_EXPECTED(pages.runStep.Play({
            {"get implement_design", "[-1] 'implement_design' is only usable with the netlist flow."},
            {"set implementation_name x", "[-1] 'implementation_name' is only usable with the netlist flow."},
            {"set instance_name", "Set Zembrel IP instance name to \"\"."},
            {"do start", "[-1] Failed to start the insertion.\n" + LongText(0x8003041c)},
            {"set instance_name 9 bad", "Set Zembrel IP instance name to \"9 bad\"."},
            {"do start", QString("[-1] Failed to start the insertion.\n") + instanceNameRule},
            {"get running", "false"},
        }));
    }

    void GeneratesTheWrapper()
    {
        const ScriptedPages pages;
        QVERIFY(
            pages.wrapperStep("do start")
                .startsWith("[-1] Failed to generate the wrapper.\nOnly a Versal part has an IP wrapper."));
        pages.linkStep("set part xcvm");
        const QString folder = pages.home.filePath("output");
        AS_EXPECTED(pages.wrapperStep.Set({
            {"output_folder", folder, "Set output folder to \"" + folder + "\"."},
            {"instance_name", "", "Set Zembrel IP instance name to \"\"."},
        }));
        AS_EXPECTED(pages.wrapperStep.Play({
            {"do start", "[-1] Failed to generate the wrapper.\n" + LongText(0x8003041c)},
            {"set instance_name my_core", "Set Zembrel IP instance name to \"my_core\"."},
            {"do start", ""},
        }));
        QVERIFY2(pages.Output().contains("my_core"), qPrintable(pages.Output()));
        QCOMPARE(pages.runStep("get instance_name"), "my_core");
        pages.runStep("set output_folder other");
        QCOMPARE(pages.wrapperStep("get output_folder"), "other");
    }
};

QTEST_MAIN(InsertionScriptTest)
#include "insertion_script_test.moc"
