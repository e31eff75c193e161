#include "config/main_app_cfg_db.h"
#include "eco/flow/record_probes.h"
#include "eco/state/eco_operation.h"
#include "eco/state/eco_ref.h"
#include "eco/state/net_names.h"

#include <QTest>

namespace
{

/// The names; "-" before those on Data pins, "_3" for three free bits. Offsets must leave no gap.
QString Text(const QList<EcoItemRuvir> &probes)
{
    QStringList words;
    int offset = 0;
    for (const EcoItemRuvir &probe : probes) {
        words += (probe.type == EcoItemRuvir::DataOnly ? "-" : "") +
                 (probe.IsConnected() ? probe.name : '_' + QString::number(probe.width)) +
                 (probe.offset == offset ? "" : "@wrong");
        offset += probe.width;
    }
    return words.join(' ');
}

/// One capture unit. A probe is "name:width", with "-" before it when it is no trigger.
struct Project : MainAppCfgDB {
    explicit Project(const QStringList &groups)
        : unit(*Plan().coreInsertion.CaptureUnits()->AddCaptureUnit(false))
    {
        for (const QString &probes : groups) {
            CfgDBDataGroup &group = *unit.AddDataGroup();
            for (const QString &word : probes.split(' ', Qt::SkipEmptyParts)) {
                CfgDBRuvir probe;
                probe.SetName(word.section(':', 0, 0).remove('-'));
                probe.SetWidth(word.section(':', 1).toInt());
                auto signal = std::make_unique<CfgDBCaptureUnitSignal>();
                signal->SetRuvir(Plan().probes.AddRuvir(probe));
                signal->SetIsTrigger(!word.startsWith('-'));
                group.AddRuvir(std::move(signal));
            }
        }
        unit.UpdateNrOfProbes();
        reference.MakeFromCfg(Plan());
        items = reference;
    }
    ZemRes Do(EcoOperation::Type type, const QList<int> &rows = {}, const EcoSelectedNetlistNets &nets = {})
    {
        return EcoOperation{type, 0, 0, rows, rows.value(0, -1), nets}.Run(items, reference);
    }
    QString Edited() const { return Text(items.GetProbes(0, 0)); }

    CfgDBCaptureUnit &unit;
    EcoRef reference;
    EcoItems items;
};

} // namespace

class EcoStateTest : public QObject
{
    Q_OBJECT

private slots:
    void ReferenceFollowsThePins_data()
    {
        QTest::addColumn<QString>("probes");
        QTest::addColumn<QString>("laidOut");
        QTest::newRow("triggers first") << "-d[2..0]:3 t[3..0]:4"
                                        << "t[3..0] -d[2..0]";
        QTest::newRow("bus across the boundary") << "t:1 -d[7..2]:6"
                                                 << "t d[4..2] -d[7..5]";
        QTest::newRow("falling bus, one bit over") << "-d[0..4]:5"
                                                   << "d[1..4] -d[0] -const0_cu0_dg1_Data[2..1]";
        QTest::newRow("no range in the name") << "t:3"
                                              << "t[2..0] const0_cu0_dg1_Trig[3] -const0_cu0_dg1_Data[2..0]";
        QTest::newRow("no probes") << ""
                                   << "const0_cu0_dg1_Trig[3..0] -const0_cu0_dg1_Data[2..0]";
    }
    void ReferenceFollowsThePins()
    {
        QFETCH(QString, probes);
        const Project project({"a[3..0]:4 -b[2..0]:3", probes});
        QTEST(Text(project.reference.GetProbes(0, 1)), "laidOut");
        QCOMPARE(project.reference.GetDataGroup(0, 1)->GetNetNames().size(), 7);
        QVERIFY(project.reference.GetProbes(0, -1).isEmpty() && project.reference.GetProbes(-1, 0).isEmpty());
    }

    void RefreshMakesOnlyRealBuses_data()
    {
        QTest::addColumn<QString>("nets");
        QTest::addColumn<QString>("probes");
        QTest::newRow("missing bit") << "q[0] q[2] q[3] x y z"
                                     << "q[0] q[3..2] x -y -z";
        QTest::newRow("from Trig to Data") << "q[1] q[2] q[3] q[4] q[5] q[6]"
                                           << "q[4..1] -q[6..5]";
        QTest::newRow("falling, twice") << "q[1] q[0] q[0] r[1] q[] q[1]"
                                        << "q[1] q[0] q[0] r[1] -q[] -q[1]";
        QTest::newRow("brackets in the path") << "g[0].u/q[0] g[0].u/q[1] g[1].u/q[2] g[1].u/v a b"
                                              << "g[0].u/q[1..0] g[1].u/q[2] g[1].u/v -a -b";
    }
    void RefreshMakesOnlyRealBuses()
    {
        QFETCH(QString, nets);
        Project project({"a[3..0]:4 -b[1..0]:2"});
        project.reference.UpdateFromNetlist(0, 0, nets.split(' '));
        QTEST(Text(project.reference.GetProbes(0, 0)), "probes");
        QCOMPARE(project.reference.GetDataGroup(0, 0)->GetNetNames(), nets.split(' '));
    }

    void EditsKeepEveryBitInItsPlace()
    {
        Project p({"a[1..0]:2 b:1 c[2..0]:3 d:1 e:1 -f[1..0]:2 -g:1"});
        p.Do(EcoOperation::Disconnect, {2});
        p.Do(EcoOperation::ConnectPendingNets);
        p.Do(EcoOperation::Disconnect, {0});
        p.Do(EcoOperation::Disconnect, {3, 4, 5});
        QCOMPARE(p.Edited(), "_2 b const0_cu0_dg0_Trig[5..3] _2 -_2 -g");
        p.Do(EcoOperation::Consolidate, {0, 3});
        QCOMPARE(p.Edited(), "_4 b const0_cu0_dg0_Trig[7..5] -_2 -g");

        const EcoItems before = p.items;
        QCOMPARE(p.Do(EcoOperation::Connect, {0}, {{"x[3..0]", 4}, {"y"}}).ErrAt(0).getErr(),
                 int(0x80010c02));
        QVERIFY(p.Do(EcoOperation::Connect, {0}, {{"y"}, {"u/cell", 1, true}})
                    .getErrMsgs(false)
                    .contains("\tu/cell"));
        p.Do(EcoOperation::Disconnect, {1, 9});
        p.Do(EcoOperation::Connect, {9}, {{"y"}});
        QVERIFY(p.items == before);

        QVERIFY(!p.Do(EcoOperation::Connect, {0}, {{"x[1..0]", 2}, {"y"}}).HasError());
        QCOMPARE(p.Edited(), "x[1..0] y _1 b const0_cu0_dg0_Trig[7..5] -_2 -g");
        QVERIFY(!p.items.AllNetsConnected());
        p.Do(EcoOperation::ConnectPendingNets);
        QCOMPARE(
            p.Edited(),
            "x[1..0] y const0_cu0_dg0_Trig[3] b const0_cu0_dg0_Trig[7..5] -const0_cu0_dg0_Data[1..0] -g");
        p.Do(EcoOperation::ResetDataGroup);
        QVERIFY(MakeTasks(p.reference, p.items).isEmpty());
    }

    void TasksAreWhatMovedOrChanged()
    {
        Project p({"a:1 b:1 c:1 d:1 e:1", "z:1"});
        p.Do(EcoOperation::Disconnect, {0, 2, 4});
        p.Do(EcoOperation::Consolidate, {0, 2});
        p.Do(EcoOperation::Connect, {0}, {{"x[1..0]", 2}});
        p.Do(EcoOperation::Connect, {3}, {{"e"}});
        const EcoTasks tasks = MakeTasks(p.reference, p.items);
        QCOMPARE(tasks.size(), 1);
        QCOMPARE(Text(tasks[0].disconnectedProbes), "a b c");
        QCOMPARE(Text(tasks[0].reconnectedProbes), "x[1..0] b");
    }

    /// Else the next reference, and every capture, would have the probes on other pins than the core.
    void RecordingKeepsTheCoresInputs()
    {
        Project p({"t:1 -d[5..0]:6", "a[3..0]:4", "-k:1"});
        const RuvirPtr stays = p.Debugged().probes.Ruvir("t", 1);
        p.Do(EcoOperation::Disconnect, {2});
        p.Do(EcoOperation::Connect, {2}, {{"x"}});
        p.Do(EcoOperation::ConnectPendingNets);
        p.items.GetDataGroup(0, 1)->probes[0].name = "found[3..0]"; // as a refresh brings it: without a task
        QVERIFY(p.reference.Describes(p.Plan()));
        RecordProbes(p.Plan(), p.items, NamesOnPins(p.Plan()), true);

        QVERIFY(!p.reference.Describes(p.Plan()));
        p.reference.MakeFromCfg(p.Plan());
        for (int dg = 0; dg < 3; ++dg)
            QCOMPARE(Text(p.reference.GetProbes(0, dg)), Text(p.items.GetProbes(0, dg)));
        QCOMPARE(p.unit.DataGroupByIndex(0)->Ruvir(0)->Ruvir(), stays);
        QCOMPARE(p.unit.DataGroupByIndex(2)->NrOfProbes(), 1);
    }

    void ProbesThatStayKeepTheirBits_data()
    {
        QTest::addColumn<QString>("probes");
        QTest::addColumn<QString>("nets");
        QTest::addColumn<QString>("recorded");
        QTest::newRow("from Trig to Data") << "t:1 u:1 -d[4..0]:5"
                                           << "x u d[0] d[1] d[2] d[3] d[4]"
                                           << "x u -d[4..0]";
        QTest::newRow("neighbours of one bus") << "q[0]:1 q[1]:1 q[3..2]:2 -d:3"
                                               << "q[0] q[1] q[2] q[3] d[0] d[1] x"
                                               << "q[0] q[1] q[3..2] -d[1..0] -x";
        QTest::newRow("falling bus") << "q[0..2]:3 t:1 -d:3"
                                     << "q[2] q[1] q[0] x d[0] d[1] d[2]"
                                     << "q[0..2] x -d";
        QTest::newRow("moved") << "t:1 q[2..0]:3 -d:3"
                               << "q[0] q[1] q[2] t d[0] d[1] d[2]"
                               << "q[2..0] t -d";
        QTest::newRow("a bit lost") << "q[3..0]:4 -d:3"
                                    << "q[0] q[1] x q[3] d[0] d[1] d[2]"
                                    << "q[1..0] x q[3] -d";
    }
    void ProbesThatStayKeepTheirBits()
    {
        QFETCH(QString, probes);
        QFETCH(QString, nets);
        Project p({probes, "a[3..0]:4 -b[2..0]:3"});
        p.reference.UpdateFromNetlist(0, 0, nets.split(' '));
        RecordProbes(p.Plan(), p.reference, NamesOnPins(p.Plan()), true);
        QStringList recorded;
        for (const CfgDBCaptureUnitSignal *signal : p.unit.DataGroupByIndex(0)->AllProbes())
            recorded += (signal->IsTrigger() ? "" : "-") + signal->Ruvir()->Name();
        QTEST(recorded.join(' '), "recorded");
        p.reference.MakeFromCfg(p.Plan());
        QCOMPARE(p.reference.GetDataGroup(0, 0)->GetNetNames(), nets.split(' '));
    }

    void RestOfABusKeepsItsOwnName()
    {
        Project p({"fsm:4 -d:3"});
        p.reference.UpdateFromNetlist(0, 0, {"a", "b", "x", "c", "k", "l", "m"});
        RecordProbes(p.Plan(), p.reference, {{"a", "b", "y", "c", "k", "l", "m"}}, true);
        p.reference.MakeFromCfg(p.Plan());
        QCOMPARE(Text(p.reference.GetProbes(0, 0)), "fsm[1..0] x fsm[3] -d[2..0]");
    }
};

QTEST_GUILESS_MAIN(EcoStateTest)
#include "state_test.moc"
