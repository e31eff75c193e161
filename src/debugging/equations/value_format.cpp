#include "debugging/equations/value_format.h"

#include "config/debugging/cfg_db_equation_signal.h"
#include "foundation/text/unit_conv.h"

#include <QRegularExpression>

namespace
{

quint64 AllOnes(int width) { return width >= 64 ? ~quint64(0) : (quint64(1) << std::max(width, 0)) - 1; }

/// Whether the text is a number that a probe of this width can have.
bool IsNumber(const QString &text, int width, bool withSign)
{
    static const QRegularExpression number("\\A-?[0-9]+\\z");
    const bool negative = text.startsWith('-');
    if (!number.match(text).hasMatch() || (negative && !withSign))
        return false;
    const quint64 limit = withSign ? AllOnes(std::min(width, 64) - 1) + negative : AllOnes(width);
    bool fits = false;
    const quint64 magnitude = QStringView(text).sliced(negative).toULongLong(&fits);
    return fits && magnitude <= limit;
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

std::optional<QString> ValueFormat::Checked(const QString &given) const
{
    const QString text = given.toUpper();
    if (IsDecimal()) {
        if (text.isEmpty() || text == "X")
            return "X";
        return IsNumber(text, width, radix == "sdec") ? std::optional(text) : std::nullopt;
    }
    // Digits beyond the width do no harm while they ask for nothing, as in "005A".
    const int length = MaxLength();
    const QString surplus = text.chopped(std::min<qsizetype>(text.size(), length));
    const bool harmless =
        surplus.isEmpty() || (radix == "hex" && surplus.count('0') + surplus.count('X') == surplus.size());
    if (!harmless || !std::ranges::all_of(text, [this](QChar c) { return Characters().contains(c); }))
        return {};
    const QString value = text.right(length).rightJustified(length, 'X');
    // The first hexadecimal digit may stand for less than four bits. A letter means as many as there are.
    bool isNumber = false;
    const int first = value.left(1).toInt(&isNumber, 16);
    const bool fits = width == 1 || radix != "hex" || !isNumber || first >> (width - 4 * (length - 1)) == 0;
    return fits ? std::optional(value) : std::nullopt;
}

int ValueFormat::Convert(QString &text, const QString &newRadix) const
{
    if (width == 1) // its characters mean the same in every radix
        return UnitConv::Converted;
    QString bits = CfgDBEquationSignal::ValueToBinary(text, radix, width);
    if (bits.isEmpty())
        return UnitConv::InvalidText;
    const UnitConv converter;
    if (!ValueFormat{width, newRadix}.IsDecimal()) {
        const int result =
            newRadix == "hex" ? converter.BinToHex(bits, bits, width) : int(UnitConv::Converted);
        if (result == UnitConv::Converted)
            text = bits;
        return result;
    }
    if (width <= 64 && bits.count('X') == width) {
        text = "X";
        return UnitConv::Converted;
    }
    if (bits.count('0') + bits.count('1') < width) // no number has edges, or bits that don't matter
        return UnitConv::InvalidText;
    return newRadix == "dec" ? converter.BinToDec(bits, text, width)
                             : converter.BinToSigDec(bits, text, width);
}
