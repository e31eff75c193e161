#pragma once

#include "fpga/transceivers/pll_model.h"
#include "fpga/transceivers/pll_parameters.h"

#include <optional>
#include <QList>

/// A PLL in a device: finds what it can do by trying all its dividers.
///
/// It never changes, so that threads may share it and copies cost little.
class Pll
{
public:
    Pll(const PllModel &model, const TransceiverDevice &device);

    QString Name() const;
    bool IsQPll() const { return model->design.kind == PllKind::QPLL; }
    TransceiverKind Transceiver() const { return model->design.transceiver; }
    const FrequencyRange &RefClockRange() const { return refClocks; }

    /// Whether any reference clock that the device accepts leads to the line rate.
    bool IsValidLineRate(quint64 lineRate) const;
    /// The line rates that the reference clock leads to, in no order and some several times.
    QList<quint64> LineRatesForRefClock(quint64 refClock) const;
    /// The reference clocks that lead to the line rate, in no order and some several times.
    QList<quint64> ValidFrequencies(quint64 lineRate) const;

    /// The first setting that makes the line rate from the reference clock, or from one a hertz beside it.
    std::optional<PllParameters> FindParameters(quint64 refClock, quint64 lineRate,
                                                const DownstreamRate &downstream) const;

private:
    /// What one of a quad's two PLLs, or one of the two bands of its only PLL, can do.
    struct Band {
        FrequencyRange vco;
        FrequencyRanges lineRates;
    };

    /// Calls visit(setting) for every setting that makes the line rate, until one returns true. Tells whether
    /// any did.
    bool VisitSettings(const Band &band, quint64 lineRate, auto visit) const;

    const PllModel *model;
    FrequencyRange refClocks;
    QList<Band> bands;
};
