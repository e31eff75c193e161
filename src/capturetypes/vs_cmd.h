#pragma once

#include "foundation/commands/zem_cmd.h"

/// The base of the commands whose types the appliance knows too.
class VsCmd : public ZemCmd
{
public:
    using ZemCmd::ZemCmd;
};

/// The base of the commands for a hardware unit.
class HwCmd : public VsCmd
{
public:
    using VsCmd::VsCmd;
};

/// Tells that the raw samples of a capture unit have been encoded into a signal database.
class CcCmdEncodingStartStop : public HwCmd
{
public:
    CcCmdEncodingStartStop() : HwCmd(0x13009, QueueThread) {}

    quint32 getCaptureUnitUuid() const { return captureUnitUuid; }
    void setCaptureUnitUuid(quint32 value) { captureUnitUuid = value; }
    bool getDone() const { return done; }
    void setDone(bool value) { done = value; }

private:
    quint32 captureUnitUuid = 0;
    bool done = false;
};
