#pragma once

#include "applianceclient/files/vt_rfm_file_item.h"

#include <functional>
#include <QAbstractItemModel>

/// Shows a tree of the appliance's files, with boxes to choose among them.
class VtRfmFileItemModel : public QAbstractItemModel
{
    Q_OBJECT

public:
    enum Column { NameColumn, SizeColumn, ReadOnlyColumn, ModifiedColumn, ColumnCount };

    /// Lists a folder that is chosen before anybody has looked into it: what is added is chosen, too.
    using GetFiles = std::function<void(VtRfmFileItem *folder)>;

    /// The root stays the caller's.
    VtRfmFileItemModel(VtRfmFileItem *root, const GetFiles &getFiles) : root(root), getFiles(getFiles) {}

    /// The root for an invalid index.
    VtRfmFileItem *ItemAt(const QModelIndex &index) const;
    QModelIndex IndexOf(const VtRfmFileItem *item) const;

    QModelIndex index(int row, int column, const QModelIndex &parent = {}) const override;
    QModelIndex parent(const QModelIndex &index) const override;
    int rowCount(const QModelIndex &parent = {}) const override;
    int columnCount(const QModelIndex & = {}) const override { return ColumnCount; }
    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role = Qt::DisplayRole) const override;
    Qt::ItemFlags flags(const QModelIndex &index) const override;
    /// Any value for the check state toggles the item with all that is loaded below it.
    bool setData(const QModelIndex &index, const QVariant &value, int role) override;

    /// Lets the item, and those above it, follow the states of their children.
    void UpdateCheckState(const QModelIndex &index);

    // For the owner of the tree, who changes it.
    using QAbstractItemModel::beginInsertRows;
    using QAbstractItemModel::beginRemoveRows;
    using QAbstractItemModel::beginResetModel;
    using QAbstractItemModel::endInsertRows;
    using QAbstractItemModel::endRemoveRows;
    using QAbstractItemModel::endResetModel;

private:
    void SetCheckState(VtRfmFileItem *item, Qt::CheckState state);
    void SetCheckStateDownwards(VtRfmFileItem *item, Qt::CheckState state);

    VtRfmFileItem *root;
    const GetFiles getFiles;
};
