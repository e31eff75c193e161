#include "waveviewer/display/wave_search.h"

#include "waveviewer/display/value_matcher.h"
#include "waveviewer/model/wave_cfg.h"

#include <algorithm>
#include <QtConcurrentMap>

namespace
{

constexpr qsizetype blocksAtOnce = 64; // that a search reads before all cores look through them

/// Where the next wanted value of the signal begins, behind the sample or before it. A block that can't be
/// read, of which the log tells, ends the search. Between two reads the database is free.
template <typename IsWanted>
std::optional<quint64> FindValue(SdfIntf *sdfIntf, quint32 signalId, quint64 sample, bool forward,
                                 const IsWanted &isWanted)
{
    quint64 place = sample;
    int mostRuns = 1; // the block at the sample has it more often than not
    while (true) {
        QList<ValueRun> runs;
        bool isReadable = false;
        {
            const SdfAccess access(sdfIntf);
            if (!sdfIntf->GetSignalInfo(signalId))
                return {};
            runs = forward ? sdfIntf->GetValueRuns(signalId, 0, place, sdfIntf->GetNrOfSamples(), mostRuns)
                           : sdfIntf->GetValuesUpTo(signalId, place);
            isReadable = sdfIntf->ReadError().isEmpty();
        }
        for (const ValueRun &run : std::as_const(runs)) {
            for (quint32 i = 0; i < run.Count(); ++i) {
                const quint32 entry = forward ? i : run.Count() - 1 - i;
                const quint64 time = run.Times()[entry];
                if ((forward ? time > sample : time < sample) &&
                    isWanted(run.Values() + size_t(entry) * run.ValueLength()))
                    return time;
            }
        }
        if (runs.isEmpty() || !isReadable)
            return {};
        const ValueRun &last = runs.last();
        const quint64 reached = last.Times()[forward ? last.Count() - 1 : 0];
        if (forward ? runs.size() < mostRuns : reached == 0 || reached > place)
            return {};
        place = forward ? reached : reached - 1;
        mostRuns = 2; // the first one holds no more than the value in force, which is known already
    }
}

/// Whether the summaries of this stretch of time leave room for a value that matches.
bool MayMatch(SdfIntf *sdfIntf, quint32 signalId, const ValueMatcher &matcher, quint64 first, quint64 last)
{
    const quint8 highest = sdfIntf->MaxFoldingLevel(signalId);
    if (highest == 0)
        return true;
    quint8 level = 1; // the highest one whose windows are shorter than the stretch
    while (level < highest && last - first >= 1ULL << 4 * (level + 1))
        ++level;
    const QList<ValueRun> runs = sdfIntf->GetValueRuns(signalId, level, first, last);
    if (sdfIntf->Unreadable())
        return true;
    for (const ValueRun &run : runs) {
        for (quint32 i = 0; i < run.Count(); ++i) {
            if (matcher.MayMatchIn(run.Values() + size_t(i) * run.ValueLength()))
                return true;
        }
    }
    return false;
}

constexpr quint64 shortestWindow = 16; // of the first level of summaries

/// Whether the first one of these summaries holds more than one value.
bool ChangesInWindow(const ValueRun &summaries)
{
    const uchar *const summary = summaries.Values();
    if (summaries.ValueLength() == 1)
        return summary[0] & 4;
    const quint32 length = summaries.ValueLength() / 4;
    const uchar *const largest = summary + 3 * size_t(length);
    return !std::equal(largest, largest + length, largest - length);
}

/// Of the blocks at the place and beyond, the next few that may have a match. The place moves behind them.
QList<const FileIndexItem *> NextBlocks(SdfIntf *sdfIntf, const ValueSearch &search,
                                        const ValueMatcher &matcher, qsizetype most, quint64 &place,
                                        bool &atEnd)
{
    constexpr qsizetype mostSkipped = 4096; // before the database is free again
    const quint32 id = search.signalId;
    const quint64 end = std::max(sdfIntf->GetNrOfSamples(), place);
    QList<const FileIndexItem *> blocks =
        sdfIntf->GetBlockIndex({id, 0, search.forward ? place : 0, search.forward ? end : place});
    if (!search.forward)
        std::ranges::reverse(blocks);
    QList<const FileIndexItem *> found;
    quint64 before = end; // where the block behind this one begins
    for (qsizetype i = 0; i < blocks.size(); ++i) {
        const quint64 first = blocks[i]->getTimestamp();
        if (found.size() == most || i == mostSkipped) {
            place = search.forward ? first : before - 1;
            return found;
        }
        const quint64 behind = !search.forward         ? before
                               : i + 1 < blocks.size() ? blocks[i + 1]->getTimestamp()
                                                       : end;
        if (most == 1 || MayMatch(sdfIntf, id, matcher, first, std::max(behind, first + 1) - 1))
            found.append(blocks[i]);
        before = first;
    }
    atEnd = true;
    return found;
}

} // namespace

std::optional<quint64> FindTransition(SdfIntf *sdfIntf, const QList<WaveCfg *> &waves, quint64 sample,
                                      bool forward, Edge edge)
{
    std::optional<quint64> nearest;
    for (const WaveCfg *wave : waves) {
        const bool any = edge == Edge::Any || wave->getWidthInBits() > 1;
        const auto isWanted = [&](const uchar *value) {
            return any || (value[0] & 1) == (edge == Edge::Rising);
        };
        const std::optional<quint64> found =
            FindValue(sdfIntf, wave->getSignalId(), sample, forward, isWanted);
        if (found && (!nearest || (forward ? *found < *nearest : *found > *nearest)))
            nearest = found;
    }
    return nearest;
}

NearTransitions FindNearTransitions(SdfIntf *sdfIntf, const QList<WaveCfg *> &waves, quint64 sample,
                                    quint64 reach)
{
    NearTransitions found;
    quint64 first = sample - std::min(reach, sample);
    quint64 last = sample + reach;
    // False when the level has told all that the signal has between the two.
    const auto look = [&](quint32 signalId, quint8 level) {
        // The value in force at the sample and the next one lie in two blocks at most.
        const QList<ValueRun> runs = sdfIntf->GetValueRuns(signalId, level, sample, last, 2);
        for (const ValueRun &run : runs) {
            const quint64 *const end = run.Times() + run.Count();
            const quint64 *const behind = std::upper_bound(run.Times(), end, sample);
            if (behind != run.Times() && behind[-1] >= first)
                found.before = first = behind[-1];
            if (behind != end && *behind <= last)
                found.behind = last = *behind;
        }
        return runs.isEmpty() ||
               (*runs.first().Times() + shortestWindow > first && ChangesInWindow(runs.first()));
    };

    const SdfAccess access(sdfIntf);
    for (const WaveCfg *wave : waves) {
        if (found.before == sample && found.behind == sample + 1)
            break; // none can be nearer
        const quint32 id = wave->getSignalId();
        // A summary begins with a transition. Its block is far shorter than one of single values.
        if (sdfIntf->GetSignalInfo(id) && (sdfIntf->MaxFoldingLevel(id) == 0 || look(id, 1)))
            look(id, 0);
    }
    return found;
}

std::optional<quint64> ValueSearch::Run(SdfIntf *sdfIntf, quint64 sample, const std::atomic<bool> &cancelled,
                                        std::atomic<quint64> &progress, QString *readError) const
{
    const ValueMatcher matcher(text, wholeText, widthInBits, radix);
    struct Answer {
        bool isReadable = true;
        std::optional<quint64> found = {};
    };
    const auto searchBlock = [&](const StoredBlock &stored) {
        Answer answer;
        answer.isReadable = VisitBlock(stored.cfg, [&](quint64 time, const uchar *value) {
            // Forward the first one counts, backward the last.
            const bool isBetter = forward ? time > sample && !answer.found : time < sample;
            if (isBetter && matcher.Matches(value))
                answer.found = time;
        });
        return answer;
    };

    quint64 place = sample;
    bool atEnd = false;
    for (qsizetype most = 1; !atEnd && !cancelled; most = blocksAtOnce) { // mostly the first one has it
        std::vector<StoredBlock> blocks;
        {
            const SdfAccess access(sdfIntf); // between two reads the database is free
            if (!sdfIntf->GetSignalInfo(signalId))
                return {};
            blocks = sdfIntf->ReadBlocks(signalId, NextBlocks(sdfIntf, *this, matcher, most, place, atEnd));
        }
        const auto answers =
            QtConcurrent::blockingMapped<QList<Answer>>(blocks.cbegin(), blocks.cend(), searchBlock);
        for (qsizetype i = 0; i < answers.size(); ++i) {
            if (answers[i].isReadable && answers[i].found)
                return answers[i].found;
            if (answers[i].isReadable)
                continue;
            const SdfAccess access(sdfIntf);
            if (!sdfIntf->GetSignalInfo(signalId))
                return {};
            const quint64 time = blocks[size_t(i)].cfg.timestamp;
            sdfIntf->GetValueRuns(signalId, 0, time, time, 1); // once more, so that the log hears of it
            if (readError)
                *readError = sdfIntf->ReadError();
            return {};
        }
        progress = std::max(place, sample) - std::min(place, sample);
    }
    return {};
}
