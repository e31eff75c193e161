#include "fpga/transceivers/pll.h"

#include <bit>
#include <QVarLengthArray>

namespace
{

FrequencyRanges Find(std::span<const RangeRow> rows, PllIndex index, const TransceiverDevice &device)
{
    for (const RangeRow &row : rows) {
        if ((row.index == index || row.index == PllIndex::Either) && row.condition.Holds(device))
            return row.ranges;
    }
    return {};
}

const FrequencyRange &RangeFor(const FrequencyRanges &ranges, quint32 outputDivider)
{
    return ranges.byOutputDivider[std::countr_zero(outputDivider)];
}

/// Dividers that make a line rate. The reference clock is a fraction, so that comparing it needs no division.
struct Setting {
    quint32 refClkDiv;
    quint32 fbDiv;
    quint32 fbDiv45;
    quint32 vcoOutDiv;
    quint32 outDiv;
    quint64 vco;

    quint64 Numerator() const { return vco * refClkDiv; }
    quint64 Denominator() const { return fbDiv * fbDiv45; }
    quint64 RefClock() const { return Numerator() / Denominator(); }
    /// Whether the reference clock in whole hertz lies between these, both included.
    bool NeedsRefClockBetween(quint64 min, quint64 max) const
    {
        return min * Denominator() <= Numerator() && Numerator() < (max + 1) * Denominator();
    }
};

} // namespace

Pll::Pll(const PllModel &model, const TransceiverDevice &device)
    : model(&model), refClocks(RangeFor(Find(model.refClocks, PllIndex::Either, device), 1))
{
    for (const PllIndex index : {PllIndex::First, PllIndex::Second}) {
        bands.append({RangeFor(Find(model.vcos, index, device), 1), Find(model.lineRates, index, device)});
        if (!IsQPll())
            break;
    }
}

QString Pll::Name() const
{
    switch (model->design.kind) {
    case PllKind::CPLL:
        return "CPLL";
    case PllKind::QPLL:
        return "QPLL";
    case PllKind::LCPLL:
        return "LCPLL";
    case PllKind::RPLL:
        return "RPLL";
    }
    return {};
}

QList<quint64> Pll::LineRatesForRefClock(quint64 refClock) const
{
    const DividerSet &dividers = model->design.dividers;
    QList<quint64> rates;
    for (const Band &band : bands) {
        for (const quint32 refClkDiv : dividers.refClock) {
            for (const quint32 fbDiv : dividers.feedback) {
                for (const quint32 fbDiv45 : dividers.feedback45) {
                    const quint64 vco = refClock * fbDiv * fbDiv45 / refClkDiv;
                    if (!band.vco.Contains(vco))
                        continue;
                    for (const quint32 vcoOutDiv : dividers.vcoOutput) {
                        for (const quint32 outDiv : dividers.output) {
                            const quint64 rate = vco / vcoOutDiv * dividers.modulation / outDiv;
                            if (RangeFor(band.lineRates, outDiv).Contains(rate))
                                rates.append(rate);
                        }
                    }
                }
            }
        }
    }
    return rates;
}

bool Pll::IsValidLineRate(quint64 lineRate) const
{
    return std::any_of(bands.begin(), bands.end(), [&](const Band &band) {
        return VisitSettings(band, lineRate, [&](const Setting &setting) {
            return setting.NeedsRefClockBetween(refClocks.min, refClocks.max);
        });
    });
}

QList<quint64> Pll::ValidFrequencies(quint64 lineRate) const
{
    QList<quint64> frequencies;
    for (const Band &band : bands) {
        VisitSettings(band, lineRate, [&](const Setting &setting) {
            if (setting.NeedsRefClockBetween(refClocks.min, refClocks.max))
                frequencies.append(setting.RefClock());
            return false;
        });
    }
    return frequencies;
}

std::optional<PllParameters> Pll::FindParameters(quint64 refClock, quint64 lineRate,
                                                 const DownstreamRate &downstream) const
{
    std::optional<PllParameters> found;
    const quint64 lowest = refClock == 0 ? 0 : refClock - 1;
    for (const Band &band : bands) {
        VisitSettings(band, lineRate, [&](const Setting &setting) {
            if (!setting.NeedsRefClockBetween(lowest, refClock + 1))
                return false;
            found = {.RefClockFreq = refClock,
                     .LineRate = lineRate,
                     .RefClkDiv = setting.refClkDiv,
                     .IsQPll = IsQPll(),
                     .PllIndex = quint32(&band - bands.data()),
                     .FbDiv = setting.fbDiv,
                     .FbDiv45 = setting.fbDiv45,
                     .VcoOutDiv = setting.vcoOutDiv,
                     .VcoFreq = setting.vco,
                     .TxOutDiv = setting.outDiv,
                     .RxOutDiv = downstream.OutDiv(lineRate, setting.outDiv)};
            return true;
        });
        if (found)
            break;
    }
    return found;
}

bool Pll::VisitSettings(const Band &band, quint64 lineRate, auto visit) const
{
    // The dividers behind the VCO alone decide its frequency, and few of them bring it into its range.
    struct Output {
        quint32 vcoOutDiv;
        quint32 outDiv;
        quint64 vco;
    };
    const DividerSet &dividers = model->design.dividers;
    QVarLengthArray<Output, 16> outputs;
    for (const quint32 vcoOutDiv : dividers.vcoOutput) {
        for (const quint32 outDiv : dividers.output) {
            const quint64 vco = lineRate * outDiv / dividers.modulation * vcoOutDiv;
            if (RangeFor(band.lineRates, outDiv).Contains(lineRate) && band.vco.Contains(vco))
                outputs.append({vcoOutDiv, outDiv, vco});
        }
    }
    if (outputs.isEmpty())
        return false;

    for (const quint32 refClkDiv : dividers.refClock) {
        for (const quint32 fbDiv : dividers.feedback) {
            for (const quint32 fbDiv45 : dividers.feedback45) {
                for (const Output &output : outputs) {
                    if (visit(
                            Setting{refClkDiv, fbDiv, fbDiv45, output.vcoOutDiv, output.outDiv, output.vco}))
                        return true;
                }
            }
        }
    }
    return false;
}
