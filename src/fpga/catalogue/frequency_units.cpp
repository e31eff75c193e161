/*
 * Converts frequencies between texts, doubles and whole hertz. A text is first split into its
 * digits and a count of decimals, so that a power of ten can shift it to hertz in integers. The
 * way back to text ends in one shared formatter.
 */
#include "fpga/catalogue/frequency_units.h"

#include <cmath>
#include <limits>

namespace
{

constexpr quint64 gigahertzExponent = 9;
constexpr quint64 megahertzExponent = 6;

quint64 PowerOfTen(quint64 exponent)
{
    quint64 power = 1;
    while (exponent-- > 0)
        power *= 10;
    return power;
}

quint64 ToHertz(const QString &text, quint64 unitExponent)
{
    quint64 decimals = 0;
    const quint64 digits = RealStrToUint(text, decimals);
    // "10.3125" in GHz is 103125 with 4 decimals, times 10^5: 10312500000 Hz.
    if (decimals <= unitExponent)
        return digits * PowerOfTen(unitExponent - decimals);

    const quint64 digitsToCut = decimals - unitExponent;
    constexpr quint64 largestExponent = std::numeric_limits<quint64>::digits10;
    // 10^19 is the largest power of ten in 64 bits. Larger ones wrap, and 10^64 wraps to 0, which
    // can't divide. With so many digits to cut, less than one hertz is left anyway.
    return digitsToCut > largestExponent ? 0 : digits / PowerOfTen(digitsToCut);
}

QString ToText(double value) { return QString::number(value, 'g', 12); }

} // namespace

quint64 RealStrToUint(const QString &text, quint64 &decimals)
{
    decimals = 0;
    const qsizetype point = text.indexOf(u'.');
    if (point < 0)
        return text.toULongLong();

    qsizetype length = text.size();
    // Zeros at the end would only use up the 64 bits: "2.500" becomes 25 with 1 decimal.
    while (text[length - 1] == u'0')
        --length; // the point stops it at the latest
    decimals = quint64(length - point - 1);
    return text.left(length).remove(u'.').toULongLong();
}

quint64 GHzStr2HzUInt(const QString &gigahertz) { return ToHertz(gigahertz, gigahertzExponent); }

quint64 MHzStr2HzUInt(const QString &megahertz) { return ToHertz(megahertz, megahertzExponent); }

quint64 GHzReal2HzUInt(double gigahertz)
{
    const double hertz = gigahertz * 1e9;
    // Written this way round so that NaN ends here too.
    if (!(hertz > 0))
        return 0;
    constexpr quint64 largest = std::numeric_limits<quint64>::max();
    // double(largest) rounds up to 2^64, so whatever is below it fits.
    return hertz < double(largest) ? quint64(hertz) : largest;
}

double MHzStr2HzReal(const QString &megahertz)
{
    quint64 decimals = 0;
    const quint64 digits = RealStrToUint(megahertz, decimals);
    if (decimals <= megahertzExponent)
        return double(digits) * double(PowerOfTen(megahertzExponent - decimals));
    // pow goes to infinity instead of wrapping, so hundreds of decimals give 0.
    return double(digits) / std::pow(10.0, double(decimals - megahertzExponent));
}

double HzUInt2GHzReal(quint64 hertz) { return double(hertz) / 1e9; }

double HzUInt2MHzReal(quint64 hertz) { return double(hertz) / 1e6; }

QString HzUInt2GHzStr(quint64 hertz) { return ToText(HzUInt2GHzReal(hertz)); }

QString HzUInt2MHzStr(quint64 hertz) { return ToText(HzUInt2MHzReal(hertz)); }

QString HzReal2MHzStr(double hertz) { return ToText(hertz / 1e6); }

QString HzReal2HzStr(double hertz) { return ToText(hertz); }

QString GHzReal2GHzStr(double gigahertz) { return ToText(gigahertz); }

QString MHzReal2MHzStr(double megahertz) { return ToText(megahertz); }
