#pragma once

#include <optional>
#include <QString>
#include <vector>

/// Tells which values of a signal show a text, and which windows of time can hold none of them. May be asked
/// from several threads at once.
class ValueMatcher
{
public:
    /// A whole text is a number, whose leading zeros don't count.
    ValueMatcher(const QString &text, bool wholeText, quint32 widthInBits, quint32 radix);

    bool Matches(const uchar *value) const;
    /// Whether a summary, as DecodedBlockMemory describes it, leaves room for a value that matches.
    bool MayMatchIn(const uchar *window) const;

private:
    bool MayMatch(const uchar *smallest, const uchar *largest) const;
    bool Shows(const uchar *value) const;
    std::optional<QByteArray> OnlyValue() const;

    const QString wanted; // in capitals
    const bool wholeText;
    const quint32 widthInBits;
    const quint32 radix;
    /// Of a narrow signal, whose values come again and again: how many values up to each number match.
    std::vector<quint32> matchesBelow;
    std::optional<QByteArray> onlyValue; // of a wide signal, when no other value can match
};
