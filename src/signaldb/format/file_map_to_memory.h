#pragma once

#include <QtGlobal>
#include <vector>

struct MapBurstItem;
class ZemFile;

/// A moving window over an open file, through which every record and block is read. Its bytes are valid until
/// the next Map().
class FileMapToMemory
{
public:
    explicit FileMapToMemory(ZemFile *file);

    qint64 getFileSize() const { return fileSize; }
    bool IsRemote() const { return isRemote; }
    /// Whether a local file has been cut off since it was opened.
    bool IsShortened() const;
    /// Whether somebody has written to a local file since it was opened, or given its name to another one.
    bool IsOutdated() const;

    /// Moves the window, which the end of the file may shorten. 0, or -1 when the offset lies past the end or
    /// the bytes can't be had.
    int Map(qint64 newOffset, qint64 size);

    /// The read position: its bytes, the number of bytes from there to the end of the window, its place in
    /// the file.
    const uchar *getMap() const { return map; }
    qint64 getRemaining() const { return remaining; }
    qint64 getOffset() const { return offset; }

    /// Steps forward; -1 when the window holds fewer bytes.
    int ReadBytes(qint64 count);

    /// Reads these regions of a file on the appliance, in one go. False when that failed.
    bool MapBurst(const std::vector<MapBurstItem> &regions);

private:
    ZemFile *file;
    bool isRemote;
    qint64 fileSize;
    qint64 timeWritten;
    qint64 offset = 0;
    const uchar *map = nullptr;
    qint64 remaining = 0;
};
