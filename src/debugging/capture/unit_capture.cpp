#include "debugging/capture/unit_capture.h"

#include "capturetypes/vantel_intf.h"
#include "config/main_app_cfg_db.h"
#include "config/waves_of_core.h"
#include "debugging/capture/cu_capture_config.h"
#include "debugging/capture/unit_captures.h"
#include "foundation/system/probe_server.h"
#include "waveviewer/exchange/copy_vantel_files.h"

#include <QScopedValueRollback>

bool UnitCapture::Capture::LeavesFiles(const CaptureProgress &done) const
{
    return Downloaded() && !done.getTransferAborted() && !done.getEncodingAborted() && !done.IsLost();
}

bool UnitCapture::Capture::StaysOnAppliance(const CaptureProgress &done) const
{
    // Before the download, a transfer is only called aborted when there is nothing to transfer.
    const bool hasSamples = downloadStarted || !done.getTransferAborted();
    return manualDownload && hasSamples && !LeavesFiles(done) && !done.getSessionEnded();
}

bool UnitCapture::ItsCoreIsDebugged() const
{
    return project && ItsCore() == project->States().DebuggedCore();
}

/// What was found running belongs to the core in the FPGA, which may be reported only now.
CoreId UnitCapture::ItsCore() const
{
    const CoreId &inFpga = project->Archives()->CoreInFpga();
    return capture.core.value_or(inFpga.IsNull() ? project->States().DebuggedCore() : inFpga);
}

/// Null when the project has no record of that core any more.
ProjectSections *UnitCapture::ItsState() const
{
    if (ItsCore().IsNull())
        return &project->Plan();
    MainAppCfgArchive *const record = project->Archives()->RecordOf(ItsCore());
    return record ? &record->Sections() : nullptr;
}

/// Null when the data group has gone.
CfgDBWaveViewer *UnitCapture::ItsWaves() const
{
    ProjectSections *const state = ItsState();
    return state ? WavesOf(*state, capture.groupIdentity) : nullptr;
}

QStringList UnitCapture::RawFiles() const { return ItsCoreIsDebugged() ? rawFiles : QStringList(); }

void UnitCapture::Started()
{
    Begin();
    capture.core = project->States().DebuggedCore();
    capture.settings = SettingsNow();
    AwaitReports();
}

void UnitCapture::DownloadStarted()
{
    capture.downloadStarted = true;
    AwaitReports();
}

void UnitCapture::FoundRunning(const CaptureSize &size)
{
    Begin();
    capture.size = size;
    AwaitReports();
}

void UnitCapture::Begin()
{
    const CfgDBCaptureUnitSettings *const settings =
        project->DesignDebugging()->CaptureUnitSettingsByIndex(place);
    const CfgDBCaptureUnit *const unit =
        project->Debugged().coreInsertion.CaptureUnits()->CaptureUnitByIndex(place);
    if (!settings || !unit)
        return;
    const CfgDBDataGroup *const group = unit->DataGroupByIndex(settings->DataGroup());
    const CfgDBCaptureControlSettings control = settings->CaptureControlSettings()->PossibleWith(*unit);
    capture = {.target = *settings->getCaptureTarget(),
               .appliance = settings->GetVantelIntf(),
               .size = {control.NrOfSegments(), control.SamplesPerSegment()},
               .dataGroup = settings->DataGroup(),
               .unitIdentity = unit->identity,
               .groupIdentity = group ? Identity(group->identity) : Identity(),
               .manualDownload = control.ManualDataDownload(),
               .waveEncoding = !control.DisableWaveEncoding()};
}

void UnitCapture::AwaitReports()
{
    capture.ended = false;
    running = true;
    late.reset();
    rawFiles.clear();
    whyNoWaves.clear();
    MarkEarlierWaves();
    ForgetReport();
}

void UnitCapture::MarkEarlierWaves()
{
    if (CfgDBWaveViewer *const former = ItsWaves())
        former->SetOutdated(true);
}

void UnitCapture::ForgetReport()
{
    reported.reset();
    emit Changed();
}

void UnitCapture::Report(const CaptureProgress &progress)
{
    if (ending || !project)
        return;
    if (progress.getPhase() == CaptureProgress::WaitingForTrigger)
        TellOfEdits();
    if (!capture.ended && !progress.getRunning()) {
        MarkEarlierWaves(); // an archive may have brought others
        // "Done" is shown last: who sees it finds the files in their place, and may start the next capture.
        bool hasWaves = false;
        if (progress.getDone())
            hasWaves = End(progress);
        else
            TellThatProbeGaveUp();
        if (project && !hasWaves)
            MissWaves(project->States(), ItsWaves(), CaptureBaseName(place, capture.dataGroup));
    }
    if (project && !late)
        Show(progress);
}

void UnitCapture::EndLateCapture()
{
    if (late)
        Report(*std::exchange(late, {}));
}

void UnitCapture::ForgetUnfetched()
{
    capture.unfetched = false;
    emit Changed();
}

void UnitCapture::Show(const CaptureProgress &progress)
{
    reported = progress;
    running = progress.getRunning();
    emit Changed();
}

QString UnitCapture::SettingsNow() const
{
    return CuCaptureConfig(&project->Debugged().coreInsertion, project->DesignDebugging(), nullptr)
        .Settings(place, capture.dataGroup);
}

/// Once a capture: somebody may wait for the new trigger.
void UnitCapture::TellOfEdits()
{
    if (capture.settings.isEmpty() || !ItsCoreIsDebugged())
        return;
    const QString now = SettingsNow();
    if (now.isEmpty() || now == capture.settings)
        return;
    capture.settings.clear();
    emit captures.Log(
        tr("Capture unit \"%1\" still waits with the settings that it was started with.\n"
           "To use the new ones, stop it and start it again.")
            .arg(project->Debugged().coreInsertion.CaptureUnits()->CaptureUnitByIndex(place)->Name()),
        LogMessage::Warning, false);
}

/// The status just goes back to "Idle".
void UnitCapture::TellThatProbeGaveUp()
{
    whyNoWaves = tr("The probe has given the capture up. Start it again.");
    emit captures.Log(whyNoWaves, LogMessage::Warning, false);
}

/// Whether new waves have come. Each step may deliver events.
bool UnitCapture::End(const CaptureProgress &done)
{
    const QScopedValueRollback busy(ending, true);
    const bool leavesWaves = capture.LeavesWaves(done);
    // The appliance may replace them when it deletes the capture.
    if (leavesWaves && !captures.closeWaves(place, capture.dataGroup)) {
        EndLater(done);
        return false;
    }
    capture.ended = true;
    capture.unfetched = capture.StaysOnAppliance(done);
    if (project && capture.Downloaded() && !capture.unfetched && !done.IsLost()) // it may be taken up again
        captures.Delete(Target(), leavesWaves);
    if (!capture.waveEncoding && capture.LeavesFiles(done))
        NameRawFiles(done);
    const bool hasWaves = project && leavesWaves && FetchWaves(done);
    emit FilesReplaced(); // in any case: a tab that has come to this unit meanwhile waits for it
    return hasWaves;
}

void UnitCapture::EndLater(const CaptureProgress &done)
{
    CaptureProgress shown = done;
    shown.setState(CaptureInfo::EncodingStep2);
    Show(shown);
    late = done;
    emit captures.Log(tr("The new waves are shown when the export of the present ones is over."),
                      LogMessage::Info, false);
}

void UnitCapture::NameRawFiles(const CaptureProgress &done)
{
    const QString database =
        RemotePath{capture.target.getDeviceSerialNr(),
                   done.getOutputFolder() + '/' + CaptureBaseName(place, capture.dataGroup) + ".sdf"}
            .Name();
    const QString own = capture.appliance ? capture.appliance->NameOfCapture(database) : database;
    QStringList shown;
    for (const CopyVantelFiles::File &file : CopyVantelFiles::RawFiles(own, {})) {
        rawFiles += file.source;
        const RemotePath path = RemotePath::FromName(file.source);
        const QString onDisk = ProbeServer::FileOnDisk(path.path);
        const bool isLocal = project && project->LocalServer() && QFile::exists(onDisk);
        shown += isLocal ? onDisk : path.PlainName();
    }
    whyNoWaves =
        tr("Wave encoding is disabled. The raw files stay until the next capture:\n") + shown.join('\n');
    emit captures.Log(whyNoWaves, LogMessage::Info, false);
}

bool UnitCapture::FetchWaves(const CaptureProgress &done)
{
    const ProjectSections *const state = ItsState();
    const Captor captor(state ? state->coreInsertion.Id() : ItsCore(), capture.unitIdentity,
                        capture.groupIdentity);
    QString problem;
    const auto log = [&](const QString &text, LogMessage::Type type) {
        if (type == LogMessage::Error)
            problem = text;
        emit captures.Log(text, type, false);
    };
    CaptureResultFiles files(capture.target, done.getOutputFolder(), captor,
                             CaptureBaseName(place, capture.dataGroup), NextCaptureTime(project->States()),
                             capture.appliance, project->LocalServer(), log);
    const QString database = files.Fetch(done.getCaptureAborted());
    if (!project || database.isEmpty()) {
        whyNoWaves = problem;
        return false;
    }
    TakeWaves(project->States(), ItsWaves(), database);
    return true;
}
