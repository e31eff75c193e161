/*
 * Compares what the encoders write, byte for byte, with expected records, and feeds handmade bytes
 * to the decoders. Numbers are stored in the short form of DynInt, which is tested first because
 * the header, the file information, the capture information and the index are built from it.
 * Encoders write to a buffer in memory; the decoders of header and file information read a file in
 * a temporary folder through FileMapToMemory.
 */
#include "foundation/files/zem_file_local.h"
#include "signaldb/decoder/file_index.h"
#include "signaldb/format/capture_info.h"
#include "signaldb/format/file_map_to_memory.h"
#include "signaldb/format/signal_info.h"
#include "signaldb/tests/sdf_builder.h"

#include <QTemporaryDir>
#include <QTest>

namespace
{
template <typename Encoder>
QByteArray Written(const Encoder &encoder)
{
    QByteArray bytes;
    QBuffer buffer(&bytes);
    buffer.open(QIODevice::WriteOnly);
    return encoder.WriteToFile(&buffer) == 0 ? bytes : QByteArray("failed");
}

// The blanks, which fromHex skips, set off the fields.
QByteArray Bytes(const char *hex) { return QByteArray::fromHex(hex); }

const char *const uuidEntry = "01 389C8848 68D4 E911 BB65 2A2AE2DBCCE4";
} // namespace

/// The bytes of the records, which the appliance reads and writes too.
class FileRecordsTest : public QObject
{
    Q_OBJECT

    QTemporaryDir folder;

private slots:
    void StoresNumbersInFewBytes_data()
    {
        QTest::addColumn<quint64>("value");
        QTest::addColumn<QByteArray>("stored");
        // The first hex digit counts the digits of the value, which follow, after a 0 where one is
        // needed to fill whole bytes. So 255, two digits, is 20FF, and 256, three digits, is 3100.
        // Zero counts as one digit. The count ends at F, so the largest value has 15 digits, or 60
        // bits.
        const struct {
            quint64 value;
            const char *stored;
        } cases[] = {
            {0, "10"},
            {5, "15"},
            {15, "1F"},
            {16, "2010"},
            {255, "20FF"},
            {256, "3100"},
            {1024, "3400"},
            {4095, "3FFF"},
            {4096, "401000"},
            {1000000, "5F4240"},
            {1ULL << 51, "D8000000000000"},
            {(1ULL << 56) - 1, "E0FFFFFFFFFFFFFF"},
            {DynInt::maxValue, "FFFFFFFFFFFFFFFF"},
        };
        for (const auto &c : cases)
            QTest::addRow("%llu", c.value) << c.value << Bytes(c.stored);
    }
    void StoresNumbersInFewBytes()
    {
        QFETCH(quint64, value);
        QFETCH(QByteArray, stored);
        QByteArray bytes;
        DynInt::Append(bytes, value);
        QCOMPARE(bytes.toHex(), stored.toHex());

        const auto *from = reinterpret_cast<const uchar *>(stored.constData());
        quint64 decoded = ~0ULL;
        QCOMPARE(DynInt::Decode(from, stored.size(), 8, decoded), int(stored.size()));
        QCOMPARE(decoded, value);
        QCOMPARE(DynInt::Decode(from, stored.size() - 1, 8, decoded), 0);
        // Bytes behind the number must neither count in its length nor change its value.
        const QByteArray followed = stored + QByteArray(DynInt::encodeRoom, '\xAA');
        QCOMPARE(DynInt::Decode(reinterpret_cast<const uchar *>(followed.constData()), followed.size(), 8,
                                decoded),
                 int(stored.size()));
        QCOMPARE(decoded, value);
    }

    void RefusesNumbersWiderThanTheirField()
    {
        // The first two bytes are 256, too much for a field of one byte. The refusal leaves the 7
        // in place.
        const uchar bytes[] = {0x31, 0x00, 0, 0, 0, 0, 0, 0, 0, 0};
        quint64 value = 7;
        QCOMPARE(DynInt::Decode(bytes, sizeof bytes, 1, value), 0);
        QCOMPARE(value, 7);
        QCOMPARE(DynInt::Decode(bytes, sizeof bytes, 4, value), 2);
    }

    void WritesTheHeader()
    {
        // Tag 02 is the version, 03 the offset of the index, 04 that of the file information, and
        // 00 the end.
        QCOMPARE(SdfHeader::NewHeader(1024, 255).toHex(),
                 (Bytes(uuidEntry) + Bytes("02 01000101 03 3400 04 20FF 00")).toHex());
        QCOMPARE(SdfHeader::NewIndexEntry(4096).toHex(), Bytes("03 401000 00").toHex());
    }

    void TellsWhyAHeaderIsRefused_data()
    {
        QTest::addColumn<QByteArray>("header");
        QTest::addColumn<int>("result");
        QTest::newRow("complete") << Bytes("02 01000101 03 3400 04 3500 00") << 0;
        QTest::newRow("older version") << Bytes("02 00000101 03 3400 00") << 0;
        // The version has its lowest byte first: 0101FFFF is still read, and the next one,
        // 01020000, is refused.
        QTest::newRow("last known version") << Bytes("02 FFFF0101 03 3400 00") << 0;
        QTest::newRow("newer version") << Bytes("02 00000201 03 3400 00") << -30;
        QTest::newRow("never closed") << QByteArray(1024, '\0') << -20;
        QTest::newRow("edit never ended") << Bytes("81 03 3400 00") << -20;
        QTest::newRow("no index") << Bytes("02 01000101 04 3400 00") << -20;
        QTest::newRow("no end") << Bytes("03 3400") << -20;
        QTest::newRow("unknown tag") << Bytes("03 3400 06 00") << -6;
        QTest::newRow("short identifier") << Bytes("03 3400 01 389C") << -2;
        QTest::newRow("short version") << Bytes("03 3400 02 01") << -3;
        QTest::newRow("short information offset") << Bytes("03 3400 04 FF") << -5;
        QTest::newRow("short capture offset") << Bytes("03 3400 05 FF") << -6;
        // These 1200 bytes are complete index entries, so only the end tag is lacking.
        QTest::newRow("no end within the header area") << Bytes("0315").repeated(600) << -20;
    }
    void TellsWhyAHeaderIsRefused()
    {
        QFETCH(QByteArray, header);
        ZemFileLocal file;
        file.setFileName(StoreFile(folder.filePath("header"), header).getFileName());
        QVERIFY(file.open(QIODevice::ReadOnly));
        FileMapToMemory fileMap(&file);
        FileHeaderDecoder decoder(&fileMap);
        QTEST(decoder.Decode(), "result");
        // The length includes the end tag, which makes 12 for the first row.
        if (decoder.Decode() == 0)
            QCOMPARE(decoder.getHeaderLength(), quint32(header.size()));
    }

    void WritesTheFileInformation()
    {
        FileInfo info;
        info.setNrOfSamples(4096);
        info.setNrOfCaptures(1);
        info.setTriggerPosition(255);
        QCOMPARE(Written(FileInfoEncoder(&info)).toHex(), Bytes("01401000 0211 0320FF 0410 00").toHex());
        info.setTimeUnit("ns");
        // The unit is stored as a number with the first character lowest: n is 6E and s is 73,
        // which makes 736E.
        QCOMPARE(Written(FileInfoEncoder(&info)).toHex(),
                 Bytes("01401000 0211 0320FF 0410 0540736E 00").toHex());
        // Eight characters need 16 hex digits here, one more than a number can hold.
        info.setTimeUnit("parsecs!");
        QCOMPARE(Written(FileInfoEncoder(&info)), QByteArray("failed"));
    }

    void ReadsTheFileInformationInAnyOrder()
    {
        ZemFileLocal file;
        // Decoding starts at offset 1, behind the FF. The unknown bytes 06 and 99 are passed over,
        // and of the two numbers of samples, 5 and 9, the later one counts.
        file.setFileName(
            StoreFile(folder.filePath("info"), Bytes("FF 0540736E 06 0417 0115 0313 99 0212 0119 00"))
                .getFileName());
        QVERIFY(file.open(QIODevice::ReadOnly));
        FileMapToMemory fileMap(&file);
        FileInfo info;
        QCOMPARE(FileInfoDecoder(&fileMap, &info).Decode(1), 0);
        QCOMPARE(info.getTimeUnit(), QString("ns"));
        QCOMPARE(info.getSamplingFrequency(), 7);
        QCOMPARE(info.getNrOfSamples(), 9);
        QCOMPARE(info.getTriggerPosition(), 3);
        QCOMPARE(info.getNrOfCaptures(), 2);
        QCOMPARE(FileInfoDecoder(&fileMap, &info).Decode(quint64(file.size())), -1);
    }

    void WritesTheCaptureInformation()
    {
        const CiList captures = {
            {CiTimeStamp{false, 256}, CiLostTriggers{false, 3}},
            {CiTimeStamp{true, 256}, CiLostTriggers{true, 3}},
            {std::nullopt, std::nullopt},
        };
        RuvirCaptureInfo info;
        QCOMPARE(Written(info), QByteArray("failed"));
        info.setItems(&captures);
        // After the number of captures, each has a byte of flags. In 05 both entries are
        // announced, and 256 and 3 follow. In 0F further bits stand for the two true values, and
        // the numbers are left out. In 00 there is neither entry.
        QCOMPARE(Written(info).toHex(), Bytes("13 05310013 0F 00").toHex());
    }

    void WritesTheFileIndex()
    {
        SignalDefinitions definitions;
        SignalDefinition definition;
        definition.setId(2);
        definition.setType(SignalDefinition::CreatedBus);
        definition.setWidthInBits(2);
        definition.addChildId(7);
        definition.addChildId(1);
        definition.setName(QString::fromUtf8("µ"));
        definitions.AddSignal(definition);

        EncoderFileIndex index;
        index.setSignalDefinitions(&definitions);
        AppendSignalsInfo block;
        block.signal = definitions.SignalFromId(2);
        block.offset = 1024;
        block.length = 16;
        block.timestamp = 5;
        block.nrOfSamples = 3;
        index.AddFileIndexInfo(block);
        block.foldingLevel = 1;
        index.AddFileIndexInfo(block);
        index.AddFileIndexInfo(block);
        // 2025 is 37, the number of bytes that follow, end tag included. Record 01 holds the
        // signal, with its children in the order they were added. Each record 02 holds the blocks
        // of one signal at one folding level. Its third number counts the numbers behind it, four
        // for each block: offset, length, time and samples. Level 1 has two blocks and therefore
        // 8.
        QCOMPARE(Written(index).toHex(), Bytes("03 2025"
                                               "01 11 12 18 12 17 11 12 C2B5"
                                               "02 12 10 14 3400 2010 15 13"
                                               "02 12 11 18 3400 2010 15 13 3400 2010 15 13"
                                               "00")
                                             .toHex());
    }
};

QTEST_GUILESS_MAIN(FileRecordsTest)
#include "file_records_test.moc"
