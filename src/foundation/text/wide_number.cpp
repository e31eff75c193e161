/*
 * Writes samples as decimal text and maps signed ones to unsigned numbers that sort alike. Up to
 * 64 bits the decimal methods use plain integers; wider samples go through ReadWide into the
 * shared GMP number, are given their sign there and leave through WriteWide. The two shift methods
 * work on the bytes at any width and leave the members alone. Widths start at 1, as the sign bit
 * is found at width - 1.
 */
#include "foundation/text/wide_number.h"

#include <algorithm>
#include <charconv>

namespace
{

/// The widest sample that fits into a plain integer.
constexpr unsigned plainWidth = 64;

quint64 ReadPlain(const uchar *bytes, unsigned width)
{
    quint64 value = 0;
    for (unsigned i = (width + 7) / 8; i-- > 0;)
        value = value << 8 | bytes[i];
    return value;
}

void WritePlain(bool negative, quint64 magnitude, QString &text)
{
    // Room for a minus and the 20 digits of the largest 64-bit number.
    char digits[21];
    digits[0] = '-';
    const char *end = std::to_chars(digits + 1, std::end(digits), magnitude).ptr;
    text = QLatin1StringView(digits + !negative, end);
}

/// The value of the highest bit.
quint64 SignBit(unsigned width) { return quint64(1) << (width - 1); }

} // namespace

NumberConversions::NumberConversions() { mpz_inits(value, power, nullptr); }

NumberConversions::~NumberConversions() { mpz_clears(value, power, nullptr); }

void NumberConversions::HextoUnsigned(const uchar *bytes, unsigned width, QString &text)
{
    if (width <= plainWidth)
        return WritePlain(false, ReadPlain(bytes, width), text);
    ReadWide(bytes, width);
    WriteWide(text);
}

void NumberConversions::HexToTwosComplement(const uchar *bytes, unsigned width, QString &text)
{
    if (width <= plainWidth) {
        const quint64 plain = ReadPlain(bytes, width);
        const bool negative = plain & SignBit(width);
        // The magnitude is 2^width - plain: at width 4, 13 gives 16 - 13 = 3, shown as -3. At
        // width 64 the doubled sign bit wraps to 0, and the unsigned subtraction still comes out
        // right.
        return WritePlain(negative, negative ? 2 * SignBit(width) - plain : plain, text);
    }
    ReadWide(bytes, width);
    if (mpz_tstbit(value, width - 1)) {
        // Still holds the power from the last call, perhaps of another width.
        mpz_set_ui(power, 0);
        mpz_setbit(power, width);
        mpz_sub(value, value, power);
    }
    WriteWide(text);
}

void NumberConversions::HexToSignBit(const uchar *bytes, unsigned width, QString &text)
{
    if (width <= plainWidth) {
        const quint64 plain = ReadPlain(bytes, width);
        const quint64 magnitude = plain & ~SignBit(width);
        // A sign bit without magnitude is shown as 0, not -0.
        return WritePlain(plain != magnitude && magnitude, magnitude, text);
    }
    ReadWide(bytes, width);
    if (mpz_tstbit(value, width - 1)) {
        mpz_clrbit(value, width - 1);
        mpz_neg(value, value);
    }
    WriteWide(text);
}

void NumberConversions::ShiftTwosComplementToHex(const uchar *bytes, unsigned width, uchar *shifted) const
{
    const unsigned last = (width - 1) / 8;
    std::copy_n(bytes, last + 1, shifted);
    // Flipping the sign bit adds half the range: at width 4, -8 becomes 0, 0 becomes 8 and 7
    // becomes 15.
    shifted[last] ^= uchar(1 << (width - 1) % 8);
}

void NumberConversions::ShiftSignBitToHex(const uchar *bytes, unsigned width, uchar *shifted) const
{
    const unsigned last = (width - 1) / 8;
    const uchar sign = uchar(1 << (width - 1) % 8);
    if (!(bytes[last] & sign)) {
        std::copy_n(bytes, last + 1, shifted);
        shifted[last] |= sign;
        return;
    }
    // 2^width - value, byte by byte
    unsigned carry = 1;
    // Inverts the bytes and adds 1, with the carry passed upwards. At width 4, -3 is 1011, or 11,
    // and becomes 16 - 11 = 5; minus zero becomes 8, the same as zero.
    for (unsigned i = 0; i <= last; ++i) {
        carry += uchar(~bytes[i]);
        shifted[i] = uchar(carry);
        carry >>= 8;
    }
    // Clears the bits beyond the width, which the inversion has set.
    shifted[last] &= uchar(2 * sign - 1);
}

void NumberConversions::ReadWide(const uchar *bytes, unsigned width)
{
    mpz_import(value, (width + 7) / 8, -1, 1, 0, 0, bytes);
}

void NumberConversions::WriteWide(QString &text)
{
    // The size may be one digit too high but leaves out the sign. The buffer just grows, so later
    // samples can reuse it.
    const auto room = qsizetype(mpz_sizeinbase(value, 10)) + 2; // a minus and the closing zero
    if (digits.size() < room)
        digits.resize(room);
    text = QLatin1StringView(mpz_get_str(digits.data(), 10, value));
}
