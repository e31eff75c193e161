/*
 * Converts values between notations in two ways. Those from or to decimal check the characters,
 * read the text into a quint64 and write that with the helpers above the class methods, so they
 * stop at 64 bits. HexToBin and BinToHex work on the text alone, one hexadecimal character at a
 * time, which lets symbols through and needs no limit. Success is 0, so a nonzero check can be
 * returned at once, before the output is touched.
 */
#include "foundation/text/unit_conv.h"

#include <algorithm>
#include <bit>
#include <optional>

namespace
{

constexpr int maxWidth = 64;

// True for an empty text too, which the unsigned conversions then read as 0.
bool HoldsOnly(const QString &text, QLatin1StringView characters)
{
    return std::ranges::all_of(text, [&](QChar c) { return characters.contains(c); });
}

/// All bits from the width up.
quint64 BitsAbove(int width) { return width >= maxWidth ? 0 : ~quint64(0) << qMax(width, 0); }

QString SignedText(quint64 value, int width)
{
    // Copies the sign bit into all bits above it: at width 4, 13 is 1101 and becomes -3. A width
    // of 0 has no sign bit and would make the shift invalid.
    if (width > 0 && value >> (width - 1) & 1)
        value |= BitsAbove(width);
    return QString::number(qint64(value));
}

/// The bits of a signed decimal as a number of the width.
std::optional<quint64> ReadSigned(const QString &text, int width)
{
    bool ok = false;
    // Refuses what the character check lets through: an empty text, a misplaced minus as in 1-2,
    // and numbers beyond 64 bits.
    const qint64 value = text.toLongLong(&ok);
    if (!ok)
        return {};
    // The bits above the width are ones in a negative number that fits, and flipping clears them:
    // -3 at width 4 gives 13. One that is too low keeps a bit up there: -20 gives 28, whose bit
    // count of 5 shows that 4 bits aren't enough.
    return value < 0 ? quint64(value) ^ BitsAbove(width) : quint64(value);
}

/// The lowest digits of the value, each of some bits.
QString DigitText(quint64 value, int digitCount, int bitsPerDigit)
{
    QString text(qMax(digitCount, 0), '0');
    // Fills from the right and stops once the value is used up, which leaves leading zeros. Digits
    // that find no room are dropped.
    for (auto digit = text.rbegin(); digit != text.rend() && value; ++digit, value >>= bitsPerDigit)
        *digit = QChar(UnitConv::hexDigits[qsizetype(value & ((1u << bitsPerDigit) - 1))]);
    return text;
}

QString BinText(quint64 value, int width, int *bitCount)
{
    // Counted before the value is cut: 20 at width 4 gives the text 0100 and the count 5.
    if (bitCount)
        *bitCount = int(std::bit_width(value));
    return DigitText(value, width, 1);
}

QString HexText(quint64 value, int width) { return DigitText(value, (width + 3) / 4, 4); }

/// The number of a text without symbols; one with symbols counts as 0.
quint64 ReadDigits(const QString &text, QLatin1StringView digits)
{
    // The number of digits is also the base, 2 or 16. A number beyond 64 bits fails to convert and
    // gives 0 as well.
    return HoldsOnly(text, digits) ? text.toULongLong(nullptr, int(digits.size())) : 0;
}

/// The check that every conversion from decimal begins with.
UnitConv::Result CheckDecimal(const QString &text, QLatin1StringView digits, int width)
{
    // The text is checked first, so a bad one at too large a width is InvalidText.
    if (!HoldsOnly(text, digits))
        return UnitConv::InvalidText;
    return width > maxWidth ? UnitConv::TooWide : UnitConv::Converted;
}

} // namespace

int UnitConv::DecToSigDec(const QString &in, QString &out, int width) const
{
    if (const Result check = CheckDecimal(in, decDigits, width))
        return check;
    out = SignedText(in.toULongLong(), width);
    return Converted;
}

int UnitConv::DecToBin(const QString &in, QString &out, int width, int *bitCount) const
{
    if (const Result check = CheckDecimal(in, decDigits, width))
        return check;
    out = BinText(in.toULongLong(), width, bitCount);
    return Converted;
}

int UnitConv::DecToHex(const QString &in, QString &out, int width) const
{
    if (const Result check = CheckDecimal(in, decDigits, width))
        return check;
    out = HexText(in.toULongLong(), width);
    return Converted;
}

int UnitConv::SigDecToDec(const QString &in, QString &out, int width) const
{
    if (const Result check = CheckDecimal(in, signedDecDigits, width))
        return check;
    const std::optional<quint64> value = ReadSigned(in, width);
    if (!value)
        return InvalidText;
    out = QString::number(*value);
    return Converted;
}

int UnitConv::SigDecToBin(const QString &in, QString &out, int width, int *bitCount) const
{
    if (const Result check = CheckDecimal(in, signedDecDigits, width))
        return check;
    const std::optional<quint64> value = ReadSigned(in, width);
    // An unreadable number still writes zeros over the output, unlike in SigDecToDec, but leaves
    // the bit count alone.
    out = BinText(value.value_or(0), width, value ? bitCount : nullptr);
    return value ? Converted : InvalidText;
}

int UnitConv::SigDecToHex(const QString &in, QString &out, int width) const
{
    if (const Result check = CheckDecimal(in, signedDecDigits, width))
        return check;
    const std::optional<quint64> value = ReadSigned(in, width);
    out = HexText(value.value_or(0), width);
    return value ? Converted : InvalidText;
}

int UnitConv::HexToDec(const QString &in, QString &out, int width) const
{
    if (width > maxWidth)
        return TooWide;
    out = QString::number(ReadDigits(in, hexDigits));
    return Converted;
}

int UnitConv::HexToSigDec(const QString &in, QString &out, int width) const
{
    if (width > maxWidth)
        return TooWide;
    out = SignedText(ReadDigits(in, hexDigits), width);
    return Converted;
}

int UnitConv::BinToDec(const QString &in, QString &out, int width) const
{
    if (width > maxWidth)
        return TooWide;
    out = QString::number(ReadDigits(in, binDigits));
    return Converted;
}

int UnitConv::BinToSigDec(const QString &in, QString &out, int width) const
{
    if (width > maxWidth)
        return TooWide;
    out = SignedText(ReadDigits(in, binDigits), width);
    return Converted;
}

int UnitConv::HexToBin(const QString &in, QString &out, int width, int *bitCount) const
{
    if (!HoldsOnly(in, hexSymbols))
        return InvalidText;
    // Counts the digits given, whatever the width.
    if (bitCount)
        *bitCount = int(in.size()) * 4;
    QString bits;
    for (const QChar digit : in)
        bits += HexNibbleToBin(digit);
    // A short value stands at the left, and the rest doesn't matter.
    bits = bits.leftJustified((width + 3) / 4 * 4, 'X');
    // Takes the rightmost bits: at width 6, A is padded to 1010XXXX and gives 10XXXX, while 12A
    // loses its upper half and gives 101010.
    out = bits.last(qBound(0, width, int(bits.size())));
    return Converted;
}

int UnitConv::BinToHex(const QString &in, QString &out, int) const
{
    if (!HoldsOnly(in, binSymbols))
        return InvalidText;
    QString digits;
    // Groups are cut from the right, so the leftmost may be short: 10110 is 1 and 0110, which
    // gives 16.
    for (qsizetype end = in.size(); end > 0; end -= 4) {
        const QString digit = BinNibbleToHex(in.first(end).right(4));
        // An F or B made of edges would read back as the number 15 or 11.
        const bool edges = in[end - 1] == 'F' || in[end - 1] == 'B';
        if (digit.isEmpty() || edges) {
            out = in;
            return NoHexDigit;
        }
        digits.prepend(digit);
    }
    out = digits;
    return Converted;
}

QString UnitConv::HexNibbleToBin(const QString &digit) const
{
    if (digit.size() != 1)
        return {};
    // Digits are looked up before symbols, so F is 1111 and B is 1011 here, not edges.
    if (const qsizetype value = hexDigits.indexOf(digit); value >= 0)
        return DigitText(quint64(value), 4, 1);
    return digit == "X" || digit == "R" || digit == "N" ? digit.repeated(4) : QString();
}

QString UnitConv::BinNibbleToHex(const QString &group, int *error) const
{
    if (error)
        *error = Converted;
    if (!group.isEmpty() && group.size() <= 4) {
        if (HoldsOnly(group, binDigits))
            return QString(QChar(hexDigits[qsizetype(group.toUInt(nullptr, 2))]));
        // A symbol stands for a group just when it fills it: XXXX gives X, but 1X00 nothing. FFFF
        // gives F, which BinToHex has to turn down itself.
        if (HoldsOnly(group, binSymbols) && group.count(group.front()) == group.size())
            return group.first(1);
    }
    if (error)
        *error = NoHexDigit;
    return {};
}
