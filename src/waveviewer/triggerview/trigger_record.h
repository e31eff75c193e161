#pragma once

#include "waveviewer/display/sample_range.h"

#include <QList>

/// Triggers of a record that follow each other, by their indices.
struct TriggerRange {
    qint64 first = 0;
    qint64 end = 0; // behind the last one; 0 when there are none

    bool Overlaps(const TriggerRange &other) const { return first < other.end && other.first < end; }
};

/// Triggers that are too close to each other for bars of their own.
struct ScaledTriggerInfo {
    double offset = 0; // of the first one, in pixels
    qint64 firstTrigger = 0;
    qint64 timestampCount = 0;
    qint64 missedTriggersCount = 0;

    TriggerRange Triggers() const { return {firstTrigger, firstTrigger + timestampCount}; }
};

struct ScaledTriggerInfoList {
    QList<ScaledTriggerInfo> inView;
    /// The largest counts, also of triggers out of view.
    ScaledTriggerInfo largest;
};

/// When the triggers of a recording came, one for each capture, and how many were missed with each.
class TriggerRecord
{
public:
    struct Timestamp {
        quint64 sampleNr;
        int missedTriggers;
    };

    /// The captures have the same length and lie one after the other.
    explicit TriggerRecord(quint64 captureSize = 0) : captureSize(captureSize) {}
    /// A small one, to show what the trigger view can do.
    static TriggerRecord Demonstration();

    /// In the order of the samples.
    void AddTimestamp(quint64 sampleNr, int missedTriggers) { timestamps.append({sampleNr, missedTriggers}); }

    const QList<Timestamp> &Timestamps() const { return timestamps; }
    quint64 NrOfSamples() const { return quint64(timestamps.size()) * captureSize; }

    /// What a view of this width shows.
    ScaledTriggerInfoList getScaledTriggerInfo(int width, const SampleRange &samples) const;

private:
    quint64 captureSize;
    QList<Timestamp> timestamps;
};
