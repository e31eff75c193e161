#pragma once

#include "signaldb/format/file_info.h"
#include "signaldb/signal_data_base_encoder_for_samples.h"

/// The signals of the small capture, in the order of their ids, which count from 1.
struct SmallSignal {
    const char *name;
    int width;
};
inline constexpr SmallSignal smallSignals[] = {
    {"top/clk", 1}, {"top/a", 1}, {"top/b", 1}, {"top/c", 1}, {"top/d", 1}, {"top/data", 4}, {"top/addr", 8},
};

/// Writes a capture whose rows count up from 0, all signals being parts of the number.
inline bool WriteSmallDatabase(const QString &path, quint64 samples = 300, quint64 captures = 1,
                               quint64 triggerPosition = 0, const QString &timeUnit = {},
                               const std::vector<SmallSignal> &signalList = {std::begin(smallSignals),
                                                                             std::end(smallSignals)})
{
    SignalDefinitions definitions;
    int bit = 0;
    for (const SmallSignal &small : signalList) {
        SignalDefinition signal;
        signal.setId(definitions.NextSignalId());
        signal.setName(small.name);
        signal.setType(small.width == 1 ? SignalDefinition::Bit : SignalDefinition::Bus);
        signal.setWidthInBits(small.width);
        signal.setBitOffset(bit);
        bit += small.width;
        definitions.AddSignal(signal);
    }

    FileInfo info;
    info.setNrOfSamples(samples);
    info.setNrOfCaptures(captures);
    info.setTriggerPosition(triggerPosition);
    info.setTimeUnit(timeUnit);
    SignalDataBaseEncoderForSamples encoder;
    encoder.OpenOutputFile(path);
    encoder.SetSignalDefinition(&definitions);
    encoder.SetSampleWidth(sizeof(quint32));
    encoder.SetFileInfo(&info);
    if (encoder.Init(false) != 0)
        return false;
    std::vector<quint32> rows(samples);
    for (quint32 i = 0; i < samples; ++i)
        rows[i] = i;
    encoder.AddSamples(reinterpret_cast<const uchar *>(rows.data()), quint32(samples));
    encoder.WaitDone();
    SignalDataBaseCloseActions actions;
    actions.SetDefault();
    return encoder.CloseOutputFile(actions) == 0;
}
