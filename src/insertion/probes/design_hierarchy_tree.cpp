#include "insertion/probes/design_hierarchy_tree.h"

#include "foundation/text/natural_sort.h"
#include "insertion/netlist/netlist_explorer.h"

namespace
{
struct CellRow : QTreeWidgetItem {
    CellRow(CellRow *parent, const QString &name)
        : QTreeWidgetItem(parent, {name}), cell(parent ? &parent->cell : nullptr)
    {
        cell.SetName(name);
    }

    Cell cell;
};

CellRow *RowOf(QTreeWidgetItem *row) { return static_cast<CellRow *>(row); }

/// Puts each cell under the row whose path and the separator begin its name; the longest, where several do.
void AddCells(QStringList names, const QList<CellRow *> &parents)
{
    QHash<QString, CellRow *> parentsByPrefix;
    for (CellRow *parent : parents)
        parentsByPrefix[parent->cell.PathPrefix()] = parent;
    std::ranges::sort(names, StringSortCriteria::Criteria);
    for (const QString &name : std::as_const(names)) {
        for (qsizetype length = name.size() - 1; length >= 0; --length) {
            const QStringView prefix = QStringView(name).first(length);
            if (length > 0 && !prefix.endsWith(NetlistItem::Separator()))
                continue;
            if (CellRow *const parent = parentsByPrefix.value(prefix.toString())) {
                new CellRow(parent, name.sliced(length));
                break;
            }
        }
    }
}
} // namespace

DesignHierarchyTree::DesignHierarchyTree(QWidget *parent) : QTreeWidget(parent)
{
    setHeaderLabel(tr("Module Name"));
    setHeaderHidden(true);
    setFocusPolicy(Qt::NoFocus);
    setUniformRowHeights(true);
}

int DesignHierarchyTree::LoadTop(NetlistExplorer &explorer)
{
    clear();
    QString name;
    if (const int result = explorer.GetTop(name))
        return result;
    NetlistItem::SetSeparator(explorer.Separator());
    auto *top = new CellRow(nullptr, name);
    addTopLevelItem(top);
    QStringList names;
    const int result = explorer.GetCells(&top->cell, names);
    AddCells(names, {top});
    return result;
}

int DesignHierarchyTree::LoadBelow(NetlistExplorer &explorer, QTreeWidgetItem *row)
{
    QList<CellRow *> unread;
    QList<const NetlistItem *> cells;
    for (int i = 0; i < row->childCount(); ++i) {
        if (CellRow *const child = RowOf(row->child(i)); !child->cell.ChildrenValid()) {
            unread += child;
            cells += &child->cell;
        }
    }
    if (unread.isEmpty())
        return 0;
    QStringList names;
    if (const int result = explorer.GetCells(cells, names))
        return result; // opening the row again tries again
    for (CellRow *child : std::as_const(unread))
        child->cell.SetChildrenValid(true);
    AddCells(names, unread);
    return 0;
}

Cell *DesignHierarchyTree::CurrentCell() const
{
    return currentItem() ? &RowOf(currentItem())->cell : nullptr;
}

bool DesignHierarchyTree::SelectPath(const QStringList &cellNames)
{
    QTreeWidgetItem *row = topLevelItem(0);
    for (auto name = cellNames.begin(); row && name != cellNames.end(); ++name) {
        int i = 0;
        while (i < row->childCount() && row->child(i)->text(0) != *name)
            ++i;
        row = row->child(i);
        if (row)
            row->setExpanded(true);
    }
    if (row)
        setCurrentItem(row);
    return row != nullptr;
}
