#include "waveviewer/display/wave_search.h"

#include "waveviewer/display/wave_drawing.h"
#include "waveviewer/model/wave_cfg.h"

#include <algorithm>

namespace
{

/// Where the next wanted value of the signal begins, behind the sample or before it. Between two reads the
/// database is free: goOn hears which sample the search has reached, and may end it. So does a block that
/// can't be read.
template <typename IsWanted, typename GoOn>
std::optional<quint64> FindValue(SdfIntf *sdfIntf, quint32 signalId, quint64 sample, bool forward,
                                 const IsWanted &isWanted, const GoOn &goOn, QString &readError)
{
    quint64 place = sample;
    int mostRuns = 1; // the block at the sample has it more often than not
    do {
        QList<ValueRun> runs;
        QString error;
        {
            const SdfAccess access(sdfIntf);
            if (!sdfIntf->GetSignalInfo(signalId))
                return {};
            runs = forward ? sdfIntf->GetValueRuns(signalId, 0, place, sdfIntf->GetNrOfSamples(), mostRuns)
                           : sdfIntf->GetValuesUpTo(signalId, place);
            error = sdfIntf->ReadError();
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
        readError = error;
        if (runs.isEmpty() || !error.isEmpty())
            return {};
        const ValueRun &last = runs.last();
        const quint64 reached = last.Times()[forward ? last.Count() - 1 : 0];
        if (forward ? runs.size() < mostRuns : reached == 0 || reached > place)
            return {};
        place = forward ? reached : reached - 1;
        mostRuns = 2; // the first one holds no more than the value in force, which is known already
    } while (goOn(place));
    return {};
}

/// Tells which values show the text. Those of narrow signals come again and again, so they are looked at
/// once.
class TextMatcher
{
public:
    explicit TextMatcher(const ValueSearch &search) : search(search), wanted(search.text.toUpper())
    {
        if (search.widthInBits <= 16)
            known.resize(size_t(1) << search.widthInBits);
    }

    bool Matches(const uchar *value)
    {
        if (known.empty())
            return Shows(value);
        const size_t number = value[0] | (search.widthInBits > 8 ? value[1] << 8 : 0);
        Answer &answer = known[number % known.size()];
        if (answer == Unknown)
            answer = Shows(value) ? Yes : No;
        return answer == Yes;
    }

private:
    enum Answer : quint8 { Unknown, Yes, No };

    bool Shows(const uchar *value) const
    {
        const QString shown = ValueText(value, search.widthInBits, search.radix).toUpper();
        return search.wholeText ? shown == wanted : shown.contains(wanted);
    }

    const ValueSearch &search;
    const QString wanted;
    std::vector<Answer> known; // by value
};

} // namespace

std::optional<quint64> FindTransition(SdfIntf *sdfIntf, const QList<WaveCfg *> &waves, quint64 sample,
                                      bool forward, Edge edge)
{
    std::optional<quint64> nearest;
    QString readError; // the log has it
    for (const WaveCfg *wave : waves) {
        const bool any = edge == Edge::Any || wave->getWidthInBits() > 1;
        const auto isWanted = [&](const uchar *value) {
            return any || (value[0] & 1) == (edge == Edge::Rising);
        };
        const std::optional<quint64> found = FindValue(
            sdfIntf, wave->getSignalId(), sample, forward, isWanted, [](quint64) { return true; }, readError);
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
    const SdfAccess access(sdfIntf);
    for (const WaveCfg *wave : waves) {
        if (found.before == sample && found.behind == sample + 1)
            break; // none can be nearer
        if (!sdfIntf->GetSignalInfo(wave->getSignalId()))
            continue;
        for (const ValueRun &run : sdfIntf->GetValueRuns(wave->getSignalId(), 0, first, last)) {
            const quint64 *const end = run.Times() + run.Count();
            const quint64 *const behind = std::upper_bound(run.Times(), end, sample);
            if (behind != run.Times() && behind[-1] >= first)
                found.before = first = behind[-1];
            if (behind != end && *behind <= last)
                found.behind = last = *behind;
        }
    }
    return found;
}

std::optional<quint64> ValueSearch::Run(SdfIntf *sdfIntf, quint64 sample, const std::atomic<bool> &cancelled,
                                        std::atomic<quint64> &progress, QString *readError) const
{
    if (cancelled)
        return {};
    TextMatcher matcher(*this);
    const auto isWanted = [&](const uchar *value) { return matcher.Matches(value); };
    const auto goOn = [&](quint64 reached) {
        progress = std::max(reached, sample) - std::min(reached, sample);
        return !cancelled;
    };
    QString unheard;
    return FindValue(sdfIntf, signalId, sample, forward, isWanted, goOn, readError ? *readError : unheard);
}
