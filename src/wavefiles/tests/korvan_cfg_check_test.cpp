#include "wavefiles/korvan_cfg_check.h"

#include <QTest>

using namespace KorvanCfgCheck;

class KorvanCfgCheckTest : public QObject
{
    Q_OBJECT

private slots:
    void KeepsWhatTheUserArranged_data();
    void KeepsWhatTheUserArranged();
    void RefusesWhatDoesNotFit_data();
    void RefusesWhatDoesNotFit();
    void ReadsTheDocument_data();
    void ReadsTheDocument();
    void HandsOutTheActions();
};

/// A database with a captured 4-bit bus.
static const WaveList captured{{1, 1, "clk"}, {2, 1, "en"}, {7, 4, "data"}};

/// The same after the bus was expanded and swapped, and another one created.
static const WaveList edited =
    captured + WaveList{{20, 1, "data[0]", false}, {21, 1, "data[1]", false}, {22, 1, "data[2]", false},
                        {23, 1, "data[3]", false}, {30, 4, "data", false},    {40, 2, "pair[1..0]", false}};

static QByteArray Document(const QByteArray &body)
{
    return "<!DOCTYPE SdbCfg>\n<Root>\n <Global ShortSignalNames=\"0\"/>\n" + body + "</Root>\n";
}

static const QByteArray expand = R"(<SdfAction Type="ExpandBus" SrcId="7" DstIds="20,21,22,23"/>)";
static const QByteArray split = R"(<SdfAction Type="SplitBus" SrcId="7" DstIds="20,21,22,23"/>)";
static const QByteArray swapBits = R"(<SdfAction Type="SwapBus" SrcId="7" DstId="30"/>)";
static const QByteArray create = R"(<SdfAction Type="CreateBus" SrcIds="1,2" DstId="40"/>)";
static const QByteArray bits = R"(<Wave SignalId="23" Name="data[3]"/><Wave SignalId="22" Name="data[2]"/>
    <Wave SignalId="21" Name="data[1]"/><Wave SignalId="20" Name="data[0]"/>)";
static const QByteArray pairBits = R"(<Wave SignalId="1" Name="clk"/><Wave SignalId="2" Name="en"/>)";
static const QByteArray hiddenData =
    R"(<HiddenWaves><Wave SignalId="7" Name="data" Width="4"/></HiddenWaves>)";
static const QByteArray hiddenPair =
    R"(<HiddenWaves><Wave SignalId="40" Name="pair[1..0]" Width="2"/></HiddenWaves>)";

static QByteArray Actions(const QByteArray &actions)
{
    return "<SdfActionList>" + actions + "</SdfActionList>";
}

static QByteArray Bus(const QByteArray &attributes, const QByteArray &children)
{
    return "<Wave " + attributes + "><Analog Radix=\"3\"/>" + children + "</Wave>";
}

static const QByteArray data = R"(SignalId="7" Name="data" Width="4")";
static const QByteArray pair = R"(SignalId="40" Name="pair[1..0]" Width="2")";

void KorvanCfgCheckTest::KeepsWhatTheUserArranged_data()
{
    QTest::addColumn<QByteArray>("body");

    QTest::newRow("nothing") << QByteArray();
    QTest::newRow("expand") << Actions(expand) + Bus(data, bits);
    QTest::newRow("expand, then split") << Actions(expand + split) + bits + hiddenData;
    QTest::newRow("expand, then swap")
        << Actions(expand + swapBits) + Bus(R"(SignalId="30" Name="data" Width="4" SwappedBus="1")", bits) +
               hiddenData;
    QTest::newRow("expand, then delete a bit")
        << Actions(expand) + Bus(data, bits.mid(bits.indexOf('\n'))) +
               R"(<HiddenWaves><Wave SignalId="22" Name="data[2]"/><Wave SignalId="23" Name="data[3]"/></HiddenWaves>)";
    QTest::newRow("expand, then delete a group that a bit was moved to")
        << Actions(expand) + Bus(data, bits.mid(bits.indexOf('\n')));
    QTest::newRow("expand, move a bit out, delete a group with the bus")
        << Actions(expand) + R"(<Wave SignalId="22" Name="data[2]"/>)";
    QTest::newRow("expand, then delete the bus") << Actions(expand) + hiddenData;
    QTest::newRow("create") << Actions(create) + Bus(pair, pairBits);
    QTest::newRow("create, then split, swap or delete") << Actions(create) + pairBits + hiddenPair;
    QTest::newRow("create, split, then delete a group with all of it")
        << Actions(create + R"(<SdfAction Type="SplitBus" SrcId="40" DstIds="1,2"/>)") + pairBits;
    QTest::newRow("rename a row") << QByteArray(R"(<Wave SignalId="1" Name="clock" SdfName="clk"/>)");
    QTest::newRow("rename one of two rows of a signal") << QByteArray(
        R"(<Wave SignalId="1" Name="clk"/><Group Name="g"><Wave SignalId="1" Name="c" SdfName="clk"/></Group>)");
    QTest::newRow("take a created bus its name")
        << Actions(create) + Bus(R"(SignalId="40" Name="" Width="2")", pairBits);
    QTest::newRow("rename a created bus")
        << Actions(create) + Bus(R"(SignalId="40" Name="p" SdfName="pair[1..0]" Width="2")", pairBits);
}

void KorvanCfgCheckTest::KeepsWhatTheUserArranged()
{
    QFETCH(QByteArray, body);
    CfgCheck check;
    QString error;
    // As it is opened again, and after the capture was encoded anew without the results of the actions.
    QVERIFY2(check.ValidCfg(edited, Document(body), "a.cfg", &error), qPrintable(error));
    QVERIFY2(check.ValidCfg(captured, Document(body), "a.cfg", &error), qPrintable(error));
}

void KorvanCfgCheckTest::RefusesWhatDoesNotFit_data()
{
    QTest::addColumn<QByteArray>("body");
    const auto row = [](const char *error, const QByteArray &body) { QTest::newRow(error) << body; };

    row("Invalid SignalId '-1' in Wave.", R"(<Wave SignalId="-1" Name="a"/>)");
    row("Invalid SignalId '4294967296' in Wave.", R"(<Wave SignalId="4294967296" Name="a"/>)");
    row("Invalid Width 'x' in Wave.", R"(<Group><Wave SignalId="1" Name="a" Width="x"/></Group>)");
    row("Invalid SrcId '' in SdfAction.",
        Actions(R"(<SdfAction Type="CreateBus" SrcIds="1,,2" DstId="40"/>)"));
    row("Invalid DstId 'x' in SdfAction.", Actions(R"(<SdfAction Type="SwapBus" SrcId="7" DstId="x"/>)"));
    row("Invalid action 'createbus' for SdfACtion.",
        Actions(R"(<SdfAction Type="createbus" SrcIds="1,2" DstId="40"/>)"));

    row("SignalId 1 found multiple times with different signal names ('b' and 'clk')."
        "SignalId 1 found multiple times with different signal widths (2 and 1).",
        R"(<Wave SignalId="1" Name="clk"/><HiddenWaves><Wave SignalId="1" Name="b" Width="2"/></HiddenWaves>)");
    row("The names of wave with Id 1 do not match ('clk' vs 'rst').", R"(<Wave SignalId="1" Name="rst"/>)");
    row("The widths of wave with Id 7 do not match ('4' vs '8').",
        R"(<Wave SignalId="7" Name="data" Width="8"/>)");
    row("The configuration file defines a wave with unknown ID 99.", R"(<Wave SignalId="99" Name="a"/>)");

    row("The bus created with DstId 40 has at least on missing SrcId (98).",
        Actions(R"(<SdfAction Type="CreateBus" SrcIds="1,98" DstId="40"/>)") + Bus(pair, pairBits));
    row("Could not find the wave with DstId 99 for 'CreateBus' action.",
        Actions(R"(<SdfAction Type="CreateBus" SrcIds="1,2" DstId="99"/>)"));
    row("Could not find the wave with SrcId 98 for 'ExpandBus' action.",
        Actions(R"(<SdfAction Type="ExpandBus" SrcId="98" DstIds="20,21"/>)") + bits);
    row("The bus expanded with SrcId 7 has at least one missing DstId (98).",
        Actions(R"(<SdfAction Type="ExpandBus" SrcId="7" DstIds="98,99"/>)") + Bus(data, ""));
    row("The source bus split with SrcId 98 is missing.",
        Actions(R"(<SdfAction Type="SplitBus" SrcId="98" DstIds="20,21"/>)") + bits);
    row("The bus split with SrcId 7 has at least one missing DstId (98).",
        Actions(R"(<SdfAction Type="SplitBus" SrcId="7" DstIds="98,99"/>)") + hiddenData);
    row("The source bus swapped with SrcId 98 is missing.",
        Actions(R"(<SdfAction Type="SwapBus" SrcId="98" DstId="30"/>)"));
    row("The DstId 99 is missing for the bus split with SrcId 7.",
        Actions(R"(<SdfAction Type="SwapBus" SrcId="7" DstId="99"/>)") + hiddenData);
}

void KorvanCfgCheckTest::RefusesWhatDoesNotFit()
{
    QFETCH(QByteArray, body);
    CfgCheck check;
    QString error;
    QVERIFY(!check.ValidCfg(edited, Document(body), "a.cfg", &error));
    QCOMPARE(error, QTest::currentDataTag());
    QVERIFY(check.getActionList().isEmpty());
}

void KorvanCfgCheckTest::ReadsTheDocument_data()
{
    QTest::addColumn<QByteArray>("content");
    QTest::addColumn<QString>("error");
    QTest::newRow("empty") << QByteArray() << "File 'a.cfg' is empty.";
    QTest::newRow("no type") << QByteArray("<Root/>")
                             << "No document type section found in file 'a.cfg' is empty.";
    QTest::newRow("another type") << QByteArray("<!DOCTYPE html><Root/>") << "Document type is not SdbCfg.";
    QTest::newRow("another root") << QByteArray("<!DOCTYPE SdbCfg><Cfg/>")
                                  << "No Root element found in file 'a.cfg' is empty.";
    QTest::newRow("declaration, comment, longer type")
        << QByteArray("<?xml version=\"1.0\"?>\n<!-- -->\n<!DOCTYPE MySdbCfg2>\n\n<Root/>") << "";
    QTest::newRow("broken off") << Document(Actions(expand) + Bus(data, bits)).chopped(20) << "";
    QTest::newRow("a wave without a name, an action without a result")
        << Document(R"(<Wave SignalId="99"/>)" + Actions(R"(<SdfAction Type="SwapBus" SrcId="99"/>)")) << "";
    QTest::newRow("an empty width is one bit")
        << Document(R"(<Wave SignalId="1" Name="clk" Width=""/>)") << "";
}

void KorvanCfgCheckTest::ReadsTheDocument()
{
    QFETCH(QByteArray, content);
    QFETCH(QString, error);
    QString found = "left over";
    QCOMPARE(CfgCheck().ValidCfg(edited, content, "a.cfg", &found), error.isEmpty());
    QCOMPARE(found, error);
}

void KorvanCfgCheckTest::HandsOutTheActions()
{
    CfgCheck check;
    const QByteArray renamed = Bus(R"(SignalId="40" Name="p" SdfName="pair[1..0]" Width="2")", pairBits);
    QVERIFY(
        check.ValidCfg(captured, Document(Actions(expand + create) + Bus(data, bits) + renamed), "a.cfg"));
    const QList<CfgAction> &actions = check.getActionList();
    QCOMPARE(actions.size(), 2);
    QCOMPARE(actions[0].type, CfgAction::ExpandBus);
    QCOMPARE(actions[0].srcIds, QList<quint32>{7});
    QCOMPARE(actions[0].dstIds, (QList<quint32>{20, 21, 22, 23}));
    QCOMPARE(actions[1].type, CfgAction::CreateBus);
    QCOMPARE(actions[1].newBusName, "p");
}

QTEST_APPLESS_MAIN(KorvanCfgCheckTest)
#include "korvan_cfg_check_test.moc"
