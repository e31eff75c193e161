#include "zpserver/capture/cycle_set.h"

#include <algorithm>

namespace
{
constexpr quint64 period = Pattern::period;
}

CycleSet::CycleSet(const Truth &truth) : membersBefore(period)
{
    for (quint32 cycle = 0; cycle < period; ++cycle) {
        membersBefore[cycle] = Size();
        if (truth[cycle])
            members.push_back(quint16(cycle));
    }
}

quint64 CycleSet::From(quint64 cycle, quint64 skipped) const
{
    if (IsFull())
        return cycle + skipped;
    const quint64 place = membersBefore[cycle % period] + skipped;
    return cycle - cycle % period + place / Size() * period + members[place % Size()];
}

quint64 CycleSet::Count(quint64 first, quint64 cycles) const
{
    const quint64 end = first % period + cycles;
    return end / period * Size() + membersBefore[end % period] - membersBefore[first % period];
}

CycleCounter::CycleCounter(const CycleSet &cycles, quint32 n, bool contiguous)
    : cycles(&cycles), n(std::max(n, 1U)), contiguous(contiguous && n > 1 && !cycles.IsFull())
{
    if (!this->contiguous)
        return;
    // The first period only finds out how far the counter is when the second begins.
    quint32 count = 0;
    for (quint64 cycle = 0; cycle < 2 * period; ++cycle) {
        count = cycles.Count(cycle, 1) > 0 ? count + 1 : 0;
        if (count > 0 && count % n == 0 && cycle >= period)
            ++firesPerPeriod;
    }
}

quint64 CycleCounter::Next()
{
    quint64 fired = cycles->From(cursor, n - 1);
    // The n members that end there must be neighbours.
    for (quint64 first = cursor; contiguous && fired - (first = cycles->From(first)) != n - 1;)
        fired = cycles->From(++first, n - 1);
    cursor = fired + 1;
    return fired;
}

// Wherever a contiguous counter starts, it is in step after its first gap, which comes within a period. From
// there on it does the same in each period.

void CycleCounter::Skip(quint64 fires)
{
    if (!contiguous) {
        if (fires > 0)
            cursor = cycles->From(cursor, fires * n - 1) + 1;
        return;
    }
    for (const quint64 start = cursor; fires > 0 && cursor - start < period; --fires)
        Next();
    cursor += fires / firesPerPeriod * period;
    for (fires %= firesPerPeriod; fires > 0; --fires)
        Next();
}

quint64 CycleCounter::FiresBefore(quint64 cycle) const
{
    if (!contiguous)
        return cycles->Count(cursor, cycle - cursor) / n;
    quint64 fires = 0;
    for (CycleCounter ahead = *this; qint64(cycle - ahead.Next()) > 0;) {
        const quint64 periods = ahead.cursor - cursor < period ? 0 : (cycle - ahead.cursor) / period;
        ahead.cursor += periods * period;
        fires += 1 + periods * firesPerPeriod;
    }
    return fires;
}
