#include "waveviewer/display/wave_panel.h"

#include "foundation/widgets/zem_msg_box.h"
#include "waveviewer/display/track_progress.h"
#include "waveviewer/display/wait_cursor.h"
#include "waveviewer/exchange/import_intf.h"
#include "waveviewer/exchange/rsdf_file.h"
#include "waveviewer/model/korvan_persistent_settings.h"
#include "waveviewer/model/waves_cfg_read.h"
#include "waveviewer/settings/reset_settings.h"

#include <QFileDialog>
#include <QHostAddress>
#include <QMetaMethod>

int WavePanel::LoadFileDialog()
{
    QString path;
    RunInGuiThread([&] {
        const SdfFile *open = sdfIntf.Source();
        const QString start = open && !open->getFileName().isEmpty()
                                  ? open->getFileName()
                                  : KorvanPersistentSettings::GetInstance()->getSdfFile();
        path = QFileDialog::getOpenFileName(this, tr("Select Signal Database File"), start,
                                            tr("Signal Database File (*.sdf);;Remote Signal Database File "
                                               "(*.rsdf);;Raw Data Import (*.rawi);;"
                                               "Value Change Dump (*.vcd);;All files (*.*)"));
    });
    return path.isEmpty() ? Opened : LoadFile(path);
}

int WavePanel::LoadFile(const QString &path)
{
    if (!QFileInfo::exists(path))
        return CannotOpen;
    int result = CannotOpen;
    std::unique_ptr<SdfFile> file = FindDatabase(path, result); // may ask the user, who may close the viewer
    if (!file)
        return result;
    uiLocker->Lock(UiFeatures::Load);
    const bool remote = dynamic_cast<const SdfFileRemote *>(file.get());
    const QString fileName = file->getFileName();
    result = LoadSdfFile(std::move(file), RefreshAfterLoad);
    if (result == Opened)
        emit DataBaseChanged(remote ? path : fileName, remote);
    else
        ShowFailure(result, fileName);
    return result;
}

std::unique_ptr<SdfFile> WavePanel::FindDatabase(const QString &path, int &result)
{
    const QString suffix = QFileInfo(path).suffix();
    if (suffix == "rsdf")
        return FindRemoteDatabase(path, result);
    QString database = path;
    if (suffix == "vcd" || suffix == "rawi") {
        ImportIntf import;
        connect(this, &WavePanel::LoadGivenUp, &import, &ImportIntf::Cancel, Qt::DirectConnection);
        if (import.Run(path, database) != 0)
            return nullptr;
    } else if (suffix != "sdf") {
        ZemMsgBox::critical(this, tr("Invalid File"),
                            tr("Files with a .%1 suffix are not supported.").arg(suffix));
        return nullptr;
    }
    KorvanPersistentSettings::GetInstance()->setSdfFile(database);
    auto file = std::make_unique<SdfFileLocal>();
    file->setFileName(database);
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
    ConnectToVantelIfNeeded(path, reference);
    auto file = std::make_unique<SdfFileRemote>();
    file->setFileName(reference.getFilePath());
    file->setVantelIntf(vantelIntf);
    return file;
}

void WavePanel::ConnectToVantelIfNeeded(const QString &path, const RsdfFile &reference)
{
    if (vantelIntf->Connected() || !isSignalConnected(QMetaMethod::fromSignal(&WavePanel::ConnectVantel)))
        return;
    if (reference.getIpAddress().isNull() || reference.getUserName().isEmpty()) {
        emit Log(tr("Rsdf file '%1' does not contain a value IP address or username to connect to a Vantel.")
                     .arg(path),
                 ZemLog::Warning);
        return;
    }
    qint32 failure = 0;
    emit ConnectVantel(reference.getIpAddress(), reference.getUserName(), &failure);
    if (failure != 0)
        emit Log(tr("Failed to connect to Vantel '%1' with username '%2'.")
                     .arg(reference.getIpAddress().toString(), reference.getUserName()),
                 ZemLog::Error);
}

int WavePanel::LoadSdfFile(std::unique_ptr<SdfFile> file, RefreshFlags request)
{
    const WaitCursor wait;
    RunInGuiThread([this] { emit DataBaseCloses(); });
    int result = CannotOpen;
    RunBesideGuiThread([&] {
        const std::lock_guard lock(getRefreshMutex());
        CloseDatabase();
        result = sdfIntf.SetSource(std::move(file));
        if (result == Opened)
            ReadWavesCfg();
        if (request == RefreshAfterLoad)
            StartView();
        Refresh(request); // which unlocks the feature, whatever the result
    });
    return result;
}

void WavePanel::CloseDatabase()
{
    wavesCfg.WaitStoreCfgIdle();
    sdfIntf.Close();
    wavesCfg.Clear(true);
    viewPort.SetNrOfSamples(0);
}

/// Another database starts at its first row, with one marker in the middle.
void WavePanel::StartView()
{
    viewPort.SetVerticalOffset(0);
    const SampleRange samples = viewPort.Samples();
    markers.RemoveAllMarkers();
    markers.AddMarker(samples.first + samples.Span() / 2);
    const std::lock_guard lock(historyMutex);
    zoomHistory.clear();
}

void WavePanel::ReadWavesCfg()
{
    WavePanelTrackProgress progress(this);
    if (!wavesCfg.HasCfgFile() || WavesCfgRead(&wavesCfg).Run(progress.Percent()) != 0)
        wavesCfg.UpdateFromSdf();
    emit ShowProgressBusDialog({}, false);

    viewPort.SetNrOfSamples(sdfIntf.GetNrOfSamples());
    const quint64 nrOfSamples = viewPort.NrOfSamples();
    const quint64 last = wavesCfg.getLastSample(); // 0 when the view reached to the end
    const SampleRange stored = {wavesCfg.getFirstSample(), last == 0 ? nrOfSamples - 1 : last};
    const bool usable = stored.first < stored.last && stored.last < nrOfSamples;
    viewPort.SetSamples(usable ? stored : SampleRange{0, nrOfSamples});
}

void WavePanel::ShowFailure(int result, const QString &fileName)
{
    struct Text {
        int result;
        const char *title;
        const char *text;
    };
    static constexpr Text texts[] = {
        {NewerVersion, QT_TR_NOOP("Newer File"),
         QT_TR_NOOP("Database file %1 has a newer version that is not supported.\n"
                    "Please update to the latest software.")},
        {Corrupted, QT_TR_NOOP("Corrupted File"),
         QT_TR_NOOP("Database file %1 is corrupted and can't be read.")},
        {NoDatabase, QT_TR_NOOP("Invalid File"), QT_TR_NOOP("File %1 isn't a valid signal database file.")},
    };
    const auto text = std::ranges::find(texts, result, &Text::result);
    if (text != std::end(texts))
        ZemMsgBox::critical(this, tr(text->title), tr(text->text).arg(fileName));
}

int WavePanel::ReloadSdfFile()
{
    const SdfFile *source = sdfIntf.Source();
    if (!source)
        return Opened;
    uiLocker->Lock(UiFeatures::Edit);
    const QString fileName = source->getFileName();
    const int result = LoadSdfFile(source->New(), RefreshAfterReload);
    ShowFailure(result, fileName);
    return result;
}

void WavePanel::CloseSdfFile()
{
    if (SdfFileName().isEmpty())
        return;
    uiLocker->Lock(UiFeatures::Close);
    const WaitCursor wait;
    RunInGuiThread([this] { emit DataBaseCloses(); });
    RunBesideGuiThread([this] {
        const std::lock_guard lock(getRefreshMutex());
        CloseDatabase();
        StartView();
        Refresh(RefreshAfterClose);
    });
}

void WavePanel::ResetAllSettings()
{
    RunInGuiThread([this] { emit DataBaseCloses(); });
    RunBesideGuiThread([this] {
        const std::lock_guard lock(getRefreshMutex());
        ResetSettings(&wavesCfg);
        if (sdfIntf.IsInitialised() && sdfIntf.ReloadSource() == Opened)
            ReadWavesCfg();
        Refresh(RefreshSettings);
    });
}
