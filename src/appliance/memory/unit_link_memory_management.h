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
    /// When no unit has any memory yet. False when one has, or there is none to share.
    bool ShareOut(int totalMBytes);

private:
    MainAppCfgDB *project;
};
