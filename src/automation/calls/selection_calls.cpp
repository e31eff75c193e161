// The capture unit and the data group that the other calls mean, and what a unit's settings may be.

#include "automation/calls/calls.h"
#include "debugging/script/sce_get_capture_range.h"

namespace Calls
{

static constexpr char unitContext[] = "design_debugging.capture_unit";
static constexpr char dataGroupContext[] = "design_debugging.capture_unit.data_group";

void SelectUnit(ScriptCall &call, const std::string &name)
{
    call.SelectContext(unitContext);
    call.Execute("select", {Text(name)});
}

static void Fill(GetCaptureRangeReply &reply, const SceGetCaptureRange &ranges)
{
    const auto fill = [](GetCaptureRangeReply::Range *field, const SceGetCaptureRange::Range &range) {
        field->set_min(range.first);
        field->set_max(range.second);
    };
    fill(reply.mutable_nrofcapturesrange(), ranges.getNrOfCapturesRange());
    fill(reply.mutable_samplespercapturerange(), ranges.getSamplesPerCaptureRange());
    fill(reply.mutable_triggerpositionrange(), ranges.getTriggerPositionRange());
    reply.set_nrofcaptures(ranges.getNrOfCaptures());
    reply.set_samplespercapture(ranges.getSamplesPerCapture());
    reply.set_triggerposition(ranges.getTriggerPosition());
    for (quint32 i = 0; i < ranges.getSamplesPerCaptureListLength(); ++i)
        reply.add_samplespercapturelist(ranges.samplesPerCaptureListAt(i));
}

/// The ranges depend on the mode and the samples, so it sets these, and they stay set.
void GetCaptureRange(ScriptCall &call, const GetCaptureRangeRequest &request, GetCaptureRangeReply &reply)
{
    Success &success = *reply.mutable_success();
    SelectUnit(call, request.cuname());
    if (!call.Failed())
        SetTransferMode(call, request.transfertype(), success);
    if (!call.Failed())
        call.Set("samples_per_capture", QString::number(request.samplespercapture()));
    if (!call.Failed()) {
        SceGetCaptureRange ranges;
        call.SelectContext(captureControlContext);
        call.Execute("get_capture_range", {}, &ranges);
        if (!call.Failed())
            Fill(reply, ranges);
    }
    HandleErrors(call, success);
}

void SelectCaptureUnit(ScriptCall &call, const Name &request, Success &reply)
{
    SelectUnit(call, request.name());
    HandleErrors(call, reply);
}

void SelectedCaptureUnit(ScriptCall &call, const Empty &, Name &reply)
{
    call.SelectContext(unitContext);
    reply.set_name(call.Get("name").toStdString());
}

void SelectDataGroup(ScriptCall &call, const Name &request, Success &reply)
{
    call.SelectContext(dataGroupContext);
    call.Execute("select", {Text(request.name())});
    HandleErrors(call, reply);
}

void SelectedDataGroup(ScriptCall &call, const Empty &, Name &reply)
{
    call.SelectContext(dataGroupContext);
    reply.set_name(call.Get("name").toStdString());
}

} // namespace Calls
