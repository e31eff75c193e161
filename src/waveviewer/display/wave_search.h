#pragma once

#include "waveviewer/model/sdf_intf.h"

#include <atomic>

class WaveCfg;

enum class Edge { Any, Rising, Falling };

/// The nearest transition of any of the waves, from a sample on but not at it. Edges count for single bits
/// only; a bus has none, so each of its transitions is taken.
///
/// To be called with the refresh lock held, so that the database stays open.
std::optional<quint64> FindTransition(SdfIntf *sdfIntf, const QList<WaveCfg *> &waves, quint64 sample,
                                      bool forward, Edge edge);

/// The last transition of any of the waves up to the sample, and the first one behind it.
struct NearTransitions {
    std::optional<quint64> before; // or at the sample
    std::optional<quint64> behind;
};
/// Looks no farther than so many samples to either side, so that quiet waves cost little. To be called as
/// above.
NearTransitions FindNearTransitions(SdfIntf *sdfIntf, const QList<WaveCfg *> &waves, quint64 sample,
                                    quint64 reach);

/// Looks for a value of one signal by its text. The database is given free again and again meanwhile.
struct ValueSearch {
    quint32 signalId;
    quint32 widthInBits;
    quint32 radix;
    QString text; // capitals and small letters are the same
    bool wholeText;
    bool forward;

    /// Where the next value behind the sample, or the one before, begins that shows the text. Nothing when
    /// there is none, when it was cancelled, or when the values on the way can't be read: readError then says
    /// so. The progress counts the samples from the start.
    std::optional<quint64> Run(SdfIntf *sdfIntf, quint64 sample, const std::atomic<bool> &cancelled,
                               std::atomic<quint64> &progress, QString *readError = nullptr) const;
};
