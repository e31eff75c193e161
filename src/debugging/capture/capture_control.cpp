#include "debugging/capture/capture_control.h"

#include "capturetypes/vantel_intf.h"
#include "config/main_app_cfg_db.h"
#include "debugging/capture/cu_capture_config.h"
#include "debugging/capture/missing_trigger.h"
#include "debugging/capture/unit_capture.h"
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
    const CfgDBCaptureUnit *const unit =
        project.Debugged().coreInsertion.CaptureUnits()->CaptureUnitByIndex(index);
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

CaptureControl::CaptureControl(MainAppCfgDB *cfg, VantelIntf *vantelIntf, const CloseWaves &closeWaves)
    : UnitCaptures(cfg, closeWaves), vantelIntf(vantelIntf), tracking(vantelIntf)
{
    connect(&tracking, &CaptureProgressTracking::Log, this, &CaptureControl::Log);
    connect(&tracking, &CaptureProgressTracking::Progress, this,
            [this](const RunningCapture &capture, const CaptureProgress &progress) {
                if (progress.getNetworkError())
                    silentUnits += capture.captureUnitIndex;
                else
                    silentUnits -= capture.captureUnitIndex;
                At(int(capture.captureUnitIndex))->Report(progress);
            });
}

void CaptureControl::StopTracking()
{
    whileOpen.request_stop();
    whileOpen = std::stop_source();
    tracking.StopAll();
}

void CaptureControl::HandleErrors(ZemRes result)
{
    ReportErrors(result, [this](auto... line) { emit Log(line...); });
}

ZemRes CaptureControl::WriteConfig(const CaptureTarget &target) const
{
    QStringList obstacles;
    for (const int index : CaptureUnitsOf(target)) {
        const CfgDBCaptureUnit *unit =
            cfg->Debugged().coreInsertion.CaptureUnits()->CaptureUnitByIndex(index);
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
    return CuCaptureConfig(&cfg->Debugged().coreInsertion, cfg->DesignDebugging(), vantelIntf).Write(target);
}

ZemRes CaptureControl::CarryOut(const std::function<ZemRes()> &calls)
{
    const std::stop_token closed = whileOpen.get_token();
    const ZemRes result = calls();
    HandleErrors(result);
    return closed.stop_requested() ? CoreHasGone() : result;
}

AskForRanges CaptureControl::WayToRanges(const CaptureTarget &target, const CaptureRangesRequest &request)
{
    if (!RuvirConnected())
        return {};
    if (const QString obstacle = Obstacle(*cfg, int(target.CaptureUnitIndexAt(0))); !obstacle.isEmpty()) {
        emit Log(obstacle, LogMessage::Warning, false);
        return {};
    }
    return [vantelIntf = vantelIntf, target, request] {
        CaptureRangesReply reply;
        vantelIntf->CaptureRanges(target, request, reply); // the client reports a failure
        return reply;
    };
}

ZemRes CaptureControl::Configure(const CaptureTarget &target)
{
    return CarryOut([&] { return WriteConfig(target); });
}

ZemRes CaptureControl::Start(const CaptureTarget &target, bool forced)
{
    const ZemRes result = CarryOut([&] { return ConfigureAndStart(target, forced); });
    if (result.HasError())
        return result;
    for (const int unit : CaptureUnitsOf(target))
        At(unit)->Started();
    tracking.StartTracking(target);
    return result;
}

ZemRes CaptureControl::ConfigureAndStart(const CaptureTarget &target, bool forced)
{
    const std::stop_token closed = whileOpen.get_token();
    const CoreId core = cfg->States().DebuggedCore();
    for (const int unit : CaptureUnitsOf(target))
        if (silentUnits.contains(unit)) // what was given up may still run there
            vantelIntf->DeleteCapture(TargetOfUnit(target, unit), false);
    if (closed.stop_requested())
        return {};
    ZemRes result = WriteConfig(target);
    if (result.HasError() || closed.stop_requested())
        return result;
    if (cfg->States().DebuggedCore() != core)
        return CoreHasGone();
    if (!forced)
        WarnOfMissingTriggers(CaptureUnitsOf(target));
    // Several calls: those that are left when the project goes would meet the next one.
    vantelIntf->WaitFor(
        [&] { DoStoppable(closed, [&] { result += vantelIntf->CaptureStart(target, forced); }); });
    if (result.HasError() || closed.stop_requested() || cfg->States().DebuggedCore() == core)
        return result;
    for (const int unit : CaptureUnitsOf(target)) // it runs with the conditions of the former core
        vantelIntf->DeleteCapture(TargetOfUnit(target, unit), false);
    return CoreHasGone();
}

void CaptureControl::WarnOfMissingTriggers(const QList<int> &started)
{
    const QSet<int> running = RunningPlaces() + QSet(started.begin(), started.end());
    for (const int unit : started) {
        if (const QString reason = WhyNoTrigger(*cfg, unit, running); !reason.isEmpty())
            emit Log(tr("Capture unit \"%1\" can't trigger: %2.")
                         .arg(cfg->Debugged().coreInsertion.CaptureUnits()->CaptureUnitByIndex(unit)->Name(),
                              reason),
                     LogMessage::Warning, false);
    }
}

ZemRes CaptureControl::Stop(const CaptureTarget &target)
{
    return CarryOut([&] { return vantelIntf->CaptureStop(target); });
}

ZemRes CaptureControl::Download(const CaptureTarget &target)
{
    const ZemRes result = CarryOut([&] { return vantelIntf->DownloadStart(target); });
    if (result.HasError())
        return result;
    At(int(target.CaptureUnitIndexAt(0)))->DownloadStarted();
    tracking.StartTracking(target);
    return result;
}

ZemRes CaptureControl::CancelDownload(const CaptureTarget &target)
{
    return CarryOut([&] { return vantelIntf->DownloadStop(target); });
}

ZemRes CaptureControl::CancelEncoding(const CaptureTarget &target)
{
    return CarryOut([&] { return vantelIntf->EncodeStop(target); });
}

void CaptureControl::Delete(const CaptureTarget &target, bool updateSdf)
{
    HandleErrors(vantelIntf->DeleteCapture(target, updateSdf));
}

void CaptureControl::StartStateTracking(const CaptureTarget &target, const CaptureConfigVantel &configuration,
                                        bool keepSettings)
{
    const std::shared_ptr<UnitCapture> capture = At(int(target.CaptureUnitIndexAt(0)));
    if (capture->IsRunning())
        return; // it is followed already
    if (!keepSettings)
        emit UpdateFromVantelConfig(target, configuration);
    capture->FoundRunning({configuration.getNrOfCaptures(), configuration.getSamplesPerCapture()});
    tracking.StartTracking(target);
}
