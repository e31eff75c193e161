// The scripts for 16 units of 2,048 probes may take 20 times as long as those for one, and the export of a
// netlist of 100 MB five times as long as cp. Each figure is the median of its rounds' ratios.
#include "amdflow/tests/standins/core_flow.h"
#include "seconds.h"

#include <benchmark/benchmark.h>
#include <ctime>
#include <malloc.h>
#include <QCoreApplication>

namespace
{

double SecondsToCompose(int units)
{
    CoreFlow flow;
    flow.units.Reset();
    for (int unit = 0; unit < units; ++unit) {
        flow.units.AddCaptureUnit(true)->SetSamplingClock("sys_clk");
        for (int probe = 0; probe < 2048; ++probe)
            flow.AddProbe(unit, 0, QString("gen[%1].u_lane/q[%2]").arg(unit).arg(probe), 1, probe % 2 == 0);
    }
    IPInsertXil step;
    step.SetCfg(&flow.plan);
    malloc_trim(0); // as in a first run: else only the small case would find its memory ready
    // Of the processor: on a busy machine a long run is interrupted and a short one isn't.
    const std::clock_t start = std::clock();
    benchmark::DoNotOptimize(step.CheckScript().toUtf8());
    benchmark::DoNotOptimize(step.InsertScript({}).toUtf8());
    benchmark::DoNotOptimize(step.ConnectScript().toUtf8());
    return double(std::clock() - start) / CLOCKS_PER_SEC;
}

void ComposeScripts(benchmark::State &state)
{
    SecondsToCompose(1); // reads the part's pins, which would flatter the ratio
    for (auto _ : state) {
        const double one = SecondsToCompose(1);
        const double sixteen = SecondsToCompose(16);
        state.SetIterationTime(sixteen);
        state.counters["times one unit"] = sixteen / one;
    }
}

/// Under another name, so that the netlist has to be searched.
void ExportNetlist(benchmark::State &state)
{
    CoreFlow flow;
    flow.Set("name=my_core");
    const QString netlist = flow.home.filePath("zmi_top.edf");
    const QByteArray cell =
        QByteArray("      (instance q_reg_12 (viewref netlist (cellref FDRE (libraryref primitives))))\n")
            .repeated(1000) +
        "      (instance i_top (viewref netlist (cellref zmi_top (libraryref work))))\n";
    ReplaceFile(netlist, cell.repeated(100'000'000 / cell.size()));
    ReplaceFile(flow.home.filePath("my_core_wrapper.xdc"), "");
    IPExportXil step;
    step.SetCfg(&flow.plan);
    step.SetTempDir(flow.home.path());

    for (auto _ : state) {
        const double exporting = Seconds([&] {
            if (step.Start(netlist) != 0)
                state.SkipWithError("The export has failed.");
        });
        const double copying = Seconds([&] { QProcess::execute("cp", {netlist, netlist + ".copy"}); });
        state.SetIterationTime(exporting);
        state.counters["times cp"] = exporting / copying;
    }
}

} // namespace

int main(int argc, char *argv[])
{
    const QCoreApplication application(argc, argv);
    const QTemporaryDir settings; // the project notes the tool's folder there
    qputenv("XDG_CONFIG_HOME", settings.path().toUtf8());
    ReadCatalogues();
    for (const auto &[name, work] :
         {std::pair("ComposeScripts", &ComposeScripts), {"ExportNetlist", ExportNetlist}}) {
        benchmark::RegisterBenchmark(name, work)
            ->Iterations(1)
            ->Repetitions(5)
            ->DisplayAggregatesOnly()
            ->UseManualTime()
            ->Unit(benchmark::kMillisecond);
    }
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
