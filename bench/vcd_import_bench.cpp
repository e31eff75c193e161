// The import of value change dumps of about 180 MB, beside the converter of Debian's package gtkwave: the
// median of fresh processes on both sides. Wanted on 8 cores for each shape of dump: at least 5 times its
// speed, better 10 times, in less than 1 GB of memory.

#include "foundation/tests/standins/test_files.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <QTemporaryDir>
#include <spawn.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace
{
struct Cost {
    double seconds = 0; // 0 when the program failed
    long megabytes = 0;
};

Cost Run(const QStringList &command)
{
    QByteArrayList words;
    std::vector<char *> arguments;
    for (const QString &word : command)
        arguments.push_back(words.emplaceBack(word.toLocal8Bit()).data());
    arguments.push_back(nullptr);

    const auto start = std::chrono::steady_clock::now();
    pid_t process = 0;
    int status = 0;
    rusage usage{};
    if (posix_spawnp(&process, arguments[0], nullptr, nullptr, arguments.data(), environ) != 0 ||
        wait4(process, &status, 0, &usage) != process || status != 0)
        return {};
    return {std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count(),
            usage.ru_maxrss / 1024};
}

Cost Median(std::vector<Cost> costs)
{
    std::ranges::sort(costs, {}, &Cost::seconds);
    return costs.front().seconds > 0 ? costs[costs.size() / 2] : Cost();
}

bool Compare(const char *shape)
{
    const QTemporaryDir folder;
    const QString dump = folder.filePath("dump.vcd");
    const QString output = folder.filePath("output");
    const QString sdb = InBuild("tools/sdb/sdb");
    Run({"python3", InProject("bench/make_vcd.py"), dump, shape});

    std::vector<Cost> ourRuns;
    std::vector<Cost> theirRuns;
    for (int run = 0; run < 5; ++run) {
        ourRuns.push_back(Run({sdb, "import", dump, output}));
        QFile::remove(output);
        theirRuns.push_back(Run({"vcd2fst", dump, output}));
        QFile::remove(output);
    }
    const Cost ours = Median(ourRuns);
    const Cost theirs = Median(theirRuns);
    std::printf("%s: %.2f s with %ld MB of memory, vcd2fst: %.2f s, ratio %.1f\n", shape, ours.seconds,
                ours.megabytes, theirs.seconds, theirs.seconds / ours.seconds);
    return ours.seconds > 0 && theirs.seconds > 0;
}
} // namespace

int main()
{
    bool isWhole = true;
    for (const char *shape : {"mixed", "few-fast", "many-slow", "processor-ps", "all-fast"})
        isWhole = Compare(shape) && isWhole;
    return isWhole ? 0 : 1;
}
