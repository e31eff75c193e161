#include "appliance/memory/vt_memory_management.h"

void VtMemoryManagement::DistributeBySize()
{
    for (MemoryAllocationItem &item : *items)
        item.setSizeInMBytes(quint32(total / items->size()));
}

void VtMemoryManagement::DistributeBySamples()
{
    quint64 allProbes = 0;
    for (const MemoryAllocationItem &item : *items)
        allProbes += item.getNrOfProbes();
    if (allProbes == 0)
        return;
    for (MemoryAllocationItem &item : *items)
        item.setSizeInMBytes(quint32(item.getNrOfProbes() * quint64(total) / allProbes));
}
