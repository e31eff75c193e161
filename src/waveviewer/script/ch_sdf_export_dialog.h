#pragma once

#include "foundation/commands/panel_script_handler.h"

class SdfExportDialog;

/// "export_waves": the choices of the dialog "Export Waves", and the export.
class chSdfExportDialog : public PanelScriptHandler
{
public:
    explicit chSdfExportDialog(SdfExportDialog *dialog);

private:
    void AddChoices(SdfExportDialog *dialog);
    void AddTexts(SdfExportDialog *dialog);
};
