#pragma once

#include "foundation/commands/panel_script_handler.h"

class LoadFileResult;
class SdfExportDialog;

/// The capture that a viewer's scripts export while it shows nothing.
struct UnopenedCapture {
    /// Its name. Without a folder that means the project's folder for captures.
    std::function<QString()> file;
    /// Has the viewer open it, which can be waited for. Else the text says why not.
    std::function<QString(const QString &file, LoadFileResult &result)> load;
};

/// "export_waves": the choices of the dialog "Export Waves", and the export.
class chSdfExportDialog : public PanelScriptHandler
{
public:
    chSdfExportDialog(SdfExportDialog *dialog, const UnopenedCapture &unopened);

private:
    void AddChoices(SdfExportDialog *dialog);
    void AddTexts(SdfExportDialog *dialog);
};
