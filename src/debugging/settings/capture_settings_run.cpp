#include "capturetypes/zem_err_codes.h"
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

bool CaptureSettingsWidget::StartedCapture::LeavesFiles(const CaptureProgress &done) const
{
    return Downloaded() && !done.getTransferAborted() && !done.getEncodingAborted() &&
           !done.getNetworkError();
}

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
    emit AboutToConfigure();
    if (!unit)
        return notPossible;
    if (unit->NrOfDataProbes() == 0) {
        refusal = tr("A capture can not be started if no probes are defined.");
        ZemMsgBox::information(this, tr("No Probes Defined"), refusal);
        return notPossible;
    }
    if (!WaitForRanges()) {
        refusal = ReasonOf(ZemErrCodes::GivenUp());
        return notPossible;
    }
    ResetCaptureState();
    refused = true; // until the outcome says otherwise
    return 0;
}

int CaptureSettingsWidget::ConfigureCapture()
{
    if (const int obstacle = PrepareRequest())
        return obstacle;
    emit Configure(Target());
    return refused ? notPossible : 0;
}

int CaptureSettingsWidget::Run(bool forced)
{
    if (const int obstacle = PrepareRequest())
        return obstacle;
    settings->SetForcedStart(forced);
    emit Start(Target(), forced);
    return refused ? notPossible : 0;
}

int CaptureSettingsWidget::StartAndWait(bool forced)
{
    const int result = Run(forced);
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
    refusal.clear();
    if (!IsRunning())
        return notNow;
    refused = true;
    emit Stop(Target());
    return refused ? notNow : 0;
}

int CaptureSettingsWidget::DownloadData()
{
    refusal.clear();
    if (!form.download->isEnabled())
        return notNow;
    refused = true;
    emit Download(Target());
    return refused ? notNow : 0;
}

void CaptureSettingsWidget::CancelClicked()
{
    if (reported.getPhase() == CaptureProgress::Encoding)
        emit CancelDataEncoding(Target());
    else if (reported.getPhase() == CaptureProgress::Transferring)
        emit CancelDownloadData(Target());
}

void CaptureSettingsWidget::RequestDone(CaptureRequest request, const ZemRes &result)
{
    refused = result.HasError();
    refusal = ReasonOf(result);
    if (!refused && request == CaptureRequest::Start) {
        NoteStart({.size = {settings->NrOfSegments(), settings->SamplesPerSegment()},
                   .dataGroup = unitSettings->DataGroup(),
                   .manualDownload = settings->ManualDataDownload(),
                   .waveEncoding = !settings->DisableWaveEncoding()});
    } else if (!refused && request == CaptureRequest::Download) {
        started.downloadStarted = true;
        AwaitReports();
    }
}

void CaptureSettingsWidget::NoteStart(const StartedCapture &capture)
{
    rangesQuestion.LetGo(); // the settings are those of the capture
    started = capture;
    firstProgress.Expect({0});
    AwaitReports();
}

/// The unit counts as running from now on: a second click would start a second capture.
void CaptureSettingsWidget::AwaitReports()
{
    started.ended = false;
    ResetCaptureState();
    SetRunning(true);
}

void CaptureSettingsWidget::EndCapture(const CaptureProgress &done)
{
    started.ended = true;
    if (started.Downloaded())
        emit DeleteCapture(Target(), started.LeavesWaves(done));
}

CaptureSize CaptureSettingsWidget::Size() const
{
    return started.size.captures != 0 ? started.size : CaptureSize{NumberOfCaptures(), SamplesPerCapture()};
}

void CaptureSettingsWidget::Progress(const CaptureProgress &progress)
{
    reported = progress;
    const auto part = [](quint64 count, quint64 all) { return tr("%1 of %2").arg(count).arg(all); };
    const CaptureSize size = Size();
    if (AllSamplesTaken(progress, size))
        reported.setSampleNr(size.samples);
    ShowStatus(form.status, progress);
    form.capture->setText(part(progress.getCaptureNr(), size.captures));
    form.captureSample->setText(part(reported.getSampleNr(), size.samples));
    ShowProgress(form.progress, progress, size);
    SetRunning(progress.getRunning());
    firstProgress.Forget(0);
}

void CaptureSettingsWidget::ResetCaptureState()
{
    reported = {};
    ClearStatus(form.status);
    form.capture->setText("-");
    form.captureSample->setText("-");
    form.progress->setValue(0);
}

void CaptureSettingsWidget::SetRunning(bool running)
{
    if (running && !IsRunning())
        form.running->startAnimation();
    else if (!running)
        form.running->stopAnimation();
    UpdateButtons();
    if (!running)
        freed.Forget(0);
}

bool CaptureSettingsWidget::IsRunning() const { return form.running->isAnimated(); }

void CaptureSettingsWidget::UpdateButtons()
{
    const bool valid = unit && ValidIp();
    form.run.Update(valid, IsRunning());
    form.download->setEnabled(valid && !IsRunning() && started.ended && !started.Downloaded());
}

QString CaptureSettingsWidget::Status() const { return form.status->text(); }
