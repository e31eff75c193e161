#include "foundation/system/os_info.h"
#include "foundation/text/bus_name.h"
#include "foundation/text/natural_sort.h"
#include "foundation/text/time_conversions.h"

#include <QTest>

class NamesTest : public QObject
{
    Q_OBJECT

private slots:
    void RecognisesBusBits_data();
    void RecognisesBusBits();
    void FoldsBits_data();
    void FoldsBits();
    void SortsNetsNaturally();
    void SortsProbesNaturally();
    void OrdersEveryNameOnce();
    void WritesElapsedTime();
    void NamesReleasesOfTheSystem();
};

void NamesTest::RecognisesBusBits_data()
{
    QTest::addColumn<QString>("base"); // "-" where it isn't a bit
    QTest::addColumn<int>("index");
    QTest::newRow("data[12]") << "data" << 12;
    QTest::newRow("a[1][2]") << "a[1]" << 2;
    QTest::newRow("data[]") << "data" << 0;
    QTest::newRow("data[99999999999]") << "data" << 0;
    for (const char *name : {"data[12]x", "data]", "data[1a]", "data[-1]", "data", "]data[", ""})
        QTest::newRow(name) << "-" << -1;
}

void NamesTest::RecognisesBusBits()
{
    QString base = "-";
    int index = -1;
    const bool isBit = BusTools::IsBitFromBus(QTest::currentDataTag(), &base, &index);
    QCOMPARE(isBit, index != -1);
    QTEST(base, "base");
    QTEST(index, "index");
}

void NamesTest::FoldsBits_data()
{
    QTest::addColumn<QString>("bus");
    QTest::addColumn<int>("bits");
    QTest::newRow("d[0] d[1] d[2] e[0]") << "d[2..0]" << 3;
    QTest::newRow("d[0] d[5] d[2]") << "d[2..0]" << 3;
    QTest::newRow("d[0] d[1] d[2]]") << "d[1..0]" << 2;
    QTest::newRow("a%1[3] a%1[2]") << "a%1[2..3]" << 2;
    for (const char *names : {"d[0] e[0]", "d[0] d[1]x", "d d[0] d[1]", "d[0]"})
        QTest::newRow(names) << "" << 0;
}

void NamesTest::FoldsBits()
{
    QFETCH(int, bits);
    const QStringList names = QString(QTest::currentDataTag()).split(' ');
    QStringList left = names;
    QString bus = "left over";
    QStringList busBits{"left over"};
    QCOMPARE(BusTools::MakeBus(left, bus, busBits), bits > 0);
    QTEST(bus, "bus");
    QCOMPARE(busBits.size(), bits);
    QCOMPARE(busBits + left, names);
}

void NamesTest::SortsNetsNaturally()
{
    const QStringList sorted{"A",  "a",  "a1",  "a2",   "a08", "a8",    "a010", "a10", "a10x",
                             "a-", "aB", "abc", "abcd", "B",   "x010z", "x10z", "x11"};
    for (qsizetype i = 0; i < sorted.size(); ++i)
        for (qsizetype j = 0; j < sorted.size(); ++j)
            QVERIFY2(StringSortCriteria::Criteria(sorted[i], sorted[j]) == (i < j),
                     qPrintable(sorted[i] + " and " + sorted[j]));
}

void NamesTest::SortsProbesNaturally()
{
    const QStringList sorted{"", "a", "A2", "a8", "a10", "a007", "ab", "abc"};
    for (qsizetype i = 0; i < sorted.size(); ++i)
        for (qsizetype j = 0; j < sorted.size(); ++j)
            QVERIFY2(SortCriteria::SortByName(sorted[i], sorted[j]) == (i < j),
                     qPrintable(sorted[i] + " and " + sorted[j]));
    QVERIFY(!SortCriteria::SortByName("A1", "a1") && !SortCriteria::SortByName("a1", "A1"));
}

void NamesTest::OrdersEveryNameOnce()
{
    // All names of up to three of these characters: whatever comes before a name also comes before its
    // successors.
    const QString characters =
        QString("018a-") + QChar(0x0662) + QChar(0x0100); // a digit and a letter elsewhere
    QStringList names{""};
    for (qsizetype i = 0; names[i].size() < 3; ++i)
        for (const QChar c : characters)
            names.append(names[i] + c);
    for (const auto order : {&StringSortCriteria::Criteria, &SortCriteria::SortByName}) {
        std::ranges::stable_sort(names, order);
        // With equal names side by side, each one is ordered against all others as its place says.
        qsizetype groupStart = 0;
        for (qsizetype i = 0; i < names.size(); ++i) {
            if (order(names[groupStart], names[i]))
                groupStart = i;
            for (qsizetype j = 0; j < i; ++j) {
                const QString both = names[j] + " and " + names[i];
                QVERIFY2(!order(names[i], names[j]), qPrintable(both));
                QVERIFY2(order(names[j], names[i]) == (j < groupStart), qPrintable(both));
            }
        }
    }
}

void NamesTest::WritesElapsedTime()
{
    QCOMPARE(TimeConversions::SecToHms(0), "0:00:00");
    QCOMPARE(TimeConversions::SecToHms(3725), "1:02:05");
    QCOMPARE(TimeConversions::SecToHms(360000), "100:00:00");
}

void NamesTest::NamesReleasesOfTheSystem()
{
    QCOMPARE(OSInfo("darwin", "macos", "14.5").getOsVersion(), "14");
    QCOMPARE(OSInfo("linux", "centos", "7").getOsVersion(), "7");
    QCOMPARE(OSInfo("linux", "ubuntu", "22.04").getOsVersion(), "22.04");
    QCOMPARE(OSInfo().getOsKernel(), "linux");
}

QTEST_APPLESS_MAIN(NamesTest)
#include "names_test.moc"
