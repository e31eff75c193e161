#include "waveviewer/display/wave_search.h"

#include "waveviewer/display/panel_painter.h"
#include "waveviewer/tests/rows_text.h"
#include "waveviewer/tests/small_database.h"
#include "waveviewer/tests/small_dump.h"

#include <QTemporaryDir>
#include <QTest>

/// In the small database top/a is bit 1 of the sample number, and top/data bits 5 to 8.
class WaveSearchTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void FindsTransitions_data();
    void FindsTransitions();
    void FindsNearTransitions();
    void FindsValues_data();
    void FindsValues();
    void CanBeCancelled();
    void FindsRareValues();
    void FindsNoValueBeforeTheFirst();

private:
    static constexpr quint64 lastSample = 99'999;
    static constexpr quint64 none = ~0ULL;

    QTemporaryDir folder;
    SdfIntf sdfIntf;
    WavesCfg wavesCfg{&sdfIntf};
};

void WaveSearchTest::initTestCase()
{
    const QString database = folder.filePath("small.sdf");
    QVERIFY(WriteSmallDatabase(database, lastSample + 1));
    auto file = std::make_unique<SdfFileLocal>();
    file->setFileName(database);
    QCOMPARE(sdfIntf.SetSource(std::move(file)), 0);
    wavesCfg.UpdateFromSdf();
}

void WaveSearchTest::FindsTransitions_data()
{
    QTest::addColumn<QStringList>("waves");
    QTest::addColumn<quint64>("sample");
    QTest::addColumn<bool>("forward");
    QTest::addColumn<Edge>("edge");
    QTest::addColumn<quint64>("found");
    const QStringList bit = {"top/a"}; // changes at each even sample
    const QStringList bus = {"top/data"};
    QTest::newRow("inside a value") << bit << 5ULL << true << Edge::Any << 6ULL;
    QTest::newRow("at a transition") << bit << 6ULL << true << Edge::Any << 8ULL;
    QTest::newRow("back inside a value") << bit << 7ULL << false << Edge::Any << 6ULL;
    QTest::newRow("back at a transition") << bit << 6ULL << false << Edge::Any << 4ULL;
    QTest::newRow("rising") << bit << 6ULL << true << Edge::Rising << 10ULL;
    QTest::newRow("falling") << bit << 6ULL << true << Edge::Falling << 8ULL;
    QTest::newRow("rising back") << bit << 6ULL << false << Edge::Rising << 2ULL;
    QTest::newRow("a bus has no edges") << bus << 5ULL << true << Edge::Falling << 32ULL;
    QTest::newRow("the nearest of two") << (bus + bit) << 31ULL << false << Edge::Any << 30ULL;
    QTest::newRow("behind the last one") << bus << lastSample << true << Edge::Any << none;
    QTest::newRow("before the first one") << bit << 0ULL << false << Edge::Any << none;
    QTest::newRow("without a wave") << QStringList() << 5ULL << true << Edge::Any << none;
}

void WaveSearchTest::FindsTransitions()
{
    QFETCH(QStringList, waves);
    QFETCH(quint64, sample);
    QFETCH(bool, forward);
    QFETCH(Edge, edge);
    QList<WaveCfg *> found;
    for (const QString &name : waves)
        found.append(FindWave(wavesCfg, name));
    QTEST(FindTransition(&sdfIntf, found, sample, forward, edge).value_or(none), "found");
}

/// The same as a search to either side, but for those out of reach.
void WaveSearchTest::FindsNearTransitions()
{
    const quint64 reaches[] = {12, 12'000};
    for (const QStringList &names : {QStringList("top/a"), {"top/data"}, {"top/data", "top/a"}}) {
        QList<WaveCfg *> waves;
        for (const QString &name : names)
            waves.append(FindWave(wavesCfg, name));
        for (quint64 sample = 0; sample <= lastSample; sample += 37) {
            const quint64 reach = reaches[sample % 2];
            const NearTransitions near = FindNearTransitions(&sdfIntf, waves, sample, reach);
            const auto before = FindTransition(&sdfIntf, waves, sample + 1, false, Edge::Any);
            const auto behind = FindTransition(&sdfIntf, waves, sample, true, Edge::Any);
            QCOMPARE(near.before, before && *before + reach >= sample ? before : std::nullopt);
            QCOMPARE(near.behind, behind && *behind <= sample + reach ? behind : std::nullopt);
        }
    }
}

void WaveSearchTest::FindsValues_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<quint32>("radix");
    QTest::addColumn<bool>("wholeText");
    QTest::addColumn<quint64>("sample");
    QTest::addColumn<bool>("forward");
    QTest::addColumn<quint64>("found");
    const quint32 hex = RadixHex;
    // top/data counts up every 32 samples, from 0 to F and again.
    QTest::newRow("hexadecimal") << "a" << hex << true << 0ULL << true << 320ULL;
    QTest::newRow("with the prefix of other tools") << "0xa" << hex << true << 0ULL << true << 320ULL;
    QTest::newRow("not the one at the marker") << "A" << hex << true << 325ULL << true << 832ULL;
    QTest::newRow("the start of the one at the marker") << "A" << hex << true << 325ULL << false << 320ULL;
    QTest::newRow("before") << "A" << hex << true << 832ULL << false << 320ULL;
    QTest::newRow("far away") << "F" << hex << true << 99'000ULL << false << 98'784ULL;
    QTest::newRow("none before") << "A" << hex << true << 320ULL << false << none;
    QTest::newRow("fewer digits than shown") << "10" << quint32(RadixBin) << true << 0ULL << true << 64ULL;
    QTest::newRow("more digits than shown")
        << "-01" << quint32(RadixTwosComplement) << true << 0ULL << true << 480ULL;
    QTest::newRow("zero") << "00" << hex << true << 32ULL << true << 512ULL;
    QTest::newRow("no such text") << "10" << hex << false << 0ULL << true << none;
    QTest::newRow("part of a text") << "1" << quint32(RadixUnsigned) << false << 32ULL << true << 320ULL;
    QTest::newRow("two's complement")
        << "-1" << quint32(RadixTwosComplement) << true << 0ULL << true << 480ULL;
    QTest::newRow("sign bit") << "-1" << quint32(RadixSigBit) << true << 0ULL << true << 288ULL;
}

void WaveSearchTest::FindsValues()
{
    QFETCH(QString, text);
    QFETCH(quint32, radix);
    QFETCH(bool, wholeText);
    QFETCH(quint64, sample);
    QFETCH(bool, forward);
    const std::atomic<bool> cancelled = false;
    std::atomic<quint64> progress = 0;
    const ValueSearch search = {
        FindWave(wavesCfg, "top/data")->getSignalId(), 4, radix, text, wholeText, forward};
    QTEST(search.Run(&sdfIntf, sample, cancelled, progress).value_or(none), "found");
}

/// Behind hundreds of thousands of others, which have smaller and larger ones among them.
void WaveSearchTest::FindsRareValues()
{
    QByteArray dump = "$var wire 32 ! v $end\n$var wire 70 \" w $end\n$enddefinitions $end\n";
    constexpr int last = 400'000;
    for (int i = 0; i <= last; ++i) {
        const quint32 value = i % last == 10 || i == last - 10 ? 0xDEADBEEF : quint32(i) << (i % 2 ? 0 : 13);
        const QByteArray digits = QByteArray::number(value, 2);
        dump += '#' + QByteArray::number(i) + "\nb" + digits + " !\nb" + digits + " \"\n";
    }
    SdfIntf rare;
    QVERIFY(OpenDump(rare, dump, folder.filePath("rare.sdf")));
    const std::atomic<bool> cancelled = false;
    std::atomic<quint64> progress = 0;
    const auto find = [&](quint32 signal, quint32 radix, const QString &text, bool whole, bool forward) {
        const ValueSearch search = {signal, signal == 1 ? 32U : 70U, radix, text, whole, forward};
        return search.Run(&rare, forward ? 11 : last - 11, cancelled, progress).value_or(none);
    };
    for (const bool forward : {true, false}) {
        const quint64 found = forward ? last - 10 : 10;
        QCOMPARE(find(1, RadixHex, "deadbeef", true, forward), found);
        QCOMPARE(find(1, RadixHex, "EADBEE", false, forward), found);
        QCOMPARE(find(1, RadixUnsigned, "3735928559", true, forward), found);
        QCOMPARE(find(1, RadixTwosComplement, "-559038737", true, forward), found);
        QCOMPARE(find(1, RadixSigBit, "-1588444911", true, forward), found);
        QCOMPARE(find(2, RadixHex, "0000000000DEADBEEF", true, forward), found);
        QCOMPARE(find(2, RadixUnsigned, "3735928559", true, forward), found);
        QCOMPARE(find(1, RadixHex, "0DEADBEEF", true, forward), found);
        QCOMPARE(find(2, RadixHex, "deadbeef", true, forward), found);
        QCOMPARE(find(1, RadixHex, "1DEADBEEF", true, forward), none); // too wide
        QCOMPARE(find(1, RadixHex, "FFFFFFFF", true, forward), none);
    }
}

void WaveSearchTest::FindsNoValueBeforeTheFirst()
{
    SdfIntf dump;
    WavesCfg rows(&dump);
    QVERIFY(OpenDump(dump, smallDump, folder.filePath("dump.sdf")));
    rows.UpdateFromSdf();
    QCOMPARE(ValueAt(&dump, *FindWave(rows, "/top/late"), 2), QString());
    QCOMPARE(ValueAt(&dump, *FindWave(rows, "/top/late"), 3), QString("9"));
}

void WaveSearchTest::CanBeCancelled()
{
    const std::atomic<bool> cancelled = true;
    std::atomic<quint64> progress = 0;
    const ValueSearch search = {FindWave(wavesCfg, "top/data")->getSignalId(), 4, RadixHex, "A", true, true};
    QVERIFY(!search.Run(&sdfIntf, 0, cancelled, progress));
}

QTEST_MAIN(WaveSearchTest)
#include "wave_search_test.moc"
