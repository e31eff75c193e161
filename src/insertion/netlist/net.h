#pragma once

#include "insertion/netlist/netlist_item.h"

#include <memory>
#include <QStringList>
#include <vector>

class Net : public NetlistItem
{
public:
    using NetlistItem::NetlistItem;
};

using NetList = std::vector<std::unique_ptr<Net>>;

/// Bits of a vector that follow each other: data[7..0], or data[5] alone. The last brackets of a name count.
class Bus : public Net
{
public:
    static constexpr QLatin1Char leftBracketSymbol{'['};
    static constexpr QLatin1Char rightBracketSymbol{']'};
    static constexpr QLatin1String rangeSymbol{"..", 2};

    using Net::Net;

    /// 1 for a plain net. Below 1 for a range that runs upwards or has more than two ends.
    static int NrOfBits(const QString &name);
    /// The numbers of the bits from the lowest on, and the name before the brackets. True for several bits.
    static bool ExpandBus(const QString &name, QStringList &bits, QString &base);
    static QString MakeBus(QStringView base, int high, int low);
};

/// The nets of these names in natural order, with the bits of each vector joined into buses.
NetList MakeBusses(const QStringList &names);
