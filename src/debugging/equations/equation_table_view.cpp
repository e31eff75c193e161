#include "debugging/equations/equation_table_view.h"

#include <QHeaderView>

EquationTableView::EquationTableView(const EquationOperation::MayUseRange &mayUseRange, QWidget *parent)
    : QTableView(parent), mayUseRange(mayUseRange)
{
    rows.setHorizontalHeaderLabels({"", tr("Signal Name"), tr("Operation")});
    rows.horizontalHeaderItem(EnableColumn)->setToolTip(tr("Enable line"));
    setModel(&rows);
    setSelectionBehavior(SelectRows);
    setEditTriggers(NoEditTriggers);
    setTabKeyNavigation(false);
    setVerticalScrollMode(ScrollPerPixel);
    setHorizontalScrollMode(ScrollPerPixel);
    setTextElideMode(Qt::ElideLeft); // the end of a net's path tells the most
    setWordWrap(false);
    setMinimumSize(20, 20);
    verticalHeader()->hide();
    verticalHeader()->setDefaultSectionSize(fontMetrics().height() + 14); // room for the fields
    horizontalHeader()->setMinimumSectionSize(24);
    setColumnWidth(EnableColumn, 24);

    connect(&rows, &QStandardItemModel::itemChanged, this, [this](const QStandardItem *item) {
        const bool ticked = item->checkState() == Qt::Checked;
        if (item->column() == EnableColumn && ticked != conditions[item->row()]->Enable())
            EnableRow(item->row(), ticked);
    });
}

void EquationTableView::SetConditions(const QList<CfgDBEquationSignal *> &newConditions)
{
    if (newConditions != conditions) {
        // First of all: a field that loses the focus would write to its condition.
        for (EquationOperation *cell : std::as_const(cells)) {
            if (cell)
                cell->SetSignal(nullptr);
        }
        conditions.clear();
        cells.clear();
        rows.setRowCount(0);
        rows.setRowCount(int(newConditions.size()));
        conditions = newConditions;
        cells.resize(conditions.size());
        FitColumns();
    }
    for (int row = 0; row < conditions.size(); ++row)
        ShowRow(row);
    MakeVisibleCells();
}

void EquationTableView::ShowRow(int row)
{
    CfgDBEquationSignal *const condition = conditions[row];
    const Qt::CheckState tick = condition->Enable() ? Qt::Checked : Qt::Unchecked;
    if (!rows.item(row, EnableColumn)) {
        auto *box = new QStandardItem;
        box->setCheckable(true);
        box->setCheckState(tick);
        box->setToolTip(tr("Enable line"));
        rows.setItem(row, EnableColumn, box);
        rows.setItem(row, NameColumn, new QStandardItem);
    }
    rows.item(row, EnableColumn)->setCheckState(tick);
    QStandardItem *const name = rows.item(row, NameColumn);
    name->setText(condition->Ruvir()->Name());
    name->setData(condition->Enable() ? QVariant() : QColor(Qt::gray), Qt::ForegroundRole);
    if (cells[row]) {
        cells[row]->SetSignal(condition);
        cells[row]->setEnabled(condition->Enable());
    }
}

EquationOperation *EquationTableView::Cell(int row)
{
    if (cells.at(row))
        return cells[row];
    cells[row] = new EquationOperation([this] { return NrOfRanges() == 1 && mayUseRange(); }, viewport());
    ShowRow(row);
    connect(cells[row], &EquationOperation::LayoutChanged, this, &EquationTableView::FitColumns);
    setIndexWidget(rows.index(row, OperationColumn), cells[row]);
    return cells[row];
}

void EquationTableView::MakeVisibleCells()
{
    if (!isVisible())
        return;
    for (int row = std::max(rowAt(0), 0);
         row < cells.size() && rowViewportPosition(row) < viewport()->height(); ++row)
        Cell(row);
}

int EquationTableView::NrOfRanges() const
{
    return int(std::ranges::count_if(conditions, &CfgDBEquationSignal::IsRange));
}

/// The values get what they need, and the names what they need of the rest. The open diagram yields to both.
void EquationTableView::FitColumns()
{
    constexpr int leastForName = 60;
    constexpr int mostDemanded = 380; // or the window couldn't be small
    int forValues = 120;
    for (const EquationOperation *cell : std::as_const(cells)) {
        if (cell)
            forValues = std::max(forValues, cell->minimumSizeHint().width());
    }
    const int others = horizontalHeader()->length() - columnWidth(NameColumn) - columnWidth(OperationColumn);
    const int least = others + leastForName + forValues;
    setMinimumWidth(std::min(least + width() - viewport()->width(), mostDemanded));
    const int free = viewport()->width() - others;
    const int wanted = std::max(sizeHintForColumn(NameColumn), std::min(free * 2 / 5, 300));
    const int name = std::max(std::min(wanted, free - forValues), leastForName);
    setColumnWidth(NameColumn, name);
    setColumnWidth(OperationColumn, std::max(free - name, forValues));
}

void EquationTableView::resizeEvent(QResizeEvent *event)
{
    FitColumns();
    QTableView::resizeEvent(event);
}

void EquationTableView::scrollContentsBy(int dx, int dy)
{
    QTableView::scrollContentsBy(dx, dy);
    MakeVisibleCells();
}

void EquationTableView::updateGeometries()
{
    QTableView::updateGeometries();
    QMetaObject::invokeMethod(this, &EquationTableView::MakeVisibleCells, Qt::QueuedConnection);
}

/// From value to value, row by row, and then out of the table. The cells come when they are seen, so their
/// order among the window's widgets says nothing.
bool EquationTableView::focusNextPrevChild(bool next)
{
    QWidget *const current = window()->focusWidget();
    const auto own = std::ranges::find_if(
        cells, [&](const EquationOperation *cell) { return cell && cell->isAncestorOf(current); });
    int row = own != cells.end() ? int(own - cells.begin()) : next ? 0 : -1;
    for (const int step = next ? 1 : -1; row >= 0 && row < cells.size(); row += step) {
        const QList<QWidget *> fields = Cell(row)->ValueFields();
        const qsizetype field = fields.contains(current) ? fields.indexOf(current) + step
                                : next                   ? 0
                                                         : fields.size() - 1;
        if (field >= 0 && field < fields.size()) {
            scrollTo(rows.index(row, OperationColumn));
            fields[field]->setFocus(next ? Qt::TabFocusReason : Qt::BacktabFocusReason);
            return true;
        }
    }
    setFocus();
    return QTableView::focusNextPrevChild(next);
}

void EquationTableView::EnableRow(int row, bool enable)
{
    conditions[row]->SetEnable(enable);
    ShowRow(row);
    emit SignalsChanged();
}

QStringList EquationTableView::AllSignalNames() const
{
    QStringList names;
    for (const CfgDBEquationSignal *condition : conditions)
        names += condition->Ruvir()->Name();
    return names;
}

bool EquationTableView::ValidSignals(const QStringList &names, QStringList &invalid) const
{
    const QStringList known = AllSignalNames();
    invalid = names;
    invalid.removeIf([&](const QString &name) { return known.contains(name); });
    invalid.removeDuplicates();
    return invalid.isEmpty();
}

int EquationTableView::SelectSignals(const QStringList &names)
{
    QItemSelection selection;
    for (int row = 0; row < conditions.size(); ++row) {
        if (names.contains(conditions[row]->Ruvir()->Name()))
            selection.select(rows.index(row, 0), rows.index(row, 0));
    }
    selectionModel()->select(selection, QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
    return 0;
}

QList<int> EquationTableView::RowsAsSelected() const
{
    QList<int> selected;
    for (const QModelIndex &index : selectionModel()->selectedRows())
        selected += index.row();
    return selected;
}

QList<int> EquationTableView::SelectedRows() const
{
    QList<int> selected = RowsAsSelected();
    std::ranges::sort(selected);
    return selected;
}

QStringList EquationTableView::SelectedSignalNames() const
{
    QStringList names;
    for (const int row : RowsAsSelected())
        names += conditions[row]->Ruvir()->Name();
    return names;
}

void EquationTableView::EnableSelectedSignal(bool enable)
{
    for (const int row : SelectedRows())
        EnableRow(row, enable);
}

int EquationTableView::SelectedSignalEnabled(QList<bool> &enabled) const
{
    enabled.clear();
    for (const int row : RowsAsSelected())
        enabled += conditions[row]->Enable();
    return 0;
}

int EquationTableView::EditSelected(const std::function<int(EquationOperation &)> &edit)
{
    const QList<int> selected = SelectedRows();
    QList<CfgDBEquationSignal> before;
    for (const int row : selected)
        before += *conditions[row];
    for (const int row : selected) {
        if (const int result = edit(*Cell(row))) {
            for (qsizetype i = 0; i < selected.size(); ++i) {
                *conditions[selected[i]] = before[i];
                ShowRow(selected[i]);
            }
            return result;
        }
    }
    return 0;
}

int EquationTableView::SetOperation(const QString &operation, const QString &value1, const QString &value2)
{
    const bool range = std::ranges::any_of(triggerOperations, [&](const TriggerOperationRow &row) {
        return row.IsRange() && row.symbol == operation.trimmed();
    });
    if (range && value2.isEmpty())
        return -1;
    return EditSelected([&](EquationOperation &cell) {
        int result = cell.SetOperation(operation);
        if (result == 0)
            result = cell.SetValue(0, value1);
        return result == 0 && range ? cell.SetValue(1, value2) : result;
    });
}

int EquationTableView::SetSignalsRadix(TriggerRadix radix1, std::optional<TriggerRadix> radix2)
{
    return EditSelected([&](EquationOperation &cell) {
        const int result = cell.SetRadix(0, radix1);
        const bool both = cell.IsRange() || radix2;
        return result == 0 && both ? cell.SetRadix(1, radix2.value_or(radix1)) : result;
    });
}

/// An entry in quotes for each selected row. It has a part for each value that counts.
QString
EquationTableView::DescribeSelected(const std::function<QString(const EquationOperation &, int which)> &part)
{
    QStringList entries;
    for (const int row : SelectedRows()) {
        const EquationOperation &cell = *Cell(row);
        QString entry = part(cell, 0);
        if (cell.IsRange() && conditions[row]->Ruvir()->Width() > 1)
            entry += ", " + part(cell, 1);
        entries += '"' + entry + '"';
    }
    return entries.join(", ");
}

void EquationTableView::Operation(QString &text)
{
    text = DescribeSelected([](const EquationOperation &cell, int which) {
        return which == 0 ? cell.Operation() + ", " + cell.Value(0) : cell.Value(1);
    });
}

void EquationTableView::SignalsRadix(QString &text)
{
    text = DescribeSelected(
        [](const EquationOperation &cell, int which) { return RowOf(cell.Radix(which)).word; });
}
