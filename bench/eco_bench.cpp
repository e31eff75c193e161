// The ECO page with much on it. Each figure is the first time on a fresh page, until the result is painted.
// Wanted:
//   FillTree    100,000 nets within 1 s of the tool's reply, and at most 15 times as long as 10,000
//   Expansion   two exchanges with the tool, however many cells it shows
// With 2,048 probes of one bit:
//   Operation   0.2 s (the slowest)       Hover   16 ms (the slowest)       Tasks   50 ms

#include "eco/tests/standins/eco_user.h"
#include "eco/tests/standins/placed_design.h"
#include "foundation/widgets/default_styles.h"
#include "fpga/catalogue/fpga_db.h"
#include "seconds_until_painted.h"

#include <benchmark/benchmark.h>

namespace
{

/// Half of the nets are bits of buses, in no order. The tool has its reply ready, so its time hardly counts.
void FillTree(benchmark::State &state)
{
    PlacedDesign design;
    const EcoUser user(design.page);
    design.page.Init();
    design.page.show();
    user.WaitForJobs();
    design.Ask(QString(R"(set reply {}
        for {set i 0} {$i < %1} {incr i} {
            set n [expr {$i * 7919 % %1}]
            append reply core/u_alu/[expr {$n % 2 ? "flag_$n" : "word_[expr {$n / 64}]\[[expr {$n % 64 / 2}]\]"}] " "
        }
        proc get_nets args { if {[lindex $args end] eq {core/u_alu/*}} { return $::reply } })")
                   .arg(state.range(0)));
    QModelIndex cell;
    for (auto _ : state) {
        state.SetIterationTime(SecondsUntilPainted([&] {
            cell = user.Reach("core|u_alu");
            user.tree.expand(cell);
            user.WaitForJobs();
        }));
    }
    if (user.tree.model()->rowCount(cell) < state.range(0) / 2)
        state.SkipWithError("The nets aren't in the tree.");
}

void Expansion(benchmark::State &state)
{
    PlacedDesign design;
    const EcoUser user(design.page);
    design.Ask(
        QString("for {set i 0} {$i < %1} {incr i} {example::module core/u_$i block; create_net core/u_$i/n}")
            .arg(state.range(0)));
    design.page.Init();
    design.page.show();
    user.WaitForJobs();
    design.Ask(
        "set exchanges -1; trace add execution zembrel::answer enter {apply {args {incr ::exchanges}}}");
    for (auto _ : state)
        state.SetIterationTime(SecondsUntilPainted([&] { user.Reach("core|u_0"); }));
    state.counters["exchanges"] = design.Ask("set exchanges").toInt();
}

struct ManyProbes {
    ManyProbes()
    {
        CfgDBCaptureUnit &unit = *project.Debugged().coreInsertion.CaptureUnits()->AddCaptureUnit(true);
        for (int i = 0; i < 2048; ++i) {
            CfgDBRuvir flag;
            flag.SetName(QString("u_core/u_block/flag_%1").arg(i));
            flag.SetWidth(1);
            const RuvirPtr probe = project.Debugged().probes.AddRuvir(flag);
            auto signal = std::make_unique<CfgDBCaptureUnitSignal>();
            signal->SetRuvir(probe);
            unit.DataGroupByIndex(0)->AddRuvir(std::move(signal));
            if (i % 2 == 0)
                everyOther += i;
        }
        unit.UpdateNrOfProbes();
        page.SetCfg(&project);
        page.Init();
        page.resize(1900, 900);
        page.show();
        user.WaitForJobs();
        QCoreApplication::processEvents();
    }

    MainAppCfgDB project;
    QList<int> everyOther;
    EcoUi page;
    EcoUser user{page};
};

void Operation(benchmark::State &state)
{
    ManyProbes many;
    const EcoOperation operations[] = {
        {EcoOperation::Disconnect, 0, 0, many.everyOther},
        {EcoOperation::Consolidate, 0, 0, many.everyOther},
        {EcoOperation::Connect, 0, 0, {}, 0, EcoSelectedNetlistNets(1000, {"u_core/other"})},
        {EcoOperation::ConnectPendingNets},
        {EcoOperation::ResetDataGroup},
    };
    for (auto _ : state) {
        double slowest = 0;
        for (const EcoOperation &operation : operations)
            slowest = std::max(slowest, SecondsUntilPainted([&] { many.page.EcoEvent(operation); }));
        state.SetIterationTime(slowest);
    }
}

void Hover(benchmark::State &state)
{
    ManyProbes many;
    for (auto _ : state) {
        double slowest = 0;
        for (int row = 0; row < 20; ++row) {
            QMouseEvent move(QEvent::MouseMove, many.user.Cell(row), many.user.Cell(row), {}, {}, {});
            slowest = std::max(
                slowest, SecondsUntilPainted([&] { qApp->sendEvent(many.user.result.viewport(), &move); }));
        }
        state.SetIterationTime(slowest);
    }
}

void Tasks(benchmark::State &state)
{
    ManyProbes many;
    EcoRef reference;
    reference.MakeFromCfg(many.project.Plan());
    EcoItems items = reference;
    for (const EcoOperation::Type type : {EcoOperation::Disconnect, EcoOperation::Consolidate})
        EcoOperation{type, 0, 0, many.everyOther}.Run(items, reference);
    for (auto _ : state)
        state.SetIterationTime(
            SecondsUntilPainted([&] { benchmark::DoNotOptimize(MakeTasks(reference, items)); }));
}

void Once(benchmark::internal::Benchmark *bench)
{
    bench->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);
}

} // namespace

BENCHMARK(FillTree)->Arg(10'000)->Arg(100'000)->Apply(Once);
BENCHMARK(Expansion)->Arg(2)->Arg(500)->Apply(Once);
BENCHMARK(Operation)->Apply(Once);
BENCHMARK(Hover)->Apply(Once);
BENCHMARK(Tasks)->Apply(Once);

int main(int argc, char **argv)
{
    const QTemporaryDir home; // the settings of whoever runs this stay untouched
    qputenv("XDG_CONFIG_HOME", home.path().toLocal8Bit());
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);
    SetApplicationLook();
    FpgaDb::GetInstance()->ReadFpgaDb(VivadoStandIn::DeviceDatabase());
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
