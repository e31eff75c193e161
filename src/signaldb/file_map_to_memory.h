#pragma once

#include <QList>

struct PreloadDataCriteria;
class ZemFile;

/// A moving window over an open file, through which every record and block is read.
///
/// A local file is mapped once, so its windows stay valid until it closes. A window of a file on the
/// appliance is valid until the next Map().
class FileMapToMemory
{
public:
    explicit FileMapToMemory(ZemFile *file);

    qint64 getFileSize() const { return fileSize; }
    bool IsRemote() const { return isRemote; }

    /// The size of the windows to come. Map() shortens it for good at the end of the file.
    void setMapSize(qint64 size) { mapSize = size; }
    qint64 getMapSize() const { return mapSize; }

    /// 0, or -1 when the offset lies past the end or the bytes can't be had.
    int Map(qint64 newOffset);

    /// The read position: its bytes, the number of bytes from there to the end of the window, its place in
    /// the file.
    const uchar *getMap() const { return map; }
    qint64 getRemaining() const { return remaining; }
    qint64 getOffset() const { return offset; }

    /// Steps forward; -1 when the window holds fewer bytes.
    int ReadBytes(qint64 count);

    /// Fills the buffers of all requests from a file on the appliance, in one go. False when that failed.
    bool MapBurst(const QList<PreloadDataCriteria *> &criteria);

private:
    const uchar *MapWindow(qint64 windowOffset, qint64 size);

    ZemFile *file;
    bool isRemote;
    qint64 fileSize;
    const uchar *wholeFile = nullptr; // of a local file
    qint64 offset = 0;
    const uchar *map = nullptr;
    qint64 mapSize = 0;
    qint64 remaining = 0;
};
