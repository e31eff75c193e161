// Accounts: what the appliance has taken also goes into its record and into the login store.

#include "applianceclient/links/login_store.h"
#include "applianceclient/links/vt_vantel_link.h"
#include "applianceclient/records/vt_cfg.h"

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
    ZemRes result = Control()->AddUser(user);
    if (result.HasError())
        return result;
    vantel->AddUser(std::make_unique<VtCfgUser>(*user));
    return result += ChangeLoginStore([&](VtUserAccounts &store) { return store.Add(*user); });
}

ZemRes VtVantelLink::EditUser(VtCfgVantel *vantel, const VtCfgUser *user)
{
    ZemRes result = Control()->EditUser(user);
    if (result.HasError())
        return result;
    vantel->UpdateUser(*user);
    return result += ChangeLoginStore([&](VtUserAccounts &store) {
               store.Update(*user);
               return true;
           });
}

ZemRes VtVantelLink::DeleteUser(VtCfgVantel *vantel, const VtCfgUser *user)
{
    ZemRes result = Control()->DeleteUser(user);
    if (result.HasError())
        return result;
    result += ChangeLoginStore([&](VtUserAccounts &store) {
        store.Delete(*user);
        return true;
    });
    vantel->DeleteUser(*user);
    return result;
}

ZemRes VtVantelLink::ChangePassword(VtCfgVantel *, const VtCfgUser *user, const QByteArray &password)
{
    ZemRes result = Control()->ChangePassword(user, password);
    if (result.HasError())
        return result;
    // The link's own next login, as after an address change, needs the new one.
    if (user->getUserName() == getUserName()) {
        cfg->setPassword(password);
        const std::lock_guard lock(mutex);
        login.setPassword(password);
    }
    return result += ChangeLoginStore([&](VtUserAccounts &store) {
               store.UpdatePassword(*user, password);
               return true;
           });
}
