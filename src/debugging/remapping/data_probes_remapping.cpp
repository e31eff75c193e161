#include "debugging/remapping/data_probes_remapping.h"

#include "config/main_app_cfg_db.h"
#include "debugging/panel_parts.h"
#include "debugging/remapping/remap_capture_unit.h"
#include "debugging/remapping/remap_cfg_file.h"
#include "debugging/remapping/remap_data_group_table.h"
#include "debugging/remapping/remap_errors.h"
#include "foundation/post_work.h"
#include "foundation/widgets/zem_msg_box.h"

#include <QBoxLayout>
#include <QFileDialog>
#include <QKeyEvent>
#include <QLabel>
#include <QPointer>
#include <QPushButton>
#include <QTabWidget>

DataProbesRemapping::DataProbesRemapping(MainAppCfgDB *project, QWidget *parent)
    : KeySafeDialog(parent),
      project(project), copy{project->States().Debugged(), project->FlowType() == MainAppCfgDB::Netlist},
      tabs(Named<QTabWidget>("remapTab_widget", this)), feedback(Named<QLabel>("userFeedback_label", this))
{
    setWindowTitle(tr("Data Probes Remapping"));
    setMinimumSize(700, 500);
    resize(834, 500);
    feedback->setText(tr("Select one or more probes, to make busses, split busses or rename probes."));
    feedback->setTextFormat(Qt::RichText);
    feedback->setWordWrap(true);
    auto *layout = new QVBoxLayout(this);
    layout->addWidget(tabs, 1);
    layout->addWidget(feedback);
    layout->addLayout(MakeButtons());

    for (int i = 0; i < CaptureUnits().NrOfCaptureUnits(); ++i) {
        auto *tab = new RemapCaptureUnit(copy, i, tabs);
        tabs->addTab(tab, CaptureUnits().CaptureUnitByIndex(i)->Name());
        connect(tab, &RemapCaptureUnit::SelectionChanged, this, &DataProbesRemapping::ShowSelection);
    }
    connect(this, &QDialog::accepted, this, &DataProbesRemapping::UpdateCfgDB);
}

DataProbesRemapping::~DataProbesRemapping()
{
    for (const RemapCaptureUnit *tab : findChildren<RemapCaptureUnit *>())
        tab->disconnect(this);
    delete tabs; // before the copy that they show
}

QLayout *DataProbesRemapping::MakeButtons()
{
    auto *row = new QHBoxLayout;
    const auto add = [&](const char *name, const QString &text, const QString &toolTip, auto clicked) {
        auto *button = Named<QPushButton>(name, this, text);
        button->setToolTip(toolTip);
        button->setAutoDefault(false); // Return ends the typing of a name, not the dialog
        connect(button, &QPushButton::clicked, this, clicked);
        row->addWidget(button);
        return button;
    };
    for (const RemapDataGroupTable::ActionEntry &entry : RemapDataGroupTable::Actions()) {
        actionButtons[entry.action] = add(entry.buttonName, entry.text, entry.toolTip, [this, entry] {
            CurrentDataGroupTable()->ExecAction(entry.action);
        });
        actionButtons[entry.action]->setEnabled(false);
    }
    row->addStretch();
    add("readCfg_pushButton", tr("Read Cfg"), tr("Import configuration from csv file."),
        &DataProbesRemapping::AskForCfgFile);
    row->addStretch();
    add("cancel_pushButton", tr("Cancel"), tr("Cancel"), &QDialog::reject)->setFocus();
    add("done_pushButton", tr("Done"), tr("Done"), &QDialog::accept);
    return row;
}

RemapCaptureUnit *DataProbesRemapping::CurrentTab() const
{
    return static_cast<RemapCaptureUnit *>(tabs->currentWidget());
}

void DataProbesRemapping::SetCaptureUnit(int index) { tabs->setCurrentIndex(index); }

void DataProbesRemapping::SetdataGroup(int index)
{
    if (CurrentTab())
        CurrentTab()->SelectDataGroup(index);
}

const CfgDBCaptureUnit *DataProbesRemapping::CurrentCaptureUnit()
{
    return CaptureUnits().CaptureUnitByIndex(tabs->currentIndex());
}

QString DataProbesRemapping::CurrentDataGroupName() const
{
    return CurrentTab() ? CurrentTab()->CurrentDataGroupName() : QString();
}

RemapDataGroupTable *DataProbesRemapping::CurrentDataGroupTable() const
{
    return CurrentTab() ? CurrentTab()->CurrentDataGroupTable() : nullptr;
}

void DataProbesRemapping::ShowSelection()
{
    const RemapDataGroupTable *table = CurrentDataGroupTable();
    const int valid = table ? table->GetValidActions() : 0;
    for (const auto [action, button] : actionButtons.asKeyValueRange())
        button->setEnabled(valid & action);
    hasSelected = hasSelected || valid;
    if (hasSelected)
        feedback->setText(table ? table->Feedback() : QString());
}

int DataProbesRemapping::Edit(const std::function<int(RemapDataGroupTable &)> &edit) const
{
    if (RemapDataGroupTable *table = CurrentDataGroupTable())
        return edit(*table);
    return CurrentTab() ? RemapError::NoDataGroup : RemapError::NoCaptureUnit;
}

ZemRes DataProbesRemapping::ReadCfgFile(const QString &path)
{
    RemapCfgFile file;
    const ZemRes read = file.ReadCfgFile(path);
    return read.HasError() ? read : file.Exec(*this);
}

void DataProbesRemapping::AskForCfgFile()
{
    auto *chooser =
        new QFileDialog(this, tr("Open Probes Configuration File"), {},
                        tr("Probes configuration files (*%1)").arg(".pcf") + tr(";;All files (*)"));
    chooser->setFileMode(QFileDialog::ExistingFile);
    chooser->setAttribute(Qt::WA_DeleteOnClose);
    connect(chooser, &QFileDialog::fileSelected, this, [this](const QString &path) {
        PostWork(this, [=, this] { // when it has closed
            if (ZemRes result = ReadCfgFile(path); result.HasError())
                emit ZemLog(result.getErrMsgs(true), LogMessage::Error, true);
        });
    });
    chooser->open();
}

void DataProbesRemapping::UpdateCfgDB()
{
    const CfgDBDesignDebugging &debugging = *project->DesignDebugging();
    const auto before = debugging.Conditions();
    project->UpdateProbes(copy);
    const auto after = debugging.Conditions();
    emit ProbesChanged();
    for (const auto &[condition, name] : before.asKeyValueRange()) {
        if (!after.contains(condition))
            emit ZemLog(tr("The condition on %1 was removed, since this probe has gone.").arg(name),
                        LogMessage::Warning, false);
    }
}

void DataProbesRemapping::keyPressEvent(QKeyEvent *event)
{
    if (event->key() != Qt::Key_Escape)
        return QDialog::keyPressEvent(event);
    const QPointer self(this);
    if (ZemMsgBox::question(this, tr("Are you sure you want to close the window?")) == ZemMsgBox::Yes && self)
        reject();
}
