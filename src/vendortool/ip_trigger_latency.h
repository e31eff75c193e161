#pragma once

#include "config/insertion/cfg_db_core_insertion.h"

/// How long the debug core takes from a sample at its inputs to the trigger that this sample causes.
class IPTriggerLatency
{
public:
    /// In cycles of the sampling clock.
    static int getTriggerLatency(const CfgDBCaptureUnit &unit, CfgDBCoreInsertion::IpTypes ipType)
    {
        switch (ipType) {
        case CfgDBCoreInsertion::StandardIp:
            return 19 + unit.NrOfPipes();
        case CfgDBCoreInsertion::ExtendedWidthIp:
            return 13 + (unit.DataResync() ? 2 : 0) + unit.NrOfPipes();
        }
        return unit.NrOfPipes();
    }
};
