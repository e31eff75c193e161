#pragma once

#include "capturetypes/vantel_intf.h"

// The few calls of the appliance's wide interface that captures need, by what they are for.

struct CuCaptureRanges {
    VantelIntf *vantelIntf;

    ZemRes Get(const CaptureTarget &target, const CaptureRangesRequest *request,
               CaptureRangesReply *reply) const
    {
        return vantelIntf->CaptureRanges(target, *request, *reply);
    }
};

struct CuCaptureStartStop {
    VantelIntf *vantelIntf;

    ZemRes Start(const CaptureTarget &target, bool forced) const
    {
        return vantelIntf->CaptureStart(target, forced);
    }
    ZemRes Stop(const CaptureTarget &target) const { return vantelIntf->CaptureStop(target); }
};

struct CuCaptureState {
    VantelIntf *vantelIntf;

    ZemRes GetInfo(const CaptureTarget &target, CaptureInfo &info) const
    {
        return vantelIntf->CaptureState(target, info);
    }
};

struct CuDeleteCapture {
    VantelIntf *vantelIntf;

    ZemRes Delete(const CaptureTarget &target, bool updateSdf) const
    {
        return vantelIntf->DeleteCapture(target, updateSdf);
    }
};

struct CuDownloadStartStop {
    VantelIntf *vantelIntf;

    ZemRes Start(const CaptureTarget &target) const { return vantelIntf->DownloadStart(target); }
    ZemRes Stop(const CaptureTarget &target) const { return vantelIntf->DownloadStop(target); }
};

struct CuEncodeStartStop {
    VantelIntf *vantelIntf;

    ZemRes Stop(const CaptureTarget &target) const { return vantelIntf->EncodeStop(target); }
};
