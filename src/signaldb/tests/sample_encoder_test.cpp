/*
 * Feeds rows of raw sample bits to SignalDataBaseEncoderForSamples and compares what DatabaseText
 * reads back from the file with a text worked out here. A test clears the shared definitions, adds
 * signals with Define, then calls Start, Init, AddSamples and Finish in that order. Start hands
 * the encoder pointers to definitions and info, and Finish still fills in info before it closes
 * the file. The expected texts name a value only where it differs from the one before. Further
 * tests cover refused input, cancelling, a full disk and an older file at the same path.
 */
#include "foundation/tests/standins/small_disk.h"
#include "foundation/tests/standins/small_memory.h"
#include "signaldb/signal_data_base_encoder_for_samples.h"
#include "signaldb/tests/database_text.h"

#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QTest>

// Qt Test runs the slots on one object in the order of their declaration, so definitions, info and
// the file at path outlive the test that made them. A slot ending in _data fills the table for its
// namesake.
class SampleEncoderTest : public QObject
{
    Q_OBJECT

private slots:
    void FindsSignalsAnywhereInTheRow_data();
    void FindsSignalsAnywhereInTheRow();
    void TakesRowsInAnyPortion();
    void TakesTheTimesOfRows();
    void NeedsLittleMemoryForManyChanges();
    void WritesTheSameFileEveryTime();
    void DropsWhatIsOnItsWayWhenCancelled();
    void RefusesWhatItCannotWrite();
    void ReportsAFullDisk();
    void LeavesAnOldFileToThoseWhoReadIt_data();
    void LeavesAnOldFileToThoseWhoReadIt();

private:
    void Define(int id, int bitOffset, int width)
    {
        SignalDefinition signal;
        signal.setId(id);
        signal.setName(QString::number(id));
        signal.setBitOffset(bitOffset);
        signal.setWidthInBits(width);
        definitions.AddSignal(signal);
    }

    void Start(SignalDataBaseEncoderForSamples &encoder, quint32 sampleWidth, const QString &file)
    {
        info = FileInfo();
        encoder.OpenOutputFile(file);
        encoder.SetSignalDefinition(&definitions);
        encoder.SetSampleWidth(sampleWidth);
        encoder.SetFileInfo(&info);
    }

    // The result of WaitDone is dropped here, so a failure while writing has to come out of
    // CloseOutputFile, as the tests for cancelling and for the full disk expect.
    int Finish(SignalDataBaseEncoderForSamples &encoder)
    {
        encoder.WaitDone();
        info.setNrOfSamples(1000000);
        info.setNrOfCaptures(1);
        SignalDataBaseCloseActions actions;
        actions.SetDefault();
        return encoder.CloseOutputFile(actions);
    }

    QTemporaryDir folder;
    // Must stand after folder, since members are initialised in the order of their declaration and
    // path is made from folder.
    const QString path = folder.filePath(QStringLiteral("capture.sdf"));
    SignalDefinitions definitions;
    FileInfo info;
};

void SampleEncoderTest::FindsSignalsAnywhereInTheRow_data()
{
    QTest::addColumn<int>("sampleWidth");
    QTest::addColumn<QList<QPoint>>("places"); // offset and width
    QTest::newRow("one bit") << 2 << QList<QPoint>{{13, 1}};
    QTest::newRow("no signal") << 2 << QList<QPoint>{};
    QTest::newRow("one row is one bit") << 1 << QList<QPoint>{{0, 1}};
    QTest::newRow("small ones side by side")
        << 5 << QList<QPoint>{{0, 4}, {4, 12}, {16, 6}, {22, 4}, {26, 8}, {38, 2}};
    QTest::newRow("whole bytes") << 16 << QList<QPoint>{{8, 16}, {24, 32}, {64, 64}};
    QTest::newRow("across words") << 18 << QList<QPoint>{{3, 64}, {67, 58}, {125, 1}, {126, 18}};
    QTest::newRow("wide ones") << 100 << QList<QPoint>{{5, 200}, {256, 512}, {799, 1}};
    QTest::newRow("a bus and its bits") << 1 << QList<QPoint>{{2, 4}, {2, 1}, {3, 1}, {4, 1}, {5, 1}};
    // These signals overlap, as they start 2 bits apart and are up to 130 bits wide. The furthest
    // end is that of i = 294, at 588 + 130 = 718 of 800 bits.
    QList<QPoint> many;
    for (int i = 0; i < 300; ++i)
        many.append({2 * i, i % 7 == 0 ? 130 : 1 + i % 40});
    QTest::newRow("many") << 100 << many;
}

void SampleEncoderTest::FindsSignalsAnywhereInTheRow()
{
    QFETCH(const int, sampleWidth);
    QFETCH(const QList<QPoint>, places);
    definitions.Clear();
    for (const QPoint &place : places)
        Define(definitions.NextSignalId(), place.x(), place.y());

    // Each row changes one random byte, or none.
    QRandomGenerator random(1);
    constexpr int rowCount = 5000;
    QByteArray rows;
    QByteArray row(sampleWidth, '\0');
    QByteArrayList expected;
    for (const auto &[id, signal] : definitions.getAllSignals())
        expected.append(QByteArray::number(id) + ':');
    // The entries start out empty and so differ from the values of row 0, which therefore count as
    // changes.
    QByteArrayList before(places.size());
    for (int i = 0; i < rowCount; ++i) {
        // Rows 3, 6, 9 and so on repeat the one before, which must add nothing to the file.
        if (i % 3 != 0)
            row[random.bounded(sampleWidth)] = char(random.generate());
        rows.append(row);
        const QByteArray digits =
            ToBinary(reinterpret_cast<const uchar *>(row.constData()), quint32(8 * sampleWidth));
        for (qsizetype signal = 0; signal < places.size(); ++signal) {
            const auto [offset, width] = std::pair(places[signal].x(), places[signal].y());
            // digits starts with the highest bit, so offsets count from its end: in a row of 16
            // bits, a signal at offset 13 with width 1 is the digit at 16 - 13 - 1 = 2.
            const QByteArray value = digits.mid(digits.size() - offset - width, width);
            if (value != before[signal])
                expected[signal] += ' ' + QByteArray::number(i) + '=' + value;
            before[signal] = value;
        }
    }

    SignalDataBaseEncoderForSamples encoder;
    Start(encoder, quint32(sampleWidth), path);
    QCOMPARE(encoder.Init(false), 0);
    QCOMPARE(encoder.AddSamples(reinterpret_cast<const uchar *>(rows.constData()), rowCount), 0);
    QCOMPARE(Finish(encoder), 0);
    QCOMPARE(DatabaseText(path), expected);
}

/// A counter of 24 bits over many pieces of rows.
void SampleEncoderTest::TakesRowsInAnyPortion()
{
    definitions.Clear();
    Define(1, 0, 24);
    Define(2, 23, 1);
    constexpr quint32 rowCount = 300000;
    std::vector<uchar> rows(3 * rowCount);
    QByteArray counter = "1:";
    for (quint32 i = 0; i < rowCount; ++i) {
        // The counter starts 100,000 below 2^23, so its bit 23, which is signal 2, turns to 1 in
        // row 100,000. The last value, 8,588,607, still fits into 24 bits.
        const quint32 value = i + (1 << 23) - 100000;
        std::copy_n(reinterpret_cast<const uchar *>(&value), 3, &rows[3 * i]);
        counter += ' ' + QByteArray::number(i) + '=' + ToBinary(&rows[3 * i], 24);
    }

    SignalDataBaseEncoderForSamples encoder;
    Start(encoder, 3, path);
    QCOMPARE(encoder.Init(false), 0);
    quint32 added = 0;
    // These portions come to 135,554 rows, and the change of signal 2 falls into the one of
    // 65,536, which covers the rows 70,018 to 135,553. A portion of 0 rows must succeed and move
    // nothing, at the start as well as later.
    for (const quint32 portion : {0u, 1u, 70000u, 17u, 65536u, 0u}) {
        QCOMPARE(encoder.AddSamples(&rows[3 * added], portion), 0);
        added += portion;
    }
    QCOMPARE(encoder.AddSamples(&rows[3 * added], rowCount - added), 0);
    QCOMPARE(encoder.getSampleCounter(), quint64(rowCount));
    QCOMPARE(Finish(encoder), 0);
    QVERIFY((DatabaseText(path) == QByteArrayList{counter, "2: 0=0 100000=1"}));
}

void SampleEncoderTest::TakesTheTimesOfRows()
{
    definitions.Clear();
    Define(1, 0, 2);
    // The row at 101 repeats the value before it and leaves no entry. Two rows share the time
    // 5,000,000,000, and the later one, 0, replaces the 2. That time also needs more than 32 bits.
    const uchar rows[] = {3, 1, 1, 2, 0};
    const quint64 times[] = {7, 100, 101, 5000000000, 5000000000};
    SignalDataBaseEncoderForSamples encoder;
    Start(encoder, 1, path);
    encoder.SetTimePerSample(true);
    QCOMPARE(encoder.Init(false), 0);
    QCOMPARE(encoder.AddSamples(rows, 5), -1);
    QCOMPARE(encoder.AddSamples(rows, reinterpret_cast<const uchar *>(times), 5), 0);
    // A time before the last one is refused, and so is timeLimit itself. The 3 of the refused row
    // must not turn up in the text below.
    for (const quint64 time : {times[4] - 1, SignalList::timeLimit})
        QCOMPARE(encoder.AddSamples(rows, reinterpret_cast<const uchar *>(&time), 1), -1);
    QCOMPARE(encoder.getSampleCounter(), quint64(0));
    QCOMPARE(Finish(encoder), 0);
    QCOMPARE(DatabaseText(path), QByteArrayList{"1: 7=11 100=01 5000000000=00"});
}

/// 2,048 probes that change in every sample.
void SampleEncoderTest::NeedsLittleMemoryForManyChanges()
{
    if (!canLimitMemory)
        QSKIP("The memory can't be limited here.");
    constexpr int probes = 2048;
    // 20,000 rows of 2,048 changes make 40,960,000 changes, so a limit of 1 << 30 bytes is about
    // 26 bytes for each.
    constexpr quint32 rowCount = 20000;
    definitions.Clear();
    for (int id = 1; id <= probes; ++id)
        Define(id, id - 1, 1);
    std::vector<uchar> rows(rowCount * probes / 8);
    for (size_t i = 0; i < rows.size(); ++i)
        rows[i] = i / (probes / 8) % 2 ? 0xff : 0;
    const int result = RunWithMemory(1 << 30, [&] {
        SignalDataBaseEncoderForSamples encoder;
        Start(encoder, probes / 8, path);
        return encoder.Init(false) == 0 && encoder.AddSamples(rows.data(), rowCount) == 0 &&
                       Finish(encoder) == 0
                   ? 0
                   : 1;
    });
    QCOMPARE(result, 0);
}

void SampleEncoderTest::WritesTheSameFileEveryTime()
{
    definitions.Clear();
    for (int id = 1; id <= 40; ++id)
        Define(id, id - 1, 1);
    std::vector<uchar> rows(5 * 200000);
    quint64 counter = 0;
    // A row holds the low 5 bytes of the counter, which ends at 7 * 199,999 = 1,399,993. So the
    // signals 1 to 21 change and 22 to 40 stay 0.
    for (size_t i = 0; i < rows.size(); i += 5, counter += 7)
        std::copy_n(reinterpret_cast<const uchar *>(&counter), 5, &rows[i]);

    QList<QByteArrayList> texts;
    for (int run = 0; run < 2; ++run) {
        SignalDataBaseEncoderForSamples encoder;
        Start(encoder, 5, path);
        QCOMPARE(encoder.Init(false), 0);
        encoder.AddSamples(rows.data(), 200000);
        QCOMPARE(Finish(encoder), 0);
        texts.append(DatabaseText(path, 1) + DatabaseText(path, 2));
    }
    QVERIFY(texts[0] == texts[1]);
    // Two texts that are both empty or both report an error would be equal too, so the first has
    // to hold plenty of changes.
    QVERIFY(texts[0].first().count('=') > 10000);
}

void SampleEncoderTest::DropsWhatIsOnItsWayWhenCancelled()
{
    definitions.Clear();
    Define(1, 0, 8);
    std::vector<uchar> rows(1 << 20);
    for (size_t i = 0; i < rows.size(); ++i)
        rows[i] = uchar(i);

    SignalDataBaseEncoderForSamples encoder;
    Start(encoder, 1, path);
    QCOMPARE(encoder.Init(false), 0);
    // Cancel may come before or during a call of AddSamples. The loop ends only when AddSamples
    // fails, and no check stands before the join, since destroying a std::thread that is still
    // joinable ends the program.
    std::thread canceller([&encoder] { encoder.Cancel(); });
    while (encoder.AddSamples(rows.data(), quint32(rows.size())) == 0)
        ;
    canceller.join();
    QCOMPARE(encoder.WaitDone(), -1);
    QCOMPARE(Finish(encoder), -1);
    QVERIFY(DatabaseText(path).first().startsWith("open -")); // if there is one at all
}

void SampleEncoderTest::RefusesWhatItCannotWrite()
{
    const uchar row[1] = {};
    definitions.Clear();
    Define(1, 0, 8);
    SignalDataBaseEncoderForSamples nowhere;
    Start(nowhere, 1, folder.filePath(QStringLiteral("missing/capture.sdf")));
    QCOMPARE(nowhere.Init(false), -1);
    QCOMPARE(nowhere.AddSamples(row, 1), -1);
    QCOMPARE(Finish(nowhere), -1);

    // Bits 4 to 8 need a ninth bit, while a row of 1 byte ends with bit 7.
    Define(2, 4, 5);
    SignalDataBaseEncoderForSamples beyondTheRow;
    Start(beyondTheRow, 1, path);
    QCOMPARE(beyondTheRow.Init(false), -1);
}

void SampleEncoderTest::ReportsAFullDisk()
{
    definitions.Clear();
    Define(1, 0, 8);
    std::vector<uchar> rows(1 << 20);
    for (size_t i = 0; i < rows.size(); ++i)
        rows[i] = uchar(i);

    const SmallDisk disk(1 << 20);
    SignalDataBaseEncoderForSamples encoder;
    Start(encoder, 1, path);
    QCOMPARE(encoder.Init(false), 0);
    while (encoder.AddSamples(rows.data(), quint32(rows.size())) == 0)
        ;
    QCOMPARE(Finish(encoder), -1);
    QVERIFY(DatabaseText(path).first().startsWith("open -")); // if there is one at all
}

void SampleEncoderTest::LeavesAnOldFileToThoseWhoReadIt_data()
{
    QTest::addColumn<bool>("comesMeanwhile");
    QTest::newRow("from before") << false;
    QTest::newRow("of another encoder, which was faster") << true;
}

void SampleEncoderTest::LeavesAnOldFileToThoseWhoReadIt()
{
    QFETCH(const bool, comesMeanwhile);
    // A file left by an earlier run would pass for the encoder's own when exists is asked below.
    QFile::remove(path);
    QFile old(path);
    const uchar *mapped = nullptr;
    const auto writeOld = [&] {
        QVERIFY(old.open(QIODevice::WriteOnly) && old.write(QByteArray(100000, 'x')) == 100000);
        old.close();
        QVERIFY(old.open(QIODevice::ReadOnly));
        mapped = old.map(0, 100000);
    };
    if (!comesMeanwhile)
        writeOld();

    definitions.Clear();
    Define(1, 0, 8);
    const uchar row = 5;
    SignalDataBaseEncoderForSamples encoder;
    Start(encoder, 1, path);
    QCOMPARE(encoder.Init(false), 0);
    QCOMPARE(encoder.AddSamples(&row, 1), 0);
    // path was removed at the start, so a file there now is the encoder's own, named before it is
    // closed, and the old one can't come in between.
    if (comesMeanwhile && QFile::exists(path))
        QSKIP("This disk can't have a file without a name.");
    if (comesMeanwhile)
        writeOld();
    QCOMPARE(Finish(encoder), 0);
    QCOMPARE(DatabaseText(path), QByteArrayList{"1: 0=00000101"});
    QVERIFY(QFileInfo(path).size() < 2000);
    // The first and the last byte still read x, so the old file was neither overwritten nor
    // shortened under its mapping.
    QCOMPARE(mapped[0], uchar('x'));
    QCOMPARE(mapped[99999], uchar('x'));
}

QTEST_GUILESS_MAIN(SampleEncoderTest)
#include "sample_encoder_test.moc"
