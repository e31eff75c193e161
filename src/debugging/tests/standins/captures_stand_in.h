#pragma once

#include "debugging/capture/unit_capture.h"
#include "debugging/capture/unit_captures.h"

#include <QStringList>

/// Where no page shows any.
inline const UnitCaptures::CloseWaves noWaves = [](int, int) { return true; };

/// Captures without an appliance. They refuse all requests until a test says otherwise, and report what it
/// tells them. The first report has to come after the start, as that of an appliance does.
struct CapturesStandIn : UnitCaptures {
    explicit CapturesStandIn(MainAppCfgDB *project) : UnitCaptures(project, noWaves) {}

    AskForRanges WayToRanges(const CaptureTarget &, const CaptureRangesRequest &request) override
    {
        return ranges ? ranges(request) : AskForRanges();
    }
    ZemRes Configure(const CaptureTarget &target) override { return Answer("configure", target); }
    ZemRes Start(const CaptureTarget &target, bool) override
    {
        const ZemRes result = Answer("start", target);
        for (const int unit : result.HasError() ? QList<int>() : CaptureUnitsOf(target))
            At(unit)->Started();
        return result;
    }
    ZemRes Stop(const CaptureTarget &target) override { return Answer("stop", target); }
    ZemRes Download(const CaptureTarget &target) override { return Answer("download", target); }
    ZemRes CancelDownload(const CaptureTarget &target) override { return Answer("cancel", target); }
    ZemRes CancelEncoding(const CaptureTarget &target) override { return Answer("cancel", target); }
    void Delete(const CaptureTarget &, bool) override {}

    /// Of all units that the target names.
    void Report(const CaptureTarget &target, CaptureInfo::State state)
    {
        CaptureProgress progress;
        progress.setState(state);
        for (const int unit : CaptureUnitsOf(target))
            At(unit)->Report(progress);
    }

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
