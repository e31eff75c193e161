#include "app/main_window.h"
#include "appliance/issue_cmd.h"
#include "appliance/memory/logical_unit_mem_config_dialog.h"
#include "appliance/memory/memory_allocation_ui.h"
#include "appliance/probeserver/firmware_update_test_dialog.h"
#include "appliance/probeserver/ruvir_connection_dialog.h"
#include "applianceclient/vantel_client.h"
#include "foundation/widgets/zem_log_widget.h"

// What the user asks of the capture hardware.

void MainWindow::on_action_Connect_Ruvir_triggered()
{
    if (neighbours.vantelIntf.getLocalServer())
        ConnectLocalRuvir();
    else
        ConnectRemoteVantel(true);
}

void MainWindow::ConnectLocalRuvir()
{
    VantelIntf *const vantelIntf = &neighbours.vantelIntf;
    RuvirConnectionDialog dialog(vantelIntf->IsRuvirUsed(), this);
    connect(&dialog, &RuvirConnectionDialog::UseRuvirReq, this, [this, vantelIntf](bool use) {
        if (use)
            vantelIntf->ProjectFileLoaded(project.FilePath(), false);
        else if (MayLeaveSession())
            vantelIntf->ReleaseRuvir();
    });
    connect(&neighbours.cmdHandlerIrq, &CmdHandlerIrq::UsbRuvirEvent, &dialog,
            &RuvirConnectionDialog::UsbRuvirEvent);
    connect(vantelIntf, &VantelIntf::UsbRuvirState, &dialog, &RuvirConnectionDialog::UsbRuvirEvent);
    connect(vantelIntf, &VantelIntf::UsbRuvirUsed, &dialog, &RuvirConnectionDialog::UsbRuvirUsed);
    dialog.exec();
}

void MainWindow::on_action_LogicalUnitMemConfig_triggered()
{
    const VtCfgLink *const link = neighbours.vantelConnection.ProjectLink();
    const VtCfgSession *const session = link ? link->HeldSession() : nullptr;
    const VtCfgLogicalUnit *const unit = UsedLogicalUnit();
    if (!unit)
        return;
    const QString path = project.FilePath(); // a script may open another one meanwhile
    UnitLinkMemoryManagement memory(&cfg);
    LogicalUnitMemConfigDialog dialog(this);
    dialog.getMemoryAllocationUi()->setMemorySize(int(unit->getMemory()));
    dialog.getMemoryAllocationUi()->setItems(memory.GetMemoryItems());
    dialog.exec();
    if (!dialog.getApply() || project.FilePath() != path)
        return;

    // The project follows only when the appliance has agreed.
    const MemConfig sizes = dialog.getMemConfig();
    VantelClient *const client = neighbours.vantelIntf.getVantelClient();
    const ZemRes result = AskAppliance(PeerName(link), [&] {
        return client->LinkMemoryAllocation(link->getCfgVantel(), session, unit->getUuid(), sizes);
    });
    if (!result.HasError() && project.FilePath() == path) {
        memory.UpdateMemoryAllocation(sizes);
        SaveProjectFile();
    }
    neighbours.designDebugging.CaptureMemoryChanged();
}

void MainWindow::on_action_Firmware_Update_triggered()
{
    FirmwareUpdateTestDialog dialog(neighbours.vantelIntf.getVantelClient()->Emitter(),
                                    neighbours.vantelConnection.ProjectLink(), this);
    connect(&dialog, &FirmwareUpdateTestDialog::Log, logWidget, &ZemLogWidget::Log);
    dialog.exec();
}

void MainWindow::on_action_Ibert_Mode_triggered() { neighbours.vantelIntf.UsbRuvirStartIbert(); }
