#pragma once

#include "zpserver/capture/pattern.h"

#include <bitset>
#include <vector>

/// For each cycle of the pattern's period, whether something holds.
using Truth = std::bitset<Pattern::period>;

/// The cycles in which an equation holds, over all periods.
class CycleSet
{
public:
    explicit CycleSet(const Truth &truth);

    /// In one period.
    quint32 Size() const { return quint32(members.size()); }
    bool IsFull() const { return Size() == Pattern::period; }
    /// The member that follows when so many are skipped, beginning at a cycle. Not for an empty set.
    quint64 From(quint64 cycle, quint64 skipped = 0) const;
    /// How many members there are among so many cycles.
    quint64 Count(quint64 first, quint64 cycles) const;

private:
    std::vector<quint16> members;
    std::vector<quint32> membersBefore; // each cycle of the period
};

/// Counts the cycles of a set, and fires at every n-th. A contiguous one starts again at each other cycle.
class CycleCounter
{
public:
    /// The set must outlive the counter.
    CycleCounter(const CycleSet &cycles, quint32 n, bool contiguous);

    bool EverFires() const { return contiguous ? firesPerPeriod > 0 : cycles->Size() > 0; }
    /// At 0, with this cycle as the first to be counted.
    void StartAt(quint64 cycle) { cursor = cycle; }
    /// The cycle at which it fires next. Only if it ever does.
    quint64 Next();
    /// Like so many calls of Next, but it leaps: stepping through millions would hold up a stop.
    void Skip(quint64 fires);
    /// How often it will fire before a cycle that lies ahead.
    quint64 FiresBefore(quint64 cycle) const;
    /// The next cycle to be counted.
    quint64 getCursor() const { return cursor; }

private:
    const CycleSet *cycles;
    quint32 n;
    bool contiguous;
    quint32 firesPerPeriod = 0; // of a contiguous one
    quint64 cursor = 0;
};
