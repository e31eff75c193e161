#include "config/captureunits/cfg_db_capture_unit.h"
#include "config/debugging/cfg_db_design_debugging.h"
#include "debugging/settings/capture_settings_widget.h"
#include "debugging/settings/progress_display.h"
#include "foundation/widgets/circular_progress_indicator.h"
#include "foundation/widgets/clickable_label.h"
#include "foundation/widgets/q_progress_bar64.h"
#include "foundation/widgets/zem_msg_box.h"

constexpr int notNow = -1;
constexpr int notPossible = -2;

void CaptureSettingsWidget::ConnectRunIcons()
{
    connect(form.run.triggerRun, &ClickableLabel::Clicked, this, [this] { Run(false); });
    connect(form.run.immediateRun, &ClickableLabel::Clicked, this, [this] { Run(true); });
    connect(form.run.stopRun, &ClickableLabel::Clicked, this, &CaptureSettingsWidget::RequestStop);
    connect(form.download, &ClickableLabel::Clicked, this, &CaptureSettingsWidget::DownloadData);
}

CaptureTarget CaptureSettingsWidget::Target() const { return *unitSettings->getCaptureTarget(); }

/// 0 when the settings can be sent.
int CaptureSettingsWidget::PrepareRequest()
{
    refusal.clear();
    if (IsRunning())
        return notNow;
    finishTyping();
    if (!unit)
        return notPossible;
    if (unit->NrOfDataProbes() == 0) {
        refusal = tr("A capture can not be started if no probes are defined.");
        ZemMsgBox::information(this, tr("No Probes Defined"), refusal);
        return notPossible;
    }
    if (ZemRes waited = AwaitRanges(); waited.HasError()) {
        refusal = ReasonOf(waited);
        ReportErrors(waited, [this](auto... line) { emit Log(line...); });
        return notPossible;
    }
    capture->ForgetReport();
    return 0;
}

int CaptureSettingsWidget::Outcome(const ZemRes &result, int whenRefused)
{
    refusal = ReasonOf(result);
    return result.HasError() ? whenRefused : 0;
}

int CaptureSettingsWidget::ConfigureCapture()
{
    const int obstacle = PrepareRequest();
    return obstacle ? obstacle : Outcome(requests.Configure(Target()), notPossible);
}

int CaptureSettingsWidget::Run(bool forced)
{
    const int obstacle = PrepareRequest();
    return obstacle ? obstacle : Outcome(requests.Start(Target(), forced), notPossible);
}

int CaptureSettingsWidget::StartAndWait(bool forced)
{
    const int result = Run(forced);
    if (result == 0)
        firstProgress.Expect({0});
    if (result == 0 && !firstProgress.Wait())
        emit Log(ReportWait::timeOutText, LogMessage::Error, false);
    return result;
}

int CaptureSettingsWidget::StopCapture()
{
    freed.Expect({0});
    const int result = RequestStop();
    if (result == 0)
        freed.Wait();
    return result;
}

int CaptureSettingsWidget::RequestStop()
{
    refusal = tr("No capture is running.");
    return IsRunning() ? Outcome(requests.Stop(capture->Target()), notNow) : notNow;
}

int CaptureSettingsWidget::DownloadData()
{
    refusal = tr("No capture waits for its download.");
    return form.download->isEnabled() ? Outcome(requests.Download(capture->Target()), notNow) : notNow;
}

void CaptureSettingsWidget::CancelClicked()
{
    if (LastReport().getPhase() == CaptureProgress::Encoding)
        requests.CancelEncoding(capture->Target());
    else if (LastReport().getPhase() == CaptureProgress::Transferring)
        requests.CancelDownload(capture->Target());
}

CaptureProgress CaptureSettingsWidget::LastReport() const
{
    return capture ? capture->LastReport().value_or(CaptureProgress()) : CaptureProgress();
}

CaptureSize CaptureSettingsWidget::Size() const
{
    return capture && capture->Size().captures != 0 ? capture->Size()
                                                    : CaptureSize{NumberOfCaptures(), SamplesPerCapture()};
}

quint64 CaptureSettingsWidget::CaptureSampleStatus() const
{
    const CaptureProgress progress = LastReport();
    const bool allTaken = progress.getCaptureNr() > 0 && AllSamplesTaken(progress, Size());
    return allTaken ? Size().samples : progress.getSampleNr();
}

void CaptureSettingsWidget::ShowCapture()
{
    if (capture && capture->LastReport()) {
        const auto part = [](quint64 count, quint64 all) { return tr("%1 of %2").arg(count).arg(all); };
        ShowStatus(form.status, *capture->LastReport());
        form.capture->setText(part(CaptureStatus(), Size().captures));
        form.captureSample->setText(part(CaptureSampleStatus(), Size().samples));
        ShowProgress(form.progress, *capture->LastReport(), Size());
        firstProgress.Forget(0);
    } else {
        ClearStatus(form.status);
        form.capture->setText("-");
        form.captureSample->setText("-");
        form.progress->setValue(0);
    }
    if (!IsRunning()) {
        form.running->stopAnimation();
        freed.Forget(0);
    } else if (!form.running->isAnimated()) {
        form.running->startAnimation();
    }
    UpdateButtons();
}

void CaptureSettingsWidget::UpdateButtons()
{
    const bool valid = unit && ValidIp();
    form.run.Update(valid, IsRunning());
    form.download->setEnabled(valid && capture->WaitsForDownload());
}

QString CaptureSettingsWidget::Status() const { return form.status->text(); }
