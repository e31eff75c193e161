/*
 * Builds a small sample record, and merges the triggers of a record into bars for a view of a
 * given width. The merging is one pass over the timestamps, so it needs them in ascending order.
 */
#include "waveviewer/triggerview/trigger_record.h"

TriggerRecord TriggerRecord::Demonstration()
{
    TriggerRecord record(1200);
    constexpr Timestamp demonstration[] = {
        {100, 0},    {310, 1},  {340, 100}, {370, 15}, {1000, 45}, {3100, 78}, {5310, 46},
        {7320, 100}, {9330, 0}, {9331, 1},  {9332, 2}, {9333, 3},  {11000, 0},
    };
    for (const Timestamp &timestamp : demonstration)
        record.AddTimestamp(timestamp.sampleNr, timestamp.missedTriggers);
    return record;
}

ScaledTriggerInfoList TriggerRecord::getScaledTriggerInfo(int width, const SampleRange &samples) const
{
    const auto offset = [&](quint64 sampleNr) {
        // The unsigned difference is read as signed, so that a sample left of the view gets a
        // negative offset: 90 - 100 gives -10.
        const auto distance = double(qint64(sampleNr - samples.first));
        return samples.Span() == 0 ? 0 : distance * width / double(samples.Span());
    };

    ScaledTriggerInfoList list;
    for (qsizetype next = 0; next < timestamps.size();) {
        ScaledTriggerInfo info;
        info.offset = offset(timestamps[next].sampleNr);
        info.firstTrigger = next;
        // Takes at least one trigger, so the outer loop always advances. With a width of 1000 and
        // a span of 10000, samples 9330 to 9333 lie at 933 to 933.3 and share a bar with 4
        // timestamps and 0 + 1 + 2 + 3 = 6 missed triggers. A trigger left of the view doesn't
        // join the bar before it.
        do {
            ++info.timestampCount;
            info.missedTriggersCount += timestamps[next].missedTriggers;
            ++next;
        } while (next < timestamps.size() && timestamps[next].sampleNr >= samples.first &&
                 offset(timestamps[next].sampleNr) - info.offset < 1);

        ScaledTriggerInfo &largest = list.largest;
        largest.timestampCount = std::max(largest.timestampCount, info.timestampCount);
        largest.missedTriggersCount = std::max(largest.missedTriggersCount, info.missedTriggersCount);
        // The last trigger decides, so a bar that starts just left of the view and reaches into it
        // is kept.
        if (samples.Contains(timestamps[next - 1].sampleNr))
            list.inView.append(info);
    }
    return list;
}
