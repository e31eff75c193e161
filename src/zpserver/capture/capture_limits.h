#pragma once

#include <QList>

/// What the memory and the FIFO of a capture unit allow.
class CaptureLimits
{
public:
    static constexpr quint64 smallestSize = 32;

    struct Counts {
        quint64 samplesPerCapture = 0;
        quint64 nrOfCaptures = 0;
        quint64 triggerPosition = 0;

        bool operator==(const Counts &) const = default;
    };

    CaptureLimits(quint32 memoryInMiB, quint32 sampleWidth, quint32 fifoDepth);

    /// The rest is only for a unit that has.
    bool HasMemory() const { return rows >= smallestSize; }
    quint64 getRows() const { return rows; }
    const QList<quint64> &getBurstSizes() const { return burstSizes; }
    /// The allowed values next to these.
    Counts Nearest(const Counts &asked, bool streaming) const;

private:
    quint64 rows;
    QList<quint64> burstSizes{smallestSize};
};
