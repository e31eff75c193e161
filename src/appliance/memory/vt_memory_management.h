#pragma once

#include "appliance/memory/memory_allocation_item.h"

/// Shares out a logical unit's memory, in whole MBytes. What doesn't divide stays free.
class VtMemoryManagement
{
public:
    /// The items are changed in place.
    VtMemoryManagement(int total, QList<MemoryAllocationItem> *items) : total(total), items(items) {}

    void DistributeBySize();
    /// So that all hold about as many samples. Nothing changes while none has probes.
    void DistributeBySamples();

private:
    int total;
    QList<MemoryAllocationItem> *items;
};
