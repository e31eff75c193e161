#pragma once

#include "foundation/complete_table.h"
#include "foundation/text/unit_conv.h"

#include <algorithm>
#include <optional>

/// How the value of a condition is written, in the order of the value's menu.
enum class TriggerRadix { Binary, Decimal, SignedDecimal, Hexadecimal, RadixCount };

struct TriggerRadixRow {
    TriggerRadix value;
    const char *word;  // in projects and scripts, and beside the value
    const char *label; // in the menu
    Qt::Key key;       // with Control
    QLatin1StringView characters;
    int bitsPerDigit; // 0 for a number
    bool hasSign;
    // Null for a text that is the bits.
    int (UnitConv::*toBits)(const QString &in, QString &out, int width, int *bitCount) const;
    int (UnitConv::*fromBits)(const QString &in, QString &out, int width) const;

    constexpr bool IsNumber() const { return bitsPerDigit == 0; }
};
inline constexpr TriggerRadixRow triggerRadixes[] = {
    {TriggerRadix::Binary, "bin", "Binary", Qt::Key_B, UnitConv::binSymbols, 1, false, nullptr, nullptr},
    {TriggerRadix::Decimal, "dec", "Decimal", Qt::Key_D, UnitConv::decDigits, 0, false, &UnitConv::DecToBin,
     &UnitConv::BinToDec},
    {TriggerRadix::SignedDecimal, "sdec", "Signed Decimal", Qt::Key_S, UnitConv::signedDecDigits, 0, true,
     &UnitConv::SigDecToBin, &UnitConv::BinToSigDec},
    {TriggerRadix::Hexadecimal, "hex", "Hexadecimal", Qt::Key_H, UnitConv::hexSymbols, 4, false,
     &UnitConv::HexToBin, &UnitConv::BinToHex},
};
static_assert(IsComplete(triggerRadixes, TriggerRadix::RadixCount), "A trigger radix lacks its row.");

constexpr const TriggerRadixRow &RowOf(TriggerRadix radix) { return triggerRadixes[size_t(radix)]; }

/// None for a word that isn't in the table.
inline std::optional<TriggerRadix> TriggerRadixOf(const QString &word)
{
    const auto *row = std::ranges::find(triggerRadixes, word, &TriggerRadixRow::word);
    return row == std::end(triggerRadixes) ? std::nullopt : std::optional(row->value);
}
