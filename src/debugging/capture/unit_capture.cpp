#include "debugging/capture/unit_capture.h"

#include "config/main_app_cfg_db.h"
#include "waveviewer/exchange/copy_vantel_files.h"

#include <QScopedValueRollback>

static std::pair<QUuid, quint16> IdOf(const CfgDBCoreInsertion &core) { return {core.Uuid(), core.EcoId()}; }

bool UnitCapture::Capture::LeavesFiles(const CaptureProgress &done) const
{
    return Downloaded() && !done.getTransferAborted() && !done.getEncodingAborted() &&
           !done.getNetworkError();
}

/// Of this unit in a state of the project; null when that doesn't have it.
CfgDBCaptureUnitSettings *UnitCapture::SettingsIn(const CfgDBCoreInsertion &core,
                                                  const CfgDBDesignDebugging &debugging) const
{
    const CfgDBCaptureUnit *const unit = core.CaptureUnits()->CaptureUnitById(unitId);
    return unit ? debugging.CaptureUnitSettingsByIndex(unit->Index()) : nullptr;
}

/// Of the data group that was captured.
CfgDBWaveViewer *UnitCapture::WavesIn(const CfgDBCoreInsertion &core,
                                      const CfgDBDesignDebugging &debugging) const
{
    CfgDBCaptureUnitSettings *const settings = SettingsIn(core, debugging);
    CfgDBAllDataGroupsSettings *const groups = settings ? settings->AllDataGroupsSettings() : nullptr;
    return groups && capture.dataGroup < groups->NrDataGroupsSettings()
               ? groups->DataGroupSettingsByIndex(capture.dataGroup)->WaveViewer()
               : nullptr;
}

UnitCapture::CoreId UnitCapture::ItsCore() const
{
    return capture.core.value_or(IdOf(*project->CoreInsertion()));
}

/// Else an archive of another one has taken the project's place since.
bool UnitCapture::ItsCoreIsOpen() const { return project && ItsCore() == IdOf(*project->CoreInsertion()); }

bool UnitCapture::IsOutdated(int dataGroup, const QString &sdfFile) const
{
    return ItsCoreIsOpen() && outdatedWaves.contains(dataGroup) && outdatedWaves[dataGroup] == sdfFile;
}

QStringList UnitCapture::RawFiles() const
{
    return ItsCoreIsOpen() && capture.ended ? rawFiles : QStringList();
}

void UnitCapture::RequestDone(CaptureRequest request)
{
    if (request == CaptureRequest::Start) {
        Begin();
        capture.core = IdOf(*project->CoreInsertion());
        AwaitReports();
    } else if (request == CaptureRequest::Download) {
        capture.downloadStarted = true;
        AwaitReports();
    }
}

void UnitCapture::FoundRunning(const CaptureSize &size)
{
    Begin();
    capture.size = size;
    AwaitReports();
}

void UnitCapture::Begin()
{
    CfgDBCaptureUnitSettings *const settings =
        SettingsIn(*project->CoreInsertion(), *project->DesignDebugging());
    if (!settings)
        return;
    const CfgDBCaptureControlSettings &control = *settings->CaptureControlSettings();
    capture = {.target = *settings->getCaptureTarget(),
               .appliance = settings->GetVantelIntf(),
               .size = {control.NrOfSegments(), control.SamplesPerSegment()},
               .dataGroup = settings->DataGroup(),
               .manualDownload = control.ManualDataDownload(),
               .waveEncoding = !control.DisableWaveEncoding()};
}

void UnitCapture::AwaitReports()
{
    capture.ended = false;
    running = true;
    late.reset();
    ForgetReport();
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
    if (!capture.ended && !progress.getRunning()) {
        if (const CfgDBWaveViewer *waves = WavesIn(*project->CoreInsertion(), *project->DesignDebugging());
            waves && ItsCoreIsOpen())
            outdatedWaves[capture.dataGroup] = waves->SdfFile();
        // "Done" is shown last: who sees it finds the files in their place, and may start the next capture.
        if (progress.getDone())
            End(progress);
    }
    if (project && !late)
        Show(progress);
}

void UnitCapture::EndLateCapture()
{
    if (late)
        Report(*std::exchange(late, {}));
}

void UnitCapture::Show(const CaptureProgress &progress)
{
    reported = progress;
    running = progress.getRunning();
    emit Changed();
}

/// Each step may deliver events.
void UnitCapture::End(const CaptureProgress &done)
{
    const QScopedValueRollback busy(ending, true);
    const bool leavesWaves = capture.LeavesWaves(done);
    if (bool inUse = false; leavesWaves) { // the appliance may replace them when it deletes the capture
        emit FilesWanted(capture.dataGroup, &inUse);
        if (inUse) {
            CaptureProgress shown = done;
            shown.setState(CaptureInfo::EncodingStep2);
            Show(shown);
            late = done;
            emit Log(tr("The new waves are shown when the export of the present ones is over."),
                     LogMessage::Info, false);
            return;
        }
    }
    capture.ended = true;
    rawFiles.clear();
    if (!capture.waveEncoding && capture.LeavesFiles(done)) {
        const QString path = done.getOutputFolder() + '/' + CaptureBaseName(Place(), capture.dataGroup);
        for (const CopyVantelFiles::File &file : CopyVantelFiles::RawFiles(path + ".sdf", {}))
            rawFiles += file.source;
    }
    if (project && capture.Downloaded())
        emit DeleteCapture(Target(), leavesWaves);
    if (project && leavesWaves)
        FetchWaves(done);
    emit FilesReplaced(); // in any case: a tab that has come to this unit meanwhile waits for it
}

void UnitCapture::FetchWaves(const CaptureProgress &done)
{
    const CaptureResultFiles files(
        done.getOutputFolder(), Place(), capture.dataGroup, capture.appliance, project->LocalServer(),
        [this](const QString &text, LogMessage::Type type) { emit Log(text, type, false); });
    const std::optional<CaptureResultFiles::Database> database = files.Fetch(done.getCaptureAborted());
    if (project && database) {
        RecordWaves(*database);
        outdatedWaves.remove(capture.dataGroup);
    }
}

/// All cores of a project capture into the same files. They go to the last state with the core that has
/// captured them, and the states of other cores don't have theirs any more.
void UnitCapture::RecordWaves(const CaptureResultFiles::Database &files)
{
    CfgDBWaveViewer *waves = nullptr;
    const auto update = [&](const CfgDBCoreInsertion &core, const CfgDBDesignDebugging &debugging) {
        if (IdOf(core) != ItsCore())
            return debugging.ForgetWaves(files.path);
        if (waves)
            return false;
        waves = WavesIn(core, debugging);
        return waves != nullptr;
    };
    update(*project->CoreInsertion(), *project->DesignDebugging());
    if (project->HasPlan())
        update(project->Plan().coreInsertion, project->Plan().designDebugging);
    MainAppCfgArchives &archives = *project->Archives();
    for (int i = archives.NrOfArchives() - 1; i >= 0; --i) {
        const MainAppCfgArchive &archive = *archives.Archive(i);
        if (update(*archive.CoreInsertion(), *archive.DesignDebugging()))
            archives.SetChanged(true);
    }
    if (!waves) // no archive is left of its core
        waves = WavesIn(*project->CoreInsertion(), *project->DesignDebugging());
    if (waves) {
        waves->SetSdfFile(files.path, files.remote);
        waves->SetOpenSdfFile(true);
    }
}
