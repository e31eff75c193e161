#include "debugging/capture/capture_progress.h"

#include "foundation/complete_table.h"

namespace
{
using Progress = CaptureProgress;
constexpr struct {
    CaptureInfo::State value;
    Progress::Phase phase;
    const char *name;
} states[] = {
    {CaptureInfo::Idle, Progress::Idle, "Idle"},
    {CaptureInfo::Prefetching, Progress::Prefetching, "Prefetching..."},
    {CaptureInfo::WaitingForTrigger, Progress::WaitingForTrigger, "Waiting for trigger..."},
    {CaptureInfo::Capturing, Progress::Capturing, "Capturing..."},
    {CaptureInfo::CapturingStep2, Progress::Capturing, "Capturing..."},
    {CaptureInfo::Transferring, Progress::Transferring, "Transferring data..."},
    {CaptureInfo::TransferringStep2, Progress::Transferring, "Transferring data..."},
    {CaptureInfo::Encoding, Progress::Encoding, "Encoding data..."},
    {CaptureInfo::EncodingStep2, Progress::Encoding, "Encoding data..."},
    {CaptureInfo::Done, Progress::Done, "Done"},
};
static_assert(IsComplete(states, CaptureInfo::StateCount), "A state of captures lacks its row.");
} // namespace

CaptureProgress CaptureProgress::NetworkError()
{
    CaptureProgress progress;
    progress.setState(CaptureInfo::Done);
    progress.networkError = true;
    return progress;
}

CaptureProgress::Phase CaptureProgress::getPhase() const
{
    return getState() < StateCount ? states[getState()].phase : Unknown;
}

QString CaptureProgress::getStateName() const
{
    return getState() < StateCount ? states[getState()].name : QString();
}

QString CaptureProgress::StatusText() const
{
    QStringList aborted;
    if (getCaptureAborted())
        aborted += "capture";
    if (getTransferAborted())
        aborted += "transfer";
    if (getEncodingAborted())
        aborted += "encoding";

    QString text = getStateName();
    if (networkError)
        text += " (network error)";
    else if (getSessionEnded())
        text += " (session ended)";
    else if (!aborted.isEmpty())
        text += " (" + aborted.join(", ") + " aborted)";
    return EndedWithOverflow() ? text + " with overflow" : text;
}
