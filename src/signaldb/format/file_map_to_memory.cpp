#include "signaldb/format/file_map_to_memory.h"

#include "foundation/files/zem_file_local.h"
#include "foundation/files/zem_file_remote.h"

#include <algorithm>
#include <sys/stat.h>

/// When a local file was last written to, in nanoseconds.
static qint64 TimeWritten(const ZemFile *file)
{
    struct stat state = {};
    if (const auto *local = dynamic_cast<const ZemFileLocal *>(file))
        fstat(local->handle(), &state);
    return qint64(state.st_mtim.tv_sec) * 1'000'000'000 + state.st_mtim.tv_nsec;
}

FileMapToMemory::FileMapToMemory(ZemFile *file)
    : file(file), isRemote(dynamic_cast<ZemFileRemote *>(file)), fileSize(file->size()),
      timeWritten(TimeWritten(file))
{
}

bool FileMapToMemory::IsShortened() const { return !isRemote && file->size() < fileSize; }

bool FileMapToMemory::IsOutdated() const
{
    const auto *local = dynamic_cast<const ZemFileLocal *>(file);
    struct stat open = {};
    struct stat named = {};
    return local && fstat(local->handle(), &open) == 0 &&
           stat(QFile::encodeName(file->fileName()).constData(), &named) == 0 &&
           (open.st_ino != named.st_ino || open.st_dev != named.st_dev || open.st_size != fileSize ||
            TimeWritten(file) != timeWritten);
}

int FileMapToMemory::Map(qint64 newOffset, qint64 size)
{
    if (newOffset < 0 || newOffset > fileSize)
        return -1;
    size = std::min(size, fileSize - newOffset);
    map = file->map(newOffset, size);
    offset = newOffset;
    remaining = map ? size : 0;
    return map ? 0 : -1;
}

int FileMapToMemory::ReadBytes(qint64 count)
{
    if (count > remaining)
        return -1;
    remaining -= count;
    offset += count;
    map += count;
    return 0;
}

bool FileMapToMemory::MapBurst(const std::vector<MapBurstItem> &regions)
{
    constexpr qint64 maxTransfer = 4 * 1024 * 1024;

    auto *remoteFile = dynamic_cast<ZemFileRemote *>(file);
    if (!remoteFile)
        return false;

    std::vector<MapBurstItem> pieces;
    for (const MapBurstItem &region : regions) {
        for (qint64 done = 0; done < region.size; done += maxTransfer)
            pieces.emplace_back(region.offset + done, std::min(maxTransfer, region.size - done),
                                region.pieceBuffers.first() + done);
    }
    std::stable_sort(pieces.begin(), pieces.end(),
                     [](const MapBurstItem &a, const MapBurstItem &b) { return a.offset < b.offset; });

    std::vector<MapBurstItem> transfers; // neighbours travel together
    for (const MapBurstItem &piece : pieces) {
        if (!transfers.empty() && transfers.back().offset + transfers.back().size == piece.offset &&
            transfers.back().size + piece.size <= maxTransfer)
            transfers.back().AddPiece(piece.size, piece.pieceBuffers.first());
        else
            transfers.push_back(piece);
    }

    QList<MapBurstItem *> burst;
    for (MapBurstItem &transfer : transfers)
        burst.append(&transfer);
    return remoteFile->mapBurst(&burst);
}
