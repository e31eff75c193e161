#include "appliance/recovery/emergency_dialog.h"

#include "appliance/connection/link_commands.h"
#include "appliance/form_parts.h"
#include "appliance/issue_cmd.h"
#include "appliance/recovery/emergency_login.h"
#include "appliance/row_table.h"
#include "applianceclient/vantel_client.h"
#include "foundation/widgets/circular_progress_indicator.h"
#include "foundation/widgets/zem_log_widget.h"
#include "foundation/widgets/zem_msg_box.h"

#include <QPushButton>
#include <QSplitter>

/// In the texts %1 is the name of the appliance.
struct RecoveryAction {
    const char *buttonName;
    const char *buttonText;
    decltype(&VantelClient::Restart) call;
    const char *title;
    const char *question;
    const char *success;
    const char *failure;
};

namespace
{

enum Column { Name, SerialNumber, Address, Online, Notes };
constexpr int actionDelay = 3;

const RecoveryAction recoveryActions[] = {
    {"restart_pushButton", "Restart", &VantelClient::Restart, "Restart Vantel Software",
     "Are you sure you want to restart the software on Vantel '%1'?",
     "Successfully restarted the Vantel software on Vantel '%1'.",
     "Failed to restart the Vantel software on Vantel '%1'.\n\nTo resolve the issue, try to restart the "
     "software once again.\nIf this still fails, use the 'Reboot' button to remotely reboot the Vantel."},
    {"reboot_pushButton", "Reboot", &VantelClient::Reboot, "Reboot Vantel",
     "Are you sure you want to reboot Vantel '%1'?", "Successfully configured Vantel '%1' for reboot.",
     "Failed to configure Vantel '%1' for reboot.\n\nTo resolve the issue, try to reboot the Vantel once "
     "again.\nIf this still fails, power cycle the Vantel."},
    {"shutdown_pushButton", "Shut Down", &VantelClient::Shutdown, "Shutdown Vantel",
     "Are you sure you want to shut down Vantel '%1'?", "Successfully configured Vantel '%1' for shutdown.",
     "Failed to configure Vantel '%1' for shutdown.\n\nTo resolve the issue, try to shutdown the Vantel once "
     "again.\nIf this still fails, power cycle the Vantel."},
};

} // namespace

EmergencyDialog::EmergencyDialog(VantelClient *client, QWidget *parent)
    : QDialog(parent), client(client), vantels_tableWidget(RowTable(this, "vantels_tableWidget",
                                                                    {{tr("Name"), 100},
                                                                     {tr("Serial Number"), 100},
                                                                     {tr("IP Address"), 75},
                                                                     {tr("Online"), 100, true},
                                                                     {tr("Notes"), 150}})),
      zemLog_widget(ReportView(this, "zemLog_widget")),
      circularProgress_widget(BusySpinner(this, "circularProgress_widget"))
{
    setObjectName("EmergencyDialog");
    setWindowTitle(tr("Vantel Recovery"));
    auto *splitter = new QSplitter(Qt::Vertical, this);
    splitter->addWidget(vantels_tableWidget);
    splitter->addWidget(zemLog_widget);
    auto *lastRow = new QHBoxLayout;
    lastRow->addStretch();
    idleButtons += AddButton(lastRow, this, "close_pushButton", tr("Close"), [this] { close(); });
    auto *rows = new QVBoxLayout(this);
    rows->addLayout(ButtonRow());
    rows->addWidget(splitter, 1);
    rows->addLayout(lastRow);
    ResizeWithinScreen(*this, {1000, 500});
    UpdateControls();

    connect(vantels_tableWidget, &QTableWidget::currentCellChanged, this, &EmergencyDialog::UpdateControls);
    connect(this, &QDialog::finished, this, [this] { closing.request_stop(); });
    connect(client, &VantelClient::DiscoveredServer, this, &EmergencyDialog::DiscoveredServer);
    // The program's log has these lines from the client itself, and shows their boxes.
    connect(client, &VantelClient::Log, zemLog_widget,
            [this](const QString &text, ZemLog::MessageType type) { zemLog_widget->Log(text, type); });
}

QHBoxLayout *EmergencyDialog::ButtonRow()
{
    auto *row = new QHBoxLayout;
    idleButtons += AddButton(row, this, "addVantel_pushButton", tr("Add Vantel"), [this] {
        client->VtCmdSlot(
            LinkCommand(nullptr, ZemCmd::GuiThread, &VtCmdVantelAddRemove::setShowAddVantelDialog));
    });
    idleButtons += AddButton(row, this, "removeVantel_pushButton", tr("Remove Vantel"), [this] {
        if (VtCfgLink *link = links.value(vantels_tableWidget->currentRow()))
            client->VtCmdSlot(LinkCommand(link, ZemCmd::GuiThread,
                                          &VtCmdVantelAddRemove::setShowRemoveVantelConnectionDialog));
    });
    row->addStretch();
    row->addWidget(circularProgress_widget);
    detectVantels_pushButton =
        AddButton(row, this, "detectVantels_pushButton", tr("Detect Vantels"), [this] { DetectVantels(); });
    row->addStretch();
    for (const RecoveryAction &action : recoveryActions)
        actionButtons +=
            AddButton(row, this, action.buttonName, tr(action.buttonText), [this, &action] { Run(action); });
    return row;
}

void EmergencyDialog::showEvent(QShowEvent *event)
{
    QDialog::showEvent(event);
    if (event->spontaneous())
        return;
    closing = {};
    QMetaObject::invokeMethod(this, &EmergencyDialog::DetectVantels, Qt::QueuedConnection);
}

void EmergencyDialog::Handle(ZemCmd *cmd)
{
    const auto *changed = dynamic_cast<VtCmdVantelAddRemove *>(cmd);
    if (cmd->getHandled() || !changed || !changed->getUpdateUi())
        return;
    if (changed->getScanNetwork())
        DetectVantels();
    else
        PopulateVantelTable();
    cmd->setHandled(true);
}

void EmergencyDialog::UpdateControls()
{
    const bool idle = runningCount == 0;
    for (QPushButton *button : std::as_const(idleButtons))
        button->setEnabled(idle);
    for (QPushButton *button : std::as_const(actionButtons))
        button->setEnabled(idle && Found(vantels_tableWidget->currentRow()));
    detectVantels_pushButton->setVisible(idle);
    ShowBusy(*circularProgress_widget, !idle);
}

void EmergencyDialog::WhileBusy(const std::function<void()> &work)
{
    ++runningCount;
    UpdateControls();
    work();
    --runningCount;
    UpdateControls();
}

void EmergencyDialog::LogSlot(const QString &text, ZemLog::MessageType type)
{
    emit Log(text, type, false);
    zemLog_widget->Log(text, type);
}

void EmergencyDialog::PopulateVantelTable()
{
    const int current = vantels_tableWidget->currentRow();
    links.clear();
    client->getVtCfg()->GetLinks(links);
    vantels_tableWidget->setRowCount(int(links.size()));
    for (int row = 0; row < links.size(); ++row) {
        const VtCfgLink &link = *links[row];
        QString address = link.getCfgNic()->getAddress().toString();
        if (link.getVantelConnected() && link.getServerCapturePortNr() != 0)
            address += QString(":%1").arg(link.getServerCapturePortNr());
        SetTexts(*vantels_tableWidget, row,
                 {link.getCfgVantel()->getName(), link.getCfgVantel()->getSerialNr(), address});
        SetOnline(row, false); // until its recovery service answers
    }
    SelectRow(*vantels_tableWidget, current >= 0 && current < links.size() ? current : 0);
    UpdateControls();
}

void EmergencyDialog::SetOnline(int row, bool online)
{
    links[row]->getCfgNic()->setOnline(online);
    SetLamp(*vantels_tableWidget, row, Online, GreenIf(online));
    vantels_tableWidget->SetTooltip(row, Online,
                                    online ? tr("Online.") : tr("Not online, or not detectable."));
    vantels_tableWidget->SetText(row, Notes, online ? tr("Found") : QString());
}

bool EmergencyDialog::Found(int row) const
{
    const QTableWidgetItem *notes = vantels_tableWidget->item(row, Notes);
    return notes && notes->text() == tr("Found");
}

void EmergencyDialog::DetectVantels()
{
    LogSlot(tr("Scanning network for known Vantels..."));
    WhileBusy([&] {
        PopulateVantelTable();
        for (int row = 0; row < links.size(); ++row)
            vantels_tableWidget->SetText(row, Notes, tr("Scanning..."));
        client->DiscoverServers(true, true);
        for (int row = 0; row < links.size(); ++row)
            if (!Found(row))
                vantels_tableWidget->SetText(row, Notes, tr("Not found"));
    });
    LogSlot(tr("Scan finished."));
}

void EmergencyDialog::DiscoveredServer(const QString &address, const QString &vantelName,
                                       const QString &serialNumber)
{
    for (int row = 0; row < links.size(); ++row) {
        if (links[row]->getCfgNic()->getAddress() == QHostAddress(address)) {
            SetTexts(*vantels_tableWidget, row, {vantelName, serialNumber});
            SetOnline(row, true);
        }
    }
}

void EmergencyDialog::Run(const RecoveryAction &action)
{
    // Taken now: the user may select another row while the action runs.
    const int row = vantels_tableWidget->currentRow();
    const QString name = vantels_tableWidget->item(row, Name)->text();
    const QHostAddress address = links[row]->getCfgNic()->getAddress();
    const QString question =
        tr(action.question).arg(name) +
        tr("\n\nAll running jobs will be cancelled and all clients will be disconnected.");
    if (ZemMsgBox::question(this, tr(action.title), question) != QMessageBox::Yes)
        return;
    EmergencyLogin login(this);
    login.exec();
    if (!login.ExecutePressed())
        return;

    ZemRes result;
    WhileBusy([&] {
        result = std::invoke(action.call, client, address, actionDelay, login.getUserName(),
                             login.getPassword(), closing.get_token());
    });
    if (closing.stop_requested() || client->getShutDownToken().stop_requested())
        return;
    if (result.HasError()) {
        const QString errors = result.getErrMsgs(true);
        LogSlot(errors, ZemLog::CriticalError);
        ZemMsgBox::critical(this, errors);
    }
    if (!result.HasError() || !LastCodeHandled(result))
        ZemMsgBox::information(this, tr(action.title),
                               tr(result.HasError() ? action.failure : action.success).arg(name));
}
