#pragma once

#include "appliance/admin/admin_page.h"
#include "appliance/admin/user_account_dialog.h"

class ZemTableWidget;

/// The page with the accounts of the appliance.
class UserAccountsUi : public AdminPage
{
    Q_OBJECT

public:
    UserAccountsUi(const VtCmdEmit &send, VtCfgLink *link, QWidget *parent = nullptr);

private:
    void Refresh() override;
    void UpdateUi();
    /// Null without a current row. Also when the record no longer has the account, and then it reads again.
    VtCfgUser *CurrentAccount();
    void RunDialog(UserAccountDialog::DialogMode mode);
    void RemoveUser();

    ZemTableWidget *table;
};
