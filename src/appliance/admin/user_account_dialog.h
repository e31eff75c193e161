#pragma once

#include "applianceclient/commands/vt_cmd.h"

#include <QDialog>

class QComboBox;
class QFormLayout;
class QLineEdit;
class VtCfgUser;
class VtCfgVantel;

/// Adds an account, edits one or changes its password. It is accepted when the appliance has agreed.
class UserAccountDialog : public QDialog
{
    Q_OBJECT

public:
    enum DialogMode { AddUserMode, EditUserMode, ChangePasswordMode };

    UserAccountDialog(const VtCmdEmit &send, DialogMode mode, VtCfgVantel *vantel, QWidget *parent = nullptr);

    void setCfgUser(const VtCfgUser &account);
    bool getRefreshUsers() const { return result() == Accepted; }

    void accept() override;

private:
    void AddFields();
    QLineEdit *AddField(const char *name, const QString &label, QLineEdit *field);
    void EnableAction();
    std::unique_ptr<VtCfgUser> GetNewUserConfiguration() const;

    const VtCmdEmit send;
    const DialogMode mode;
    VtCfgVantel *const vantel;
    QFormLayout *form;
    QList<QLineEdit *> fields;
    // Null where the mode has no such row.
    QLineEdit *userName_lineEdit = nullptr;
    QLineEdit *fullName_lineEdit = nullptr;
    QLineEdit *password_lineEdit = nullptr;
    QLineEdit *newPassword_lineEdit = nullptr;
    QLineEdit *confirmPassword_lineEdit = nullptr;
    QComboBox *role_comboBox = nullptr;
    QLineEdit *email_lineEdit = nullptr;
};
