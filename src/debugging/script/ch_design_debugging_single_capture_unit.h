#pragma once

#include "debugging/script/ch_dd_capture_settings.h"
#include "debugging/script/ch_dd_data_group_selection.h"
#include "debugging/script/ch_dd_trigger_and_qualification_widget.h"

class DesignDebuggingSingleCaptureUnit;

/// "capture_unit": the panels of one tab.
class chDesignDebuggingSingleCaptureUnit : public PanelScriptHandler
{
public:
    explicit chDesignDebuggingSingleCaptureUnit(const DesignDebuggingSingleCaptureUnit &tab);

protected:
    void PassOn(ScriptCmd *cmd, ScriptCmdReply *reply) override;

private:
    chDdDataGroupSelection dataGroup;
    chDdCaptureSettings captureSettings;
    chDdTriggerAndQualificationWidget equations;
    const DesignDebuggingSingleCaptureUnit &tab;
};
