/*
 * Runs each text through both the GHz and the MHz conversion, then checks doubles and the texts
 * written back. The rows hold the edge cases: points without digits behind them, more decimals
 * than whole hertz can show, and unreadable text.
 */
#include "fpga/catalogue/frequency_units.h"

#include <QTest>

class FrequencyUnitsTest : public QObject
{
    Q_OBJECT

private slots:
    void ReadsTextsExactly_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<quint64>("fromGigahertz");
        QTest::addColumn<quint64>("fromMegahertz");

        QTest::newRow("line rate") << "10.3125" << 10312500000ull << 10312500ull;
        QTest::newRow("whole number") << "670" << 670000000000ull << 670000000ull;
        QTest::newRow("trailing zeros") << "2.500" << 2500000000ull << 2500000ull;
        QTest::newRow("only a point") << "2." << 2000000000ull << 2000000ull;
        QTest::newRow("no fraction left") << "3.000" << 3000000000ull << 3000000ull;
        // The first point counts as the decimal one and the second is dropped: 123 with 3
        // decimals, times 10^6 for GHz.
        QTest::newRow("two points") << "1.2.3" << 123000000ull << 123000ull;
        QTest::newRow("one hertz, in GHz") << "0.000000001" << 1ull << 0ull;
        // 19 with 10 decimals is one digit too many for GHz: 19 / 10 gives 1.
        QTest::newRow("below one hertz") << "0.0000000019" << 1ull << 0ull;
        QTest::newRow("19 digits too many") << "0.1234567890123456789" << 123456789ull << 123456ull;
        // Leaves 64 digits to cut for GHz and 67 for MHz, more than a 64-bit power of ten can do.
        QTest::newRow("73 decimals") << "0." + QString(72, '0') + '1' << 0ull << 0ull;
        QTest::newRow("empty") << "" << 0ull << 0ull;
        QTest::newRow("letters") << "abc" << 0ull << 0ull;
    }

    void ReadsTextsExactly()
    {
        QFETCH(QString, text);
        QTEST(GHzStr2HzUInt(text), "fromGigahertz");
        QTEST(MHzStr2HzUInt(text), "fromMegahertz");
    }

    void KeepsFractionsOfAHertzInDoubles()
    {
        QCOMPARE(MHzStr2HzReal("0.0000015"), 1.5);
        QCOMPARE(MHzStr2HzReal("156.25"), 156250000.0);
        // The divisor would be 10^395, which is infinity for a double.
        QCOMPARE(MHzStr2HzReal("0." + QString(400, '0') + '1'), 0.0);
    }

    void CutsDoublesOffTowardsZero()
    {
        // As a double, 0.0157 * 1e9 lies just below 15700000, and the cast cuts the fraction off.
        QCOMPARE(GHzReal2HzUInt(0.0157), 15699999ull);
        QCOMPARE(GHzReal2HzUInt(10.3125), 10312500000ull);
        QCOMPARE(GHzReal2HzUInt(-1), 0ull);
        QCOMPARE(GHzReal2HzUInt(1e30), std::numeric_limits<quint64>::max());
    }

    void WritesTwelveDigitsAndNoUnit()
    {
        QCOMPARE(HzUInt2GHzStr(GHzStr2HzUInt("10.3125")), QString("10.3125"));
        QCOMPARE(HzUInt2MHzStr(156250000), QString("156.25"));
        QCOMPARE(HzUInt2MHzStr(0), QString("0"));
        // The 'g' format changes to an exponent below 0.0001.
        QCOMPARE(HzUInt2MHzStr(10), QString("1e-05"));
        QCOMPARE(HzReal2MHzStr(125000000.5), QString("125.0000005"));
        QCOMPARE(HzReal2HzStr(123456789012.34), QString("123456789012"));
        QCOMPARE(GHzReal2GHzStr(12.5), QString("12.5"));
    }
};

QTEST_GUILESS_MAIN(FrequencyUnitsTest)
#include "frequency_units_test.moc"
