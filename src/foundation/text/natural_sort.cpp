#include "foundation/text/natural_sort.h"

#include <algorithm>
#include <array>

namespace
{

bool IsDigit(QChar c) { return c >= '0' && c <= '9'; }

/// The run of characters of a kind that starts at a position.
template <typename IsKind>
QStringView Run(QStringView text, qsizetype start, IsKind isKind)
{
    const auto end = std::find_if_not(text.begin() + start, text.end(), isKind);
    return text.sliced(start, end - text.begin() - start);
}

/// Below, at or above 0, as digits a come before, beside or after b: fewer digits come first.
int CompareNumbers(QStringView a, QStringView b)
{
    return a.size() != b.size() ? (a.size() < b.size() ? -1 : 1) : a.compare(b);
}

constexpr std::array<uchar, 256> MakeWeights()
{
    std::array<uchar, 256> weights{};
    for (int c = 0; c < 256; ++c) {
        int weight = c;
        if (c >= '0' && c <= '9')
            weight = c - '0';
        else if (c < '0')
            weight = c + 10;
        else if (c >= 'A' && c <= 'Z')
            weight = 2 * c - 65;
        else if (c >= 'a' && c <= 'z')
            weight = 2 * c - 128;
        else if (c >= '[' && c <= '`')
            weight = c + 26;
        weights[size_t(c)] = uchar(weight);
    }
    return weights;
}

constexpr std::array<uchar, 256> weights = MakeWeights();

uchar Weight(QChar c) { return weights[c.unicode() < 256 ? c.unicode() : 0]; }

} // namespace

bool SortCiteria::SortByName(const QString &a, const QString &b)
{
    const auto isDigit = [](QChar c) { return c.isDigit(); };
    qsizetype i = 0; // the same in both names, since only equal parts are passed
    while (i < a.size() && i < b.size()) {
        if (a[i].isDigit() && b[i].isDigit()) {
            const QStringView numberA = Run(a, i, isDigit);
            const QStringView numberB = Run(b, i, isDigit);
            if (const int order = CompareNumbers(numberA, numberB))
                return order < 0;
            i += numberA.size();
            continue;
        }
        // All digits stand at one place among the other characters, or the order would go round in circles.
        const QChar charA = a[i].isDigit() ? QChar('0') : a[i].toLower();
        const QChar charB = b[i].isDigit() ? QChar('0') : b[i].toLower();
        if (charA != charB)
            return charA < charB;
        ++i;
    }
    return a.size() < b.size();
}

bool StringSortCriteria::Criteria(const QString &a, const QString &b)
{
    const auto isZero = [](QChar c) { return c == '0'; };
    qsizetype i = 0;
    qsizetype j = 0;
    while (i < a.size() && j < b.size()) {
        if (IsDigit(a[i]) && IsDigit(b[j])) {
            i += Run(a, i, isZero).size();
            j += Run(b, j, isZero).size();
            const QStringView numberA = Run(a, i, IsDigit);
            const QStringView numberB = Run(b, j, IsDigit);
            if (const int order = CompareNumbers(numberA, numberB))
                return order < 0;
            i += numberA.size();
            j += numberB.size();
            continue;
        }
        if (Weight(a[i]) != Weight(b[j]))
            return Weight(a[i]) < Weight(b[j]);
        ++i;
        ++j;
    }
    if (i < a.size() || j < b.size())
        return j < b.size();
    // Only leading zeros are left to tell the names apart.
    return std::ranges::lexicographical_compare(a, b, {}, Weight, Weight);
}
