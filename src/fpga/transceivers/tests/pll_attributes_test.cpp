#include "fpga/transceivers/drp_packet.h"
#include "fpga/transceivers/rx_cdr_settings.h"

#include <QStandardPaths>
#include <QTest>

namespace
{

const DownstreamRate lowSpeed{.symmetric = false};

PllParameters Example()
{
    return {.RefClockFreq = 156250000,
            .LineRate = 10312500000,
            .RefClkDiv = 1,
            .IsQPll = true,
            .FbDiv = 66,
            .VcoOutDiv = 2,
            .VcoFreq = 10312500000,
            .TxOutDiv = 1,
            .RxOutDiv = 8};
}

struct Word {
    explicit Word(quint64 value)
        : mask(value), data(value >> 16), address(value >> 32 & 0xFFF), target(value >> 44 & 0xF),
          isLast(value >> 51)
    {
    }

    quint16 mask;
    quint16 data;
    quint16 address;
    quint8 target;
    bool isLast;
};

} // namespace

class PllAttributesTest : public QObject
{
    Q_OBJECT

private slots:
    void RunsTheLinkBackSlowly_data()
    {
        QTest::addColumn<quint64>("lineRate");
        QTest::addColumn<quint64>("lowRate");
        QTest::newRow("halved three times") << 10312500000ull << 1289062500ull;
        QTest::newRow("doubled") << 600000000ull << 1200000000ull;
        QTest::newRow("highest") << 1563000000ull << 1563000000ull;
        QTest::newRow("lowest") << 650000001ull << 650000001ull;
        QTest::newRow("below the lowest") << 650000000ull << 1300000000ull;
        QTest::newRow("none") << 0ull << 0ull;
    }

    void RunsTheLinkBackSlowly()
    {
        QFETCH(quint64, lineRate);
        QTEST(lowSpeed.Of(lineRate), "lowRate");
        QCOMPARE(DownstreamRate({true, 4}).Of(lineRate), lineRate / 4);
        QCOMPARE(DownstreamRate({true, 0}).Of(lineRate), 0u);
    }

    void HasNoCodeForADividerThatTheFamilyLacks()
    {
        const auto code = [](TransceiverKind kind, quint32 divider) {
            PllParameters parameters = Example();
            parameters.RxOutDiv = divider;
            return PllAttributes(kind, parameters, lowSpeed).RxOutDivCode;
        };
        QCOMPARE(code(TransceiverKind::Gtp, 8), 3);
        QCOMPARE(code(TransceiverKind::Gtp, 16), 0);
        QCOMPARE(code(TransceiverKind::Gth, 16), 4);
        QCOMPARE(code(TransceiverKind::Gth, 32), 0);
        QCOMPARE(code(TransceiverKind::UltraScale, 32), 5);
    }

    void DividesTheReferenceClockToAbout25MHz()
    {
        QCOMPARE(Clk25Div(25e6), 1);
        QCOMPARE(Clk25Div(25.5e6), 2);
        QCOMPARE(Clk25Div(156.25e6), 7);
        QCOMPARE(Clk25Div(825e6), 32);
        QCOMPARE(Clk25Div(qQNaN()), 1);
    }

    void EncodesAGtx()
    {
        PllParameters parameters = Example();
        const PllAttributes upperBand(TransceiverKind::Gtx, parameters, lowSpeed);
        QCOMPARE(upperBand.LineRateMHz, 1289.0625);
        QCOMPARE(upperBand.QPllCfgLow, quint16(0x0181));
        QCOMPARE(upperBand.QPllFbDiv, quint16(0x140));
        QCOMPARE(upperBand.QPllFbDivRatio, quint16(0));
        QCOMPARE(upperBand.Clk25Div, quint16(6));
        QCOMPARE(upperBand.RxOutDivCode, quint16(3));
        QCOMPARE(upperBand.RxDataWidth, quint16(4));
        QCOMPARE(upperBand.RxCdrCfgHdl, QString("x\"03000023ff40100020\""));

        parameters.VcoFreq = 8000000000;
        QCOMPARE(PllAttributes(TransceiverKind::Gtx, parameters, lowSpeed).QPllCfgLow, quint16(0x01C1));
        parameters.IsQPll = false;
        parameters.VcoFreq = 9000000000;
        QCOMPARE(PllAttributes(TransceiverKind::Gtx, parameters, lowSpeed).QPllCfgLow, quint16(0x01C1));
    }

    void SwitchesTheReceiverAt800MHz()
    {
        PllParameters parameters = Example();
        parameters.LineRate = 800000000;
        QCOMPARE(PllAttributes(TransceiverKind::Gth, parameters, {}).RxCdrCfgHdl,
                 QString("x\"0002007FE0800C2200018\""));
        parameters.LineRate = 799999999;
        QCOMPARE(PllAttributes(TransceiverKind::Gth, parameters, {}).RxCdrCfgHdl,
                 QString("x\"0002007FE0400C2200018\""));
    }

    void FollowsTheDevelopersFile_data()
    {
        QTest::addColumn<QByteArray>("text");
        QTest::addColumn<int>("width");
        QTest::newRow("wide") << QByteArray("Other = 1\nLinkWidth = 64\n") << 6;
        QTest::newRow("narrow") << QByteArray("LinkWidth = 32\n") << 4;
        QTest::newRow("behind a hash") << QByteArray("#LinkWidth = 64 \nLinkWidth = 32") << 6;
        QTest::newRow("without blanks") << QByteArray("LinkWidth=64") << 4;
    }

    void FollowsTheDevelopersFile()
    {
        QFETCH(QByteArray, text);
        static int minute = 0; // a change shows in the time of the file
        const QString settings = QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation);
        QVERIFY(QDir().mkpath(settings + "/ZEMBREL Labs"));
        QFile file(settings + "/ZEMBREL Labs/DbgCfg.ini");
        QVERIFY(file.open(QIODevice::WriteOnly));
        file.write(text);
        file.flush();
        QVERIFY(file.setFileTime(QDateTime::currentDateTime().addSecs(60 * ++minute),
                                 QFile::FileModificationTime));
        file.close();
        const PllAttributes attributes(TransceiverKind::Gtx, Example(), lowSpeed);
        QVERIFY(file.remove());
        QTEST(int(attributes.RxDataWidth), "width");
        QCOMPARE(PllAttributes(TransceiverKind::Gtx, Example(), lowSpeed).RxDataWidth, quint16(4));
    }

    void FindsReceiverSettings_data()
    {
        QTest::addColumn<TransceiverKind>("transceiver");
        QTest::addColumn<quint32>("outDiv");
        QTest::addColumn<quint64>("lineRate");
        QTest::addColumn<QByteArray>("equaliser");
        QTest::addColumn<quint32>("tolerance");
        QTest::addColumn<QByteArray>("expected");

        constexpr TransceiverKind gth = TransceiverKind::Gth;
        constexpr TransceiverKind gtx = TransceiverKind::Gtx;
        const auto row = [](TransceiverKind transceiver, quint32 outDiv, quint64 lineRate,
                            const char *equaliser, quint32 tolerance, const char *expected) {
            QTest::addRow("%s, 1/%u, %llu, %s, %u ppm", transceiver == gth ? "GTH" : "GTX", outDiv, lineRate,
                          equaliser, tolerance)
                << transceiver << outDiv << lineRate << QByteArray(equaliser) << tolerance
                << QByteArray(expected);
        };
        row(gth, 1, 8000000000, "LPM", 200, "83'h0_0020_07FE_2000_C208_0018");
        row(gth, 1, 8000000001, "LPM", 200, "83'h0_0020_07FE_2000_C208_001A");
        row(gth, 1, 13100000000, "LPM", 200, "83'h0_0020_07FE_2000_C208_001A");
        row(gth, 1, 13100000001, "LPM", 200, "");
        row(gth, 2, 5000000000, "DFE", 200, "83'h0_0020_07FE_1000_C220_0018");
        row(gth, 16, 1000000000, "DFE", 200, "");
        row(gtx, 1, 12250000000, "LPM", 700, "");
        row(gtx, 1, 12250000000, "LPM", 200, "72'h0B_0000_23FF_1040_0020");
        row(gtx, 1, 5000000000, "DFE", 200, "72'h03_0000_23FF_2040_0020");
        row(gtx, 8, 1000000000, "DFE", 200, "72'h03_0000_23FF_4008_0020");
    }

    void FindsReceiverSettings()
    {
        QFETCH(TransceiverKind, transceiver);
        QFETCH(quint32, outDiv);
        QFETCH(quint64, lineRate);
        QFETCH(QByteArray, equaliser);
        QFETCH(quint32, tolerance);
        QTEST(QByteArray(FindRxCdrCfg(transceiver, outDiv, lineRate, equaliser, tolerance)), "expected");
    }

    void SplitsReceiverSettingsIntoWords()
    {
        QCOMPARE(RxCdrWords("83'h0_0020_07FE_2000_C208_001A"),
                 (std::array<quint16, 6>{0x001A, 0xC208, 0x2000, 0x07FE, 0x0020, 0}));
        QCOMPARE(RxCdrWords("72'h03_0000_23FF_1020_0020"),
                 (std::array<quint16, 6>{0x0020, 0x1020, 0x23FF, 0, 3, 0}));
    }

    void WritesARegisterPacket_data()
    {
        QTest::addColumn<TransceiverKind>("transceiver");
        QTest::addColumn<bool>("isQPll");
        QTest::addColumn<QList<bool>>("channels");
        QTest::addColumn<int>("size");
        QTest::addColumn<bool>("hasEnd");

        const QList<bool> all(4, true);
        QTest::newRow("GTX, channel PLL")
            << TransceiverKind::Gtx << false << QList<bool>{true, false, true, false} << 24 << true;
        QTest::newRow("GTX, quad PLL") << TransceiverKind::Gtx << true << QList<bool>{true} << 14 << true;
        QTest::newRow("GTH, quad PLL") << TransceiverKind::Gth << true << all << 45 << true;
        QTest::newRow("GTH, no channel") << TransceiverKind::Gth << true << QList<bool>{} << 5 << false;
        QTest::newRow("GTP") << TransceiverKind::Gtp << true << all << 5 + 4 * 4 << false;
        QTest::newRow("GTY, quad PLL") << TransceiverKind::UltraScale << true << all << 2 + 4 * 4 << false;
        QTest::newRow("GTY, channel PLL") << TransceiverKind::UltraScale << false << all << 4 * 7 << false;
    }

    void WritesARegisterPacket()
    {
        QFETCH(TransceiverKind, transceiver);
        QFETCH(bool, isQPll);
        QFETCH(QList<bool>, channels);
        QFETCH(bool, hasEnd);
        PllParameters parameters = Example();
        parameters.IsQPll = isQPll;
        parameters.RefClockFreq = 820000000; // 33 steps of 25 MHz, one more than the register holds
        const QList<quint64> packet = EncodeDrpPacket(PllAttributes(transceiver, parameters, {}), channels);
        QTEST(int(packet.size()), "size");
        for (qsizetype i = 0; i < packet.size(); ++i) {
            const Word word(packet[i]);
            QCOMPARE(word.data & ~word.mask, 0);
            QVERIFY(word.target == 4 || channels.value(word.target));
            QCOMPARE(word.isLast, hasEnd && i == packet.size() - 1);
            if (word.address == 0x011 && transceiver != TransceiverKind::Gtp)
                QCOMPARE(word.data, quint16(1 << 14 | 4 << 11 | 31 << 6));
        }
    }

    void PacksAWord()
    {
        PllParameters parameters = Example();
        parameters.RxOutDiv = 1;
        const QList<quint64> packet =
            EncodeDrpPacket(PllAttributes(TransceiverKind::Gth, parameters, {}), {false, false, true});
        // Registers 0x0AD and 0x0A8 of channel 2.
        QCOMPARE(packet.last(), 0x0008'20AD'0000'FFFFull);
        QCOMPARE(packet[packet.size() - 6], 0x0000'20A8'0000'FFFFull | 0x001Aull << 16);

        PllParameters second = Example();
        second.PllIndex = 1;
        const QList<quint64> shared =
            EncodeDrpPacket(PllAttributes(TransceiverKind::UltraScale, second, {}), {});
        QCOMPARE(Word(shared[0]).address, 0x058);
        QCOMPARE(Word(shared[1]).address, 0x054);
        QCOMPARE(Word(shared[1]).data, 64);
    }
};

QTEST_GUILESS_MAIN(PllAttributesTest)
#include "pll_attributes_test.moc"
