#include "appliance/admin/network_interfaces.h"

#include "appliance/admin/network_settings_dialog.h"
#include "appliance/connection/link_commands.h"
#include "appliance/form_parts.h"
#include "appliance/issue_cmd.h"
#include "appliance/row_table.h"
#include "applianceclient/records/vt_cfg_vantel.h"

#include <QPushButton>

static constexpr int usedColumn = 5;

NetworkInterfaces::NetworkInterfaces(const VtCmdEmit &send, VtCfgLink *link, QWidget *parent)
    : AdminPage("NetworkInterfaces", tr("Network Interfaces"), send, link, parent)
{
    QHBoxLayout *buttons = AddRow();
    changeNetworkSettings_pushButton =
        AddButton(buttons, this, "changeNetworkSettings_pushButton", tr("Change Network Settings"),
                  [this] { ChangeNetworkSettings(); });
    buttons->addStretch();
    table = RowTable(this, "network_tableWidget",
                     {{tr("Network Card"), 100},
                      {tr("IP Address"), 100},
                      {tr("Subnet Mask"), 100},
                      {tr("Default Gateway"), 100},
                      {tr("Type"), 160},
                      {tr("Used"), 75, true}});
    AddBody(table);
    connect(table, &QTableWidget::currentCellChanged, this, &NetworkInterfaces::UpdateButton);
    UpdateButton();
}

void NetworkInterfaces::UpdateTable()
{
    nics = link->getCfgVantel()->getNics();
    table->setRowCount(int(nics.size()));
    for (int row = 0; row < nics.size(); ++row) {
        const VtCfgNic &nic = *nics[row];
        SetTexts(*table, row,
                 {nic.getName(), nic.getAddress().toString(), nic.getSubnet().toString(),
                  nic.getGateway().toString(),
                  nic.getFixedAddress() ? tr("Fixed address") : tr("User changeable address")});
        SetLamp(*table, row, usedColumn, GreenIf(nic.getAddress() == link->getCfgNic()->getAddress()));
    }
    UpdateButton();
}

void NetworkInterfaces::UpdateButton()
{
    const VtCfgNic *nic = nics.value(table->currentRow());
    changeNetworkSettings_pushButton->setEnabled(nic && !nic->getFixedAddress());
}

void NetworkInterfaces::ChangeNetworkSettings()
{
    VtCfgNic *const nic = nics[table->currentRow()];
    NetworkSettingsDialog dialog(nic, this);
    ZemRes result;
    do { // after a failure it comes back with what was typed
        dialog.exec();
        if (!dialog.getApply())
            return;
        QHostAddress address, subnet, gateway;
        dialog.GetValues(address, subnet, gateway);
        auto *command =
            LinkCommand(link, ZemCmd::QueueThread, &VtCmdVantelNicManagement::setChangeNicAddress);
        command->setCfgNic(nic);
        command->setNewIpAddress(address);
        command->setNewSubnetMask(subnet);
        command->setNewGateway(gateway);
        result = RunCmd(send, command);
        UpdateTable();
        WarnIfFailed(this, result, tr("Failed to update the network settings."));
    } while (result.HasError() && link->getVantelConnected() && isVisible());
    if (!result.HasError())
        emit Log(tr("Successfully updated the network settings."), ZemLog::Info, true);
}
