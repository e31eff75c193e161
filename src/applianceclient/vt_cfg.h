#pragma once

#include <QList>

/// Where a logical unit is plugged in.
struct ConnectorId {
    quint16 slotNr = 0;
    quint16 connectorNr = 0;
};

/// A share of an appliance's hardware that one debug core is linked to.
struct VtCfgLogicalUnit {
    QList<ConnectorId> connectorIds;
};

/// What the client knows about the appliances, and how it deals with them.
class VtCfg
{
public:
    /// Whether the appliance forgets a project file when the project is closed.
    bool getDeleteVpfFileOnClose() const { return deleteVpfFileOnClose; }
    void setDeleteVpfFileOnClose(bool value) { deleteVpfFileOnClose = value; }

    /// The logical unit that this program uses, or null.
    const VtCfgLogicalUnit *getUsedLogicalUnit() const { return usedLogicalUnit; }
    void setUsedLogicalUnit(const VtCfgLogicalUnit *unit) { usedLogicalUnit = unit; }

private:
    bool deleteVpfFileOnClose = true;
    const VtCfgLogicalUnit *usedLogicalUnit = nullptr;
};
