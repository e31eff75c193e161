#pragma once

#include "eco/browser/eco_netlist_explorer.h"
#include "eco/state/eco_operation.h"

#include <QAbstractItemModel>
#include <QIcon>

/// A node of the design browser.
struct EcoNetlistItem {
    enum Type { Top, Cell, Net, Bus };

    EcoNetlistItem &AddChild(Type childType, const QString &childName);
    /// From the design's top, which itself has an empty one.
    QString getAbsoluteName(const QString &separator) const;

    Type type = Top;
    QString name; // below its cell; the bits of a bus have their whole names
    EcoNetlistItem *parent = nullptr;
    int row = 0;
    bool populated = false; // of a cell: what it holds has been read
    std::vector<std::unique_ptr<EcoNetlistItem>> children = {};
};

/// As much of the design's hierarchy as has been read. Items stay until the next SetTop().
class EcoDesignBrowserModel : public QAbstractItemModel
{
public:
    static constexpr char dragFormat[] = "EcoBrowser/Nets";

    explicit EcoDesignBrowserModel(QObject *parent = nullptr);

    /// Begins a new tree; an empty one without a name.
    void SetTop(const QString &top, const QString &hierarchySeparator);
    /// Changes with each new tree. An answer that was asked for under another number is of no use.
    int TreeNumber() const { return treeNumber; }
    const QString &Separator() const { return separator; }
    EcoNetlistItem *ItemAt(const QModelIndex &index) const;
    void Populate(EcoNetlistItem &cell, const EcoCellContents &contents);

    /// What the last drag from this tree carries. Nothing for any other data.
    EcoSelectedNetlistNets DraggedNets(const QMimeData &data) const;

    QModelIndex index(int row, int column, const QModelIndex &parent = {}) const override;
    QModelIndex parent(const QModelIndex &index) const override;
    int rowCount(const QModelIndex &parent = {}) const override;
    int columnCount(const QModelIndex & = {}) const override { return 1; }
    QVariant data(const QModelIndex &index, int role) const override;
    Qt::ItemFlags flags(const QModelIndex &index) const override;
    QMimeData *mimeData(const QModelIndexList &indexes) const override;

private:
    std::unique_ptr<EcoNetlistItem> root = std::make_unique<EcoNetlistItem>();
    QString separator = "/";
    int treeNumber = 0;
    const QIcon icons[4]; // by type

    // A drag carries only a ticket: data from another program, or from a tree that has gone, can't match.
    mutable QByteArray dragTicket;
    mutable EcoSelectedNetlistNets dragged;
};
