#pragma once

#include <QMetaType>

// The question to the appliance which settings a capture may have, and the answer.
class CaptureRangesRequest;
class CaptureRangesReply;

// Signals carry them also where they aren't known.
Q_DECLARE_OPAQUE_POINTER(CaptureRangesRequest *)
Q_DECLARE_OPAQUE_POINTER(CaptureRangesReply *)
