#include "config/link/cfg_db_link_settings.h"
#include "foundation/tests/standins/test_files.h"
#include "foundation/text/xml_element.h"
#include "fpga/catalogue/fpga_db.h"

#include <QTest>
#include <QXmlStreamWriter>

namespace
{

XmlElement Parse(const QString &text) { return XmlElement::Root(text.toUtf8()); }

CfgDBLinkSettings ReadBack(const CfgDBLinkSettings &settings)
{
    QString text;
    QXmlStreamWriter xml(&text);
    settings.CfgToDoc(xml);
    CfgDBLinkSettings again;
    again.DocToCfg(Parse(text));
    return again;
}

} // namespace

using Change = std::function<void(CfgDBLinkSettings &)>;
Q_DECLARE_METATYPE(Change)

class LinkSettingsTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        FpgaDb::GetInstance()->ReadFpgaDb(InProject("src/config/tests/projects/devices.xml"));
    }

    void KnowsTheSwingsOfEachTransceiver_data()
    {
        QTest::addColumn<int>("series"); // a bit each for UltraScale, UltraScale+ and Versal
        QTest::addColumn<QString>("type");
        QTest::addColumn<int>("count");
        QTest::addColumn<int>("defaultSwing");
        QTest::newRow("7 series GTP") << 0 << "GTP" << 16 << 959;
        QTest::newRow("7 series GTX") << 0 << "GTX" << 16 << 924;
        QTest::newRow("7 series GTH") << 0 << "GTH" << 16 << 924;
        QTest::newRow("UltraScale GTH") << 1 << "GTH" << 16 << 950;
        QTest::newRow("UltraScale GTY") << 1 << "GTY" << 32 << 933;
        QTest::newRow("UltraScale+ GTH") << 2 << "GTH" << 16 << 963;
        QTest::newRow("UltraScale+ GTY") << 2 << "GTY" << 32 << 950;
        QTest::newRow("Versal GTM") << 4 << "GTM" << 32 << 780;
        QTest::newRow("Versal before UltraScale+") << 6 << "GTYP" << 32 << 780;
        QTest::newRow("none such") << 1 << "GTP" << 0 << 0;
    }

    void KnowsTheSwingsOfEachTransceiver()
    {
        QFETCH(int, series);
        QFETCH(QString, type);
        QFETCH(int, defaultSwing);
        AdvancedTransceiverSettings settings;
        settings.SelectUltraScaleAndMgt(series & 1, series & 2, series & 4, type);
        const QList<int> swings = settings.GetTxDiffCtrlValues();
        QTEST(int(swings.size()), "count");
        QVERIFY(std::ranges::is_sorted(swings));
        QVERIFY(swings.isEmpty() || swings.contains(defaultSwing));
        QCOMPARE(settings.TxDiffCtrlDefault(), defaultSwing);
        QCOMPARE(settings.GetTxDiffCtrl(3), defaultSwing);
    }

    void SetsTheSwingOfALane()
    {
        AdvancedTransceiverSettings settings;
        settings.SelectUltraScaleAndMgt(true, false, false, "GTH");
        settings.SetEnable(true);
        QCOMPARE(settings.SetTxDiffCtrl(0, 170), 0);
        QCOMPARE(settings.SetTxDiffCtrl(0, 171), -1);
        QCOMPARE(settings.SetTxDiffCtrl(4, 171), -1);
        QCOMPARE(settings.SetTxDiffCtrl(4, 170), -2);
        QCOMPARE(settings.GetTxDiffCtrl(4), -1);
        QCOMPARE(settings.GetTxDiffCtrlEncoded(0, 5), QString("00000"));
        QCOMPARE(settings.GetTxDiffCtrlEncoded(1, 5), QString("01100"));
        QCOMPARE(settings.GetTxDiffCtrlEncoded(4, 5), QString());
        settings.SelectUltraScaleAndMgt(true, false, false, "GTH"); // nothing new
        QCOMPARE(settings.GetTxDiffCtrl(0), 170);
        settings.SelectUltraScaleAndMgt(true, false, false, "GTP"); // no table, and the default of before
        QCOMPARE(settings.GetTxDiffCtrl(0), 950);
        QCOMPARE(settings.TxDiffCtrlDefaultEncoded(4), QString("00-1"));
    }

    void ForgetsTheSwingsWhenOff()
    {
        AdvancedTransceiverSettingsUpstream a;
        a.SelectUltraScaleAndMgt(false, true, false, "GTY");
        AdvancedTransceiverSettingsUpstream b = a;
        a.SetEnable(true);
        a.SetTxDiffCtrl(2, 1040);
        b.SetEnable(true);
        QVERIFY(!(a == b));
        a.SetEnable(false);
        QCOMPARE(a.GetTxDiffCtrl(2), 950);
        b.SetEnable(false);
        QVERIFY(a == b);
        a.setInsertVio(true);
        QVERIFY(!(a == b));
    }

    void ChoosesTheDataWidths_data()
    {
        QTest::addColumn<QString>("type");
        QTest::addColumn<quint64>("lineRate");
        QTest::addColumn<int>("inside");
        QTest::addColumn<int>("outside");
        QTest::newRow("GTP") << "GTP" << quint64(6'600'000'001) << 16 << 64;
        QTest::newRow("GTH") << "GTH" << quint64(16'375'000'000) << 32 << 64;
        QTest::newRow("GTY, slow") << "GTY" << quint64(6'600'000'000) << 32 << 32;
        QTest::newRow("GTY") << "GTY" << quint64(6'600'000'001) << 64 << 64;
        QTest::newRow("GTY, fast") << "GTY" << quint64(16'375'000'001) << 64 << 128;
    }

    void ChoosesTheDataWidths()
    {
        QFETCH(QString, type);
        QFETCH(quint64, lineRate);
        CfgDBLinkSettingsUpstream link;
        link.SetMgtType(type);
        QTEST(link.MgtInternalDataWidth(lineRate), "inside");
        QTEST(link.MgtUserDataWidth(lineRate), "outside");
    }

    void CountsLanes()
    {
        CfgDBLinkSettingsUpstream upstream;
        upstream.SetTransceiverEnable(3, false);
        QCOMPARE(upstream.TransceiverEnable(), QList<bool>({true, true, true, false}));
        QCOMPARE(upstream.MemoryUnitWidth(), 48);
        for (int lane : {0, 1, 2})
            upstream.SetTransceiverEnable(lane, false);
        QCOMPARE(upstream.MemoryUnitWidth(), 16);

        CfgDBLinkSettingsDownstream downstream;
        QCOMPARE(downstream.NrTransceiverLinks(), 1);
        downstream.SetLinkType(CfgDBLinkSettingsDownstream::I2CLink);
        QCOMPARE(downstream.NrTransceiverLinks(), 0);
    }

    void TellsFamiliesApart_data()
    {
        QTest::addColumn<QString>("family");
        QTest::addColumn<QString>("folder");
        QTest::addColumn<QString>("wrapper");
        QTest::newRow("none") << ""
                              << "7serie"
                              << "\"\"";
        QTest::newRow("Zynq") << "Zynq-7000 - Automotive"
                              << "7serie"
                              << "\"\"";
        QTest::newRow("UltraScale+") << "Kintex UltraScale+ - Defense-grade"
                                     << "ultrascale"
                                     << "\"\"";
        QTest::newRow("Versal") << "Versal AI Edge - Automotive"
                                << "versal"
                                << "\"VERSAL_AI_EDGE\"";
        QTest::newRow("Versal sample") << "Versal Prime ES2"
                                       << "versal"
                                       << "\"VERSAL_PRIME_ES2\"";
    }

    void TellsFamiliesApart()
    {
        QFETCH(QString, family);
        CfgDBFpgaType fpga;
        fpga.SetFamily(family);
        QTEST(fpga.DeviceFolder(), "folder");
        QTEST(fpga.WrapperDeviceFamily(), "wrapper");
        QVERIFY(!fpga.IsZynq7000());
        QVERIFY(!fpga.IsUltraScale());
        QVERIFY(!fpga.LowVoltage(nullptr));

        quint32 voltage = 0;
        fpga.SetFamily("Kintex-7 - Low Voltage");
        QVERIFY(fpga.LowVoltage(&voltage));
        QCOMPARE(voltage, 900u);
    }

    void FindsThePart()
    {
        CfgDBFpgaType fpga;
        QCOMPARE(fpga.SetPart("XC7K325Tffg900-2"), 0);
        QCOMPARE(fpga.Part(), QString("XC7K325Tffg900-2"));
        QCOMPARE(fpga.Package(), QString("ffg900"));
        QCOMPARE(fpga.SetPart("xc7k"), int(0x80010005));
        QCOMPARE(fpga.Part(), QString());
        QCOMPARE(fpga.GivenPart(), QString("xc7k"));
        QCOMPARE(fpga.Package(), QString("ffg900"));
    }

    void ReadsEverythingWithoutAPart()
    {
        const XmlElement element = Parse(R"(<LinkSettings>
            <Fpga Family="XA Artix" Part=""/><Upstream Bank="112" EnableMGT1="1"/><Connector/>
            <Downstream><TransceiverLink/></Downstream><RefClock RefClockShared="2"/></LinkSettings>)");
        CfgDBLinkSettings settings;
        QCOMPARE(settings.DocToCfg(element), -1);
        QCOMPARE(settings.FpgaType()->Family(), QString("Automotive Artix"));
        QCOMPARE(settings.UpstreamSettings()->TransceiverBank(), QString("112"));
        QCOMPARE(settings.UpstreamSettings()->NrTransceiverLinks(), 1);
        QCOMPARE(settings.Connector()->Type(), quint32(CfgDBConnector::Hdmi));
        QVERIFY(!settings.DownstreamSettings()->SymLink());
        QCOMPARE(settings.RefClockSettings()->Frequency(), 0.0);
        QVERIFY(!settings.RefClockSettings()->RefClockShared());
    }

    void ReadsThePartOfOlderFiles_data()
    {
        QTest::addColumn<QString>("package");
        QTest::addColumn<QString>("part");
        QTest::addColumn<QString>("givenPart");
        QTest::newRow("known") << "xc7k325t-ffg900"
                               << "xc7k325tffg900-2"
                               << "xc7k325tffg900-2";
        QTest::newRow("not in the database") << "xc7k325t-fbg676"
                                             << ""
                                             << "xc7k325tfbg676-2";
        QTest::newRow("no device") << "ffg900"
                                   << ""
                                   << "";
    }

    void ReadsThePartOfOlderFiles()
    {
        QFETCH(QString, package);
        CfgDBLinkSettings settings;
        QCOMPARE(settings.DocToCfg(Parse(QString("<LinkSettings><Fpga Family=\"Kintex-7\" Package=\"%1\" "
                                                 "SpeedGrade=\"2\"/></LinkSettings>")
                                             .arg(package))),
                 0);
        QTEST(settings.FpgaType()->Part(), "part");
        QTEST(settings.FpgaType()->GivenPart(), "givenPart");
    }

    void ComparesForTheCoreCache_data()
    {
        QTest::addColumn<Change>("change");
        QTest::addColumn<bool>("compatible");
        const auto row = [](const char *name, bool compatible, const Change &change) {
            QTest::newRow(name) << change << compatible;
        };
        row("scrambler", true, [](auto &link) { link.UpstreamSettings()->SetScrambleSync(true); });
        row("I2C pin", true, [](auto &link) { link.DownstreamSettings()->SetSclPin("A1"); });
        row("swings of the probe", true,
            [](auto &link) { link.DownstreamSettings()->AdvancedSettings()->SetEnable(true); });
        row("lanes", false, [](auto &link) { link.UpstreamSettings()->SetTransceiverEnable(3, false); });
        row("equaliser", false, [](auto &link) { link.DownstreamSettings()->SetEqualization(1); });
        row("rate of the link back", false,
            [](auto &link) { link.DownstreamSettings()->SetLinkRateDivision(2); });
        row("line rate", false, [](auto &link) { link.RefClockSettings()->SetLineRate(1); });
        row("connector", false, [](auto &link) { link.Connector()->SetType(0); });
        row("part", false, [](auto &link) { link.FpgaType()->SetPart("another"); });
    }

    void ComparesForTheCoreCache()
    {
        QFETCH(Change, change);
        CfgDBLinkSettings settings;
        settings.FpgaType()->SetPart("xc7k325tffg900-2");
        QVERIFY(ReadBack(settings) == settings);
        CfgDBLinkSettings other = settings;
        change(other);
        QVERIFY(!(other == settings));
        QTEST(other.InsertionCompatible(settings), "compatible");
    }

    void ComparesWithoutWhatOthersWorkOut()
    {
        CfgDBLinkSettings settings;
        CfgDBLinkSettings other = settings;
        other.UpstreamSettings()->SetUseQPllIP(true);
        QVERIFY(other == settings);
        other = settings;
        QVERIFY(other.UpstreamSettings()->UseQPllIP());
        other.Reset();
        QVERIFY(!other.UpstreamSettings()->UseQPllIP());
    }
};

QTEST_GUILESS_MAIN(LinkSettingsTest)
#include "link_settings_test.moc"
