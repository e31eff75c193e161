#include "debugging/equations/other_capture_units_dialog.h"

#include "config/captureunits/cfg_db_capture_units.h"
#include "debugging/panel_parts.h"
#include "foundation/widgets/dialog_buttons.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QHeaderView>
#include <QTableWidget>

namespace
{
using Masks = OtherCaptureUnitsDialog::Masks;
enum Column { Number, Name, Enable, Invert, CommonClock, ColumnCount };
constexpr std::pair<Column, int Masks::*> maskColumns[] = {
    {Enable, &Masks::use}, {Invert, &Masks::invert}, {CommonClock, &Masks::commonClock}};
} // namespace

OtherCaptureUnitsDialog::OtherCaptureUnitsDialog(const CfgDBCaptureUnits &units, int ownIndex,
                                                 const Masks &masks, QWidget *parent)
    : QDialog(parent), table(Named<QTableWidget>("tableView", this, 0, ColumnCount))
{
    setObjectName("OtherCaptureUnitsDialog");
    setWindowTitle(tr("Triggers From Other Capture Units"));
    resize(650, 300);
    table->setHorizontalHeaderLabels(
        {tr("CU"), tr("Capture Unit Name"), tr("Enable"), tr("Invert"), tr("Common Clock")});
    table->horizontalHeaderItem(Number)->setToolTip(tr("Capture Unit"));
    table->horizontalHeader()->setDefaultSectionSize(106);
    table->horizontalHeader()->setSectionResizeMode(Name, QHeaderView::Stretch);
    table->setColumnWidth(Number, 40);
    table->verticalHeader()->hide();
    table->setSelectionMode(QAbstractItemView::NoSelection);
    table->setEditTriggers(QAbstractItemView::NoEditTriggers);
    table->setFocusPolicy(Qt::NoFocus);
    for (int i = 0; i < units.NrOfCaptureUnits(); ++i) {
        if (i != ownIndex)
            AppendRow(i, units.CaptureUnitByIndex(i)->Name(), masks);
    }

    auto *layout = new QVBoxLayout(this);
    layout->addWidget(table);
    layout->addLayout(DialogButtons(this, "done_pushButton", tr("Done")));
}

void OtherCaptureUnitsDialog::AppendRow(int unitIndex, const QString &name, const Masks &masks)
{
    const int row = table->rowCount();
    unitOfRow += unitIndex;
    table->insertRow(row);
    table->setItem(row, Number, new QTableWidgetItem(QString::number(unitIndex + 1)));
    table->item(row, Number)->setTextAlignment(Qt::AlignCenter);
    table->setItem(row, Name, new QTableWidgetItem(name));
    for (const auto &[column, mask] : maskColumns) {
        auto *cell = Named<QWidget>("table_cell", table);
        auto *box = new QCheckBox(cell);
        box->setChecked(masks.*mask & Bit(unitIndex));
        auto *centred = new QHBoxLayout(cell);
        centred->setContentsMargins({});
        centred->addWidget(box, 0, Qt::AlignCenter);
        table->setCellWidget(row, column, cell);
    }
}

Masks OtherCaptureUnitsDialog::Chosen() const
{
    Masks masks;
    for (int row = 0; row < unitOfRow.size(); ++row) {
        for (const auto &[column, mask] : maskColumns) {
            if (table->cellWidget(row, column)->findChild<QCheckBox *>()->isChecked())
                masks.*mask |= Bit(unitOfRow[row]);
        }
    }
    return masks;
}
