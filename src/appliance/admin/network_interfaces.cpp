#include "appliance/admin/network_interfaces.h"

#include "appliance/admin/network_settings_dialog.h"
#include "appliance/admin/sessions_in_use.h"
#include "appliance/connection/link_commands.h"
#include "appliance/form_parts.h"
#include "appliance/issue_cmd.h"
#include "appliance/row_table.h"
#include "applianceclient/records/vt_cfg_vantel.h"
#include "foundation/widgets/zem_msg_box.h"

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
    // After a failure it comes back with what was typed.
    for (dialog.exec(); dialog.getApply(); dialog.exec()) {
        QHostAddress address, subnet, gateway;
        dialog.GetValues(address, subnet, gateway);
        const QString question =
            tr("Whoever works with Vantel '%1' at the address %2 is cut off. The new address is %3.")
                .arg(link->getCfgVantel()->getName(), nic->getAddress().toString(), address.toString()) +
            "\n\n" + SessionsInUse(send, link) + "\n\n" + tr("Change the network settings?");
        if (ZemMsgBox::question(this, tr("Network Settings"), question, ZemMsgBox::Yes | ZemMsgBox::No,
                                ZemMsgBox::No) != ZemMsgBox::Yes)
            continue;
        auto *command =
            LinkCommand(link, ZemCmd::QueueThread, &VtCmdVantelNicManagement::setChangeNicAddress);
        command->setCfgNic(nic);
        command->setNewIpAddress(address);
        command->setNewSubnetMask(subnet);
        command->setNewGateway(gateway);
        const ZemRes result = RunCmd(send, command);
        UpdateTable();
        if (!result.HasError()) {
            emit Log(tr("Successfully updated the network settings."), ZemLog::Info, true);
            return;
        }
        WarnIfFailed(this, result, tr("Failed to update the network settings."));
        if (!link->getVantelConnected() || !isVisible())
            return;
    }
}
