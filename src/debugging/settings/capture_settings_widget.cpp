#include "debugging/settings/capture_settings_widget.h"

#include "capturetypes/zem_err_codes.h"
#include "config/debugging/cfg_db_design_debugging.h"
#include "config/insertion/cfg_db_core_insertion.h"
#include "debugging/panel_parts.h"
#include "debugging/settings/counter_rows.h"
#include "debugging/settings/number_field.h"
#include "debugging/settings/range_text.h"
#include "foundation/export_choices.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QSlider>

namespace
{

using Settings = CfgDBCaptureControlSettings;

const QStringList crossTriggerModes = {"Master", "Slave", "Pass-through"};

/// The samples for each step of the slider, which counts with 31 bits.
quint64 SliderStep(const CaptureRangesReply &ranges)
{
    return ranges.getTriggerPositionRangeMax() / (quint64(std::numeric_limits<int>::max()) + 1) + 1;
}

QList<quint64> BurstSizes(quint64 fifoDepth)
{
    QList<quint64> sizes;
    for (quint64 size = 32; size <= fifoDepth && size != 0; size *= 2)
        sizes += size;
    return sizes;
}

} // namespace

CaptureSettingsWidget::CaptureSettingsWidget(CaptureRequests &requests, const FinishTyping &finishTyping,
                                             QWidget *parent)
    : FloatingWidget(parent), requests(requests), finishTyping(finishTyping), form(this)
{
    setObjectName("CaptureSettingsWidget");
    SetDraggableWidget(form.title);
    ConnectSettings();
    ConnectRunIcons();
    ShowRanges();
    UpdateButtons();
}

void CaptureSettingsWidget::ConnectSettings()
{
    const auto askWhenFinished = [this](NumberField *field, Edited edited) {
        connect(field, &QLineEdit::editingFinished, this, [=, this] {
            if (field != form.triggerPosition && field->Value() == 0)
                field->SetValue(1); // 0 is what a project holds that was never set up
            field->setModified(false);
            FinishEdit(edited);
        });
    };
    askWhenFinished(form.captures, Edited::Captures);
    askWhenFinished(form.streamSamples, Edited::Samples);
    askWhenFinished(form.triggerPosition, Edited::Position);
    connect(form.burstSamples, &QComboBox::currentIndexChanged, this,
            [this] { FinishEdit(Edited::Samples); });
    connect(form.transferMode, &QComboBox::currentIndexChanged, this, [this](int mode) {
        if (settings)
            settings->SetTransferMode(mode);
        form.ShowSamplesOfMode(StreamMode());
        FinishEdit(Edited::Mode);
    });
    connect(form.triggerSlider, &QSlider::valueChanged, this, [this](int step) {
        form.triggerPosition->SetValue(step * SliderStep(ranges));
        form.triggerPosition->setModified(true);
        if (!form.triggerSlider->isSliderDown()) // by a key, or a click beside the handle
            form.triggerPosition->FinishEditing();
    });
    connect(form.triggerSlider, &QSlider::sliderReleased, form.triggerPosition, &NumberField::FinishEditing);
    connect(form.manualDownload, &QCheckBox::clicked, this, &CaptureSettingsWidget::SetManualDataDownload);
    connect(form.disableEncoding, &QCheckBox::clicked, this, &CaptureSettingsWidget::SetDisableWaveEncoding);
}

QString CaptureSettingsWidget::Title() { return TitleWithUnit(unit ? unit->Name() : "", form.title->text()); }

void CaptureSettingsWidget::SetCfg(const CfgDBCaptureUnit *newUnit, CfgDBCaptureUnitSettings *newSettings,
                                   const std::shared_ptr<UnitCapture> &newCapture)
{
    unit = newUnit;
    settings = newSettings ? newSettings->CaptureControlSettings() : nullptr;
    if (std::exchange(unitSettings, newSettings) != newSettings) {
        ++timesReplaced;
        for (NumberField *field : {form.captures, form.streamSamples, form.triggerPosition})
            field->setModified(false);
        rangesQuestion.LetGo();
        ranges = {};
        knowsRanges = false;
    }
    if (newCapture != capture) {
        if (capture)
            capture->disconnect(this);
        capture = newCapture;
        if (capture)
            connect(capture.get(), &UnitCapture::Changed, this, &CaptureSettingsWidget::ShowCapture);
        firstProgress.Expect({});
        ShowCapture();
    }
    ShowRanges(); // the user may have chosen another digit grouping
    const int highestCount = unit ? unit->HighestCount() : 0;
    form.triggerCounter->SetCfg(settings, highestCount, true);
    form.qualificationCounter->SetCfg(settings, highestCount, unit && unit->CanQualify());
    UpdateButtons();
    if (!settings)
        return;

    // The extended-width core only streams, and can't qualify.
    const bool standardIp = unit->IpType() == CfgDBCoreInsertion::StandardIp;
    form.transferMode->setEnabled(standardIp);
    form.qualificationCounter->SetVisible(standardIp);
    if (settings->NrOfSegments() == 0 || Possible().SamplesPerSegment() == 0)
        ApplyDefaults();
    ShowSettings();
}

Settings CaptureSettingsWidget::Possible() const { return settings->PossibleWith(*unit); }

bool CaptureSettingsWidget::StreamMode() const
{
    return settings && Possible().TransferMode() != Settings::Burst;
}

void CaptureSettingsWidget::ApplyDefaults()
{
    const quint64 fifoDepth = unit->FifoDepth();
    settings->SetNrOfSegments(10);
    StoreSamples(StreamMode() ? 10 * fifoDepth : fifoDepth);
    settings->SetTriggerPosition(fifoDepth / 4);
    settings->SetTriggerDelay(0);
}

void CaptureSettingsWidget::ShowSettings()
{
    const QSignalBlocker quiet(form.transferMode);
    form.transferMode->setCurrentIndex(StreamMode());
    form.ShowSamplesOfMode(StreamMode());
    form.captures->Refresh(settings->NrOfSegments());
    const QList<quint64> offered = ranges.getSamplesPerCaptureList();
    ShowBurstSizes(offered.isEmpty() || StreamMode() ? BurstSizes(std::max(unit->FifoDepth(), 0)) : offered,
                   settings->SamplesPerSegmentBurst());
    form.streamSamples->Refresh(settings->SamplesPerSegmentStream());
    form.manualDownload->setChecked(settings->ManualDataDownload());
    form.disableEncoding->setChecked(settings->DisableWaveEncoding());
    form.triggerPosition->Refresh(settings->TriggerPosition());
    ShowSlider();
}

/// Chooses the largest that fits: the core may have become shallower since the size was stored.
void CaptureSettingsWidget::ShowBurstSizes(const QList<quint64> &sizes, quint64 stored)
{
    QComboBox &box = *form.burstSamples;
    const QSignalBlocker quiet(box);
    for (int i = 0; i < sizes.size(); ++i) {
        if (box.itemData(i).toULongLong() != sizes[i])
            box.insertItem(i, QString::number(sizes[i]), sizes[i]);
    }
    while (box.count() > sizes.size())
        box.removeItem(box.count() - 1);
    const qsizetype fitting = std::ranges::upper_bound(sizes, stored) - sizes.begin();
    box.setCurrentIndex(int(std::max<qsizetype>(fitting - 1, 0)));
}

void CaptureSettingsWidget::ShowSlider()
{
    QSlider &slider = *form.triggerSlider;
    slider.setEnabled(ranges.getSuccess());
    if (slider.isSliderDown())
        return;
    const QSignalBlocker quiet(slider);
    const quint64 step = SliderStep(ranges);
    const quint64 last = ranges.getTriggerPositionRangeMax();
    slider.setRange(int(ranges.getTriggerPositionRangeMin() / step), int(last / step));
    slider.setPageStep(std::max(slider.maximum() / 8, 1));
    slider.setValue(int(std::min(settings->TriggerPosition(), last) / step));
}

void CaptureSettingsWidget::ShowRanges()
{
    if (!ranges.getSuccess()) {
        for (QLabel *label :
             {form.capturesRange, form.burstRange, form.streamRange, form.triggerPositionRange})
            label->setText(tr("The valid range is unknown"));
        return;
    }
    form.capturesRange->setText(
        RangeText(ranges.getNrOfCapturesRangeMin(), ranges.getNrOfCapturesRangeMax()));
    if (const QList<quint64> sizes = ranges.getSamplesPerCaptureList(); StreamMode())
        form.streamRange->setText(
            RangeText(ranges.getSamplesPerCaptureRangeMin(), ranges.getSamplesPerCaptureRangeMax()));
    else
        form.burstRange->setText(sizes.isEmpty() ? tr("Received empty list!")
                                                 : RangeText(sizes.first(), sizes.last()));
    form.triggerPositionRange->setText(
        RangeText(ranges.getTriggerPositionRangeMin(), ranges.getTriggerPositionRangeMax()));
}

void CaptureSettingsWidget::FinishEditing()
{
    for (QLineEdit *field : findChildren<QLineEdit *>()) {
        if (field->isModified())
            emit field->editingFinished();
    }
}

void CaptureSettingsWidget::StoreFields()
{
    settings->SetNrOfSegments(NumberOfCaptures());
    StoreSamples(SamplesPerCapture());
    settings->SetTriggerPosition(TriggerPosition());
}

void CaptureSettingsWidget::StoreSamples(quint64 count)
{
    if (StreamMode())
        settings->SetSamplesPerSegmentStream(count);
    else
        settings->SetSamplesPerSegmentBurst(count);
}

void CaptureSettingsWidget::FinishEdit(Edited edited)
{
    if (!settings)
        return;
    StoreFields();
    ShowSettings();
    AskRanges(edited);
}

void CaptureSettingsWidget::RequestRanges()
{
    if (settings)
        AskRanges(Edited::Captures);
}

/// The appliance keeps the edited value where it can, and fits the others to it.
void CaptureSettingsWidget::AskRanges(Edited edited)
{
    CaptureRangesRequest request;
    request.setIpType(unit->IpType());
    request.setSampleWidth(unit->NrOfDataProbes());
    request.setIpMemory(unit->FifoDepth());
    request.setTransferType(StreamMode() ? CaptureConfigVantel::Streaming : CaptureConfigVantel::Burst);
    request.setTransferTypeChanged(edited == Edited::Mode);
    request.setNrOfCaptures(settings->NrOfSegments());
    request.setNrOfCapturesChanged(edited == Edited::Captures);
    request.setSamplesPerCapture(Possible().SamplesPerSegment());
    request.setSamplesPerCaptureChanged(edited == Edited::Samples);
    request.setTriggerPosition(settings->TriggerPosition());
    request.setTriggerPositionChanged(edited == Edited::Position);

    knowsRanges = false;
    AskForRanges ask;
    if (sessionConnected && unit->NrOfDataProbes() > 0)
        ask = requests.WayToRanges(Target(), request);
    if (ask)
        rangesQuestion.Ask([this, ask] { return [this, reply = ask()] { TakeRanges(reply); }; });
    else
        rangesQuestion.LetGo(); // it was about other values
}

void CaptureSettingsWidget::TakeRanges(const CaptureRangesReply &reply)
{
    if (!reply.getSuccess())
        return;
    ranges = reply;
    knowsRanges = true;
    ShowRanges();
    settings->SetNrOfSegments(reply.getNrOfCaptures());
    StoreSamples(reply.getSamplesPerCapture());
    settings->SetTriggerPosition(reply.getTriggerPosition());
    ShowSettings();
}

ZemRes CaptureSettingsWidget::AwaitRanges()
{
    const int before = timesReplaced;
    if (rangesQuestion.WaitForAnswer(tr("the probe")))
        return {};
    return timesReplaced == before ? ZemErrCodes::GivenUp() : CoreHasGone();
}

int CaptureSettingsWidget::SetTransferMode(int index)
{
    if (index < 0 || index >= form.transferMode->count() ||
        (!form.transferMode->isEnabled() && index != TransferMode()))
        return -1;
    form.transferMode->setCurrentIndex(index);
    WaitForRanges();
    return 0;
}

int CaptureSettingsWidget::TransferMode() const { return form.transferMode->currentIndex(); }

int CaptureSettingsWidget::SetNumberOfCaptures(quint64 count)
{
    form.captures->SetValue(count);
    FinishEdit(Edited::Captures);
    WaitForRanges();
    return 0;
}

quint64 CaptureSettingsWidget::NumberOfCaptures() const { return form.captures->Value(); }

int CaptureSettingsWidget::SetSamplesPerCapture(quint64 count)
{
    if (StreamMode()) {
        if (count != 0) // a client that only asks for the ranges names none
            form.streamSamples->SetValue(count);
    } else {
        const int item = form.burstSamples->findData(count);
        if (item < 0) {
            QList<quint64> sizes;
            for (int i = 0; i < form.burstSamples->count(); ++i)
                sizes += form.burstSamples->itemData(i).toULongLong();
            refusal = PossibleInBurstMode(sizes);
            return -1;
        }
        const QSignalBlocker quiet(form.burstSamples);
        form.burstSamples->setCurrentIndex(item);
    }
    FinishEdit(Edited::Samples);
    WaitForRanges();
    return 0;
}

quint64 CaptureSettingsWidget::SamplesPerCapture() const
{
    return StreamMode() ? form.streamSamples->Value() : form.burstSamples->currentData().toULongLong();
}

int CaptureSettingsWidget::SetTriggerPosition(quint64 sample)
{
    form.triggerPosition->SetValue(sample);
    FinishEdit(Edited::Position);
    WaitForRanges();
    return 0;
}

quint64 CaptureSettingsWidget::TriggerPosition() const { return form.triggerPosition->Value(); }

int CaptureSettingsWidget::SetManualDataDownload(bool manual)
{
    form.manualDownload->setChecked(manual);
    settings->SetManualDataDownload(manual);
    return 0;
}

bool CaptureSettingsWidget::ManualDataDownload() const { return form.manualDownload->isChecked(); }

int CaptureSettingsWidget::SetDisableWaveEncoding(bool disable)
{
    form.disableEncoding->setChecked(disable);
    settings->SetDisableWaveEncoding(disable);
    if (disable) // there would be nothing to export from
        settings->SetEnableAutoExport(false);
    return 0;
}

bool CaptureSettingsWidget::DisableWaveEncoding() const { return form.disableEncoding->isChecked(); }

bool CaptureSettingsWidget::SetCrossTriggering(const QString &mode)
{
    const qsizetype index = crossTriggerModes.indexOf(mode);
    if (index >= 0)
        settings->SetCrossTriggerMode(Settings::CrossTriggering(index));
    return index >= 0;
}

QString CaptureSettingsWidget::CrossTriggering() const
{
    return crossTriggerModes.value(settings->CrossTriggerMode());
}

int CaptureSettingsWidget::SetAutoExport(bool enable)
{
    settings->SetEnableAutoExport(enable);
    return 0;
}

bool CaptureSettingsWidget::AutoExport() const { return settings->EnableAutoExport(); }

int CaptureSettingsWidget::SetExportFileFormat(int index)
{
    if (ColumnOf(exportFormats, &ExportFormatRow::autoExportWord).value(index).isEmpty())
        return -1;
    settings->SetFileFormat(index);
    return 0;
}

int CaptureSettingsWidget::ExportFileFormat() const { return settings->FileFormat(); }

int CaptureSettingsWidget::SetExportFileRadix(int index)
{
    if (ColumnOf(exportRadixes, &ExportRadixRow::autoExportWord).value(index).isEmpty())
        return -1;
    settings->SetRadix(index);
    return 0;
}

int CaptureSettingsWidget::ExportFileRadix() const { return settings->Radix(); }
