// Sample rows into a signal database, on all cores and on one.
// Wanted on 8 cores: 500 MB/s, and 4 times the speed of one.

#include "best_time.h"
#include "capture_rows.h"

#include <cstdio>
#include <QFileInfo>
#include <QTemporaryDir>
#include <sched.h>
#include <sys/resource.h>

/// In MB/s.
static double Speed(const CaptureRows &capture, const QString &path)
{
    const double time = BestTime([&] { return capture.Encode(path); });
    return time > 0 ? double(CaptureRows::wholeLength) / 1e6 / time : 0;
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
