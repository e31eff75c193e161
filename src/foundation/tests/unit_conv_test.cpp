#include "foundation/text/unit_conv.h"

#include <QTest>

using Conversion = std::function<int(const QString &, QString &, int, int *)>;
Q_DECLARE_METATYPE(Conversion)

class UnitConvTest : public QObject
{
    Q_OBJECT

private slots:
    void Converts_data();
    void Converts();
    void ReadsGroupsOfFour_data();
    void ReadsGroupsOfFour();
};

static Conversion Make(int (UnitConv::*convert)(const QString &, QString &, int) const)
{
    return [convert](const QString &in, QString &out, int width, int *) {
        return (UnitConv().*convert)(in, out, width);
    };
}

static Conversion Make(int (UnitConv::*convert)(const QString &, QString &, int, int *) const)
{
    return [convert](const QString &in, QString &out, int width, int *bitCount) {
        return (UnitConv().*convert)(in, out, width, bitCount);
    };
}

void UnitConvTest::Converts_data()
{
    QTest::addColumn<Conversion>("convert");
    QTest::addColumn<QString>("in");
    QTest::addColumn<int>("width");
    QTest::addColumn<int>("result");
    QTest::addColumn<QString>("out"); // "-" where it stays as it was
    QTest::addColumn<int>("bitCount");

    const auto row = [](const char *name, auto convert, const QString &in, int width, int result,
                        const QString &out, int bitCount = -1) {
        QTest::addRow("%s of %s at %d", name, qPrintable(in), width)
            << Make(convert) << in << width << result << out << bitCount;
    };
#define ROW(conversion, ...) row(#conversion, &UnitConv::conversion, __VA_ARGS__)

    const QString highest = "18446744073709551615"; // 2^64 - 1
    const QString half = "9223372036854775808";     // 2^63
    const QString ones = QString(64, '1');

    ROW(DecToSigDec, "255", 8, 0, "-1");
    ROW(DecToSigDec, "128", 8, 0, "-128");
    ROW(DecToSigDec, "383", 8, 0, "383");
    ROW(DecToSigDec, "400", 8, 0, "-112");
    ROW(DecToSigDec, highest, 64, 0, "-1");
    ROW(DecToSigDec, "2147483648", 32, 0, "-2147483648");
    ROW(DecToSigDec, "", 8, 0, "0");
    ROW(DecToSigDec, "-1", 65, -1, "-");
    ROW(DecToSigDec, "1", 65, -2, "-");

    ROW(DecToBin, "5", 8, 0, "00000101", 3);
    ROW(DecToBin, "300", 8, 0, "00101100", 9);
    ROW(DecToBin, "0", 8, 0, "00000000", 0);
    ROW(DecToBin, half, 64, 0, '1' + QString(63, '0'), 64);
    ROW(DecToBin, highest, 64, 0, ones, 64);
    ROW(DecToBin, "5X", 8, -1, "-");
    ROW(DecToBin, "5", 65, -2, "-");
    ROW(DecToHex, "255", 10, 0, "0FF");
    ROW(DecToHex, "255", 4, 0, "F");
    ROW(DecToHex, half, 64, 0, "8000000000000000");
    ROW(DecToHex, "", 8, 0, "00");

    ROW(SigDecToDec, "-1", 8, 0, "255");
    ROW(SigDecToDec, "-129", 8, 0, "127");
    ROW(SigDecToDec, "300", 8, 0, "300");
    ROW(SigDecToDec, "-1", 64, 0, highest);
    ROW(SigDecToDec, "-1", 32, 0, "4294967295");
    ROW(SigDecToDec, "-", 8, -1, "-");
    ROW(SigDecToDec, "", 8, -1, "-");
    ROW(SigDecToBin, "-1", 4, 0, "1111", 4);
    ROW(SigDecToBin, "-8", 4, 0, "1000", 4);
    ROW(SigDecToBin, "1-", 4, -1, "0000");
    ROW(SigDecToHex, "-1", 64, 0, QString(16, 'F'));
    ROW(SigDecToHex, "-1", 65, -2, "-");

    ROW(HexToBin, "1F", 8, 0, "00011111", 8);
    ROW(HexToBin, "1FF", 8, 0, "11111111", 12);
    ROW(HexToBin, "F", 8, 0, "1111XXXX", 4);
    ROW(HexToBin, "F", 6, 0, "11XXXX", 4);
    ROW(HexToBin, "XRN", 12, 0, "XXXXRRRRNNNN", 12);
    ROW(HexToBin, "", 8, 0, "XXXXXXXX", 0);
    ROW(HexToBin, "f", 4, -1, "-");
    ROW(HexToDec, "FF", 4, 0, "255");
    ROW(HexToDec, "ff", 8, 0, "0");
    ROW(HexToDec, QString(16, 'F'), 64, 0, highest);
    ROW(HexToDec, "X", 65, -2, "-");
    ROW(HexToSigDec, "FF", 8, 0, "-1");

    ROW(BinToDec, ones, 64, 0, highest);
    ROW(BinToDec, "1X", 2, 0, "0");
    ROW(BinToSigDec, "1000", 4, 0, "-8");
    ROW(BinToSigDec, "0100", 4, 0, "4");

    ROW(BinToHex, "10110", 5, 0, "16");
    ROW(BinToHex, "XXXX0001", 8, 0, "X1");
    ROW(BinToHex, "XXX0001", 70, 0, "X1");
    ROW(BinToHex, "X0", 2, -3, "X0");
    ROW(BinToHex, "0R01", 4, -3, "0R01");
    ROW(BinToHex, "2", 4, -1, "-");
    ROW(BinToHex, "", 4, 0, "");
    // Edges would come back as the numbers 15 and 11.
    ROW(BinToHex, "FFFF", 4, -3, "FFFF");
    ROW(BinToHex, "BBB0000", 7, -3, "BBB0000");
#undef ROW
}

void UnitConvTest::Converts()
{
    QFETCH(Conversion, convert);
    QFETCH(QString, in);
    QFETCH(int, width);
    QString out = "-";
    int bitCount = -1;
    QTEST(convert(in, out, width, &bitCount), "result");
    QTEST(out, "out");
    QTEST(bitCount, "bitCount");
}

void UnitConvTest::ReadsGroupsOfFour_data()
{
    QTest::addColumn<QString>("digit");
    QTest::newRow("") << "";
    for (const char *group : {"0", "00", "000", "0000"})
        QTest::newRow(group) << "0";
    for (const char *group : {"11", "011", "0011"})
        QTest::newRow(group) << "3";
    QTest::newRow("1111") << "F";
    QTest::newRow("XXX") << "X";
    QTest::newRow("FF") << "F";
    QTest::newRow("0X") << "";
    QTest::newRow("00000") << "";
}

void UnitConvTest::ReadsGroupsOfFour()
{
    QFETCH(QString, digit);
    int error = 1;
    QCOMPARE(UnitConv().BinNibbleToHex(QTest::currentDataTag(), &error), digit);
    QCOMPARE(error, digit.isEmpty() ? -3 : 0);
}

QTEST_APPLESS_MAIN(UnitConvTest)
#include "unit_conv_test.moc"
