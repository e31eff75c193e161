// The link page: the slowest of each kind of choice until it is painted, once the parts' pins are read.
// Wanted: 50 ms.

#include "foundation/widgets/default_styles.h"
#include "insertion/tests/standins/example_pages.h"

#include <benchmark/benchmark.h>
#include <QApplication>
#include <QElapsedTimer>
#include <QLineEdit>

namespace
{
const QString part = "xc7vx690tffg1927-2";

void Slowest(benchmark::State &state, const QStringList &choices,
             const std::function<bool(ExamplePages &, const QString &)> &choose)
{
    for (qsizetype length = 1; length <= part.size(); ++length)
        FpgaDb::GetInstance()
            ->FindFamilyByPartName(part.left(length), true)
            ->FindFpgaByPartName(part.left(length), true)
            ->Pins();
    ExamplePages pages;
    pages.link.SetPart(part);
    pages.page->resize(1280, 650);
    pages.page->show();
    QCoreApplication::processEvents();
    for (auto _ : state) {
        qint64 slowest = 0;
        for (const QString &choice : choices) {
            QElapsedTimer timer;
            timer.start();
            if (!choose(pages, choice))
                state.SkipWithError("The page doesn't offer it.");
            QCoreApplication::processEvents();
            slowest = std::max(slowest, timer.nsecsElapsed());
        }
        state.SetIterationTime(double(slowest) / 1e9);
    }
}

void LetterInSearch(benchmark::State &state)
{
    QStringList typed;
    for (qsizetype length = 1; length <= part.size(); ++length)
        typed += part.left(length);
    Slowest(state, typed, [](ExamplePages &pages, const QString &text) {
        pages.Find<QLineEdit>("fpgaSearch_lineEdit")->setText(text);
        return pages.link.GetPart().startsWith(text);
    });
}

void OtherBank(benchmark::State &state)
{
    Slowest(state, {"113", "118", "214"},
            [](ExamplePages &pages, const QString &bank) { return pages.link.SetUpTransceiverBank(bank); });
}

void OtherFrequency(benchmark::State &state)
{
    Slowest(state, {"100e6", "156.25e6", "480e6", "644.53125e6"},
            [](ExamplePages &pages, const QString &hertz) {
                return pages.link.SetClkFrequency(hertz.toDouble());
            });
}

BENCHMARK(LetterInSearch)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(OtherBank)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(OtherFrequency)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);
} // namespace

int main(int argc, char *argv[])
{
    const QTemporaryDir home; // the settings of whoever runs this stay untouched
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("XDG_CONFIG_HOME", home.path().toLocal8Bit());
    benchmark::Initialize(&argc, argv);
    const QApplication application(argc, argv);
    SetApplicationLook();
    ReadCatalogues();
    benchmark::RunSpecifiedBenchmarks();
}
