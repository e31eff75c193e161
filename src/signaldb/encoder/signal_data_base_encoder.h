#pragma once

#include "signaldb/encoder/encoder_pipeline.h"
#include "signaldb/encoder/file_encoder.h"
#include "signaldb/format/signal_data_base_close_actions.h"
#include "signaldb/format/signal_definition.h"

/// What the encoders of signal databases have in common. One encoder writes one file:
/// its settings, Init(), the values, WaitDone(), CloseOutputFile().
///
/// What it is given stays with the caller and must live until the file is closed.
class SignalDataBaseEncoder
{
public:
    virtual ~SignalDataBaseEncoder();

    void OpenOutputFile(const QString &path) { fileEncoder.setFilePath(path); }
    void SetSignalDefinition(const SignalDefinitions *definitions) { signalDefinitions = definitions; }
    /// May still change until the file is closed.
    void SetFileInfo(const FileInfo *info) { fileEncoder.SetFileInfo(info); }
    void SetCaptureInfo(const RuvirCaptureInfo *info) { fileEncoder.SetCaptureInfo(info); }

    /// 0, or -1 when the file can't be opened. With append the signals are added to an existing file.
    virtual int Init(bool append);

    /// Returns when all values are written; 0, or -1 after a failed write or a cancel.
    virtual int WaitDone();

    /// 0, or -1 when anything failed since Init(): no reader then opens a new file, and a file that was
    /// appended to is again what it was.
    int CloseOutputFile(const SignalDataBaseCloseActions &actions);

    /// Why one of these calls failed, as the end of a sentence.
    QString FailureReason() const;
    /// What FailureReason() gives when memory runs out. Outside of its own threads that is an exception.
    static QString OutOfMemory() { return QStringLiteral("the memory ran out"); }

    /// Drops what isn't written yet and makes all calls that wait return. May be called from any thread while
    /// the file is open.
    void Cancel();

protected:
    const SignalDefinitions *signalDefinitions = nullptr;
    std::unique_ptr<EncoderPipeline> pipeline; // from Init() to CloseOutputFile()

private:
    FileEncoder fileEncoder;
    bool isComplete = false;
    bool hasRunOutOfMemory = false;

    std::mutex cancelMutex; // guards the making and ending of the pipeline, and what follows
    bool isCancelled = false;
};
