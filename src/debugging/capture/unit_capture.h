#pragma once

#include "capturetypes/capture_target.h"
#include "config/insertion/cfg_db_core_insertion.h"
#include "debugging/capture/capture_progress.h"
#include "debugging/capture/capture_result_files.h"

class CfgDBWaveViewer;
class MainAppCfgDB;
class ProjectSections;
class UnitCaptures;

/// The captures at one place of the appliance: what was started last, what was last reported of it, and its
/// end, which brings the files into the project.
///
/// A capture belongs to the debug core with which it was started. It goes on when debugging comes to another
/// one, and shows there only while it runs: somebody has to stop it before that core can capture at its
/// place. While it ends it delivers events, so whoever calls Report() holds a shared pointer to it.
///
/// Reports come later than the click or the script that has started it, and count for neither (WorkFor): what
/// follows from the end must not ask anybody.
class UnitCapture : public QObject
{
    Q_OBJECT

public:
    UnitCapture(UnitCaptures &captures, MainAppCfgDB *project, int place)
        : captures(captures), place(place), project(project)
    {
    }

    /// Another project comes: nothing more reaches this one.
    void LetGo() { project = nullptr; }

    // The appliance has agreed.
    void Started();
    void DownloadStarted();
    /// One that was started earlier goes on with the settings that the project has now, but for the size.
    void FoundRunning(const CaptureSize &size);
    /// Another one is about to be asked for.
    void ForgetReport();
    void Report(const CaptureProgress &progress);
    /// Ends a capture whose files were in use, if they aren't any more.
    void EndLateCapture();

    /// From the start on, or a second click would start a second capture.
    bool IsRunning() const { return running; }
    /// None before the first one of a capture.
    std::optional<CaptureProgress> LastReport() const { return IsShown() ? reported : std::nullopt; }
    /// Of the last capture; 0 before there was any.
    CaptureSize Size() const { return IsShown() ? capture.size : CaptureSize(); }
    /// Where the last capture runs. A copy, since this object may go while the appliance is asked.
    CaptureTarget Target() const { return capture.target; }
    /// Whether it is still on the appliance for the user to fetch. The next one there takes its place.
    bool IsUnfetched() const { return !running && capture.unfetched; }
    void ForgetUnfetched();
    /// Whether that can be done now.
    bool WaitsForDownload() const { return IsUnfetched() && ItsCoreIsDebugged(); }
    /// Whether files are on their way into the project, so that the former ones mustn't be opened.
    bool IsEnding() const { return ending; }
    /// The raw files of the last capture, as the appliance names them, if it was to leave nothing else.
    QStringList RawFiles() const;
    /// Why the last capture has left no waves, where its status doesn't say it; else empty.
    const QString &WhyNoWaves() const { return whyNoWaves; }

signals:
    void Changed();
    /// The new ones are in their place, or else the former ones still are.
    void FilesReplaced();

private:
    /// What the appliance was told. The settings may have changed since.
    struct Capture {
        CaptureTarget target;
        VantelIntf *appliance = nullptr;
        std::optional<CoreId> core = {}; // null for the plan; none when it was found running
        CaptureSize size;
        int dataGroup = 0;
        // In the plan they may move, or go.
        Identity unitIdentity;
        Identity groupIdentity;
        bool manualDownload = false;
        bool waveEncoding = true;
        bool downloadStarted = false;
        bool ended = true; // its "Done" has been acted on
        bool unfetched = false;
        QString settings = {}; // as sent; empty when it was found running, and once an edit was told

        bool Downloaded() const { return !manualDownload || downloadStarted; }
        /// Whether a capture that ends so has left its files on the appliance.
        bool LeavesFiles(const CaptureProgress &done) const;
        /// Whether a signal database is among them.
        bool LeavesWaves(const CaptureProgress &done) const { return waveEncoding && LeavesFiles(done); }
        /// Whether its samples wait there for the user to download them.
        bool StaysOnAppliance(const CaptureProgress &done) const;
    };

    CoreId ItsCore() const;
    bool ItsCoreIsDebugged() const;
    bool IsShown() const { return running || ItsCoreIsDebugged(); }
    ProjectSections *ItsState() const;
    CfgDBWaveViewer *ItsWaves() const;
    void Begin();
    void AwaitReports();
    void MarkEarlierWaves();
    void Show(const CaptureProgress &progress);
    QString SettingsNow() const;
    void TellOfEdits();
    void TellThatProbeGaveUp();
    bool End(const CaptureProgress &done);
    void EndLater(const CaptureProgress &done);
    void NameRawFiles(const CaptureProgress &done);
    bool FetchWaves(const CaptureProgress &done);

    UnitCaptures &captures;
    const int place; // of the unit in the debug core
    MainAppCfgDB *project;
    Capture capture;
    bool running = false;
    std::optional<CaptureProgress> reported;
    bool ending = false;
    std::optional<CaptureProgress> late; // the end, while the waves before it are in use
    // Of the last capture, once it has ended.
    QStringList rawFiles;
    QString whyNoWaves;
};
