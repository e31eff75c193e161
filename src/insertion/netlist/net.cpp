#include "insertion/netlist/net.h"

#include "foundation/text/natural_sort.h"

#include <algorithm>
#include <limits>
#include <optional>
#include <QHash>

namespace
{
struct Subscripted {
    QStringView base;
    QStringView subscript; // between the last brackets, not empty
};

std::optional<Subscripted> SplitSubscript(QStringView name)
{
    const qsizetype open =
        name.endsWith(Bus::rightBracketSymbol) ? name.lastIndexOf(Bus::leftBracketSymbol) : -1;
    if (open < 0 || open == name.size() - 2)
        return {};
    return Subscripted{name.first(open), name.sliced(open + 1).chopped(1)};
}

QList<QStringView> RangeEnds(QStringView subscript) { return subscript.split(u".."); }

/// One bus for each run of bits without a gap.
void AppendBusses(QStringList &names, QStringView base, std::vector<int> &bits)
{
    std::ranges::sort(bits);
    for (auto low = bits.begin(); low != bits.end();) {
        auto high = low;
        while (high + 1 != bits.end() && qint64(high[1]) - high[0] <= 1)
            ++high;
        names += Bus::MakeBus(base, *high, *low);
        low = high + 1;
    }
}
} // namespace

int Bus::NrOfBits(const QString &name)
{
    const auto parts = SplitSubscript(name);
    if (!parts || !parts->subscript.contains(rangeSymbol))
        return 1;
    const QList<QStringView> ends = RangeEnds(parts->subscript);
    if (ends.size() != 2)
        return 0;
    constexpr qint64 most = std::numeric_limits<int>::max();
    return int(std::clamp(qint64(ends[0].toInt()) - ends[1].toInt() + 1, -most, most));
}

bool Bus::ExpandBus(const QString &name, QStringList &bits, QString &base)
{
    bits.clear();
    const auto parts = SplitSubscript(name);
    if (!parts)
        return false;
    const QList<QStringView> ends = RangeEnds(parts->subscript);
    if (ends.size() == 1)
        bits += ends[0].toString();
    if (ends.size() == 2) {
        for (qint64 bit = ends[1].toInt(), high = ends[0].toInt(); bit <= high; ++bit)
            bits += QString::number(bit);
    }
    base = parts->base.toString();
    return bits.size() > 1;
}

QString Bus::MakeBus(QStringView base, int high, int low)
{
    QString name = base.toString() + leftBracketSymbol + QString::number(high);
    if (high != low)
        name += rangeSymbol + QString::number(low);
    return name + rightBracketSymbol;
}

NetList MakeBusses(const QStringList &names)
{
    QStringList joined; // first the plain nets, then the buses
    QHash<QStringView, std::vector<int>> bitsOfVectors;
    for (const QString &name : names) {
        const auto parts = SplitSubscript(name);
        bool isBit = false;
        const int bit = parts ? parts->subscript.toInt(&isBit) : 0;
        if (!isBit)
            joined += name;
        else if (!parts->base.isEmpty())
            bitsOfVectors[parts->base].push_back(bit);
    }
    const qsizetype nrOfPlainNets = joined.size();
    for (auto vector = bitsOfVectors.begin(); vector != bitsOfVectors.end(); ++vector)
        AppendBusses(joined, vector.key(), vector.value());

    NetList nets;
    for (const qsizetype position : StringSortCriteria::Order(joined)) {
        nets.push_back(position < nrOfPlainNets ? std::make_unique<Net>(nullptr)
                                                : std::make_unique<Bus>(nullptr));
        nets.back()->SetName(joined.at(position));
    }
    return nets;
}
