#pragma once

#include "signaldb/format/file_decoder.h"

#include <QString>

class QIODevice;

/// The facts of a capture that hold for all of its signals.
class FileInfo
{
public:
    quint64 getNrOfSamples() const { return nrOfSamples; }
    void setNrOfSamples(quint64 value) { nrOfSamples = value; }
    quint64 getNrOfCaptures() const { return nrOfCaptures; }
    void setNrOfCaptures(quint64 value) { nrOfCaptures = value; }
    /// The trigger's sample number inside a capture.
    quint64 getTriggerPosition() const { return triggerPosition; }
    void setTriggerPosition(quint64 value) { triggerPosition = value; }
    quint64 getSamplingFrequency() const { return samplingFrequency; }
    void setSamplingFrequency(quint64 hertz) { samplingFrequency = hertz; }
    /// "ns", "us", "ms" or "s" when times count such units; else empty.
    QString getTimeUnit() const { return timeUnit; }
    void setTimeUnit(const QString &unit) { timeUnit = unit; }

private:
    quint64 nrOfSamples = 0;
    quint64 nrOfCaptures = 0;
    quint64 triggerPosition = 0;
    quint64 samplingFrequency = 0;
    QString timeUnit;
};

class FileInfoEncoder
{
public:
    explicit FileInfoEncoder(const FileInfo *fileInfo) : fileInfo(fileInfo) {}

    /// 0, or -1 when not all was written.
    int WriteToFile(QIODevice *file) const;

private:
    const FileInfo *fileInfo;
};

class FileInfoDecoder : public FileDecoder
{
public:
    FileInfoDecoder(FileMapToMemory *fileMap, FileInfo *fileInfo) : FileDecoder(fileMap), fileInfo(fileInfo)
    {
    }

    /// Reads the record at this offset; 0 or -1.
    int Decode(quint64 offset);

private:
    FileInfo *fileInfo;
};
