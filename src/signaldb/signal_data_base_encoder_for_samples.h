#pragma once

#include "signaldb/encoder/signal_data_base_encoder.h"

class SampleLayout;
class SampleRows;

/// Writes a signal database from sample rows: each row holds one value of every signal, at the place that the
/// signal's definition names.
class SignalDataBaseEncoderForSamples : public SignalDataBaseEncoder
{
public:
    SignalDataBaseEncoderForSamples();
    ~SignalDataBaseEncoderForSamples() override;

    /// Bytes a row.
    void SetSampleWidth(quint32 width) { sampleWidth = width; }
    /// Whether each row is added with its time. Else the rows are numbered from 0.
    void SetTimePerSample(bool value) { timePerSample = value; }

    int Init(bool append) override;

    /// The rows lie back to back. 0, or -1 once nothing more can be written.
    int AddSamples(const uchar *rows, quint32 count);
    /// The times are words of 64 bits. -1 too when one is smaller than the one before, or 2^56 and more.
    int AddSamples(const uchar *rows, const uchar *timestamps, quint32 count);

    int WaitDone() override;

    /// The rows added without times.
    quint64 getSampleCounter() const { return sampleCounter; }

private:
    int Add(const uchar *rows, const uchar *timestamps, quint32 count);

    quint32 sampleWidth = 0;
    bool timePerSample = false;
    quint64 sampleCounter = 0;
    quint64 latestTime = 0; // of the rows added with times
    std::shared_ptr<const SampleLayout> layout;
    std::unique_ptr<SampleRows> current; // the rows being gathered
};
