#pragma once

#include <optional>
#include <QString>

/// The rules for the text of a condition's value, for a probe of some width and in one radix.
struct ValueFormat {
    int width = 0;
    QString radix; // "bin", "dec", "sdec" or "hex"

    bool IsDecimal() const { return width != 1 && (radix == "dec" || radix == "sdec"); }
    QLatin1StringView Characters() const;
    int MaxLength() const;
    /// Whether a further character may be typed into this text.
    bool HasRoom(const QString &text) const;

    /// In upper case, without foreign characters, and cut at the left to the longest length.
    QString Cleaned(const QString &text) const;
    /// What a half-typed text stands for: filled up with X, or the nearest number that the probe can hold.
    QString Completed(const QString &text) const;
    /// The completed text; none when that would be another value than the one given.
    std::optional<QString> Checked(const QString &text) const;

    /// Writes a text of this format in another radix. Gives a result of UnitConv.
    int Convert(QString &text, const QString &newRadix) const;
};
