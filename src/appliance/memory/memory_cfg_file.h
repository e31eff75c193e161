#pragma once

#include "appliance/memory/memory_allocation_item.h"
#include "foundation/results/zem_res.h"

// A memory configuration file holds the total and the sizes, in MBytes, and nothing else. So it fits every
// project with as many capture units on as large a memory.

/// An old file stays until the new one is whole.
ZemRes WriteMemoryCfg(const QString &path, int memorySize, const QList<MemoryAllocationItem> &items);
/// Gives the items the file's sizes. After an error they are unchanged.
ZemRes ReadMemoryCfg(const QString &path, int memorySize, QList<MemoryAllocationItem> &items);
