#pragma once

#include "signaldb/format/file_decoder.h"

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

/// The bytes of a new file's header, end tag included.
QByteArray NewHeader(quint64 indexOffset, quint64 fileInfoOffset);
/// The bytes that take the place of the end tag when one more index was appended to the file.
QByteArray NewIndexEntry(quint64 indexOffset);
} // namespace SdfHeader

class FileHeaderDecoder : public FileDecoder
{
public:
    using FileDecoder::FileDecoder;

    /// 0, or -20 for a file that isn't complete, -30 for one of a newer version, -1, -2, -3, -5 or -6 for one
    /// that can't be read. A file that says it is being edited counts as complete when the edit is known to
    /// be abandoned.
    int Decode(bool editIsAbandoned = false);

    QUuid getUuid() const { return uuid; }
    QList<quint64> getIndexOffsets() const { return indexOffsets; }
    quint64 getFileInfoOffset() const { return fileInfoOffset; }
    quint32 getHeaderLength() const { return headerLength; }

private:
    static constexpr int incomplete = -20;
    static constexpr int newerVersion = -30;

    int DecodeEntries(bool editIsAbandoned);
    int DecodeUuid();
    int DecodeVersion();

    QUuid uuid;
    QList<quint64> indexOffsets;
    quint64 fileInfoOffset = 0;
    quint32 headerLength = 0;
};
