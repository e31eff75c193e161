#pragma once

#include <QAbstractItemModel>

/// The nets that a search has found, with the bits of a bus as its children, or a hint in their place.
///
/// It holds names only, so that no row depends on a net, and a row costs nothing until it is in sight.
class FoundSignalsModel : public QAbstractItemModel
{
public:
    using QAbstractItemModel::QAbstractItemModel;

    /// The prefix and a name make the name in the design.
    void ShowNets(const QString &prefix, const QStringList &names) { Show(prefix, names, false); }
    void ShowHint(const QStringList &lines) { Show({}, lines, true); }

    bool HasNets() const { return !hint && !names.isEmpty(); }
    QString FullName(const QModelIndex &index) const { return prefix + index.data().toString(); }
    /// Of the nets and whole buses.
    QStringList FullNames() const;
    /// The last row of that name; invalid when there is none.
    QModelIndex Find(const QString &name) const { return index(int(names.lastIndexOf(name)), 0); }

    QModelIndex index(int row, int column, const QModelIndex &parent = {}) const override;
    QModelIndex parent(const QModelIndex &child) const override;
    int rowCount(const QModelIndex &parent = {}) const override;
    int columnCount(const QModelIndex & = {}) const override { return 1; }
    QVariant data(const QModelIndex &index, int role) const override;
    Qt::ItemFlags flags(const QModelIndex &index) const override;

private:
    void Show(const QString &prefix, const QStringList &names, bool hint);
    QString BitName(int busRow, int bit) const;

    QString prefix;
    QStringList names;
    bool hint = false;
    mutable QHash<int, QStringList> bitsOfRows; // of the buses that were opened
};
