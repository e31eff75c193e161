#pragma once

#include "debugging/capture/capture_progress.h"
#include "foundation/logging/log_message_type.h"

#include <optional>
#include <QMap>
#include <QWidget>

class CaptureConfigVantel;
class CaptureSettingsWidget;
class CfgDBCaptureUnitSettings;
class CfgDBWaveViewer;
class DataGroupSelectionWidget;
class FloatingWidgetHost;
class MainAppCfgDB;
class ScriptCmdHandler;
class TriggerAndQualificationWidget;
class VantelIntf;
class WaveViewerWidget;

/// The tab of one capture unit: its four panels, and what happens between them when a capture ends.
class DesignDebuggingSingleCaptureUnit : public QWidget
{
    Q_OBJECT

public:
    explicit DesignDebuggingSingleCaptureUnit(QWidget *parent = nullptr);
    ~DesignDebuggingSingleCaptureUnit() override;

    /// Shows the unit as the project has it now, but for the waves. It delivers no events, and doesn't look
    /// at the records that it had before: they may be gone. Null lets go of the project.
    void SetCfg(MainAppCfgDB *project, int captureUnitIndex);
    /// Of the capture unit; -1 without one.
    int Id() const { return unitId; }
    /// Stores what is being typed in any of the panels.
    void FinishEditing();
    /// Docks the panels that float.
    void Close();

    /// What the tab shows now. Nothing when it is busy with an earlier report, or has let go of the unit.
    std::optional<CaptureProgress> Progress(const CaptureProgress &progress);
    /// Whether the viewer has waves of an earlier capture than the last one, which has left none or still
    /// waits for its download.
    bool ShowsEarlierCapture() const;
    /// The raw files of the last capture, as the appliance names them, if it was to leave nothing else.
    QStringList RawFiles() const;
    VantelIntf *Appliance() const;
    /// A capture was found running. Takes over its settings, unless those of the project are to stay.
    void UpdateFromVantelConfig(const CaptureConfigVantel &configuration, bool keepSettings);

    DataGroupSelectionWidget *DataGroupSelection() const { return dataGroupSelection; }
    CaptureSettingsWidget *CaptureSettings() const { return captureSettings; }
    TriggerAndQualificationWidget *TriggerAndQualification() const { return equations; }
    WaveViewerWidget *WaveViewer() const { return waveViewer; }
    ScriptCmdHandler *GetScriptCmdHandler() const { return scriptHandler.get(); }

signals:
    void ZemLog(const QString &text, LogMessage::Type type, bool msgBox);
    /// One that had to wait comes again.
    void LateReport(const RunningCapture &capture, const CaptureProgress &progress);

private:
    void DataGroupChanged(int index);
    void TakeSettings(const CaptureConfigVantel &configuration);
    void FinishCapture(const CaptureProgress &done);
    void LoadWaves(const CaptureProgress &done, int dataGroup);
    /// Null for a data group that the unit doesn't have any more.
    CfgDBWaveViewer *RecordedWaves(int dataGroup) const;

    MainAppCfgDB *cfg = nullptr;
    int unitIndex = 0;
    int unitId = -1;
    CfgDBCaptureUnitSettings *settings = nullptr;
    int binding = 0; // tells, after events were delivered, whether the tab still shows the same unit
    bool finishing = false;
    std::optional<CaptureProgress> late; // the end of a capture, while the waves before it are exported
    QMap<int, QString> outdatedWaves; // by data group: the database from before its last capture
    QStringList rawFiles;             // of the last capture that has ended

    DataGroupSelectionWidget *dataGroupSelection;
    FloatingWidgetHost *captureSettingsHost;
    CaptureSettingsWidget *captureSettings;
    TriggerAndQualificationWidget *equations;
    FloatingWidgetHost *waveViewerHost;
    WaveViewerWidget *waveViewer;
    std::unique_ptr<ScriptCmdHandler> scriptHandler;
};
