#pragma once

#include "appliance/memory/memory_allocation_item.h"

#include <QMap>

class MainAppCfgDB;

/// MBytes by the index of the capture unit.
using MemConfig = QMap<quint32, quint32>;

MemConfig MemConfigOf(const QList<MemoryAllocationItem> &items);

/// Reads and changes how a project divides the capture memory among its capture units.
class UnitLinkMemoryManagement
{
public:
    explicit UnitLinkMemoryManagement(MainAppCfgDB *project) : project(project) {}

    QList<MemoryAllocationItem> GetMemoryItems() const;
    MemConfig GetMemConfigInMBytes() const { return MemConfigOf(GetMemoryItems()); }
    /// A unit that isn't named gets nothing.
    void UpdateMemoryAllocation(const MemConfig &sizes);
    /// Units that have come back with an archive keep the memory that they had then. Where that isn't free
    /// any more, they share what is. False when there were none.
    bool SettleReturnedUnits(int totalMBytes);

private:
    MainAppCfgDB *project;
};
