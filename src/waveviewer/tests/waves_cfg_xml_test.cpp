/*
 * Rows of waves, bus edits and view settings are turned into XML and back here, to pin down what
 * the writer leaves out and what the reader tolerates or refuses. Writing tests put what Stored()
 * gives into a WavesCfgContent and check the text or what comes back from it; reading tests feed
 * in literal documents. Defaults come from a settings singleton shared by the whole process, so
 * init() has to reset it before each test.
 */
#include "waveviewer/model/waves_cfg_xml.h"

#include "waveviewer/model/korvan_persistent_settings.h"
#include "waveviewer/model/wave_cfg.h"

#include <QTest>

class WavesCfgXmlTest : public QObject
{
    Q_OBJECT

private slots:
    // Qt Test calls this before each test function and data row. Without it, the default height of
    // 30 set in one test would still hold in the later ones.
    void init();
    void WritesOnlyWhatDiffersFromTheDefaults();
    void ReadsWhatItWrote();
    void KeepsHeightsWhenTheDefaultChanges();
    void ReadsWhatOthersWrote();
    void LeavesOutEditsThatNobodyNeeds();
    void RefusesBrokenDocuments_data();
    void RefusesBrokenDocuments();

private:
    // Both names start out equal and the width is 1 unless given, two cases in which the writer
    // leaves the attribute out.
    static std::unique_ptr<WaveCfg> Wave(quint32 signalId, const QString &name, quint32 width = 1)
    {
        auto wave = std::make_unique<WaveCfg>();
        wave->setSignalId(signalId);
        wave->setName(name);
        wave->setSdfName(name);
        wave->setWidthInBits(width);
        return wave;
    }
};

void WavesCfgXmlTest::init()
{
    KorvanPersistentSettings::GetInstance()->clear();
    KorvanPersistentSettings::GetInstance()->ApplySettings();
}

void WavesCfgXmlTest::WritesOnlyWhatDiffersFromTheDefaults()
{
    const std::unique_ptr<WaveCfg> bus = Wave(9, "data", 2);
    bus->addChild(Wave(4, "data[1]"));
    // Renaming makes the name differ from the SDF name, so SdfName is expected for the bus but not
    // for its child.
    bus->setName("Data <in>");
    bus->setRadix(3);
    bus->setNameColor(QColor(0, 0, 255, 128));
    WavesCfgContent content;
    content.lastSample = 99;
    content.actions = {{SdfAction::ExpandBus, {9}, {3, 4}}};
    content.rows = {bus->Stored()};
    content.hiddenWaves = {Wave(3, "data[0]")->Stored()};
    // ShortSignalNames is written even when false, while a FirstSample of 0 is left out. The
    // colour is red, green, blue, alpha. A single id goes into SrcId, several into DstIds.
    const QByteArray expected = R"(<!DOCTYPE SdbCfg>
<Root>
 <Global ShortSignalNames="0" LastSample="99"/>
 <SdfActionList>
  <SdfAction Type="ExpandBus" SrcId="9" DstIds="3,4"/>
 </SdfActionList>
 <Wave Name="Data &lt;in&gt;" NameColor="0,0,255,128" SignalId="9" SdfName="data" Width="2" Radix="3">
  <Wave Name="data[1]" SignalId="4"/>
 </Wave>
 <HiddenWaves>
  <Wave Name="data[0]" SignalId="3"/>
 </HiddenWaves>
</Root>
)";
    QCOMPARE(QString(WavesCfgToXml(content)), QString(expected));
}

void WavesCfgXmlTest::ReadsWhatItWrote()
{
    const std::unique_ptr<WaveCfg> wave = Wave(9, "data", 8);
    // Tab and line break must be written as character references, because an XML parser turns raw
    // ones in an attribute into spaces.
    wave->setName(QString("\u00e9\t\"&\n\x01") + QChar(0xD800));
    wave->setHeight(40);
    wave->setExpanded(true);
    wave->setRadix(5);
    wave->setAnalog(true);
    wave->setSwappedBus(true);
    wave->setValueColor(Qt::yellow);
    wave->setWaveColor(Qt::red);
    // 2^64 - 1 would not survive a detour through a double, which rounds it up.
    wave->setCfgAnalogWave({false, 5, ~quint64(0), 2});
    GroupCfg group;
    group.setName("group");
    // The group owns the wave that New() returns; the original stays here for the comparison of
    // the analog settings below.
    group.addChild(wave->New());
    group.addChild(std::make_unique<SeparatorCfg>());

    const std::optional<WavesCfgContent> read =
        WavesCfgFromXml(WavesCfgToXml({true, 5, 70, "us", {}, {group.Stored()}, {}}));
    QVERIFY(read);
    QVERIFY(read->shortSignalNames);
    QCOMPARE(read->firstSample, 5u);
    QCOMPARE(read->lastSample, 70u);
    QCOMPARE(read->viewerUnit, "us");
    QCOMPARE(read->rows.size(), 1);
    const StoredRow &readGroup = *read->rows.first();
    QCOMPARE(readGroup.type, quint32(CfgObject::Group));
    QCOMPARE(readGroup.children.size(), 2);
    QCOMPARE(readGroup.children[1]->type, quint32(CfgObject::Separator));

    const CfgRow &row = readGroup.children[0]->row;
    QCOMPARE(row.name, "\u00e9\t\"&\n?"); // no document may hold the last two characters
    QCOMPARE(row.sdfName, "data");
    QCOMPARE(row.height, 40u);
    QVERIFY(row.expanded && row.analog && row.swappedBus);
    QCOMPARE(row.widthInBits, 8u);
    QCOMPARE(row.radix, 5u);
    QCOMPARE(row.valueColor, QColor(Qt::yellow));
    QCOMPARE(row.waveColor, QColor(Qt::red));
    QVERIFY(row.analogWave == wave->getCfgAnalogWave());
}

void WavesCfgXmlTest::KeepsHeightsWhenTheDefaultChanges()
{
    const std::unique_ptr<WaveCfg> wave = Wave(1, "clk"); // as high as the default at first
    // The order matters: the wave already holds 18, so its height now differs from the default and
    // must come back as 18, not 30.
    KorvanPersistentSettings::GetInstance()->setDefaultWaveHeight(30);
    const std::optional<WavesCfgContent> read =
        WavesCfgFromXml(WavesCfgToXml({false, 0, 0, "", {}, {wave->Stored()}, {}}));
    QCOMPARE(read->rows.first()->row.height, 18u);
}

void WavesCfgXmlTest::ReadsWhatOthersWrote()
{
    const std::optional<WavesCfgContent> read = WavesCfgFromXml(R"(<Anything>
        <Unknown><Wave Name="inside"/></Unknown>
        <SdfActionList>
          <SdfAction Type="CreateBus" SrcIds=",3,,5" DstId="9"/><SdfAction Type="expandbus" SrcId="1" DstIds="2"/>
        </SdfActionList>
        <Wave Name="a" SignalId="x" Width="x" Expanded="true" NameColor="0,0,300,255"><Bit Name="b"/></Wave>
        <HiddenWaves><Wave Name="old"/></HiddenWaves>
        <Separator Name="line"><Wave Name="c"/></Separator>
        <HiddenWaves><Group/><Wave Name="d"><Wave Name="e"/></Wave></HiddenWaves>
        <Global ShortSignalNames="1" FirstSample="7"/><Global FirstSample="8"/>
      </Anything>)");
    QVERIFY(read);
    QCOMPARE(read->actions.size(), 1);
    // Empty entries in ",3,,5" are skipped. The second action is dropped because its type differs
    // in case from "ExpandBus".
    QCOMPARE(read->actions.first(), (SdfAction{SdfAction::CreateBus, {3, 5}, {9}}));
    QVERIFY(read->shortSignalNames);
    // A repeated Global changes only what it names: the first sample goes from 7 to 8, but the
    // short names stay on.
    QCOMPARE(read->firstSample, 8u);

    // The wave inside the unknown element does not count as a row.
    QCOMPARE(read->rows.size(), 2);
    const CfgRow &row = read->rows[0]->row;
    // Numbers that can't be read become 0, even for the width. Flags need "1", so "true" counts as
    // off, and a colour part of 300 makes the whole colour invalid.
    QCOMPARE(row.signalId, 0u);
    QCOMPARE(row.widthInBits, 0u);
    QVERIFY(!row.expanded);
    QVERIFY(!row.nameColor.isValid());
    QCOMPARE(read->rows[0]->children.first()->row.name, "b");
    QCOMPARE(read->rows[1]->row.name, "line");
    QVERIFY(read->rows[1]->children.isEmpty());
    // The second HiddenWaves replaces the first, so "old" is gone. Its group is passed over, and
    // "d" loses its child.
    QCOMPARE(read->hiddenWaves.size(), 1);
    QCOMPARE(read->hiddenWaves.first()->row.name, "d");
    QVERIFY(read->hiddenWaves.first()->children.isEmpty());
}

void WavesCfgXmlTest::LeavesOutEditsThatNobodyNeeds()
{
    WavesCfgContent content;
    const SdfAction expand{SdfAction::ExpandBus, {6}, {20, 21}};
    const SdfAction create{SdfAction::CreateBus, {20, 2}, {22}}; // uses a bit that no row shows
    const SdfAction unused{SdfAction::SwapBus, {7}, {23}};
    content.actions = {expand, unused, create};
    content.rows = {Wave(22, "bus", 2)->Stored()};
    // Need is followed backwards: row 22 needs the edit that creates it, which takes wave 20 from
    // the expanded bus 6. Nothing leads to 23. The edits kept stay in their order, as the bit must
    // exist before it is used.
    QCOMPARE(WavesCfgFromXml(WavesCfgToXml(content))->actions, QList({expand, create}));
    content.rows.clear();
    QVERIFY(!WavesCfgToXml(content).contains("SdfActionList"));
}

void WavesCfgXmlTest::RefusesBrokenDocuments_data()
{
    QTest::addColumn<QByteArray>("document");
    QTest::newRow("empty") << QByteArray();
    QTest::newRow("breaks off") << QByteArray("<Root><Wave Name='a' SignalId='1'/>");
    QTest::newRow("more after the end") << QByteArray("<Root><Wave Name='a' SignalId='1'/></Root><Root/>");
    // Enough levels to exhaust the stack of a reader that recurses for each one; it has to return
    // a failure instead.
    QTest::newRow("endless nesting") << QByteArray("<Root>" + QByteArray("<Group>").repeated(200000));
}

void WavesCfgXmlTest::RefusesBrokenDocuments()
{
    QFETCH(QByteArray, document);
    // A row that was complete before the error must not be handed out either, so the result is
    // empty as a whole.
    QVERIFY(!WavesCfgFromXml(document));
}

// The class with Q_OBJECT is defined in this source file, so the output of moc has to be included
// after it, or its meta object would be missing.
QTEST_MAIN(WavesCfgXmlTest)
#include "waves_cfg_xml_test.moc"
