#pragma once

#include "capturetypes/capture_state.h"

#include <QMetaType>

/// What a capture was started with. The settings may have changed since.
struct CaptureSize {
    quint64 captures = 0;
    quint64 samples = 0; // of each capture
};

/// The capture unit that a report is about.
struct RunningCapture {
    quint32 logicalUnit = 0;
    quint32 captureUnitIndex = 0;

    bool operator==(const RunningCapture &other) const = default;
};

/// A report of the appliance as the page shows it: in fewer states, which have names.
class CaptureProgress : public CaptureInfo
{
public:
    enum Phase { Idle, Prefetching, WaitingForTrigger, Capturing, Transferring, Encoding, Done, Unknown };

    CaptureProgress(const CaptureInfo &reported = {}) : CaptureInfo(reported) {}
    /// The end of a capture whose state can't be read any more.
    static CaptureProgress NetworkError();

    Phase getPhase() const;
    /// Empty for a state that this program doesn't know.
    QString getStateName() const;
    bool getDone() const { return getPhase() == Done; }
    bool getRunning() const { return getPhase() != Idle && !getDone(); }
    bool getNetworkError() const { return networkError; }
    /// Whether it has ended out of reach: nothing of it is left, and how far it came isn't known.
    bool IsLost() const { return networkError || getSessionEnded(); }

    /// The state's name, and what went wrong.
    QString StatusText() const;
    bool EndedWithOverflow() const { return getDone() && getOverflow(); }

private:
    bool networkError = false;
};

Q_DECLARE_METATYPE(RunningCapture)
Q_DECLARE_METATYPE(CaptureProgress)
