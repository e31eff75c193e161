#pragma once

#include <memory>
#include <QAbstractItemModel>
#include <vector>

/// The signals of a database by their names: as a tree whose levels the names divide by "/", or as a plain
/// list.
///
/// Dragged rows bring their signals, and groups all that are inside.
class AllSignalsTreeModel : public QAbstractItemModel
{
    Q_OBJECT

public:
    explicit AllSignalsTreeModel(QObject *parent = nullptr);
    ~AllSignalsTreeModel() override;

    void setSignals(const QStringList &names, bool asList);
    /// Leaves out rows that have the text neither in their own name nor in one inside. In the list it counts
    /// with the whole name, whatever is shown.
    void setNameFilter(const QString &text);
    /// Shows the names of the list without what stands before the last "/".
    void setShortNames(bool value);

    /// Groups that the user has unfolded are remembered, also while the filter leaves them out.
    void setExpanded(const QModelIndex &group, bool value);
    QModelIndexList ExpandedGroups() const;

    QModelIndex index(int row, int column, const QModelIndex &parent = {}) const override;
    QModelIndex parent(const QModelIndex &index) const override;
    int rowCount(const QModelIndex &parent = {}) const override;
    int columnCount(const QModelIndex & = {}) const override { return 1; }
    QVariant data(const QModelIndex &index, int role) const override;
    Qt::ItemFlags flags(const QModelIndex &index) const override;
    QStringList mimeTypes() const override;
    QMimeData *mimeData(const QModelIndexList &indexes) const override;

private:
    struct Item;
    Item *ItemAt(const QModelIndex &index) const;
    void AddExpandedTo(QModelIndexList &groups, const Item &around) const;

    std::unique_ptr<Item> root;
    QString nameFilter;
    bool shortNames = false;
};
