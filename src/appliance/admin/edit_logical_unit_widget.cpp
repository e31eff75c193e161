#include "appliance/admin/edit_logical_unit_widget.h"

#include "appliance/form_parts.h"
#include "applianceclient/records/vt_cfg_logical_unit.h"
#include "foundation/widgets/notes_edit.h"
#include "foundation/widgets/zem_toggle_switch.h"

#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>

static constexpr int laneCount = 4;

EditLogicalUnitWidget::EditLogicalUnitWidget(QWidget *parent)
    : QGroupBox(tr("Logical Unit"), parent), uuid_label(PlainLabel(this, "uuid_label", "-")),
      name_lineEdit(Named(new QLineEdit(this), "name_lineEdit")),
      memory_label(PlainLabel(this, "memory_label", "-")), slot_label(PlainLabel(this, "slot_label", "-")),
      connector_label(PlainLabel(this, "connector_label", "-"))
{
    auto *lanes = new QHBoxLayout;
    for (int lane = 0; lane < laneCount; ++lane) {
        laneSwitches += Named(new ZemToggleSwitch(this), QString("transceiver%1_pushButton").arg(lane));
        lanes->addWidget(new QLabel(QString::number(lane + 1), this));
        lanes->addWidget(laneSwitches.last());
        lanes->addStretch();
    }
    notes_textEdit = Named(new NotesEdit(this), "notes_textEdit");
    notes_textEdit->setTabChangesFocus(true);

    auto *form = new QFormLayout(this);
    form->addRow(tr("UUID"), uuid_label);
    form->addRow(tr("Name"), name_lineEdit);
    form->addRow(tr("Memory"), memory_label);
    form->addRow(tr("Slot"), slot_label);
    form->addRow(tr("Connector"), connector_label);
    form->addRow(tr("Transceivers"), lanes);
    form->addRow(tr("Notes"), notes_textEdit);
}

void EditLogicalUnitWidget::PopulateWidget(const VtCfgLogicalUnit &unit)
{
    const QList<VtCfgLogicalUnit::ConnectorId> connectors = unit.getConnectorIds();
    uuid_label->setText(QString::number(unit.getUuid()));
    name_lineEdit->setText(unit.getName());
    memory_label->setText(QString::number(unit.getMemory()));
    slot_label->setText(connectors.isEmpty() ? "-" : QString::number(connectors[0].slotNr));
    connector_label->setText(connectors.isEmpty() ? "-" : QString::number(connectors[0].connectorNr));
    for (int lane = 0; lane < laneCount; ++lane)
        laneSwitches[lane]->setChecked(unit.getUsedLanes().contains(lane));
    notes_textEdit->setPlainText(unit.getNotes());
}

void EditLogicalUnitWidget::UpdateConfiguration(VtCfgLogicalUnit &unit) const
{
    QList<quint8> lanes;
    for (int lane = 0; lane < laneCount; ++lane)
        if (laneSwitches[lane]->isChecked())
            lanes += quint8(lane);
    unit.setName(name_lineEdit->text());
    unit.setNotes(notes_textEdit->toPlainText());
    unit.setUsedLanes(lanes);
}
