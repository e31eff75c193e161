#include "appliance/admin/user_account_dialog.h"

#include "appliance/form_parts.h"
#include "appliance/issue_cmd.h"
#include "applianceclient/commands/vt_cmd_users.h"
#include "applianceclient/records/vt_cfg_vantel.h"
#include "foundation/widgets/dialog_buttons.h"
#include "foundation/widgets/look.h"
#include "foundation/widgets/zem_password_line_edit.h"

#include <QComboBox>
#include <QFormLayout>
#include <QPushButton>

UserAccountDialog::UserAccountDialog(const VtCmdEmit &send, DialogMode mode, VtCfgVantel *vantel,
                                     QWidget *parent)
    : QDialog(parent), send(send), mode(mode), vantel(vantel), form(new QFormLayout)
{
    setObjectName("UserAccountDialog");
    setWindowTitle(QStringList{tr("Add User"), tr("Edit User"), tr("Change Password")}[mode]);
    AddFields();
    auto *rows = new QVBoxLayout(this);
    rows->addLayout(form);
    rows->addSpacing(12);
    rows->addStretch();
    rows->addLayout(DialogButtons(this, "action_pushButton", mode == AddUserMode ? tr("Add") : tr("Apply")));
    fields[mode == AddUserMode ? 0 : 1]->setFocus();
    resize(500, sizeHint().height());
    EnableAction();
}

void UserAccountDialog::AddFields()
{
    const bool details = mode != ChangePasswordMode;
    userName_lineEdit = AddField("userName_lineEdit", tr("User name"), new QLineEdit(this));
    if (details)
        fullName_lineEdit = AddField("fullName_lineEdit", tr("Full name"), new QLineEdit(this));
    if (mode != EditUserMode) {
        password_lineEdit = AddField("password_lineEdit", details ? tr("Password") : tr("Current password"),
                                     new ZemPasswordLineEdit(this));
        if (!details)
            newPassword_lineEdit =
                AddField("newPassword_lineEdit", tr("New password"), new ZemPasswordLineEdit(this));
        confirmPassword_lineEdit =
            AddField("confirmPassword_lineEdit", tr("Confirm password"), new ZemPasswordLineEdit(this));
    }
    if (details) {
        role_comboBox = Named(new QComboBox(this), "role_comboBox");
        role_comboBox->addItems({tr("Standard User"), tr("Administrator")});
        form->addRow(tr("Role"), role_comboBox);
        email_lineEdit = AddField("email_lineEdit", tr("e-mail address"), new QLineEdit(this));
    }
}

QLineEdit *UserAccountDialog::AddField(const char *name, const QString &label, QLineEdit *field)
{
    form->addRow(label, Named(field, name));
    connect(field, &QLineEdit::textChanged, this, &UserAccountDialog::EnableAction);
    fields += field;
    return field;
}

void UserAccountDialog::setCfgUser(const VtCfgUser &account)
{
    userName_lineEdit->setText(account.getUserName());
    userName_lineEdit->setStyleSheet("color: grey");
    userName_lineEdit->setReadOnly(true);
    userName_lineEdit->setFocusPolicy(Qt::NoFocus);
    if (mode == ChangePasswordMode)
        return;
    fullName_lineEdit->setText(account.getFullName());
    email_lineEdit->setText(account.getEmailAddress());
    role_comboBox->setCurrentIndex(account.getRole());
}

void UserAccountDialog::EnableAction()
{
    bool confirmed = true;
    if (confirmPassword_lineEdit) {
        const QLineEdit *wanted = newPassword_lineEdit ? newPassword_lineEdit : password_lineEdit;
        confirmed = confirmPassword_lineEdit->text() == wanted->text();
        ShowAsWrong(confirmPassword_lineEdit, !confirmed);
    }
    const bool filled = std::ranges::none_of(fields, &QString::isEmpty, &QLineEdit::text);
    findChild<QPushButton *>("action_pushButton")->setEnabled(filled && confirmed);
}

std::unique_ptr<VtCfgUser> UserAccountDialog::GetNewUserConfiguration() const
{
    auto account = std::make_unique<VtCfgUser>();
    account->setUserName(userName_lineEdit->text());
    if (password_lineEdit)
        account->setPassword(VtCfgUser::GetHashedPassword(password_lineEdit->text()));
    if (mode != ChangePasswordMode) {
        account->setFullName(fullName_lineEdit->text());
        account->setRole(VtCfgUser::Role(role_comboBox->currentIndex()));
        account->setEmailAddress(email_lineEdit->text());
    }
    account->setOnline(std::ranges::any_of(vantel->getLinks(), [&](const VtCfgLink *link) {
        return link->getVantelConnected() && link->getUserName() == account->getUserName();
    }));
    return account;
}

void UserAccountDialog::accept()
{
    auto *command = new VtCmdUsersManagement(ZemCmd::QueueThread);
    command->setCfgVantel(vantel);
    command->setAddUser(mode == AddUserMode);
    command->setEditUser(mode == EditUserMode);
    command->setChangePassword(mode == ChangePasswordMode);
    command->setNewCfgUser(GetNewUserConfiguration());
    if (newPassword_lineEdit)
        command->setNewPassword(VtCfgUser::GetHashedPassword(newPassword_lineEdit->text()));
    if (!RunCmd(send, command).HasError())
        QDialog::accept();
}
