// The eye of a transceiver scan, and a large log file of an appliance.
// Wanted: a value costs at most twice as much with 257 points a side as with 17; the finished eye within 50
// ms; 10 MiB of log within 2 s, or in turns that keep the window alive.

#include "appliance/admin/log_file_view.h"
#include "appliance/linktest/eye_scan_eye.h"

#include <benchmark/benchmark.h>
#include <QApplication>
#include <QElapsedTimer>

namespace
{

constexpr QSize eyeSize(1400, 700);

/// In seconds, for each value.
double Scan(EyeScanEye &eye, int points)
{
    eye.resize(eyeSize);
    eye.setRunning(true);
    eye.SetSize(points, points);
    eye.grab(); // from now on each value is drawn as it comes
    const auto fromMiddle = [points](int place) { return std::abs(2.0 * place / (points - 1) - 1); };
    QElapsedTimer clock;
    clock.start();
    for (int x = 0; x < points; ++x)
        for (int y = 0; y < points; ++y)
            eye.SetValue({x, y}, std::pow(10, 8 * std::min(fromMiddle(x) + fromMiddle(y), 1.0) - 8.5));
    return double(clock.nsecsElapsed()) / 1e9 / (points * points);
}

void RunningEyeScan(benchmark::State &state)
{
    EyeScanEye eye;
    for (auto _ : state)
        state.counters["257 by 17 points, at most 2"] = Scan(eye, 257) / Scan(eye, 17);
}
BENCHMARK(RunningEyeScan)->Iterations(1)->Unit(benchmark::kMillisecond);

/// Within 50 ms.
void FinishedEye(benchmark::State &state)
{
    EyeScanEye eye;
    Scan(eye, 65);
    eye.setBicubicInterpolation(true);
    for (auto _ : state) {
        eye.setRunning(false);
        benchmark::DoNotOptimize(eye.grab());
    }
}
BENCHMARK(FinishedEye)->Iterations(1)->Unit(benchmark::kMillisecond);

void LogOfTenMiB(benchmark::State &state, const char *line)
{
    const QString text = QString(line).repeated((10 << 20) / qsizetype(strlen(line)));
    LogFileView view;
    view.resize(1000, 600);
    view.show();
    qint64 longest = 0;
    for (auto _ : state) {
        QElapsedTimer turn;
        turn.start();
        for (view.Show(text); view.Filling(); QCoreApplication::processEvents())
            longest = qMax(longest, turn.restart());
    }
    state.counters["longest turn, ms"] = double(longest);
}
BENCHMARK_CAPTURE(LogOfTenMiB, html,
                  "<font color=\"#0cdb0c\">12:00:00 : User ann connected to session 1.</font><br>\n")
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(LogOfTenMiB, plain, "12:00:00 : User ann connected to session with UUID 1.\n")
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond);

} // namespace

int main(int argc, char *argv[])
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    benchmark::Initialize(&argc, argv);
    QApplication application(argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
