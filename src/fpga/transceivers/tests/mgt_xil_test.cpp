#include "fpga/transceivers/mgt_cfg.h"
#include "fpga/transceivers/tests/sample_parts.h"

#include <QTest>
#include <thread>

namespace
{

constexpr quint64 GHz(double value) { return quint64(value * 1e9 + 0.5); }
constexpr quint64 MHz(double value) { return quint64(value * 1e6 + 0.5); }

using enum CfgDBLinkSettingsRefClock::XilPllTypes;

} // namespace

class MgtXilTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { AddSampleParts(); }

    void init()
    {
        settings = {};
        settings.UpstreamSettings()->SetUseQPllIP(false); // stays when settings are copied
        link.SetCfg(&settings);
    }

    void ChoosesTheModel_data()
    {
        QTest::addColumn<QString>("family");
        QTest::addColumn<QString>("part");
        QTest::addColumn<QString>("mgtType");
        QTest::addColumn<int>("pllType");
        QTest::addColumn<QString>("name");
        QTest::addColumn<quint64>("highestLineRate"); // from 156.25 MHz

        const auto row = [](const char *family, const char *part, const char *mgtType, int pllType,
                            const char *name, double gigahertz) {
            QTest::addRow("%s %s %s, PLL type %d", family, part, mgtType, pllType)
                << family << part << mgtType << pllType << name << GHz(gigahertz);
        };
        row("Artix-7", "sbg484-2", "GTP", ChannelPll, "QPLL", 6.25);
        row("Artix-7 - Low Voltage", "sbg484-2", "GTP", QuadPll, "QPLL", 3.75);
        row("Kintex-7", "ffg900-2", "GTX", ChannelPll, "CPLL", 6.25);
        row("Kintex-7", "ffg900-2", "GTX", QuadPll, "QPLL", 10.3125);
        row("Kintex-7", "fbg676-2", "GTX", QuadPll, "QPLL", 6.25);
        row("Virtex-7", "ffg900-3", "GTH", QuadPll, "QPLL", 12.5);
        row("Zynq-7000", "ffg900-2", "GTP", QuadPll, "QPLL", 6.25);
        row("Kintex UltraScale", "ffg900-1", "GTH", QuadPll, "QPLL", 12.5);
        row("Kintex UltraScale+", "ffg900-2", "GTY", QuadPll, "QPLL", 28.125);
        row("Virtex UltraScale+ HBM", "ffg900-2", "GTH", QuadPll, "QPLL", 28.125);
        row("Artix UltraScale+ - Automotive", "ffg900-2", "GTH", ChannelPll, "CPLL", 7.8125);
        row("Versal AI Edge - Automotive", "vsva2197-2", "GTYP", QuadPll, "LCPLL", 31.875);
        row("Versal Prime", "vsva2197-2", "GTY", ChannelPll, "RPLL", 12.5);
        row("Versal Premium", "vsva2197-1", "GTM", QuadPll, "LCPLL", 26.5625);
    }

    void ChoosesTheModel()
    {
        QFETCH(QString, family);
        QFETCH(QString, part);
        QFETCH(QString, mgtType);
        QFETCH(int, pllType);
        QFETCH(quint64, highestLineRate);
        SetDevice(settings, family, part, mgtType);
        settings.RefClockSettings()->SetXilPllType(pllType);
        settings.RefClockSettings()->SetFrequency(156.25e6);

        QCOMPARE(link.Init(), 0);
        QCOMPARE(link.LineRatesForRefClock().value(0),
                 highestLineRate); // also the first question after the start
        QVERIFY(link.IsValidLineRate(highestLineRate));
        QVERIFY(link.ValidFrequencies(highestLineRate).contains(MHz(156.25)));
        link.GetPllAttributes(MHz(156.25), highestLineRate);
        QTEST(link.GetPllName(), "name");
        PllParameters parameters;
        QCOMPARE(link.GetPllParams(MHz(156.25), highestLineRate, parameters), 0);
    }

    void AnswersNothingForDevicesWithoutAModel_data()
    {
        QTest::addColumn<QString>("family");
        QTest::addColumn<QString>("mgtType");
        QTest::newRow("no family") << ""
                                   << "GTX";
        QTest::newRow("family without transceivers") << "Spartan-7"
                                                     << "GTP";
        QTest::newRow("type of another series") << "Kintex-7"
                                                << "GTY";
        QTest::newRow("7-series type") << "Kintex UltraScale"
                                       << "GTX";
        QTest::newRow("no type") << "Kintex-7"
                                 << "";
    }

    void AnswersNothingForDevicesWithoutAModel()
    {
        SetDevice(settings, "Kintex-7", "ffg900-2", "GTX");
        QVERIFY(link.IsValidLineRate(GHz(6.25))); // the device before leaves nothing behind

        QFETCH(QString, family);
        QFETCH(QString, mgtType);
        SetDevice(settings, family, "ffg900-2", mgtType);
        ExpectNoAnswers();
    }

    void AnswersNothingWithoutSettings()
    {
        link.SetCfg(nullptr);
        ExpectNoAnswers();
    }

    void FindsTheFirstSetting()
    {
        SetDevice(settings, "Kintex-7", "ffg900-2", "GTX");
        settings.DownstreamSettings()->SetSymLink(false);
        PllParameters found;
        QCOMPARE(link.GetPllParams(MHz(156.25), GHz(6.25), found), 0);
        QCOMPARE(found.RefClkDiv, 1u);
        QCOMPARE(found.FbDiv, 4u);
        QCOMPARE(found.FbDiv45, 5u);
        QCOMPARE(found.VcoFreq, GHz(3.125));
        QCOMPARE(found.TxOutDiv, 1u);
        QCOMPARE(found.RxOutDiv, 4u); // the link runs back at 1.5625 Gb/s

        QCOMPARE(link.GetPllParams(MHz(156.25) + 1, GHz(6.25), found), 0);
        QCOMPARE(link.GetPllParams(MHz(156.25) + 2, GHz(6.25), found), -1);
        QCOMPARE(link.GetPllParams(MHz(156.25), 0, found), -1);

        settings.DownstreamSettings()->SetSymLink(true);
        settings.DownstreamSettings()->SetLinkRateDivision(2);
        QCOMPARE(link.GetPllParams(MHz(156.25), GHz(3.125), found), 0);
        QCOMPARE(found.TxOutDiv, 2u);
        QCOMPARE(found.RxOutDiv, 4u);
    }

    void ProbeReceivesWhatTheCoreSends()
    {
        MgtXil probe(MgtXil::Ruvir);
        probe.SetCfg(&settings);
        settings.DownstreamSettings()->SetLinkRateDivision(4);
        const auto attributes = probe.GetPllAttributes(MHz(156.25), GHz(6.25));
        QVERIFY(attributes);
        QCOMPARE(attributes->TxOutDivCode, quint16(2));
        QCOMPARE(attributes->RxOutDivCode, quint16(0));
        QCOMPARE(probe.GetDrpPacket(*attributes).size(), 4 * 7);
        QVERIFY(!settings.UpstreamSettings()->UseQPllRuvir());
    }

    void PrefersTheChannelsOwnPll()
    {
        SetDevice(settings, "Kintex-7", "ffg900-2", "GTX");
        const auto fast = link.GetPllAttributes(MHz(156.25), GHz(10.3125));
        QVERIFY(fast);
        QVERIFY(settings.UpstreamSettings()->UseQPllIP());
        QCOMPARE(link.GetPllName(), QString("QPLL"));

        const auto slow = link.GetPllAttributes(MHz(156.25), GHz(5));
        QVERIFY(slow);
        QVERIFY(!settings.UpstreamSettings()->UseQPllIP());
        QCOMPARE(link.GetPllName(), QString("CPLL"));
        QVERIFY(fast->IsQPll && !slow->IsQPll); // no answer changes a former one

        // Asking what is possible chooses nothing.
        link.IsValidLineRate(GHz(10.3125));
        link.ValidFrequencies(GHz(10.3125));
        QVERIFY(!settings.UpstreamSettings()->UseQPllIP());
    }

    void SearchesBothPllsOfAQuad()
    {
        SetDevice(settings, "Kintex-7", "ffg900-2", "GTX");
        settings.RefClockSettings()->SetXilPllType(QuadPll);
        const QList<quint64> frequencies = link.ValidFrequencies(GHz(10.3125)); // in the upper band alone
        QVERIFY(frequencies.contains(MHz(156.25)));
        QVERIFY(std::is_sorted(frequencies.begin(), frequencies.end()));

        SetDevice(settings, "Kintex UltraScale", "ffg900-2", "GTH");
        settings.RefClockSettings()->SetFrequency(156.25e6);
        for (const auto &[rate, index] : {std::pair(GHz(9.375), 1u), std::pair(GHz(10.3125), 0u)}) {
            settings.RefClockSettings()->SetLineRate(rate);
            QVERIFY(link.GetPllAttributes(MHz(156.25), rate));
            QCOMPARE(link.QPllIndex(), index);
            QCOMPARE(link.QPllOutputIndex(), index);
        }

        // A 7-series GTX has one PLL with two bands, and so one output.
        SetDevice(settings, "Kintex-7", "ffg900-2", "GTX");
        link.GetPllAttributes(MHz(156.25), GHz(10.3125));
        QCOMPARE(link.QPllIndex(), 1u);
        QCOMPARE(link.QPllOutputIndex(), 0u);
    }

    void KnowsTheReferenceClocksOfEachDevice()
    {
        const struct {
            const char *family, *part, *mgtType;
            int highest; // in MHz
        } devices[] = {
            {"Artix-7", "sbg484-2", "GTP", 660},           {"Kintex-7", "ffg900-2", "GTX", 670},
            {"Kintex-7", "ffg900-3", "GTX", 700},          {"Virtex-7", "ffg900-3", "GTH", 820},
            {"Kintex UltraScale", "ffg900-1", "GTH", 650}, {"Virtex UltraScale+ HBM", "ffg900-2", "GTH", 820},
            {"Versal Premium", "vsva2197-1", "GTM", 820},
        };
        const auto problemAt = [this](double megahertz) {
            settings.RefClockSettings()->SetFrequency(megahertz * 1e6);
            return RefClockProblem(settings);
        };
        for (const auto &[family, part, mgtType, highest] : devices) {
            SetDevice(settings, family, part, mgtType);
            quint64 min = 0;
            quint64 max = 0;
            link.RefClockFrequencyRange(min, max);
            QCOMPARE(min, MHz(60));
            QCOMPARE(max, MHz(highest));
            QCOMPARE(problemAt(60) + problemAt(highest), "");
            QVERIFY(!problemAt(59.9).isEmpty());
            QCOMPARE(problemAt(highest + 0.5),
                     QString("%1 takes a reference clock of 60 to %2 MHz, not of %2.5 MHz.")
                         .arg(part)
                         .arg(highest));
        }
    }

    void AnswersARunningBuildToo()
    {
        SetDevice(settings, "Kintex-7", "ffg900-2", "GTX");
        std::atomic<int> wrong = 0;
        std::thread build([&] {
            for (int i = 0; i < 2000; ++i) {
                const auto attributes = link.GetPllAttributes(MHz(156.25), GHz(5));
                wrong += !attributes || attributes->IsQPll || attributes->RxCdrCfgHdl.isEmpty();
            }
        });
        for (int i = 0; i < 2000; ++i)
            wrong += !link.GetPllAttributes(MHz(156.25), GHz(10.3125));
        build.join();
        QCOMPARE(wrong, 0);
    }

private:
    void ExpectNoAnswers()
    {
        quint64 min = 1;
        quint64 max = 1;
        PllParameters parameters;
        QCOMPARE(quint32(link.Init()), 0x80010601);
        QVERIFY(link.LineRatesForRefClock().isEmpty());
        QVERIFY(!link.IsValidLineRate(GHz(6.25)));
        QVERIFY(link.ValidFrequencies(GHz(6.25)).isEmpty());
        QVERIFY(!link.GetPllAttributes(MHz(156.25), GHz(6.25)));
        QCOMPARE(link.GetPllParams(MHz(156.25), GHz(6.25), parameters), -1);
        QCOMPARE(link.GetPllName(), QString());
        QCOMPARE(link.QPllIndex(), 0u);
        QCOMPARE(link.QPllOutputIndex(), 0u);
        link.RefClockFrequencyRange(min, max);
        QCOMPARE(min + max, 0u);
        QCOMPARE(RefClockProblem(settings), "");
    }

    CfgDBLinkSettings settings;
    MgtXil link{MgtXil::IP};
};

QTEST_GUILESS_MAIN(MgtXilTest)
#include "mgt_xil_test.moc"
