#include "applianceclient/records/vt_cfg_vantel.h"

VtCfgVantel *VtCfgLink::getCfgVantel() const { return nic ? nic->getCfgVantel() : nullptr; }

VtCfgSession *VtCfgLink::HeldSession() const
{
    const VtCfgLock lock;
    return getSessionConnected() ? getCfgVantel()->SessionByUuid(getSessionId()) : nullptr;
}

void VtCfgLink::BeginAdministration(const VtCfgUser &administrator)
{
    const VtCfgLock lock;
    if (!ownLogin) {
        ownLogin.emplace(getUserName(), getPassword());
        ownLogin->setRole(getRole());
    }
    userName = administrator.getUserName();
    password = administrator.getPassword();
    role = VtCfgUser::Administrator;
}

void VtCfgLink::EndAdministration()
{
    const VtCfgLock lock;
    if (!ownLogin)
        return;
    userName = ownLogin->getUserName();
    password = ownLogin->getPassword();
    role = ownLogin->getRole();
    ownLogin.reset();
}

bool VtCfgLink::IsAdministration() const
{
    const VtCfgLock lock;
    return ownLogin.has_value();
}

void VtCfgLink::UpdatePassword(const QString &user, const QByteArray &changed)
{
    const VtCfgLock lock;
    if (user == getUserName())
        password = changed;
    if (ownLogin && user == ownLogin->getUserName())
        ownLogin->setPassword(changed);
}
