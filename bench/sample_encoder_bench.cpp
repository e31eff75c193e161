// Sample rows into a signal database, on all cores and on one.
// Wanted on 8 cores: 500 MB/s, and 4 times the speed of one.

#include "capture_rows.h"

#include <chrono>
#include <cstdio>
#include <QFileInfo>
#include <QTemporaryDir>
#include <sched.h>
#include <sys/resource.h>

/// The best of several runs, in MB/s: other work on the machine only ever slows a run down.
static double Speed(const CaptureRows &capture, const QString &path)
{
    double best = 0;
    for (int run = 0; run < 3; ++run) {
        const auto start = std::chrono::steady_clock::now();
        if (!capture.Encode(path))
            return 0;
        const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
        best = std::max(best, double(CaptureRows::wholeLength) / 1e6 / time.count());
    }
    return best;
}

int main()
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(QStringLiteral("capture.sdf"));
    const CaptureRows capture;

    const double allCores = Speed(capture, path);
    const int cores = IdealThreadCount();
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);

    cpu_set_t oneCore;
    CPU_ZERO(&oneCore);
    CPU_SET(0, &oneCore);
    sched_setaffinity(0, sizeof oneCore, &oneCore);
    const double single = Speed(capture, path);

    std::printf("%d cores: %.0f MB/s, one core: %.0f MB/s, ratio %.1f; peak memory %ld MB, file %lld MB\n",
                cores, allCores, single, allCores / single, usage.ru_maxrss / 1024,
                QFileInfo(path).size() / 1000000);
    return allCores > 0 && single > 0 ? 0 : 1;
}
