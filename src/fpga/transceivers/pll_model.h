#pragma once

#include <algorithm>
#include <array>
#include <QString>
#include <span>

// What the tables of channel_plls.h, quad_plls.h and versal_plls.h consist of.

/// What the ranges of a transceiver depend on.
struct TransceiverDevice {
    QString package;
    QString speedGrade;
    quint32 voltage = 1000; // in millivolts
};

/// Limits included. Written in GHz, held in hertz.
struct FrequencyRange {
    constexpr FrequencyRange() = default;
    constexpr FrequencyRange(double minGHz, double maxGHz) : min(ToHertz(minGHz)), max(ToHertz(maxGHz)) {}

    constexpr bool Contains(quint64 hertz) const { return hertz != 0 && min <= hertz && hertz <= max; }

    quint64 min = 0;
    quint64 max = 0;

private:
    static constexpr quint64 ToHertz(double gigahertz) { return quint64(gigahertz * 1e9 + 0.5); }
};

/// Which devices a row of a table is for.
struct Condition {
    const char *grades = ""; // the speed grade holds one of these digits; empty: any speed grade
    quint32 minVoltage = 0;
    quint32 maxVoltage = ~0u;
    bool ffPackage = false; // the package's name holds "ff"

    bool Holds(const TransceiverDevice &device) const;
};

constexpr Condition Always;
constexpr Condition Grade(const char *grades) { return {.grades = grades}; }
constexpr Condition From(quint32 voltage, const char *grades = "")
{
    return {.grades = grades, .minVoltage = voltage};
}
constexpr Condition At(quint32 voltage, const char *grades = "")
{
    return {.grades = grades, .minVoltage = voltage, .maxVoltage = voltage};
}
constexpr Condition FfPackage(const char *grades = "") { return {.grades = grades, .ffPackage = true}; }

/// A quad has two PLLs, or one with two bands.
enum class PllIndex { First, Second, Either };

/// A range for each output divider: 1, 2, 4, 8, 16 and 32. VCOs and reference clocks only have the first.
struct FrequencyRanges {
    constexpr FrequencyRanges(std::initializer_list<FrequencyRange> ranges = {})
    {
        std::copy(ranges.begin(), ranges.end(), byOutputDivider.begin());
    }

    std::array<FrequencyRange, 6> byOutputDivider;
};

/// The first row whose condition holds counts.
struct RangeRow {
    PllIndex index;
    Condition condition;
    FrequencyRanges ranges;
};

using Dividers = std::span<const quint32>;

/// The dividers of a PLL, in the order in which a search tries them.
struct DividerSet {
    Dividers refClock;
    Dividers feedback;
    Dividers feedback45;
    Dividers vcoOutput;
    Dividers output;
    quint32 modulation; // bits for each cycle of the VCO
};

enum class PllKind { CPLL, QPLL, LCPLL, RPLL };

/// Which attributes and registers set up the transceiver. Nobody writes those of a Versal transceiver.
enum class TransceiverKind { Gtp, Gtx, Gth, UltraScale, Versal };

struct PllDesign {
    PllKind kind;
    TransceiverKind transceiver;
    DividerSet dividers;
};

/// A design and the frequencies that it reaches in the devices of a family.
struct PllModel {
    const PllDesign &design;
    std::span<const RangeRow> refClocks;
    std::span<const RangeRow> vcos;
    std::span<const RangeRow> lineRates;
};

/// The PLLs that a transceiver can choose from.
struct PllChoice {
    const PllModel *channel = nullptr;
    const PllModel *quad = nullptr;
};

/// Takes the family's shown name and a transceiver type such as "GTX". Both are null for a device without a
/// model.
PllChoice FindPllModels(const QString &family, const QString &mgtType);
