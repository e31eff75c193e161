#pragma once

#include "foundation/commands/panel_script_handler.h"

class CaptureUnit;
class CaptureUnits;
class IPTree;

/// "capture_unit": the units in the tree, and the settings of the one that the form shows.
class chCiCaptureUnit : public PanelScriptHandler
{
public:
    explicit chCiCaptureUnit(CaptureUnits *step);

private:
    void AddTree(IPTree *tree);
    void AddNumbers(CaptureUnits *step);
    void AddTriggering(CaptureUnit *form);
    void AddSamplingClock(CaptureUnit *form);
};
