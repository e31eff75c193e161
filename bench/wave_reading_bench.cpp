// What a wave display reads: 100 signals over a whole capture of 1 GiB and over a thousandth of it, and the
// next change of a signal that changes once in a billion samples. Wanted: each range below 100 ms the first
// time and below 10 ms again, the change below 10 ms.

#include "capture_rows.h"
#include "signaldb/sdf_file.h"
#include "signaldb/signal_data_base_decoder.h"

#include <chrono>
#include <cstdio>
#include <QTemporaryDir>

static constexpr int width = 2000; // pixels

template <class Work>
static double Milliseconds(Work work)
{
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

static bool OpenDatabase(SignalDataBaseDecoder &decoder, const QString &path)
{
    SdfFileLocal file;
    file.setFileName(path);
    return decoder.Open(&file) == 0;
}

/// The level with fewer than 17 values a pixel, as the display chooses it.
static quint8 FoldingLevel(quint64 samplesPerPixel, quint8 maxLevel)
{
    if (samplesPerPixel <= 16 || maxLevel == 0)
        return 0;
    quint8 level = 1;
    for (; samplesPerPixel >= 272 && level < maxLevel; samplesPerPixel /= 16)
        ++level;
    return level;
}

/// Marks the pixels in which each signal changes, and returns how many there are.
static int Show(SignalDataBaseDecoder &decoder, quint64 first, quint64 last)
{
    int changes = 0;
    decoder.setDisableMemoryManagement(true);
    const double pixelsPerSample = double(width) / double(last - first + 1);
    for (const SignalInfo *signal : decoder.GetSignalInfoList()) {
        const quint8 level =
            FoldingLevel((last - first + 1) / width, decoder.MaxFoldingLevel(signal->getId()));
        bool changed[width] = {};
        for (const ValueRun &run : decoder.GetValueRuns(signal->getId(), level, first, last)) {
            for (quint32 i = 0; i < run.Count(); ++i)
                changed[int(double(std::max(run.Times()[i], first) - first) * pixelsPerSample)] = true;
        }
        changes += int(std::count(std::begin(changed), std::end(changed), true));
    }
    decoder.setDisableMemoryManagement(false);
    return changes;
}

/// Two signals that toggle, one at every hundredth time, one at every billionth.
static bool EncodeRareChange(const QString &path)
{
    constexpr quint32 rowCount = 20000000;
    SignalDefinitions definitions;
    for (const int id : {1, 2}) {
        SignalDefinition signal;
        signal.setId(id);
        signal.setWidthInBits(1);
        signal.setBitOffset(id - 1);
        definitions.AddSignal(signal);
    }
    std::vector<uchar> rows(rowCount);
    std::vector<quint64> times(rowCount);
    for (quint32 i = 0; i < rowCount; ++i) {
        times[i] = 100 * quint64(i);
        rows[i] = uchar(i % 2 | (times[i] / 1000000000 % 2) << 1);
    }

    FileInfo info;
    info.setNrOfSamples(times.back() + 1);
    info.setNrOfCaptures(1);
    SignalDataBaseEncoderForSamples encoder;
    encoder.OpenOutputFile(path);
    encoder.SetSignalDefinition(&definitions);
    encoder.SetSampleWidth(1);
    encoder.SetTimePerSample(true);
    encoder.SetFileInfo(&info);
    SignalDataBaseCloseActions actions;
    actions.SetDefault();
    return encoder.Init(false) == 0 &&
           encoder.AddSamples(rows.data(), reinterpret_cast<const uchar *>(times.data()), rowCount) == 0 &&
           encoder.WaitDone() == 0 && encoder.CloseOutputFile(actions) == 0;
}

int main()
{
    const QTemporaryDir folder;
    const QString path = folder.filePath(QStringLiteral("capture.sdf"));
    if (!CaptureRows().Encode(path))
        return 1;
    SignalDataBaseDecoder decoder;
    const double opening = Milliseconds([&] {
        if (!OpenDatabase(decoder, path))
            exit(1);
    });
    std::printf("open: %.1f ms\n", opening);

    const quint64 samples = decoder.GetFileInfo()->getNrOfSamples();
    const struct {
        const char *name;
        quint64 first, last;
    } ranges[] = {
        {"whole capture", 0, samples - 1},
        {"a thousandth", samples / 2, samples / 2 + samples / 1000},
    };
    for (const auto &range : ranges) {
        int changes = 0;
        const auto show = [&] { changes = Show(decoder, range.first, range.last); };
        const double firstTime = Milliseconds(show);
        double again = 1e9;
        for (int i = 0; i < 10; ++i)
            again = std::min(again, Milliseconds(show));
        std::printf("%s: %.1f ms, again %.2f ms, %d pixels with a change\n", range.name, firstTime, again,
                    changes);
    }

    const QString rarePath = folder.filePath(QStringLiteral("rare.sdf"));
    SignalDataBaseDecoder rareDecoder;
    if (!EncodeRareChange(rarePath) || !OpenDatabase(rareDecoder, rarePath))
        return 1;
    const SignalValue *next = nullptr;
    const double search = Milliseconds([&] {
        if (rareDecoder.FindSignalValue({2, 5}))
            next = rareDecoder.NextSignalValue();
    });
    std::printf("next change, at %llu: %.2f ms\n", next ? next->getTimestamp() : 0, search);
    return next ? 0 : 1;
}
