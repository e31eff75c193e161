// A search through 100 million changes of a signal for a value that it never has: one beyond all others,
// which the summaries rule out, and one among them, for which every change is looked at. Wanted on 8 cores:
// below 0.1 s, and below 0.5 s.

#include "seconds.h"
#include "signaldb/format/file_info.h"
#include "signaldb/signal_data_base_encoder_for_samples.h"
#include "waveviewer/display/wave_search.h"

#include <cstdio>
#include <QTemporaryDir>

static constexpr quint32 changes = 100'000'000;

/// Values below F000 but for 8000, in no order.
static bool WriteCapture(const QString &path)
{
    SignalDefinition signal;
    signal.setId(1);
    signal.setType(SignalDefinition::Bus);
    signal.setWidthInBits(16);
    SignalDefinitions definitions;
    definitions.AddSignal(signal);
    std::vector<quint16> rows(changes);
    for (quint32 i = 0; i < changes; ++i) {
        const auto value = quint16(i * 40503ULL % 0xF000);
        rows[i] = value == 0x8000 ? 0x7FFF : value;
    }

    FileInfo info;
    info.setNrOfSamples(changes);
    info.setNrOfCaptures(1);
    SignalDataBaseEncoderForSamples encoder;
    encoder.OpenOutputFile(path);
    encoder.SetSignalDefinition(&definitions);
    encoder.SetSampleWidth(sizeof(quint16));
    encoder.SetFileInfo(&info);
    SignalDataBaseCloseActions actions;
    actions.SetDefault();
    return encoder.Init(false) == 0 &&
           encoder.AddSamples(reinterpret_cast<const uchar *>(rows.data()), changes) == 0 &&
           encoder.WaitDone() == 0 && encoder.CloseOutputFile(actions) == 0;
}

int main()
{
    const QTemporaryDir folder;
    auto file = std::make_unique<SdfFileLocal>();
    file->setFileName(folder.filePath("capture.sdf"));
    SdfIntf sdfIntf;
    if (!WriteCapture(file->getFileName()) || sdfIntf.SetSource(std::move(file)) != 0)
        return 1;
    for (const char *text : {"F123", "8000"}) {
        const std::atomic<bool> cancelled = false;
        std::atomic<quint64> progress = 0;
        const ValueSearch search = {1, 16, RadixHex, text, true, true};
        bool isFound = true;
        const double time =
            Seconds([&] { isFound = search.Run(&sdfIntf, 0, cancelled, progress).has_value(); });
        if (isFound)
            return 1;
        std::printf("%s: %.3f s\n", text, time);
    }
    return 0;
}
