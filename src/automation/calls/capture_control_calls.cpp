// Starting and stopping captures, of one named unit or of several together.

#include "automation/calls/calls.h"

namespace Calls
{

static void ControlUnit(ScriptCall &call, const std::string &unit, const QString &action, Success &reply)
{
    SelectUnit(call, unit);
    call.SelectContext(captureControlContext);
    if (!call.Failed())
        call.Execute(action);
    HandleErrors(call, reply);
}

static void ControlUnits(ScriptCall &call, const QStringList &units, const QString &action, Success &reply)
{
    call.SelectContext("design_debugging.capture_control.multi_capture");
    call.Execute(action, {units.join(',')});
    HandleErrors(call, reply);
}

void CaptureConfig(ScriptCall &call, const CaptureConfigRequest &request, Success &reply)
{
    ControlUnit(call, request.cuname(), "configure", reply);
}

void CaptureStart(ScriptCall &call, const CaptureStartRequest &request, Success &reply)
{
    ControlUnit(call, request.cuname(), request.forced() ? "single" : "start", reply);
}

void CaptureStop(ScriptCall &call, const Name &request, Success &reply)
{
    ControlUnit(call, request.name(), "stop", reply);
}

void CaptureDownloadData(ScriptCall &call, const Name &request, Success &reply)
{
    ControlUnit(call, request.name(), "download_data", reply);
}

void CaptureStartMulti(ScriptCall &call, const CaptureStartMultiRequest &request, Success &reply)
{
    QStringList units;
    for (const std::string &name : request.cunames()) {
        if (!name.empty())
            units += Text(name);
    }
    ControlUnits(call, units, request.forced() ? "single" : "start", reply);
}

void CaptureStopMulti(ScriptCall &call, const Empty &, Success &reply)
{
    ControlUnits(call, {}, "stop", reply);
}

} // namespace Calls
