// Whole frames of the wave viewer: from the command, through the refresh, to the painted window.
// Wanted: below 16 ms for 50 rows on 2,000 pixels at every zoom, however many samples and signals there are;
// also with QT_SCALE_FACTOR=2. A click with 2,046 signals selected takes below 50 ms, also
// among 300 million samples.

#include "signaldb/signal_data_base_encoder_for_signals.h"
#include "waveviewer/actions/user_actions.h"
#include "waveviewer/display/wave_panel.h"
#include "waveviewer/display/wave_view.h"
#include "waveviewer/interaction/marker_commands.h"

#include <benchmark/benchmark.h>
#include <QApplication>
#include <QTemporaryDir>

namespace
{

constexpr int rowsInView = 50;
constexpr int pixels = 2000;
constexpr quint64 mostSamples = 10'000'000'000;

/// Changes that stand ever wider apart, so that at every zoom there are as many in view as can be.
class ManyChanges : public EncoderInput
{
public:
    ManyChanges(quint64 nrOfSamples, quint32 nrOfSignals) : nrOfSamples(nrOfSamples), nrOfSignals(nrOfSignals)
    {
    }

    void FindChanges(AllSignalsList &changes) override
    {
        constexpr quint64 changesPerOctave = 16 * pixels;
        for (quint32 signal = 0; signal < nrOfSignals; ++signal) {
            quint64 value = signal;
            quint64 time = 0;
            while (time < nrOfSamples) {
                *changes.Add(signal, 1, time) = ++value;
                time += std::max<quint64>(1, time / changesPerOctave);
            }
        }
    }

private:
    quint64 nrOfSamples;
    quint32 nrOfSignals;
};

/// A million samples in which each signal changes regularly, at times of its own, so that none has to be the
/// nearest.
class RegularChanges : public EncoderInput
{
public:
    static constexpr quint64 length = 1'000'000;

    RegularChanges(quint64 start, quint64 period, quint32 nrOfSignals)
        : start(start), period(period), nrOfSignals(nrOfSignals)
    {
    }

    void FindChanges(AllSignalsList &changes) override
    {
        for (quint32 signal = 0; signal < nrOfSignals; ++signal) {
            for (quint64 time = start + signal * 617 % period; time < start + length; time += period)
                *changes.Add(signal, 1, time) = time / period;
        }
    }

private:
    quint64 start;
    quint64 period;
    quint32 nrOfSignals;
};

/// The settings of whoever runs this stay untouched.
const QTemporaryDir &Folder()
{
    static const QTemporaryDir folder;
    return folder;
}

/// The signals have many changes at every zoom, or change regularly.
QString MakeDatabase(quint64 nrOfSamples, int nrOfSignals, quint64 period = 0)
{
    const QString path =
        Folder().filePath(QString("%1_%2_%3.sdf").arg(nrOfSamples).arg(nrOfSignals).arg(period));
    if (QFile::exists(path))
        return path;
    SignalDefinitions definitions;
    for (int i = 0; i < nrOfSignals; ++i) {
        const int width = i % 2 ? 1 : 8 + i % 25;
        SignalDefinition signal;
        signal.setId(definitions.NextSignalId());
        signal.setName(QString("top/unit_%1/signal_%2").arg(i / 100).arg(i));
        signal.setType(width == 1 ? SignalDefinition::Bit : SignalDefinition::Bus);
        signal.setWidthInBits(width);
        definitions.AddSignal(signal);
    }
    FileInfo info;
    info.setNrOfSamples(nrOfSamples);
    info.setNrOfCaptures(1);
    SignalDataBaseEncoderForSignals encoder;
    encoder.OpenOutputFile(path);
    encoder.SetSignalDefinition(&definitions);
    encoder.SetFileInfo(&info);
    SignalDataBaseCloseActions actions;
    actions.SetDefault();
    if (encoder.Init(false) != 0)
        return {};
    if (period == 0)
        encoder.AddSignals(std::make_unique<ManyChanges>(nrOfSamples, quint32(nrOfSignals)));
    for (quint64 start = 0; period > 0 && start < nrOfSamples; start += RegularChanges::length)
        encoder.AddSignals(std::make_unique<RegularChanges>(start, period, quint32(nrOfSignals)));
    return encoder.WaitDone() == 0 && encoder.CloseOutputFile(actions) == 0 ? path : QString();
}

/// The viewer on one database, with so many rows in view.
class Viewer
{
public:
    explicit Viewer(const QString &database) : locker([](UiFeatures, bool) {}), panel(&locker)
    {
        panel.resize(pixels + 200, rowsInView * 18 + 40);
        panel.show();
        opened = panel.LoadFile(database) == WavePanel::Opened;
        panel.resize(panel.width() + pixels - panel.GetWaveView()->Canvas()->width(),
                     panel.height() + rowsInView * 18 - panel.GetWaveView()->Canvas()->height());
        ShowFrame();
    }

    /// Returns when the newest picture is painted.
    void ShowFrame()
    {
        panel.WaitIdle();
        QApplication::processEvents();
    }

    UiLocker locker;
    WavePanel panel;
    bool opened;
};

/// Pans a range of so many samples by one hundredth at a time.
void Pan(benchmark::State &state)
{
    const auto span = quint64(state.range(0));
    Viewer viewer(MakeDatabase(quint64(state.range(1)), int(state.range(2))));
    if (!viewer.opened)
        return state.SkipWithError("There is no database.");
    quint64 first = 0;
    const quint64 room = quint64(state.range(1)) - span;
    for (auto _ : state) {
        first = room > 0 ? (first + std::max<quint64>(1, span / 100)) % std::min(room, span / 4 + 2) : 0;
        viewer.panel.Zoom(first, first + span - (first == 0));
        viewer.ShowFrame();
    }
}

/// Looks at another place of the capture each time, so that its blocks have to be decoded.
void Jump(benchmark::State &state)
{
    Viewer viewer(MakeDatabase(mostSamples, rowsInView));
    if (!viewer.opened)
        return state.SkipWithError("There is no database.");
    quint64 first = 0;
    for (auto _ : state) {
        first = (first + 1'234'567'891) % (mostSamples / 2);
        viewer.panel.Zoom(first, first + quint64(state.range(0)));
        viewer.ShowFrame();
    }
}

/// Turns the wheel over the rows.
void ScrollRows(benchmark::State &state)
{
    Viewer viewer(MakeDatabase(quint64(state.range(0)), int(state.range(1))));
    if (!viewer.opened)
        return state.SkipWithError("There is no database.");
    int offset = 0;
    for (auto _ : state) {
        offset = (offset + 90) % 900;
        viewer.panel.VerticalScroll(offset);
        viewer.ShowFrame();
    }
}

/// Puts the marker to another place each time, where it looks for a transition of any signal.
void ClickWithAllSelected(benchmark::State &state)
{
    const auto span = quint64(state.range(0));
    const auto nrOfSamples = quint64(state.range(1));
    Viewer viewer(MakeDatabase(nrOfSamples, int(state.range(2)), quint64(state.range(3))));
    if (!viewer.opened)
        return state.SkipWithError("There is no database.");
    viewer.panel.Zoom((nrOfSamples - span) / 2, (nrOfSamples + span) / 2 - 1);
    viewer.ShowFrame();
    for (CfgObject *row : viewer.panel.GetWavesCfg()->Objects())
        row->setSelected(true);
    MarkerCommands markers(&viewer.panel);
    static int column = 0;
    for (auto _ : state) { // once: the first click reads what the others find loaded
        column = (column + 613) % pixels;
        markers.MarkerCatch(column);
        viewer.ShowFrame();
    }
}

void EveryZoom(benchmark::internal::Benchmark *benchmark)
{
    benchmark->Args({10, 10, rowsInView});
    for (qint64 span = 10; span <= qint64(mostSamples); span *= 10)
        benchmark->Args({span, qint64(mostSamples), rowsInView});
    for (const int nrOfSignals : {rowsInView, 50'000})
        benchmark->Args({1000, 1000, nrOfSignals});
}

BENCHMARK(Pan)->Apply(EveryZoom)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(Jump)->Arg(100'000'000)->Arg(4'000'000'000)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(ScrollRows)->Args({1000, 200})->Args({1000, 50'000})->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(ClickWithAllSelected)
    ->Args({1'000'000, 1'000'000, 2046, 997})
    ->Args({300'000'000, 300'000'000, 1, 1})
    ->Args({300'000'000, 300'000'000, 2046, 4000})
    ->Args({2000, 300'000'000, 2046, 4000})
    ->Iterations(1)
    ->Repetitions(5)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

} // namespace

int main(int argc, char *argv[])
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("XDG_CONFIG_HOME", Folder().path().toLocal8Bit());
    benchmark::Initialize(&argc, argv);
    const QApplication application(argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
