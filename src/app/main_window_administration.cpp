#include "app/main_window.h"
#include "appliance/admin/admin_connection_dialog.h"
#include "appliance/linktest/link_diagnostics_dialog.h"
#include "appliance/recovery/emergency_dialog.h"
#include "appliance/remotefiles/remote_file_browser_ui.h"
#include "applianceclient/vantel_client.h"
#include "foundation/widgets/zem_log_widget.h"

// The windows in which an appliance is administered, recovered and tested. The program's menus offer none.

void MainWindow::on_action_Settings_triggered()
{
    AdminConnectionDialog dialog(neighbours.vantelIntf.getVantelClient(), this);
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
    RemoteFileBrowserDialog(client->Emitter(), link, this).exec();
}

void MainWindow::on_action_Emergency_triggered()
{
    EmergencyDialog dialog(neighbours.vantelIntf.getVantelClient(), this);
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
    LinkDiagnosticsDialog dialog(neighbours.vantelIntf.getVantelClient()->Emitter(), link,
                                 link->HeldSession(), unit->getUsedLanes(), {swings.begin(), swings.end()},
                                 quint32(settings.TxDiffCtrlDefault()), this);
    connect(&dialog, &LinkDiagnosticsDialog::Log, &neighbours.vantelIntf, &VantelIntf::Log);
    dialog.exec();
}
