#include "foundation/text/natural_sort.h"

#include <algorithm>
#include <array>
#include <span>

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

/// Bytes that sort as the name does, but for leading zeros. A number is 1, its length and its digits.
void AppendSortKey(std::vector<uchar> &key, QStringView name)
{
    for (qsizetype i = 0; i < name.size();) {
        if (!IsDigit(name[i])) {
            key.push_back(Weight(name[i++]));
            continue;
        }
        i += Run(name, i, [](QChar c) { return c == '0'; }).size();
        const QStringView number = Run(name, i, IsDigit);
        key.push_back(1);
        key.insert(key.end(), size_t(number.size() / 255), 255);
        key.push_back(uchar(number.size() % 255));
        for (const QChar digit : number)
            key.push_back(Weight(digit));
        i += number.size();
    }
}

struct KeyedName {
    quint64 head; // the bytes of the key that are being sorted by
    size_t next;  // where the rest of the key begins
    size_t end;
    qsizetype position;

    void TakeHead(const std::vector<uchar> &keys)
    {
        for (size_t i = 0; i < sizeof head; ++i)
            head = head << 8 | (next < end ? keys[next++] : 0);
    }
};

} // namespace

bool SortCriteria::SortByName(const QString &a, const QString &b)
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

/// Sorts by eight bytes of the keys at a time, and goes on among the names that those don't tell apart. Long
/// paths that many names share are thus read once for each name, not once for each comparison.
std::vector<qsizetype> StringSortCriteria::Order(const QStringList &names)
{
    std::vector<uchar> keys;
    std::vector<KeyedName> keyed;
    for (const QString &name : names) {
        const size_t start = keys.size();
        AppendSortKey(keys, name);
        keyed.push_back({0, start, keys.size(), qsizetype(keyed.size())});
    }
    for (std::vector<std::span<KeyedName>> unsorted{keyed}; !unsorted.empty();) {
        const std::span<KeyedName> alike = unsorted.back();
        unsorted.pop_back();
        if (std::ranges::all_of(alike, [](const KeyedName &name) { return name.next == name.end; })) {
            std::ranges::sort(
                alike, Criteria, [&](auto &name) -> auto & { return names[name.position]; });
            continue;
        }
        for (KeyedName &name : alike)
            name.TakeHead(keys);
        std::ranges::sort(alike, {}, &KeyedName::head);
        for (auto first = alike.begin(), last = first; first != alike.end(); first = last) {
            last = std::find_if(first, alike.end(), [&](auto &name) { return name.head != first->head; });
            if (last - first > 1)
                unsorted.emplace_back(first, last);
        }
    }
    std::vector<qsizetype> order;
    for (const KeyedName &name : keyed)
        order.push_back(name.position);
    return order;
}
