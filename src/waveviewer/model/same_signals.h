#pragma once

#include <QHash>
#include <QList>
#include <QString>

/// A signal and its bits, which lie side by side in a sample.
struct PlacedSignal {
    quint32 id = 0;
    QString name = {};
    quint32 width = 0;
    quint64 firstBit = 0;

    quint64 End() const { return firstBit + width; }
    bool Overlaps(const PlacedSignal &other) const
    {
        return firstBit < other.End() && other.firstBit < End();
    }
};

/// Finds the signals of a layout in another capture or dump: from their ids to those that they have there,
/// without what is gone.
///
/// In captures of the same probes a signal is the one that has the same bits, whatever it is called by now.
/// Elsewhere it is the one of the same name, if need be with another width. Signals that have all this in
/// common keep their order.
QHash<quint32, quint32> SameSignals(const QList<PlacedSignal> &former, const QList<PlacedSignal> &present,
                                    bool areOfSameProbes);
