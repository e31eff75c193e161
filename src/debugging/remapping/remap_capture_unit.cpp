#include "debugging/remapping/remap_capture_unit.h"

#include "debugging/panel_parts.h"
#include "debugging/remapping/edited_probes.h"
#include "debugging/remapping/remap_data_group_table.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QGroupBox>
#include <QStackedLayout>

RemapCaptureUnit::RemapCaptureUnit(EditedProbes &cfg, int captureUnitIndex, QWidget *parent)
    : QWidget(parent), cfg(cfg), unitIndex(captureUnitIndex), stack(new QStackedLayout)
{
    auto *box = Named<QGroupBox>("probesRemapping_groupBox", this, tr("Data Group Probes Remapping"));
    dataGroup = Named<QComboBox>("dataGroup_comboBox", box);
    dataGroup->setMinimumWidth(220);
    const CfgDBCaptureUnit &unit = *cfg.coreInsertion.CaptureUnits()->CaptureUnitByIndex(unitIndex);
    for (int i = 0; i < unit.NrOfDataGroups(); ++i)
        dataGroup->addItem(unit.DataGroupByIndex(i)->Name());
    tables.resize(unit.NrOfDataGroups());

    auto *contents = new QVBoxLayout(box);
    contents->addWidget(dataGroup, 0, Qt::AlignLeft);
    contents->addLayout(stack, 1);
    (new QVBoxLayout(this))->addWidget(box);
    connect(dataGroup, &QComboBox::currentIndexChanged, this, &RemapCaptureUnit::ShowTable);
}

void RemapCaptureUnit::SelectDataGroup(int index)
{
    if (index >= 0 && index < tables.size())
        dataGroup->setCurrentIndex(index);
}

QString RemapCaptureUnit::CurrentDataGroupName() const { return dataGroup->currentText(); }

RemapDataGroupTable *RemapCaptureUnit::CurrentDataGroupTable()
{
    const int index = dataGroup->currentIndex();
    if (index >= 0 && !tables[index]) {
        auto *table = tables[index] = new RemapDataGroupTable(cfg, unitIndex, index, this);
        stack->addWidget(table);
        connect(table, &RemapDataGroupTable::SelectionChanged, this, &RemapCaptureUnit::SelectionChanged);
    }
    return tables.value(index);
}

void RemapCaptureUnit::showEvent(QShowEvent *) { ShowTable(); }

void RemapCaptureUnit::ShowTable()
{
    if (RemapDataGroupTable *table = CurrentDataGroupTable())
        stack->setCurrentWidget(table);
    emit SelectionChanged();
}
