#include "applianceclient/files/vt_rfm_file_item_model.h"

#include <QLocale>

/// The root, HOME and the users' folders in it can't be chosen.
static bool HasCheckBox(const VtRfmFileItem *item)
{
    int ancestors = 0;
    while ((item = item->getParent()))
        ++ancestors;
    return ancestors > 2;
}

static QString TextOf(const VtRfmFileItem *item, int column)
{
    const VtRfmAttributes &attributes = item->getAttributes();
    if (column == VtRfmFileItemModel::NameColumn)
        return item->getFileName();
    if (!attributes.getModified().isValid() && attributes.getSize() == 0) // nothing is known, as of HOME
        return {};
    if (column == VtRfmFileItemModel::SizeColumn)
        return QLocale().formattedDataSize(attributes.getSize(), 1);
    if (column == VtRfmFileItemModel::ReadOnlyColumn)
        return attributes.getReadOnly() ? "Yes" : "No";
    return attributes.getModified().toString("yyyy-MM-dd hh:mm:ss");
}

VtRfmFileItem *VtRfmFileItemModel::ItemAt(const QModelIndex &index) const
{
    return index.isValid() ? static_cast<VtRfmFileItem *>(index.internalPointer()) : root;
}

QModelIndex VtRfmFileItemModel::IndexOf(const VtRfmFileItem *item) const
{
    return item && item != root ? createIndex(item->row(), NameColumn, item) : QModelIndex();
}

QModelIndex VtRfmFileItemModel::index(int row, int column, const QModelIndex &parent) const
{
    return hasIndex(row, column, parent) ? createIndex(row, column, ItemAt(parent)->child(row))
                                         : QModelIndex();
}

QModelIndex VtRfmFileItemModel::parent(const QModelIndex &index) const
{
    return IndexOf(ItemAt(index)->getParent());
}

int VtRfmFileItemModel::rowCount(const QModelIndex &parent) const
{
    return parent.column() > NameColumn ? 0 : ItemAt(parent)->childCount();
}

QVariant VtRfmFileItemModel::data(const QModelIndex &index, int role) const
{
    if (!index.isValid())
        return {};
    const VtRfmFileItem *item = ItemAt(index);
    if (role == Qt::DisplayRole)
        return TextOf(item, index.column());
    if (role == Qt::CheckStateRole && index.column() == NameColumn && HasCheckBox(item))
        return int(item->getCheckState());
    if (role == Qt::TextAlignmentRole && index.column() == SizeColumn)
        return int(Qt::AlignRight | Qt::AlignVCenter);
    return {};
}

QVariant VtRfmFileItemModel::headerData(int section, Qt::Orientation orientation, int role) const
{
    if (orientation != Qt::Horizontal || role != Qt::DisplayRole)
        return {};
    return QStringList{tr("Name"), tr("Size"), tr("Read Only"), tr("Modified")}.value(section);
}

Qt::ItemFlags VtRfmFileItemModel::flags(const QModelIndex &index) const
{
    return index.isValid() ? Qt::ItemIsEnabled | Qt::ItemIsUserCheckable : Qt::NoItemFlags;
}

bool VtRfmFileItemModel::setData(const QModelIndex &index, const QVariant &, int role)
{
    VtRfmFileItem *item = ItemAt(index);
    if (role != Qt::CheckStateRole || !HasCheckBox(item))
        return false;
    SetCheckStateDownwards(item, item->getCheckState() == Qt::Checked ? Qt::Unchecked : Qt::Checked);
    UpdateCheckState(IndexOf(item->getParent()));
    return true;
}

void VtRfmFileItemModel::UpdateCheckState(const QModelIndex &index)
{
    for (VtRfmFileItem *item = ItemAt(index); item != root; item = item->getParent()) {
        bool any = false;
        bool all = true;
        for (int row = 0; row < item->childCount(); ++row) {
            any |= item->child(row)->getCheckState() != Qt::Unchecked;
            all &= item->child(row)->getCheckState() == Qt::Checked;
        }
        // A folder without a box is never chosen as a whole: deleting the selection would take it along.
        SetCheckState(item, !any                       ? Qt::Unchecked
                            : all && HasCheckBox(item) ? Qt::Checked
                                                       : Qt::PartiallyChecked);
    }
}

void VtRfmFileItemModel::SetCheckState(VtRfmFileItem *item, Qt::CheckState state)
{
    item->setCheckState(state);
    const QModelIndex changed = IndexOf(item);
    emit dataChanged(changed, changed, {Qt::CheckStateRole});
}

void VtRfmFileItemModel::SetCheckStateDownwards(VtRfmFileItem *item, Qt::CheckState state)
{
    SetCheckState(item, state);
    if (state == Qt::Checked && item->getFileType() == VtRfmFileItem::Folder && item->childCount() == 0)
        getFiles(item);
    for (int row = 0; row < item->childCount(); ++row)
        SetCheckStateDownwards(item->child(row), state);
}
