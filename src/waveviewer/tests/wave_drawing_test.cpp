#include "signaldb/decoder/value_type.h"
#include "waveviewer/display/analog_scale.h"
#include "waveviewer/display/wave_drawing.h"

#include <map>
#include <QRandomGenerator>
#include <QTest>

/// Compares the quick drawing, which goes from column to column, with pictures that follow from the values
/// sample by sample.
class WaveDrawingTest : public QObject
{
    Q_OBJECT

private slots:
    void DrawsEveryChange_data();
    void DrawsEveryChange();
    void SummariesShowTheirChanges_data();
    void SummariesShowTheirChanges();
    void FastClocksAreASolidBand();
    void LabelsFitIntoTheirCells();
    void OrdersAnalogValues_data();
    void OrdersAnalogValues();

private:
    using Values = std::map<quint64, quint64>; // by time

    static constexpr QRgb background = 0xff000000;
    static constexpr QRgb line = 0xff00ff00;
    static WaveLook Look(WaveLook::Kind kind, quint32 widthInBits, const SampleRange &samples, int width);
    static QList<ValueRun> Runs(const Values &values, const WaveLook &look);
};

WaveLook WaveDrawingTest::Look(WaveLook::Kind kind, quint32 widthInBits, const SampleRange &samples,
                               int width)
{
    WaveLook look;
    look.kind = kind;
    look.widthInBits = widthInBits;
    look.radix = RadixHex;
    look.samples = samples;
    look.size = {width, 21};
    look.top = 2;
    look.bottom = 18;
    look.background = background;
    look.line = line;
    look.text = 0xffffffff;
    return look;
}

/// The values as they lie in decoded blocks of a few entries each.
QList<ValueRun> WaveDrawingTest::Runs(const Values &values, const WaveLook &look)
{
    auto next = std::prev(values.upper_bound(look.samples.first));
    const auto end = values.upper_bound(look.samples.last);
    const quint32 length = (look.widthInBits + 7) / 8;
    QList<ValueRun> runs;
    while (next != end) {
        const auto count = quint32(std::min<std::ptrdiff_t>(std::distance(next, end), 5));
        auto block = std::make_shared<DecodedBlockMemory>(length, count);
        for (quint32 i = 0; i < count; ++i, ++next) {
            *block->Time(i) = next->first;
            std::memcpy(block->Value(i), &next->second, length);
        }
        runs.emplaceBack(block, 0, count);
    }
    return runs;
}

void WaveDrawingTest::DrawsEveryChange_data()
{
    QTest::addColumn<int>("kind");
    QTest::addColumn<quint32>("widthInBits");
    QTest::newRow("bit") << int(WaveLook::Bit) << 1U;
    QTest::newRow("bus") << int(WaveLook::Bus) << 12U;
    QTest::newRow("analog") << int(WaveLook::Analog) << 8U;
}

void WaveDrawingTest::DrawsEveryChange()
{
    QFETCH(int, kind);
    QFETCH(quint32, widthInBits);
    QRandomGenerator random(1);
    QImage image;
    for (int round = 0; round < 300; ++round) {
        const int width = 1 + random.bounded(60);
        const quint64 first = random.bounded(50);
        const WaveLook look =
            Look(WaveLook::Kind(kind), widthInBits, {first, first + 2 + random.bounded(300)}, width);
        Values values = {{0, random.bounded(1 << widthInBits)}};
        for (int i = random.bounded(60); i > 0; --i)
            values[random.bounded(400)] = random.bounded(1 << widthInBits);
        for (auto value = std::next(values.begin()); value != values.end();) // only changes are stored
            value = value->second == std::prev(value)->second ? values.erase(value) : std::next(value);

        DrawWave(image, look, {{Runs(values, look)}});
        const AnalogScale scale(look, look.bottom - look.top);
        const auto height = [&](quint64 value) {
            return kind == WaveLook::Analog ? look.bottom - scale.Height(value)
                   : value                  ? look.top
                                            : look.bottom;
        };
        quint64 current = std::prev(values.upper_bound(first))->second;
        auto change = values.upper_bound(first);
        for (int x = 0; x < width; ++x) {
            int top = height(current);
            int bottom = top;
            int changes = 0;
            for (; change != values.end() && change->first <= look.samples.last &&
                   look.samples.Column(change->first, width) == x;
                 ++change, ++changes) {
                current = change->second;
                top = std::min(top, height(current));
                bottom = std::max(bottom, height(current));
            }
            const QString place = QString("round %1, column %2 of %3").arg(round).arg(x).arg(width);
            if (kind == WaveLook::Bus) { // the corners of two cells touch where the value changes
                const QRgb middle = image.pixel(x, (look.top + look.bottom + 1) / 2);
                QVERIFY2(changes == 0 || middle == line, qPrintable(place));
                QVERIFY2(changes < 2 || image.pixel(x, look.top + 4) == line, qPrintable(place));
                continue;
            }
            for (int y = 0; y < image.height(); ++y)
                QVERIFY2(image.pixel(x, y) == (top <= y && y <= bottom ? line : background),
                         qPrintable(place));
        }
    }
}

void WaveDrawingTest::SummariesShowTheirChanges_data()
{
    QTest::addColumn<int>("kind");
    QTest::addColumn<quint32>("widthInBits");
    QTest::addColumn<QByteArray>("summary"); // of a short pulse: what comes after it is as it was before
    QTest::newRow("bit") << int(WaveLook::Bit) << 1U << QByteArray("\4", 1);
    QTest::newRow("bus") << int(WaveLook::Bus) << 8U << QByteArray("\5\5\3\xc8");
    QTest::newRow("analog") << int(WaveLook::Analog) << 8U << QByteArray("\5\5\3\xc8");
}

void WaveDrawingTest::SummariesShowTheirChanges()
{
    QFETCH(int, kind);
    QFETCH(quint32, widthInBits);
    QFETCH(QByteArray, summary);
    const auto block = std::make_shared<DecodedBlockMemory>(quint32(summary.size()), 2);
    for (const quint32 i : {0, 1}) {
        *block->Time(i) = i * 8000;
        std::memcpy(block->Value(i), summary.constData(), size_t(summary.size()));
    }
    const auto hasPulse = [&](quint64 firstSample, int column) {
        WaveLook look = Look(WaveLook::Kind(kind), widthInBits, {firstSample, firstSample + 16'000}, 100);
        look.foldingLevel = 1;
        QImage image;
        DrawWave(image, look, {{{ValueRun(block, 0, 2)}}});
        int height = 0;
        for (int y = 0; y < image.height(); ++y)
            height += image.pixel(column, y) == line;
        return height > (look.bottom - look.top) / 2;
    };
    QVERIFY(hasPulse(0, 0));
    QVERIFY(!hasPulse(0, 25));
    QVERIFY(hasPulse(0, 50));
    QVERIFY(hasPulse(10, 0));
    QVERIFY(!hasPulse(20, 0)); // it is over
}

/// A window begins with a change, so the windows of a clock begin farther apart than the columns do.
void WaveDrawingTest::FastClocksAreASolidBand()
{
    for (const quint64 halfPeriod : {5, 7, 10, 15}) {
        Values summaries;
        for (quint64 time = 0; time <= 18'000; time += (15 / halfPeriod + 1) * halfPeriod)
            if (time < 9000 || time > 9090) // a pause of five columns
                summaries[time] = 4;
        WaveLook look = Look(WaveLook::Bit, 1, {0, 18'000}, 1000);
        look.foldingLevel = 1;
        QImage image;
        DrawWave(image, look, {{Runs(summaries, look)}});
        for (int x = 0; x < 1000; ++x)
            if (x < 499 || x > 506)
                QCOMPARE(image.pixel(x, 10), line);
        QCOMPARE(image.pixel(503, 10), background);
    }
}

void WaveDrawingTest::LabelsFitIntoTheirCells()
{
    const auto hasLabel = [](int samples) {
        const WaveLook look = Look(WaveLook::Bus, 12, {0, 100}, 100);
        QImage image;
        DrawWave(image, look, {{Runs({{0, 0}, {20, 0xABC}, {quint64(20 + samples), 0}}, look)}});
        for (int x = 20; x <= 20 + samples; ++x)
            for (int y = 0; y < image.height(); ++y)
                if (image.pixel(x, y) == look.text)
                    return true;
        return false;
    };
    QVERIFY(!hasLabel(7));
    QVERIFY(!hasLabel(20)); // three digits take more
    QVERIFY(hasLabel(40));
}

void WaveDrawingTest::OrdersAnalogValues_data()
{
    QTest::addColumn<quint32>("radix");
    QTest::addColumn<quint32>("widthInBits");
    QTest::addColumn<QList<QByteArray>>(
        "values"); // from the lowest to the highest, least significant byte first
    const auto hex = [](const QList<QByteArray> &texts) {
        QList<QByteArray> bytes;
        for (const QByteArray &text : texts)
            bytes.append(QByteArray::fromHex(text));
        return bytes;
    };
    QTest::newRow("unsigned") << quint32(RadixUnsigned) << 8U << hex({"00", "7f", "80", "ff"});
    QTest::newRow("two's complement") << quint32(RadixTwosComplement) << 8U << hex({"80", "ff", "00", "7f"});
    QTest::newRow("sign bit") << quint32(RadixSigBit) << 8U << hex({"ff", "c0", "00", "7f"});
    QTest::newRow("64 bits") << quint32(RadixTwosComplement) << 64U
                             << hex({"0000000000000080", "ffffffffffffffff", "ffffffffffffff7f"});
    QTest::newRow("73 bits") << quint32(RadixTwosComplement) << 73U
                             << hex({"00000000000000000001", "00000000000000008001", "00000000000000000000",
                                     "ffffffffffffffffff00"});
}

void WaveDrawingTest::OrdersAnalogValues()
{
    QFETCH(quint32, radix);
    QFETCH(quint32, widthInBits);
    QFETCH(QList<QByteArray>, values);
    WaveLook look = Look(WaveLook::Analog, widthInBits, {0, 10}, 10);
    look.radix = radix;
    const AnalogScale scale(look, 100);
    int below = -1;
    for (const QByteArray &value : values) {
        const int height = scale.Height(scale.Order(reinterpret_cast<const uchar *>(value.constData())));
        QVERIFY(height > below);
        below = height;
    }
    QCOMPARE(below, 100);

    look.analog = {.rangeAutomatic = false, .rangeMinimum = 7, .rangeMaximum = 7};
    QCOMPARE(AnalogScale(look, 100).Height(200), 0);
}

QTEST_MAIN(WaveDrawingTest)
#include "wave_drawing_test.moc"
