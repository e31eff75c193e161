#pragma once

#include "insertion/netlist/cell.h"

#include <QTreeWidget>

class NetlistExplorer;

/// The cells of the design. Each row owns its cell, and with it the nets found there.
///
/// It is read one level further than it is open, so that every row shows whether there is more in it.
class DesignHierarchyTree : public QTreeWidget
{
public:
    explicit DesignHierarchyTree(QWidget *parent);

    // These return the explorer's result.
    /// Starts anew, with the top and the cells directly inside.
    int LoadTop(NetlistExplorer &explorer);
    /// Reads the cells inside the children of a row, unless that was done before.
    int LoadBelow(NetlistExplorer &explorer, QTreeWidgetItem *row);

    /// Null while no row is current.
    Cell *CurrentCell() const;
    /// Opens the rows down to this cell and makes it current. False, with the current row as it was, when the
    /// design has no such cell.
    bool SelectPath(const QStringList &cellNames);
};
