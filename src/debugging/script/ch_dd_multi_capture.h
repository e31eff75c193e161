#pragma once

#include "foundation/commands/panel_script_handler.h"

class MultiCaptureWidget;

/// "capture_control.multi_capture": starts and stops several capture units together.
class chDdMultiCapture : public PanelScriptHandler
{
public:
    explicit chDdMultiCapture(MultiCaptureWidget *tab);
};
