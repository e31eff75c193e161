#include "debugging/capture/capture_control.h"

#include "config/main_app_cfg_db.h"
#include "debugging/capture/capture_commands.h"
#include "debugging/capture/cu_capture_config.h"
#include "debugging/capture/missing_trigger.h"
#include "foundation/settings/app_volatile_settings.h"
#include "foundation/work_stop.h"

static bool RuvirConnected()
{
    const AppVolatileSettings &status = *AppVolatileSettings::GetInstance();
    return status.Value(VolatileKeys::RuvirConnected) && status.Value(VolatileKeys::RuvirUsed);
}

/// What the engineer has to do before a capture unit that came or grew after the project was opened can
/// capture; else empty. The appliance would refuse it too, but not say how to go on.
static QString Obstacle(const MainAppCfgDB &project, int index)
{
    const CfgDBCaptureUnit *const unit = project.CoreInsertion()->CaptureUnits()->CaptureUnitByIndex(index);
    const CfgDBCaptureUnitSettings *const settings =
        project.DesignDebugging()->CaptureUnitSettingsByIndex(index);
    if (!unit || !settings || !RuvirConnected())
        return {};
    if (settings->getCaptureTarget()->getDeviceSerialNr().isEmpty())
        return CaptureControl::tr("The probe doesn't know capture unit \"%1\" yet.\n"
                                  "Save the project and open it again.")
            .arg(unit->Name());
    if (settings->CaptureControlSettings()->CaptureMemory() == 0)
        return CaptureControl::tr("Capture unit \"%1\" has no capture memory.\n"
                                  "Give it some with \"Logical Unit Memory Configuration\" in the tool bar.")
            .arg(unit->Name());
    return {};
}

CaptureControl::CaptureControl(MainAppCfgDB *cfg, VantelIntf *vantelIntf)
    : cfg(cfg), vantelIntf(vantelIntf), tracking(vantelIntf)
{
    connect(&tracking, &CaptureProgressTracking::Log, this, &CaptureControl::Log);
    connect(&tracking, &CaptureProgressTracking::Progress, this,
            [this](const RunningCapture &capture, const CaptureProgress &progress) {
                if (progress.getNetworkError())
                    silentUnits += capture.captureUnitIndex;
                else
                    silentUnits -= capture.captureUnitIndex;
                emit Progress(capture, progress);
            });
}

void CaptureControl::StopTracking()
{
    whileOpen.request_stop();
    whileOpen = std::stop_source();
    tracking.StopAll();
}

QSet<int> CaptureControl::RunningUnits()
{
    QSet<int> units;
    emit RunningUnitsWanted(&units);
    return units;
}

void CaptureControl::HandleErrors(ZemRes result)
{
    ReportErrors(result, [this](auto... line) { emit Log(line...); });
}

ZemRes CaptureControl::WriteConfig(const CaptureTarget &target) const
{
    QStringList obstacles;
    for (const int index : CaptureUnitsOf(target)) {
        const CfgDBCaptureUnit *unit = cfg->CoreInsertion()->CaptureUnits()->CaptureUnitByIndex(index);
        if (unit && unit->NrOfDataProbes() == 0)
            obstacles += tr("Capture unit \"%1\" can't capture: it has no probes.").arg(unit->Name());
        else if (const QString obstacle = Obstacle(*cfg, index); !obstacle.isEmpty())
            obstacles += obstacle;
    }
    if (!obstacles.isEmpty()) {
        ZemRes refusal; // one entry: of several without a code only the first would be shown
        refusal.AddErr(obstacles.join('\n'), ZemResErr::Error, true);
        return refusal;
    }
    return CuCaptureConfig(cfg->CoreInsertion(), cfg->DesignDebugging(), vantelIntf).Write(target);
}

void CaptureControl::CarryOut(CaptureRequest request, CaptureTarget target,
                              const std::function<ZemRes()> &calls)
{
    const std::stop_token closed = whileOpen.get_token();
    const ZemRes result = calls();
    if (!closed.stop_requested()) {
        emit RequestDone(request, target, result);
        if (!result.HasError() && (request == CaptureRequest::Start || request == CaptureRequest::Download))
            tracking.StartTracking(target);
    }
    HandleErrors(result);
}

void CaptureControl::GetCaptureRanges(const CaptureTarget &target, const CaptureRangesRequest &request,
                                      AskForRanges *ask)
{
    if (!RuvirConnected())
        return;
    if (const QString obstacle = Obstacle(*cfg, int(target.CaptureUnitIndexAt(0))); !obstacle.isEmpty())
        emit Log(obstacle, LogMessage::Warning, false);
    else
        *ask = [vantelIntf = vantelIntf, target, request] {
            CaptureRangesReply reply;
            CuCaptureRanges{vantelIntf}.Get(target, &request, &reply); // the client reports a failure
            return reply;
        };
}

void CaptureControl::ConfigureCapture(const CaptureTarget &target)
{
    CarryOut(CaptureRequest::Configure, target, [&] { return WriteConfig(target); });
}

void CaptureControl::StartCapture(const CaptureTarget &target, bool forced)
{
    CarryOut(CaptureRequest::Start, target, [&] { return ConfigureAndStart(target, forced); });
}

ZemRes CaptureControl::ConfigureAndStart(const CaptureTarget &target, bool forced)
{
    const std::stop_token closed = whileOpen.get_token();
    const CoreId core = cfg->States().DebuggedCore();
    ZemRes result = WriteConfig(target);
    if (result.HasError() || closed.stop_requested())
        return result;
    if (cfg->States().DebuggedCore() != core)
        return CoreHasGone();
    if (!forced)
        WarnOfMissingTriggers(CaptureUnitsOf(target));
    // Several calls: those that are left when the project goes would meet the next one.
    vantelIntf->WaitFor([&] {
        DoStoppable(closed, [&] { result += CuCaptureStartStop{vantelIntf}.Start(target, forced); });
    });
    if (result.HasError() || closed.stop_requested() || cfg->States().DebuggedCore() == core)
        return result;
    for (const int unit : CaptureUnitsOf(target)) // it runs with the conditions of the former core
        CuDeleteCapture{vantelIntf}.Delete(TargetOfUnit(target, unit), false);
    return CoreHasGone();
}

void CaptureControl::WarnOfMissingTriggers(const QList<int> &started)
{
    const QSet<int> running = RunningUnits() + QSet(started.begin(), started.end());
    for (const int unit : started) {
        if (const QString reason = WhyNoTrigger(*cfg, unit, running); !reason.isEmpty())
            emit Log(tr("Capture unit \"%1\" can't trigger: %2.")
                         .arg(cfg->CoreInsertion()->CaptureUnits()->CaptureUnitByIndex(unit)->Name(), reason),
                     LogMessage::Warning, false);
    }
}

void CaptureControl::StopCapture(const CaptureTarget &target)
{
    CarryOut(CaptureRequest::Stop, target, [&] { return CuCaptureStartStop{vantelIntf}.Stop(target); });
}

void CaptureControl::DownloadData(const CaptureTarget &target)
{
    CarryOut(CaptureRequest::Download, target, [&] { return CuDownloadStartStop{vantelIntf}.Start(target); });
}

void CaptureControl::CancelDownloadData(const CaptureTarget &target)
{
    HandleErrors(CuDownloadStartStop{vantelIntf}.Stop(target));
}

void CaptureControl::CancelDataEncoding(const CaptureTarget &target)
{
    HandleErrors(CuEncodeStartStop{vantelIntf}.Stop(target));
}

void CaptureControl::DeleteCapture(const CaptureTarget &target, bool updateSdf)
{
    if (silentUnits.remove(target.CaptureUnitIndexAt(0)))
        tracking.DeleteInBackground(target);
    else
        HandleErrors(CuDeleteCapture{vantelIntf}.Delete(target, updateSdf));
}

void CaptureControl::StartStateTracking(const CaptureTarget &target, const CaptureConfigVantel &configuration,
                                        bool keepSettings)
{
    if (keepSettings && RunningUnits().contains(int(target.CaptureUnitIndexAt(0))))
        return; // it is followed already
    emit UpdateFromVantelConfig(target, configuration, keepSettings);
    tracking.StartTracking(target);
}
