#pragma once

#include <functional>
#include <QList>

class FileIndexItem;
class SignalDataBaseDecoder;

/// Walks over all stored values of a signal with no more than one block in memory.
class StoredValues
{
public:
    /// Returns false to end the walk.
    using Visitor = std::function<bool(quint64 time, const uchar *value)>;

    StoredValues(SignalDataBaseDecoder *decoder, quint32 signalId);

    bool AtEnd() const { return block == blocks.size(); }

    /// Shows the next values, at most so many. False when they can't be read or the visitor had enough.
    bool Read(quint32 maxCount, const Visitor &visit);

private:
    SignalDataBaseDecoder *decoder;
    quint32 signalId;
    QList<const FileIndexItem *> blocks; // owned by the decoder
    qsizetype block = 0;
    quint64 nextTime = 0; // within the block
};
