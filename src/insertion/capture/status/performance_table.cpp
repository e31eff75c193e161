#include "insertion/capture/status/performance_table.h"

#include <QHeaderView>
#include <QKeyEvent>
#include <QScopedValueRollback>

PerformanceTable::PerformanceTable(QWidget *parent) : QTableWidget(parent)
{
    setRowCount(2);
    setColumnCount(5);
    setHorizontalHeaderLabels(
        {tr("Extended sampling frequency\nLink bandwidth optimization"), "0\n0", "1\n0", "0\n1", "1\n1"});
    for (int column = 0; column < columnCount(); ++column) {
        const bool titles = column < firstConfigColumn;
        for (const int row : {MaxUserClock, MaxProbes}) {
            setItem(row, column, new QTableWidgetItem);
            item(row, column)->setTextAlignment(Qt::AlignCenter);
            item(row, column)->setFlags(titles ? Qt::NoItemFlags : Qt::ItemIsSelectable | Qt::ItemIsEnabled);
        }
    }
    item(MaxUserClock, 0)->setText(tr("Max. user clock"));
    item(MaxProbes, 0)->setText(tr("Max. probes"));
    setStyleSheet("QTableView::item:disabled { color: #c8d0d8; }");

    setSelectionBehavior(SelectColumns);
    setSelectionMode(SingleSelection);
    setTabKeyNavigation(false);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    horizontalHeader()->setSectionResizeMode(QHeaderView::Stretch);
    horizontalHeader()->setSectionResizeMode(0, QHeaderView::ResizeToContents);
    verticalHeader()->hide();
}

void PerformanceTable::SetPickedColumn(int column)
{
    const QScopedValueRollback silent(marking, true);
    pickedColumn = column;
    selectionModel()->setCurrentIndex(model()->index(0, column),
                                      QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Columns);
}

QSize PerformanceTable::sizeHint() const
{
    const int contents = horizontalHeader()->sizeHint().height() + verticalHeader()->length();
    return {480, contents + 2 * frameWidth()};
}

void PerformanceTable::selectionChanged(const QItemSelection &selected, const QItemSelection &deselected)
{
    QTableWidget::selectionChanged(selected, deselected);
    if (marking)
        return;
    const QModelIndexList cells = selected.indexes();
    if (cells.isEmpty())
        return SetPickedColumn(pickedColumn);
    emit ColumnPicked(cells.first().column());
}

bool PerformanceTable::event(QEvent *event)
{
    if (event->type() == QEvent::KeyPress && static_cast<QKeyEvent *>(event)->modifiers() != Qt::NoModifier)
        return true;
    return QTableWidget::event(event);
}

void PerformanceTable::mousePressEvent(QMouseEvent *event)
{
    if (event->modifiers() == Qt::NoModifier)
        QTableWidget::mousePressEvent(event);
}
