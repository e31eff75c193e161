#pragma once

#include "capturetypes/capture_ranges.h"
#include "capturetypes/capture_target.h"
#include "foundation/results/zem_res.h"

#include <functional>

/// The requests whose outcome the page is told.
enum class CaptureRequest { Configure, Start, Stop, Download };

/// Blocks until the appliance has answered.
using AskForRanges = std::function<CaptureRangesReply()>;

/// The indices of the capture units that a target names.
inline QList<int> CaptureUnitsOf(const CaptureTarget &target)
{
    QList<int> indices;
    for (quint32 i = 0; i < target.CaptureUnitIndexCount(); ++i)
        indices += int(target.CaptureUnitIndexAt(i));
    return indices;
}

/// The same place on the appliance, with one capture unit alone.
inline CaptureTarget TargetOfUnit(const CaptureTarget &target, int captureUnitIndex)
{
    return {target.getDeviceSerialNr(), target.getLogicalUnit(), quint32(captureUnitIndex)};
}

/// For a request that had to wait, and finds other capture units afterwards.
inline ZemRes CoreHasGone()
{
    ZemRes refusal;
    refusal.AddErr("Meanwhile the project was closed, or has come to another debug core.", ZemResErr::Error,
                   false);
    return refusal;
}
