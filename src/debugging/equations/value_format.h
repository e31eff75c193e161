#pragma once

#include "capturetypes/trigger_radix.h"

/// The rules for the text of a condition's value, for a probe of some width and in one radix.
struct ValueFormat {
    int width = 0;
    TriggerRadix radix = TriggerRadix::Binary;

    /// Of what the text consists. A single bit has the same characters in every radix.
    const TriggerRadixRow &Digits() const { return RowOf(width == 1 ? TriggerRadix::Binary : radix); }
    bool IsNumber() const { return Digits().IsNumber(); }
    int MaxLength() const;
    /// Whether this character may be typed behind the text.
    bool HasRoom(const QString &text, const QString &character) const;

    /// The value that a text stands for, in upper case and with an X for each missing digit. None for a text
    /// that is no value of the probe.
    std::optional<QString> Checked(const QString &text) const;

    /// Writes a value in another radix. Gives a result of UnitConv, and no change when it has no text there.
    int Convert(QString &text, TriggerRadix newRadix) const;
};
