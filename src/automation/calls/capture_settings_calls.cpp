// The settings of the current capture unit, and how far its capture has come.

#include "automation/calls/calls.h"

namespace Calls
{

static QString GetSetting(ScriptCall &call, const QString &name)
{
    call.SelectContext(captureDataContext);
    return call.Get(name);
}

static void SetSwitch(ScriptCall &call, const QString &name, const Enable &request, Success &reply)
{
    call.SelectContext(captureDataContext);
    call.SetFlag(name, request.enable());
    HandleErrors(call, reply);
}

static QString GetStatus(ScriptCall &call, const QString &name)
{
    call.SelectContext("design_debugging.capture_unit.capture_control.status");
    return call.Get(name);
}

/// Of "3 of 10".
static qint64 LeadingNumber(const QString &text) { return text.section(' ', 0, 0).toLongLong(); }

/// No handler knows the property of an unknown type.
static QString CounterProperty(TriggerCounterType type, const QString &property)
{
    return QStringList{"trigger", "qualification"}.value(type) + "_counter_" + property;
}

void SetNrOfCaptures(ScriptCall &call, const Value &request, Empty &)
{
    call.SelectContext(captureDataContext);
    call.Set("number_of_captures", QString::number(request.value()));
}

void GetNrOfCaptures(ScriptCall &call, const Empty &, Value &reply)
{
    reply.set_value(GetSetting(call, "number_of_captures").toInt());
}

void SetTransferMode(ScriptCall &call, const TransferType &request, Success &reply)
{
    call.SelectContext(captureDataContext);
    call.Set("transfer_mode", request.type() == TransferType::Burst ? "burst" : "stream");
    HandleErrors(call, reply);
}

void GetTransferMode(ScriptCall &call, const Empty &, TransferType &reply)
{
    reply.set_type(GetSetting(call, "transfer_mode") == "burst" ? TransferType::Burst : TransferType::Stream);
}

void SetSamplesPerCapture(ScriptCall &call, const ValueLong &request, SetSamplesPerCaptureReply &reply)
{
    call.SelectContext(captureDataContext);
    // The sentence ends with the number that the panel took, and a full stop.
    const QString sentence = call.Set("samples_per_capture", QString::number(request.value()));
    reply.set_value(sentence.section(' ', -1).section('.', 0, 0).toLongLong());
    HandleErrors(call, *reply.mutable_success());
}

void GetSamplesPerCapture(ScriptCall &call, const Empty &, ValueLong &reply)
{
    reply.set_value(GetSetting(call, "samples_per_capture").toLongLong());
}

void SetManualDataDownload(ScriptCall &call, const Enable &request, Success &reply)
{
    SetSwitch(call, "manual_data_download", request, reply);
}

void GetManualDataDownload(ScriptCall &call, const Empty &, Enable &reply)
{
    reply.set_enable(GetSetting(call, "manual_data_download") == "true");
}

void SetDisableWaveEncoding(ScriptCall &call, const Enable &request, Success &reply)
{
    SetSwitch(call, "disable_wave_encoding", request, reply);
}

void GetDisableWaveEncoding(ScriptCall &call, const Empty &, Enable &reply)
{
    reply.set_enable(GetSetting(call, "disable_wave_encoding") == "true");
}

void SetTriggerPosition(ScriptCall &call, const ValueLong &request, Success &reply)
{
    call.SelectContext(captureTriggerContext);
    call.Set("trigger_position", QString::number(request.value()));
    HandleErrors(call, reply);
}

void GetTriggerPosition(ScriptCall &call, const Empty &, ValueLong &reply)
{
    call.SelectContext(captureTriggerContext);
    reply.set_value(call.Get("trigger_position").toLongLong());
}

void SetTriggerCounter(ScriptCall &call, const SetTriggerCounterRequest &request, Success &reply)
{
    call.SelectContext(captureTriggerContext);
    call.SetFlag(CounterProperty(request.type(), "enable"), request.enable());
    if (!call.Failed())
        call.Set(CounterProperty(request.type(), "value"), QString::number(request.value()));
    HandleErrors(call, reply);
}

void GetTriggerCounter(ScriptCall &call, const TriggerCounterRequest &request, TriggerCounterReply &reply)
{
    call.SelectContext(captureTriggerContext);
    reply.set_enable(call.GetFlag(CounterProperty(request.type(), "enable")));
    if (!call.Failed())
        reply.set_value(call.Get(CounterProperty(request.type(), "value")).toLongLong());
    HandleErrors(call, *reply.mutable_success());
}

void GetCaptureState(ScriptCall &call, const Empty &, CaptureState &reply)
{
    reply.set_state(GetStatus(call, "status").toStdString());
}

void GetStoredCaptures(ScriptCall &call, const Empty &, ValueLong &reply)
{
    reply.set_value(LeadingNumber(GetStatus(call, "capture")));
}

void GetStoredSamples(ScriptCall &call, const Empty &, ValueLong &reply)
{
    reply.set_value(LeadingNumber(GetStatus(call, "capture_samples")));
}

void GetTransferProgress(ScriptCall &call, const Empty &, Value &reply)
{
    reply.set_value(qint32(GetStatus(call, "transfer_progress").toLongLong()));
}

} // namespace Calls
