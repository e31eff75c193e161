// A table of the changes of many signals, against a plain copy of the written file.
// Wanted: at most 5 times as long as cp, and a need for memory that doesn't follow the file.

#include "best_time.h"

#include "signaldb/vcd/vcd_reader.h"
#include "waveviewer/exchange/export_sdf.h"
#include "waveviewer/model/waves_cfg.h"

#include <cstdio>
#include <QFileInfo>
#include <QTemporaryDir>
#include <random>

constexpr int signalCount = 1000;
constexpr int changeCount = 100'000;

/// Signals of 1 to 32 bits; at each sample one of them changes.
static bool MakeDatabase(const QString &dump, const QString &database)
{
    QByteArray text = "$timescale 1ns $end\n$scope module top $end\n";
    const auto width = [](int signal) { return signal % 2 == 0 ? 1 : 1 + signal % 32; };
    for (int signal = 0; signal < signalCount; ++signal)
        text += QString("$var wire %1 s%2 signal%2 $end\n").arg(width(signal)).arg(signal).toLatin1();
    text += "$upscope $end\n$enddefinitions $end\n";
    std::mt19937 random;
    for (int i = 0; i < changeCount; ++i) {
        const int signal = i < signalCount ? i : int(random() % signalCount);
        const quint32 value = quint32(random()) >> (32 - width(signal));
        text +=
            QString("#%1\nb%2 s%3\n").arg(i < signalCount ? 0 : i).arg(value, 0, 2).arg(signal).toLatin1();
    }
    QFile file(dump);
    file.open(QIODevice::WriteOnly);
    file.write(text);
    file.close();
    VcdReader reader;
    reader.SetFileNames(dump, database);
    return reader.Run() == 0;
}

/// In MB, since the last call.
static long PeakMemory()
{
    QFile status("/proc/self/status");
    status.open(QIODevice::ReadOnly);
    const QByteArray text = status.readAll();
    const QByteArray peak = text.mid(text.indexOf("VmHWM:") + 6).trimmed();
    QFile reset("/proc/self/clear_refs");
    reset.open(QIODevice::WriteOnly);
    reset.write("5");
    return peak.first(peak.indexOf(' ')).toLong() / 1024;
}

int main()
{
    const QTemporaryDir folder;
    SdfIntf sdfIntf;
    auto source = std::make_unique<SdfFileLocal>();
    source->setFileName(folder.filePath("capture.sdf"));
    if (!MakeDatabase(folder.filePath("capture.vcd"), source->getFileName()) ||
        sdfIntf.SetSource(std::move(source)) != 0)
        return 1;
    const WavesCfg wavesCfg(&sdfIntf);

    ExportCfg cfg;
    cfg.ranges = {ExRange(0, qint64(sdfIntf.GetNrOfSamples()) - 1)};
    cfg.outputFolder = folder.path();
    cfg.fileName = "capture.csv";
    cfg.fileFormat = ExportFileFormat::CsvTransitions;
    cfg.radix = ExportRadix::Unsigned;

    PeakMemory();
    const long memoryBefore = PeakMemory();
    const double exported = BestTime([&] {
        bool aborted = false;
        return ExportSdf::New(&sdfIntf, &wavesCfg, cfg)->Exec(aborted) == 0;
    });
    const long memory = PeakMemory() - memoryBefore;
    const QString copy = "cp " + folder.filePath("capture.csv") + ' ' + folder.filePath("copy.csv");
    const double copied = BestTime([&] { return std::system(copy.toLocal8Bit()) == 0; });

    std::printf("%lld MB: exported in %.2f s, copied in %.2f s, ratio %.1f; memory %ld MB\n",
                QFileInfo(folder.filePath("capture.csv")).size() / 1000000, exported, copied,
                exported / copied, memory);
    return exported > 0 && exported < 5 * copied ? 0 : 1;
}
