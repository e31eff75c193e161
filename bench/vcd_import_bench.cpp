// The import of value change dumps of about 180 MB, beside the converter of Debian's package gtkwave. Wanted
// on 8 cores: at least 4 times its speed, better 10 times, and for 2,000 signals less than 1 GB of memory.

#include "best_time.h"

#include "signaldb/vcd/vcd_reader.h"

#include <cstdio>
#include <QProcess>
#include <QTemporaryDir>
#include <sys/resource.h>

static bool Compare(int signalCount)
{
    const QTemporaryDir folder;
    const QString dump = folder.filePath(QStringLiteral("dump.vcd"));
    if (QProcess::execute(QStringLiteral("python3"), {QStringLiteral(SOURCE_FOLDER "/make_vcd.py"), dump,
                                                      QString::number(signalCount)}) != 0)
        return false;

    const double ours = BestTime([&] {
        VcdReader reader;
        reader.SetFileNames(dump, folder.filePath(QStringLiteral("dump.sdf")));
        return reader.Run() == 0;
    });
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    const double theirs = BestTime([&] {
        const QStringList arguments = {dump, folder.filePath(QStringLiteral("dump.fst"))};
        return QProcess::execute(QStringLiteral("vcd2fst"), arguments) == 0;
    });
    std::printf("%d signals: %.2f s with %ld MB of memory, vcd2fst: %.2f s, ratio %.1f\n", signalCount, ours,
                usage.ru_maxrss / 1024, theirs, theirs / ours);
    return ours > 0 && theirs > 0;
}

int main() { return Compare(2000) && Compare(100000) ? 0 : 1; }
