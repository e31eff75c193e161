#pragma once

#include "automation/calls/streams.h"
#include "automation/dispatch.h"

#include <Python.pb.h>

/// The calls that run script commands. A failure goes into the reply, where that has a place for it.
namespace Calls
{
using namespace pythonGrpc;

/// Runs as a whole in its turn.
template <class Request, class Reply>
using Unary = void(ScriptCall &call, const Request &request, Reply &reply);
/// Runs in the server's thread and asks for its turn, so that a slow client holds up as little as can be.
template <class Request, class Reply>
using Streamed = void(Dispatch &dispatch, const Request &request, const ReplyStream<Reply> &stream);

// application_calls.cpp
Unary<Empty, Empty> ShowGui;
Unary<Empty, Empty> HideGui;
void ProjectFileSend(Dispatch &dispatch, const RequestStream<ProjectFileSendRequest> &stream,
                     ProjectFileSendReply &reply);
Unary<ProjectFileAction, Success> ProjectFile;
Unary<VantelConnectionRequest, Success> VantelConnection;
Unary<SessionConnectionRequest, Success> SessionConnection;
Unary<IpConnectionRequest, Success> IpConnection;
Unary<Empty, LinkUp> IpLinkUp;
Unary<Empty, IpValidReply> IpValid;

// selection_calls.cpp
Unary<GetCaptureRangeRequest, GetCaptureRangeReply> GetCaptureRange;
Unary<Name, Success> SelectCaptureUnit;
Unary<Empty, Name> SelectedCaptureUnit;
Unary<Name, Success> SelectDataGroup;
Unary<Empty, Name> SelectedDataGroup;

// trigger_calls.cpp
Unary<SelectEquationInfo, Success> SelectEquation;
Unary<Empty, SelectEquationInfo> SelectedEquation;
Unary<Name, Success> AddTrigger;
Unary<Name, Success> RemoveTrigger;
Unary<Empty, Success> RemoveAllTriggers;
Unary<TriggerSignalEnableRequest, Success> SetTriggerSignalEnable;
Unary<Name, TriggerSignalEnableReply> GetTriggerSignalEnable;
Unary<TriggerOperationRequest, Success> SetTriggerOperation;
Unary<Name, TriggerOperationReply> GetTriggerOperation;
Unary<TriggerRadixRequest, Success> SetTriggerRadix;
Unary<Name, TriggerRadixReply> GetTriggerRadix;
Unary<OutputEquation, Success> SetOutputEquation;
Unary<Empty, OutputEquationReply> GetOutputEquation;
Unary<CrossTriggeringRequest, Success> SetCrossTriggering;
Unary<Empty, CrossTriggeringReply> GetCrossTriggering;

// probe_calls.cpp
Unary<MakeRuvirBusRequest, Success> MakeRuvirBus;
Unary<RenameRuvirRequest, Success> RenameRuvir;
Unary<RestoreRuvirRequest, Success> RestoreRuvir;
Unary<SplitRuvirBusRequest, Success> SplitRuvirBus;
Unary<RenameProbesRequest, Success> RenameProbes;
Streamed<GetProbesRequest, GetProbesReply> GetProbes;

// capture_settings_calls.cpp
Unary<Value, Empty> SetNrOfCaptures;
Unary<Empty, Value> GetNrOfCaptures;
Unary<TransferType, Success> SetTransferMode;
Unary<Empty, TransferType> GetTransferMode;
Unary<ValueLong, SetSamplesPerCaptureReply> SetSamplesPerCapture;
Unary<Empty, ValueLong> GetSamplesPerCapture;
Unary<Enable, Success> SetManualDataDownload;
Unary<Empty, Enable> GetManualDataDownload;
Unary<Enable, Success> SetDisableWaveEncoding;
Unary<Empty, Enable> GetDisableWaveEncoding;
Unary<ValueLong, Success> SetTriggerPosition;
Unary<Empty, ValueLong> GetTriggerPosition;
Unary<SetTriggerCounterRequest, Success> SetTriggerCounter;
Unary<TriggerCounterRequest, TriggerCounterReply> GetTriggerCounter;
Unary<Empty, CaptureState> GetCaptureState;
Unary<Empty, ValueLong> GetStoredCaptures;
Unary<Empty, ValueLong> GetStoredSamples;
Unary<Empty, Value> GetTransferProgress;

// capture_control_calls.cpp
Unary<CaptureConfigRequest, Success> CaptureConfig;
Unary<CaptureStartRequest, Success> CaptureStart;
Unary<Name, Success> CaptureStop;
Unary<Name, Success> CaptureDownloadData;
Unary<CaptureStartMultiRequest, Success> CaptureStartMulti;
Unary<Empty, Success> CaptureStopMulti;

// export_and_file_calls.cpp
Unary<WavesExportSamples, Success> SetExportWavesSamples;
Unary<Empty, WavesExportSamples> GetExportWavesSamples;
Unary<WavesExportRange, Success> SetExportWavesRange;
Unary<Empty, WavesExportRange> GetExportWavesRange;
Unary<WavesExportFormat, Success> SetExportWavesFormat;
Unary<Empty, WavesExportFormat> GetExportWavesFormat;
Unary<WavesExportRadix, Success> SetExportWavesRadix;
Unary<Empty, WavesExportRadix> GetExportWavesRadix;
Streamed<ExportWavesRequest, ExportWavesReply> ExportWaves;
Unary<ExportRawWavesRequest, ExportRawWavesReply> ExportRawWaves;
Streamed<GetVantelFileRequest, GetVantelFileReply> GetVantelFile;
Unary<DeleteVantelFilesRequest, Success> DeleteVantelFiles;
Unary<GetDirInfoRequest, GetDirInfoReply> GetDirInfo;

// What several files need.
inline constexpr char captureControlContext[] = "design_debugging.capture_unit.capture_control";
inline constexpr char captureDataContext[] = "design_debugging.capture_unit.capture_control.data";
inline constexpr char captureTriggerContext[] = "design_debugging.capture_unit.capture_control.trigger";

inline QString Text(const std::string &field) { return QString::fromStdString(field); }
/// For words in the order of an enumeration, and the number of a text that is none of them.
inline int NumberOfWord(const QStringList &words, const QString &text, int otherwise)
{
    return text.isEmpty() || !words.contains(text) ? otherwise : int(words.indexOf(text));
}
void HandleErrors(const ScriptCall &call, Success &success);
void SelectUnit(ScriptCall &call, const std::string &name);
} // namespace Calls
