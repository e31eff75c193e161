/*
 * Builds signal databases in memory, opens them through SignalDataBaseDecoder as a local file or
 * from an appliance, and checks what searches, steps and windows return. FindSignalValue sets the
 * place from which NextSignalValue and PreviousSignalValue go on, so the order of these calls
 * matters. Other tests damage the bytes of a good file, or shorten the file or cut the appliance
 * off after opening, and expect a reported failure. A few use parts directly: the writing of
 * values as text, the cache of decoded blocks and the joining of transfers.
 */
#include "capturetypes/tests/standins/vantel_stand_in.h"
#include "foundation/files/zem_file_remote.h"
#include "foundation/tests/standins/small_disk.h"
#include "foundation/tests/standins/test_files.h"
#include "signaldb/decoder/preload_data_criteria.h"
#include "signaldb/format/file_map_to_memory.h"
#include "signaldb/format/sdf_edit_lock.h"
#include "signaldb/signal_data_base_decoder.h"
#include "signaldb/tests/database_text.h"
#include "signaldb/tests/sdf_builder.h"

#include <QTemporaryDir>
#include <QTest>

namespace
{
using Entry = SdfBuilder::Entry;

// Lays the number out with its lowest byte first on a little-endian machine: Value(2, 0x1234) is
// 34 12. Bytes past the eighth stay zero, and a width below 8 drops the upper bytes of the number.
QByteArray Value(int widthInBytes, quint64 number)
{
    QByteArray value(widthInBytes, '\0');
    std::memcpy(value.data(), &number, size_t(std::min(widthInBytes, 8)));
    return value;
}

/// Signal 1 has the value n % 2 at the time 10 n, for n from 10 to 19 and from 100 to 104, in two blocks.
SdfBuilder TwoBlocks()
{
    // RefusesDamagedRecords looks for exact bytes of this file, so a change to the name, the times
    // or the blocks here breaks its patterns.
    SdfBuilder builder;
    builder.AddSignal(1, "bit", 1);
    for (const auto &[first, last] : {std::pair{10, 19}, std::pair{100, 104}}) {
        QList<Entry> entries;
        for (int n = first; n <= last; ++n)
            entries.append({quint64(10 * n), Value(1, n % 2)});
        builder.AddBlock(1, 0, entries);
    }
    return builder;
}

// Gives -1 for a missing value, so that a comparison fails instead of reading through null.
qint64 TimeOf(const SignalValue *value) { return value ? qint64(value->getTimestamp()) : -1; }
} // namespace

class SignalDataBaseDecoderTest : public QObject
{
    Q_OBJECT

    QTemporaryDir folder;

    QString Path() const { return folder.filePath("capture.sdf"); }
    // The SdfFileLocal ends with this call while the tests go on reading, so the decoder must not
    // need it after Open.
    int OpenFile(SignalDataBaseDecoder &decoder, const QByteArray &bytes) const
    {
        const SdfFileLocal file = StoreFile(Path(), bytes);
        return decoder.Open(&file);
    }

private slots:
    void FindsTheValueInForce_data()
    {
        QTest::addColumn<quint64>("searched");
        QTest::addColumn<qint64>("found");
        // The value in force is the last one at or before the time searched, so 999 gives 190 from
        // the block before. A time before the first value gives the first one, here 100 for 50.
        QTest::newRow("before the first value") << 50ULL << 100LL;
        QTest::newRow("on a value") << 110ULL << 110LL;
        QTest::newRow("between values") << 119ULL << 110LL;
        QTest::newRow("between blocks") << 999ULL << 190LL;
        QTest::newRow("on a block") << 1000ULL << 1000LL;
        QTest::newRow("after the last value") << 5000ULL << 1040LL;
    }
    void FindsTheValueInForce()
    {
        QFETCH(quint64, searched);
        SignalDataBaseDecoder decoder;
        QCOMPARE(OpenFile(decoder, TwoBlocks().File()), 0);
        const SignalValue *value = decoder.FindSignalValue({1, searched});
        QTEST(TimeOf(value), "found");
        // Value and time have to come from the same entry: at 190, n is 19 and the value 1.
        QCOMPARE(*value->getValueBuffer(), value->getTimestamp() / 10 % 2);
    }

    void FindsNothingWithoutAValue()
    {
        SignalDataBaseDecoder decoder;
        QCOMPARE(OpenFile(decoder, TwoBlocks().File()), 0);
        // A step needs a search that found something. The failed searches below, for signal 2 and
        // for folding level 1, must not leave a place to step from either.
        QVERIFY(!decoder.NextSignalValue());
        QVERIFY(!decoder.FindSignalValue({2, 100}));
        QVERIFY(!decoder.FindSignalValue({1, 100, 1}));
        QVERIFY(!decoder.NextSignalValue());
        QVERIFY(!decoder.PreviousSignalValue());
        QVERIFY(decoder.GetValueRuns(1, 1, 0, 100).isEmpty());
    }

    void StepsThroughAllBlocks()
    {
        SignalDataBaseDecoder decoder;
        QCOMPARE(OpenFile(decoder, TwoBlocks().File()), 0);
        QList<qint64> forwards;
        for (const SignalValue *v = decoder.FindSignalValue({1, 0}); v; v = decoder.NextSignalValue())
            forwards.append(TimeOf(v));
        // The first block has 10 values and the second 5, so index 10 is the first value after the
        // change of blocks.
        QCOMPARE(forwards.size(), 15);
        QCOMPARE(forwards[10], 1000);

        // A step past the end stands behind the last value.
        QList<qint64> backwards;
        while (const SignalValue *v = decoder.PreviousSignalValue())
            backwards.prepend(TimeOf(v));
        QCOMPARE(backwards, forwards);
    }

    /// Else a search through all signals of a large capture would use up the memory.
    void ForgetsTheBlocksOfSignalsSeenBefore()
    {
        constexpr int signalCount = 200;
        constexpr int valueLength = 128 * 1024;
        SdfBuilder builder;
        for (int id = 1; id <= signalCount; ++id) {
            builder.AddSignal(id, "wide", 8 * valueLength);
            builder.AddBlock(id, 0, {{0, Value(valueLength, id)}});
        }
        VantelStandIn appliance;
        appliance.files["wide.sdf"] = builder.File();
        SdfFileRemote sdfFile;
        sdfFile.setFileName("wide.sdf");
        sdfFile.setVantelIntf(&appliance);
        SignalDataBaseDecoder decoder;
        QCOMPARE(decoder.Open(&sdfFile), 0);
        // Each search goes to another signal, 200 blocks of 128 KiB or 25 MiB in all, so that the
        // early ones have to make room.
        for (quint32 id = 1; id <= signalCount; ++id)
            QCOMPARE(*decoder.FindSignalValue({id, 0})->getValueBuffer(), id);
        appliance.failing = true; // only what was kept can be read
        QVERIFY(!decoder.FindSignalValue({1, 0}));
        QVERIFY(decoder.FindSignalValue({signalCount, 0}));
    }

    void ListsTheBlocksOfAWindow_data()
    {
        QTest::addColumn<quint64>("first");
        QTest::addColumn<quint64>("last");
        QTest::addColumn<QList<quint64>>("blocks");
        // A window also takes in the block with the value in force at its start: from 150 that is
        // the block of 100, whose entry at 120 still holds. Before the first block and after the
        // last one, the nearest block is listed alone.
        QTest::newRow("inside and after") << 150ULL << 250ULL << QList<quint64>{100, 200};
        QTest::newRow("one time") << 100ULL << 100ULL << QList<quint64>{100};
        QTest::newRow("before all") << 20ULL << 40ULL << QList<quint64>{50};
        QTest::newRow("after all") << 300ULL << 400ULL << QList<quint64>{200};
        QTest::newRow("all") << 0ULL << 1000ULL << QList<quint64>{50, 100, 200};
    }
    void ListsTheBlocksOfAWindow()
    {
        SdfBuilder builder;
        builder.AddSignal(1, "bit", 1);
        for (const quint64 time : {200, 50, 100}) // a record may list them in any order
            builder.AddBlock(1, 0, {{time, Value(1, 0)}, {time + 20, Value(1, 1)}});
        SignalDataBaseDecoder decoder;
        QCOMPARE(OpenFile(decoder, builder.File()), 0);

        QFETCH(quint64, first);
        QFETCH(quint64, last);
        QList<quint64> blocks;
        for (const FileIndexItem *item : decoder.GetBlockIndex({1, 0, first, last}))
            blocks.append(item->getTimestamp());
        QTEST(blocks, "blocks");

        // The runs hold what a walk through the same window finds.
        QList<quint64> walked = {decoder.FindSignalValue({1, first})->getTimestamp()};
        // The walk starts with the value in force and stops at the first time past last: the
        // window from 150 to 250 gives 120, 200 and 220.
        for (const SignalValue *v = nullptr; (v = decoder.NextSignalValue()) && v->getTimestamp() <= last;)
            walked.append(v->getTimestamp());
        QList<quint64> inRuns;
        for (const ValueRun &run : decoder.GetValueRuns(1, 0, first, last))
            inRuns.append(QList<quint64>(run.Times(), run.Times() + run.Count()));
        QCOMPARE(inRuns, walked);
    }

    void ShowsTheFacetsOfSummaries()
    {
        SdfBuilder builder;
        builder.AddSignal(1, "bit", 1);
        builder.AddSignal(2, "bus", 12);
        for (const int id : {1, 2})
            builder.AddBlock(id, 0, {{0, Value(id, 0)}});
        // A folded entry of a single bit is one byte, whose bit 1 gives the current value: 0b101
        // shows 0 and 0b010 shows 1. There is no minimum or maximum for it, so those texts are
        // empty.
        builder.AddBlock(1, 1, {{0, Value(1, 0b101)}, {16, Value(1, 0b010)}});
        // A folded entry of a bus has four parts of the full width. The first two are 105 and 107,
        // of which 107 also counts as the current value; then come the minimum 002 and the maximum
        // 109. The fourth text is 1 here and 0 for the entry at 256, whose parts are all 800.
        builder.AddBlock(2, 2,
                         {{0, Value(2, 0x105) + Value(2, 0x107) + Value(2, 0x002) + Value(2, 0x109)},
                          {256, Value(2, 0x800).repeated(4)}});
        SignalDataBaseDecoder decoder;
        QCOMPARE(OpenFile(decoder, builder.File()), 0);
        QCOMPARE(decoder.MaxFoldingLevel(1), 1);
        QCOMPARE(decoder.MaxFoldingLevel(2), 2);
        QCOMPARE(decoder.MaxFoldingLevel(3), 0);

        const auto facets = [](const SignalValue *value) {
            QStringList texts;
            // Goes one past ValueMax: a folded value has no text for that type, while an unfolded
            // one gives its single value for each type.
            for (quint32 type = ValueCurrent; type <= ValueMax + 1; ++type)
                texts.append(value->toStr(ValueType(type), RadixHex));
            return texts.join(' ');
        };
        QCOMPARE(facets(decoder.FindSignalValue({1, 0, 1})), QString("0 1 0 1   "));
        QCOMPARE(facets(decoder.NextSignalValue()), QString("1 0 1 0   "));
        QCOMPARE(facets(decoder.FindSignalValue({2, 0, 2})), QString("107 105 107 1 002 109 "));
        QCOMPARE(facets(decoder.NextSignalValue()), QString("800 800 800 0 800 800 "));
        const SignalValue *stored = decoder.FindSignalValue({2, 0, 0});
        QCOMPARE(facets(stored), QString("000 000 000 000 000 000 000"));
        QCOMPARE(stored->toStr(ValueCurrent, ValueRadix(6)), QString());
    }

    void WritesValuesInEveryRadix_data()
    {
        QTest::addColumn<int>("width");
        QTest::addColumn<quint64>("value");
        QTest::addColumn<QString>("texts");
        // As a two's complement, 0x13 in 5 bits is 19 - 32 = -13. With a sign bit, the top bit is
        // the minus and the other four, 0011, are 3, which makes -3.
        QTest::newRow("5 bits") << 5 << 0x13ULL << "10011 13 19 -13 -3";
        QTest::newRow("12 bits") << 12 << 0xA34ULL << "101000110100 A34 2612 -1484 -564";
        QTest::newRow("16 bits") << 16 << 0xFFFFULL << "1111111111111111 FFFF 65535 -1 -32767";
        // Read with a sign bit, 0x80 has the sign set and nothing else, and is written as 0
        // without a minus.
        QTest::newRow("only the sign") << 8 << 0x80ULL << "10000000 80 128 -128 0";
        QTest::newRow("one bit") << 1 << 1ULL << "1 1 1 -1 0";
        QTest::newRow("zero") << 4 << 0ULL << "0000 0 0 0 0";
    }
    void WritesValuesInEveryRadix()
    {
        QFETCH(int, width);
        QFETCH(quint64, value);
        SignalInfo info;
        info.setWidthInBits(quint32(width));
        SignalValueRaw raw(&info);
        const QByteArray bytes = Value(2, value);
        const quint64 time = 0;
        raw.setResult({&time, reinterpret_cast<const uchar *>(bytes.constData())});
        QStringList texts;
        for (const ValueRadix radix : {RadixBin, RadixHex, RadixUnsigned, RadixTwosComplement, RadixSigBit})
            texts.append(raw.toStr(ValueCurrent, radix));
        QTEST(texts.join(' '), "texts");
    }

    void KnowsTheSignalsOfAllWritings()
    {
        using Type = SignalDefinition::SignalType;
        SdfBuilder builder;
        builder.AddSignal(3, "clk", 1);
        builder.AddSignal(5, "data", 2, SignalDefinition::Bus);
        // The decoder refuses a file in which a signal has no block in the index, so each signal
        // gets one even where just its definition matters.
        for (const int id : {3, 5})
            builder.AddBlock(id, 0, {{0, Value(1, 1)}});
        builder.EndRecord();
        builder.AddSignal(9, "data[0]", 1, SignalDefinition::BusBit, 5);
        builder.AddSignal(10, "data[1]", 1, SignalDefinition::BusBit, 5);
        builder.AddSignal(12, "", 3, SignalDefinition::CreatedBus, 0, {10, 3, 9});
        // For a swapped bus the stored parent is the bus it was made from, so the decoder reports
        // 5 as its base and 0 as its parent.
        builder.AddSignal(13, "data", 2, Type(SignalDefinition::SwappedBus | SignalDefinition::SwapParity),
                          5);
        builder.AddSignal(14, "data", 2, SignalDefinition::SwappedBus, 13);
        for (const int id : {9, 10, 12, 13, 14})
            builder.AddBlock(id, 0, {{0, Value(1, 1)}});

        SignalDataBaseDecoder decoder;
        QCOMPARE(OpenFile(decoder, builder.File()), 0);
        QList<quint32> ids;
        for (const SignalInfo *signal : decoder.GetSignalInfoList())
            ids.append(signal->getId());
        QCOMPARE(ids, (QList<quint32>{3, 5, 9, 10, 12, 13, 14}));
        // The first writing stored no children for 5. The decoder adds 9 and 10, which name 5 as
        // their parent, but not 13, which is a swapped bus.
        QCOMPARE(decoder.GetSignalInfo(5)->getChildIds(), (QList<int>{9, 10}));
        QCOMPARE(decoder.GetSignalInfo(9)->getParentId(), 5);
        QCOMPARE(decoder.GetSignalInfo(9)->getBaseId(), 0);
        QCOMPARE(decoder.GetSignalInfo(12)->getChildIds(), (QList<int>{10, 3, 9}));
        QCOMPARE(decoder.GetSignalInfo(13)->getBaseId(), 5);
        QCOMPARE(decoder.GetSignalInfo(13)->getParentId(), 0);
        QVERIFY(decoder.GetSignalInfo(13)->getSwappedBus());
        // Both are of the type SwappedBus, yet getSwappedBus is true only for 13, which carries
        // SwapParity; 14 is made from 13 and lacks it.
        QVERIFY(!decoder.GetSignalInfo(14)->getSwappedBus());
        QVERIFY(decoder.ValidSignalIds({3, 14}));
        QVERIFY(!decoder.ValidSignalIds({3, 4}));
        QCOMPARE(decoder.GetLastSignalId(), 14);
    }

    void LeavesOutASecondDefinitionWithItsBlocks()
    {
        SdfBuilder builder;
        builder.AddSignal(8, "wide", 16);
        builder.AddBlock(8, 0, {{0, Value(2, 0x1234)}});
        builder.EndRecord();
        builder.AddSignal(2, "later", 1);
        builder.AddSignal(8, "narrow", 1);
        builder.AddBlock(2, 0, {{0, Value(1, 1)}});
        builder.AddBlock(8, 0, {{5, Value(1, 1)}, {6, Value(1, 0)}});

        SignalDataBaseDecoder decoder;
        QCOMPARE(OpenFile(decoder, builder.File()), 0);
        QCOMPARE(decoder.GetSignalInfo(8)->getName(), QString("wide"));
        // The definition left out has entries at 5 and 6. If its blocks counted, the search at 100
        // would find the one at 6 instead of the wide value at 0.
        QCOMPARE(decoder.FindSignalValue({8, 100})->toStr(ValueCurrent, RadixHex), QString("1234"));
        QVERIFY(!decoder.NextSignalValue());
        // The highest id counts, though 2 was defined after the 8 that is kept.
        QCOMPARE(decoder.GetLastSignalId(), 8);
    }

    void ReadsTheFilesOfAnotherWriter()
    {
        const auto text = [](const QString &name) {
            return DatabaseText(InProject("../shared/data/sdf/") + name + ".sdf");
        };
        if (!QFile::exists(InProject("../shared/data/sdf")))
            QSKIP("The files of the other writer aren't beside the project.");
        const QByteArrayList plain = text("plain");
        QCOMPARE(plain.size(), 2);
        QCOMPARE(text("defs_last"), plain);
        // The one difference from plain is a further change of the second signal at 50.
        QCOMPARE(text("later_blocks"), (QByteArrayList{plain[0], plain[1] + " 50=000000000111"}));
        QCOMPARE(text("width0"), plain.first(1));
    }

    void ReadsNamesOfBothEncodings()
    {
        SdfBuilder builder;
        builder.AddSignal(1, QString::fromUtf8("größe_µ"), 1);
        builder.AddSignal(2, "gr??e", 1);
        for (const int id : {1, 2})
            builder.AddBlock(id, 0, {{0, Value(1, 1)}});
        QByteArray file = builder.File();
        // Two question marks give way to two bytes, so the length of the name and the offsets
        // after it stay right. F6 and DF are ö and ß in Latin-1 and no valid UTF-8 here. The
        // literal is split because an e straight after \xDF would be read as a hexadecimal digit.
        file.replace("gr??e", "gr\xF6\xDF"
                              "e"); // as the appliance writes it
        SignalDataBaseDecoder decoder;
        QCOMPARE(OpenFile(decoder, file), 0);
        QCOMPARE(decoder.GetSignalInfo(1)->getName(), QString::fromUtf8("größe_µ"));
        QCOMPARE(decoder.GetSignalInfo(2)->getName(), QString::fromUtf8("größe"));
    }

    void TellsWhyAFileIsRefused_data()
    {
        QTest::addColumn<QByteArray>("file");
        QTest::addColumn<int>("result");
        const QByteArray good = TwoBlocks().File();
        QByteArray otherFormat = good;
        otherFormat[5] = 0;
        SdfBuilder withoutIndex = TwoBlocks();
        withoutIndex.AddSignal(2, "no values", 1);
        SdfBuilder oneSample = TwoBlocks();
        // Takes effect because info is written when File ends the record. The 1 sample then equals
        // the 1 capture that the builder sets.
        oneSample.info.setNrOfSamples(1);
        SdfBuilder noCapture = TwoBlocks();
        noCapture.info.setNrOfCaptures(0);

        QTest::newRow("empty") << QByteArray() << -1;
        QTest::newRow("text") << QByteArray("Here is some text.") << -20;
        QTest::newRow("never closed") << QByteArray(2000, '\0') << -20;
        QTest::newRow("other format") << otherFormat << -10;
        QTest::newRow("signal without index") << withoutIndex.File() << -20;
        QTest::newRow("not more samples than captures") << oneSample.File() << -20;
        QTest::newRow("no captures") << noCapture.File() << -20;
        // With a single record the file information comes last in the file, so the missing byte is
        // one of its own.
        QTest::newRow("cut off in the information") << good.chopped(1) << -1;
        QTest::newRow("cut off before the index") << good.first(1030) << -1;
    }
    void TellsWhyAFileIsRefused()
    {
        QFETCH(QByteArray, file);
        SignalDataBaseDecoder decoder;
        QTEST(OpenFile(decoder, file), "result");
        // A failed Open leaves the decoder as if nothing were open, without a name and without
        // values.
        QCOMPARE(decoder.FileName(), QString());
        QVERIFY(!decoder.FindSignalValue({1, 100}));
        QCOMPARE(decoder.Open(nullptr), -1);
    }

    void RefusesDamagedRecords_data()
    {
        // The index record of the file reads, in hexadecimal: 03 201B, then one definition (01 11) of the
        // signal 1, type 1, width 1, name "bit" (11 11 11 13 626974), then its index: 02 11 10 with 8 numbers
        // (18), which are offset, size, time and number of entries of 3400 201C 2064 1A and 341C 1D 33E8 15,
        // then 00.
        QTest::addColumn<QByteArray>("part");
        QTest::addColumn<QByteArray>("damaged");
        QTest::addColumn<bool>("opens");
        // Tells whether Open succeeds. Damage that upsets the reading of the record, or a block
        // past the end, refuses the whole file; a signal of width 0 or a wrong count of entries
        // costs just the values.
        const struct {
            const char *name, *part, *damaged;
            bool opens;
        } cases[] = {
            {"record past the end", "03201B", "0320FF", false},
            {"more definitions than bytes", "201B0111", "201B011F", false},
            {"number too wide for its field", "1111111362", "1111FF1362", false},
            {"signal without width", "1111111362", "1111101362", true},
            {"name past the end", "111362", "113F62", false},
            {"more numbers than bytes", "021110183400",
             "021110"
             "3F"
             "3400",
             false},
            {"block past the end", "201C2064", "2FFF2064", false},
            {"more entries than the block has bytes", "20641A", "20641F", true},
            {"no entries", "20641A341C1D33E815", "206410341C1D33E810", true},
        };
        for (const auto &c : cases)
            QTest::newRow(c.name) << QByteArray::fromHex(c.part) << QByteArray::fromHex(c.damaged) << c.opens;
    }
    void RefusesDamagedRecords()
    {
        QFETCH(QByteArray, part);
        QFETCH(QByteArray, damaged);
        QFETCH(bool, opens);
        QByteArray file = TwoBlocks().File();
        // A part found twice would be damaged in two places. The replacements are as long as the
        // parts, so nothing behind them moves.
        QCOMPARE(file.count(part), 1);
        SignalDataBaseDecoder decoder;
        QCOMPARE(OpenFile(decoder, file.replace(part, damaged)) == 0, opens);
        QVERIFY(!decoder.FindSignalValue({1, 100}));
        // The window takes in the second block too, which is undamaged in the case with too many
        // entries. One unreadable block still leaves no runs at all.
        QVERIFY(decoder.GetValueRuns(1, 0, 0, 5000).isEmpty());
    }

    void OpensOneFileAfterAnother()
    {
        SdfBuilder first;
        first.AddSignal(1, "bus", 8);
        first.AddBlock(1, 0, {{0, Value(1, 7)}});
        first.AddBlock(1, 3, {{0, Value(4, 7)}});
        SignalDataBaseDecoder decoder;
        QCOMPARE(OpenFile(decoder, first.File()), 0);
        QVERIFY(decoder.FindSignalValue({1, 0}));

        // The decoder still has the first file open, and writing over it in place would change
        // what lies under it, so the path gets a new file.
        QFile::remove(Path());
        QCOMPARE(OpenFile(decoder, TwoBlocks().File()), 0);
        QVERIFY(!decoder.NextSignalValue());
        // The first file had a block at folding level 3. Neither that level nor the place of the
        // last search may carry over.
        QCOMPARE(decoder.MaxFoldingLevel(1), 0);
        QCOMPARE(TimeOf(decoder.FindSignalValue({1, 0})), 100);
    }

    void ABlockWhoseTimesDescendIsUnreadable()
    {
        SdfBuilder builder;
        builder.AddSignal(1, "a", 1);
        // As distances from the first entry the times are stored as 0, 45 and 15. Open succeeds
        // all the same; the descent shows when the values are asked for.
        builder.AddBlock(1, 0, {{5, Value(1, 0)}, {50, Value(1, 1)}, {20, Value(1, 0)}});
        SignalDataBaseDecoder decoder;
        QCOMPARE(OpenFile(decoder, builder.File()), 0);
        QVERIFY(decoder.GetValueRuns(1, 0, 0, 100).isEmpty());
        QVERIFY(decoder.Unreadable());
    }

    void SurvivesAFileThatIsShortened()
    {
        SignalDataBaseDecoder decoder;
        QString log;
        connect(&decoder, &SignalDataBaseDecoder::Log, [&log](const QString &text) { log += text; });
        QCOMPARE(OpenFile(decoder, TwoBlocks().File()), 0);
        // The blocks and the index now lie past the end of the file, while the decoder still has
        // their offsets from before. It has to notice this instead of reading there.
        QVERIFY(QFile::resize(Path(), 100));
        QVERIFY(!decoder.FindSignalValue({1, 100}));
        QVERIFY(decoder.Unreadable());
        QVERIFY(log.contains("has changed since it was opened"));
    }

    void KeepsDecodedBlocksWithinBounds()
    {
        // Blocks of 1 MiB decoded.
        constexpr quint64 mib = 1024 * 1024;
        constexpr quint32 entries = 1024;
        // A stored entry takes 1 byte for the time and 1,016 for the value. Decoded, the time
        // takes 8 bytes, so 1,024 entries of 8 + 1,016 bytes come to 1 MiB.
        const QByteArray stored(entries * (1 + mib / entries - 8), '\x10');
        const auto describe = [&](quint32 length) {
            BlockDecoderCfg cfg;
            cfg.buf = reinterpret_cast<const uchar *>(stored.constData());
            cfg.length = quint64(stored.size());
            cfg.nrOfSamples = entries;
            cfg.signalWidth = 8 * length;
            return cfg;
        };
        // The cache is asked for a block by the address of its item, so the items can stay empty
        // but must not move.
        const std::vector<FileIndexItem> items(1000);
        const auto add = [&](SignalsDb &cache, int first, int last) {
            for (int i = first; i <= last; ++i)
                cache.AddBlock(&items[size_t(i)], DecodeBlock(describe(mib / entries - 8)));
        };

        SignalsDb cache;
        add(cache, 0, 127);
        QCOMPARE(cache.Size(), 128 * mib); // the first look at the size comes with the 129th block
        // Holding the block keeps it in the cache: at the 129th block the cache shrinks to 15 MiB,
        // and block 0 stays although block 1, which came later, goes.
        const SignalsDb::Block inUse = cache.GetBlock(&items[0]);
        QVERIFY(inUse);
        add(cache, 128, 128);
        QCOMPARE(cache.Size(), 15 * mib);
        QVERIFY(cache.GetBlock(&items[0]));
        QVERIFY(!cache.GetBlock(&items[1]));
        QVERIFY(cache.GetBlock(&items[127]));

        cache.setDisableMemoryManagement(true);
        // With the management off, 172 blocks join the 15 and block 127 stays. Turning it on again
        // shrinks the cache at once, before another block comes.
        add(cache, 129, 300);
        QVERIFY(cache.GetBlock(&items[127]));
        cache.setDisableMemoryManagement(false);
        QCOMPARE(cache.Size(), 14 * mib);
        QVERIFY(cache.GetBlock(&items[300]));
    }

    void ReadsWideBuses()
    {
        // A folded value of 512 bits takes 256 bytes.
        SdfBuilder builder;
        builder.AddSignal(1, "data", 512);
        QList<Entry> entries;
        for (int i = 0; i < 3; ++i) {
            QByteArray value;
            // The parts of entry 1 are the letters e, f, g and h, or 65 to 68, so ValueFirst reads
            // the first part and ValueMax the fourth. Entry 2 holds 69 to 6C, and ValueMin reads
            // its third part, 6B.
            for (int part = 0; part < 4; ++part)
                value += QByteArray(64, char('a' + 4 * i + part));
            entries.append({quint64(16 * i), value});
        }
        builder.AddBlock(1, 0, {{0, QByteArray(64, 'x')}});
        builder.AddBlock(1, 1, entries);
        SignalDataBaseDecoder decoder;
        QCOMPARE(OpenFile(decoder, builder.File()), 0);
        const SignalValue *value = decoder.FindSignalValue({1, 20, 1});
        QCOMPARE(TimeOf(value), 16);
        QCOMPARE(value->toStr(ValueFirst, RadixHex), QString("65").repeated(64));
        QCOMPARE(value->toStr(ValueMax, RadixHex), QString("68").repeated(64));
        value = decoder.NextSignalValue();
        QCOMPARE(value->toStr(ValueMin, RadixHex), QString("6B").repeated(64));
    }

    void ReadsMoreBlocksThanTheSystemAllowsMappings()
    {
        // Linux allows a process about 65,530 mappings by default, so keeping a mapping for each
        // block would fail before the last one.
        constexpr int count = 70000;
        SdfBuilder builder;
        builder.AddSignal(1, "bit", 1);
        for (int i = 0; i < count; ++i)
            builder.AddBlock(1, 0, {{quint64(i), Value(1, i % 2)}});
        SignalDataBaseDecoder decoder;
        QCOMPARE(OpenFile(decoder, builder.File()), 0);
        int read = 0;
        for (const SignalValue *v = decoder.FindSignalValue({1, 0}); v; v = decoder.NextSignalValue())
            ++read;
        QCOMPARE(read, count);
    }

    void PutsAnAbandonedEditRight()
    {
        const QByteArray whole = TwoBlocks().File();
        QByteArray interrupted = whole + "half a block";
        // Marks the file as being edited; the tail is a block whose writing broke off. Opening has
        // to take back the mark and pass over the tail.
        interrupted[0] = '\x81';
        {
            StoreFile(Path(), interrupted);
            QVERIFY(QFile::link(Path(), Path() + ".link"));
            // Locked through the link, the file must count as locked under its own name too. A
            // held lock means that the edit is still going on, so Open refuses the file with -20.
            SdfEditLock edit(Path() + ".link");
            QVERIFY(edit.tryLock());
            SignalDataBaseDecoder decoder;
            QCOMPARE(OpenFile(decoder, interrupted), -20);
        }
        {
            const SdfFileLocal unwritable = StoreFile(Path(), interrupted);
            // The database has to open even if the mark can't be taken back on the disk.
            const SmallDisk disk(0);
            QCOMPARE(SignalDataBaseDecoder().Open(&unwritable), 0);
        }
        SignalDataBaseDecoder decoder;
        QCOMPARE(OpenFile(decoder, interrupted), 0);
        QCOMPARE(TimeOf(decoder.FindSignalValue({1, 2000})), 1040);
        QFile file(Path());
        QVERIFY(file.open(QIODevice::ReadOnly));
        // The first byte is again what it was before the edit, while the tail stays, as nothing in
        // the index refers to it.
        QCOMPARE(file.readAll(), whole + "half a block");
        QVERIFY(!QFile::exists(Path() + ".lock"));
    }

    void ReadsAheadFromTheAppliance()
    {
        VantelStandIn appliance;
        appliance.files["/captures/one.sdf"] = TwoBlocks().File();
        SdfFileRemote sdfFile;
        sdfFile.setFileName("/captures/one.sdf");
        sdfFile.setVantelIntf(&appliance);
        QStringList log;
        SignalDataBaseDecoder decoder;
        connect(&decoder, &SignalDataBaseDecoder::Log, this, [&](const QString &text) { log.append(text); });
        QCOMPARE(decoder.Open(&sdfFile), 0);
        QCOMPARE(decoder.FileName(), QString("/captures/one.sdf"));

        // The third window asks for a signal that isn't in the file, which must not make the
        // preloading fail.
        const QList<PreloadDataCriteria> windows = {{1, 0, 0, 999}, {1, 0, 150, 5000}, {2, 0, 0, 5000}};
        appliance.failing = true;
        QVERIFY(!decoder.PreloadData(windows));
        // One message serves the whole call, though two windows went unread.
        QCOMPARE(log.size(), 1);
        QVERIFY(!decoder.FindSignalValue({1, 1000}));

        appliance.failing = false;
        QVERIFY(decoder.PreloadData(windows));
        appliance.failing = true; // from here on everything has to be there
        QVERIFY(decoder.PreloadData(windows));
        // 999 lies in the first block and the step leads into the second, so both must have come
        // with the preloading.
        QCOMPARE(TimeOf(decoder.FindSignalValue({1, 999})), 190);
        QCOMPARE(TimeOf(decoder.NextSignalValue()), 1000);
    }

    void CollectsNeighboursInOneTransfer()
    {
        constexpr qint64 mib = 1024 * 1024;
        struct CountingAppliance : VantelStandIn {
            QList<QList<qint64>> transfers; // offset, then the sizes of the pieces
            // Notes the transfer and passes it on, so that the data still arrives for the
            // comparison at the end.
            ZemRes FileMapBurst(const quint32 &handle, const QList<MapBurstItem *> *items) override
            {
                for (const MapBurstItem *item : *items)
                    transfers.append(QList<qint64>{item->offset} + item->pieceSizes);
                return VantelStandIn::FileMapBurst(handle, items);
            }
        } appliance;
        QByteArray &bytes = appliance.files["file"];
        bytes.resize(24 * mib);
        // Puts changing marks 1,000 bytes apart, so that a piece read to the wrong place shows in
        // the comparison.
        for (qsizetype i = 0; i < bytes.size(); i += 1000)
            bytes[i] = char(i / 1000);
        ZemFileRemote file(&appliance);
        file.setFileName("file");
        QVERIFY(file.open(QIODevice::ReadOnly));
        FileMapToMemory fileMap(&file);

        QByteArray read(bytes.size(), '\0');
        std::vector<MapBurstItem> regions;
        // The regions, in MiB, come unordered, and each is read to its own offset in read. They
        // must go out sorted: 0 to 10 is cut into 4, 4 and 2, while 20 and 21 touch and share one
        // transfer of two pieces. 12 to 15 and 15 to 18 touch as well but stay apart, since
        // together they would be 6, more than the largest transfer here, which is 4.
        for (const auto &[offset, size] :
             {std::pair{0, 10}, std::pair{21, 1}, std::pair{20, 1}, std::pair{12, 3}, std::pair{15, 3}})
            regions.emplace_back(offset * mib, size * mib,
                                 reinterpret_cast<uchar *>(read.data()) + offset * mib);
        QVERIFY(fileMap.MapBurst(regions));
        QCOMPARE(appliance.transfers, (QList<QList<qint64>>{{0, 4 * mib},
                                                            {4 * mib, 4 * mib},
                                                            {8 * mib, 2 * mib},
                                                            {12 * mib, 3 * mib},
                                                            {15 * mib, 3 * mib},
                                                            {20 * mib, mib, mib}}));
        for (const MapBurstItem &region : regions)
            QVERIFY(read.mid(region.offset, region.size) == bytes.mid(region.offset, region.size));
    }
};

QTEST_GUILESS_MAIN(SignalDataBaseDecoderTest)
#include "signal_data_base_decoder_test.moc"
