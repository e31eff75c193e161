#include "waveviewer/shell/korvan.h"

#include "foundation/widgets/delete_when_closed.h"
#include "waveviewer/actions/user_actions.h"
#include "waveviewer/display/wave_panel.h"
#include "waveviewer/display/wave_view.h"
#include "waveviewer/exchange/sdf_export_dialog.h"
#include "waveviewer/interaction/panel_dialog.h"
#include "waveviewer/interaction/wave_panel_uah.h"
#include "waveviewer/script/ch_korvan.h"
#include "waveviewer/settings/gui_settings_dialog.h"
#include "waveviewer/shell/main_menu.h"
#include "waveviewer/shell/main_toolbar.h"

#include <QVBoxLayout>

Korvan::Korvan(QWidget *parent, const std::function<QString()> &defaultSdfFile)
    : QMainWindow(parent), toolbar(new MainToolbar(this)),
      uiLocker([this](UiFeatures feature, bool locked) { toolbar->SetLock(feature, locked); }),
      wavePanel(std::make_unique<WavePanel>(&uiLocker)),
      exportDialog(
          std::make_unique<SdfExportDialog>(wavePanel->GetSdfIntf(), wavePanel->GetWavesCfg(), this)),
      scriptHandler(std::make_unique<chKorvan>(
          wavePanel.get(), exportDialog.get(),
          UnopenedCapture{defaultSdfFile, std::bind_front(&Korvan::LoadForScript, this)})),
      settingsExportImport(wavePanel->GetWavesCfg(), this,
                           [this](const std::function<void()> &work) {
                               ContinueLater(wavePanel.get(), [work] { RunInGuiThread(work); });
                           }),
      wavePanelUah(std::make_unique<WavePanelUah>(wavePanel.get())),
      queue(std::make_unique<UserActionQueue>(&topHandler))
{
    setObjectName("Korvan");
    setWindowTitle(tr("Korvan"));
    setWindowIcon(QIcon(":/images/Korvan_96.png"));
    setContextMenuPolicy(Qt::PreventContextMenu); // it would hide the tool bar for good
    resize(1000, 500);

    auto *menu = new MainMenu(this);
    setMenuBar(menu);
    addToolBar(toolbar);
    auto *central = new QWidget(this);
    auto *layout = new QVBoxLayout(central);
    layout->setContentsMargins({});
    layout->addWidget(wavePanel.get());
    setCentralWidget(central);
    wavePanel->GetWaveView()->Canvas()->setFocus(); // the shortcuts work from the start

    queue->AddHandler(&korvanUah);
    queue->AddHandler(wavePanelUah.get());
    connect(menu, &MainMenu::UserActionEvent, queue.get(), &UserActionQueue::Add);
    connect(toolbar, &MainToolbar::UserActionEvent, queue.get(), &UserActionQueue::Add);
    connect(wavePanel.get(), &WavePanel::UserActionEvent, queue.get(), &UserActionQueue::Add,
            Qt::DirectConnection);

    connect(&settingsExportImport, &SettingsExportImport::UserActionEvent, queue.get(),
            &UserActionQueue::Add);
    connect(&settingsExportImport, &SettingsExportImport::Imported, this, &Korvan::SettingsImported);

    connect(wavePanel.get(), &WavePanel::DataBaseChanged, this, &Korvan::DataBaseChanged);
    connect(wavePanel.get(), &WavePanel::Log, this, &Korvan::Log);
    connect(exportDialog.get(), &SdfExportDialog::Log, this, &Korvan::Log);
    connect(exportDialog.get(), &SdfExportDialog::Over, this, &Korvan::ExportOver);
}

Korvan::~Korvan()
{
    GiveUpWork();
    queue.reset();
    wavePanel->WaitIdleAndDisable();
}

void Korvan::GiveUpWork()
{
    queue->RefuseLoads();
    wavePanel->GiveUpLoad();
    settingsExportImport.Cancel();
    exportDialog->AbortExport();
    for (QDialog *dialog : findChildren<QDialog *>())
        dialog->QDialog::done(QDialog::Rejected); // without what it does when the user closes it
}

bool Korvan::IsExporting() const { return exportDialog->InUse(); }

bool Korvan::ExportRuns() const { return exportDialog->IsExporting(); }

/// Only for the end of the program: no export begins afterwards.
void Korvan::AbortExport() { exportDialog->EndExports(); }

void Korvan::RemoveMenuBar() { setMenuBar(nullptr); }

void Korvan::SetVantelIntf(VantelIntf *vantelIntf)
{
    wavePanel->SetVantelIntf(vantelIntf);
    exportDialog->SetVantelIntf(vantelIntf);
}

QString Korvan::SdfFileName() const { return wavePanel->SdfFileName(); }

void Korvan::LoadDataBase(const QString &fileName, LoadFileResult *result)
{
    auto *action = new UserActionLoadFile(fileName);
    if (result)
        *result = action->getResult();
    queue->Add(action);
}

/// Empty, or why it doesn't load.
QString Korvan::LoadForScript(const QString &fileName, LoadFileResult &result)
{
    if (HoldsGuiThread())
        return tr("The wave viewer is still busy with what its user asked for.");
    LoadDataBase(fileName, &result);
    return {};
}

void Korvan::CloseDataBase()
{
    GiveUpWork();
    wavePanel->CloseSdfFile();
}

void Korvan::GiveUpLoad() { wavePanel->GiveUpLoad(); }

void Korvan::ExportWaves()
{
    if (ExportRuns())
        return; // the dialog is disabled until the end
    quint64 first = 0;
    quint64 last = 0;
    wavePanel->GetVisibleSamples(first, last);
    exportDialog->setVisibleSamples(first, last);
    exportDialog->open();
}

void Korvan::EditSettings()
{
    auto *dialog = new GuiSettingsDialog(this);
    DeleteWhenClosed(dialog);
    connect(dialog, &GuiSettingsDialog::UserActionEvent, queue.get(), &UserActionQueue::Add);
    const auto applySettings = [this, dialog] {
        const DisplaySettings before = dialog->getInitial(); // the dialog goes while a viewer waits
        SettingsChanged(before);
    };
    connect(dialog, &QDialog::finished, this, applySettings, Qt::SingleShotConnection);
    dialog->open();
}

void Korvan::SettingsImported(const DisplaySettings &before, bool wavesConfiguration)
{
    if (!wavesConfiguration)
        return SettingsChanged(before);
    wavePanel->ReloadSdfFile(); // the rows come with the new settings
    wavePanelUah->ReadShortcuts();
    emit DefaultSettingsChanged(before);
}

void Korvan::ResetSettings()
{
    const DisplaySettings before = DisplaySettings::Current();
    wavePanel->ResetAllSettings();
    wavePanelUah->ReadShortcuts();
    emit DefaultSettingsChanged(before);
}

void Korvan::SettingsChanged(const DisplaySettings &before)
{
    RefreshDefaultSettingsChanged(before);
    emit DefaultSettingsChanged(before);
}

void Korvan::RefreshDefaultSettingsChanged(const DisplaySettings &before)
{
    wavePanelUah->ReadShortcuts();
    if (DisplaySettings::Current() == before)
        return;
    {
        const std::lock_guard lock(wavePanel->getRefreshMutex());
        ApplyNewSettings(wavePanel->GetWavesCfg(), before);
    }
    wavePanel->Refresh(RefreshSettings);
}
