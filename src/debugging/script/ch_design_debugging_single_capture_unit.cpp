#include "debugging/script/ch_design_debugging_single_capture_unit.h"

#include "debugging/page/design_debugging_single_capture_unit.h"
#include "debugging/page/wave_viewer_widget.h"
#include "waveviewer/shell/korvan.h"

chDesignDebuggingSingleCaptureUnit::chDesignDebuggingSingleCaptureUnit(
    const DesignDebuggingSingleCaptureUnit &tab)
    : PanelScriptHandler("capture_unit"), dataGroup(tab.DataGroupSelection()),
      captureSettings(tab.CaptureSettings()), equations(tab.TriggerAndQualification()),
      waveViewer(tab.WaveViewer())
{
    AddHandler(&dataGroup);
    AddHandler(&captureSettings);
    AddHandler(&equations);
}

void chDesignDebuggingSingleCaptureUnit::PassOn(ScriptCmd *cmd, ScriptCmdReply *reply)
{
    PanelScriptHandler::PassOn(cmd, reply);
    if (cmd->getHandled())
        return;
    // When the status says "Done", the viewer has only begun to load the capture.
    const QPointer<Korvan> viewer = waveViewer->Viewer();
    waveViewer->WaitForLoad();
    if (viewer) // the window may have closed meanwhile, and taken this handler along
        viewer->GetScriptCmdHandler()->Handle(cmd, reply);
}
