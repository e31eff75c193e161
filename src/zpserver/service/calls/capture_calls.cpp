#include "zpserver/capture/capture_limits.h"
#include "zpserver/service/call.h"

namespace
{

/// Null, and the reason in the result, when there is no such capture unit.
CaptureUnit *FindCaptureUnit(const NamedUnit &unit, quint32 index, ZemRes &result)
{
    const auto found = unit.state.captureUnits.find(index);
    if (!unit.state.project)
        result = Refusal(QString("Logical unit %1 has no project.").arg(unit.info.uuid()));
    else if (found == unit.state.captureUnits.end())
        result = Refusal(QString("The project has no capture unit %1.").arg(index));
    return result.HasError() ? nullptr : &found->second;
}

/// Serves a request that names one capture unit.
template <auto function, typename Request, typename Reply>
ZemRes OnCaptureUnit(Call &, const NamedUnit &unit, const Request &request, Reply &reply)
{
    ZemRes missing;
    CaptureUnit *captureUnit = FindCaptureUnit(unit, request.captureunitindex(), missing);
    return captureUnit ? function(unit, *captureUnit, request, reply) : missing;
}

template <auto function, typename Request, typename Reply>
Route RouteFor(const char *name, ZemRes (*)(const NamedUnit &, CaptureUnit &, const Request &, Reply &))
{
    return {name, OnCaptureUnit<function, Request, Reply>};
}

template <auto function>
Route CaptureUnitRoute(const char *name)
{
    return RouteFor<function>(name, function);
}

ZemRes NoMemory(quint32 index) { return Refusal(QString("Capture unit %1 has no memory.").arg(index)); }
ZemRes Running(quint32 index) { return Refusal(QString("Capture unit %1 is running.").arg(index)); }

void SetRange(pb::Range *range, quint64 min, quint64 max)
{
    range->set_min(min);
    range->set_max(max);
}

ZemRes CaptureRanges(const NamedUnit &, CaptureUnit &unit, const pb::CaptureRangesRequest &request,
                     pb::CaptureRangesReply &reply)
{
    const CaptureLimits limits(unit.memoryInMiB, request.samplewidth(), request.ipmemory());
    if (!limits.HasMemory())
        return NoMemory(request.captureunitindex());
    const CaptureLimits::Counts counts =
        limits.Nearest({request.samplespercapture(), request.nrofcaptures(), request.triggerposition()},
                       request.transfertype() == pb::Streaming);
    reply.set_samplespercapture(counts.samplesPerCapture);
    reply.set_nrofcaptures(counts.nrOfCaptures);
    reply.set_triggerposition(counts.triggerPosition);
    for (const quint64 size : limits.getBurstSizes())
        reply.add_samplespercapturelist(size);
    SetRange(reply.mutable_samplespercapturerange(), CaptureLimits::smallestSize, limits.getRows());
    SetRange(reply.mutable_nrofcapturesrange(), 1, limits.getRows() / counts.samplesPerCapture);
    SetRange(reply.mutable_triggerpositionrange(), 0, counts.samplesPerCapture - 1);
    return {};
}

CaptureConfigVantel SummaryOf(const pb::CaptureConfigVantel &sent)
{
    CaptureConfigVantel config;
    for (const pb::RuvirInfo &signal : sent.ruvirinfo())
        config.AddSignal({Text(signal.name()), signal.width(), signal.istrigger()});
    config.setSamplesFile(Text(sent.samplesfile()));
    config.setManualDataDownload(sent.manualdatadownload());
    config.setDisableWaveEncoding(sent.disablewaveencoding());
    config.setDataPadding(sent.datapadding());
    config.setSamplingFrequency(quint64(sent.samplingfrequency()));
    config.setCrossTriggeringFrequency(quint64(sent.crosstriggerfrequency()));
    config.setTriggeringLatency(sent.triggerlatency());
    return config;
}

ZemRes CheckCounts(const CaptureDocument &document, quint32 memoryInMiB)
{
    const CaptureLimits limits(memoryInMiB, document.nrOfProbes, document.fifoDepth);
    if (!limits.HasMemory())
        return NoMemory(document.pattern.unit);
    const CaptureConfigVantel &config = document.config;
    const CaptureLimits::Counts asked{config.getSamplesPerCapture(), config.getNrOfCaptures(),
                                      quint64(config.getTriggerPosition())};
    const CaptureLimits::Counts nearest =
        limits.Nearest(asked, config.getTransferMode() == CaptureConfigVantel::Streaming);
    if (asked == nearest)
        return {};
    return Refusal(
        QString("The capture is out of range. The nearest is nrOfCaptures %1, samplesPerCapture %2, "
                "triggerPosition %3.")
            .arg(nearest.nrOfCaptures)
            .arg(nearest.samplesPerCapture)
            .arg(nearest.triggerPosition));
}

ZemRes SetCaptureConfig(const NamedUnit &, CaptureUnit &unit, const pb::SetCaptureConfigRequest &request,
                        pb::SetCaptureConfigReply &)
{
    if (unit.IsRunning())
        return Running(request.captureunitindex());
    CaptureDocument document;
    document.config = SummaryOf(request.vantelconfig());
    ZemRes result = document.Read(QByteArray::fromStdString(request.data()), request.captureunitindex());
    if (!result.HasError())
        result = CheckCounts(document, unit.memoryInMiB);
    if (!result.HasError())
        unit.document = document;
    return result;
}

/// A client may ask before it has sent its project; then nothing is found.
ZemRes GetCaptureConfig(Call &, const NamedUnit &unit, const pb::GetCaptureConfigRequest &request,
                        pb::GetCaptureConfigReply &reply)
{
    ZemRes missing;
    const CaptureUnit *captureUnit = FindCaptureUnit(unit, request.captureunitindex(), missing);
    if (!captureUnit || !captureUnit->document)
        return unit.state.project ? missing : ZemRes();
    const CaptureConfigVantel &config = captureUnit->document->config;
    reply.set_found(true);
    reply.set_transfermode(config.getTransferMode() == CaptureConfigVantel::Streaming ? pb::Streaming
                                                                                      : pb::Burst);
    reply.set_samplingfrequency(qint64(config.getSamplingFrequency()));
    reply.set_nrofcapturesrequested(qint64(config.getNrOfCaptures()));
    reply.set_nrofcaptures(qint64(config.getNrOfCaptures()));
    reply.set_samplespercapture(qint64(config.getSamplesPerCapture()));
    reply.set_triggerposition(config.getTriggerPosition());
    reply.set_triggercounterenable(config.getTriggerCounterEnable());
    reply.set_triggercountervalue(config.getTriggerCounterValue());
    reply.set_triggercountercontiguous(config.getTriggerCounterContiguous());
    reply.set_qualificationcounterenable(config.getQualificationCounterEnable());
    reply.set_qualificationcountervalue(config.getQualificationCounterValue());
    reply.set_qualificationcountercontiguous(config.getQualificationCounterContiguous());
    reply.set_manualdatadownload(config.getManualDataDownload());
    reply.set_disablewaveencoding(config.getDisableWaveEncoding());
    return {};
}

/// A capture unit that is started or stopped together with others.
struct Member {
    CaptureUnit *unit = nullptr;
    CaptureDocuments documents;
    QString folder;
};

ZemRes Prepare(const Call &call, quint32 unitId, quint32 index, bool forStart, Member &member)
{
    const std::optional<NamedUnit> unit = NamedUnit::Find(call, unitId);
    if (!unit)
        return NamedUnit::Missing(unitId);
    ZemRes missing;
    member.unit = FindCaptureUnit(*unit, index, missing);
    if (!member.unit || !forStart)
        return missing;
    if (member.unit->IsRunning())
        return Running(index);
    if (!member.unit->document)
        return Refusal(QString("Capture unit %1 has no configuration.").arg(index));
    for (const auto &[otherIndex, other] : unit->state.captureUnits)
        if (other.document)
            member.documents.emplace(otherIndex, *other.document);
    return call.simulator.storage.MakeFolder(unit->Folder(), member.folder);
}

/// All units or none.
ZemRes CaptureStartStop(Call &call, const pb::CaptureStartStopRequest &request, pb::CaptureStartStopReply &)
{
    if (request.start() + request.forcedstart() + request.stop() != 1)
        return Refusal("A capture is either started, forced or stopped.");
    if (request.logicalunituuid_size() != request.captureunitindex_size())
        return Refusal("Each capture unit needs its logical unit.");
    std::map<std::pair<quint32, quint32>, Member> members;
    for (int i = 0; i < request.captureunitindex_size(); ++i) {
        const std::pair place(request.logicalunituuid(i), request.captureunitindex(i));
        if (const ZemRes ready = Prepare(call, place.first, place.second, !request.stop(), members[place]);
            ready.HasError())
            return ready;
    }
    for (const auto &[place, member] : members) {
        if (request.stop())
            member.unit->Stop();
        else
            member.unit->Start(member.documents, request.forcedstart(), member.folder);
    }
    return {};
}

ZemRes DownloadStartStop(const NamedUnit &, CaptureUnit &unit, const pb::DownloadStartStopRequest &request,
                         pb::DownloadStartStopReply &)
{
    if (request.stop())
        unit.CancelDownload();
    else if (!request.start() || !unit.StartDownload())
        return Refusal(QString("Capture unit %1 has nothing to download.").arg(request.captureunitindex()));
    return {};
}

ZemRes EncodeStartStop(const NamedUnit &, CaptureUnit &unit, const pb::EncodeStartStopRequest &request,
                       pb::EncodeStartStopReply &)
{
    if (!request.stop())
        return Refusal("The encoding starts by itself, after the transfer.");
    unit.CancelEncoding();
    return {};
}

ZemRes CaptureState(const NamedUnit &owner, CaptureUnit &unit, const pb::CaptureStateRequest &,
                    pb::CaptureStateReply &reply)
{
    const CaptureUnit::Status status = unit.TakeStatus();
    reply.set_state(status.state);
    reply.set_capturenr(status.wholeCaptures);
    reply.set_samplenr(status.sampleNr);
    reply.set_progress(quint32(status.progress));
    reply.set_captureaborted(status.captureAborted);
    reply.set_transferaborted(status.transferAborted);
    reply.set_encodingaborted(status.encodingAborted);
    reply.set_overflow(status.overflow);
    reply.set_outputfolder(owner.Folder().toStdString());
    if (!status.failure.isEmpty()) { // the flags don't say why
        constexpr quint32 errorType = 3;
        EventLine::Events events;
        pb::MsgStreamReply::Generic *error = events.add_generic();
        error->set_type(errorType);
        error->set_errcode(quint32(ZemErrCodes::RequestRefused));
        error->set_message(status.failure.toStdString());
        owner.TellHolder(events);
    }
    return {};
}

ZemRes DeleteCapture(const NamedUnit &, CaptureUnit &unit, const pb::DeleteCaptureRequest &,
                     pb::DeleteCaptureReply &)
{
    unit.Delete();
    return {};
}

} // namespace

Routes CaptureRoutes()
{
    return {
        CaptureUnitRoute<CaptureRanges>("CaptureRanges"),
        CaptureUnitRoute<SetCaptureConfig>("SetCaptureConfig"),
        {"GetCaptureConfig", GetCaptureConfig},
        {"CaptureStartStop", Access::CapturePort, CaptureStartStop},
        CaptureUnitRoute<DownloadStartStop>("DownloadStartStop"),
        CaptureUnitRoute<EncodeStartStop>("EncodeStartStop"),
        CaptureUnitRoute<CaptureState>("CaptureState"),
        CaptureUnitRoute<DeleteCapture>("DeleteCapture"),
    };
}
