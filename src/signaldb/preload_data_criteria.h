#pragma once

#include <QByteArray>
#include <QList>

class FileIndexItem;

/// A request to read the blocks of one signal that cover a window of time.
struct PreloadDataCriteria {
    quint32 signalId = 0;
    quint8 foldingLevel = 0;
    quint64 firstTimestamp = 0;
    quint64 lastTimestamp = 0;
    QList<const FileIndexItem *> items; // owned by the file index
    QList<QByteArray> buffers;          // the stored bytes of each item
};
