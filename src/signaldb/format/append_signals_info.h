#pragma once

#include <QtGlobal>

class SignalDefinition;

/// One finished block on its way into the file.
struct AppendSignalsInfo {
    qint32 length = 0;
    const SignalDefinition *signal = nullptr;
    quint64 timestamp = 0; // of the first value
    quint32 nrOfSamples = 0;
    quint32 foldingLevel = 0;
    quint64 offset = 0; // where FileEncoder::AppendSignals put the block
};
