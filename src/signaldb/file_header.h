#pragma once

#include "file_decoder.h"

#include <QByteArray>
#include <QList>
#include <QUuid>

/// The record at the start of a signal database: what the file is and where its other records lie.
namespace SdfHeader
{
constexpr int areaSize = 1024; // reserved at the start of the file; the first block follows
constexpr QUuid formatUuid(0x48889c38, 0xd468, 0x11e9, 0xbb, 0x65, 0x2a, 0x2a, 0xe2, 0xdb, 0xcc, 0xe4);

/// Byte 0 tells the state of the file.
enum FileState : quint8 {
    BeingWritten = 0x00,
    Closed = 0x01,
    BeingEdited = 0x81,
};
} // namespace SdfHeader

/// Which entries a header gets.
class FileHeaderConfig
{
public:
    /// Everything but the capture information.
    void SetDefault();

    bool getWriteUuid() const { return writeUuid; }
    bool getWriteVersion() const { return writeVersion; }
    bool getWriteSignalIndicesOffset() const { return writeSignalIndicesOffset; }
    void setWriteSignalIndicesOffset(bool value) { writeSignalIndicesOffset = value; }
    bool getWriteFileInfoOffset() const { return writeFileInfoOffset; }
    bool getWriteCaptureInfoOffset() const { return writeCaptureInfoOffset; }

private:
    bool writeUuid = false;
    bool writeVersion = false;
    bool writeSignalIndicesOffset = false;
    bool writeFileInfoOffset = false;
    bool writeCaptureInfoOffset = false;
};

class FileHeader
{
public:
    void SetSignalIndicesOffset(const QList<quint64> &offsets) { signalIndicesOffsets = offsets; }
    void SetFileInfoOffset(quint64 offset) { fileInfoOffset = offset; }
    void SetCaptureInfoOffset(quint64 offset) { captureInfoOffset = offset; }

    /// The bytes of the header, end tag included.
    QByteArray GetHeader(const FileHeaderConfig &config) const;

private:
    QList<quint64> signalIndicesOffsets; // one per writing of the file, the oldest first
    quint64 fileInfoOffset = 0;
    quint64 captureInfoOffset = 0;
};

class FileHeaderDecoder : public FileDecoder
{
public:
    using FileDecoder::FileDecoder;

    /// 0, or -20 for a file that isn't complete, -30 for one of a newer version, -1, -2, -3, -5 or -6 for one
    /// that can't be read.
    int Decode();

    QUuid getUuid() const { return uuid; }
    QList<quint64> getIndexOffsets() const { return indexOffsets; }
    quint64 getFileInfoOffset() const { return fileInfoOffset; }
    quint32 getHeaderLength() const { return headerLength; }

private:
    static constexpr int incomplete = -20;
    static constexpr int newerVersion = -30;

    int DecodeEntries();
    int DecodeUuid();
    int DecodeVersion();

    QUuid uuid;
    QList<quint64> indexOffsets;
    quint64 fileInfoOffset = 0;
    quint64 captureInfoOffset = 0;
    quint32 headerLength = 0;
};
