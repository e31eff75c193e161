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
        VtUserAccounts store(VantelSerialNr());
        result += store.Read();
        if (change(store))
            result += store.Store();
    }
    if (result.HasError())
        emit Log(result.getErrMsgs(true), ZemLog::Warning);
}

void VtVantelLink::StoreLogin(const VtCfgUser &account)
{
    if (!cfg->IsAdministration())
        UpdateLoginStore([&](VtUserAccounts &store) { return store.Add(account); });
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
    StoreLogin(*user);
    return result;
}

ZemRes VtVantelLink::EditUser(VtCfgVantel *vantel, const VtCfgUser *user)
{
    const ZemRes result = Control()->EditUser(user);
    if (result.HasError())
        return result;
    vantel->UpdateUser(*user);
    return result;
}

ZemRes VtVantelLink::DeleteUser(VtCfgVantel *vantel, const VtCfgUser *user)
{
    const ZemRes result = Control()->DeleteUser(user);
    if (result.HasError())
        return result;
    UpdateLoginStore([&](VtUserAccounts &store) { return store.Delete(*user); });
    vantel->DeleteUser(*user);
    return result;
}

ZemRes VtVantelLink::ChangePassword(VtCfgVantel *, const VtCfgUser *user, const QByteArray &password)
{
    const ZemRes result = Control()->ChangePassword(user, password);
    if (result.HasError())
        return result;
    // The link's own next login, as after an address change, needs the new one.
    cfg->UpdatePassword(user->getUserName(), password);
    if (user->getUserName() == getUserName()) {
        const std::lock_guard lock(mutex);
        login.setPassword(password);
    }
    UpdateLoginStore([&](VtUserAccounts &store) { return store.UpdatePassword(*user, password); });
    return result;
}
