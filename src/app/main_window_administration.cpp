#include "app/main_window.h"
#include "appliance/admin/admin_connection_dialog.h"
#include "appliance/issue_cmd.h"
#include "appliance/linktest/link_diagnostics_dialog.h"
#include "appliance/recovery/emergency_dialog.h"
#include "appliance/remotefiles/remote_file_browser_ui.h"
#include "applianceclient/engine/vt_cmd_handler_main_gui_worker.h"
#include "applianceclient/vantel_client.h"
#include "foundation/widgets/zem_log_widget.h"

// The windows in which an appliance is administered, recovered and tested. The program's menus offer none.

void MainWindow::on_action_Settings_triggered()
{
    VantelClientIntf *const vantelIntf = &neighbours.vantelIntf;
    AdminConnectionDialog dialog(vantelIntf->getVantelClient(), this);
    connect(&dialog, &AdminConnectionDialog::VtCmdSignal, vantelIntf, &VantelClientIntf::VtCmdSlot);
    connect(&dialog, &AdminConnectionDialog::Log, logWidget, &ZemLogWidget::Log);
    neighbours.cmdHandlerUi.setAdminConnectionDialog(&dialog);
    dialog.exec();
    neighbours.cmdHandlerUi.setAdminConnectionDialog(nullptr);
}

void MainWindow::on_action_Browse_Remote_Files_triggered()
{
    VantelClient *const client = neighbours.vantelIntf.getVantelClient();
    VtCfgLink *const link = client->CurrentLink();
    if (!link)
        return;
    VtCmdHandlerMainGuiWorker relay(client, link); // another appliance may be used meanwhile
    RemoteFileBrowserDialog dialog(PeerName(link), this);
    connect(&dialog, &RemoteFileBrowserDialog::VtCmdSignal, &relay, &VtCmdHandlerMainGuiWorker::VtCmdSlot);
    dialog.exec();
}

void MainWindow::on_action_Emergency_triggered()
{
    VantelClientIntf *const vantelIntf = &neighbours.vantelIntf;
    EmergencyDialog dialog(vantelIntf->getVantelClient(), this);
    connect(&dialog, &EmergencyDialog::VtCmdSignal, vantelIntf, &VantelClientIntf::VtCmdSlot);
    connect(&dialog, &EmergencyDialog::Log, logWidget, &ZemLogWidget::Log);
    neighbours.cmdHandlerUi.setEmergencyDialog(&dialog);
    dialog.exec();
    neighbours.cmdHandlerUi.setEmergencyDialog(nullptr);
}

void MainWindow::StartIbertIfNeeded()
{
    VtCfgLink *const link = neighbours.vantelConnection.ProjectLink();
    const VtCfgLogicalUnit *const unit = UsedLogicalUnit();
    if (!unit || !link->getSessionConnectedForIbert() || closingProject ||
        findChild<LinkDiagnosticsDialog *>())
        return;

    const AdvancedTransceiverSettings &settings =
        *cfg.Debugged().coreInsertion.LinkSettings()->DownstreamSettings()->AdvancedSettings();
    const QList<int> swings = settings.GetTxDiffCtrlValues();
    LinkDiagnosticsDialog dialog(link, link->HeldSession(), unit->getUsedLanes(),
                                 {swings.begin(), swings.end()}, quint32(settings.TxDiffCtrlDefault()), this);
    connect(&dialog, &LinkDiagnosticsDialog::VtCmdSignal, &neighbours.vantelIntf,
            &VantelClientIntf::VtCmdSlot, Qt::DirectConnection);
    connect(&dialog, &LinkDiagnosticsDialog::Log, &neighbours.vantelIntf, &VantelIntf::Log);
    dialog.exec();
}
