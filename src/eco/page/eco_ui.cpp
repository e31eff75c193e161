#include "eco/page/eco_ui.h"

#include "eco/browser/eco_design_browser_widget.h"
#include "eco/page/eco_table_widget.h"
#include "eco/page/eco_tasks_dialog.h"
#include "foundation/widgets/zem_msg_box.h"
#include "vendortool/links/vivado_intf.h"

#include <QComboBox>
#include <QKeyEvent>

EcoUi::EcoUi(QWidget *parent) : QWidget(parent)
{
    BuildForm();
    connect(&eco, &Eco::Log, this, &EcoUi::Log);
    connect(&eco, &Eco::CfgUpdated, this, &EcoUi::CfgUpdated);
    connect(&eco, &Eco::Busy, this, [this](bool busy) {
        Spin(ecoSpinner, busy);
        setEnabled(!busy);
        emit Busy(busy);
    });
    connect(ecoTable, &EcoTableWidget::EcoEvent, this, &EcoUi::EcoEvent);
    connect(browser, &EcoDesignBrowserWidget::Log, this, &EcoUi::Log);
    connect(browser, &EcoDesignBrowserWidget::BackgroundRefreshDone, this, &EcoUi::Refresh);
}

void EcoUi::SetCfg(MainAppCfgDB *project)
{
    cfg = project;
    eco.SetCfg(project);
}

void EcoUi::SetVivadoIntf(VivadoIntf *link)
{
    vivadoIntf = link;
    eco.SetVivadoIntf(link);
    browser->SetVivadoIntf(link);
}

void EcoUi::Init()
{
    jobs.Add([this] { Prepare(); });
}

void EcoUi::Reset()
{
    eco.Reset();
    browser->ShowVivadoNotConnected();
    UpdateLists();
}

void EcoUi::UpdateCfg()
{
    jobs.Add([this] {
        if (isVisible() && eco.getEcoRef().getIsInitialised() && !eco.RefIsCurrent())
            Prepare();
    });
}

void EcoUi::EcoEvent(EcoOperation operation)
{
    if (operation.captureUnit == -1)
        operation.captureUnit = captureUnits->currentIndex();
    if (operation.dataGroup == -1)
        operation.dataGroup = dataGroups->currentIndex();
    if (!eco.HandleOperation(operation).HasError())
        ecoTable->ShowProbes(
            eco.getEcoItems().GetProbes(captureUnits->currentIndex(), dataGroups->currentIndex()));
}

void EcoUi::keyPressEvent(QKeyEvent *event)
{
    if (event->matches(QKeySequence::SelectAll))
        ecoTable->SelectAllNets();
    else
        QWidget::keyPressEvent(event);
}

void EcoUi::Prepare()
{
    if (!cfg)
        return;
    ShowOptions();
    if (eco.RefIsCurrent())
        return;
    eco.MakeRefFromCfg();
    UpdateLists();
    Refresh(ValidVivadoLink());
}

void EcoUi::Refresh(bool vivadoConnected)
{
    if (!vivadoConnected || !eco.getEcoRef().getIsInitialised())
        return browser->ShowVivadoNotConnected();
    LockEdits(true); // the tables may soon show another core
    browser->ShowTreeWidget();
    UpdateSourceFromNetlist();
    LockEdits(false);
    eco.CheckIpEcoCompatibility();
}

void EcoUi::UpdateSourceFromNetlist()
{
    Spin(browserSpinner, true);
    eco.UpdateRefFromNetlist();
    Spin(browserSpinner, false);
    UpdateLists(); // the design may have another core
}

void EcoUi::RunEco()
{
    if (!cfg || !ValidVivadoLink() || eco.CheckRefIsRead().HasError())
        return;
    OfferToGround();
    const auto confirm = [this](const EcoTasks &tasks) {
        return EcoTasksDialog(tasks, eco.getEcoItems(), this).exec() == QDialog::Accepted;
    };
    bool recorded = false;
    eco.Run(confirm, recorded);
    if (!recorded || !eco.getEcoRef().getIsInitialised())
        return UpdateTables(); // dragged nets may have got the design's names
    eco.MakeRefFromCfg();
    UpdateLists();
    UpdateSourceFromNetlist();
}

bool EcoUi::ValidVivadoLink()
{
    if (!vivadoIntf || !vivadoIntf->LinkIsUp(true))
        return false;
    bool open = false;
    if (!vivadoIntf->DoJob([&] { open = vivadoIntf->IsImplementationOpen(false); }))
        return false;
    if (!open && vivadoIntf->IsLinked()) { // else the link has told why
        browser->ShowVivadoNotConnected();
        ZemMsgBox::critical(this, tr("No implementation run found in Vivado.\n"
                                     "Please open a implemented design or a design checkpoint."));
    }
    return open;
}

/// After a No, the engine's checks stop the run.
void EcoUi::OfferToGround()
{
    if (!eco.getEcoItems().AllNetsConnected() &&
        ZemMsgBox::question(this, tr("Some probes are not connected to any nets in the 'ECO Result' table.\n"
                                     "Do you want these nets to be automatically connected to ground and "
                                     "proceed with the ECO flow?")) == ZemMsgBox::Yes)
        EcoEvent({EcoOperation::ConnectPendingNets});
}
