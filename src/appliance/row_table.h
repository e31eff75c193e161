#pragma once

#include "foundation/widgets/zem_table_widget.h"

// The tables of the appliance's windows: one row a thing, of which the user selects one and edits none.

struct RowTableColumn {
    QString title;
    int width; // the least, in pixels
    bool fixed = false;
};

ZemTableWidget *RowTable(QWidget *parent, const char *name, const QList<RowTableColumn> &columns);

/// From the first column on.
void SetTexts(ZemTableWidget &table, int row, const QStringList &texts);

/// None for a row that the table doesn't have. The view doesn't scroll when it is selected already.
void SelectRow(ZemTableWidget &table, int row);

enum class Lamp { Green, Orange, Red, Error };
QPixmap LampPicture(Lamp lamp);
void SetLamp(ZemTableWidget &table, int row, int column, Lamp lamp);
inline Lamp GreenIf(bool good) { return good ? Lamp::Green : Lamp::Red; }

/// In the last column. It stands for the row's menu.
void SetGear(ZemTableWidget &table, int row);
