// What the link page asks hundreds of times at a click.

#include "fpga/transceivers/mgt_xil.h"

#include "fpga/transceivers/tests/sample_parts.h"

#include <benchmark/benchmark.h>
#include <QCoreApplication>

namespace
{

struct Device {
    const char *family;
    const char *part;
    const char *mgtType;
    quint64 lineRate;
};

constexpr Device devices[] = {
    {"Kintex-7", "ffg900-2", "GTX", 10'312'500'000},
    {"Kintex UltraScale", "ffg900-2", "GTH", 10'312'500'000},
    {"Kintex UltraScale+", "ffg900-2", "GTY", 25'781'250'000},
    {"Versal Prime", "vsva2197-2", "GTY", 25'781'250'000},
    {"Versal Prime", "vsva2197-2", "GTYP", 25'781'250'000},
};

constexpr quint64 refClock = 156'250'000;
constexpr quint64 rateOutOfReach = 10'312'500'007; // all dividers have to be tried

class Link
{
public:
    explicit Link(benchmark::State &state)
    {
        static const bool haveParts = (AddSampleParts(), true);
        Q_UNUSED(haveParts);
        const Device &device = devices[state.range(0)];
        state.SetLabel(QString("%1 %2").arg(device.family, device.mgtType).toStdString());
        SetDevice(settings, device.family, device.part, device.mgtType);
        settings.RefClockSettings()->SetFrequency(refClock);
        settings.UpstreamSettings()->SetUseQPllIP(true);
        mgt.SetCfg(&settings);
        lineRate = device.lineRate;
    }

    CfgDBLinkSettings settings;
    MgtXil mgt{MgtXil::IP};
    quint64 lineRate;
};

void IsValidLineRate(benchmark::State &state)
{
    const Link link(state);
    for (auto _ : state)
        benchmark::DoNotOptimize(link.mgt.IsValidLineRate(link.lineRate));
}

void GetPllParams(benchmark::State &state)
{
    const Link link(state);
    PllParameters parameters;
    for (auto _ : state)
        benchmark::DoNotOptimize(link.mgt.GetPllParams(refClock, link.lineRate, parameters));
}

void GetPllAttributes(benchmark::State &state)
{
    const Link link(state);
    for (auto _ : state)
        benchmark::DoNotOptimize(link.mgt.GetPllAttributes(refClock, link.lineRate));
}

void GetPllAttributesInVain(benchmark::State &state)
{
    const Link link(state);
    for (auto _ : state)
        benchmark::DoNotOptimize(link.mgt.GetPllAttributes(refClock, rateOutOfReach));
}

void LineRatesForRefClock(benchmark::State &state)
{
    const Link link(state);
    for (auto _ : state)
        benchmark::DoNotOptimize(link.mgt.LineRatesForRefClock());
}

void ValidFrequencies(benchmark::State &state)
{
    const Link link(state);
    for (auto _ : state)
        benchmark::DoNotOptimize(link.mgt.ValidFrequencies(link.lineRate));
}

} // namespace

#define FOR_ALL_DEVICES(question)                                                                            \
    BENCHMARK(question)->DenseRange(0, std::size(devices) - 1)->Unit(benchmark::kMicrosecond)

FOR_ALL_DEVICES(IsValidLineRate);        // below 10 us, 50 us for Versal
FOR_ALL_DEVICES(GetPllParams);           // the same
FOR_ALL_DEVICES(GetPllAttributes);       // the same
FOR_ALL_DEVICES(GetPllAttributesInVain); // the same
FOR_ALL_DEVICES(LineRatesForRefClock);   // below 100 us
FOR_ALL_DEVICES(ValidFrequencies);       // below 100 us

int main(int argc, char *argv[])
{
    const QCoreApplication application(argc,
                                       argv); // the folder of the program may hold options for developers
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
