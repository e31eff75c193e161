#include "appliance/row_table.h"

#include "foundation/widgets/look.h"

ZemTableWidget *RowTable(QWidget *parent, const char *name, const QList<RowTableColumn> &columns)
{
    auto *table = new ZemTableWidget(parent);
    table->setObjectName(name);
    table->setSelectionMode(QAbstractItemView::SingleSelection);
    table->setSelectionBehavior(QAbstractItemView::SelectRows);
    table->setEditTriggers(QAbstractItemView::NoEditTriggers);
    table->setWordWrap(false);
    table->verticalHeader()->hide();
    table->setColumnCount(int(columns.size()));
    for (int i = 0; i < columns.size(); ++i) {
        table->setHorizontalHeaderItem(i, new QTableWidgetItem(columns[i].title));
        const int titleWidth = table->fontMetrics().horizontalAdvance(columns[i].title) + 14;
        table->SetColumnProperty(i, {qMax(columns[i].width, titleWidth), columns[i].fixed});
    }
    return table;
}

void SetTexts(ZemTableWidget &table, int row, const QStringList &texts)
{
    for (int column = 0; column < texts.size(); ++column)
        table.SetText(row, column, texts[column]);
}

void SelectRow(ZemTableWidget &table, int row)
{
    if (table.currentRow() != row || !table.selectionModel()->hasSelection())
        table.setCurrentCell(row, 0, QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
}

QPixmap LampPicture(Lamp lamp)
{
    static const char *const pictures[] = {
        ":/ZemBaseIcons/resources/icons/circle-32-green.png",
        ":/ZemBaseIcons/resources/icons/circle-32-orange.png",
        ":/ZemBaseIcons/resources/icons/circle-32-red.png",
        ":/icons/error-32.png",
    };
    return Picture(pictures[int(lamp)]);
}

void SetLamp(ZemTableWidget &table, int row, int column, Lamp lamp)
{
    table.SetPixmap(row, column, LampPicture(lamp), 0.5);
}

void SetGear(ZemTableWidget &table, int row)
{
    table.SetPixmap(row, table.columnCount() - 1, Picture(":/ZemBaseIcons/resources/icons/gear.png"), 0.75);
}
