/*
 * Translates between a bus and its bits in both directions. BitNames starts at the right-hand
 * bound, and MakeBus puts the first bit it takes on that same side. So data[0], data[1], data[2]
 * become data[2..0], from which BitNames with a width of 3 gives the same three in the same order.
 */
#include "foundation/text/bus_name.h"

#include <algorithm>
#include <QRegularExpression>

QStringList BitNames(const QString &bus, int width)
{
    // A fixed-point number has bits below 0.
    static const QRegularExpression range(R"(\[(-?\d+)\.\.(-?\d+)\]\z)");
    const QRegularExpressionMatch bounds = bus.contains("..") ? range.match(bus) : QRegularExpressionMatch();
    if (!bounds.hasMatch() && width == 1)
        return {bus};

    // Without a range capturedStart() is -1, for which left() returns the whole name, and both
    // bounds read as 0, so the bits count up from 0. For data[0..3] they count down from 3.
    const QString base = bus.left(bounds.capturedStart()) + '[';
    const qint64 first = bounds.captured(2).toInt();
    const int step = bounds.captured(1).toInt() < first ? -1 : 1;
    QStringList names;
    for (int bit = 0; bit < width; ++bit)
        names += base + QString::number(first + step * bit) + ']';
    return names;
}

bool BusTools::IsBitFromBus(const QString &name, QString *base, int *index)
{
    const qsizetype open = name.lastIndexOf('[');
    if (open < 0 || !name.endsWith(']'))
        return false;
    const QStringView digits = QStringView(name).sliced(open + 1).chopped(1);
    // A minus or dots fail here, so x[-1] and data[7..0] don't pass as bits.
    if (!std::ranges::all_of(digits, [](QChar c) { return c >= '0' && c <= '9'; }))
        return false;
    if (base)
        *base = name.first(open);
    if (index)
        *index = digits.toInt();
    return true;
}

bool BusTools::MakeBus(QStringList &bitList, QString &busName, QStringList &busBits)
{
    busName.clear();
    busBits.clear();
    QString base;
    int first = 0;
    if (bitList.isEmpty() || !IsBitFromBus(bitList.first(), &base, &first))
        return false;

    const QString prefix = base + '[';
    // The indexes may skip or run either way; the name tells just the two ends of the run.
    int last = first;
    qsizetype count = 1;
    for (; count < bitList.size(); ++count) {
        const QString &name = bitList[count];
        // The index isn't checked for digits here: what stands between the brackets of this base is a bit of
        // it.
        if (!name.startsWith(prefix) || name.indexOf(']', prefix.size()) != name.size() - 1)
            break;
        last = QStringView(name).sliced(prefix.size()).chopped(1).toInt();
    }
    if (count < 2)
        return false;

    busBits = bitList.first(count);
    bitList.remove(0, count);
    busName = base + QStringLiteral("[%1..%2]").arg(last).arg(first);
    return true;
}
