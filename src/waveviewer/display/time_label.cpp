#include "waveviewer/display/time_label.h"

#include <iterator>

namespace
{

constexpr const char *timeUnits[] = {"as", "fs", "ps", "ns",
                                     "us", "ms", "s"}; // each 1,000 times the one before

/// -1 for an unknown unit.
int UnitIndex(const QString &unit)
{
    for (int i = 0; i < int(std::size(timeUnits)); ++i)
        if (unit == QLatin1String(timeUnits[i]))
            return i;
    return -1;
}

__extension__ using Wide = unsigned __int128; // a sample number in "as" for one in "s" takes 124 bits

QString ToText(Wide number)
{
    QString text;
    do {
        text.prepend(QChar('0' + int(number % 10)));
        number /= 10;
    } while (number > 0);
    return text;
}

} // namespace

TimeLabel::TimeLabel(const QString &sdfUnit, const QString &viewerUnit) : unit(viewerUnit)
{
    if (!sdfUnit.isEmpty() && unit.isEmpty())
        unit = "ns";
    const int from = UnitIndex(sdfUnit);
    const int to = UnitIndex(unit);
    if (from < 0 || to < 0)
        return;
    for (int i = from; i < to; ++i)
        divider *= 1000;
    for (int i = to; i < from; ++i)
        multiplier *= 1000;
}

QString TimeLabel::StringFromValue(qint64 value) const
{
    const Wide magnitude = value < 0 ? -Wide(value) : Wide(value);
    QString text = value < 0 ? "-" : "";
    if (divider == 1) {
        text += ToText(magnitude * multiplier);
    } else {
        const Wide thousandths = (magnitude * 1000 + divider / 2) / divider;
        text += ToText(thousandths / 1000) + '.' + ToText(thousandths % 1000).rightJustified(3, '0');
    }
    return unit.isEmpty() ? text : text + ' ' + unit;
}

QString TimeLabel::TickText(qint64 value) const
{
    return value == 0 ? (unit.isEmpty() ? QString("0") : "0 " + unit) : StringFromValue(value);
}
