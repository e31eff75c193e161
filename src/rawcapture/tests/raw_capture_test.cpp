#include "capturetypes/vs_cmd.h"
#include "foundation/files/replace_file.h"
#include "rawcapture/encode_raw_samples.h"
#include "rawcapture/raw_data_info.h"
#include "signaldb/tests/database_text.h"

#include <future>
#include <QSemaphore>
#include <QTemporaryDir>
#include <QTest>

using Signals = QList<CaptureConfigVantel::Signal>;
Q_DECLARE_METATYPE(CaptureConfigVantel::Signal)

class RawCaptureTest : public QObject
{
    Q_OBJECT

private slots:
    void init() { folder.emplace(); }
    void ReadsDescriptions();
    void Converts_data();
    void Converts();
    void KeepsSamplesAcrossBlocks();
    void TakesTheWholeCaptures_data();
    void TakesTheWholeCaptures();
    void ReplaysBusEdits_data();
    void ReplaysBusEdits();
    void AbortsAtAnyTime();

private:
    CaptureConfigVantel Capture(const Signals &signalList, const QByteArray &samples,
                                quint32 padding = 0) const;
    /// The temporary file; each conversion has one of its own.
    QString Output() const
    {
        return folder->filePath(QDir(folder->path()).entryList({"c.1.sdf.*.tmp"}).value(0, "none"));
    }
    /// The values, or the code of the failure.
    QByteArray Converted(const CaptureConfigVantel &config) const;

    std::optional<QTemporaryDir> folder;
};

CaptureConfigVantel RawCaptureTest::Capture(const Signals &signalList, const QByteArray &samples,
                                            quint32 padding) const
{
    CaptureConfigVantel config;
    config.setSamplesFile(folder->filePath("c.1.sdf"));
    for (const CaptureConfigVantel::Signal &signal : signalList)
        config.AddSignal(signal);
    config.setDataPadding(padding);
    config.setNrOfCaptures(1);
    ReplaceFile(folder->filePath("c.1.rawd"), samples);
    return config;
}

QByteArray RawCaptureTest::Converted(const CaptureConfigVantel &config) const
{
    const ZemRes result = EncodeRawSamples().Encode(0, &config);
    if (result.HasError() && !QFile::exists(Output()))
        return QByteArray::number(quint32(result.ErrAt(0).getErr()), 16);
    return DatabaseText(Output()).join("; ");
}

void RawCaptureTest::ReadsDescriptions()
{
    const QString path = folder->filePath("c.rawi");
    RawDataInfo info;
    QCOMPARE(info.ReadFile(path).getErrMsgs(true), "Failed to read raw data info file. (ERROR : 0x80040009)");
    QByteArray text = R"(<Any Uuid="{DA9CF284-1B1F-4852-9DE5-1849E0804FD0}">
        <Signals><Signal Name="a" Width="3"/><Other/></Signals><Capture NrOfCaptures="9"/>
        <Signals><Signal Name="b" Width="4294967297"/></Signals>
        <Capture SamplesPerCapture="64" TriggerPosition="-5" SignalPadding="4294967297" SamplingFrequency="5000000000"/>
        </Any>)";
    QVERIFY(ReplaceFile(path, text) && !info.ReadFile(path).HasError());
    const CaptureConfigVantel config = info.MakeVantelConfig("c.sdf");
    QCOMPARE(config.SignalCount(), 2U);
    QCOMPARE(config.SignalAt(0)->width, 3U);
    QCOMPARE(config.SignalAt(1)->width, 0U);
    QCOMPARE(config.getNrOfCaptures(), 0U);
    QCOMPARE(config.getSamplesPerCapture(), 64U);
    QCOMPARE(config.getTriggerPosition(), 0);
    QCOMPARE(config.getDataPadding(), ~0U);
    QCOMPARE(config.getSamplingFrequency(), 5'000'000'000U);

    QVERIFY(ReplaceFile(path, text.replace("DA9", "DB9")));
    QCOMPARE(info.ReadFile(path).getErrMsgs(true), "Raw data info file is not valid. (ERROR : 0x8004000a)");
    QCOMPARE(info.SignalCount(), 0);
}

void RawCaptureTest::Converts_data()
{
    QTest::addColumn<Signals>("signalList");
    QTest::addColumn<quint32>("padding");
    QTest::addColumn<QByteArray>("samples");
    QTest::addColumn<QByteArray>("outcome");
    const auto row = [](const char *name, const Signals &signalList, quint32 padding, const char *hex,
                        const QByteArray &outcome) {
        QTest::newRow(name) << signalList << padding << QByteArray::fromHex(hex) << outcome;
    };
    row("triggers first", {{"a", 1, true}, {"b", 4}, {"c", 2, true}}, 9, "0100 0c00",
        "a: 0=1 1=0; c: 0=00 1=10; b: 0=0000 1=0001");
    row("padding makes a word, half a sample is dropped", {{"a", 2}}, 15, "01000300 02000300 0300",
        "a: 0=01 1=10");
    row("no samples, which is no error", {{"a", 1}}, 0, "", "open -20");
    row("no signals, which is no endless loop", {}, 0, "0100", "open -20");
    row("odd size", {{"a", 1}}, 0, "010203", "80050004");
    row("no bits", {{"a", 0}}, 16, "0100", "8004000a");
    row("too wide", {{"a", 1}}, 8 * 65536, "0100", "8004000a");
    row("widths that wrap", {{"a", 1U << 31}, {"b", 1U << 31}, {"c", 1}}, 0, "0100", "8004000a");
}

void RawCaptureTest::Converts()
{
    QFETCH(Signals, signalList);
    QFETCH(quint32, padding);
    QFETCH(QByteArray, samples);
    QTEST(Converted(Capture(signalList, samples, padding)), "outcome");
}

void RawCaptureTest::KeepsSamplesAcrossBlocks()
{
    QByteArray samples(6 * 25'000, 0); // 6 bytes don't divide a block
    samples[6 * 10'922 + 5] = samples[6 * 24'999 + 5] = '\x80';
    QVERIFY(
        Converted(Capture({{"low", 47}, {"top", 1}}, samples)).endsWith("top: 0=0 10922=1 10923=0 24999=1"));
}

void RawCaptureTest::TakesTheWholeCaptures_data()
{
    QTest::addColumn<int>("samples"); // of 5 captures of 256
    QTest::addColumn<quint64>("captures");
    QTest::addColumn<quint64>("shownSamples");
    QTest::addColumn<QString>("warning");
    QTest::newRow("whole") << 1280 << 5ULL << 1280ULL << "";
    QTest::newRow("within the third") << 750 << 2ULL << 512ULL << "cut off: it holds 2 of 5 captures.";
    QTest::newRow("between two") << 1024 << 4ULL << 1024ULL << "cut off: it holds 4 of 5 captures.";
    QTest::newRow("within the first") << 100 << 1ULL << 100ULL << "cut off: it holds 100 of 256 samples.";
}

void RawCaptureTest::TakesTheWholeCaptures()
{
    QFETCH(int, samples);
    QFETCH(QString, warning);
    CaptureConfigVantel config = Capture({{"a", 16}}, QByteArray(2 * samples, 'x'));
    config.setNrOfCaptures(5);
    config.setSamplesPerCapture(256);
    ZemRes result = EncodeRawSamples().Encode(0, &config);
    QVERIFY(!result.HasError());
    QCOMPARE(result.getErrMsgs(true).section(" is ", 1), warning);

    SignalDataBaseDecoder decoder;
    SdfFileLocal file;
    file.setFileName(Output());
    QCOMPARE(decoder.Open(&file), 0);
    QTEST(decoder.GetFileInfo()->getNrOfCaptures(), "captures");
    QTEST(decoder.GetFileInfo()->getNrOfSamples(), "shownSamples");
}

void RawCaptureTest::ReplaysBusEdits_data()
{
    QTest::addColumn<QByteArray>("actions");
    QTest::addColumn<int>("shownId");
    QTest::addColumn<QByteArray>("added");
    const auto row = [](const char *name, const QByteArray &actions, int shownId, const QByteArray &added) {
        QTest::newRow(name) << actions << shownId << added;
    };
    const QByteArray expand = R"(<SdfAction Type="ExpandBus" SrcId="3" DstIds="10,11"/>)";
    const QByteArray bits = "; d[0]: 0=0; d[1]: 0=1";
    const auto create = [](const QByteArray &ids) {
        return R"(<SdfAction Type="CreateBus" DstId="20" SrcIds=")" + ids + R"("/>)";
    };
    row("expand", expand, 10, bits);
    row("neighbours", create("1,2"), 20, "; n: 0=01");
    row("descending", create("2,1"), 20, "");
    row("a bit of a bus as a member", expand + create("2,10"), 20, bits + "; n: 0=00");
    row("members apart", expand + create("1,11"), 20, bits);
    row("a layout of other signals", expand, 98, "");
    row("too few ids", R"(<SdfAction Type="SplitBus" SrcId="3" DstIds="10"/>)", 10, "");
    row("bits of a swapped bus",
        R"(<SdfAction Type="SwapBus" SrcId="3" DstId="9"/><SdfAction Type="ExpandBus" SrcId="9" DstIds="10,11"/>)",
        10, "");
}

void RawCaptureTest::ReplaysBusEdits()
{
    QFETCH(QByteArray, actions);
    QFETCH(int, shownId);
    QFETCH(QByteArray, added);
    const QString cfg = folder->filePath("c.1.cfg");
    QVERIFY(ReplaceFile(cfg, "<!DOCTYPE SdbCfg><Root><SdfActionList>" + actions +
                                 "</SdfActionList><Wave SignalId='" + QByteArray::number(shownId) +
                                 "' Name='n'/></Root>"));
    QCOMPARE(Converted(Capture({{"a", 1}, {"b", 1}, {"d", 2}}, QByteArray::fromHex("0900 0900"))),
             "a: 0=1; b: 0=0; d: 0=10" + added);
    QVERIFY(QFile::exists(cfg));

    SignalDataBaseDecoder decoder;
    SdfFileLocal file;
    file.setFileName(Output());
    QCOMPARE(decoder.Open(&file), 0);
    QCOMPARE(decoder.GetSignalInfo(3)->getChildIds(),
             (added.contains("d[0]") ? QList{10, 11} : QList<int>()));
}

void RawCaptureTest::AbortsAtAnyTime()
{
    const CaptureConfigVantel config = Capture({{"a", 1}}, {}, 4095);
    QVERIFY(QFile::resize(config.getRawSamplesFile(), 4LL << 30)); // a hole, which takes no room
    EncodeRawSamples encoder;
    QSemaphore progressed;
    connect(&encoder, &EncodeRawSamples::ProgressChanged, [&] { progressed.release(); });
    int doneUnit = 0;
    connect(&encoder, &EncodeRawSamples::QueueCmdReq, [&](VsCmd *command) {
        const std::unique_ptr<CcCmdEncodingStartStop> end(static_cast<CcCmdEncodingStartStop *>(command));
        doneUnit = end->getDone() ? int(end->getCaptureUnitUuid()) : -1;
    });
    auto result = std::async(std::launch::async, [&] { return encoder.Encode(7, &config).ErrCount(); });
    progressed.acquire();
    encoder.Abort();
    QVERIFY(!QFile::exists(Output()));
    QCOMPARE(result.get(), 0);
    QCOMPARE(doneUnit, 7);

    EncodeRawSamples early;
    early.Abort();
    QVERIFY(!early.Encode(0, &config).HasError() && !QFile::exists(Output()));
}

QTEST_GUILESS_MAIN(RawCaptureTest)
#include "raw_capture_test.moc"
