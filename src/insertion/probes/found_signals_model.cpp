/*
 * Presents names as a tree of two levels, nets on top and the bits of a bus below. The internal id
 * tells the levels apart and leads a bit back to its bus without any node objects. Bit names are
 * made when a view first asks for them and stay cached by row until Show replaces the names.
 */
#include "insertion/probes/found_signals_model.h"

#include "insertion/netlist/net.h"

// The id of an index is 0 for a net, and for a bit the row of its bus plus 1.

void FoundSignalsModel::Show(const QString &newPrefix, const QStringList &newNames, bool isHint)
{
    beginResetModel();
    prefix = newPrefix;
    names = newNames;
    hint = isHint;
    // The cache goes by row number, so old entries would give the new names wrong bits.
    bitsOfRows.clear();
    endResetModel();
}

QStringList FoundSignalsModel::FullNames() const
{
    QStringList full = names;
    for (QString &name : full)
        name.prepend(prefix);
    return full;
}

QModelIndex FoundSignalsModel::index(int row, int column, const QModelIndex &parent) const
{
    // An invalid parent has row -1, which yields the 0 of a net. Below the bus in row 4 the id is
    // 5, and parent() turns that back into 4.
    return hasIndex(row, column, parent) ? createIndex(row, column, quintptr(parent.row() + 1))
                                         : QModelIndex();
}

QModelIndex FoundSignalsModel::parent(const QModelIndex &child) const
{
    return child.internalId() == 0 ? QModelIndex() : createIndex(int(child.internalId() - 1), 0, quintptr(0));
}

int FoundSignalsModel::rowCount(const QModelIndex &parent) const
{
    if (!parent.isValid())
        return int(names.size());
    // Bits have no children, and neither has a name of a single bit.
    const int bits = parent.internalId() == 0 ? Bus::NrOfBits(names[parent.row()]) : 0;
    return bits > 1 ? bits : 0;
}

QString FoundSignalsModel::BitName(int busRow, int bit) const
{
    QStringList &bits = bitsOfRows[busRow];
    if (bits.isEmpty()) {
        QString base;
        Bus::ExpandBus(names[busRow], bits, base);
        for (QString &number : bits)
            number = base + Bus::leftBracketSymbol + number + Bus::rightBracketSymbol;
    }
    return bits.value(bit);
}

QVariant FoundSignalsModel::data(const QModelIndex &index, int role) const
{
    if (!index.isValid() || (role != Qt::DisplayRole && role != Qt::ToolTipRole))
        return {};
    return index.internalId() == 0 ? names[index.row()] : BitName(int(index.internalId() - 1), index.row());
}

Qt::ItemFlags FoundSignalsModel::flags(const QModelIndex &index) const
{
    // The lines of a hint can't be selected, so they can't be picked as nets.
    return hint ? Qt::ItemIsEnabled : QAbstractItemModel::flags(index);
}
