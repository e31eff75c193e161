// The links to the vendor tool, against its stand-in. A small exchange must stay below 1 ms on either, and a
// reply of a million names may take at most 15 times as long as one of 100,000.
#include "vendortool/links/shell_intf.h"
#include "vendortool/links/tcl_text.h"
#include "vendortool/tests/standins/vivado_stand_in.h"

#include <benchmark/benchmark.h>
#include <QCoreApplication>

namespace
{

using Send = std::function<int(const QString &, QString *)>;

void Exchange(benchmark::State &state, const Send &send)
{
    const int count = int(state.range(0));
    QString reply;
    send(QString("set names [string repeat {u_core/u_fifo/data[12] } %1]; list ready").arg(count), &reply);
    for (auto _ : state) {
        if (send("set names", &reply) != 0 || SplitTclList(reply).size() != count)
            state.SkipWithError("The reply isn't whole.");
    }
}

void LiveLink(benchmark::State &state)
{
    const VivadoStandIn tool(QStringList{});
    const std::unique_ptr<VivadoIntf> link = tool.Link();
    if (!link)
        return state.SkipWithError("There is no link.");
    Exchange(state, [&](const QString &command, QString *reply) { return link->SendCmd(command, reply); });
}

void BatchShell(benchmark::State &state)
{
    ShellIntf shell;
    shell.SetEdaToolPath(VivadoStandIn::Folder());
    shell.OpenShell();
    Exchange(state, [&](const QString &command, QString *reply) { return shell.SendCmd(command, reply); });
}

} // namespace

int main(int argc, char *argv[])
{
    const QCoreApplication application(argc, argv);
    for (const auto &[name, link] : {std::pair("LiveLink", &LiveLink), {"BatchShell", BatchShell}}) {
        // A long reply counts the first time, in a fresh tool.
        for (const auto &[names, times] : {std::pair(1, 2000), {1000, 200}, {100'000, 1}, {1'000'000, 1}}) {
            benchmark::RegisterBenchmark(name, link)
                ->Arg(names)
                ->Iterations(times)
                ->Repetitions(5)
                ->DisplayAggregatesOnly()
                ->UseRealTime()
                ->Unit(benchmark::kMillisecond);
        }
    }
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
