#include "waveviewer/display/time_label.h"
#include "waveviewer/display/wave_time_scale.h"

#include <QTest>

class TimeScaleTest : public QObject
{
    Q_OBJECT

private slots:
    void WritesTimes_data();
    void WritesTimes();
    void PlacesLabels_data();
    void PlacesLabels();
};

void TimeScaleTest::WritesTimes_data()
{
    QTest::addColumn<QString>("sdfUnit");
    QTest::addColumn<QString>("viewerUnit");
    QTest::addColumn<qint64>("value");
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("tick");

    const auto row = [](const char *sdfUnit, const char *viewerUnit, qint64 value, const char *text,
                        const char *tick = nullptr) {
        QTest::addRow("%s %s %lld", sdfUnit, viewerUnit, value)
            << sdfUnit << viewerUnit << value << text << (tick ? tick : text);
    };
    row("ps", "ns", 123456, "123.456 ns");
    row("ps", "ns", -1500, "-1.500 ns");
    row("ps", "ns", 0, "0.000 ns", "0 ns");
    row("ns", "ns", 42, "42 ns");
    row("ns", "ps", 12, "12000 ps");
    row("ns", "", 7, "7 ns");
    row("", "", 123456, "123456");
    row("", "ns", 5, "5 ns");
    row("as", "s", 1'500'000'000'000'000'000, "1.500 s");
    row("s", "as", 10'000'000'000, "10000000000000000000000000000 as"); // more than 64 bits
}

void TimeScaleTest::WritesTimes()
{
    QFETCH(QString, sdfUnit);
    QFETCH(QString, viewerUnit);
    QFETCH(qint64, value);
    const TimeLabel label(sdfUnit, viewerUnit);
    QTEST(label.StringFromValue(value), "text");
    QTEST(label.TickText(value), "tick");
}

void TimeScaleTest::PlacesLabels_data()
{
    QTest::addColumn<quint64>("span");
    QTest::addColumn<int>("width");
    QTest::addColumn<quint64>("step");
    QTest::newRow("one significant digit") << quint64(12'345) << 1000 << quint64(1000);
    QTest::newRow("rounded up to the next power") << quint64(960) << 1000 << quint64(100);
    QTest::newRow("rounded down") << quint64(940) << 1000 << quint64(90);
    QTest::newRow("a label for each sample") << quint64(7) << 1000 << quint64(1);
    QTest::newRow("nearly two samples for each label") << quint64(19) << 1000 << quint64(2);
    QTest::newRow("no place for two labels") << quint64(7) << 99 << quint64(0);
    QTest::newRow("a single sample") << quint64(0) << 1000 << quint64(0);
}

void TimeScaleTest::PlacesLabels()
{
    QFETCH(quint64, span);
    QFETCH(int, width);
    constexpr int labelWidth = 50;
    QTEST(WaveTimeScaleRuler::LabelStep(span, width, labelWidth), "step");
}

QTEST_APPLESS_MAIN(TimeScaleTest)
#include "time_scale_test.moc"
