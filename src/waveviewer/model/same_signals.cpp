#include "waveviewer/model/same_signals.h"

#include <QRegularExpression>
#include <QSet>

namespace
{

// What two signals have in common when they are the same one.
std::pair<quint64, quint32> Bits(const PlacedSignal &signal) { return {signal.firstBit, signal.width}; }
std::pair<QString, quint32> NameAndWidth(const PlacedSignal &signal) { return {signal.name, signal.width}; }
std::pair<QString, bool> NameOfBus(const PlacedSignal &signal)
{
    static const QRegularExpression range(R"(\[\d+(\.\.|:)0\]$)");
    return {QString(signal.name).remove(range), signal.width > 1};
}

/// Finds those that weren't found yet.
template <typename What>
void FindBy(What what, const QList<PlacedSignal> &former, const QList<PlacedSignal> &present,
            QHash<quint32, quint32> &ids)
{
    const QSet<quint32> taken(ids.cbegin(), ids.cend());
    QHash<std::invoke_result_t<What, PlacedSignal>, QList<quint32>> left;
    for (const PlacedSignal &signal : present) {
        if (!taken.contains(signal.id))
            left[what(signal)] += signal.id;
    }
    for (const PlacedSignal &signal : former) {
        if (ids.contains(signal.id))
            continue;
        if (const auto found = left.find(what(signal)); found != left.end() && !found->isEmpty())
            ids[signal.id] = found->takeFirst();
    }
}

} // namespace

QHash<quint32, quint32> SameSignals(const QList<PlacedSignal> &former, const QList<PlacedSignal> &present,
                                    bool areOfSameProbes)
{
    QHash<quint32, quint32> ids;
    if (areOfSameProbes) {
        FindBy(Bits, former, present, ids);
    } else {
        FindBy(NameAndWidth, former, present, ids);
        FindBy(NameOfBus, former, present, ids);
    }
    return ids;
}
