#pragma once

#include "automation/calls/calls.h"
#include "automation/calls/python_grpc_msg_server.h"
#include "foundation/hand_over.h"

#include <Python.grpc.pb.h>

#define UNARY(name, Request, Reply)                                                                          \
    Status name(Context *, const pythonGrpc::Request *request, pythonGrpc::Reply *reply) override            \
    {                                                                                                        \
        dispatch.Run([&](ScriptCall &call) { Calls::name(call, *request, *reply); });                        \
        return Status::OK;                                                                                   \
    }

#define STREAMED(name, Request, Reply)                                                                       \
    Status name(Context *context, const pythonGrpc::Request *request,                                        \
                grpc::ServerWriter<pythonGrpc::Reply> *writer) override                                      \
    {                                                                                                        \
        Calls::name(dispatch, *request, RepliesOf<pythonGrpc::Reply>(context, writer));                      \
        return Status::OK;                                                                                   \
    }

/// Where gRPC's threads come in. Every call ends with the status OK.
class PythonGrpcService : public pythonGrpc::PythonGrpc::Service
{
public:
    /// The function is called in threads of the server.
    PythonGrpcService(chMain &root, std::function<void()> closeApp)
        : dispatch(root), closeApp(std::move(closeApp))
    {
    }

    PythonGrpcMsgServer &getMsgServer() { return msgServer; }

    void CloseWaitingClients()
    {
        dispatch.Close();
        guiClosed.MarkDone();
    }

private:
    using Status = grpc::Status;
    using Context = grpc::ServerContext;

    // These four never wait for a turn.
    Status Ping(Context *, const pythonGrpc::PingRequest *request, pythonGrpc::PingReply *reply) override
    {
        reply->set_pongid(request->pingid());
        return Status::OK;
    }

    Status WaitGuiClosed(Context *, const pythonGrpc::WaitGuiClosedRequest *request,
                         pythonGrpc::WaitGuiClosedReply *reply) override
    {
        using Time = std::chrono::milliseconds;
        reply->set_timeout(
            !guiClosed.WaitFor(request->timeout() < 0 ? Time::max() : Time(request->timeout())));
        return Status::OK;
    }

    Status Close(Context *, const pythonGrpc::Empty *, pythonGrpc::Success *reply) override
    {
        closeApp();
        reply->set_success(true);
        return Status::OK;
    }

    Status MsgStream(
        Context *context,
        grpc::ServerReaderWriter<pythonGrpc::MsgStreamReply, pythonGrpc::MsgStreamRequest> *stream) override
    {
        msgServer.Run(RequestsOf<pythonGrpc::MsgStreamRequest>(context, stream),
                      RepliesOf<pythonGrpc::MsgStreamReply>(context, stream));
        return Status::OK;
    }

    Status ProjectFileSend(Context *context, grpc::ServerReader<pythonGrpc::ProjectFileSendRequest> *reader,
                           pythonGrpc::ProjectFileSendReply *reply) override
    {
        Calls::ProjectFileSend(dispatch, RequestsOf<pythonGrpc::ProjectFileSendRequest>(context, reader),
                               *reply);
        return Status::OK;
    }

    UNARY(ShowGui, Empty, Empty)
    UNARY(HideGui, Empty, Empty)
    UNARY(ProjectFile, ProjectFileAction, Success)
    UNARY(VantelConnection, VantelConnectionRequest, Success)
    UNARY(SessionConnection, SessionConnectionRequest, Success)
    UNARY(IpConnection, IpConnectionRequest, Success)
    UNARY(IpLinkUp, Empty, LinkUp)
    UNARY(IpValid, Empty, IpValidReply)

    UNARY(GetCaptureRange, GetCaptureRangeRequest, GetCaptureRangeReply)
    UNARY(SelectCaptureUnit, Name, Success)
    UNARY(SelectedCaptureUnit, Empty, Name)
    UNARY(SelectDataGroup, Name, Success)
    UNARY(SelectedDataGroup, Empty, Name)

    UNARY(SelectEquation, SelectEquationInfo, Success)
    UNARY(SelectedEquation, Empty, SelectEquationInfo)
    UNARY(AddTrigger, Name, Success)
    UNARY(RemoveTrigger, Name, Success)
    UNARY(RemoveAllTriggers, Empty, Success)
    UNARY(SetTriggerSignalEnable, TriggerSignalEnableRequest, Success)
    UNARY(GetTriggerSignalEnable, Name, TriggerSignalEnableReply)
    UNARY(SetTriggerOperation, TriggerOperationRequest, Success)
    UNARY(GetTriggerOperation, Name, TriggerOperationReply)
    UNARY(SetTriggerRadix, TriggerRadixRequest, Success)
    UNARY(GetTriggerRadix, Name, TriggerRadixReply)
    UNARY(SetOutputEquation, OutputEquation, Success)
    UNARY(GetOutputEquation, Empty, OutputEquationReply)
    UNARY(SetCrossTriggering, CrossTriggeringRequest, Success)
    UNARY(GetCrossTriggering, Empty, CrossTriggeringReply)

    UNARY(MakeRuvirBus, MakeRuvirBusRequest, Success)
    UNARY(RenameRuvir, RenameRuvirRequest, Success)
    UNARY(RestoreRuvir, RestoreRuvirRequest, Success)
    UNARY(SplitRuvirBus, SplitRuvirBusRequest, Success)
    UNARY(RenameProbes, RenameProbesRequest, Success)
    STREAMED(GetProbes, GetProbesRequest, GetProbesReply)

    UNARY(SetNrOfCaptures, Value, Empty)
    UNARY(GetNrOfCaptures, Empty, Value)
    UNARY(SetTransferMode, TransferType, Success)
    UNARY(GetTransferMode, Empty, TransferType)
    UNARY(SetSamplesPerCapture, ValueLong, SetSamplesPerCaptureReply)
    UNARY(GetSamplesPerCapture, Empty, ValueLong)
    UNARY(SetManualDataDownload, Enable, Success)
    UNARY(GetManualDataDownload, Empty, Enable)
    UNARY(SetDisableWaveEncoding, Enable, Success)
    UNARY(GetDisableWaveEncoding, Empty, Enable)
    UNARY(SetTriggerPosition, ValueLong, Success)
    UNARY(GetTriggerPosition, Empty, ValueLong)
    UNARY(SetTriggerCounter, SetTriggerCounterRequest, Success)
    UNARY(GetTriggerCounter, TriggerCounterRequest, TriggerCounterReply)
    UNARY(GetCaptureState, Empty, CaptureState)
    UNARY(GetStoredCaptures, Empty, ValueLong)
    UNARY(GetStoredSamples, Empty, ValueLong)
    UNARY(GetTransferProgress, Empty, Value)

    UNARY(CaptureConfig, CaptureConfigRequest, Success)
    UNARY(CaptureStart, CaptureStartRequest, Success)
    UNARY(CaptureStop, Name, Success)
    UNARY(CaptureDownloadData, Name, Success)
    UNARY(CaptureStartMulti, CaptureStartMultiRequest, Success)
    UNARY(CaptureStopMulti, Empty, Success)

    UNARY(SetExportWavesSamples, WavesExportSamples, Success)
    UNARY(GetExportWavesSamples, Empty, WavesExportSamples)
    UNARY(SetExportWavesRange, WavesExportRange, Success)
    UNARY(GetExportWavesRange, Empty, WavesExportRange)
    UNARY(SetExportWavesFormat, WavesExportFormat, Success)
    UNARY(GetExportWavesFormat, Empty, WavesExportFormat)
    UNARY(SetExportWavesRadix, WavesExportRadix, Success)
    UNARY(GetExportWavesRadix, Empty, WavesExportRadix)
    STREAMED(ExportWaves, ExportWavesRequest, ExportWavesReply)
    UNARY(ExportRawWaves, ExportRawWavesRequest, ExportRawWavesReply)
    STREAMED(GetVantelFile, GetVantelFileRequest, GetVantelFileReply)
    UNARY(DeleteVantelFiles, DeleteVantelFilesRequest, Success)
    UNARY(GetDirInfo, GetDirInfoRequest, GetDirInfoReply)

    template <class Request>
    static RequestStream<Request> RequestsOf(Context *context, auto *reader)
    {
        return {[reader](Request &request) { return reader->Read(&request); },
                [context] { return context->IsCancelled(); }};
    }

    template <class Reply>
    static ReplyStream<Reply> RepliesOf(Context *context, auto *writer)
    {
        return {[writer](const Reply &reply) { return writer->Write(reply); },
                [context] { return context->IsCancelled(); }, [context] { context->TryCancel(); }};
    }

    Dispatch dispatch;
    const std::function<void()> closeApp;
    const HandOver guiClosed;
    PythonGrpcMsgServer msgServer;
};

#undef UNARY
#undef STREAMED
