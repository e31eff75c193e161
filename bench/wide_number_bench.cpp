// Captured samples to decimal text, as an export does it for every sample of every signal.
// Wanted on one core: 20 million 32-bit samples a second, 2 million of 256 bits.

#include "foundation/text/wide_number.h"

#include <benchmark/benchmark.h>
#include <QRandomGenerator>

using Conversion = void (NumberConversions::*)(const uchar *, unsigned, QString &);

static void ToDecimal(benchmark::State &state, Conversion convert)
{
    const auto width = unsigned(state.range(0));
    const size_t sampleBytes = width / 8;
    std::vector<quint32> samples(4096 * sampleBytes / sizeof(quint32));
    QRandomGenerator(1).fillRange(samples.data(), qsizetype(samples.size()));
    const auto *bytes = reinterpret_cast<const uchar *>(samples.data());

    NumberConversions conversions;
    QString text;
    size_t sample = 0;
    for (auto _ : state) {
        (conversions.*convert)(bytes + sample * sampleBytes, width, text);
        benchmark::DoNotOptimize(text.constData());
        sample = (sample + 1) % 4096;
    }
    state.SetItemsProcessed(state.iterations());
}

BENCHMARK_CAPTURE(ToDecimal, Unsigned, &NumberConversions::HextoUnsigned)
    ->Arg(32)
    ->Arg(64)
    ->Arg(256)
    ->Arg(4096);
BENCHMARK_CAPTURE(ToDecimal, TwosComplement, &NumberConversions::HexToTwosComplement)->Arg(32)->Arg(256);
BENCHMARK_CAPTURE(ToDecimal, SignBit, &NumberConversions::HexToSignBit)->Arg(32)->Arg(256);

BENCHMARK_MAIN();
