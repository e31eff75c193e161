#include "debugging/equations/value_format.h"

#include "config/debugging/cfg_db_equation_signal.h"

#include <bit>
#include <QRegularExpression>

namespace
{

quint64 AllOnes(int width) { return width >= 64 ? ~quint64(0) : (quint64(1) << std::max(width, 0)) - 1; }

/// Whether the text is a number that a probe of this width can have.
bool FitsNumber(const QString &text, int width, bool withSign)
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

int ValueFormat::MaxLength() const
{
    if (IsNumber())
        return int(QString::number(AllOnes(width)).size()) + Digits().hasSign;
    return (width + Digits().bitsPerDigit - 1) / Digits().bitsPerDigit;
}

/// The sign of a number takes no place.
bool ValueFormat::HasRoom(const QString &text, const QString &character) const
{
    if (IsNumber())
        return character == "-" || int(std::bit_width(QString(text).remove('-').toULongLong())) < width;
    return text.size() < MaxLength();
}

std::optional<QString> ValueFormat::Checked(const QString &given) const
{
    const QString text = given.toUpper();
    if (IsNumber()) {
        if (text.isEmpty() || text == "X")
            return "X";
        return FitsNumber(text, width, Digits().hasSign) ? std::optional(text) : std::nullopt;
    }
    // Digits beyond the width do no harm while they ask for nothing, as in "005A".
    const int length = MaxLength();
    const QString surplus = text.chopped(std::min<qsizetype>(text.size(), length));
    const bool harmless = surplus.isEmpty() || (RowOf(radix).bitsPerDigit > 1 &&
                                                surplus.count('0') + surplus.count('X') == surplus.size());
    if (!harmless || !std::ranges::all_of(text, [this](QChar c) { return Digits().characters.contains(c); }))
        return {};
    const QString value = text.right(length).rightJustified(length, 'X');
    // The first digit may stand for fewer bits than the others. A letter means as many as there are.
    const int bits = Digits().bitsPerDigit;
    bool isNumber = false;
    const int first = value.left(1).toInt(&isNumber, 1 << bits);
    const bool fits = bits == 1 || !isNumber || first >> (width - bits * (length - 1)) == 0;
    return fits ? std::optional(value) : std::nullopt;
}

int ValueFormat::Convert(QString &text, TriggerRadix newRadix) const
{
    if (width == 1) // its characters mean the same in every radix
        return UnitConv::Converted;
    QString bits = CfgDBEquationSignal::ValueToBinary(text, radix, width);
    if (bits.isEmpty())
        return UnitConv::InvalidText;
    const TriggerRadixRow &row = RowOf(newRadix);
    int result = UnitConv::Converted;
    if (row.IsNumber() && width <= 64 && bits.count('X') == width)
        bits = "X";
    else if (row.IsNumber() && bits.count('0') + bits.count('1') < width)
        result = UnitConv::InvalidText; // no number has edges, or bits that don't matter
    else if (row.fromBits)
        result = (UnitConv().*row.fromBits)(bits, bits, width);
    if (result == UnitConv::Converted)
        text = bits;
    return result;
}
