#include "signaldb/encoder/signal_data_base_encoder.h"

SignalDataBaseEncoder::~SignalDataBaseEncoder()
{
    pipeline.reset(); // whose threads write into the file
}

int SignalDataBaseEncoder::Init(bool append)
{
    fileEncoder.setSignalDefinitions(signalDefinitions);
    if (fileEncoder.Open(append) != 0)
        return -1;
    const std::lock_guard lock(cancelMutex);
    pipeline = std::make_unique<EncoderPipeline>(*signalDefinitions, &fileEncoder);
    if (isCancelled)
        pipeline->Cancel();
    return 0;
}

int SignalDataBaseEncoder::WaitDone()
{
    isComplete = pipeline && pipeline->Finish();
    hasRunOutOfMemory = pipeline && pipeline->HasRunOutOfMemory();
    return isComplete ? 0 : -1;
}

int SignalDataBaseEncoder::CloseOutputFile(const SignalDataBaseCloseActions &actions)
{
    {
        const std::lock_guard lock(cancelMutex);
        pipeline.reset();
    }
    if (isComplete)
        return fileEncoder.Close(actions);
    fileEncoder.Abandon();
    return -1;
}

QString SignalDataBaseEncoder::FailureReason() const
{
    return hasRunOutOfMemory ? OutOfMemory() : fileEncoder.FailureReason();
}

void SignalDataBaseEncoder::Cancel()
{
    const std::lock_guard lock(cancelMutex);
    isCancelled = true;
    if (pipeline)
        pipeline->Cancel();
}
