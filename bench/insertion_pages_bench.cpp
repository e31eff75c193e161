// The pages of the core insertion with much on them. Each figure is the first time on a fresh page, until the
// result is painted. Wanted:
//   SortReply       1,000,000 nets within 5 s, and at most 20 times as long as 100,000
//   ListNets        100,000 nets within 1 s of the explorer's answer, and at most 15 times as long as 10,000
//   KeyInFilter     0.3 s        AddAll          0.3 s        Done            0.1 s
//   StandardCounts  0.5 s        ExtendedCounts  0.5 s        (for the slowest change)

#include "foundation/widgets/default_styles.h"
#include "insertion/tests/standins/example_design.h"
#include "insertion/tests/standins/insertion_pages.h"
#include "insertion/tests/standins/probe_dialog_user.h"
#include "seconds_until_painted.h"
#include "vendortool/links/tcl_text.h"

#include <benchmark/benchmark.h>
#include <malloc.h>
#include <QElapsedTimer>
#include <QTemporaryDir>
#include <random>

namespace
{
/// In no order. With buses, half of the names are their bits.
void SortReply(benchmark::State &state)
{
    QStringList names;
    for (int i = 0; i < state.range(0); ++i)
        names +=
            QString(state.range(1) && i % 2 ? "{u_core/u_block_%1/word_%2[%3]}" : "u_core/u_block_%1/n_%2_%3")
                .arg(i / 6400)
                .arg(i / 64 % 100)
                .arg(i % 64 / (state.range(1) + 1));
    std::ranges::shuffle(names, std::mt19937());
    const QString reply = names.join(' ');
    malloc_trim(0); // memory that the case before has left would flatter the small one
    for (auto _ : state)
        state.SetIterationTime(SecondsUntilPainted([&] { MakeBusses(SplitTclList(reply)); }));
}

/// Opens the dialog on a design whose cell "core" answers with so many nets, a row for each.
void InDialog(benchmark::State &state, int nrOfNets,
              const std::function<void(ProbeDialogUser &, ExampleDesign &)> &work)
{
    ExampleDesign design(
        QString("proc ::get_nets args { set names {}; if {$::cells eq {core}} {"
                "for {set i 0} {$i < %1} {incr i} {lappend names core/signal_$i}}; set names }; "
                "set ::cells {}")
            .arg(nrOfNets));
    InsertionPages pages(MainAppCfgDB::Netlist);
    pages.page.SetVivadoIntf(&design.link);
    pages.capture.SetNetlistExplorer(&design.explorer);
    pages.tree.SelectDataGroup("Data Group 1");
    QElapsedTimer sinceDone;
    const bool opened =
        ProbeDialogUser::Open(pages.Find<QPushButton>("EditProbes_pushButton"), [&](auto &user) {
            QObject::connect(user.Button("Done"), &QPushButton::pressed, [&] { sinceDone.start(); });
            work(user, design);
            if (user.foundList.model()->rowCount() == 0)
                state.SkipWithError("No nets were found.");
        });
    QCoreApplication::processEvents();
    if (!opened)
        state.SkipWithError("The dialog didn't open.");
    else if (sinceDone.isValid())
        state.SetIterationTime(double(sinceDone.nsecsElapsed()) / 1e9);
}

/// From the tool's reply on, so with the explorer's sorting.
void ListNets(benchmark::State &state)
{
    for (auto _ : state) {
        InDialog(state, int(state.range(0)), [&](ProbeDialogUser &user, ExampleDesign &design) {
            QElapsedTimer sinceReply;
            QObject::connect(
                &design.explorer, &NetlistExplorer::Status, &user.dialog, [&] { sinceReply.start(); },
                Qt::DirectConnection);
            user.Enter("core");
            QCoreApplication::processEvents();
            state.SetIterationTime(double(sinceReply.nsecsElapsed()) / 1e9);
        });
    }
}

void KeyInFilter(benchmark::State &state, const char *kind)
{
    for (auto _ : state) {
        InDialog(state, 100'000, [&](ProbeDialogUser &user, ExampleDesign &) {
            user.Choose(kind);
            user.Enter("core");
            QCoreApplication::processEvents();
            state.SetIterationTime(
                SecondsUntilPainted([&] { user.filter.insert("L"); })); // every name has one
        });
    }
}

void AddAll(benchmark::State &state)
{
    for (auto _ : state) {
        InDialog(state, 10'000, [&](ProbeDialogUser &user, ExampleDesign &) {
            user.Enter("core");
            state.SetIterationTime(SecondsUntilPainted([&] { user.Click("AddAll"); }));
        });
    }
}

void Done(benchmark::State &state)
{
    for (auto _ : state) {
        InDialog(state, 2048, [](ProbeDialogUser &user, ExampleDesign &) {
            user.Enter("core");
            user.Click("AddAll");
            user.Click("Done");
        });
    }
}

using Changes = QList<std::pair<int (CaptureUnit::*)(int), int>>;

void SlowestChange(benchmark::State &state, CfgDBCoreInsertion::IpTypes type, const Changes &changes)
{
    for (auto _ : state) {
        InsertionPages pages(MainAppCfgDB::Rtl);
        pages.capture.SelectIpType(type);
        QCoreApplication::processEvents();
        double slowest = 0;
        for (const auto &change : changes) {
            slowest = std::max(slowest, SecondsUntilPainted([&] {
                                   if ((pages.unitForm.*change.first)(change.second) != 0)
                                       state.SkipWithError("A count was refused.");
                               }));
        }
        state.SetIterationTime(slowest);
    }
}

void StandardCounts(benchmark::State &state)
{
    const auto groups = &CaptureUnit::SetNrOfDataGroups;
    const auto probes = &CaptureUnit::SetNrOfDataProbes;
    const auto dataOnly = &CaptureUnit::SetNrOfDataOnlyProbes;
    SlowestChange(state, CfgDBCoreInsertion::StandardIp,
                  {{groups, 16},
                   {probes, 1},
                   {probes, 2048},
                   {dataOnly, 1000},
                   {groups, 1},
                   {groups, 16},
                   {probes, 1}});
}

void ExtendedCounts(benchmark::State &state)
{
    const auto data = &CaptureUnit::SetNrOfDataProbes;
    const auto triggers = &CaptureUnit::SetNrOfTriggerProbes;
    SlowestChange(state, CfgDBCoreInsertion::ExtendedWidthIp,
                  {{data, 65535}, {triggers, 2048}, {triggers, 1}, {data, 511}});
}

void Once(benchmark::internal::Benchmark *benchmark)
{
    benchmark->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);
}

BENCHMARK(StandardCounts)->Apply(Once);
BENCHMARK(ExtendedCounts)->Apply(Once);
BENCHMARK(ListNets)->Arg(10'000)->Arg(100'000)->Apply(Once);
BENCHMARK_CAPTURE(KeyInFilter, plain, "Plain text")->Apply(Once);
BENCHMARK_CAPTURE(KeyInFilter, expression, "Regular expression")->Apply(Once);
BENCHMARK(AddAll)->Apply(Once);
BENCHMARK(Done)->Apply(Once);
BENCHMARK(SortReply)->ArgsProduct({{100'000, 1'000'000}, {0, 1}})->ArgNames({"nets", "buses"})->Apply(Once);
} // namespace

int main(int argc, char *argv[])
{
    const QTemporaryDir home; // the settings of whoever runs this stay untouched
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("XDG_CONFIG_HOME", home.path().toLocal8Bit());
    benchmark::Initialize(&argc, argv);
    const QApplication application(argc, argv);
    SetApplicationLook();
    benchmark::RunSpecifiedBenchmarks();
}
