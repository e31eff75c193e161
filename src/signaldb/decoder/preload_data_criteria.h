#pragma once

#include <QtGlobal>

/// The blocks of one signal that cover a window of time.
struct PreloadDataCriteria {
    quint32 signalId = 0;
    quint8 foldingLevel = 0;
    quint64 firstTimestamp = 0;
    quint64 lastTimestamp = 0;
};
