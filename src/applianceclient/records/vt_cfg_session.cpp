#include "applianceclient/records/vt_cfg_session.h"

VtCfgLogicalUnit *VtCfgSession::LogicalUnitByUuid(quint32 unitUuid) const
{
    return logicalUnits.Find([&](auto *unit) { return unit->getUuid() == unitUuid; });
}

VtCfgLogicalUnit *VtCfgSession::LogicalUnitByName(const QString &unitName) const
{
    return logicalUnits.Find([&](auto *unit) { return unit->getName() == unitName; });
}
