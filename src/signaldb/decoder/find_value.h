#pragma once

#include <QtGlobal>

/// Which value of which signal is wanted.
struct FindValueCriteria {
    quint32 signalId = 0;
    quint64 timestamp = 0;
    quint8 foldingLevel = 0; // 0: the stored values, from 1 on: summaries of 16^level time units
};

/// A value found, inside the memory of the decoded-block cache. Null when there is none.
struct FindValueResult {
    const quint64 *timestamp = nullptr;
    const uchar *value = nullptr;
};
