#pragma once

#include "capturetypes/capture_state.h"

/// The capture unit that a report is about.
struct RunningCapture {
    quint32 logicalUnit = 0;
    quint32 captureUnitIndex = 0;
};

/// How far its capture has come.
struct CaptureProgress {
    CaptureInfo reported;      // by the appliance
    bool networkError = false; // it doesn't answer any more
};
