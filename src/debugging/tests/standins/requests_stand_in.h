#pragma once

#include "debugging/capture/capture_request.h"

#include <QStringList>

/// Answers the page's requests. It refuses all until a test says otherwise. Reports have to come later, as
/// those of an appliance do.
struct RequestsStandIn : CaptureRequests {
    AskForRanges WayToRanges(const CaptureTarget &, const CaptureRangesRequest &request) override
    {
        return ranges ? ranges(request) : AskForRanges();
    }
    ZemRes Configure(const CaptureTarget &target) override { return Answer("configure", target); }
    ZemRes Start(const CaptureTarget &target, bool) override { return Answer("start", target); }
    ZemRes Stop(const CaptureTarget &target) override { return Answer("stop", target); }
    ZemRes Download(const CaptureTarget &target) override { return Answer("download", target); }
    ZemRes CancelDownload(const CaptureTarget &target) override { return Answer("cancel", target); }
    ZemRes CancelEncoding(const CaptureTarget &target) override { return Answer("cancel", target); }

    std::function<AskForRanges(const CaptureRangesRequest &)> ranges;
    std::function<ZemRes(const QString &request, const CaptureTarget &target)> answer;
    QStringList requests;

private:
    ZemRes Answer(const QString &request, const CaptureTarget &target)
    {
        requests += request;
        return answer ? answer(request, target) : CoreHasGone();
    }
};
