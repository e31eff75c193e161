#pragma once

#include <QtGlobal>

class CfgDBDevice
{
public:
    /// Of a capture unit's run lengths and run counts.
    quint64 MemorySize() const { return 8192; }

    bool operator==(const CfgDBDevice &other) const = default;
};

/// What the debug core assumes of the capture hardware. The same for all projects so far.
class CfgDBSystem
{
public:
    const CfgDBDevice *Device() const { return &device; }

    bool operator==(const CfgDBSystem &other) const = default;

private:
    CfgDBDevice device;
};
