#pragma once

#include "insertion/script/ch_ci_capture_unit.h"
#include "insertion/script/ch_ci_data_group.h"

/// "capture_configuration": the kind of core and its cross-triggering, and below it units and groups.
class chCiCaptureCfg : public PanelScriptHandler
{
public:
    explicit chCiCaptureCfg(CaptureUnits *step);

private:
    void AddCrossTriggering(CaptureUnits *step);

    chCiCaptureUnit captureUnit;
    chCiDataGroup dataGroup;
};
