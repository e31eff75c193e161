#include "debugging/remapping/remap_data_group_table.h"

#include "debugging/remapping/remap_errors.h"
#include "vendortool/hdl/probe_pins.h"

#include <numeric>
#include <QHeaderView>
#include <QKeyEvent>
#include <QMenu>

using Model = RemapDataGroupModel;

static QList<int> RowsFrom(int first, int count)
{
    QList<int> rows(count);
    std::iota(rows.begin(), rows.end(), first);
    return rows;
}

QList<RemapDataGroupTable::ActionEntry> RemapDataGroupTable::Actions()
{
    return {
        {MakeBusAction, "makeBus_pushButton", tr("Make Bus"), tr("Make a bus with the selected probes.")},
        {SplitBusAction, "splitBus_pushButton", tr("Split Bus"), tr("Split the selected bus into probes.")},
        {RenameAction, "rename_pushButton", tr("Rename"), tr("Rename a probe or a bus.")},
        {RestoreAction, "restore_pushButton", tr("Restore"), tr("Restore original probes.")},
    };
}

RemapDataGroupTable::RemapDataGroupTable(EditedProbes &cfg, int captureUnitIndex, int dataGroupIndex,
                                         QWidget *parent)
    : QTableView(parent), probes(cfg, captureUnitIndex, dataGroupIndex)
{
    setModel(&probes);
    setSelectionBehavior(SelectRows);
    setEditTriggers(DoubleClicked | EditKeyPressed);
    setVerticalScrollMode(ScrollPerPixel);
    setHorizontalScrollMode(ScrollPerPixel);
    verticalHeader()->setSectionResizeMode(QHeaderView::Fixed);
    horizontalHeader()->setSectionResizeMode(Model::NameColumn, QHeaderView::Stretch);
    setColumnWidth(Model::TypeColumn, 100);
    setColumnWidth(Model::OffsetColumn, 100);
    setColumnWidth(Model::WidthColumn, 70);
    connect(selectionModel(), &QItemSelectionModel::selectionChanged, this,
            &RemapDataGroupTable::SelectionChanged);
    connect(&probes, &Model::modelReset, this, &RemapDataGroupTable::SelectionChanged);
}

QList<int> RemapDataGroupTable::FindSelectedRows() const
{
    QList<int> rows;
    for (const QModelIndex &index : selectionModel()->selectedRows())
        rows += index.row();
    std::ranges::sort(rows);
    return rows;
}

int RemapDataGroupTable::GetValidActions() const
{
    const QList<int> rows = FindSelectedRows();
    if (rows.isEmpty())
        return 0;
    if (rows.size() == 1)
        return RestoreAction | RenameAction | (probes.Width(rows.first()) > 1 ? SplitBusAction : 0);
    return RestoreAction | (probes.ObstaclesToBus(rows) ? 0 : MakeBusAction);
}

QString RemapDataGroupTable::Feedback() const
{
    const QList<int> rows = FindSelectedRows();
    const int obstacles = rows.size() > 1 ? probes.ObstaclesToBus(rows) : 0;
    if (!obstacles)
        return tr("Number of selected rows : %1").arg(rows.size());
    QStringList sentences;
    if (obstacles & Model::HoldsBus)
        sentences += tr("A bus can't' contain another bus.");
    if (obstacles & Model::MixedKinds)
        sentences += tr("Trigger and data probes can't be mixed in one bus.");
    if (obstacles & Model::NotAdjacent)
        sentences += tr("Bits must be adjacent to create a bus.");
    return QString("<font color='#87CDDE'>%1 : %2</font>")
        .arg(sentences.size() > 1 ? tr("Warnings") : tr("Warning"), sentences.join(' '));
}

void RemapDataGroupTable::ExecAction(RemapAction action)
{
    if (!(GetValidActions() & action))
        return;
    const QList<int> rows = FindSelectedRows();
    const int first = rows.first();
    const int count = int(rows.size());
    QStringList names;
    for (const int row : rows)
        names += probes.Name(row);
    switch (action) {
    case MakeBusAction:
        probes.MakeBus(first, count, BusName(names));
        break;
    case SplitBusAction:
        probes.SplitBuses(rows);
        break;
    case RenameAction:
        edit(probes.index(first, Model::NameColumn));
        return;
    case RestoreAction:
        probes.Restore(rows);
        break;
    }
    selectRow(first);
}

int RemapDataGroupTable::MakeBus(int firstRow, int count, const QString &name)
{
    if (!Exists(firstRow) || count < 1 || count > probes.rowCount() - firstRow)
        return RemapError::InvalidRow;
    if (const int obstacles = probes.ObstaclesToBus(RowsFrom(firstRow, count)))
        return obstacles & Model::HoldsBus ? RemapError::AlreadyInBus : RemapError::InvalidRow;
    probes.MakeBus(firstRow, count, name);
    return 0;
}

int RemapDataGroupTable::SplitBus(int row, QString &busName)
{
    if (!Exists(row))
        return RemapError::InvalidRow;
    busName = probes.Name(row);
    if (probes.Width(row) < 2)
        return RemapError::NotABus;
    probes.SplitBuses({row});
    return 0;
}

int RemapDataGroupTable::Rename(int row, const QString &name)
{
    if (!Exists(row))
        return RemapError::InvalidRow;
    probes.Rename(row, name);
    return 0;
}

int RemapDataGroupTable::Restore(int row, QString &restoredName)
{
    if (!Exists(row))
        return RemapError::InvalidRow;
    probes.Restore({row});
    restoredName = Exists(row) ? probes.Name(row) : QString(); // a damaged file has probes without bits
    return 0;
}

void RemapDataGroupTable::RestoreAll() { probes.Restore(RowsFrom(0, probes.rowCount())); }

void RemapDataGroupTable::contextMenuEvent(QContextMenuEvent *event)
{
    auto *menu = new QMenu(this);
    menu->setAttribute(Qt::WA_DeleteOnClose);
    const int valid = GetValidActions();
    for (const ActionEntry &entry : Actions()) {
        if (entry.action >= RenameAction)
            menu->addSeparator();
        menu->addAction(entry.text, this, [this, entry] { ExecAction(entry.action); })
            ->setEnabled(valid & entry.action);
    }
    menu->popup(event->globalPos());
}

void RemapDataGroupTable::keyPressEvent(QKeyEvent *event)
{
    if (event->keyCombination() == (Qt::CTRL | Qt::Key_S))
        ExecAction(SplitBusAction);
    else if (event->keyCombination() == (Qt::CTRL | Qt::Key_B))
        ExecAction(MakeBusAction);
    else
        QTableView::keyPressEvent(event);
}
