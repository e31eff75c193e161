// Accounts: what the appliance has taken also goes into its record and into the login store.

#include "applianceclient/links/vt_vantel_link.h"
#include "applianceclient/records/vt_cfg.h"
#include "applianceclient/records/vt_user_accounts.h"

void VtVantelLink::UpdateLoginStore(const std::function<bool(VtUserAccounts &)> &change)
{
    ZemRes result;
    {
        static std::mutex turn; // or a link of another thread would undo the change
        const std::lock_guard lock(turn);
        VtUserAccounts store;
        result += store.Read();
        if (change(store))
            result += store.Store();
    }
    if (result.HasError())
        emit Log(result.getErrMsgs(true), ZemLog::Warning);
}

ZemRes VtVantelLink::GetUsersInfo(VtCfgVantel *vantel)
{
    const ZemRes result = Control()->GetUsersInfo(vantel);
    if (!result.HasError())
        UpdateLinkRoles(vantel);
    return result;
}

void VtVantelLink::UpdateLinkRoles(VtCfgVantel *vantel)
{
    for (VtCfgLink *link : vantel->getLinks()) {
        if (const VtCfgUser *account = vantel->GetUser(link->getUserName()))
            link->setRole(account->getRole());
    }
}

ZemRes VtVantelLink::AddUser(VtCfgVantel *vantel, const VtCfgUser *user)
{
    const ZemRes result = Control()->AddUser(user);
    if (result.HasError())
        return result;
    vantel->AddUser(std::make_unique<VtCfgUser>(*user));
    UpdateLoginStore([&](VtUserAccounts &store) { return store.Add(*user); });
    return result;
}

ZemRes VtVantelLink::EditUser(VtCfgVantel *vantel, const VtCfgUser *user)
{
    const ZemRes result = Control()->EditUser(user);
    if (result.HasError())
        return result;
    vantel->UpdateUser(*user);
    UpdateLoginStore([&](VtUserAccounts &store) {
        store.Update(*user);
        return true;
    });
    return result;
}

ZemRes VtVantelLink::DeleteUser(VtCfgVantel *vantel, const VtCfgUser *user)
{
    const ZemRes result = Control()->DeleteUser(user);
    if (result.HasError())
        return result;
    UpdateLoginStore([&](VtUserAccounts &store) {
        store.Delete(*user);
        return true;
    });
    vantel->DeleteUser(*user);
    return result;
}

ZemRes VtVantelLink::ChangePassword(VtCfgVantel *, const VtCfgUser *user, const QByteArray &password)
{
    const ZemRes result = Control()->ChangePassword(user, password);
    if (result.HasError())
        return result;
    // The link's own next login, as after an address change, needs the new one.
    if (user->getUserName() == getUserName()) {
        cfg->setPassword(password);
        const std::lock_guard lock(mutex);
        login.setPassword(password);
    }
    UpdateLoginStore([&](VtUserAccounts &store) {
        store.UpdatePassword(*user, password);
        return true;
    });
    return result;
}
