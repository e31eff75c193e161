#include "waveviewer/exchange/value_changes.h"

#include "waveviewer/model/sdf_intf.h"

#include <algorithm>

namespace
{
constexpr size_t groupSize = 64;
constexpr quint64 never = ~0ULL;

quint64 Earliest(std::span<const quint64> times)
{
    quint64 earliest = never;
    for (const quint64 time : times)
        earliest = std::min(earliest, time);
    return earliest;
}
} // namespace

ValueChanges::ValueChanges(SdfIntf *sdfIntf, const std::vector<quint32> &signalIds, quint64 first,
                           quint64 last)
    : sdfIntf(sdfIntf), last(last), sample(first), dueTimes(signalIds.size(), first),
      groupTimes((signalIds.size() + groupSize - 1) / groupSize, first)
{
    for (const quint32 id : signalIds) {
        cursors.push_back({id});
        Load(cursors.back(), first);
    }
}

/// Goes to the value in force at this time, unless it was handed out already, else to the first one after it.
void ValueChanges::Load(Cursor &cursor, quint64 from)
{
    const bool handedOut = cursor.time;
    const QList<ValueRun> runs = sdfIntf->GetValueRuns(cursor.signalId, 0, from, last, 2);
    const qsizetype next = handedOut && !runs.isEmpty() && *runs.first().Times() < from ? 1 : 0;
    if (next >= runs.size()) {
        if (const auto gap = sdfIntf->Unreadable(); gap && gap->first <= last)
            readError = sdfIntf->ReadError();
        cursor = {cursor.signalId};
        return;
    }
    cursor.run = runs[next];
    cursor.time = cursor.run->Times();
    cursor.end = cursor.time + cursor.run->Count();
    cursor.value = cursor.run->Values();
}

std::span<const quint64> ValueChanges::DueTimesOf(size_t group) const
{
    const size_t first = group * groupSize;
    return std::span(dueTimes).subspan(first, std::min(groupSize, dueTimes.size() - first));
}

bool ValueChanges::Next()
{
    for (const ValueChange &change : changes)
        StepOn(change.signal);
    changes.clear();
    if (!readError.isEmpty())
        return false;

    const quint64 before = sample;
    sample = never;
    for (size_t group = 0; group < groupTimes.size(); ++group) {
        if (groupTimes[group] == before)
            groupTimes[group] = Earliest(DueTimesOf(group));
        sample = std::min(sample, groupTimes[group]);
    }
    if (sample == never)
        return false;

    for (size_t group = 0; group < groupTimes.size(); ++group) {
        if (groupTimes[group] != sample)
            continue;
        for (const quint64 &due : DueTimesOf(group)) {
            if (due != sample)
                continue;
            const auto signal = size_t(&due - dueTimes.data());
            const Cursor &cursor = cursors[signal];
            const bool hasValue = cursor.time && *cursor.time <= sample;
            changes.push_back({signal, hasValue ? cursor.value : nullptr});
        }
    }
    return true;
}

/// Notes when the signal changes again.
void ValueChanges::StepOn(size_t signal)
{
    Cursor &cursor = cursors[signal];
    if (cursor.time && *cursor.time <= sample) {
        if (cursor.time + 1 < cursor.end) {
            ++cursor.time;
            cursor.value += cursor.run->ValueLength();
        } else {
            Load(cursor, *cursor.time + 1);
        }
    }
    dueTimes[signal] = cursor.time && *cursor.time <= last ? *cursor.time : never;
}
