// What the design debugging page costs with big projects. Each figure is a ratio of two times from one run.
// Wanted: FillEquation at most 16, RefreshPage at most 0.1, RenameProbe at most 1.5.
#include "debugging/equations/equation_widget.h"
#include "debugging/page/design_debugging.h"
#include "debugging/remapping/data_group_selection_widget.h"
#include "debugging/tests/standins/captures_stand_in.h"
#include "debugging/tests/standins/debug_project.h"
#include "foundation/widgets/default_styles.h"

#include <benchmark/benchmark.h>
#include <QApplication>
#include <QElapsedTimer>

namespace
{

/// Until the windows have been painted.
double Milliseconds(const std::function<void()> &work)
{
    QCoreApplication::processEvents();
    QElapsedTimer clock;
    clock.start();
    work();
    QCoreApplication::processEvents();
    return double(clock.nsecsElapsed()) / 1e6;
}

/// Each probe of a unit's first data group has a condition.
void Fill(DebugProject &project, int units, int groups, int probes)
{
    for (int unit = 0; unit < units; ++unit) {
        QList<DebugProject::Probes> lists(groups);
        for (int group = 0; group < groups; ++group) {
            for (int probe = 0; probe < probes; ++probe)
                lists[group].append({QString("top/u%1/g%2/signal_%3").arg(unit).arg(group).arg(probe), 2});
        }
        project.AddUnit(QString("Unit %1").arg(unit), lists);
        for (int probe = 0; probe < probes; ++probe)
            project.AddCondition(unit, probe);
    }
}

void Report(benchmark::State &state, double base, double compared)
{
    state.counters["base ms"] = base;
    state.counters["compared ms"] = compared;
    state.counters["ratio"] = compared / base;
}

/// 1,024 conditions against 128: at most 16.
void FillEquation(benchmark::State &state)
{
    const auto fill = [](int conditions) {
        DebugProject project;
        Fill(project, 1, 1, conditions);
        EquationWidget editor(EquationWidget::And, [] { return true; });
        editor.resize(700, 400);
        editor.show();
        return Milliseconds([&] { editor.SetCfg(&project, 0, 0, project.Trigger(0).AndEquation()); });
    };
    fill(1); // fonts and pictures are loaded once
    for (auto _ : state)
        Report(state, fill(128), fill(1024));
}
BENCHMARK(FillEquation)->Iterations(1)->Unit(benchmark::kMillisecond);

/// A refresh that changes nothing against the first, with 16 units of 64 conditions: at most 0.1.
void RefreshPage(benchmark::State &state)
{
    DebugProject project;
    Fill(project, 16, 1, 64);
    CapturesStandIn captures(&project);
    DesignDebugging page(captures);
    page.SetCfg(&project);
    page.resize(1280, 700);
    page.show();
    for (auto _ : state) {
        const double first = Milliseconds([&] { page.UpdateCfg(false); });
        page.SelectCaptureUnitByIndex(1);
        Report(state, first, Milliseconds([&] { page.UpdateCfg(false); }));
    }
}
BENCHMARK(RefreshPage)->Iterations(1)->Unit(benchmark::kMillisecond);

/// One rename with ten archives against one without, in 16 units of 16 data groups: at most 1.5.
void RenameProbe(benchmark::State &state)
{
    const auto rename = [](int archives) {
        DebugProject project;
        Fill(project, 16, 16, 8);
        project.Archives()->SetMaxArchives(10);
        for (int i = 0; i < archives; ++i)
            project.MakeArchive(true);
        DataGroupSelectionWidget selection;
        selection.SetCfg(&project, 0);
        return Milliseconds([&] { selection.Rename(0, "renamed"); });
    };
    rename(0);
    for (auto _ : state)
        Report(state, rename(0), rename(10));
}
BENCHMARK(RenameProbe)->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace

int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);
    SetApplicationLook();
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
