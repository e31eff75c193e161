#pragma once

#include "foundation/logging/zem_log.h"
#include "waveviewer/actions/ui_locker.h"
#include "waveviewer/actions/user_action_queue.h"
#include "waveviewer/settings/display_settings.h"
#include "waveviewer/settings/settings_export_import.h"
#include "waveviewer/shell/korvan_uah.h"

#include <QMainWindow>

class LoadFileResult;
class MainToolbar;
class ScriptCmdHandler;
class SdfExportDialog;
class VantelIntf;
class WavePanel;
class WavePanelUah;

/// The wave viewer: a window of its own, or a part of another one.
class Korvan : public QMainWindow
{
    Q_OBJECT

public:
    /// The function gives the capture that scripts export while the viewer shows nothing, see
    /// UnopenedCapture.
    explicit Korvan(
        QWidget *parent = nullptr, const std::function<QString()> &defaultSdfFile = [] { return QString(); });
    ~Korvan() override;

    /// For a viewer inside another window.
    void RemoveMenuBar();
    /// Borrowed; null without an appliance.
    void SetVantelIntf(VantelIntf *vantelIntf);
    WavePanel *GetWavePanel() const { return wavePanel.get(); }
    ScriptCmdHandler *GetScriptCmdHandler() const { return scriptHandler.get(); }

    /// The file name of the signal database shown; empty without one.
    QString SdfFileName() const;
    /// Closes the database, also when a load is under way or a dialog is open.
    void CloseDataBase();
    /// Whether its waves are being exported, or the dialog for that is open.
    bool IsExporting() const;
    /// The same without the dialog.
    bool ExportRuns() const;
    /// Whether the GUI thread is in the middle of what the user asked of this viewer, so that a wait for a
    /// load would never end.
    bool HoldsGuiThread() const { return queue->HoldsGuiThread(); }
    /// The load that is under way fails.
    void GiveUpLoad();
    /// Has an export that runs end soon. That of a script shows no dialog with which to do so.
    void AbortExport();

    // What the user asks of the window; see KorvanUah.
    void ExportWaves();
    void EditSettings();
    void ExportSettings() { settingsExportImport.Export(); }
    void ImportSettings() { settingsExportImport.Import(); }
    void ResetSettings();
    void CloseWindow() { close(); }

public slots:
    /// Returns at once. Who gives a result can wait for it.
    void LoadDataBase(const QString &fileName, LoadFileResult *result = nullptr);
    /// Takes over settings that were changed in another viewer.
    void RefreshDefaultSettingsChanged(const DisplaySettings &before);

signals:
    void DataBaseChanged(const QString &fileName, bool remote);
    void ExportOver();
    void DefaultSettingsChanged(const DisplaySettings &before);
    void Log(const QString &text, ZemLog::MessageType type = ZemLog::Info, bool msgBox = false);

private:
    QString LoadForScript(const QString &fileName, LoadFileResult &result);
    void GiveUpWork();
    void SettingsImported(const DisplaySettings &before, bool wavesConfiguration);
    void SettingsChanged(const DisplaySettings &before);

    MainToolbar *toolbar;
    UiLocker uiLocker;
    std::unique_ptr<WavePanel> wavePanel;
    std::unique_ptr<SdfExportDialog> exportDialog;
    std::unique_ptr<ScriptCmdHandler> scriptHandler;
    SettingsExportImport settingsExportImport;

    UserActionHandler topHandler;
    KorvanUah korvanUah{this};
    std::unique_ptr<WavePanelUah> wavePanelUah;
    std::unique_ptr<UserActionQueue> queue; // its thread uses all of the above
};
