#include "eco/browser/eco_design_browser_model.h"

#include "eco/state/net_names.h"

#include <QMimeData>
#include <QUuid>

EcoNetlistItem &EcoNetlistItem::AddChild(Type childType, const QString &childName)
{
    return *children.emplace_back(
        std::make_unique<EcoNetlistItem>(EcoNetlistItem{childType, childName, this, int(children.size())}));
}

QString EcoNetlistItem::getAbsoluteName(const QString &separator) const
{
    if (type == Top)
        return {};
    const EcoNetlistItem &cell = parent->type == Bus ? *parent->parent : *parent;
    return cell.type == Top ? name : cell.getAbsoluteName(separator) + separator + name;
}

EcoDesignBrowserModel::EcoDesignBrowserModel(QObject *parent)
    : QAbstractItemModel(parent), icons{QIcon(), QIcon(":/images/ECO/cell.png"),
                                        QIcon(":/images/ECO/net.png"), QIcon(":/images/ECO/bus.png")}
{
}

void EcoDesignBrowserModel::SetTop(const QString &top, const QString &hierarchySeparator)
{
    beginResetModel();
    ++treeNumber;
    dragged.clear();
    separator = hierarchySeparator;
    root->children.clear();
    if (!top.isEmpty())
        root->AddChild(EcoNetlistItem::Top, top);
    endResetModel();
}

EcoNetlistItem *EcoDesignBrowserModel::ItemAt(const QModelIndex &index) const
{
    return index.isValid() ? static_cast<EcoNetlistItem *>(index.internalPointer()) : root.get();
}

void EcoDesignBrowserModel::Populate(EcoNetlistItem &cell, const EcoCellContents &contents)
{
    cell.populated = true;
    const QList<NetRun> runs = GroupNets(contents.nets);
    const int count = int(contents.cells.size() + runs.size());
    if (count == 0)
        return;
    // One notice for all: the filter looks at the ancestors for each.
    beginInsertRows(createIndex(cell.row, 0, &cell), 0, count - 1);
    for (const QString &name : contents.cells)
        cell.AddChild(EcoNetlistItem::Cell, name);
    for (const NetRun &run : runs) {
        if (run.bits.size() == 1) {
            cell.AddChild(EcoNetlistItem::Net, run.name);
            continue;
        }
        EcoNetlistItem &bus = cell.AddChild(EcoNetlistItem::Bus, run.name);
        for (const QString &bit : run.bits)
            bus.AddChild(EcoNetlistItem::Net, bit);
    }
    endInsertRows();
}

EcoSelectedNetlistNets EcoDesignBrowserModel::DraggedNets(const QMimeData &data) const
{
    return data.data(dragFormat) == dragTicket ? dragged : EcoSelectedNetlistNets();
}

QMimeData *EcoDesignBrowserModel::mimeData(const QModelIndexList &indexes) const
{
    dragged.clear();
    for (const QModelIndex &index : indexes) {
        const EcoNetlistItem &item = *ItemAt(index);
        dragged.append({item.type == EcoNetlistItem::Top ? item.name : item.getAbsoluteName(separator),
                        item.type == EcoNetlistItem::Bus ? int(item.children.size()) : 1,
                        item.type == EcoNetlistItem::Top || item.type == EcoNetlistItem::Cell});
    }
    dragTicket = QUuid::createUuid().toByteArray();
    auto data = std::make_unique<QMimeData>();
    data->setData(dragFormat, dragTicket);
    return data.release();
}

QModelIndex EcoDesignBrowserModel::index(int row, int column, const QModelIndex &parent) const
{
    if (!hasIndex(row, column, parent))
        return {};
    return createIndex(row, column, ItemAt(parent)->children[size_t(row)].get());
}

QModelIndex EcoDesignBrowserModel::parent(const QModelIndex &index) const
{
    const EcoNetlistItem *holder = ItemAt(index)->parent;
    return holder && holder != root.get() ? createIndex(holder->row, 0, holder) : QModelIndex();
}

int EcoDesignBrowserModel::rowCount(const QModelIndex &parent) const
{
    return parent.column() > 0 ? 0 : int(ItemAt(parent)->children.size());
}

QVariant EcoDesignBrowserModel::data(const QModelIndex &index, int role) const
{
    if (!index.isValid())
        return {};
    const EcoNetlistItem &item = *ItemAt(index);
    if (role == Qt::DecorationRole && item.type != EcoNetlistItem::Top)
        return icons[item.type];
    return role == Qt::DisplayRole ? item.name : QVariant();
}

Qt::ItemFlags EcoDesignBrowserModel::flags(const QModelIndex &index) const
{
    if (!index.isValid())
        return {};
    const Qt::ItemFlags common = Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemIsDragEnabled;
    return ItemAt(index)->type == EcoNetlistItem::Net ? common | Qt::ItemNeverHasChildren : common;
}
