#pragma once

#include "debugging/capture/capture_progress.h"

class QLabel;
class QProgressBar64;

// How a report is shown, in a unit's own panel and in the list of all units.

/// In red after an overflow.
void ShowStatus(QLabel *label, const CaptureProgress &progress);
void ClearStatus(QLabel *label);
void ShowProgress(QProgressBar64 *bar, const CaptureProgress &progress, const CaptureSize &size);
/// The appliance says so by counting on to a capture that doesn't exist.
bool AllSamplesTaken(const CaptureProgress &progress, const CaptureSize &size);
