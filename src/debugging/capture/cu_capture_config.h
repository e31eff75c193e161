#pragma once

#include "foundation/results/zem_res.h"

class CaptureTarget;
class CfgDBCoreInsertion;
class CfgDBDesignDebugging;
class VantelIntf;

/// Tells the appliance how the capture units are set up: for each an XML document with the equations and
/// settings, and a summary from which it writes the signal database.
class CuCaptureConfig
{
public:
    CuCaptureConfig(const CfgDBCoreInsertion *core, const CfgDBDesignDebugging *debugging,
                    VantelIntf *vantelIntf)
        : core(core), debugging(debugging), vantelIntf(vantelIntf)
    {
    }

    /// Goes on after a unit that was refused.
    ZemRes Write(const CaptureTarget &target) const;
    /// What a unit would be told now, for a comparison: without the probes' names, which don't matter to a
    /// trigger. Empty while another data group is selected.
    QString Settings(int captureUnitIndex, int dataGroup) const;

private:
    const CfgDBCoreInsertion *core;
    const CfgDBDesignDebugging *debugging;
    VantelIntf *vantelIntf;
};
