#pragma once

#include "eco/state/eco_items.h"

class ProjectSections;

/// The probes before any edit: first as the core's record has them, then as the design shows them.
class EcoRef : public EcoItems
{
public:
    void Clear() { *this = {}; }
    /// Lays the probes out as the insertion connects them. Pins that are left over are grounded.
    void MakeFromCfg(const ProjectSections &core);
    /// Rebuilds the probes of a data group from the net of each pin.
    void UpdateFromNetlist(int cu, int dg, const QStringList &nets);

    bool getIsInitialised() const { return !origin.isEmpty(); }
    /// Whether capture units, instance name, UUID and ECO id are still those that it was made from.
    bool Describes(const ProjectSections &core) const;

private:
    QByteArray origin;
};
