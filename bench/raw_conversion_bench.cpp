// 1 GiB of rows of 256 bits into a signal database: from a raw file in the page cache, and from memory.
// Wanted: from the file at least half as fast.

#include "capture_rows.h"

#include "rawcapture/encode_raw_samples.h"

#include <cstdio>
#include <QElapsedTimer>
#include <QTemporaryDir>

/// In MB/s; 0 when the work fails.
template <typename Work>
static double Speed(Work work)
{
    QElapsedTimer timer;
    timer.start();
    return work() ? 1e3 * double(CaptureRows::wholeLength) / double(timer.nsecsElapsed()) : 0;
}

int main()
{
    const QTemporaryDir folder;
    const CaptureRows capture;
    CaptureConfigVantel config;
    if (!capture.WriteRaw(folder.filePath("raw.sdf"), config))
        return 1;

    // In turns, so that other work on the machine hits both alike.
    for (int run = 0; run < 3; ++run) {
        const double file = Speed([&] { return !EncodeRawSamples().Encode(0, &config).HasError(); });
        const double memory = Speed([&] { return capture.Encode(folder.filePath("memory.sdf")); });
        if (file == 0 || memory == 0)
            return 1;
        std::printf("from the file: %.0f MB/s, from memory: %.0f MB/s, ratio %.2f\n", file, memory,
                    file / memory);
    }
    return 0;
}
