#pragma once

#include "applianceclient/records/vt_cfg.h"

/// Enters an appliance as if this program held its session 1, and gives that session's logical unit.
inline VtCfgLogicalUnit *AddUsedLogicalUnit(VtCfg &cfg)
{
    VtCfgVantel *vantel = cfg.AddVantel(std::make_unique<VtCfgVantel>());
    VtCfgNic *nic = vantel->AddNic(std::make_unique<VtCfgNic>(vantel), true);
    VtCfgLink *link = nic->AddLink(std::make_unique<VtCfgLink>(nic), true);
    link->setSessionId(1);
    link->setSessionConnected(true);
    VtCfgSession *session = vantel->AddSession(std::make_unique<VtCfgSession>());
    session->setUuid(1);
    session->getState().setInUse(true);
    return session->AddLogicalUnit(std::make_unique<VtCfgLogicalUnit>());
}
