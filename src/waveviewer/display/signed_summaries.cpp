#include "waveviewer/display/signed_summaries.h"

#include "signaldb/decoder/value_type.h"

#include <algorithm>
#include <cstring>

namespace
{

bool IsNegative(const uchar *value, quint32 widthInBits)
{
    return value[(widthInBits - 1) / 8] >> (widthInBits - 1) % 8 & 1;
}

/// By the smallest and the largest value, which follow the first and the last.
bool HasBothSigns(const uchar *summary, quint32 widthInBits)
{
    const quint32 length = (widthInBits + 7) / 8;
    return !IsNegative(summary + 2 * length, widthInBits) && IsNegative(summary + 3 * length, widthInBits);
}

} // namespace

SignedSummaries::SignedSummaries(SdfIntf *sdfIntf, const WaveLook &look, std::function<bool()> goOn)
    : sdfIntf(sdfIntf), look(look), scale(look, 0), goOn(std::move(goOn))
{
}

bool SignedSummaries::Matter(const WaveLook &look, const std::vector<WaveStretch> &values)
{
    if (look.kind != WaveLook::Analog || look.foldingLevel == 0 || !IsSigned(look.radix))
        return false;
    for (const WaveStretch &stretch : values)
        for (const ValueRun &run : stretch.runs)
            for (quint32 i = 0; i < run.Count(); ++i)
                if (HasBothSigns(run.Values() + size_t(i) * run.ValueLength(), look.widthInBits))
                    return true;
    return false;
}

std::vector<WaveStretch> SignedSummaries::Exact(const std::vector<WaveStretch> &values) const
{
    std::vector<WaveStretch> exact = values;
    for (WaveStretch &stretch : exact)
        for (ValueRun &run : stretch.runs)
            run = Exact(run, look.foldingLevel);
    return exact;
}

ValueRun SignedSummaries::Exact(const ValueRun &summaries, quint8 level) const
{
    const quint32 count = summaries.Count();
    const auto exact = std::make_shared<DecodedBlockMemory>(summaries.ValueLength(), count);
    std::copy_n(summaries.Times(), count, exact->Time(0));
    std::copy_n(summaries.Values(), size_t(count) * summaries.ValueLength(), exact->Value(0));
    // Neighbours are read together.
    for (quint32 first = 0, end = 0; first < count; first = ++end) {
        while (end < count && HasBothSigns(exact->Value(end), look.widthInBits))
            ++end;
        if (end > first)
            ReadFiner(*exact, first, end, level);
    }
    return {exact, 0, count};
}

/// Sets the smallest and the largest value of these summaries.
void SignedSummaries::ReadFiner(const DecodedBlockMemory &summaries, quint32 first, quint32 end,
                                quint8 level) const
{
    const auto finerLevel = quint8(level - 1);
    const quint64 firstTime = *summaries.Time(first);
    const quint64 lastTime = *summaries.Time(end - 1) + (1ULL << 4 * level) - 1;
    QList<ValueRun> finer;
    {
        const SdfAccess access(sdfIntf, true);
        if (!goOn() || !sdfIntf->GetSignalInfo(look.signalId))
            return;
        sdfIntf->PreloadData({{look.signalId, finerLevel, firstTime, lastTime}});
        finer = sdfIntf->GetValueRuns(look.signalId, finerLevel, firstTime, lastTime);
    }

    const quint32 length = (look.widthInBits + 7) / 8;
    quint32 current = first;
    quint64 lowest = ~0ULL;
    quint64 highest = 0;
    for (ValueRun &run : finer) {
        if (!goOn())
            return;
        if (finerLevel > 0)
            run = Exact(run, finerLevel);
        // Of a summary only the last two parts count.
        const uchar *value = run.Values() + (finerLevel > 0 ? 2 * length : 0);
        const quint32 parts = finerLevel > 0 ? 2 : 1;
        for (quint32 i = 0; i < run.Count(); ++i, value += run.ValueLength()) {
            if (current + 1 < end && run.Times()[i] >= *summaries.Time(current + 1)) {
                ++current;
                lowest = ~0ULL;
                highest = 0;
            }
            for (quint32 part = 0; part < parts; ++part) {
                const uchar *one = value + part * length;
                const quint64 order = scale.Order(one);
                if (order <= lowest) {
                    lowest = order;
                    std::memcpy(summaries.Value(current) + 2 * length, one, length);
                }
                if (order >= highest) {
                    highest = order;
                    std::memcpy(summaries.Value(current) + 3 * length, one, length);
                }
            }
        }
    }
}
