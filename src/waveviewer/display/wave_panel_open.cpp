#include "waveviewer/display/wave_panel.h"

#include "capturetypes/zem_err_codes.h"
#include "config/capture_files.h"
#include "foundation/files/replace_file.h"
#include "foundation/widgets/zem_msg_box.h"
#include "foundation/work_stop.h"
#include "waveviewer/display/track_progress.h"
#include "waveviewer/display/wait_cursor.h"
#include "waveviewer/exchange/import_intf.h"
#include "waveviewer/exchange/rsdf_file.h"
#include "waveviewer/model/korvan_persistent_settings.h"
#include "waveviewer/model/waves_cfg_read.h"
#include "waveviewer/settings/reset_settings.h"

#include <QFile>
#include <QFileDialog>

namespace
{

struct Failure {
    int result;
    const char *title; // of its box; null for none
    const char *text;
};
constexpr Failure failures[] = {
    {WavePanel::NewerVersion, QT_TRANSLATE_NOOP("WavePanel", "Newer File"),
     QT_TRANSLATE_NOOP("WavePanel", "Database file %1 has a newer version that is not supported.\n"
                                    "Please update to the latest software.")},
    {WavePanel::Corrupted, QT_TRANSLATE_NOOP("WavePanel", "Corrupted File"),
     QT_TRANSLATE_NOOP("WavePanel", "Database file %1 is corrupted and can't be read.\n"
                                    "It may also be in use by another program.")},
    {WavePanel::NoDatabase, QT_TRANSLATE_NOOP("WavePanel", "Invalid File"),
     QT_TRANSLATE_NOOP("WavePanel", "File %1 isn't a valid signal database file.")},
    {WavePanel::CannotOpen, nullptr, QT_TRANSLATE_NOOP("WavePanel", "Database file %1 can't be opened.")},
    {WavePanel::Replaced, nullptr, ZemErrCodes::captureReplaced},
};

/// Other codes tell of damaged records.
const Failure &FailureOf(int result)
{
    const auto failure = std::ranges::find(failures, result, &Failure::result);
    return failure == std::end(failures)
               ? *std::ranges::find(failures, WavePanel::Corrupted, &Failure::result)
               : *failure;
}

/// The next capture of a data group comes with the layout of that time. What was arranged since goes along.
void TakeLayoutAlong(const SdfIntf &shown, const QString &capture)
{
    const Captor captor = StoredCapture(capture).captor;
    const QString layout = LayoutOf(capture);
    QFile arranged(LayoutOf(shown.GetFileName()));
    if (shown.Captor() == QStringList({captor.core, captor.captureUnit, captor.dataGroup}).join('/') &&
        QFileInfo(arranged).lastModified() > QFileInfo(layout).lastModified() && !layout.isEmpty() &&
        arranged.open(QIODevice::ReadOnly))
        ReplaceFile(layout, arranged.readAll());
}

} // namespace

int WavePanel::LoadFileDialog()
{
    QString path;
    const QString start = named.isEmpty() ? KorvanPersistentSettings::GetInstance()->getSdfFile() : named;
    RunInGuiThread([&] {
        path = QFileDialog::getOpenFileName(this, tr("Select Signal Database File"), start,
                                            tr("Signal Database File (*.sdf);;Remote Signal Database File "
                                               "(*.rsdf);;Raw Data Import (*.rawi);;"
                                               "Value Change Dump (*.vcd);;All files (*.*)"));
    });
    return path.isEmpty() ? Opened : LoadFile(path);
}

void WavePanel::GiveUpLoad()
{
    const std::lock_guard lock(loadMutex);
    load.request_stop();
}

int WavePanel::LoadFile(const QString &path, bool keepsMarkers)
{
    if (!QFileInfo::exists(path))
        return CannotOpen;
    std::stop_token givenUp;
    {
        const std::lock_guard lock(loadMutex);
        load = {};
        givenUp = load.get_token();
    }
    int result = CannotOpen;
    const QString leadsTo = BehindLink(path);
    // This may ask the user, who may close the viewer.
    std::unique_ptr<SdfFile> file = FindDatabase(path, givenUp, result);
    if (!file)
        return result;
    named = path;
    found = leadsTo;
    uiLocker->Lock(UiFeatures::Load);
    const bool remote = dynamic_cast<const SdfFileRemote *>(file.get());
    const QString fileName = file->getFileName();
    DoStoppable(givenUp, [&] { result = LoadSdfFile(std::move(file), RefreshAfterLoad, keepsMarkers); });
    if (result == Opened)
        emit DataBaseChanged(remote ? BehindLink(path) : fileName, remote);
    else if (!givenUp.stop_requested())
        ShowFailure(result);
    return result;
}

std::unique_ptr<SdfFile> WavePanel::FindDatabase(const QString &path, const std::stop_token &givenUp,
                                                 int &result)
{
    const QString suffix = QFileInfo(path).suffix();
    if (suffix == "rsdf")
        return FindRemoteDatabase(path, result);
    QString database = path;
    if (suffix == "vcd" || suffix == "rawi") {
        if (ImportIntf(givenUp).Run(path, database) != 0)
            return nullptr;
    } else if (suffix != "sdf") {
        ZemMsgBox::critical(this, tr("Invalid File"),
                            tr("Files with a .%1 suffix are not supported.").arg(suffix));
        return nullptr;
    }
    KorvanPersistentSettings::GetInstance()->setSdfFile(database);
    auto file = std::make_unique<SdfFileLocal>();
    file->setFileName(BehindLink(database));
    return file;
}

std::unique_ptr<SdfFile> WavePanel::FindRemoteDatabase(const QString &path, int &result)
{
    if (!vantelIntf) {
        ZemMsgBox::critical(this, tr("Vantel Connection Error"), tr("Zembrel Vantel is not connected."));
        result = NewerVersion;
        return nullptr;
    }
    RsdfFile reference;
    if (reference.ReadFile(path) != 0) {
        result = NoReference;
        return nullptr;
    }
    // The user logs in; a reference can tell where, and as whom.
    if (!vantelIntf->Connected() && (reference.getIpAddress().isNull() || reference.getUserName().isEmpty()))
        emit Log(tr("Rsdf file '%1' does not contain a value IP address or username to connect to a Vantel.")
                     .arg(path),
                 ZemLog::Warning);
    RemotePath database = reference.getDatabase();
    if (database.appliance.isEmpty())
        database.appliance = vantelIntf->SerialNr();
    bool exists = false;
    const ZemRes asked = vantelIntf->FileExists(database.PlainName(), exists);
    const bool isElsewhere = asked.HasError() && asked.ErrAt(0).getErr() == ZemErrCodes::NotConnected;
    if (asked.HasError() ? isElsewhere && vantelIntf->Connected() : !exists) {
        emit Log(tr("The waves of '%1' aren't on the connected Vantel.").arg(path), ZemLog::Info);
        return nullptr;
    }
    auto file = std::make_unique<SdfFileRemote>();
    file->setFileName(database.PlainName());
    file->setVantelIntf(vantelIntf);
    file->setCapture(database.capture);
    file->setReference(path);
    return file;
}

/// Where the open waves lie on an appliance, the GUI thread leaves the command to another one, and lets the
/// user give up waiting for it. False when the caller has to carry it out itself.
bool WavePanel::LeftToOther(const std::function<void()> &command)
{
    VantelIntf *const appliance = InGuiThread() ? getRefreshMutex().appliance.load() : nullptr;
    if (appliance)
        appliance->WaitFor(command);
    return appliance;
}

int WavePanel::LoadSdfFile(std::unique_ptr<SdfFile> file, RefreshFlags request, bool keepsMarkers)
{
    const WaitCursor wait;
    RunInGuiThread([this] { emit DataBaseCloses(); });
    int result = CannotOpen;
    RunBesideGuiThread([&] {
        const std::lock_guard lock(getRefreshMutex());
        CloseDatabase();
        const auto *remote = dynamic_cast<const SdfFileRemote *>(file.get());
        getRefreshMutex().appliance = remote ? remote->getVantelIntf() : nullptr;
        result = NoteOpening(sdfIntf.SetSource(std::move(file)));
        if (result == Opened)
            ReadWavesCfg();
        GoOn(CapturedSignals() == left.captured);
        if (!keepsMarkers)
            StartMarkers();
        Refresh(request); // which unlocks the feature, whatever the result
    });
    return result;
}

/// What tells the captures of one set-up from those of others: names and widths.
QList<std::pair<QString, quint32>> WavePanel::CapturedSignals() const
{
    QList<std::pair<QString, quint32>> captured;
    for (const SignalInfo *signal : sdfIntf.GetSignalInfoList())
        if (SdfIntf::IsCaptured(*signal))
            captured.emplaceBack(signal->getName(), signal->getWidthInBits());
    return captured;
}

void WavePanel::CloseDatabase()
{
    if (sdfIntf.IsInitialised()) {
        const std::lock_guard lock(historyMutex);
        left = {CapturedSignals(), viewPort.VerticalOffset(), zoomHistory};
    }
    wavesCfg.WaitStoreCfgIdle();
    painter.ForgetValues();
    sdfIntf.Close();
    wavesCfg.Clear(true);
    viewPort.SetNrOfSamples(0);
}

/// The rows and zooms are those that the user left, or a new start.
void WavePanel::GoOn(bool asLeft)
{
    viewPort.ReturnToOffset(asLeft ? left.verticalOffset : 0);
    const std::lock_guard lock(historyMutex);
    zoomHistory = asLeft ? left.zoomHistory : std::deque<SampleRange>();
    std::erase_if(zoomHistory,
                  [end = viewPort.NrOfSamples()](const SampleRange &zoom) { return zoom.last >= end; });
}

/// One in the middle.
void WavePanel::StartMarkers()
{
    const SampleRange samples = viewPort.Samples();
    markers.RemoveAllMarkers();
    markers.AddMarker(samples.first + samples.Span() / 2);
}

void WavePanel::ReadWavesCfg()
{
    WavePanelTrackProgress progress(this);
    WavesCfgRead read(&wavesCfg);
    const bool isLaidOut = wavesCfg.HasCfgFile() && read.Run(progress.Percent()) == 0;
    if (!sdfIntf.IsInitialised()) // lost while its buses were made again
        NoteOpening(sdfIntf.ReloadSource());
    if (!isLaidOut)
        wavesCfg.UpdateFromSdf(read.Problem());
    emit ShowProgressBusDialog({}, false);

    viewPort.SetNrOfSamples(sdfIntf.GetNrOfSamples());
    const quint64 nrOfSamples = viewPort.NrOfSamples();
    markers.MoveInside(nrOfSamples);
    const quint64 last = wavesCfg.getLastSample(); // 0 when the view reached to the end
    const SampleRange stored = {wavesCfg.getFirstSample(), last == 0 ? nrOfSamples - 1 : last};
    const bool usable = stored.first < stored.last && stored.last < nrOfSamples;
    viewPort.SetSamples(usable ? stored : SampleRange{0, nrOfSamples});
}

int WavePanel::NoteOpening(int result)
{
    if (result != Opened)
        CloseDatabase(); // its rows may still be there
    QString text;
    if (result != Opened && !WorkStop().stop_requested()) { // what was given up is told elsewhere
        const auto *const remote = dynamic_cast<const SdfFileRemote *>(sdfIntf.Source());
        const bool isReplaced = remote && result == Replaced;
        text = tr(FailureOf(result).text)
                   .arg(isReplaced ? remote->getReference() : sdfIntf.Source()->getFileName());
        if (QFile file(sdfIntf.Source()->getFileName());
            result == CannotOpen && dynamic_cast<const SdfFileLocal *>(sdfIntf.Source()) &&
            !file.open(QIODevice::ReadOnly))
            text += '\n' + file.errorString();
        emit Log(text, result == Replaced ? ZemLog::Info : ZemLog::Error);
    }
    const std::lock_guard lock(newestMutex);
    failure = text;
    return result;
}

void WavePanel::ShowFailure(int result)
{
    if (const char *title = FailureOf(result).title)
        ZemMsgBox::critical(this, tr(title), FailureText());
}

QString WavePanel::FailureText()
{
    const std::lock_guard lock(newestMutex);
    return failure;
}

int WavePanel::LoadAgain()
{
    const QString latest = BehindLink(named);
    if (latest == found)
        return ReloadSdfFile();
    if (!QFileInfo::exists(named)) { // the latest capture has left no waves
        ZemMsgBox::information(this, tr("File Error"), tr("File %1 not found.").arg(named));
        return CannotOpen;
    }
    wavesCfg.WaitStoreCfgIdle();
    TakeLayoutAlong(sdfIntf, latest);
    return LoadFile(named, true);
}

int WavePanel::ReloadSdfFile()
{
    if (int result = Opened; LeftToOther([&] { result = ReloadSdfFile(); }))
        return result;
    const SdfFile *source = sdfIntf.Source();
    if (!source)
        return Opened;
    uiLocker->Lock(UiFeatures::Edit);
    const int result = LoadSdfFile(source->New(), RefreshAfterReload, true);
    if (result != Opened)
        ShowFailure(result);
    return result;
}

void WavePanel::CloseSdfFile()
{
    if (LeftToOther([this] { CloseSdfFile(); }))
        return;
    if (SdfFileName().isEmpty() && FailureText().isEmpty())
        return;
    uiLocker->Lock(UiFeatures::Close);
    const WaitCursor wait;
    RunInGuiThread([this] { emit DataBaseCloses(); });
    RunBesideGuiThread([this] {
        const std::lock_guard lock(getRefreshMutex());
        CloseDatabase();
        NoteOpening(Opened); // nothing is left to be explained
        GoOn(false);
        StartMarkers();
        Refresh(RefreshAfterClose);
    });
}

void WavePanel::ResetAllSettings()
{
    if (LeftToOther([this] { ResetAllSettings(); }))
        return;
    RunInGuiThread([this] { emit DataBaseCloses(); });
    RunBesideGuiThread([this] {
        const std::lock_guard lock(getRefreshMutex());
        ResetSettings(&wavesCfg);
        if (sdfIntf.IsInitialised() && NoteOpening(sdfIntf.ReloadSource()) == Opened)
            ReadWavesCfg();
        Refresh(RefreshSettings);
    });
}
