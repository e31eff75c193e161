#include "debugging/script/ch_design_debugging_single_capture_unit.h"

#include "debugging/page/design_debugging_single_capture_unit.h"
#include "debugging/page/wave_viewer_widget.h"
#include "debugging/settings/capture_settings_widget.h"
#include "waveviewer/shell/korvan.h"

chDesignDebuggingSingleCaptureUnit::chDesignDebuggingSingleCaptureUnit(
    const DesignDebuggingSingleCaptureUnit &tab)
    : PanelScriptHandler("capture_unit"), dataGroup(tab.DataGroupSelection()),
      captureSettings(tab.CaptureSettings()), equations(tab.TriggerAndQualification()), tab(tab)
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
    // A script would take them for those of the capture that is "Done".
    if (cmd->CurrentContext().endsWith("export_waves.export") && tab.ShowsEarlierCapture())
        return ScriptAnswer::Refusal("The wave viewer doesn't have the waves of the last capture.")
            .Give(cmd, reply);

    // When the status says "Done", the viewer has only begun to load the capture.
    const QPointer<Korvan> viewer = tab.WaveViewer()->Viewer();
    tab.WaveViewer()->WaitForLoad();
    if (viewer) // the window may have closed meanwhile, and taken this handler along
        viewer->GetScriptCmdHandler()->Handle(cmd, reply);
}
