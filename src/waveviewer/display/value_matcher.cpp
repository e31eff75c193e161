#include "waveviewer/display/value_matcher.h"

#include "signaldb/decoder/value_type.h"
#include "waveviewer/display/wave_drawing.h"

#include <algorithm>

namespace
{
constexpr quint32 narrow = 16;

quint32 ToNumber(const uchar *value, quint32 widthInBits)
{
    const quint32 number = value[0] | (widthInBits > 8 ? quint32(value[1]) << 8 : 0);
    return number & ((1U << widthInBits) - 1); // a damaged block may set more bits
}

bool IsLess(const uchar *one, const uchar *other, qsizetype length)
{
    while (--length > 0 && one[length] == other[length])
        ;
    return one[length] < other[length];
}

/// The number in so many bytes; nothing when the text is no number, or one that doesn't fit.
std::optional<QByteArray> ReadDigits(const QString &text, int bitsPerDigit, qsizetype length)
{
    QByteArray value(length, '\0');
    for (qsizetype i = 0; i < text.size(); ++i) {
        bool isDigit = false;
        const int digit = QString(text[text.size() - 1 - i]).toInt(&isDigit, 1 << bitsPerDigit);
        const qsizetype bit = i * bitsPerDigit;
        if (!isDigit || bit / 8 >= length)
            return {};
        value[bit / 8] = char(value[bit / 8] | digit << bit % 8);
    }
    return value;
}

/// 0064 and 64 are one number, as are -05 and -5.
QString WithoutLeadingZeros(const QString &text)
{
    const qsizetype sign = text.startsWith('-') ? 1 : 0;
    qsizetype first = sign;
    while (first + 1 < text.size() && text[first] == '0')
        ++first;
    return text.first(sign) + text.sliced(first);
}

QString Wanted(QString text, bool wholeText, quint32 radix)
{
    text = text.toUpper();
    if (radix == RadixHex && text.size() > 2 && text.startsWith("0X"))
        text.remove(0, 2);
    return wholeText ? WithoutLeadingZeros(text) : text;
}
} // namespace

ValueMatcher::ValueMatcher(const QString &text, bool wholeText, quint32 widthInBits, quint32 radix)
    : wanted(Wanted(text, wholeText, radix)), wholeText(wholeText), widthInBits(widthInBits), radix(radix)
{
    if (widthInBits > narrow) {
        onlyValue = OnlyValue();
        return;
    }
    matchesBelow.push_back(0);
    for (quint32 number = 0; number < 1U << widthInBits; ++number) {
        const uchar value[] = {uchar(number), uchar(number >> 8)};
        matchesBelow.push_back(matchesBelow.back() + Shows(value));
    }
}

bool ValueMatcher::Matches(const uchar *value) const
{
    if (widthInBits <= narrow)
        return MayMatch(value, value);
    return onlyValue ? std::equal(onlyValue->begin(), onlyValue->end(), reinterpret_cast<const char *>(value))
                     : Shows(value);
}

bool ValueMatcher::MayMatchIn(const uchar *window) const
{
    if (widthInBits == 1) {
        const bool hasChanged = *window & 4;
        const uchar smallest = hasChanged ? 0 : *window & 1;
        const uchar largest = hasChanged ? 1 : *window & 1;
        return MayMatch(&smallest, &largest);
    }
    const quint32 length = (widthInBits + 7) / 8;
    return MayMatch(window + 2 * length, window + 3 * length);
}

bool ValueMatcher::MayMatch(const uchar *smallest, const uchar *largest) const
{
    if (widthInBits <= narrow)
        return matchesBelow[ToNumber(largest, widthInBits) + 1] >
               matchesBelow[ToNumber(smallest, widthInBits)];
    if (!onlyValue)
        return true;
    const auto *value = reinterpret_cast<const uchar *>(onlyValue->constData());
    return !IsLess(value, smallest, onlyValue->size()) && !IsLess(largest, value, onlyValue->size());
}

bool ValueMatcher::Shows(const uchar *value) const
{
    const QString shown = ValueText(value, widthInBits, radix).toUpper();
    return wholeText ? WithoutLeadingZeros(shown) == wanted : shown.contains(wanted);
}

std::optional<QByteArray> ValueMatcher::OnlyValue() const
{
    const qsizetype length = (widthInBits + 7) / 8;
    std::optional<QByteArray> value;
    if (wholeText && radix == RadixHex)
        value = ReadDigits(wanted, 4, length);
    else if (wholeText && radix == RadixBin)
        value = ReadDigits(wanted, 1, length);
    else if (wholeText && radix == RadixUnsigned)
        value = ReadDigits(QString::number(wanted.toULongLong(), 16), 4, length);
    else if (wholeText && radix == RadixTwosComplement && widthInBits <= 64)
        value = ReadDigits(QString::number(quint64(wanted.toLongLong()) & ~0ULL >> (64 - widthInBits), 16), 4,
                           length);
    // Other texts, such as a number that doesn't fit, show no value.
    return value && Shows(reinterpret_cast<const uchar *>(value->constData())) ? value : std::nullopt;
}
