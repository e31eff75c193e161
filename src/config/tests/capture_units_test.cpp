#include "capturetypes/netlist_signal.h"
#include "config/insertion/cfg_db_core_insertion.h"
#include "foundation/text/xml_element.h"

#include <QTest>

namespace
{

RuvirPtr AddProbe(CfgDBProbesDictionary &probes, const QString &name, int width)
{
    NetlistSignal net;
    net.SetName(name);
    net.SetWidth(width);
    return probes.AddNetlistSignal(net);
}

CfgDBCaptureUnitSignal *AddSignal(CfgDBDataGroup &group, const RuvirPtr &probe, bool data, bool trigger)
{
    auto signal = std::make_unique<CfgDBCaptureUnitSignal>();
    signal->SetRuvir(probe);
    signal->SetIsData(data);
    signal->SetIsTrigger(trigger);
    return group.AddRuvir(std::move(signal));
}

XmlElement Parse(const QString &text) { return XmlElement::Root(text.toUtf8()); }

CfgDBCaptureUnit &FirstUnit(CfgDBCoreInsertion &core) { return *core.CaptureUnits()->CaptureUnitByIndex(0); }

} // namespace

using Change = std::function<void(CfgDBCoreInsertion &)>;
Q_DECLARE_METATYPE(Change)

class CaptureUnitsTest : public QObject
{
    Q_OBJECT

private slots:
    void GivesProbesTheirIds()
    {
        CfgDBProbesDictionary probes;
        probes.DocToCfg(Parse("<P><Ruvir Id=\"10\" Name=\"a\"/><Ruvirs Id=\"3\" Name=\"b\" Width=\"x\"/>"
                              "<ruvir Id=\"20\"/></P>"));
        QCOMPARE(probes.Ruvir(10)->Width(), 1);
        QCOMPARE(probes.Ruvir(3)->Width(), 0);
        QVERIFY(!probes.Ruvir(20));
        QCOMPARE(AddProbe(probes, "c", 4)->Id(), 11);
        QCOMPARE(AddProbe(probes, "c", 4)->Id(), 11);
        QCOMPARE(AddProbe(probes, "c", 5)->Id(), 12);
        QCOMPARE(probes.Ruvir("c", 0)->Id(), 12);
        QVERIFY(!probes.Ruvir("c", 4));
        probes.CleanUp({3, 99});
        QVERIFY(!probes.Ruvir("c", 0));
        QCOMPARE(AddProbe(probes, "d", 1)->Id(), 13); // no id comes back
        probes.Reset();
        QCOMPARE(AddProbe(probes, "d", 1)->Id(), 0);

        probes.DocToCfg(Parse("<P><Ruvir Id=\"2147483647\"/></P>")); // no id lies above this one
        const int id = AddProbe(probes, "e", 1)->Id();
        QVERIFY(AddProbe(probes, "f", 1)->Id() != id);
        QCOMPARE(probes.Ruvir(id)->Name(), QString("e"));
    }

    void FindsTheOtherProbeOfAName()
    {
        CfgDBProbesDictionary probes;
        for (int width : {1, 2, 3})
            AddProbe(probes, "net", width);
        // Taking or renaming one that isn't found by the name changes nothing for the one that is.
        probes.Rename(0, "other");
        QCOMPARE(probes.Ruvir("net", 3)->Id(), 2);
        QCOMPARE(probes.TakeRuvir(2)->Name(), QString("net"));
        QCOMPARE(probes.Ruvir("net", 2)->Id(), 1);
        QVERIFY(!probes.TakeRuvir(2));
        probes.Rename(1, "third");
        QVERIFY(!probes.Ruvir("net", 0));
        QCOMPARE(probes.Ruvir("other", 0)->Id(), 0);
    }

    void FindsTheProbeNamedLastAfterACleanUp()
    {
        CfgDBProbesDictionary probes;
        for (const char *name : {"first", "net", "unused"})
            AddProbe(probes, name, 1);
        probes.Rename(0, "net");
        probes.CleanUp({0, 1});
        QCOMPARE(probes.Ruvir("net", 1)->Id(), 0);
    }

    void KeepsTheAddressesOfProbes()
    {
        CfgDBProbesDictionary probes;
        const RuvirPtr kept = AddProbe(probes, "kept", 1);
        AddProbe(probes, "gone", 1);
        CfgDBProbesDictionary edited = probes;
        QVERIFY(edited == probes);
        QVERIFY(edited.Ruvir(0) != kept);
        edited.Rename(0, "renamed");
        edited.TakeRuvir(1);
        AddProbe(edited, "new", 8);
        QVERIFY(!(edited == probes));
        probes.UpdateToDictionary(edited);
        QVERIFY(edited == probes);
        QCOMPARE(probes.Ruvir("renamed", 1), kept);
        QVERIFY(!probes.Ruvir("kept", 0) && !probes.Ruvir("gone", 0));
        QCOMPARE(AddProbe(probes, "next", 1)->Id(), 3);
    }

    void RecordsTheWidthsOfADataGroup()
    {
        CfgDBProbesDictionary probes;
        CfgDBDataGroup group;
        AddSignal(group, AddProbe(probes, "a", 16), true, true);
        AddSignal(group, AddProbe(probes, "b", 8), true, false);
        AddSignal(group, AddProbe(probes, "c", 1), true, true);
        QCOMPARE(group.NrOfDataProbes(), 25);
        QCOMPARE(group.NrOfTriggerProbes(), 17);
        QCOMPARE(group.RuvirOffset(2), 24);
        QCOMPARE(group.RuvirOffset(3), -1);
        group.RemoveRuvir(0);
        QCOMPARE(group.NrOfDataProbes(), 9);
        QCOMPARE(group.NrOfTriggerProbes(), 1);

        group.Ruvir(0)->SetIsTrigger(true);
        QCOMPARE(group.NrOfTriggerProbes(), 1);
        group.UpdateProbesFromSignalList();
        QCOMPARE(group.NrOfTriggerProbes(), 9);

        AddSignal(group, probes.Ruvir(1), false, false);
        QList<int> ids = {2};
        group.AllRuvirIds(ids);
        QCOMPARE(ids, QList<int>({2, 1, 1}));
        QVERIFY(!group.Ruvir(3));
    }

    void NumbersCaptureUnits()
    {
        CfgDBCoreInsertion core;
        CfgDBCaptureUnits &units = *core.CaptureUnits();
        for (int id : {1, 2, 3})
            QCOMPARE(units.AddCaptureUnit(true)->Id(), id);
        units.RemoveCaptureUnit(units.CaptureUnitById(3));
        const CfgDBCaptureUnit *const last = units.AddCaptureUnit(false);
        QCOMPARE(last->Name(), QString("Capture Unit 4"));
        QCOMPARE(last->Index(), 2);
        QCOMPARE(units.CaptureUnitIndexByName("Capture Unit 4"), 2);
        QVERIFY(!units.CaptureUnitByIndex(-1) && !units.CaptureUnitByIndex(3));

        CfgDBCoreInsertion copy = core;
        QVERIFY(copy == core);
        copy.SetIpType(CfgDBCoreInsertion::ExtendedWidthIp);
        QCOMPARE(copy.CaptureUnits()->CaptureUnitByIndex(2)->IpType(), 1); // of the copy, not of the original
        QCOMPARE(copy.CaptureUnits()->CaptureUnitByIndex(2)->Index(), 2);
        QCOMPARE(copy.CaptureUnits()->AddCaptureUnit(false)->Id(), 5);

        while (units.NrOfCaptureUnits() > 0)
            units.RemoveCaptureUnit(units.CaptureUnitByIndex(0));
        QCOMPARE(units.AddCaptureUnit(false)->Id(), 1);
    }

    void ComparesForTheCoreCache_data()
    {
        QTest::addColumn<Change>("change");
        QTest::addColumn<bool>("compatible");
        const auto row = [](const char *name, bool compatible, const Change &change) {
            QTest::newRow(name) << change << compatible;
        };
        row("sampling frequency", true, [](auto &core) { FirstUnit(core).SetSamplingFrequency(5); });
        row("cross-triggering frequency", true,
            [](auto &core) { core.CaptureUnits()->SetCrossTriggeringFrequency(5); });
        row("name of a data group", true,
            [](auto &core) { FirstUnit(core).DataGroupByIndex(0)->SetName("renamed"); });
        row("engineering change", true, [](auto &core) { core.SetEcoId(1); });
        row("cross-triggering", false,
            [](auto &core) { core.CaptureUnits()->SetCrossTriggeringEnable(true); });
        row("kind of core", false, [](auto &core) { core.SetIpType(CfgDBCoreInsertion::ExtendedWidthIp); });
        row("memory", false, [](auto &core) { FirstUnit(core).SetFifoDepth(2048); });
        row("another data group", false, [](auto &core) { FirstUnit(core).AddDataGroup(); });
        row("one signal less", false,
            [](auto &core) { FirstUnit(core).DataGroupByIndex(0)->RemoveRuvir(0); });
    }

    void ComparesForTheCoreCache()
    {
        QFETCH(Change, change);
        CfgDBProbesDictionary probes;
        CfgDBCoreInsertion core;
        AddSignal(*core.CaptureUnits()->AddCaptureUnit(true)->DataGroupByIndex(0), AddProbe(probes, "a", 4),
                  true, true);
        CfgDBCoreInsertion other = core;
        change(other);
        QVERIFY(!(other == core));
        QTEST(other.InsertionCompatible(core), "compatible");
    }

    void LeavesTheEcoFlowToEachCopy()
    {
        CfgDBCoreInsertion core;
        CfgDBCoreInsertion other = core;
        other.EcoFlow()->setBitstreamFileName("other.bit");
        QVERIFY(other == core);
        other = core;
        QCOMPARE(other.EcoFlow()->getBitstreamFileName(), QString("other.bit"));
    }

    void LimitsTheProbes()
    {
        CfgDBProbesDictionary probes;
        CfgDBCoreInsertion core;
        CfgDBCaptureUnit &unit = *core.CaptureUnits()->AddCaptureUnit(false);
        for (const auto &[data, trigger] : {std::pair{16, 8}, std::pair{40, 12}}) {
            CfgDBDataGroup &group = *unit.AddDataGroup();
            AddSignal(group, AddProbe(probes, "t", trigger), true, true);
            AddSignal(group, AddProbe(probes, "d", data - trigger), true, false);
        }
        unit.UpdateNrOfProbes();
        QCOMPARE(unit.NrOfDataProbes(), 40);
        QCOMPARE(unit.NrOfTriggers(), 12);
        QCOMPARE(unit.NrOfDataOnlyProbes(), 28);

        QCOMPARE(unit.MaxNrOfProbes(), 2048);
        unit.SetExtendedSamplingFrequency(true);
        QCOMPARE(unit.MaxNrOfTriggers(), 1024);

        core.SetIpType(CfgDBCoreInsertion::ExtendedWidthIp);
        core.LinkSettings()->RefClockSettings()->SetLineRate(10'000'000'000);
        for (int lane : {2, 3})
            core.LinkSettings()->UpstreamSettings()->SetTransceiverEnable(lane, false);
        int min = 0;
        int max = 0;
        unit.ExtendedWidthIpDataRange(min, max);
        QCOMPARE(unit.MaxNrOfProbes(), 16372);
        QCOMPARE(min, 116);
        QCOMPARE(max, 16372);
        QCOMPARE(CfgDBCaptureUnit().MaxNrOfProbes(), -1);
    }

    void LimitsStreaming_data()
    {
        QTest::addColumn<int>("ipType");
        QTest::addColumn<int>("lanes");
        QTest::addColumn<quint64>("lineRate");
        QTest::addColumn<int>("probes");
        QTest::addColumn<quint32>("frequency");
        QTest::addColumn<QList<qint64>>("clocks");
        QTest::addColumn<QList<qint64>>("mostProbes");
        using List = QList<qint64>;
        constexpr quint32 MHz = 1'000'000;
        const auto row = [](const char *name, int ipType, int lanes, quint64 lineRate, int probes,
                            quint32 frequency, const List &clocks, const List &mostProbes) {
            QTest::newRow(name) << ipType << lanes << lineRate << probes << frequency << clocks << mostProbes;
        };
        row("one lane", 0, 1, 12'500'000'000, 100, 100 * MHz, {96899224, 110619469, 110619469, 119047619},
            {96, 112, 112, 112});
        row("four lanes", 0, 4, 12'500'000'000, 512, 200 * MHz, {96899224, 96899224, 96899224, 96899224},
            {128, 192, 240, 240});
        row("narrow lane", 0, 1, 6'600'000'000, 16, 50 * MHz, {412500000, 412500000, 412500000, 412500000},
            {128, 128, 128, 128});
        row("wider lane", 0, 1, 6'600'000'001, 16, 50 * MHz, {200000000, 388235294, 0, 388235294},
            {128, 128, 128, 128});
        row("no probes", 0, 1, 12'500'000'000, 0, 100 * MHz, {-1, -1, -1, -1}, {96, 112, 112, 112});
        row("no clock", 0, 1, 12'500'000'000, 100, 0, {96899224, 110619469, 110619469, 119047619},
            {-1, -1, -1, -1});
        row("extended width", 1, 4, 12'500'000'000, 1000, 25 * MHz, {32552083, 0, 0, 0}, {1000, 0, 0, 0});
        row("extended width, too fast", 1, 4, 12'500'000'000, 1000, 100 * MHz, {32552083, 0, 0, 0},
            {0, 0, 0, 0});
    }

    void LimitsStreaming()
    {
        QFETCH(int, ipType);
        QFETCH(int, lanes);
        QFETCH(quint64, lineRate);
        QFETCH(int, probes);
        QFETCH(quint32, frequency);
        CfgDBCoreInsertion core;
        core.SetIpType(CfgDBCoreInsertion::IpTypes(ipType));
        CfgDBCaptureUnit &unit = *core.CaptureUnits()->AddCaptureUnit(false);
        unit.CalcStreamingLimits(lanes, lineRate, probes, frequency);
        QList<qint64> clocks;
        QList<qint64> mostProbes;
        for (int index = 0; index < 4; ++index) {
            const CfgDBStreaming::Config config = CfgDBStreaming::ConfigFromIndex(index);
            clocks.append(unit.GetCfgDBStreaming()->getMaxUserClock(config));
            mostProbes.append(unit.GetCfgDBStreaming()->getMaxProbes(config));
        }
        QTEST(clocks, "clocks");
        QTEST(mostProbes, "mostProbes");
    }

    void ProposesAConfiguration_data()
    {
        QTest::addColumn<int>("usable"); // a bit for each configuration
        QTest::addColumn<int>("wanted");
        QTest::addColumn<int>("proposal");
        QTest::newRow("itself") << 0b1111 << 2 << 2;
        QTest::newRow("next above") << 0b1011 << 2 << 3;
        QTest::newRow("plain one before the one below") << 0b0011 << 2 << 0;
        QTest::newRow("one below") << 0b0010 << 3 << 1;
        QTest::newRow("two below") << 0b0110 << 3 << 2;
        QTest::newRow("none") << 0 << 1 << 1;
    }

    void ProposesAConfiguration()
    {
        QFETCH(int, usable);
        QFETCH(int, wanted);
        QFETCH(int, proposal);
        CfgDBStreaming streaming;
        for (int index = 0; index < 4; ++index)
            streaming.setMaxUserClock(CfgDBStreaming::ConfigFromIndex(index), usable >> index & 1 ? -1 : 0);
        const CfgDBStreaming::Config config = CfgDBStreaming::ConfigFromIndex(wanted);
        CfgDBStreaming::Config found;
        QCOMPARE(
            streaming.ValidConfig(config.linkBandwidthOptimization, config.extendedSamplingFrequency, &found),
            wanted == proposal);
        QCOMPARE(found.Index(), proposal);
    }

    void ReadsDamagedCounts_data()
    {
        QTest::addColumn<QString>("stored");
        QTest::addColumn<int>("count");
        QTest::newRow("too many") << "2000000000" << 16;
        QTest::newRow("negative") << "-1" << 0;
        QTest::newRow("fewer than there are") << "1" << 1;
    }

    void ReadsDamagedCounts()
    {
        QFETCH(QString, stored);
        CfgDBCoreInsertion core;
        CfgDBCaptureUnit &unit = *core.CaptureUnits()->AddCaptureUnit(false);
        unit.DocToCfg(
            Parse(QString("<CaptureUnit><Data NrOfDataGroups=\"%1\"/><DataGroups><DataGroup Name=\"a\"/>"
                          "<DataGroup Name=\"b\"/></DataGroups></CaptureUnit>")
                      .arg(stored)),
            {});
        QTEST(unit.NrOfDataGroups(), "count");
        QCOMPARE(unit.DataGroupIndex("a"), unit.NrOfDataGroups() > 0 ? 0 : -1);
        QCOMPARE(unit.FifoDepth(), 0);
    }
};

QTEST_GUILESS_MAIN(CaptureUnitsTest)
#include "capture_units_test.moc"
