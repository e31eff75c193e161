#include "waveviewer/script/ch_korvan.h"

#include "waveviewer/display/wave_panel.h"
#include "waveviewer/exchange/sdf_export_dialog.h"

chKorvan::chKorvan(WavePanel *panel, SdfExportDialog *exportDialog, const UnopenedCapture &unopened)
    : PanelScriptHandler("wave_viewer"), panel(panel), exportDialog(exportDialog),
      exportHandler(exportDialog, unopened)
{
    AddHandler(&exportHandler);
}

void chKorvan::Handle(ScriptCmd *cmd, ScriptCmdReply *reply)
{
    quint64 first = 0;
    quint64 last = 0;
    panel->GetVisibleSamples(first, last);
    exportDialog->setVisibleSamples(first, last);

    PanelScriptHandler::Handle(cmd, reply);
    if (!cmd->getHandled())
        exportHandler.Handle(cmd, reply);
}
