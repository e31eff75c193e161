#include "config/captureunits/remap_update_cfg.h"
#include "eco/flow/eco_core.h"
#include "eco/flow/eco_flow_net_reconnect.h"
#include "eco/flow/kept_nets.h"
#include "eco/flow/record_probes.h"
#include "eco/state/net_names.h"
#include "eco/tests/standins/eco_user.h"
#include "eco/tests/standins/placed_design.h"
#include "foundation/tests/standins/box_answer.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/widgets/zem_msg_box.h"
#include "fpga/catalogue/fpga_db.h"

#include <QMenu>

namespace
{

const QString packets =
    "u_core/u_ctrl/state[3..0] u_core/tx_valid u_core/tx_data[10..0] u_core/tx_data[31..11]";

struct Session : PlacedDesign, EcoUser {
    using PlacedDesign::page;

    explicit Session(const QStringList &variant = {"placed.tcl"}) : PlacedDesign(variant), EcoUser(page)
    {
        QObject::connect(&page, &EcoUi::Log, &page, [this](const QString &text, quint32 type) {
            (type == LogMessage::Error ? errors : log) += text + '\n';
        });
        QObject::connect(ZemMsgBox::GetInstance(), &ZemMsgBox::MessageChannel, &page,
                         [this](const QString &text) { errors += text.contains("table") ? "" : text; });
        Options().setBitstreamFileName("top.bit");
        ReplaceFile(Path("top.bit"), "last");
        ReplaceFile(Path("top.bit.old"), "older");
    }
    void Open()
    {
        page.Init();
        page.show();
        WaitForJobs();
    }
    /// Frees the first probe, behind which two LUTs share a slot, and drops a net there.
    void Edit()
    {
        Apply("disconnect", {0});
        Drop(*Drag({"u_core|tx_last"}), 0);
    }
    /// As the first run does that changes the design, even if it fails.
    void KeepNets() { ::KeepNets(project, {core}, NamesOnPins(project.Plan())); }
    CfgDBEcoFlow &Options() { return *project.Plan().coreInsertion.EcoFlow(); }
    QByteArray Files() const
    {
        return Content(Path("example.vpf")) + Content(Path("top.bit")) + Content(Path("top.bit.old"));
    }
    /// What hangs on the probe pins and on all flip-flops.
    QByteArray Design()
    {
        return Ask("lmap pin [lsort [get_pins -hierarchical {*/cu* */D}]] {standin::SourceOf $pin}").toUtf8();
    }

    /// The pins of the bitstream that differ from "Eco Result", for all data groups, or from the id.
    QStringList WrongPins(const QString &core, quint16 id, const QList<QStringList> &shown) const
    {
        const QStringList lines = QString(Content(Path("top.bit"))).split('\n');
        QStringList wanted;
        for (int group = 0; group < 3; ++group) {
            for (int bit = 0; bit < shown[group].size(); ++bit)
                wanted += core + '/' + MakePinLabel(group / 2, group % 2, bit, group < 2 ? 16 : 14) + ' ' +
                          (IsGroundNet(shown[group][bit]) ? "0" : shown[group][bit]);
        }
        for (int bit = 0; bit < 16; ++bit) {
            const QString cell = core + QString("/i_registers/reg_eco_id_reg[%1]").arg(bit);
            wanted << cell + "/CE 1" << cell + "/D " + QString::number(id >> bit & 1);
        }
        if (wanted.size() != 37 + 37 + 14 + 32)
            return {"not all pins are shown"};
        wanted.removeIf([&](const QString &line) { return lines.contains(line); });
        return wanted;
    }
    /// The probes of a data group, as debugging names them.
    QList<RuvirPtr> Probes(int cu, int dg) { return Probes(project.Debugged().coreInsertion, cu, dg); }
    static QList<RuvirPtr> Probes(const CfgDBCoreInsertion &core, int cu, int dg)
    {
        QList<RuvirPtr> probes;
        const CfgDBCaptureUnit &unit = *core.CaptureUnits()->CaptureUnitByIndex(cu);
        for (const CfgDBCaptureUnitSignal *signal : unit.DataGroupByIndex(dg)->AllProbes())
            probes += signal->Ruvir();
        return probes;
    }
    QString Names(int cu, int dg) { return Names(project.Debugged().coreInsertion, cu, dg); }
    static QString Names(const CfgDBCoreInsertion &core, int cu, int dg)
    {
        QStringList names;
        for (const RuvirPtr &probe : Probes(core, cu, dg))
            names += probe->Name();
        return names.join(' ');
    }
    QList<QStringList> Shown() const
    {
        QList<QStringList> groups(3);
        for (const int group : {2, 1, 0}) {
            Choose(group / 2, group % 2);
            for (int row = 0; row < result.rowCount(); ++row) {
                const int width = result.item(row, 3)->text().toInt();
                const QString name = result.item(row, 1)->text();
                groups[group] +=
                    name == "<available>" ? QStringList(width, "const0") : NetsFromRuvir(name, width);
            }
        }
        return groups;
    }

    QString log;
    QString errors;
};

/// Started anew, with the project's file and the tool as the former one has left them.
struct NextPage {
    MainAppCfgDB project;
    EcoUi page;
};
struct NextProgram : NextPage, EcoUser {
    using NextPage::page;

    explicit NextProgram(Session &former) : EcoUser(page)
    {
        if (project.Read(former.Path("example.vpf"), true, false) != 0)
            qFatal("The project doesn't open.");
        page.SetCfg(&project);
        page.SetVivadoIntf(&former.link);
        QObject::connect(&page, &EcoUi::CfgUpdated, [this] { project.FollowCoreToDebug(); });
        page.Init();
        page.show();
        WaitForJobs();
    }
};

CfgDBAndOrEquation &Trigger(MainAppCfgDB &project)
{
    return *project.DesignDebugging()
                ->CaptureUnitSettingsByIndex(0)
                ->AllDataGroupsSettings()
                ->DataGroupSettingsByIndex(0)
                ->TriggerSettings()
                ->TriggerEquation()
                ->AndEquation();
}

} // namespace

class EcoPageTest : public QObject
{
    Q_OBJECT

    const WorkFor script{WorkFor::Script}; // its calls are those of a script

private slots:
    void initTestCase() { FpgaDb::GetInstance()->ReadFpgaDb(VivadoStandIn::DeviceDatabase()); }
    void init() { WorkFor::SetBoxes(false); }

    void RewiresTheProjectsCore()
    {
        Session s({"placed_two_cores.tcl"});
        s.InsertCore({s.core, 65534});
        s.Ask("set_property DONT_TOUCH 1 [get_nets {u_core/tx_last u_core/tx_valid}]");
        // Neither a core below the top level nor a copy that implementation made of a pin is in the way.
        s.Ask("create_cell -reference zmi_top_wrapper -black_box u_core/u1_zmi_top; example::port OUT tx V2;"
              "create_pin -direction IN {u_core/u1_zmi_top/cu0_dg0_Trig[0] u1_zmi_top/cu0_dg0_Trig[0]_1};"
              "create_pin -direction OUT {u_core/u1_zmi_top/gt_TX_p[0]};"
              "connect_net -hier -net tx -objects {u_core/u1_zmi_top/gt_TX_p[0]}");
        s.Open();
        QCOMPARE(s.Current(), packets);
        s.Apply("disconnect", {0, 2});
        s.Apply("consolidate", {0, 2});
        QCOMPARE(s.Result(), "<available> u_core/tx_valid u_core/tx_data[31..11]");
        QVERIFY(
            s.Drop(*s.Drag({"u_core|tx_last", "u_core|u_ctrl|flags[2..0]", "u_core|u_ctrl|flags[7..4]"}), 0));
        s.Choose(0, 1);
        QCOMPARE(s.Current(), "core/pc[15..0] gen[0].u_lane/q[7..0] const0_cu0_dg1_Data[20..8]");
        s.Apply("disconnect", {1, 2});
        QVERIFY(s.Drop(*s.Drag({"gen[0].u_lane|crc[31..0]|crc[5]", "gen[0].u_lane|q[7..0]", "reset"}), 1));
        QList<QStringList> shown = s.Shown();

        QString atUpdate;
        connect(&s.page, &EcoUi::CfgUpdated, [&] { atUpdate += s.page.isEnabled() ? "editable" : "locked"; });
        s.project.MakeArchive(true);
        const QString tasks = s.Run();
        QCOMPARE(s.errors, "");
        QCOMPARE(atUpdate, "locked");
        QVERIFY2(tasks.contains("Data Group 2 (Processor)\nDisconnect probes:\ngen[0].u_lane/q[7..0]\n") &&
                     tasks.contains("Connect probes:\nu_core/tx_last\n") && !tasks.contains("Converter"),
                 qPrintable(tasks));
        QCOMPARE(s.WrongPins("u1_zmi_top", 65535, shown), QStringList());
        QVERIFY(Content(s.Path("top.bit")).contains("u0_zmi_top/cu0_dg0_Trig[0] u_core/u_ctrl/state[0]\n"));
        QCOMPARE(Content(s.Path("top.bit.old")), "last");
        QVERIFY(s.log.contains("Placing design...") && s.log.contains("\t1. Reload the FPGA"));

        const QString now = "u_core/tx_last u_core/u_ctrl/flags[2..0] u_core/u_ctrl/flags[7..4] "
                            "const0_cu0_dg0_Trig[14..8] u_core/tx_valid u_core/tx_data[31..11]";
        QCOMPARE(s.Current(), now);
        s.page.Reset();
        QCOMPARE(s.project.Read(s.Path("example.vpf"), true, false), 0u);
        QCOMPARE(s.project.Debugged().coreInsertion.EcoId(), 65535);
        QVERIFY(s.project.GetArchiveIndex(s.core, 65534) >= 0); // the FPGA still has that bitstream
        QVERIFY(s.project.RestoreArchive(s.project.GetArchiveIndex(s.core, 65535)));
        QVERIFY(s.project.Debugged().probes.Ruvir("const0_cu0_dg0_Trig[14..8]", 7));
        s.Open();
        QCOMPARE(s.Current(), now);

        // The second ECO also mends a pin that was changed by hand since the page read it.
        s.Ask("disconnect_net -objects {u1_zmi_top/cu0_dg1_Trig[4]}");
        s.Choose(1, 0);
        s.Apply("disconnect", {2});
        QVERIFY(s.Drop(*s.Drag({"u_core|u_fifo|full"}), 2));
        shown = s.Shown();
        s.log.clear();
        s.Run();
        QCOMPARE(s.errors, "");
        QCOMPARE(s.WrongPins("u1_zmi_top", 1, shown), QStringList()); // 0 is that of the first bitstream
        QVERIFY(!s.log.contains("Placing design...") && s.log.contains("\"Processor\" had other nets"));
    }

    void OwnNamesStay_data()
    {
        QTest::addColumn<MainAppCfgDB::FlowTypes>("flow");
        QTest::addColumn<QString>("faultBefore");
        QTest::addColumn<bool>("startedAnew");
        const QString late = "set standin::timingMet 0";
        const QString early = "standin::before {connect_net -hier -net <const1> *} {error {no licence}}";
        QTest::newRow("RTL") << MainAppCfgDB::Rtl << "" << false;
        QTest::newRow("RTL, after a run that failed late") << MainAppCfgDB::Rtl << late << false;
        QTest::newRow("RTL, after a run that failed early") << MainAppCfgDB::Rtl << early << false;
        QTest::newRow("RTL, after a run that the program didn't outlive")
            << MainAppCfgDB::Rtl << late << true;
        QTest::newRow("RTL, after one that died before the id was set") << MainAppCfgDB::Rtl << early << true;
        QTest::newRow("netlist") << MainAppCfgDB::Netlist << "" << false;
        QTest::newRow("netlist, after a run that failed late") << MainAppCfgDB::Netlist << late << false;
        QTest::newRow("netlist, after a run that the program didn't outlive")
            << MainAppCfgDB::Netlist << late << true;
    }
    void OwnNamesStay()
    {
        QFETCH(MainAppCfgDB::FlowTypes, flow);
        QFETCH(QString, faultBefore);
        QFETCH(bool, startedAnew);
        Session s;
        s.project.SetFlowType(flow);
        CfgDBProbesDictionary &probes = s.project.Debugged().probes;
        for (const auto &[net, name] : {std::pair{"u_adc/sample[11..0]", "echo[11..0]"},
                                        {"u_adc/sample_valid", "ok"},
                                        {"core/pc[15..0]", "counter"},
                                        {"u_core/u_ctrl/state[3..0]", "fsm"},
                                        {"u_core/tx_valid", "valid"}})
            probes.Rename(probes.Ruvir(net, 0)->Id(), name);
        Trigger(s.project).RemoveAllSignals();
        Trigger(s.project)
            .AddSignal(std::make_unique<CfgDBEquationSignal>())
            ->SetRuvir(probes.Ruvir("fsm", 4));
        const QString checkpoint = s.folder.filePath("before.dcp");
        s.Ask("write_checkpoint " + checkpoint);
        s.Open();
        QCOMPARE(s.Run(), "No pending ECO tasks.");

        s.Apply("disconnect", {1});
        s.Drop(*s.Drag({"u_core|tx_last"}), 1);
        s.Choose(1, 0);
        s.Apply("disconnect", {2});
        s.Drop(*s.Drag({"u_core|tx_last"}), 2);
        if (!faultBefore.isEmpty()) {
            s.Ask(faultBefore);
            s.Run();
            QVERIFY(s.errors.contains("left changed"));
            s.Press("refreshBrowser");
            s.Ask("namespace eval standin {set hooks {}; set timingMet 1}");
            s.errors.clear();
        }
        std::optional<NextProgram> next;
        if (startedAnew)
            next.emplace(s);
        const EcoUser &user = next ? static_cast<EcoUser &>(*next) : s;
        MainAppCfgDB &project = next ? next->project : s.project;
        const QString tasks = user.Run();
        QVERIFY2(
            tasks.contains("Disconnect probes:\nu_core/tx_valid\n\nConnect probes:\nu_core/tx_last\n") &&
                tasks.endsWith("Disconnect probes:\nu_adc/echo_seen\n\nConnect probes:\nu_core/tx_last\n"),
            qPrintable(tasks));
        QCOMPARE(s.errors, "");
        const CfgDBCoreInsertion &core = project.Debugged().coreInsertion;
        QCOMPARE(s.Names(core, 0, 0), "fsm u_core/tx_last u_core/tx_data[31..0]");
        QCOMPARE(s.Names(core, 0, 1), "counter gen[0].u_lane/q[7..0]");
        QCOMPARE(s.Names(core, 1, 0), "echo[11..0] ok u_core/tx_last");
        QCOMPARE(Trigger(project).EquationSignals().size(), 1);
        // In the RTL flow, who renames one doesn't mean the other.
        QCOMPARE(s.Probes(core, 0, 0)[1] == s.Probes(core, 1, 0)[2], flow == MainAppCfgDB::Netlist);
        QCOMPARE(user.Run(), "No pending ECO tasks.");

        // A name that was given for the new net goes with it, when the former design is opened.
        project.Debugged().probes.Rename(s.Probes(core, 0, 0)[1]->Id(), "last");
        QCOMPARE(project.Write(s.Path("example.vpf")), 0);
        s.Ask("read_checkpoint " + checkpoint);
        NextProgram last(s);
        const QString back = last.Run();
        QVERIFY2(
            back.contains("Disconnect probes:\nu_core/tx_last\n\nConnect probes:\nu_core/tx_valid\n") &&
                back.endsWith("Disconnect probes:\nu_core/tx_last\n\nConnect probes:\nu_adc/echo_seen\n"),
            qPrintable(back));
        QCOMPARE(s.Names(last.project.Debugged().coreInsertion, 0, 0),
                 "fsm u_core/tx_valid u_core/tx_data[31..0]");
        QCOMPARE(s.Names(last.project.Debugged().coreInsertion, 0, 1), "counter gen[0].u_lane/q[7..0]");
    }

    void OwnNamesOutliveAnotherSynthesis()
    {
        Session s;
        s.project.SetFlowType(MainAppCfgDB::Rtl);
        CfgDBProbesDictionary &probes = s.project.Debugged().probes;
        probes.Rename(probes.Ruvir("u_core/tx_valid", 1)->Id(), "valid");
        s.Open();
        s.Apply("disconnect", {0});
        s.Drop(*s.Drag({"u_core|tx_last"}), 0);
        s.Run();
        s.Ask(
            "set pin {u0_zmi_top/cu0_dg0_Trig[4]}; disconnect_net -objects $pin; remove_net u_core/tx_valid;"
            "create_net u_core/valid_n_0; connect_net -net u_core/valid_n_0 -objects u_core/tx_valid_reg/Q;"
            "connect_net -hier -net u_core/valid_n_0 -objects $pin");
        s.Press("refreshBrowser");
        QVERIFY2(s.Current().contains("u_core/valid_n_0"), qPrintable(s.Current()));
        s.Apply("disconnect", {0});
        s.Drop(*s.Drag({"reset"}), 0);
        QVERIFY(!s.Run().contains("valid"));
        QCOMPARE(s.errors, "");
        QVERIFY2(s.Names(0, 0).startsWith("reset ") && s.Names(0, 0).contains(" valid "),
                 qPrintable(s.Names(0, 0)));
    }

    /// The next core is inserted already, but not implemented.
    void ChangesTheCoreInTheDesign_data()
    {
        QTest::addColumn<bool>("told");
        QTest::addColumn<bool>("wider"); // the next core, which else has another net on a pin
        QTest::newRow("told by its cell") << true << false;
        QTest::newRow("told by its pins") << false << true;
    }
    void ChangesTheCoreInTheDesign()
    {
        QFETCH(bool, told);
        QFETCH(bool, wider);
        Session s;
        const CoreId nextCore{QUuid("{c21b7f06-94d5-4e0c-8a53-17d6e0b9f4a8}")};
        CfgDBCaptureUnit &unit = *s.project.Plan().coreInsertion.CaptureUnits()->CaptureUnitByIndex(1);
        if (!wider)
            unit.DataGroupByIndex(0)->RemoveRuvir(2);
        unit.DataGroupByIndex(0)->AddRuvir(RemapUpdateCfg::MakeSignal(s.project.Plan().probes, {"reset"}));
        unit.UpdateNrOfProbes();
        s.InsertCore(nextCore);
        const QString planned = s.Names(s.project.Plan().coreInsertion, 1, 0);
        const ProjectSections before = s.project.States().StateOf(nextCore);
        if (told)
            s.Ask("create_property -type string ZMI_UUID cell; set_property ZMI_UUID " +
                  s.core.toString(QUuid::WithoutBraces) + " [get_cells u0_zmi_top]");

        s.Open();
        s.Choose(1, 0);
        QCOMPARE(s.Current(), "u_adc/sample[11..0] u_adc/sample_valid u_adc/echo_seen");
        s.Apply("disconnect", {1});
        s.Drop(*s.Drag({"u_core|tx_last"}), 1);
        QVERIFY(!s.Run().contains("reset"));
        QCOMPARE(s.errors, "");
        QCOMPARE(s.Names(s.project.States().StateOf({s.core, 1}).coreInsertion, 1, 0),
                 "u_adc/sample[11..0] u_core/tx_last u_adc/echo_seen");
        QCOMPARE(s.Names(s.project.Plan().coreInsertion, 1, 0), planned);
        QVERIFY(s.project.States().StateOf(nextCore) == before);
        QCOMPARE(s.Current(), "u_adc/sample[11..0] u_core/tx_last u_adc/echo_seen");
    }

    /// An insertion leads nets up to the core under new names, which the next synthesis lacks.
    void PlanHasTheDesignsOwnNames()
    {
        Session s;
        s.Open();
        s.Choose(1, 0);
        s.Apply("disconnect", {0});
        s.Drop(*s.Drag({"state[3..0]", "echo_seen", "reset"}), 0);
        const QString tasks = s.Run();
        QVERIFY2(tasks.contains("Connect probes:\nu_core/u_ctrl/state[3..0]\nu_adc/echo_seen\nreset\n"),
                 qPrintable(tasks));
        QCOMPARE(s.errors, "");
        QCOMPARE(
            s.Names(s.project.Plan().coreInsertion, 1, 0),
            "u_core/u_ctrl/state[3..0] u_adc/echo_seen reset const0_cu1_dg0_Trig[11..6] u_adc/sample_valid "
            "u_adc/echo_seen");
    }

    void PreparedEditsStay()
    {
        Session s;
        const CoreId nextCore{QUuid("{c21b7f06-94d5-4e0c-8a53-17d6e0b9f4a8}")};
        s.InsertCore(nextCore);
        const auto implement = [&](const CoreId &core) {
            s.Ask("create_property -type string ZMI_UUID cell; set_property ZMI_UUID " +
                  core.uuid.toString(QUuid::WithoutBraces) + " [get_cells u0_zmi_top]");
            s.Press("refreshBrowser");
        };
        s.Open();
        implement({s.core});
        s.Edit();
        const QString edited = s.Result();
        QVERIFY2(edited.startsWith("u_core/tx_last <available> u_core/tx_valid"), qPrintable(edited));
        s.Open();
        QCOMPARE(s.Result(), edited);

        // Other pins follow the design, and another core has edits of its own.
        s.Ask("set pin {u0_zmi_top/cu0_dg0_Trig[4]}; disconnect_net -objects $pin;"
              "connect_net -hier -net reset -objects $pin");
        implement(nextCore);
        QVERIFY2(!s.Result().contains("tx_last"), qPrintable(s.Result()));
        implement({s.core});
        QCOMPARE(s.Result(), QString(edited).replace("u_core/tx_valid", "reset"));
        QVERIFY(s.Run().contains("Connect probes:\nu_core/tx_last\n"));
        QCOMPARE(s.errors, "");
        QCOMPARE(s.Result(), s.Current());
    }

    void PlanKeepsItsOwnEdits_data()
    {
        QTest::addColumn<QString>("planned");
        QTest::addColumn<QString>("plan");
        QTest::newRow("none") << ""
                              << "u_core/u_fifo/full u_core/u_ctrl/state[3..1] reset u_core/tx_data[31..0]";
        QTest::newRow("another net") << "uptime[0]"
                                     << "u_core/u_ctrl/state[3..0] uptime[0] u_core/tx_data[31..0]";
    }
    void PlanKeepsItsOwnEdits()
    {
        QFETCH(QString, planned);
        Session s;
        CfgDBProbesDictionary &names = s.project.Debugged().probes;
        s.project.Debugged().coreInsertion.CaptureUnits()->KeepNets();
        names.Rename(names.Ruvir("u_core/u_ctrl/state[3..0]", 4)->Id(), "fsm");
        ProjectSections &plan = s.project.Plan();
        if (!planned.isEmpty()) {
            CfgDBDataGroup &group =
                *plan.coreInsertion.CaptureUnits()->CaptureUnitByIndex(0)->DataGroupByIndex(0);
            group.RemoveRuvir(1);
            group.InsertRuvir(1, RemapUpdateCfg::MakeSignal(plan.probes, {planned}));
        }
        s.Open();
        s.Apply("disconnect", {1});
        s.Drop(*s.Drag({"reset"}), 1);
        s.Run();
        QCOMPARE(s.Names(0, 0), "fsm reset u_core/tx_data[31..0]");
        QCOMPARE(s.log.contains("The plan keeps its own nets."), !planned.isEmpty());

        s.Apply("disconnect", {0});
        s.Drop(*s.Drag({"u_core|u_fifo|full", "u_core|u_ctrl|state[3..0]|state[1]",
                        "u_core|u_ctrl|state[3..0]|state[2]", "u_core|u_ctrl|state[3..0]|state[3]"}),
               0);
        s.Run();
        QCOMPARE(s.errors, "");
        QCOMPARE(s.Names(0, 0), "u_core/u_fifo/full fsm[3..1] reset u_core/tx_data[31..0]");
        QTEST(s.Names(plan.coreInsertion, 0, 0), "plan");
    }

    /// The next core is planned from before an ECO, which the design has all the same.
    void ARestoredPlanKeepsItsNets()
    {
        Session s;
        const QString planned = s.Names(s.project.Plan().coreInsertion, 0, 0);
        s.Open();
        s.Edit();
        s.Run();
        QVERIFY(s.Names(s.project.Plan().coreInsertion, 0, 0) != planned);
        QVERIFY(s.project.RestoreArchive(s.project.GetArchiveIndex(s.core, 0)));
        s.Open();
        QVERIFY2(s.Current().startsWith("u_core/tx_last"), qPrintable(s.Current()));
        s.Apply("disconnect", {0});
        s.Drop(*s.Drag({"reset"}), 0);
        s.Run();
        QCOMPARE(s.errors, "");
        QVERIFY(s.project.GetArchiveIndex(s.core, 2) >= 0);
        QCOMPARE(s.Names(s.project.Plan().coreInsertion, 0, 0), planned);
        QVERIFY(s.log.contains("The plan keeps its own nets."));
    }

    void RefusalsChangeNothing()
    {
        Session s;
        s.Open();
        const QByteArray before = s.Files() + s.Design() + s.project.GetByteArray();
        QCOMPARE(s.Run(), "No pending ECO tasks.");
        QVERIFY(s.log.contains("No pending tasks, ECO flow aborted."));

        s.Apply("disconnect", {0});
        const QString edited = s.Result();
        QVERIFY(!s.Drop(*s.Drag({"reset"}), 1) && !s.Drop(*s.Drag({"reset"}), 0, 2));
        s.Drop(*s.Drag({"uptime[23..0]"}), 0);
        s.Drop(*s.Drag({"reset", "u_core|u_ctrl"}), 0);
        QVERIFY(s.errors.contains("Selected net count : 24\nAvailable space : 4") &&
                s.errors.contains("\tu_core/u_ctrl\n"));
        QMimeData foreign;
        foreign.setData("EcoBrowser/Nets", QByteArray::fromHex("00000000000000010000000000000008"));
        QVERIFY(!s.Drop(foreign, 0));
        QCOMPARE(s.Result(), edited);

        const std::unique_ptr<QMimeData> stale = s.Drag({"reset"});
        s.Press("refreshBrowser");
        QCOMPARE(s.Result(), edited);
        QVERIFY(!s.Drop(*stale, 0));
        {
            WorkFor::SetBoxes(true);
            const BoxAnswer no(QMessageBox::No);
            QCOMPARE(s.Run(), "");
            QVERIFY(s.errors.contains("All disconnected nets must be reconnected"));
            WorkFor::SetBoxes(false);
        }
        QVERIFY(s.Run("cancel").contains("const0_cu0_dg0_Trig[3..0]"));
        for (const auto &[name, error] : {std::pair{"", "No bitstream file defined."},
                                          {"top.bit/below.bit", "Failed to create output folder"},
                                          {"/proc/top.bit", "can't be written to the folder '/proc'"}}) {
            s.Find<QLineEdit>("bitstreamFile_lineEdit").setText(name);
            QCOMPARE(s.Run(), "");
            QVERIFY(s.errors.contains(error));
        }
        s.Options().setBitstreamFileName("top.bit");

        // Names are only names, and pin and net stay paired.
        EcoCore core(s.project.Plan(), {}, OpenDesign(*s.project.Plan().coreInsertion.LinkSettings()),
                     s.link);
        EcoFlowNetReconnect reconnect(core);
        const QStringList pins{"cu0_dg0_Trig[0]", "cu0_dg0_Trig[1]"};
        for (const QString net : {"} ; exit ; {", "[exit]", "<pinNames>", "rese?", "u_core/tx_*"})
            QVERIFY(
                reconnect.Reconnect(0, 0, {"a", "b"}, pins, {"reset", net}).getErrMsgs(false).contains(net));
        QVERIFY(reconnect.Reconnect(0, 0, {"a", "b"}, {pins[0], "gone"}, {"reset", "reset"}).HasError());
        QVERIFY(reconnect.Reconnect(0, 0, {"a", "b"}, pins, {"reset"}).HasError());
        QCOMPARE(s.Files() + s.Design() + s.project.GetByteArray(), before);
    }

    void FailureSaysWhyAndCanBeRepeated_data()
    {
        QTest::addColumn<QString>("fault");
        QTest::addColumn<QString>("message");
        QTest::addColumn<bool>("leftChanged");
        const auto failing = [](const QString &command) {
            return "standin::before {" + command + " *} {error {ERROR: no licence}}";
        };
        QTest::newRow("net has gone") << "remove_net u_core/tx_last; set mend {create_net u_core/tx_last;"
                                         "connect_net -net u_core/tx_last -objects u_core/tx_last_reg/Q}"
                                      << "each of these: u_core/tx_last" << false;
        QTest::newRow("no implementation") << "standin::Store design synth_1 PLACED 0; set mend place_design"
                                           << "No implementation run found" << false;
        QTest::newRow("id not set") << failing("connect_net -hier -net <const1>") << "value to 0x0001."
                                    << true;
        QTest::newRow("routing errors") << "set standin::routingErrors 3"
                                        << "has 3 routing errors" << true;
        QTest::newRow("timing") << "set standin::timingMet 0"
                                << "The netlist has timing errors." << true;
        QTest::newRow("empty report") << "set standin::emptyReports 1"
                                      << "report is empty" << true;
        QTest::newRow("no bitstream")
            << failing("write_bitstream") << "no licence\nFailed to generate" << true;
    }
    void FailureSaysWhyAndCanBeRepeated()
    {
        QFETCH(QString, fault);
        QFETCH(QString, message);
        Session s;
        s.KeepNets();
        s.Open();
        s.Edit();
        const QList<QStringList> shown = s.Shown();
        const QByteArray before = Content(s.Path("example.vpf")) + s.project.GetByteArray();
        s.Ask("set mend {}; " + fault);
        s.Run();
        QVERIFY2(s.errors.contains(message), qPrintable(s.errors));
        QTEST(s.errors.contains("left changed"), "leftChanged");
        QCOMPARE(Content(s.Path("example.vpf")) + s.project.GetByteArray(), before);
        QCOMPARE(Content(s.Path("top.bit")), "last");
        QCOMPARE(s.Current(), packets);

        s.Ask(
            "namespace eval standin {set hooks {}; set routingErrors 0; set timingMet 1; set emptyReports 0};"
            "eval $mend");
        s.errors.clear();
        s.Run();
        QCOMPARE(s.errors, "");
        QCOMPARE(s.WrongPins("u0_zmi_top", 1, shown), QStringList());
    }

    void RefreshAfterAFailureStillLeadsToABitstream()
    {
        Session s;
        s.Open();
        s.Edit();
        const QList<QStringList> shown = s.Shown();
        s.Ask("set standin::timingMet 0");
        s.Run();
        s.Press("refreshBrowser");
        const QString inDesign = s.Current();
        QVERIFY2(!inDesign.contains("state"), qPrintable(inDesign + s.errors));

        // A name that is given now is still meant for the former net.
        s.project.Debugged().probes.Rename(s.Probes(0, 0)[0]->Id(), "fsm");
        s.Open();
        s.Ask("set standin::timingMet 1");
        s.errors.clear();
        QVERIFY(s.Run().contains("Disconnect probes:\nu_core/u_ctrl/state[3..0]\n"));
        QCOMPARE(s.errors, "");
        QCOMPARE(s.WrongPins("u0_zmi_top", 1, shown), QStringList());
        QCOMPARE(s.Current(), inDesign);
        QVERIFY2(!s.Names(0, 0).contains("fsm"), qPrintable(s.Names(0, 0)));
        QCOMPARE(s.Run(), "No pending ECO tasks.");
    }

    void FailedRunCanBeTakenBack()
    {
        Session s;
        s.Open();
        const QList<QStringList> shown = s.Shown();
        s.Edit();
        s.Ask("set standin::timingMet 0");
        s.Run();
        s.Press("reset");
        QCOMPARE(s.Result(), packets);

        const QString failed = s.Run();
        s.Ask("standin::before {get_cells *reg_eco_id*} {error busy}");
        s.Run(); // changes nothing
        s.Ask("set standin::hooks {}");
        s.Press("refreshBrowser");
        s.Ask("set standin::timingMet 1");
        s.errors.clear();
        const QString tasks = s.Run();
        QCOMPARE(tasks, failed);
        QVERIFY2(tasks.contains("Disconnect probes:\nu_core/tx_last\n") &&
                     tasks.contains("Connect probes:\nu_core/u_ctrl/state[3..0]\n"),
                 qPrintable(tasks));
        QCOMPARE(s.errors, "");
        QCOMPARE(s.WrongPins("u0_zmi_top", 1, shown), QStringList());
    }

    /// The design is opened anew, from before the last ECO.
    void OlderDesignTakesNothingBackUnseen()
    {
        Session s;
        s.Open();
        const QString checkpoint = s.folder.filePath("older.dcp");
        s.Ask("write_checkpoint " + checkpoint);
        s.Edit();
        s.Run();
        QVERIFY(s.Current().startsWith("u_core/tx_last"));
        s.Ask("read_checkpoint " + checkpoint);
        QVERIFY(!s.log.contains("older"));
        s.Press("refreshBrowser");
        QCOMPARE(s.Current(), packets);
        QVERIFY2(s.log.contains("its ECO id is 0, the project's 1."), qPrintable(s.log));

        s.Apply("disconnect", {1});
        s.Drop(*s.Drag({"reset"}), 1);
        s.Choose(1, 0);
        s.Apply("disconnect", {2});
        s.Drop(*s.Drag({"u_core|u_fifo|full"}), 2);
        const QList<QStringList> shown = s.Shown();
        const QString tasks = s.Run();
        QVERIFY2(tasks.contains("(Packets)\nDisconnect probes:\nu_core/tx_last\nconst0_cu0_dg0_Trig[3..1]\n"
                                "u_core/tx_valid\n") &&
                     tasks.contains("(Samples)\nDisconnect probes:\nu_adc/echo_seen\n") &&
                     !tasks.contains("Processor"),
                 qPrintable(tasks));
        QCOMPARE(s.errors, "");
        QCOMPARE(s.WrongPins("u0_zmi_top", 2, shown), QStringList());
    }

    /// Else the next insertion would look for nets that only this design has.
    void RefreshAfterAFailureNamesNetsAsTheSynthesisDoes()
    {
        Session s;
        CfgDBProbesDictionary &probes = s.project.Debugged().probes;
        probes.Rename(probes.Ruvir("gen[0].u_lane/q[7..0]", 8)->Id(), "q[7..0]");
        s.Open();
        s.Choose(0, 1);
        QCOMPARE(s.Current(), "core/pc[15..0] q[7..0] const0_cu0_dg1_Data[20..8]");
        s.Apply("disconnect", {0});
        s.Drop(*s.Drag({"q[7..0]", "gen[1].u_lane|q[7..0]"}), 0);
        s.Ask("set standin::timingMet 0");
        s.Run();
        s.Press("refreshBrowser");
        QCOMPARE(s.Current(), "q[7..0] gen[1].u_lane/q[7..0] q[7..0] const0_cu0_dg1_Data[20..8]");
    }

    void NoTwoBitstreamsHaveOneId()
    {
        Session s;
        s.project.Archives()->SetMaxArchives(9);
        s.project.MakeArchive(true);
        s.Open();
        s.Edit();
        s.Run();
        QCOMPARE(s.project.Debugged().coreInsertion.EcoId(), 1);

        // The FPGA was loaded with the bitstream before.
        QVERIFY(s.project.RestoreArchive(s.project.GetArchiveIndex(s.core, 0)));
        s.page.UpdateCfg();
        s.WaitForJobs();
        s.Apply("disconnect", {2});
        s.Run();
        QCOMPARE(s.errors, "");
        QCOMPARE(s.project.Debugged().coreInsertion.EcoId(), 2);
    }

    void CheckpointTakesTheDesignBack()
    {
        Session s;
        s.Options().setEnableDesignCheckpoint(true);
        s.Open();
        s.Edit();
        const QByteArray before = s.Design();
        s.Ask("set standin::timingMet 0");
        s.Run();
        QVERIFY(s.log.contains("Path #1") && !s.errors.contains("left changed"));
        QCOMPARE(s.Design(), before);

        s.Ask("standin::before {read_checkpoint *} {error {ERROR: no memory}}");
        s.Run();
        const QString kept = s.errors.section("checkpoint file '", 1).section('\'', 0, 0);
        QVERIFY2(kept.endsWith(".dcp") && QFile::exists(kept) && s.errors.contains("left changed"),
                 qPrintable(s.errors));
        QFileInfo(kept).dir().removeRecursively();

        // Design, bitstream and memory agree when only the project's file fails.
        s.Ask("set standin::timingMet 1");
        AppVolatileSettings::GetInstance()->SetValue(VolatileKeys::ProjectFilePath,
                                                     s.Path("gone/example.vpf"));
        const QList<QStringList> shown = s.Shown();
        s.errors.clear();
        s.Run();
        QCOMPARE(s.errors, "Failed to save project file " + s.Path("gone/example.vpf") + ".\n");
        QCOMPARE(s.WrongPins("u0_zmi_top", 1, shown), QStringList());
        QVERIFY(s.project.ProjectChanged(MainAppCfgDB::MatchCoreInsertion));
        QVERIFY(s.Current().startsWith("u_core/tx_last"));
    }

    void BitstreamThatCannotBeSetAsideStays()
    {
        Session s;
        QVERIFY(QFile::remove(s.Path("top.bit.old")) && QDir().mkpath(s.Path("top.bit.old/in use")));
        s.Options().setBitstreamFileName("top"); // the tool adds the rest
        s.Open();
        s.Edit();
        s.Run();
        QVERIFY2(s.errors.contains("Failed to delete old bitstream file"), qPrintable(s.errors));
        QCOMPARE(s.project.Debugged().coreInsertion.EcoId(), 0);

        // A project that asks for none doesn't mind, and leaves the files alone.
        s.Options().setGenerateBitstream(false);
        s.errors.clear();
        s.Run();
        QCOMPARE(s.errors, "");
        QVERIFY(s.log.contains("\t1. Run the bitstream generation in Vivado\n\t2. Reload"));
        QCOMPARE(s.project.Debugged().coreInsertion.EcoId(), 1);
        QCOMPARE(Content(s.Path("top.bit")), "last");
    }

    void UnfitDesignRefusesTheRun_data()
    {
        QTest::addColumn<QString>("variant");
        QTest::addColumn<QString>("change");
        QTest::addColumn<QString>("message");
        QTest::newRow("no core") << "placed.tcl"
                                 << "remove_cell u0_zmi_top"
                                 << "no debug core \"zmi_top\"";
        QTest::newRow("neither core") << "placed_two_cores.tcl"
                                      << "set_property PACKAGE_PIN A1 u1_zmi_top_gt_TX_0_p"
                                      << "Cells found: u0_zmi_top, u1_zmi_top.";
        QTest::newRow("narrower core") << "placed.tcl"
                                       << "standin::Remove pin {u0_zmi_top/cu1_dg0_Trig[13]}"
                                       << "capture unit 1 (Converter), data group 0 (Samples).";
        QTest::newRow("without its first pin")
            << "placed.tcl"
            << "standin::Remove pin {u0_zmi_top/cu0_dg0_Trig[0]}"
            << "has no pin u0_zmi_top/cu0_dg0_Trig[0]. Restore the archive of";
        QTest::newRow("wider core") << "placed.tcl"
                                    << "create_pin -direction IN {u0_zmi_top/cu1_dg0_Trig[14]}"
                                    << "such as cu1_dg0_Trig[14].";
        QTest::newRow("core of another project")
            << "placed.tcl"
            << "create_property -type string ZMI_UUID cell; set_property ZMI_UUID "
               "c21b7f06-94d5-4e0c-8a53-17d6e0b9f4a8 [get_cells u0_zmi_top]"
            << "with IP uuid {c21b7f06-94d5-4e0c-8a53-17d6e0b9f4a8}.";
        QTest::newRow("no register") << "placed_old_core.tcl"
                                     << "list"
                                     << "find the ECO identification registers";
    }
    void UnfitDesignRefusesTheRun()
    {
        QFETCH(QString, variant);
        QFETCH(QString, change);
        QFETCH(QString, message);
        Session s({variant});
        s.Ask(change);
        s.Open();
        QCOMPARE(s.errors.count(message), 1);
        const QByteArray before = s.Files() + s.Design();
        s.Edit();
        s.Run();
        QCOMPARE(s.errors.count(message), 2);
        QCOMPARE(s.Files() + s.Design(), before);
        QVERIFY(s.Result().startsWith("u_core/tx_last"));
    }

    void ToolThatDiesLeavesTheBitstream()
    {
        Session s;
        s.Open();
        s.Edit();
        s.Ask("standin::before {write_bitstream *} {exit 1}");
        s.Run();
        QVERIFY2(s.errors.contains("Failed to generate bitstream."), qPrintable(s.errors));
        QCOMPARE(Content(s.Path("top.bit")), "last");
        s.link.Close();
        QCOMPARE(s.Run(), "");
        QVERIFY(s.errors.contains("is not connected to Vivado") && s.Result().startsWith("u_core/tx_last"));
        s.page.hide();
        s.page.show();
        EVENTUALLY(!s.tree.isVisible());
    }

    void ProjectGoesDuringAJob_data()
    {
        QTest::addColumn<QString>("command");
        QTest::addColumn<bool>("closeLink");
        QTest::newRow("reading the tree") << "get_nets*TYPE*" << false;
        QTest::newRow("reading the probes") << "get_pins*cu0_dg1*" << false;
        QTest::newRow("reading, the window too") << "get_pins*cu0_dg1*" << true;
        QTest::newRow("routing") << "route_design" << false;
        QTest::newRow("writing the bitstream") << "write_bitstream*" << false;
        QTest::newRow("the window too") << "write_bitstream*" << true;
    }
    void ProjectGoesDuringAJob()
    {
        QFETCH(QString, command);
        QFETCH(bool, closeLink);
        Session s;
        s.KeepNets();
        const QByteArray before = Content(s.Path("example.vpf"));
        s.Ask("standin::before {" + command + "} {set standin::hooks {}; puts {held}; flush stdout;" +
              "while {![file exists {" + s.folder.filePath("go") + "}]} {after 10}}");
        QTimer look;
        connect(&look, &QTimer::timeout, [&] {
            if (!s.tool.Output().contains("held\n"))
                return;
            look.stop();
            s.project.Reset();
            s.page.Reset();
            s.page.UpdateCfg();
            if (closeLink)
                s.link.Close();
            ReplaceFile(s.folder.filePath("go"), {});
        });
        look.start(5);
        s.Open();
        if (look.isActive()) {
            s.Edit();
            s.Run();
            QVERIFY2(s.errors.contains(closeLink ? "Failed to generate" : "closed meanwhile"),
                     qPrintable(s.errors));
        }
        QVERIFY(!look.isActive() && s.page.isEnabled());
        QCOMPARE(s.Result() + s.Current(), "");
        QCOMPARE(s.tree.model()->rowCount(), 0);
        QCOMPARE(s.project.Debugged().coreInsertion.EcoId(), 0);
        QCOMPARE(Content(s.Path("example.vpf")) + Content(s.Path("top.bit")), before + "last");
    }

    void PageFollowsTheProject()
    {
        Session s;
        s.Open();
        s.Edit();
        s.page.UpdateCfg();
        s.WaitForJobs();
        QVERIFY(s.Result().startsWith("u_core/tx_last"));
        s.Choose(1, 0);
        CfgDBCaptureUnits &units = *s.project.Debugged().coreInsertion.CaptureUnits();
        units.RemoveCaptureUnit(units.CaptureUnitByIndex(0));
        s.page.UpdateCfg();
        s.WaitForJobs();
        QCOMPARE(s.Find<QComboBox>("captureUnit_comboBox").count(), 1);
        // Not those on the same pins of the core, which still has both units.
        QCOMPARE(s.Result(), "u_adc/sample[11..0] u_adc/sample_valid u_adc/echo_seen");
        QVERIFY2(s.errors.contains("such as cu0_dg0_Trig[14]."), qPrintable(s.errors));
    }

    void BrowserReadsOneLevelAhead()
    {
        Session s;
        s.Open();
        s.Ask("set scripts 0; standin::before {current_instance*} {incr ::scripts}");
        const QModelIndex cell = s.Reach("u_core");
        const QAbstractItemModel &model = *s.tree.model();
        QStringList names;
        for (int row = 0; row < model.rowCount(cell); ++row)
            names += model.index(row, 0, cell).data().toString();
        QVERIFY2(names.join(' ').startsWith("u_ctrl u_fifo spare "), qPrintable(names.join(' ')));
        QCOMPARE(model.rowCount(model.index(0, 0, cell)), 0);
        s.Reach("u_core|u_fifo");
        QCOMPARE(s.Ask("set scripts"), "2");

        s.Ask("standin::before {get_nets*TYPE*} {error {ERROR: busy}}");
        s.Reach("u_core|u_fifo|u_ram");
        QVERIFY2(s.errors.contains("ERROR: busy\nFailed to get nets"), qPrintable(s.errors));

        s.Find<QLineEdit>("browseFilter_lineEdit").setText("wr_p*r[9");
        QCOMPARE(s.Reach("u_core|u_fifo|wr_ptr[9..0]").row(), 0);
    }

    void RowsAreCheckedAsInAList()
    {
        Session s;
        s.Open();
        const auto rows = [&] { return s.result.GetState().selected; };
        const auto buttons = [&] {
            return QString(s.Find<QPushButton>("disconnect_pushButton").isEnabled() ? "D" : "") +
                   (s.Find<QPushButton>("consolidate_pushButton").isEnabled() ? "C" : "");
        };
        QCOMPARE(s.Column(s.result, 2) + ' ' + s.Column(s.result, 4), "D/T D/T D/T D/- 3..0 4 15..5 36..16");
        QCOMPARE(buttons(), "");
        s.Click(1);
        s.Click(3, Qt::ShiftModifier);
        QCOMPARE(rows(), QList<int>({1, 2, 3}));
        s.Click(0, Qt::ShiftModifier);
        QCOMPARE(rows(), QList<int>({0, 1}));
        s.Click(1, Qt::ControlModifier);
        s.Click(3, Qt::ShiftModifier);
        s.Click(0, {}, 0);
        QCOMPARE(rows(), QList<int>({0, 3}));
        QCOMPARE(buttons(), "D");

        QTest::mouseClick(s.result.viewport(), Qt::RightButton, {}, s.Cell(0));
        s.Find<QMenu>().actions().first()->trigger();
        s.Find<QMenu>().close();
        s.Click(0);
        QCOMPARE(buttons(), "C");
        s.Click(3, Qt::ControlModifier);
        QCOMPARE(buttons(), "");
        QTest::keyClick(&s.page, Qt::Key_A, Qt::ControlModifier);
        QCOMPARE(rows().size(), 4);
        s.Press("reset");

        // The row under the pointer goes with the next operation.
        QMouseEvent move(QEvent::MouseMove, s.Cell(3), s.Cell(3), {}, {}, {});
        QApplication::sendEvent(s.result.viewport(), &move);
        QCOMPARE(s.result.HoverRow(), 3);
        s.page.EcoEvent({EcoOperation::Disconnect, -1, -1, {0, 1, 2}});
        QEvent leave(QEvent::Leave);
        QApplication::sendEvent(&s.result, &leave);
        QCOMPARE(s.Result(), "<available> u_core/tx_data[31..11]");
    }
};

QTEST_MAIN(EcoPageTest)
#include "page_test.moc"
