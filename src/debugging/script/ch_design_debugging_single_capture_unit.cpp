#include "debugging/script/ch_design_debugging_single_capture_unit.h"

#include "capturetypes/remote_path.h"
#include "capturetypes/vantel_intf.h"
#include "debugging/page/design_debugging_single_capture_unit.h"
#include "debugging/page/wave_viewer_widget.h"
#include "debugging/settings/capture_settings_widget.h"
#include "waveviewer/shell/korvan.h"

static ScriptAnswer NameFiles(const QStringList &files, VantelIntf &appliance)
{
    QStringList names;
    for (const QString &file : files) {
        bool exists = false;
        if (const ZemRes asked = appliance.FileExists(file, exists); asked.HasError())
            return ScriptAnswer::Of(asked);
        if (!exists)
            return ScriptAnswer::Refusal(
                QString("File '%1' not found.").arg(RemotePath::FromName(file).path));
        names += appliance.NameForScripts(file);
    }
    return names.join(" - ");
}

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
    // A capture without waves isn't brought to the project, where the viewer looks for its files.
    if (cmd->CurrentContext().endsWith("export_waves.export_raw") && !tab.RawFiles().isEmpty())
        return NameFiles(tab.RawFiles(), *tab.Appliance()).Give(cmd, reply);

    if (const QString refusal = tab.ExportRefusal();
        !refusal.isEmpty() && cmd->CurrentContext().contains("export_waves.export"))
        return ScriptAnswer::Refusal(refusal).Give(cmd, reply);

    // When the status says "Done", the viewer has only begun to load the capture.
    const QPointer<Korvan> viewer = tab.WaveViewer()->Viewer();
    const int before = tab.CaptureSettings()->TimesReplaced();
    tab.WaveViewer()->WaitForLoad();
    // The window may have closed meanwhile, and taken this handler along.
    if (viewer && tab.CaptureSettings()->TimesReplaced() == before)
        viewer->GetScriptCmdHandler()->Handle(cmd, reply);
}
