#include "foundation/text/natural_sort.h"
#include "insertion/attributes/attribute_flow.h"
#include "insertion/netlist/cell.h"
#include "insertion/tests/standins/example_design.h"

#include <QRandomGenerator>
#include <QSignalSpy>
#include <QTest>

namespace
{
using Search = NetlistExplorer::SearchCfg;

QString Names(const NetList &nets)
{
    QStringList names;
    for (const auto &net : nets)
        names += net->Name();
    return names.join(' ');
}

/// "unit.group net clock" for each row.
QStringList Rows(const AttributeTree &tree)
{
    QStringList rows;
    for (const AttributeRuvir &row : tree.MakeList())
        rows +=
            QString("%1.%2 %3 %4").arg(row.captureUnit).arg(row.dataGroup).arg(row.net, row.clock).trimmed();
    return rows;
}
} // namespace

/// What is read from the design: its cells and nets, and the attributes on them.
class NetlistTest : public QObject
{
    Q_OBJECT

private slots:
    void CountsTheBitsOfAName_data()
    {
        QTest::addColumn<int>("count");
        QTest::addColumn<QString>("bits"); // after the base
        QTest::newRow("clk") << 1 << "";
        QTest::newRow("data[]") << 1 << "";
        QTest::newRow("data[5]") << 1 << "data 5";
        QTest::newRow("mem[2][5..3]") << 3 << "mem[2] 3 4 5";
        QTest::newRow("data[x..0]") << 1 << "data 0";
        QTest::newRow("data[1..2..3]") << 0 << "data";
        QTest::newRow("data[0..7]") << -6 << "data";
        QTest::newRow("d[2147483647..2147483646]") << 2 << "d 2147483646 2147483647";
    }
    void CountsTheBitsOfAName()
    {
        QFETCH(int, count);
        QStringList bits;
        QString base;
        QCOMPARE(Bus::NrOfBits(QTest::currentDataTag()), count);
        QCOMPARE(Bus::ExpandBus(QTest::currentDataTag(), bits, base), count > 1);
        QTEST((QStringList(base) + bits).join(' '), "bits");
    }

    void JoinsBits_data()
    {
        QTest::addColumn<QString>("nets");
        QTest::newRow("d[6] d[1] clk d[0] d[5] d[2]") << "clk d[2..0] d[6..5]";
        QTest::newRow("d[10] d[2] n10 n9") << "d[2] d[10] n9 n10";
        QTest::newRow("m[1][0] m[0][1] m[0][0] M[0][2]") << "M[0][2] m[0][1..0] m[1][0]";
        QTest::newRow("[3] d[7..0] d[8] e[]") << "d[7..0] d[8] e[]";
        QTest::newRow("f[0] f[-2] f[-1]") << "f[0..-2]";
    }
    void JoinsBits() { QTEST(Names(MakeBusses(QString(QTest::currentDataTag()).split(' '))), "nets"); }

    void SortsAsTheComparisonDoes()
    {
        const QStringList pieces = {"a", "A", "b", "_", "/", "0", "00", "1", "9", "10", "u_core/u_fifo", "é"};
        QRandomGenerator random(1);
        QStringList names;
        while (names.size() < 5000) {
            names += QString();
            for (int count = random.bounded(1, 7); count > 0; --count)
                names.last() += pieces[random.bounded(pieces.size())];
        }
        const QString sorted = Names(MakeBusses(names));
        std::ranges::sort(names, StringSortCriteria::Criteria);
        QCOMPARE(sorted.split(' '), names);
    }

    void FindsCells()
    {
        QString top;
        QCOMPARE(design.explorer.GetTop(top), 0);
        QCOMPARE(top, "echo_top");
        QStringList cells;
        QCOMPARE(design.explorer.GetCells(nullptr, cells), 0);
        QVERIFY(cells.contains("gen[0].u_lane"));
        QCOMPARE(design.explorer.GetCells("/u_core/u_fifo/*", cells), 0);
        QCOMPARE(cells, QStringList{"u_core/u_fifo/u_ram"});

        NetlistItem::SetSeparator(design.explorer.Separator());
        Cell root(nullptr), lane(&root), core(&root), hostile(&root);
        lane.SetName("gen[0].u_lane");
        core.SetName("core");
        hostile.SetName("x }; set ::broken 1; list { ");
        QCOMPARE(design.explorer.GetCells({&lane, &hostile, &core}, cells), 0);
        cells.sort();
        QCOMPARE(cells, QStringList({"core/u_alu", "core/u_regs"}));
        QCOMPARE(design.Ask("info exists ::broken"), "0");
    }

    void FindsNets_data()
    {
        QTest::addColumn<QString>("cell");
        QTest::addColumn<NetlistExplorer::FilterCfg>("filter");
        QTest::addColumn<Search>("search");
        QTest::addColumn<QString>("nets"); // without the cell's path
        const auto row = [](const char *name, const char *cell, NetlistExplorer::FilterCfg filter,
                            Search search,
                            const char *nets) { QTest::newRow(name) << cell << filter << search << nets; };
        row("missing bit", "u_core/u_ctrl", {}, {false, false, 0, "f*", {}}, "flags[2..0] flags[7..4]");
        row("brackets", "gen[0].u_lane", {false, true}, {}, "crc[31..0] history[63..0] q[7..0]");
        row("marked, below", "u_core", {true, false}, {true, true, 0, {}, "*"},
            "tx_valid u_ctrl/state[3..0]");
        row("wildcards", "u_core", {}, {true, false, 0, {}, "*_valid"}, "tx_valid");
        row("expression", "u_core", {}, {true, false, 2, {}, ".*TX_(LAST|READY)"}, "tx_last tx_ready");
    }
    void FindsNets()
    {
        QFETCH(QString, cell);
        QFETCH(NetlistExplorer::FilterCfg, filter);
        QFETCH(Search, search);
        NetList nets;
        QCOMPARE(design.explorer.GetNets(cell, filter, search, nets), 0);
        QTEST(Names(nets).remove(cell + '/'), "nets");
    }

    void NamesNeverBecomeCommands()
    {
        NetList nets;
        QStringList cells;
        QString error;
        for (const char *name : {"x; set ::broken 1", "[set ::broken 1]", "x\"} [set ::broken 1] {\""}) {
            QVERIFY(design.explorer.GetNets(name, {}, {}, nets, &error) != 0);
            design.explorer.GetNets("", {}, {true, false, 0, name, name}, nets, &error);
            design.explorer.GetCells(name, cells);
        }
        QCOMPARE(design.Ask("info exists ::broken"), "0");
    }

    void SaysWhyAQueryFailed()
    {
        const QSignalSpy log(&design.explorer, &NetlistExplorer::Log);
        NetList nets;
        QString error;
        QCOMPARE(design.explorer.GetClocks("", {}, {}, nets, &error), 0);
        QVERIFY(Names(nets).contains("sys_clk") && !Names(nets).contains("uptime"));
        QCOMPARE(design.explorer.GetNets("nowhere", {}, {}, nets, &error), -1);
        QCOMPARE(error, "Failed to find cell nowhere.");
        QVERIFY(nets.empty() && log.isEmpty());

        ExampleDesign broken("standin::before {get_nets *} {error {out of memory}}");
        const QSignalSpy brokenLog(&broken.explorer, &NetlistExplorer::Log);
        QCOMPARE(broken.explorer.GetNets("", {}, {}, nets), -1);
        QVERIFY(nets.empty());
        QVERIFY(brokenLog.value(0).value(0).toString().contains("out of memory"));
        AttributeFlow flow(&broken.link);
        QCOMPARE(flow.ReadAttributes().ErrCount(), 4);
        QVERIFY(flow.getAttributeTree().CaptureUnits().isEmpty());
    }

    void ReadsAttributes()
    {
        design.Ask("current_instance; "
                   "foreach name {ZEM.CLK ZEM.CU1.RUVIR ZEM.CU1.DG0.CLK} {example::attribute $name reset}; "
                   "example::attribute ZEM.CU02.DG005.RUVIR "
                   "{u_core/u_fifo/full u_core/u_fifo/wr_ptr[0] u_core/u_ctrl/flags[*]}");
        AttributeFlow flow(&design.link);
        QCOMPARE(flow.ReadAttributes().ErrCount(), 0);
        QCOMPARE(Rows(flow.getAttributeTree()),
                 QStringList({"0.5 u_core/u_ctrl/flags[2..0] sys_clk",
                              "0.5 u_core/u_ctrl/flags[7..4] sys_clk", "0.5 u_core/u_fifo/full",
                              "0.5 u_core/u_fifo/wr_ptr[0] adc_clk", "1.0 u_core/tx_last sys_clk",
                              "1.0 u_core/tx_valid sys_clk", "1.0 u_core/u_ctrl/state[3..0] sys_clk",
                              "1.1 gen[0].u_lane/q[7..0] sys_clk", "2.0 u_adc/echo_seen adc_clk",
                              "2.0 u_adc/sample_valid adc_clk", "3.0 u_core/tx_ready sys_clk"}));

        AttributeFlowMessages messages;
        ZemRes findings;
        flow.getAttributeTree().CheckErrors(messages, findings);
        QCOMPARE(findings.ErrCount(), 3); // the first unit has no clock
        QCOMPARE(messages.root.children.size(), 1u);
        QCOMPARE(messages.root.children[0].children[0].children[2].id, 3);
    }

    void SplitsUnitsWhileThereIsRoom_data()
    {
        QTest::addColumn<int>("bits");
        QTest::addColumn<QString>("lastRow");
        QTest::addColumn<bool>("tooWide");
        QTest::newRow("fits") << 10 << "0.0 d[9..0]" << false;
        QTest::newRow("three") << 25 << "2.0 d[24..20]" << false;
        QTest::newRow("sixteen") << 160 << "15.0 d[159..150]" << false;
        QTest::newRow("too many") << 161 << "15.0 d[160..150]" << true;
    }
    void SplitsUnitsWhileThereIsRoom()
    {
        QFETCH(int, bits);
        QFETCH(bool, tooWide);
        AttributeTree tree(10);
        for (int bit = 0; bit < bits; ++bit)
            tree.AddProbes(AttributeTree::unassigned, 0, {QString("d[%1]").arg(bit), "d[0]"});
        tree.DistributeProbes(AttributeTree::unassigned);
        QCOMPARE(tree.SplitCaptureUnitsSizeBased().ErrCount(), int(tooWide));
        tree.ReIndex();
        tree.MakeBusses();
        QTEST(Rows(tree).last(), "lastRow");
        AttributeFlowMessages messages;
        ZemRes findings;
        tree.CheckErrors(messages, findings);
        QCOMPARE(findings.HasError(), tooWide);
    }

    void ABusOnTwoClocksHasNone()
    {
        AttibDG group;
        group.AddProbes({"d[2]", "d[0]", "d[1]", "D[3]"});
        for (AttribRuvir &probe : group.probes)
            probe.clock = probe.path == "d[1]" ? "b" : "a";
        group.MakeBusses();
        QCOMPARE(group.probes.size(), 2);
        QCOMPARE(group.probes[0].path, "d[2..0]");
        QCOMPARE(group.probes[0].clock, "");
    }

private:
    ExampleDesign design;
};

QTEST_MAIN(NetlistTest)
#include "netlist_test.moc"
