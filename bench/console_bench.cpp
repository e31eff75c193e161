// What the console costs: at the start, for a script that writes much, and for each command.
// Wanted: 100,000 lines within 10 s, and at most 15 times as long as 10,000; 10,000 commands within 2 s.

#include "foundation/widgets/default_styles.h"
#include "scripting/ch_main.h"
#include "scripting/console/tcl_console_widget.h"
#include "scripting/tests/standins/console_user.h"

#include <benchmark/benchmark.h>
#include <QApplication>
#include <QElapsedTimer>

/// In a new console that is on the screen.
static double MillisecondsOf(const QString &line)
{
    chMain root;
    TclConsoleWidget page;
    page.SetScriptCmdHandler(&root);
    page.resize(1200, 400);
    page.show();
    QCoreApplication::processEvents();
    QElapsedTimer clock;
    clock.start();
    if (const QString answer = Tcl(*page.findChild<QConsole *>(), line); !answer.isEmpty())
        qFatal("%s", qPrintable(answer));
    page.repaint();
    return double(clock.nsecsElapsed()) / 1e6;
}

static void Start(benchmark::State &state)
{
    for (auto _ : state)
        const TclConsoleWidget page;
}
BENCHMARK(Start)->Iterations(1)->Unit(benchmark::kMillisecond);

static void Output(benchmark::State &state)
{
    const QString line = "for {set i 0} {$i < %1} {incr i} {puts \"This is line $i of the output.\"}";
    for (auto _ : state) {
        const double few = state.counters["ms for 10,000"] = MillisecondsOf(line.arg(10'000));
        const double many = state.counters["ms for 100,000"] = MillisecondsOf(line.arg(100'000));
        state.counters["ratio"] = many / few;
    }
}
BENCHMARK(Output)->Iterations(1)->Unit(benchmark::kMillisecond);

static void Commands(benchmark::State &state)
{
    for (auto _ : state)
        state.counters["ms for 10,000"] =
            MillisecondsOf("for {set i 0} {$i < 10000} {incr i} {get_property context}");
}
BENCHMARK(Commands)->Iterations(1)->Unit(benchmark::kMillisecond);

int main(int argc, char *argv[])
{
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);
    SetApplicationLook();
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
