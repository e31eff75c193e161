/*
 * Checks that buses can be created, expanded and reversed in a capture file, and that a failed
 * edit leaves its bytes as they were. init() writes a fresh small capture before each test and
 * each data row. Run() opens it with a new decoder, and DatabaseText opens it once more to read
 * the result back. Some tests edit twice through one decoder, or from inside another edit, to see
 * when a decoder is out of date.
 */
#include "foundation/tests/standins/small_disk.h"
#include "foundation/tests/standins/test_files.h"
#include "signaldb/format/sdf_edit_lock.h"
#include "signaldb/signal_data_base_encoder_incr.h"
#include "signaldb/tests/database_text.h"

#include <QTemporaryDir>
#include <QTest>

class BusEditingTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void MakesABusOfSignals();
    void MakesSignalsOfTheBitsOfABus();
    void ReversesTheBitsOfABus();
    void MergesManyMembersOverManyBlocks();
    void LeavesTheFileAsItWasWhenItFails_data();
    void LeavesTheFileAsItWasWhenItFails();
    void KeepsTheEditOfSomebodyElse();
    void StopsWhenTheHeaderIsFull();

private:
    using Edit = std::function<int(SignalDataBaseEncoderIncr &)>;

    /// Opens the file anew for the edit.
    int Run(const Edit &edit)
    {
        SignalDataBaseDecoder decoder;
        SdfFileLocal file;
        file.setFileName(path);
        // Edits give 0 or -1, so -100 can't be taken for a refused edit.
        if (decoder.Open(&file) != 0)
            return -100;
        SignalDataBaseEncoderIncr encoder(&decoder);
        return edit(encoder);
    }

    static Edit CreateBus(const QList<int> &members)
    {
        return [members](SignalDataBaseEncoderIncr &encoder) {
            int id = 0;
            return encoder.RunCreateBus(members, id, QStringLiteral("bus"), nullptr);
        };
    }

    /// Signals 1 to 3 of one bit and 4 of four bits. Each row is a time and the four values, the last one
    /// first.
    void WriteCapture(const QList<std::pair<quint64, uchar>> &rows)
    {
        SignalDefinitions definitions;
        for (int id = 1; id <= 4; ++id) {
            SignalDefinition signal;
            signal.setId(id);
            signal.setName(QStringLiteral("s%1").arg(id));
            signal.setType(id == 4 ? SignalDefinition::Bus : SignalDefinition::Bit);
            signal.setWidthInBits(id == 4 ? 4 : 1);
            // Bits 0 to 2 of a row are signals 1 to 3, and signal 4 begins at bit 3: 0b1011'110
            // gives s4=1011, s3=1, s2=1 and s1=0.
            signal.setBitOffset(id - 1);
            definitions.AddSignal(signal);
        }
        FileInfo info;
        info.setNrOfSamples(100);
        info.setNrOfCaptures(1);
        SignalDataBaseEncoderForSamples encoder;
        encoder.OpenOutputFile(path);
        encoder.SetSignalDefinition(&definitions);
        encoder.SetSampleWidth(1);
        encoder.SetTimePerSample(true);
        encoder.SetFileInfo(&info);
        QCOMPARE(encoder.Init(false), 0);
        for (const auto &[time, row] : rows)
            encoder.AddSamples(&row, reinterpret_cast<const uchar *>(&time), 1);
        encoder.WaitDone();
        SignalDataBaseCloseActions actions;
        actions.SetDefault();
        QCOMPARE(encoder.CloseOutputFile(actions), 0);
    }

    QTemporaryDir folder;
    const QString path = folder.filePath(QStringLiteral("capture.sdf"));
};

void BusEditingTest::init()
{
    // Signals 1 and 2 change at 10, signals 3 and 4 at 12, and signal 1 again at 99. The expected
    // texts list just these changes.
    WriteCapture({{0, 0b0001'001}, {10, 0b0001'010}, {12, 0b1011'110}, {99, 0b1011'111}});
}

void BusEditingTest::MakesABusOfSignals()
{
    int id = 0;
    std::atomic<qint8> progress = 0;
    QCOMPARE(Run([&](SignalDataBaseEncoderIncr &encoder) {
                 // Signal 3 becomes bit 0, signal 1 bit 1 and signal 2 bit 2. The second mention
                 // of signal 1 is bit 3, which stays 0. At time 0 only signal 1 is set, hence
                 // 0010.
                 return encoder.RunCreateBus({3, 1, 2, 1}, id, QStringLiteral("größe"), &progress);
             }),
             0);
    QCOMPARE(id, 5);
    QCOMPARE(int(progress), 99);
    QCOMPARE(DatabaseText(path).last(), QByteArray("größe: 0=0010 10=0100 12=0101 99=0111"));
    QCOMPARE(DatabaseText(path).first(), QByteArray("s1: 0=1 10=0 99=1"));
    // A header that starts with 81 is refused as an edit that never ended, so a finished edit must
    // have 1 here.
    QCOMPARE(Content(path)[0], char(1));

    // An id of one's own, unless it is taken.
    for (const int expected : {0, -1}) {
        id = 20;
        QCOMPARE(Run([&](SignalDataBaseEncoderIncr &encoder) {
                     return encoder.RunCreateBus({1, 2}, id, QStringLiteral("b"), nullptr);
                 }),
                 expected);
    }
}

void BusEditingTest::MakesSignalsOfTheBitsOfABus()
{
    // Three ids are too few for four bits, so none of them is used and the next free ones, 5 to 8,
    // are handed back.
    QList<int> ids = {30, 31, 32};
    const Edit expand = [&](SignalDataBaseEncoderIncr &encoder) {
        return encoder.RunExpandBus(4, ids, nullptr);
    };
    QCOMPARE(Run(expand), 0);
    QCOMPARE(ids, (QList<int>{5, 6, 7, 8}));
    // Signal 4 goes from 0001 to 1011 at 12, so bits 1 and 3 change there, while bits 0 and 2 keep
    // a single entry.
    QCOMPARE(DatabaseText(path).mid(4),
             (QByteArrayList{"s4[0]: 0=1", "s4[1]: 0=0 12=1", "s4[2]: 0=0", "s4[3]: 0=0 12=1"}));

    ids = {40, 41, 42, 43};
    QCOMPARE(Run(expand), 0);
    QCOMPARE(ids, (QList<int>{40, 41, 42, 43}));
    QCOMPARE(DatabaseText(path).size(), 12);
}

void BusEditingTest::ReversesTheBitsOfABus()
{
    int swapped = 0;
    int swappedBack = 0;
    QCOMPARE(Run([&](SignalDataBaseEncoderIncr &encoder) { return encoder.RunSwapBus(4, swapped, nullptr); }),
             0);
    QCOMPARE(Run([&](SignalDataBaseEncoderIncr &encoder) {
                 return encoder.RunSwapBus(swapped, swappedBack, nullptr);
             }),
             0);
    QCOMPARE(DatabaseText(path).mid(3),
             (QByteArrayList{"s4: 0=0001 12=1011", "s4: 0=1000 12=1101", "s4: 0=0001 12=1011"}));

    SignalDataBaseDecoder decoder;
    SdfFileLocal file;
    file.setFileName(path);
    QCOMPARE(decoder.Open(&file), 0);
    // One reversal adds 0x2000 to the type, and the second takes it off again.
    QCOMPARE(int(decoder.GetSignalInfo(quint32(swapped))->getType()), 0x2010);
    QCOMPARE(int(decoder.GetSignalInfo(quint32(swappedBack))->getType()), 0x10);
}

void BusEditingTest::MergesManyMembersOverManyBlocks()
{
    QList<std::pair<quint64, uchar>> rows;
    QByteArray expected = "bus:";
    // Signal 1 changes in each row, signal 2 in every second and signal 3 in every fourth, so
    // lists of very different length are merged. The bus still gets a value in each row; row 5
    // gives 10=101.
    for (quint64 i = 0; i < 200000; ++i) {
        rows.append({2 * i, uchar(i & 7)});
        expected +=
            ' ' + QByteArray::number(2 * i) + '=' + QByteArray::number(i & 7, 2).rightJustified(3, '0');
    }
    WriteCapture(rows);
    QCOMPARE(Run(CreateBus({1, 2, 3})), 0);
    QVERIFY(DatabaseText(path).last() == expected);
}

void BusEditingTest::LeavesTheFileAsItWasWhenItFails_data()
{
    QTest::addColumn<QList<int>>("members");
    QTest::addColumn<int>("room");
    // The room is in bytes beyond the present size of the file. The last two rows have plenty, so
    // that only their members can make them fail.
    QTest::newRow("no room for the block") << QList<int>{1, 2} << 1;
    QTest::newRow("no room for the index") << QList<int>{1, 2} << 15;
    QTest::newRow("no members") << QList<int>{} << 1000000;
    QTest::newRow("unknown member") << QList<int>{1, 77} << 1000000;
}

void BusEditingTest::LeavesTheFileAsItWasWhenItFails()
{
    QFETCH(const QList<int>, members);
    QFETCH(const int, room);
    const QByteArray before = Content(path);
    {
        const SmallDisk disk(before.size() + room);
        QCOMPARE(Run(CreateBus(members)), -1);
    }
    QVERIFY(Content(path) == before);

    // While somebody else edits the file, nobody touches it.
    SdfEditLock lock(path);
    QVERIFY(lock.tryLock());
    // These members are valid and the disk has room, so it is the lock that makes this edit fail.
    QCOMPARE(Run(CreateBus({1, 2})), -1);
    QVERIFY(Content(path) == before);
    lock.unlock();

    // Who has it open makes room, and tries again.
    QTest::qSleep(20); // the clock of files is slow
    // Both edits share one decoder, so the failed one must not put it out of date. The result -100
    // means that the first edit went through against expectation.
    const Edit again = [&](SignalDataBaseEncoderIncr &encoder) {
        {
            const SmallDisk disk(before.size() + room);
            if (CreateBus(members)(encoder) == 0)
                return -100;
        }
        return CreateBus({1, 2})(encoder);
    };
    QCOMPARE(Run(again), 0);
}

/// Two viewers show the same file.
void BusEditingTest::KeepsTheEditOfSomebodyElse()
{
    // The outer decoder opened the file before the inner Run() changed it, so the outer edit must
    // be refused.
    const Edit editAfterAnother = [this](SignalDataBaseEncoderIncr &encoder) {
        return Run(CreateBus({1, 2})) == 0 ? CreateBus({2, 3})(encoder) : -100;
    };
    QCOMPARE(Run(editAfterAnother), -1);
    // Only the bus of the inner edit is there. Neither of its members changes at 12, so it has no
    // value at that time.
    QCOMPARE(DatabaseText(path).mid(4), QByteArrayList{"bus: 0=01 10=10 99=11"});
    QCOMPARE(Run(CreateBus({2, 3})), 0);
}

void BusEditingTest::StopsWhenTheHeaderIsFull()
{
    int edits = 0;
    // Should no edit ever be refused, 1000 ends the loop and the check below fails.
    while (edits < 1000 && Run(CreateBus({1, 2})) == 0)
        ++edits;
    QVERIFY2(edits >= 109 && edits < 1000, qPrintable(QString::number(edits)));
    const QByteArray full = Content(path);
    QCOMPARE(Run(CreateBus({1, 2})), -1);
    QVERIFY(Content(path) == full);
    QCOMPARE(DatabaseText(path).size(), 4 + edits);
}

QTEST_GUILESS_MAIN(BusEditingTest)
#include "bus_editing_test.moc"
