#include "debugging/script/ch_dd_multi_capture.h"

#include "debugging/page/multi_capture_widget.h"
#include "foundation/commands/script_setters.h"

static ScriptAnswer Start(MultiCaptureWidget &tab, const QString &units, bool immediate)
{
    if (const ScriptAnswer refusal = RequireDebugCore(); refusal.Failed())
        return refusal;
    const QStringList names = units.simplified().split(',', Qt::SkipEmptyParts);
    const int status = tab.StartCapture(names, immediate);
    const QString failure = status == -1 ? "Failed to start captures because a capture is already running."
                                         : "Failed to start captures.";
    return StatusAnswer(status, "Started capture.", WithReason(failure, tab.Refusal()));
}

chDdMultiCapture::chDdMultiCapture(MultiCaptureWidget *tab)
    : PanelScriptHandler("capture_control.multi_capture")
{
    Execute("start", [tab](const ScriptCmd &cmd) { return Start(*tab, cmd.Text(), false); });
    Execute("single", [tab](const ScriptCmd &cmd) { return Start(*tab, cmd.Text(), true); });
    Execute("stop", [tab](const ScriptCmd &) {
        if (const ScriptAnswer refusal = RequireDebugCore(); refusal.Failed() && !tab->AnyRunning())
            return refusal;
        const int status = tab->StopCapture();
        return StatusAnswer(status, "Stopped captures.",
                            WithReason("Failed to stop captures.", tab->Refusal()));
    });
}
