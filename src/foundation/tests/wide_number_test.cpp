#include "foundation/text/wide_number.h"

#include <QTest>

class WideNumberTest : public QObject
{
    Q_OBJECT

private slots:
    void ReadsSamples_data();
    void ReadsSamples();
    void ShiftsInTheOrderOfTheValues();
};

void WideNumberTest::ReadsSamples_data()
{
    QTest::addColumn<QByteArray>("bytes");
    QTest::addColumn<unsigned>("width");
    QTest::addColumn<QString>("asUnsigned");
    QTest::addColumn<QString>("twosComplement");
    QTest::addColumn<QString>("signBit");

    const auto hex = QByteArray::fromHex;
    const QByteArray zeros8(8, '\0');
    QTest::newRow("8 ones") << hex("FF") << 8u << "255"
                            << "-1"
                            << "-127";
    QTest::newRow("8, sign only") << hex("80") << 8u << "128"
                                  << "-128"
                                  << "0";
    QTest::newRow("8 zeros") << hex("00") << 8u << "0"
                             << "0"
                             << "0";
    QTest::newRow("12 ones") << hex("FF0F") << 12u << "4095"
                             << "-1"
                             << "-2047";
    QTest::newRow("64 ones") << QByteArray(8, '\xFF') << 64u << "18446744073709551615"
                             << "-1"
                             << "-9223372036854775807";
    QTest::newRow("64, sign only") << zeros8.first(7) + '\x80' << 64u << "9223372036854775808"
                                   << "-9223372036854775808"
                                   << "0";
    QTest::newRow("65 ones") << QByteArray(8, '\xFF') + '\x01' << 65u << "36893488147419103231"
                             << "-1"
                             << "-18446744073709551615";
    QTest::newRow("65, sign only") << zeros8 + '\x01' << 65u << "18446744073709551616"
                                   << "-18446744073709551616"
                                   << "0";
    QTest::newRow("72 ones") << QByteArray(9, '\xFF') << 72u << "4722366482869645213695"
                             << "-1"
                             << "-2361183241434822606847";
    QTest::newRow("72, small") << '\x07' + zeros8 << 72u << "7"
                               << "7"
                               << "7";
}

void WideNumberTest::ReadsSamples()
{
    QFETCH(QByteArray, bytes);
    QFETCH(unsigned, width);
    const auto *sample = reinterpret_cast<const uchar *>(bytes.constData());
    NumberConversions conversions;
    QString text = "left over";
    conversions.HextoUnsigned(sample, width, text);
    QTEST(text, "asUnsigned");
    conversions.HexToTwosComplement(sample, width, text);
    QTEST(text, "twosComplement");
    conversions.HexToSignBit(sample, width, text);
    QTEST(text, "signBit");
}

void WideNumberTest::ShiftsInTheOrderOfTheValues()
{
    // All values of 12 bits: the shifted sample is the value plus 2048, whatever the notation.
    NumberConversions conversions;
    for (unsigned sample = 0; sample < 4096; ++sample) {
        const uchar bytes[] = {uchar(sample), uchar(sample >> 8)};
        uchar shifted[2];
        QString value;
        conversions.HexToTwosComplement(bytes, 12, value);
        conversions.ShiftTwosComplementToHex(bytes, 12, shifted);
        QCOMPARE(shifted[0] + shifted[1] * 256, value.toInt() + 2048);
        conversions.HexToSignBit(bytes, 12, value);
        conversions.ShiftSignBitToHex(bytes, 12, shifted);
        QCOMPARE(shifted[0] + shifted[1] * 256, value.toInt() + 2048);
    }
}

QTEST_APPLESS_MAIN(WideNumberTest)
#include "wide_number_test.moc"
