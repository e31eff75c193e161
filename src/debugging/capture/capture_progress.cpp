#include "debugging/capture/capture_progress.h"

#include <QStringList>

CaptureProgress CaptureProgress::NetworkError()
{
    CaptureProgress progress;
    progress.setState(CaptureInfo::Done);
    progress.networkError = true;
    return progress;
}

CaptureProgress::Phase CaptureProgress::getPhase() const
{
    static constexpr Phase phases[] = {Idle,         Prefetching,  WaitingForTrigger, Capturing, Capturing,
                                       Transferring, Transferring, Encoding,          Encoding,  Done};
    return getState() < std::size(phases) ? phases[getState()] : Unknown;
}

QString CaptureProgress::getStateName() const
{
    static const QStringList names = {"Idle",         "Prefetching...",       "Waiting for trigger...",
                                      "Capturing...", "Transferring data...", "Encoding data...",
                                      "Done"};
    return names.value(getPhase());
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
