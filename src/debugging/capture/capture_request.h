#pragma once

#include "capturetypes/capture_ranges.h"
#include "capturetypes/capture_target.h"
#include "foundation/results/zem_res.h"

#include <functional>

/// Blocks until the appliance has answered.
using AskForRanges = std::function<CaptureRangesReply()>;

/// What the debug page asks for. A request returns when the appliance has answered, and has reported its
/// failure by then. Events may be delivered meanwhile, and close the project: then it has failed, too.
class CaptureRequests
{
public:
    virtual ~CaptureRequests() = default;

    /// Gives what asks the appliance, beside the GUI thread. Nothing while no probe is in use.
    virtual AskForRanges WayToRanges(const CaptureTarget &target, const CaptureRangesRequest &request) = 0;
    virtual ZemRes Configure(const CaptureTarget &target) = 0;
    /// Forced: at once, whatever the trigger says.
    virtual ZemRes Start(const CaptureTarget &target, bool forced) = 0;
    virtual ZemRes Stop(const CaptureTarget &target) = 0;
    virtual ZemRes Download(const CaptureTarget &target) = 0;
    virtual ZemRes CancelDownload(const CaptureTarget &target) = 0;
    virtual ZemRes CancelEncoding(const CaptureTarget &target) = 0;
};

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
    return {target.getDeviceSerialNr(), target.getLogicalUnit(), quint32(captureUnitIndex),
            target.getSession()};
}

/// For a request that had to wait, and finds other capture units afterwards.
inline ZemRes CoreHasGone()
{
    ZemRes refusal;
    refusal.AddErr("Meanwhile the project was closed, or has come to another debug core.", ZemResErr::Error,
                   false);
    return refusal;
}
