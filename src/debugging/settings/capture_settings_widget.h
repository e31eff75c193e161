#pragma once

#include "capturetypes/capture_ranges.h"
#include "debugging/capture/capture_request.h"
#include "debugging/capture/unit_capture.h"
#include "debugging/settings/capture_settings_form.h"
#include "debugging/settings/report_wait.h"
#include "foundation/logging/log_message_type.h"
#include "foundation/widgets/floating_widget.h"
#include "foundation/widgets/own_question.h"

class CfgDBCaptureControlSettings;
class CfgDBCaptureUnit;
class CfgDBCaptureUnitSettings;

/// The panel "Capture Control" of a capture unit. capture_settings_widget.cpp has the settings and their
/// ranges, capture_settings_run.cpp the requests and what is shown of the capture.
class CaptureSettingsWidget : public FloatingWidget
{
    Q_OBJECT

public:
    /// Called before the settings are sent, to store what is being typed, here or in another panel: the icons
    /// take no focus, so a click on one ends no typing.
    using FinishTyping = std::function<void()>;

    CaptureSettingsWidget(CaptureRequests &requests, const FinishTyping &finishTyping,
                          QWidget *parent = nullptr);

    /// Shows the settings; what is being typed stays. Nulls let go of the project.
    void SetCfg(const CfgDBCaptureUnit *newUnit, CfgDBCaptureUnitSettings *newSettings,
                const std::shared_ptr<UnitCapture> &newCapture);
    /// Stores the number that is being typed.
    void FinishEditing();
    void SessionConnected(bool connected) { sessionConnected = connected; }
    /// Asks the appliance what the settings may be. The values that it proposes are taken when they come.
    void RequestRanges();
    /// The settings have come from elsewhere: what the appliance proposes for the former ones isn't taken.
    void DropAnswer() { rangesQuestion.LetGo(); }
    /// For whoever needs those values now. Fails when the user gives up, or another unit comes.
    ZemRes AwaitRanges();
    bool WaitForRanges() { return !AwaitRanges().HasError(); }
    /// The last answer.
    const CaptureRangesReply &Ranges() const { return ranges; }
    /// Whether that was about the settings as they are: the appliance may have gone since, or refuse.
    bool KnowsRanges() const { return knowsRanges; }
    /// How often another capture unit has come. Whoever waits compares it afterwards: the pointers into the
    /// project may be the same.
    int TimesReplaced() const { return timesReplaced; }

    // The settings. A setter gives -1 for a choice that isn't offered, else 0. It returns when the appliance
    // has fitted the values.
    int SetTransferMode(int index);
    int TransferMode() const;
    int SetNumberOfCaptures(quint64 count);
    quint64 NumberOfCaptures() const;
    int SetSamplesPerCapture(quint64 count);
    quint64 SamplesPerCapture() const;
    int SetTriggerPosition(quint64 sample);
    quint64 TriggerPosition() const;
    int SetManualDataDownload(bool manual);
    bool ManualDataDownload() const;
    int SetDisableWaveEncoding(bool disable);
    bool DisableWaveEncoding() const;
    CounterRows &TriggerCounter() const { return *form.triggerCounter; }
    CounterRows &QualificationCounter() const { return *form.qualificationCounter; }

    // Settings that only scripts reach.
    /// "Master", "Slave" or "Pass-through"; false for any other text.
    bool SetCrossTriggering(const QString &mode);
    QString CrossTriggering() const;
    int SetAutoExport(bool enable);
    bool AutoExport() const;
    int SetExportFileFormat(int index);
    int ExportFileFormat() const;
    int SetExportFileRadix(int index);
    int ExportFileRadix() const;

    // Requests. They give 0, -1 while a capture runs, and -2 without probes or when the appliance refuses.
    int ConfigureCapture();
    /// These two wait for the capture's first report.
    int StartCapture() { return StartAndWait(false); }
    int SingleCapture() { return StartAndWait(true); }
    // These give -1 when there is nothing to stop or to download, and when the appliance refuses.
    /// Waits until the unit is free for the next capture.
    int StopCapture();
    int DownloadData();
    /// Why the last request was refused, for a script that sees neither box nor log. Empty when the status
    /// says it.
    const QString &Refusal() const { return refusal; }
    /// Cancels the transfer or the encoding that is under way.
    void CancelClicked();

    // As last reported.
    QString Status() const;
    quint64 CaptureStatus() const { return LastReport().getCaptureNr(); }
    quint64 CaptureSampleStatus() const;
    quint8 TransferProgress() const { return LastReport().getProgress(); }
    /// Of the last capture; of the next one before there was any.
    CaptureSize Size() const;
    bool IsRunning() const { return capture && capture->IsRunning(); }

    QString Title() override;
    QSize sizeHint() const override { return {456, 300}; }

signals:
    void Log(const QString &text, LogMessage::Type type, bool msgBox);

private:
    enum class Edited { Mode, Captures, Samples, Position };

    void ConnectSettings();
    void ApplyDefaults();
    void ShowSettings();
    void ShowBurstSizes(const QList<quint64> &sizes, quint64 stored);
    void ShowRanges();
    void ShowSlider();
    void FinishEdit(Edited edited);
    void AskRanges(Edited edited);
    void TakeRanges(const CaptureRangesReply &reply);
    void StoreFields();
    void StoreSamples(quint64 count);
    /// The settings as they count for this core.
    CfgDBCaptureControlSettings Possible() const;
    bool StreamMode() const;

    void ConnectRunIcons();
    int PrepareRequest();
    int Outcome(const ZemRes &result, int whenRefused);
    int Run(bool forced);
    int StartAndWait(bool forced);
    int RequestStop();
    void ShowCapture();
    void UpdateButtons();
    CaptureProgress LastReport() const;
    CaptureTarget Target() const;

    CaptureRequests &requests;
    const FinishTyping finishTyping;
    const CfgDBCaptureUnit *unit = nullptr;
    CfgDBCaptureUnitSettings *unitSettings = nullptr;
    CfgDBCaptureControlSettings *settings = nullptr;
    int timesReplaced = 0;

    CaptureSettingsForm form;
    bool sessionConnected = false;
    CaptureRangesReply ranges;
    bool knowsRanges = false;
    OwnQuestion rangesQuestion;

    std::shared_ptr<UnitCapture> capture;
    QString refusal; // of the last request
    ReportWait firstProgress;
    ReportWait freed;
};
