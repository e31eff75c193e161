#include "signaldb/decoder/value_type.h"
#include "signaldb/format/file_info.h"
#include "signaldb/signal_data_base_encoder_for_samples.h"
#include "waveviewer/display/panel_painter.h"

#include <array>
#include <QTemporaryDir>
#include <QTest>

/// Pictures of captures that differ in one sample.
class OneSampleTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void IsSeen_data();
    void IsSeen();

private:
    static constexpr quint64 count = 600'000;
    static constexpr quint64 last = count - 1;
    static constexpr quint64 inside = 300'007;
    static constexpr int width = 1000;

    QString Capture(std::optional<quint64> changed) const;
    /// A bit, a bus and a curve.
    QList<QImage> Pictures(const QString &database, const SampleRange &samples, int scale) const;

    QTemporaryDir folder;
};

static constexpr std::array names = {"bit", "bus", "curve"};

/// Nothing but a little noise around zero, and the changed sample.
QString OneSampleTest::Capture(std::optional<quint64> changed) const
{
    struct Row {
        quint16 levels; // the bit and the bus
        qint16 curve;
    };
    std::vector<Row> rows(count);
    for (quint64 i = 0; i < count; ++i)
        rows[i].curve = qint16(i * i % 7) - 3;
    if (changed)
        rows[*changed] = {0b111, 20'000};

    SignalDefinitions definitions;
    int bit = 0;
    for (const int signalWidth : {1, 15, 16}) {
        SignalDefinition signal;
        signal.setId(definitions.NextSignalId());
        signal.setName(names[size_t(signal.getId()) - 1]);
        signal.setType(signalWidth == 1 ? SignalDefinition::Bit : SignalDefinition::Bus);
        signal.setWidthInBits(signalWidth);
        signal.setBitOffset(bit);
        bit += signalWidth;
        definitions.AddSignal(signal);
    }
    FileInfo info;
    info.setNrOfSamples(count);
    info.setNrOfCaptures(1);
    const QString path = folder.filePath(QStringLiteral("%1.sdf").arg(changed ? qint64(*changed) : -1));
    SignalDataBaseEncoderForSamples encoder;
    encoder.OpenOutputFile(path);
    encoder.SetSignalDefinition(&definitions);
    encoder.SetSampleWidth(sizeof(Row));
    encoder.SetFileInfo(&info);
    if (encoder.Init(false) != 0)
        return {};
    encoder.AddSamples(reinterpret_cast<const uchar *>(rows.data()), quint32(count));
    encoder.WaitDone();
    SignalDataBaseCloseActions actions;
    actions.SetDefault();
    return encoder.CloseOutputFile(actions) == 0 ? path : QString();
}

QList<QImage> OneSampleTest::Pictures(const QString &database, const SampleRange &samples, int scale) const
{
    SdfIntf sdfIntf;
    WavesCfg wavesCfg(&sdfIntf);
    auto file = std::make_unique<SdfFileLocal>();
    file->setFileName(database);
    if (sdfIntf.SetSource(std::move(file)) != 0)
        return {};
    wavesCfg.UpdateFromSdf();
    WaveCfg *curve = wavesCfg.AllWaves().last();
    curve->setAnalog(true);
    curve->setRadix(RadixTwosComplement);
    curve->setHeight(100);

    ViewPort viewPort;
    viewPort.SetNrOfSamples(count);
    viewPort.SetSize({width, 300});
    viewPort.SetPixelRatio(scale);
    viewPort.SetSamples(samples);
    PanelPainter painter(&wavesCfg);
    painter.Paint(viewPort, {});
    painter.WaitForExactValues();
    QList<QImage> pictures;
    for (const WaveRow &row : painter.Paint(viewPort, {}).waves)
        pictures.append(row.image);
    return pictures;
}

void OneSampleTest::initTestCase() { QVERIFY(!Capture({}).isEmpty()); }

void OneSampleTest::IsSeen_data()
{
    QTest::addColumn<quint64>("sample");
    QTest::newRow("the first") << quint64(0);
    QTest::newRow("the last") << last;
    QTest::newRow("one in between") << inside;
}

void OneSampleTest::IsSeen()
{
    QFETCH(quint64, sample);
    const QString changed = Capture(sample);
    for (const quint64 reach : {quint64(1), quint64(300), quint64(20'000), count}) {
        const SampleRange samples = {sample - std::min(reach, sample), std::min(sample + reach, last)};
        for (const int scale : {1, 2}) {
            const QList<QImage> before = Pictures(folder.filePath("-1.sdf"), samples, scale);
            const QList<QImage> after = Pictures(changed, samples, scale);
            QCOMPARE(after.size(), qsizetype(names.size()));
            const int first = samples.Column(sample, width * scale);
            const int end = std::max(first + 1, samples.Column(sample + 1, width * scale));
            for (qsizetype i = 0; i < after.size(); ++i) {
                // The upper part of the curve's row has nothing but the spike.
                const QRect place(first, 0, end - first, after[i].height() / (i == 2 ? 4 : 1));
                const QByteArray what = QStringLiteral("%1 among %2 samples at scale %3")
                                            .arg(names[size_t(i)])
                                            .arg(samples.Count())
                                            .arg(scale)
                                            .toUtf8();
                QVERIFY2(before[i].copy(place) != after[i].copy(place), what.constData());
            }
        }
    }
}

QTEST_MAIN(OneSampleTest)
#include "one_sample_test.moc"
