#pragma once

#include "applianceclient/commands/vt_cmd.h"
#include "applianceclient/records/vt_user_accounts.h"

#include <QDialog>

class QComboBox;
class ZemPasswordLineEdit;

/// Asks for the name and the password with which a link logs in.
class VantelConnectionDialog : public QDialog
{
    Q_OBJECT

public:
    VantelConnectionDialog(const VtCmdEmit &send, VtCfgLink *link, QWidget *parent = nullptr);

private:
    void AddUsers();
    QByteArray SavedPassword() const;
    void OfferSavedPassword();
    void Apply();

    const VtCmdEmit send;
    VtCfgLink *link;
    VtUserAccounts accounts;
    QComboBox *userName_comboBox;
    ZemPasswordLineEdit *password_lineEdit;
};
