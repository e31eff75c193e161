#include "wave_search.h"

#include "wave_cfg.h"
#include "wave_drawing.h"

#include <algorithm>

std::optional<quint64> FindTransition(SdfIntf *sdfIntf, const QList<WaveCfg *> &waves, quint64 sample,
                                      bool forward, Edge edge)
{
    const SdfAccess access(sdfIntf);
    sdfIntf->SetFoldingLevel(0); // the last redraw may have left another one
    const auto next = [&] { return forward ? sdfIntf->NextSignalValue() : sdfIntf->PreviousSignalValue(); };
    std::optional<quint64> nearest;
    for (const WaveCfg *wave : waves) {
        if (!sdfIntf->SetSignalId(wave->getSignalId()))
            continue;
        const SignalValue *value = sdfIntf->GetSignalValue(sample);
        if (value && (forward ? value->getTimestamp() <= sample : value->getTimestamp() >= sample))
            value = next();
        const bool isWanted = edge == Edge::Any || wave->getWidthInBits() > 1;
        while (value && !isWanted && (value->getValueBuffer()[0] & 1) != (edge == Edge::Rising))
            value = next();
        if (!value)
            continue;
        const quint64 found = value->getTimestamp();
        if (!nearest || (forward ? found < *nearest : found > *nearest))
            nearest = found;
    }
    return nearest;
}

namespace
{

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

std::optional<quint64> ValueSearch::Run(SdfIntf *sdfIntf, quint64 sample, const std::atomic<bool> &cancelled,
                                        std::atomic<quint64> &progress) const
{
    TextMatcher matcher(*this);
    quint64 place = sample;
    while (!cancelled) {
        QList<ValueRun> runs;
        {
            const SdfAccess access(sdfIntf);
            if (!sdfIntf->GetSignalInfo(signalId))
                return {};
            // Forwards the first run may hold nothing but the value in force, which is known already.
            runs = forward ? sdfIntf->GetValueRuns(signalId, 0, place, sdfIntf->GetNrOfSamples(), 2)
                           : sdfIntf->GetValuesUpTo(signalId, place);
        }
        for (const ValueRun &run : std::as_const(runs)) {
            for (quint32 i = 0; i < run.Count(); ++i) {
                const quint32 entry = forward ? i : run.Count() - 1 - i;
                const quint64 time = run.Times()[entry];
                if ((forward ? time > sample : time < sample) &&
                    matcher.Matches(run.Values() + size_t(entry) * run.ValueLength()))
                    return time;
            }
        }
        if (runs.isEmpty())
            return {};
        const ValueRun &last = runs.last();
        const quint64 reached = last.Times()[forward ? last.Count() - 1 : 0];
        progress = std::max(reached, sample) - std::min(reached, sample);
        if (forward ? runs.size() < 2 : reached == 0 || reached > place)
            return {};
        place = forward ? reached : reached - 1;
    }
    return {};
}
