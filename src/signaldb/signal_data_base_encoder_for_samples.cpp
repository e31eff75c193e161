#include "signaldb/signal_data_base_encoder_for_samples.h"

#include "signaldb/encoder/sample_rows.h"

SignalDataBaseEncoderForSamples::SignalDataBaseEncoderForSamples() = default;
SignalDataBaseEncoderForSamples::~SignalDataBaseEncoderForSamples() = default;

int SignalDataBaseEncoderForSamples::Init(bool append)
{
    layout = std::make_shared<SampleLayout>(*signalDefinitions, sampleWidth);
    if (!layout->IsValid())
        return -1;
    current = std::make_unique<SampleRows>(layout, 0, nullptr);
    return SignalDataBaseEncoder::Init(append);
}

int SignalDataBaseEncoderForSamples::AddSamples(const uchar *rows, quint32 count)
{
    if (timePerSample || Add(rows, nullptr, count) != 0)
        return -1;
    sampleCounter += count;
    return 0;
}

int SignalDataBaseEncoderForSamples::AddSamples(const uchar *rows, const uchar *timestamps, quint32 count)
{
    for (quint32 i = 0; i < count; ++i) {
        quint64 time;
        std::memcpy(&time, timestamps + i * sizeof time, sizeof time);
        if (time < latestTime || time >= SignalList::timeLimit)
            return -1;
        latestTime = time;
    }
    return timePerSample ? Add(rows, timestamps, count) : -1;
}

int SignalDataBaseEncoderForSamples::Add(const uchar *rows, const uchar *timestamps, quint32 count)
{
    if (!pipeline)
        return -1;
    quint64 firstSample = sampleCounter;
    while (count > 0) {
        if (current->IsFull()) {
            auto next = std::make_unique<SampleRows>(layout, firstSample, current->LastRow());
            std::swap(current, next);
            if (!pipeline->Add(std::move(next)))
                return -1;
        }
        const quint32 taken = current->Add(rows, timestamps, count);
        count -= taken;
        rows += size_t(taken) * sampleWidth;
        if (timestamps)
            timestamps += size_t(taken) * sizeof(quint64);
        firstSample += taken;
    }
    return 0;
}

int SignalDataBaseEncoderForSamples::WaitDone()
{
    if (pipeline && current)
        pipeline->Add(std::move(current));
    return SignalDataBaseEncoder::WaitDone();
}
