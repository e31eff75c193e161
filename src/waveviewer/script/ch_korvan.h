#pragma once

#include "waveviewer/script/ch_sdf_export_dialog.h"

class WavePanel;

/// "wave_viewer". The export's commands are also understood without that level.
class chKorvan : public PanelScriptHandler
{
public:
    chKorvan(WavePanel *panel, SdfExportDialog *exportDialog, const UnopenedCapture &unopened);

    void Handle(ScriptCmd *cmd, ScriptCmdReply *reply) override;

private:
    WavePanel *panel;
    SdfExportDialog *exportDialog;
    chSdfExportDialog exportHandler;
};
