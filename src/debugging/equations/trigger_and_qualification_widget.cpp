#include "debugging/equations/trigger_and_qualification_widget.h"

#include "config/main_app_cfg_db.h"
#include "debugging/equations/dual_equation_widget.h"
#include "debugging/equations/line_edit_with_context_menu.h"
#include "debugging/panel_parts.h"
#include "foundation/widgets/zem_msg_box.h"

#include <QBoxLayout>
#include <QTabBar>
#include <QTabWidget>

TriggerAndQualificationWidget::TriggerAndQualificationWidget(QWidget *parent)
    : QWidget(parent), tabs(Named<QTabWidget>("tabWidget", this)),
      trigger(new DualEquationWidget(true, this)), qualification(new DualEquationWidget(false, this))
{
    tabs->setTabPosition(QTabWidget::West);
    tabs->setDocumentMode(true);
    tabs->tabBar()->setDrawBase(false);
    tabs->addTab(trigger, tr("Trigger"));
    tabs->addTab(qualification, tr("Qualification"));
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(tabs);
    connect(tabs, &QTabWidget::tabBarClicked, this, &TriggerAndQualificationWidget::TabBarClicked);
}

void TriggerAndQualificationWidget::SetCfg(MainAppCfgDB *cfg, int captureUnitIndex, int dataGroupIndex,
                                           CfgDBTriggerSettings *settings)
{
    canQualify =
        settings &&
        cfg->Debugged().coreInsertion.CaptureUnits()->CaptureUnitByIndex(captureUnitIndex)->CanQualify();
    trigger->SetCfg(cfg, captureUnitIndex, dataGroupIndex, settings ? settings->TriggerEquation() : nullptr);
    qualification->SetCfg(cfg, captureUnitIndex, dataGroupIndex,
                          canQualify ? settings->QualificationEquation() : nullptr);
    if (!settings)
        return; // another core may follow, and the selected tab stays

    const bool standardIp = cfg->Debugged().coreInsertion.IpType() == CfgDBCoreInsertion::StandardIp;
    if (standardIp && tabs->count() == 1) {
        tabs->addTab(qualification, tr("Qualification"));
    } else if (!standardIp && tabs->count() == 2) {
        qualification->Close();
        tabs->removeTab(QualificationTab);
    }
    // Always: a page that was disabled when it went comes back so, under a tab that looks enabled.
    tabs->setTabEnabled(QualificationTab, canQualify);
}

void TriggerAndQualificationWidget::FinishEditing()
{
    for (LineEditWithContextMenu *field : findChildren<LineEditWithContextMenu *>()) {
        if (field->isModified() || field->hasFocus())
            emit field->editingFinished();
    }
}

void TriggerAndQualificationWidget::Close()
{
    trigger->Close();
    qualification->Close();
    tabs->setCurrentIndex(TriggerTab);
}

int TriggerAndQualificationWidget::SelectTab(int index)
{
    if (index > tabs->count())
        return SelectedTab();
    if (!tabs->isTabEnabled(index)) {
        TabBarClicked(-1);
        return -1;
    }
    tabs->setCurrentIndex(index);
    return index;
}

int TriggerAndQualificationWidget::SelectedTab() const { return tabs->currentIndex(); }

void TriggerAndQualificationWidget::TabBarClicked(int index)
{
    if (!tabs->isTabEnabled(index) && !canQualify)
        ZemMsgBox::information(this, tr("Data Qualification not Available"),
                               tr("Data qualification is not available because it was not inserted in the "
                                  "ZEMBREL IP for this capture unit."));
}
