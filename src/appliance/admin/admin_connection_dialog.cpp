#include "appliance/admin/admin_connection_dialog.h"

#include "appliance/connection/link_commands.h"
#include "appliance/form_parts.h"
#include "appliance/issue_cmd.h"
#include "appliance/row_table.h"
#include "applianceclient/discovery/vt_vantel_version.h"
#include "applianceclient/vantel_client.h"
#include "foundation/widgets/circular_progress_indicator.h"
#include "foundation/widgets/zem_msg_box.h"
#include "foundation/widgets/zem_password_line_edit.h"

#include <QComboBox>
#include <QFormLayout>
#include <QLabel>
#include <QPushButton>
#include <QShowEvent>

static bool OnlineAndAccessible(const VtCfgLink *link)
{
    return link && link->getCfgNic()->getOnline() && link->getCfgNic()->getAccessible();
}

AdminConnectionDialog::AdminConnectionDialog(VantelClient *client, QWidget *parent)
    : QDialog(parent), client(client), vantels_comboBox(Named(new QComboBox(this), "vantels_comboBox")),
      userName_lineEdit(Named(new QLineEdit(this), "userName_lineEdit")),
      password_lineEdit(Named(new ZemPasswordLineEdit(this), "password_lineEdit")),
      circularProgress_widget(BusySpinner(this, "circularProgress_widget")),
      state_label(PlainLabel(this, "state_label", tr("Detecting Vantels...")))
{
    setObjectName("AdminConnectionDialog");
    setWindowTitle(tr("Administration Login"));
    auto *form = new QFormLayout;
    form->addRow(tr("Vantels"), vantels_comboBox);
    form->addRow(tr("Username"), userName_lineEdit);
    form->addRow(tr("Password"), password_lineEdit);
    auto *rows = new QVBoxLayout(this);
    rows->addLayout(form, 1);
    rows->addLayout(ButtonRow());
    setTabOrder(connect_pushButton, vantels_comboBox);
    UpdateControls();
    ResizeWithinScreen(*this, {697, 140});
    connect(vantels_comboBox, &QComboBox::currentIndexChanged, this, &AdminConnectionDialog::UpdateControls);
}

QHBoxLayout *AdminConnectionDialog::ButtonRow()
{
    auto *row = new QHBoxLayout;
    idleButtons += AddButton(row, this, "addVantel_pushButton", tr("Add Vantel"), [this] {
        selectLastEntry = true;
        client->VtCmdSlot(
            LinkCommand(nullptr, ZemCmd::GuiThread, &VtCmdVantelAddRemove::setShowAddVantelDialog));
    });
    idleButtons +=
        AddButton(row, this, "removeVantel_pushButton", tr("Remove Vantel"), [this] { RemoveVantel(); });
    row->addStretch();
    row->addWidget(circularProgress_widget);
    row->addWidget(state_label);
    scanAgain_pushButton =
        AddButton(row, this, "scanAgain_pushButton", tr("Scan Again"), [this] { ScanNetwork(); });
    scanAgain_pushButton->setToolTip(tr("Scan network again"));
    row->addStretch();
    idleButtons += AddButton(row, this, "cancel_pushButton", tr("Cancel"), [this] { close(); });
    connect_pushButton = AddButton(row, this, "connect_pushButton", tr("Connect"), [this] { Connect(); });
    connect_pushButton->setDefault(true);
    return row;
}

void AdminConnectionDialog::showEvent(QShowEvent *event)
{
    QDialog::showEvent(event);
    if (!event->spontaneous())
        QMetaObject::invokeMethod(this, &AdminConnectionDialog::ScanNetwork, Qt::QueuedConnection);
}

void AdminConnectionDialog::Handle(ZemCmd *cmd)
{
    const auto *changed = dynamic_cast<VtCmdVantelAddRemove *>(cmd);
    if (cmd->getHandled() || !changed || !changed->getUpdateUi())
        return;
    PopulateVantelComboBox();
    if (changed->getScanNetwork())
        ScanNetwork();
    cmd->setHandled(true);
}

void AdminConnectionDialog::UpdateControls()
{
    const bool scanning = scanCount > 0;
    for (QPushButton *button : std::as_const(idleButtons))
        button->setDisabled(scanning);
    connect_pushButton->setEnabled(!scanning && OnlineAndAccessible(CurrentLink()));
    scanAgain_pushButton->setHidden(scanning);
    state_label->setVisible(scanning);
    ShowBusy(*circularProgress_widget, scanning);
}

void AdminConnectionDialog::PopulateVantelComboBox()
{
    VtCfgLink *const chosen = CurrentLink();
    vantels_comboBox->clear();
    links.clear();
    client->getVtCfg()->GetLinks(links);
    for (const VtCfgLink *link : std::as_const(links)) {
        const VtCfgNic &nic = *link->getCfgNic();
        const auto [lamp, state] =
            !nic.getOnline()      ? std::pair(Lamp::Red, tr("Not online, or not detectable"))
            : nic.getAccessible() ? std::pair(Lamp::Green, tr("Online"))
                                  : std::pair(Lamp::Orange, tr("Online but not accessible"));
        vantels_comboBox->addItem(
            LampPicture(lamp),
            QString("%1 (%2 - %3)").arg(nic.getCfgVantel()->getName(), nic.getAddress().toString(), state));
    }

    const auto firstOnline = std::ranges::find_if(links, OnlineAndAccessible);
    if (selectLastEntry)
        vantels_comboBox->setCurrentIndex(int(links.size()) - 1);
    else if (OnlineAndAccessible(chosen))
        vantels_comboBox->setCurrentIndex(int(links.indexOf(chosen)));
    else if (firstOnline != links.end())
        vantels_comboBox->setCurrentIndex(int(firstOnline - links.begin()));
    UpdateControls();
}

VtCfgLink *AdminConnectionDialog::CurrentLink() const
{
    QList<VtCfgLink *> known;
    client->getVtCfg()->GetLinks(known);
    VtCfgLink *const link = links.value(vantels_comboBox->currentIndex());
    return known.contains(link) ? link : nullptr;
}

void AdminConnectionDialog::ScanNetwork()
{
    userName_lineEdit->setFocus();
    ++scanCount;
    UpdateControls();
    RunBesideGuiThread([this] { client->DiscoverServers(false, true); }, WaitEvents::All);
    --scanCount;
    PopulateVantelComboBox();
}

void AdminConnectionDialog::RemoveVantel()
{
    VtCfgLink *const link = CurrentLink();
    const QString question = tr("Remove Vanel '%1' from the list.").arg(vantels_comboBox->currentText());
    if (ZemMsgBox::question(this, question) != QMessageBox::Yes)
        return;
    if (link)
        client->VtCmdSlot(
            LinkCommand(link, ZemCmd::GuiThread, &VtCmdVantelAddRemove::setRemoveVantelConnection));
    else
        PopulateVantelComboBox();
}

void AdminConnectionDialog::Connect()
{
    VtCfgLink *const link = CurrentLink();
    if (!link)
        return;
    VtVantelVersion version(client->getShutDownToken());
    connect(&version, &VtVantelVersion::Log, this, &AdminConnectionDialog::Log);
    const ZemResV<bool> valid = version.ValidVantel(link);
    if (!valid.HasError() && valid.getValue() && MayEndSession(*link))
        Apply(link);
}

/// The administrator's login takes the place of the user's, and ends with the window.
bool AdminConnectionDialog::MayEndSession(const VtCfgLink &link)
{
    if (!link.getSessionConnected())
        return true;
    const QString question = tr("You are connected to session %1 of Vantel '%2'. The administration ends it, "
                                "with all that it is doing.\n\nLog in?")
                                 .arg(QString::number(link.getSessionId()), link.getCfgVantel()->getName());
    return ZemMsgBox::question(this, tr("Administration Login"), question, ZemMsgBox::Yes | ZemMsgBox::No,
                               ZemMsgBox::No) == ZemMsgBox::Yes;
}

void AdminConnectionDialog::Apply(VtCfgLink *link)
{
    link->BeginAdministration(
        {userName_lineEdit->text(), VtCfgUser::GetHashedPassword(password_lineEdit->text())});
    auto *logIn = LinkCommand(link, ZemCmd::QueueThread, &VtCmdVantelConnection::setConnectUser);
    logIn->setAdminConnection(true);
    const ZemRes result = RunCmd(client->Emitter(), logIn);
    close();
    if (result.HasError())
        return link->EndAdministration();
    auto *openPanel = new VtCmdStartAdminConsole;
    openPanel->setCfgLink(link);
    client->VtCmdSlot(openPanel);
}
