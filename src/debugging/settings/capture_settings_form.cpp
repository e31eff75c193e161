#include "debugging/settings/capture_settings_form.h"

#include "debugging/panel_parts.h"
#include "debugging/settings/counter_rows.h"
#include "debugging/settings/number_field.h"
#include "foundation/widgets/circular_progress_indicator.h"
#include "foundation/widgets/clickable_label.h"
#include "foundation/widgets/draggable_label.h"
#include "foundation/widgets/ignoring_wheel.h"
#include "foundation/widgets/look.h"
#include "foundation/widgets/q_progress_bar64.h"

#include <QCheckBox>
#include <QComboBox>
#include <QCoreApplication>
#include <QFormLayout>
#include <QScrollArea>
#include <QSlider>

static QString tr(const char *text) { return QCoreApplication::translate("CaptureSettingsWidget", text); }

CaptureSettingsForm::CaptureSettingsForm(QWidget *panel)
    : run(panel),
      download(MakeIcon("downloadData_label", ":/images/Analyzer/DownloadWaves.png", 20,
                        tr("Download capture unit data from the probe to the host computer."), panel)),
      contents(new QWidget(panel)), rows(new QFormLayout(contents))
{
    const PanelFrame frame(panel, tr("Capture Control"), run.All() << download);
    title = frame.title;
    rows->setContentsMargins(6, 0, 6, 6);
    rows->setHorizontalSpacing(10);
    rows->setVerticalSpacing(3);
    rows->setFieldGrowthPolicy(QFormLayout::AllNonFixedFieldsGrow);
    AddStatusSection();
    AddDataSection();
    AddTriggerSection();
    ShowSamplesOfMode(false);

    auto *scrollArea = Named<QScrollArea>("scrollArea", panel);
    scrollArea->setWidgetResizable(true);
    scrollArea->setWidget(contents);
    frame.contents->addWidget(scrollArea);
}

void CaptureSettingsForm::AddStatusSection()
{
    AddSection("statusTitle_label", tr("Status"));
    status = Named<QLabel>("statusValue_label", contents, QString("-"));
    running = Named<CircularProgressIndicator>("running_widget", contents);
    running->setColor(Qt::lightGray);
    running->setFixedSize(16, 16);
    auto *line = new QHBoxLayout;
    line->addWidget(status, 1);
    line->addWidget(running);
    rows->addRow(MakeLabel("status", tr("Status")), line);

    capture = Named<QLabel>("captureValue_label", contents, QString("-"));
    rows->addRow(MakeLabel("capture", tr("Capture")), capture);
    captureSample = Named<QLabel>("captureSampleValue_label", contents, QString("-"));
    rows->addRow(MakeLabel("captureSample", tr("Capture sample")), captureSample);
    progress = Named<QProgressBar64>("progress_progressBar", contents);
    progress->setTextVisible(false);
    progress->setFixedHeight(14);
    progress->setValue(0);
    rows->addRow(MakeLabel("progress", tr("Progress")), progress);
}

void CaptureSettingsForm::AddDataSection()
{
    AddSection("dataTitle_label", tr("Data"));
    transferMode = Named<IgnoringWheel<QComboBox>>("transferMode_comboBox", contents);
    transferMode->addItems({tr("Burst to Ruvir"), tr("Stream to Ruvir")});
    rows->addRow(MakeLabel("transferMode", tr("Transfer mode"),
                           tr("Select the transfer mode.\n\n"
                              "Burst to Ruvir uses single or repeated data chunks\n"
                              "of size below or equal to the capture unit's FIFO size.\n\n"
                              "Stream to Ruvir uses single or repeated data chunks\n"
                              "of size greater than the CU FIFO. It relies on data\n"
                              "streaming to the probe.")),
                 transferMode);

    captures = Named<NumberField>("numberOfSegments_lineEdit", contents);
    capturesRange = AddRangedRow(
        "numberOfSegments", tr("Number of captures"),
        tr("Number of captures based on the trigger condition and the number of samples per captures."),
        captures);
    const QString samplesTip =
        tr("Defines the number of samples for each capture started when meeting the trigger condition.");
    burstSamples = Named<IgnoringWheel<QComboBox>>("samplesPerSegmentBurst_comboBox", contents);
    burstSamples->setFixedWidth(100);
    burstRange = AddRangedRow("samplesPerSegmentBurst", tr("Samples per capture"), samplesTip, burstSamples);
    streamSamples = Named<NumberField>("samplesPerSegmentStreaming_lineEdit", contents);
    streamRange =
        AddRangedRow("samplesPerSegmentStreaming", tr("Samples per capture"), samplesTip, streamSamples);

    manualDownload = Named<QCheckBox>("manualDataDownload_checkBox", contents);
    rows->addRow(MakeLabel("manualDataDownload", tr("Manual data download"),
                           tr("Disable the automatic data download from the probe to the host computer.")),
                 manualDownload);
    disableEncoding = Named<QCheckBox>("disableWaveEncoding_checkBox", contents);
    rows->addRow(MakeLabel("disableWaveEncoding", tr("Disable wave encoding")), disableEncoding);
}

void CaptureSettingsForm::AddTriggerSection()
{
    AddSection("triggerTitle_label", tr("Trigger & Qualification"));
    triggerPosition = Named<NumberField>("triggerPosition_lineEdit", contents);
    triggerPositionRange = AddRangedRow("triggerPosition", tr("Trigger position"),
                                        tr("Set trigger position in the capture."), triggerPosition);
    triggerSlider = Named<IgnoringWheel<QSlider>>("triggerPosition_horizontalSlider", contents);
    triggerSlider->setOrientation(Qt::Horizontal);
    rows->addRow(QString(), triggerSlider);
    triggerCounter = new CounterRows(CounterRows::Trigger, rows);
    qualificationCounter = new CounterRows(CounterRows::Qualification, rows);
}

void CaptureSettingsForm::AddSection(const char *name, const QString &text)
{
    rows->addRow(SectionHeading(text, contents, name));
}

QLabel *CaptureSettingsForm::MakeLabel(const QByteArray &name, const QString &text, const QString &toolTip)
{
    auto *label = Named<QLabel>(name + "_label", contents, text);
    label->setIndent(10);
    label->setToolTip(toolTip);
    return label;
}

QLabel *CaptureSettingsForm::AddRangedRow(const QByteArray &name, const QString &text, const QString &toolTip,
                                          QWidget *field)
{
    auto *range = Named<QLabel>(name + "Range_label", contents);
    range->setProperty("hint", true);
    range->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred); // a hint never widens the form
    auto *line = new QWidget(contents);
    auto *layout = new QHBoxLayout(line);
    layout->setContentsMargins({});
    layout->addWidget(field);
    layout->addWidget(range, 1);
    rows->addRow(MakeLabel(name, text, toolTip), line);
    return range;
}

void CaptureSettingsForm::ShowSamplesOfMode(bool stream) const
{
    QWidget *const shown = stream ? streamSamples->parentWidget() : burstSamples->parentWidget();
    QWidget *const hidden = stream ? burstSamples->parentWidget() : streamSamples->parentWidget();
    if (rows->isRowVisible(hidden)) {
        rows->setRowVisible(hidden, false);
        rows->setRowVisible(shown, true);
    }
}
