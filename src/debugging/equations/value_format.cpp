#include "debugging/equations/value_format.h"

#include "foundation/text/unit_conv.h"

#include <QRegularExpression>

namespace
{

quint64 AllOnes(int width) { return width >= 64 ? ~quint64(0) : (quint64(1) << std::max(width, 0)) - 1; }

/// The number of the range that is nearest to a decimal text; none for a text that is no number.
std::optional<QString> NearestDecimal(const QString &text, int width, bool withSign, bool *exact = nullptr)
{
    static const QRegularExpression number("\\A-?[0-9]+\\z");
    const bool negative = text.startsWith('-');
    if (!number.match(text).hasMatch() || (negative && !withSign))
        return {};
    const quint64 limit = withSign ? AllOnes(std::min(width, 64) - 1) + negative : AllOnes(width);
    bool fits = false;
    const quint64 magnitude = QStringView(text).sliced(negative).toULongLong(&fits);
    fits = fits && magnitude <= limit;
    if (exact)
        *exact = fits;
    return fits ? text : (negative ? "-" : "") + QString::number(limit);
}

} // namespace

QLatin1StringView ValueFormat::Characters() const
{
    if (width == 1 || radix == "bin")
        return UnitConv::binSymbols;
    if (IsDecimal())
        return radix == "dec" ? UnitConv::decDigits : UnitConv::signedDecDigits;
    return radix == "hex" ? UnitConv::hexSymbols : QLatin1StringView();
}

int ValueFormat::MaxLength() const
{
    if (width == 1 || radix == "bin")
        return width;
    if (IsDecimal())
        return int(QString::number(AllOnes(width)).size()) + (radix == "sdec");
    return radix == "hex" ? (width + 3) / 4 : 0;
}

bool ValueFormat::HasRoom(const QString &text) const
{
    int bitsUsed = 0;
    if (QString bits; IsDecimal() && radix == "dec")
        UnitConv().DecToBin(text, bits, width, &bitsUsed);
    return bitsUsed < width && text.size() < MaxLength();
}

QString ValueFormat::Cleaned(const QString &text) const
{
    return text.toUpper().removeIf([this](QChar c) { return !Characters().contains(c); }).right(MaxLength());
}

QString ValueFormat::Completed(const QString &text) const
{
    if (IsDecimal())
        return NearestDecimal(text, width, radix == "sdec").value_or("X");
    return Cleaned(text).rightJustified(MaxLength(), 'X');
}

std::optional<QString> ValueFormat::Checked(const QString &given) const
{
    const QString text = given.toUpper();
    bool fits = text.isEmpty() || text == "X";
    if (!fits && IsDecimal()) {
        NearestDecimal(text, width, radix == "sdec", &fits);
    } else if (!fits) {
        // Hexadecimal digits beyond the width do no harm while they ask for nothing, as in "005A".
        const QString surplus = text.chopped(std::min<qsizetype>(text.size(), MaxLength()));
        const bool harmless = radix == "hex" && surplus.count('0') + surplus.count('X') == surplus.size();
        fits = (surplus.isEmpty() || harmless) &&
               std::ranges::all_of(text, [this](QChar c) { return Characters().contains(c); });
    }
    return fits ? std::optional(Completed(text)) : std::nullopt;
}

int ValueFormat::Convert(QString &text, const QString &newRadix) const
{
    if (width == 1) // its characters mean the same in every radix
        return UnitConv::Converted;
    const UnitConv converter;
    QString bits = text;
    int result = UnitConv::Converted;
    if (radix == "dec")
        result = converter.DecToBin(text, bits, width);
    else if (radix == "sdec")
        result = converter.SigDecToBin(text, bits, width);
    else if (radix == "hex")
        result = converter.HexToBin(text, bits, width);
    if (result != UnitConv::Converted)
        return result;

    if (newRadix == "dec")
        result = converter.BinToDec(bits, bits, width);
    else if (newRadix == "sdec")
        result = converter.BinToSigDec(bits, bits, width);
    else if (newRadix == "hex")
        result = converter.BinToHex(bits, bits, width);
    if (result == UnitConv::Converted)
        text = bits;
    return result;
}
