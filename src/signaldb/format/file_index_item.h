#pragma once

#include <QtGlobal>

/// One stored block: where it lies, when it starts and how many values it holds.
class FileIndexItem
{
public:
    FileIndexItem() = default;
    FileIndexItem(quint64 offset, quint32 size, quint64 timestamp, quint32 nrOfSamples)
        : offset(offset), timestamp(timestamp), size(size), nrOfSamples(nrOfSamples)
    {
    }

    quint64 getOffset() const { return offset; }
    quint32 getSize() const { return size; }
    quint64 getTimestamp() const { return timestamp; }
    quint32 getNrOfSamples() const { return nrOfSamples; }

    static bool timestampLessThan(const FileIndexItem &a, const FileIndexItem &b)
    {
        return a.timestamp < b.timestamp;
    }

private:
    quint64 offset = 0;
    quint64 timestamp = 0;
    quint32 size = 0;
    quint32 nrOfSamples = 0;
};
