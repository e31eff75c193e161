#pragma once

#include "foundation/logging/log_message_type.h"

#include <memory>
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
class UnitCapture;
class UnitCaptures;
class VantelIntf;
class WaveViewerWidget;

/// The tab of one capture unit: its four panels, and what happens between them.
class DesignDebuggingSingleCaptureUnit : public QWidget
{
    Q_OBJECT

public:
    explicit DesignDebuggingSingleCaptureUnit(UnitCaptures &captures, QWidget *parent = nullptr);
    ~DesignDebuggingSingleCaptureUnit() override;

    /// Shows the unit as the project has it now, but for the waves. It delivers no events, and doesn't look
    /// at the records that it had before: they may be gone. Null lets go of the project.
    void SetCfg(MainAppCfgDB *project, int captureUnitIndex);
    /// Of the capture unit; -1 without one.
    int Id() const { return unitId; }
    /// What the tab shows; null without a capture unit.
    const std::shared_ptr<UnitCapture> &Capture() const { return capture; }
    /// Stores what is being typed in any of the panels.
    void FinishEditing();
    /// Docks the panels that float.
    void Close();
    /// Of a data group that gets others, until FilesReplaced. False while they are being exported.
    bool CloseWaves(int dataGroup);

    /// Why the waves aren't exported; empty when they are. Beside the status of a capture that has left none,
    /// or still waits for its download, those of an earlier one would be taken for its own.
    QString ExportRefusal() const;
    /// The raw files of the last capture, as the appliance names them, if it was to leave nothing else.
    QStringList RawFiles() const;
    VantelIntf *Appliance() const;
    /// A capture was found running. Takes over its settings.
    void UpdateFromVantelConfig(const CaptureConfigVantel &configuration);

    DataGroupSelectionWidget *DataGroupSelection() const { return dataGroupSelection; }
    CaptureSettingsWidget *CaptureSettings() const { return captureSettings; }
    TriggerAndQualificationWidget *TriggerAndQualification() const { return equations; }
    WaveViewerWidget *WaveViewer() const { return waveViewer; }
    ScriptCmdHandler *GetScriptCmdHandler() const { return scriptHandler.get(); }

signals:
    void Log(const QString &text, LogMessage::Type type, bool msgBox);

private:
    void DataGroupChanged(int index);
    void FollowCapture(const std::shared_ptr<UnitCapture> &newCapture);
    void ShowWaves();
    void UpdateWavesTitle();
    const CfgDBWaveViewer *Waves() const;
    /// What the viewer has in place of the last capture; empty for that. Title and exports follow from it.
    QString ShownInstead() const;

    UnitCaptures &captures;
    MainAppCfgDB *cfg = nullptr;
    int unitIndex = 0;
    int unitId = -1;
    CfgDBCaptureUnitSettings *settings = nullptr;
    std::shared_ptr<UnitCapture> capture;

    DataGroupSelectionWidget *dataGroupSelection;
    FloatingWidgetHost *captureSettingsHost;
    CaptureSettingsWidget *captureSettings;
    TriggerAndQualificationWidget *equations;
    FloatingWidgetHost *waveViewerHost;
    WaveViewerWidget *waveViewer;
    std::unique_ptr<ScriptCmdHandler> scriptHandler;
};
