#include "appliance/admin/user_accounts_ui.h"

#include "appliance/form_parts.h"
#include "appliance/issue_cmd.h"
#include "appliance/row_table.h"
#include "applianceclient/commands/vt_cmd_users.h"
#include "applianceclient/records/vt_cfg_vantel.h"
#include "foundation/widgets/zem_msg_box.h"

#include <QPushButton>

static constexpr int userNameColumn = 0;
static constexpr int onlineColumn = 4;

UserAccountsUi::UserAccountsUi(const VtCmdEmit &send, VtCfgLink *link, QWidget *parent)
    : AdminPage("UserAccountsUi", tr("Users"), send, link, parent)
{
    QHBoxLayout *buttons = AddRow();
    AddButton(buttons, this, "addUser_pushButton", tr("Add User"),
              [this] { RunDialog(UserAccountDialog::AddUserMode); });
    const QList<QPushButton *> needAccount{
        AddButton(buttons, this, "removeUser_pushButton", tr("Remove User"), [this] { RemoveUser(); }),
        AddButton(buttons, this, "editUser_pushButton", tr("Edit User"),
                  [this] { RunDialog(UserAccountDialog::EditUserMode); }),
        AddButton(buttons, this, "changePassword_pushButton", tr("Change Password"),
                  [this] { RunDialog(UserAccountDialog::ChangePasswordMode); })};
    buttons->addStretch();
    table = RowTable(this, "users_tableWidget",
                     {{tr("User Name"), 100},
                      {tr("Full Name"), 150},
                      {tr("Role"), 75},
                      {tr("Email"), 200},
                      {tr("Online"), 100, true}});
    AddBody(table);
    const auto updateButtons = [=, this] {
        for (QPushButton *button : needAccount)
            button->setEnabled(table->currentRow() >= 0);
    };
    connect(table, &QTableWidget::currentCellChanged, this, updateButtons);
    updateButtons();
}

void UserAccountsUi::Refresh()
{
    auto *command = new VtCmdUsersManagement(ZemCmd::QueueThread);
    command->setCfgVantel(link->getCfgVantel());
    command->setGetUsersInfo(true);
    const ZemRes result = RunCmd(send, command);
    if (!result.HasError())
        UpdateUi();
    WarnIfFailed(this, result, tr("Failed to read the users."));
}

void UserAccountsUi::UpdateUi()
{
    const QList<VtCfgUser *> accounts = link->getCfgVantel()->getUsers();
    table->setRowCount(int(accounts.size()));
    for (int row = 0; row < accounts.size(); ++row) {
        const VtCfgUser &account = *accounts[row];
        SetTexts(
            *table, row,
            {account.getUserName(), account.getFullName(), account.getRoleStr(), account.getEmailAddress()});
        SetLamp(*table, row, onlineColumn, GreenIf(account.getOnline()));
    }
}

VtCfgUser *UserAccountsUi::CurrentAccount()
{
    const QTableWidgetItem *name = table->item(table->currentRow(), userNameColumn);
    VtCfgUser *account = name ? link->getCfgVantel()->GetUser(name->text()) : nullptr;
    if (name && !account)
        Refresh();
    return account;
}

void UserAccountsUi::RunDialog(UserAccountDialog::DialogMode mode)
{
    UserAccountDialog dialog(send, mode, link->getCfgVantel(), this);
    if (mode != UserAccountDialog::AddUserMode) {
        const VtCfgUser *account = CurrentAccount();
        if (!account)
            return;
        dialog.setCfgUser(*account);
    }
    dialog.exec();
    if (dialog.getRefreshUsers())
        UpdateUi();
}

void UserAccountsUi::RemoveUser()
{
    VtCfgUser *account = CurrentAccount();
    if (!account)
        return;
    const QString question =
        tr("Delete user '%1'on Vantel '%2' ?").arg(account->getUserName(), link->getCfgVantel()->getName());
    if (ZemMsgBox::question(this, question) != QMessageBox::Yes)
        return;
    auto *command = new VtCmdUsersManagement(ZemCmd::QueueThread);
    command->setCfgVantel(link->getCfgVantel());
    command->setDeleteUser(true);
    command->setCfgUser(account);
    if (!RunCmd(send, command).HasError())
        UpdateUi();
}
