#pragma once

#include "foundation/results/zem_res.h"

#include <QIODeviceBase>

/// One region of a file that is read in a burst, scattered over several places of the caller's memory.
struct MapBurstItem {
    MapBurstItem(qint64 offset, qint64 size, uchar *buffer) : offset(offset) { AddPiece(size, buffer); }

    void AddPiece(qint64 pieceSize, uchar *buffer)
    {
        size += pieceSize;
        pieceSizes.append(pieceSize);
        pieceBuffers.append(buffer);
    }

    qint64 offset;
    qint64 size = 0; // always the sum of the pieces
    QList<qint64> pieceSizes;
    QList<uchar *> pieceBuffers;
};

/// The files of the appliance or of the local probe server. Each call blocks until the answer is in; what it
/// hands back counts only when the result has no error.
class RemoteFileIntf
{
public:
    virtual ~RemoteFileIntf() = default;

    virtual ZemRes FileOpen(const QString &name, const QIODeviceBase::OpenMode &mode, quint32 &handle) = 0;
    virtual ZemRes FileClose(const quint32 &handle) = 0;
    virtual ZemRes FileIsOpen(const quint32 &handle, bool &isOpen) = 0;
    virtual ZemRes FileSize(const QString &name, quint64 &size) = 0;
    virtual ZemRes FileExists(const QString &name, bool &exists) = 0;
    virtual ZemRes FileRemove(const QString &name) = 0;
    /// The length goes in as the bytes wanted and comes back as the bytes read.
    virtual ZemRes FileRead(const quint32 &handle, uchar *data, quint64 &length) = 0;
    virtual ZemRes FileWrite(const quint32 &handle, const uchar *data, const quint64 &length) = 0;
    virtual ZemRes FileMap(const quint32 &handle, const qint64 &offset, const qint64 &size, uchar *data) = 0;
    virtual ZemRes FileMapBurst(const quint32 &handle, const QList<MapBurstItem *> *items) = 0;
};
