// Captures: their ranges and configuration, start and stop, and state.

#include "applianceclient/transport/management_channel.h"
#include "applianceclient/transport/vt_grpc_client.h"
#include "capturetypes/capture_ranges.h"
#include "capturetypes/capture_state.h"

using Stub = ManagementChannel::Stub;

namespace
{

template <class Request>
Request ForUnit(unsigned logicalUnitUuid, unsigned captureUnitIndex)
{
    Request request;
    request.set_logicalunituuid(logicalUnitUuid);
    request.set_captureunitindex(captureUnitIndex);
    return request;
}

dovGrpc::CaptureStartStopRequest ForUnits(const QList<unsigned> &logicalUnitUuids,
                                          const QList<unsigned> &captureUnitIndexes)
{
    dovGrpc::CaptureStartStopRequest request;
    request.mutable_logicalunituuid()->Add(logicalUnitUuids.cbegin(), logicalUnitUuids.cend());
    request.mutable_captureunitindex()->Add(captureUnitIndexes.cbegin(), captureUnitIndexes.cend());
    return request;
}

void WriteQuery(const CaptureRangesRequest &query, dovGrpc::CaptureRangesRequest &request)
{
    request.set_samplewidth(query.getSampleWidth());
    request.set_ipmemory(query.getIpMemory());
    request.set_transfertype(query.getTransferType() == CaptureConfigVantel::Streaming ? dovGrpc::Streaming
                                                                                       : dovGrpc::Burst);
    request.set_transfertypechanged(query.getTransferTypeChanged());
    request.set_nrofcaptures(query.getNrOfCaptures());
    request.set_nrofcaptureschanged(query.getNrOfCapturesChanged());
    request.set_samplespercapture(query.getSamplesPerCapture());
    request.set_samplespercapturechanged(query.getSamplesPerCaptureChanged());
    request.set_triggerposition(query.getTriggerPosition());
    request.set_triggerpositionchanged(query.getTriggerPositionChanged());
    request.set_iptype(query.getIpType() != 0 ? dovGrpc::CaptureRangesRequest::ExtendedWidthIp
                                              : dovGrpc::CaptureRangesRequest::DefaultIp);
}

void ReadRanges(const dovGrpc::CaptureRangesReply &reply, CaptureRangesReply &ranges)
{
    ranges.setNrOfCapturesRangeMin(reply.nrofcapturesrange().min());
    ranges.setNrOfCapturesRangeMax(reply.nrofcapturesrange().max());
    ranges.setNrOfCaptures(reply.nrofcaptures());
    ranges.setSamplesPerCaptureRangeMin(reply.samplespercapturerange().min());
    ranges.setSamplesPerCaptureRangeMax(reply.samplespercapturerange().max());
    ranges.setSamplesPerCaptureList(
        QList<quint64>(reply.samplespercapturelist().begin(), reply.samplespercapturelist().end()));
    ranges.setSamplesPerCapture(reply.samplespercapture());
    ranges.setTriggerPositionRangeMin(reply.triggerpositionrange().min());
    ranges.setTriggerPositionRangeMax(reply.triggerpositionrange().max());
    ranges.setTriggerPosition(reply.triggerposition());
}

void WriteSummary(const CaptureConfigVantel &config, dovGrpc::CaptureConfigVantel &summary)
{
    for (quint32 index = 0; index < config.SignalCount(); ++index) {
        const CaptureConfigVantel::Signal &signal = *config.SignalAt(index);
        dovGrpc::RuvirInfo *info = summary.add_ruvirinfo();
        info->set_name(ToWire(signal.name));
        info->set_width(signal.width);
        info->set_istrigger(signal.trigger);
    }
    summary.set_samplesfile(ToWire(config.getSamplesFile()));
    summary.set_manualdatadownload(config.getManualDataDownload());
    summary.set_disablewaveencoding(config.getDisableWaveEncoding());
    summary.set_datapadding(config.getDataPadding());
    summary.set_samplingfrequency(qint64(config.getSamplingFrequency()));
    summary.set_crosstriggerfrequency(qint64(config.getCrossTriggeringFrequency()));
    summary.set_triggerlatency(config.getTriggeringLatency());
}

void ReadConfig(const dovGrpc::GetCaptureConfigReply &reply, CaptureConfigVantel &config)
{
    config.setTransferMode(reply.transfermode() == dovGrpc::Burst       ? CaptureConfigVantel::Burst
                           : reply.transfermode() == dovGrpc::Streaming ? CaptureConfigVantel::Streaming
                                                                        : CaptureConfigVantel::UnknownMode);
    config.setSamplingFrequency(quint64(reply.samplingfrequency()));
    config.setNrOfCapturesRequested(quint64(reply.nrofcapturesrequested()));
    config.setNrOfCaptures(quint64(reply.nrofcaptures()));
    config.setSamplesPerCapture(quint64(reply.samplespercapture()));
    config.setTriggerPosition(reply.triggerposition());
    config.setTriggerCounterEnable(reply.triggercounterenable());
    config.setTriggerCounterValue(reply.triggercountervalue());
    config.setTriggerCounterContiguous(reply.triggercountercontiguous());
    config.setQualificationCounterEnable(reply.qualificationcounterenable());
    config.setQualificationCounterValue(reply.qualificationcountervalue());
    config.setQualificationCounterContiguous(reply.qualificationcountercontiguous());
}

} // namespace

ZemRes VtGrpcClient::CaptureRanges(unsigned logicalUnitUuid, unsigned captureUnitIndex,
                                   const CaptureRangesRequest &query, CaptureRangesReply &ranges)
{
    auto request = ForUnit<dovGrpc::CaptureRangesRequest>(logicalUnitUuid, captureUnitIndex);
    WriteQuery(query, request);
    dovGrpc::CaptureRangesReply reply;
    const ZemRes result = channel->Call(&Stub::CaptureRanges, request, reply);
    ReadRanges(reply, ranges);
    ranges.setSuccess(!result.HasError());
    return result;
}

ZemRes VtGrpcClient::SetCaptureConfig(unsigned logicalUnitUuid, unsigned captureUnitIndex,
                                      const QByteArray &data, const CaptureConfigVantel *config)
{
    auto request = ForUnit<dovGrpc::SetCaptureConfigRequest>(logicalUnitUuid, captureUnitIndex);
    request.set_data(data.toStdString());
    if (config)
        WriteSummary(*config, *request.mutable_vantelconfig());
    return channel->Call(&Stub::SetCaptureConfig, request);
}

ZemRes VtGrpcClient::GetCaptureConfig(unsigned logicalUnitUuid, unsigned captureUnitIndex, bool &found,
                                      CaptureConfigVantel &config)
{
    const auto request = ForUnit<dovGrpc::GetCaptureConfigRequest>(logicalUnitUuid, captureUnitIndex);
    dovGrpc::GetCaptureConfigReply reply;
    const ZemRes result = channel->Call(&Stub::GetCaptureConfig, request, reply);
    if (reply.success()) {
        found = reply.found();
        ReadConfig(reply, config);
    }
    return result;
}

ZemRes VtGrpcClient::CaptureStart(const QList<unsigned> &logicalUnitUuids,
                                  const QList<unsigned> &captureUnitIndexes, bool forced)
{
    auto request = ForUnits(logicalUnitUuids, captureUnitIndexes);
    request.set_start(!forced);
    request.set_forcedstart(forced);
    return channel->Call(&Stub::CaptureStartStop, request);
}

ZemRes VtGrpcClient::CaptureStop(const QList<unsigned> &logicalUnitUuids,
                                 const QList<unsigned> &captureUnitIndexes)
{
    auto request = ForUnits(logicalUnitUuids, captureUnitIndexes);
    request.set_stop(true);
    return channel->Call(&Stub::CaptureStartStop, request);
}

ZemRes VtGrpcClient::DownloadStart(unsigned logicalUnitUuid, unsigned captureUnitIndex)
{
    auto request = ForUnit<dovGrpc::DownloadStartStopRequest>(logicalUnitUuid, captureUnitIndex);
    request.set_start(true);
    return channel->Call(&Stub::DownloadStartStop, request);
}

ZemRes VtGrpcClient::DownloadStop(unsigned logicalUnitUuid, unsigned captureUnitIndex)
{
    auto request = ForUnit<dovGrpc::DownloadStartStopRequest>(logicalUnitUuid, captureUnitIndex);
    request.set_stop(true);
    return channel->Call(&Stub::DownloadStartStop, request);
}

ZemRes VtGrpcClient::EncodeStop(unsigned logicalUnitUuid, unsigned captureUnitIndex)
{
    auto request = ForUnit<dovGrpc::EncodeStartStopRequest>(logicalUnitUuid, captureUnitIndex);
    request.set_stop(true);
    return channel->Call(&Stub::EncodeStartStop, request);
}

ZemRes VtGrpcClient::CaptureState(unsigned logicalUnitUuid, unsigned captureUnitIndex, CaptureInfo &info)
{
    const auto request = ForUnit<dovGrpc::CaptureStateRequest>(logicalUnitUuid, captureUnitIndex);
    dovGrpc::CaptureStateReply reply;
    const ZemRes result = channel->Call(&Stub::CaptureState, request, reply, shortCallLimit);
    if (!reply.success())
        return result;
    info.setState(CaptureInfo::State(reply.state()));
    info.setCaptureNr(reply.capturenr());
    info.setSampleNr(reply.samplenr());
    info.setProgress(quint8(reply.progress()));
    info.setCaptureAborted(reply.captureaborted());
    info.setTransferAborted(reply.transferaborted());
    info.setEncodingAborted(reply.encodingaborted());
    info.setOverflow(reply.overflow());
    info.setOutputFolder(FromWire(reply.outputfolder()));
    return result;
}

ZemRes VtGrpcClient::DeleteCapture(unsigned logicalUnitUuid, unsigned captureUnitIndex, bool updateSdf)
{
    auto request = ForUnit<dovGrpc::DeleteCaptureRequest>(logicalUnitUuid, captureUnitIndex);
    request.set_updatesdf(updateSdf);
    return channel->Call(&Stub::DeleteCapture, request);
}
