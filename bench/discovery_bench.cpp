// A discovery of addresses that accept the connection and then stay silent: 16 of them against one.
// Wanted: at most 1.5 times as long.

#include "applianceclient/discovery/vt_discovery.h"

#include <benchmark/benchmark.h>
#include <QCoreApplication>
#include <QElapsedTimer>
#include <QRandomGenerator>
#include <QTcpServer>

static double SecondsToDiscover(int silentAddresses)
{
    VtCfg cfg;
    std::vector<QTcpServer> services(silentAddresses);
    quint32 address = 0x7f020002u + (QRandomGenerator::system()->bounded(0xf000u) << 8);
    for (QTcpServer &service : services) {
        if (!service.listen(QHostAddress(address++), VtTcpDiscovery::port))
            qFatal("The address is taken.");
        VtCfgVantel *vantel = cfg.AddVantel(std::make_unique<VtCfgVantel>());
        vantel->AddNic(std::make_unique<VtCfgNic>(vantel), true)->setAddress(service.serverAddress());
    }
    QElapsedTimer time;
    time.start();
    VtDiscovery(&cfg, nullptr).Run();
    return double(time.nsecsElapsed()) / 1e9;
}

static void SilentAddresses(benchmark::State &state)
{
    for (auto _ : state) {
        const double sixteen = SecondsToDiscover(16);
        const double one = SecondsToDiscover(1);
        state.counters = {{"one_s", one}, {"sixteen_s", sixteen}, {"ratio", sixteen / one}};
    }
}
BENCHMARK(SilentAddresses)->Iterations(1)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

int main(int argc, char **argv)
{
    const QCoreApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
