#include "debugging/remapping/data_group_selection_widget.h"

#include "config/main_app_cfg_db.h"
#include "debugging/panel_parts.h"
#include "debugging/remapping/data_probes_remapping.h"
#include "debugging/remapping/remap_data_group_table.h"
#include "debugging/remapping/remap_errors.h"
#include "foundation/widgets/draggable_label.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QPushButton>

static ZemRes UnknownDataGroup(const QString &name)
{
    return RemapError::Failure(RemapError::UnknownDataGroup, QString("Data group '%1' not found").arg(name));
}

DataGroupSelectionWidget::DataGroupSelectionWidget(QWidget *parent)
    : QWidget(parent), dataGroup(Named<QComboBox>("dataGroup_comboBox", this)),
      editProbes(Named<QPushButton>("editProbes_pushButton", this, tr("Edit Probes")))
{
    const PanelFrame frame(this, tr("Data Group Selection"));
    frame.title->setToolTip(tr("Select the data group to capture from."));
    auto *picture = Named<QLabel>("mux_label", this);
    picture->setPixmap(QIcon(":/images/data groups/mux-4-input.png").pixmap(26));
    dataGroup->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    auto *row = new QHBoxLayout;
    row->setContentsMargins(6, 4, 6, 4);
    row->setSpacing(6);
    row->addWidget(picture);
    row->addWidget(dataGroup, 1);
    row->addWidget(editProbes);
    frame.contents->addLayout(row);

    connect(dataGroup, &QComboBox::currentIndexChanged, this, &DataGroupSelectionWidget::DataGroupChanged);
    connect(editProbes, &QPushButton::clicked, this, &DataGroupSelectionWidget::EditProbes);
}

void DataGroupSelectionWidget::SetCfg(MainAppCfgDB *project, int captureUnitIndex)
{
    cfg = project;
    unitIndex = captureUnitIndex;
    const CfgDBCaptureUnit *unit =
        cfg ? cfg->Debugged().coreInsertion.CaptureUnits()->CaptureUnitByIndex(unitIndex) : nullptr;
    if (std::exchange(captureUnit, unit) != unit && dialog)
        dialog->reject(); // its copy is that of another project

    const QSignalBlocker quiet(dataGroup);
    const int count = unit ? unit->NrOfDataGroups() : 0;
    while (dataGroup->count() > count)
        dataGroup->removeItem(count);
    for (int i = 0; i < count; ++i) {
        const QString name = unit->DataGroupByIndex(i)->Name();
        if (i == dataGroup->count())
            dataGroup->addItem(name);
        else
            dataGroup->setItemText(i, name);
    }
    if (unit)
        dataGroup->setCurrentIndex(
            cfg->DesignDebugging()->CaptureUnitSettingsByIndex(unitIndex)->DataGroup());
    editProbes->setVisible(unit && cfg->FlowType() == MainAppCfgDB::Rtl);
}

int DataGroupSelectionWidget::SetDataGroup(const QString &name)
{
    const int index = dataGroup->findText(name);
    if (index >= 0)
        dataGroup->setCurrentIndex(index);
    return index >= 0 ? 0 : -1;
}

QString DataGroupSelectionWidget::DataGroup() const { return dataGroup->currentText(); }

void DataGroupSelectionWidget::Prepare(DataProbesRemapping &remapping, int unit, int group)
{
    remapping.SetCaptureUnit(unit);
    remapping.SetdataGroup(group);
    connect(&remapping, &DataProbesRemapping::ProbesChanged, this, &DataGroupSelectionWidget::ProbesChanged);
    connect(&remapping, &DataProbesRemapping::ZemLog, this, &DataGroupSelectionWidget::ZemLog);
}

void DataGroupSelectionWidget::EditProbes()
{
    delete dialog; // the last one stays until now: a box of its own may have been open when it was closed
    dialog = new DataProbesRemapping(cfg, this);
    Prepare(*dialog, unitIndex, dataGroup->currentIndex());
    connect(dialog, &QDialog::finished, this, &DataGroupSelectionWidget::EditingOver);
    dialog->open();
}

bool DataGroupSelectionWidget::IsEditing() const { return dialog && !dialog->isHidden(); }

int DataGroupSelectionWidget::EditSelectedGroup(const std::function<int(RemapDataGroupTable &)> &edit)
{
    if (!captureUnit)
        return RemapError::NoCaptureUnit;
    DataProbesRemapping remapping(cfg);
    Prepare(remapping, unitIndex, dataGroup->currentIndex());
    const int result = remapping.Edit(edit);
    if (result == 0)
        remapping.UpdateCfgDB();
    return result;
}

int DataGroupSelectionWidget::MakeBus(int firstRow, int count, const QString &name, QString &busName)
{
    busName = name;
    return EditSelectedGroup(
        [&](RemapDataGroupTable &table) { return table.MakeBus(firstRow, count, name); });
}

int DataGroupSelectionWidget::SplitBus(int row, QString &busName)
{
    return EditSelectedGroup([&](RemapDataGroupTable &table) { return table.SplitBus(row, busName); });
}

int DataGroupSelectionWidget::Rename(int row, const QString &name)
{
    return EditSelectedGroup([&](RemapDataGroupTable &table) { return table.Rename(row, name); });
}

int DataGroupSelectionWidget::Restore(int row, QString &restoredName)
{
    return EditSelectedGroup([&](RemapDataGroupTable &table) { return table.Restore(row, restoredName); });
}

ZemRes DataGroupSelectionWidget::RunFile(const QString &file, int unit, int group)
{
    if (!captureUnit)
        return RemapError::Failure(RemapError::NoCaptureUnit,
                                   RemapError::Text(RemapError::NoCaptureUnit, false));
    DataProbesRemapping remapping(cfg);
    Prepare(remapping, unit, group);
    const ZemRes result = remapping.ReadCfgFile(file);
    if (!result.HasError())
        remapping.UpdateCfgDB();
    return result;
}

ZemRes DataGroupSelectionWidget::RenameProbes(const QString &dataGroupName, const QString &file)
{
    if (SetDataGroup(dataGroupName) != 0)
        return UnknownDataGroup(dataGroupName);
    return RunFile(file, unitIndex, dataGroup->currentIndex());
}

ZemRes DataGroupSelectionWidget::RenameProjectProbes(const QString &file) { return RunFile(file, 0, 0); }

ZemRes DataGroupSelectionWidget::GetProbes(const QString &dataGroupName, QString &text) const
{
    text.clear();
    const int index = captureUnit ? captureUnit->DataGroupIndex(dataGroupName) : -1;
    if (index < 0)
        return UnknownDataGroup(dataGroupName);
    text = "Name,Width,Offset\n";
    int offset = 0;
    for (const CfgDBCaptureUnitSignal *signal : captureUnit->DataGroupByIndex(index)->AllProbes()) {
        text += signal->Ruvir()->Name() + QString(",%1,%2\n").arg(signal->Ruvir()->Width()).arg(offset);
        offset += signal->Ruvir()->Width();
    }
    return {};
}
