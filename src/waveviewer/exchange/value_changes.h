#pragma once

#include "signaldb/decoder/value_run.h"

#include <optional>
#include <span>
#include <vector>

class SdfIntf;

/// A new value of one signal.
struct ValueChange {
    size_t signal;      // its place among the signals asked for
    const uchar *value; // null when the signal has no value yet
};

/// Walks over the values of several signals from one moment of change to the next, with no more than a block
/// of each in memory. The database must be held meanwhile.
class ValueChanges
{
public:
    ValueChanges(SdfIntf *sdfIntf, const std::vector<quint32> &signalIds, quint64 first, quint64 last);

    /// Moves on: to the first sample, where every signal counts as changed, then to the next one at which any
    /// changes. False when there is none up to the last sample.
    bool Next();

    /// Why Next() ended before the last sample; empty when it didn't.
    const QString &ReadError() const { return readError; }

    quint64 Sample() const { return sample; }
    /// In the order of the signals. The values can be read until the next move.
    const std::vector<ValueChange> &Changes() const { return changes; }

private:
    /// The value of a signal that comes next, or was handed out last.
    struct Cursor {
        quint32 signalId;
        const quint64 *time = nullptr; // null when there is no value any more
        const quint64 *end = nullptr;  // of the times in this run
        const uchar *value = nullptr;
        std::optional<ValueRun> run = {}; // keeps them in memory
    };

    void Load(Cursor &cursor, quint64 from);
    void StepOn(size_t signal);
    std::span<const quint64> DueTimesOf(size_t group) const;

    SdfIntf *sdfIntf;
    quint64 last;
    quint64 sample;
    std::vector<ValueChange> changes;
    std::vector<Cursor> cursors;
    QString readError;

    // When each signal is due, and the earliest time in each group of neighbours. So a step looks at few
    // signals when few change, and at all of them in one go when most do.
    std::vector<quint64> dueTimes;
    std::vector<quint64> groupTimes;
};
