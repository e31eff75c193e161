#include "capturetypes/trigger_operation.h"
#include "foundation/widgets/ignoring_wheel.h"
#include "foundation/widgets/look.h"
#include "fpga/catalogue/frequency_units.h"
#include "insertion/capture/capture_unit.h"
#include "insertion/capture/nr_of_items_line_edit.h"
#include "insertion/capture/status/capture_unit_status.h"
#include "insertion/form_parts.h"
#include "insertion/probes/probe_picker.h"

#include <QCheckBox>
#include <QComboBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QPushButton>

// What the form shows. Nothing here changes the project.

namespace
{
// The pipes belong to the trigger of the standard core, and to the data of the extended-width one.
constexpr int pipesAmongTriggering = 5;
constexpr int pipesAmongData = 6;
constexpr int spareRow = 20; // takes the height that the other box needs more

QGridLayout *MakeRows(QGroupBox *box)
{
    auto *grid = new QGridLayout(box);
    grid->setHorizontalSpacing(10);
    grid->setVerticalSpacing(4);
    grid->setColumnStretch(1, 1);
    grid->setRowStretch(spareRow, 1);
    return grid;
}

QLabel *Label(const QString &text, const QString &toolTip = {})
{
    auto *label = new QLabel(text);
    label->setToolTip(toolTip);
    label->setMinimumHeight(label->fontMetrics().height() + 6);
    return label;
}

/// Each entry carries its number, which is 0 for "Disabled".
QComboBox *DisabledOrUpTo(const char *name, QWidget *parent, int last)
{
    auto *box = Named<IgnoringWheel<QComboBox>>(name, parent);
    box->addItem(CaptureUnit::tr("Disabled"), 0);
    for (int number = 1; number <= last; ++number)
        box->addItem(QString::number(number), number);
    return box;
}

NrOfItemsLineEdit *CountField(const char *name, QWidget *parent, const QString &format)
{
    auto *field = Named<NrOfItemsLineEdit>(name, parent);
    field->SetTextFormat(format);
    return field;
}

void ShowNumber(QComboBox *box, int number)
{
    const QSignalBlocker silent(box);
    box->setCurrentIndex(box->findData(number));
}

void ShowCount(NrOfItemsLineEdit *field, int count)
{
    const QSignalBlocker silent(field);
    field->SetText(count);
}
} // namespace

CaptureUnit::CaptureUnit(QWidget *parent)
    : QWidget(parent), picker(new ProbePicker(this)), title(FormTitle(this, tr("Capture Unit")))
{
    setObjectName("CaptureUnit");
    auto *boxes = new QHBoxLayout;
    boxes->addWidget(BuildTriggering(), 1);
    boxes->addWidget(BuildData(), 1);

    auto *page = new QVBoxLayout(this);
    page->setContentsMargins(0, 0, 4, 0);
    page->setSpacing(4);
    page->addWidget(title);
    page->addLayout(boxes);
    page->addWidget(BuildSamplingClock());
    page->addWidget(status = Named<CaptureUnitStatus>("captureUnitStatus_widget", this));
    page->addStretch(1);

    ShowVariant();
    ConnectFields();
}

void CaptureUnit::AddRow(QGridLayout *grid, int row, QWidget *label, QWidget *field)
{
    grid->addWidget(label, row, 0);
    grid->addWidget(field, row, 1);
    labels[field] = label;
}

void CaptureUnit::ShowRow(QWidget *field, bool visible)
{
    labels[field]->setVisible(visible);
    field->setVisible(visible);
}

QWidget *CaptureUnit::BuildTriggering()
{
    auto *box = Named<QGroupBox>("Triggering_groupBox", this, tr("Triggering"));
    triggerUnitType = Named<IgnoringWheel<QComboBox>>("TriggerUnitType_comboBox", box);
    triggerUnitType->addItem(tr("Levels / Edges"), int(CfgDBCaptureUnit::LevelsAndEdges));
    triggerUnitType->addItem(tr("Levels / Edges / Comparisons"), int(CfgDBCaptureUnit::WithComparisons));
    busOperations = Named<QLabel>("BusOperations_label", box, "==");
    busOperations->setTextFormat(Qt::PlainText);
    busOperations->setWordWrap(true);
    counterWidth = DisabledOrUpTo("CounterWidth_comboBox", box, 32);
    storageQualification = Named<QCheckBox>("StorageQualification_checkBox", box);
    nrOfPipes = DisabledOrUpTo("NrOfDataPipes_comboBox", box, 8);
    timeStamping = Named<QCheckBox>("timeStamping_checkBox", box);
    lostTriggers = Named<QCheckBox>("lostTriggers_checkBox", box);

    QGridLayout *const rows = triggeringRows = MakeRows(box);
    AddRow(rows, 0,
           Label(tr("Trigger unit type"),
                 tr("Define the type of sensitivity for the capture unit's trigger. Adding comparisons uses "
                    "more of the target FPGA logic resources.")),
           triggerUnitType);
    AddRow(rows, 1, Label(tr("Bit operations")),
           Named<QLabel>("BitOperations_label", box, "X, 0, 1, R, F, B, N"));
    AddRow(rows, 2, Label(tr("Bus operations")), busOperations);
    AddRow(rows, 3, Label(tr("Event counter width")), counterWidth);
    AddRow(rows, 4,
           Label(tr("Storage qualification"),
                 tr("Enable this option if you want to be able to filter the captured data based on a logic "
                    "equation (e.g., capture only if a signal is at '1').")),
           storageQualification);
    AddRow(rows, pipesAmongTriggering, Label(tr("Number of pipes")), nrOfPipes);
    AddRow(rows, 6, Label(tr("Enable timestamping")), timeStamping);
    AddRow(rows, 7, Label(tr("Monitor lost triggers")), lostTriggers);
    ShowRow(timeStamping, false);
    ShowRow(lostTriggers, false);
    return box;
}

QWidget *CaptureUnit::BuildData()
{
    auto *box = Named<QGroupBox>("Data_groupBox", this, tr("Data"));
    fifoDepth = Named<IgnoringWheel<QComboBox>>("FifoDepth_comboBox", box);
    for (const int depth : {1024, 2048, 4096, 8192})
        fifoDepth->addItem(QString::number(depth), depth);
    fifoDepth->setMinimumWidth(150);
    const QString withMaximum = tr("%1 out of max. %2");
    const QString withRange = tr("%1 (Range : %2 to %3)");
    nrOfDataGroups = CountField("NrOfDataGroups_lineEdit", box, withMaximum);
    nrOfDataGroups->SetMaxNrOfItems(CfgDBCaptureUnit::maxDataGroups);
    nrOfDataProbes = CountField("NrOfDataProbes_lineEdit", box, withMaximum);
    dataOnlyProbes = Named<QCheckBox>("NrOfDataOnlyProbes_checkBox", box, tr("Number of data only probes"));
    nrOfDataOnlyProbes = CountField("NrOfDataOnlyProbes_lineEdit", box, tr("%1 out of %2"));
    nrOfTriggerInputs = CountField("NrOfTriggerInputs_lineEdit", box, withRange);
    nrOfDataInputs = CountField("NrOfDataInputs_lineEdit", box, withRange);
    nrOfDataInputs->setMinimumWidth(
        fontMetrics().horizontalAdvance(withRange.arg(65536).arg(512).arg(65536)) + 20);
    inputResync = Named<QCheckBox>("DataInputResync_checkBox", box);
    extendedSampling = Named<QCheckBox>("extendedSamplingFrequency_checkBox", box);
    bandwidthOptimization = Named<QCheckBox>("linkBandwidthOptimization_checkBox", box);

    QGridLayout *const rows = dataRows = MakeRows(box);
    AddRow(rows, 0,
           Label(tr("Fifo depth"), tr("Each capture unit implements a FIFO for buffering the captured data. "
                                      "\nSelect the size of this FIFO in numbers of samples.")),
           fifoDepth);
    AddRow(rows, 1, Label(tr("Number of data groups")), nrOfDataGroups);
    AddRow(rows, 2, Label(tr("Number of data probes")), nrOfDataProbes);
    AddRow(rows, 3, dataOnlyProbes, nrOfDataOnlyProbes);
    AddRow(rows, 4, Label(tr("Number of trigger inputs")), nrOfTriggerInputs);
    AddRow(rows, 5, Label(tr("Number of data inputs")), nrOfDataInputs);
    AddRow(rows, 7,
           Label(tr("Input resync"), tr("Add synchronization stage for asynchronous data sampling.")),
           inputResync);
    AddRow(rows, 8, Label(tr("Extended sampling frequency")), extendedSampling);
    AddRow(rows, 9, Label(tr("Link bandwidth optimization")), bandwidthOptimization);
    return box;
}

QWidget *CaptureUnit::BuildSamplingClock()
{
    auto *box = Named<QGroupBox>("samplingClock_groupBox", this, tr("Sampling Clock"));
    box->setToolTip(tr(
        "Select the clock from the target FPGA used to sample the signals connected to the capture unit."));
    samplingClock = Named<PatientLineEdit>("SamplingClock_lineEdit", box);
    pickClock = Named<QPushButton>("SamplingClock_pushButton", box, "...");
    pickClock->setFixedSize(28, samplingClock->sizeHint().height());
    samplingFrequency = MegahertzField("SamplingClockFrequency_lineEdit", box);

    auto *rows = new QGridLayout(box);
    rows->setVerticalSpacing(4);
    rows->setColumnStretch(1, 1);
    AddRow(rows, 0, Label(tr("Clock signal")), samplingClock);
    rows->addWidget(pickClock, 0, 2);
    rows->addWidget(Label(tr("Clock frequency (MHz)")), 1, 0);
    rows->addWidget(samplingFrequency, 1, 1, Qt::AlignLeft);
    return box;
}

void CaptureUnit::SwitchVariant(bool extended)
{
    if (QWidget *const field = focusWidget()) { // a half-typed count was meant for the other core
        const QSignalBlocker dropped(field);
        field->clearFocus();
    }
    const QSignalBlocker silent(nrOfPipes);
    if (extended) {
        nrOfPipes->removeItem(0);
        AddRow(dataRows, pipesAmongData, labels[nrOfPipes], nrOfPipes);
    } else {
        nrOfPipes->insertItem(0, tr("Disabled"), 0);
        AddRow(triggeringRows, pipesAmongTriggering, labels[nrOfPipes], nrOfPipes);
    }
    ShowRow(nrOfPipes, true);
}

/// The rows of this flow and this kind of core.
void CaptureUnit::ShowVariant()
{
    const bool extended = IsExtendedWidth();
    if (extended != (dataRows->indexOf(nrOfPipes) >= 0))
        SwitchVariant(extended);
    for (QWidget *field : QWidgetList{storageQualification, fifoDepth, nrOfDataGroups, nrOfDataProbes,
                                      extendedSampling, bandwidthOptimization})
        ShowRow(field, !extended);
    for (QWidget *field : QWidgetList{nrOfTriggerInputs, nrOfDataInputs, inputResync})
        ShowRow(field, extended);
    ShowRow(nrOfDataOnlyProbes, !extended && IsRtl());
    ShowRow(samplingClock, !IsRtl());
    pickClock->setVisible(!IsRtl());
    status->UpdateWidgets(extended ? CfgDBCoreInsertion::ExtendedWidthIp : CfgDBCoreInsertion::StandardIp);
    for (NrOfItemsLineEdit *field :
         {nrOfDataGroups, nrOfDataProbes, nrOfDataOnlyProbes, nrOfTriggerInputs, nrOfDataInputs}) {
        if (field->isReadOnly() == IsRtl())
            field->setReadOnly(!IsRtl());
        field->setFocusPolicy(IsRtl() ? Qt::StrongFocus : Qt::NoFocus);
    }
}

void CaptureUnit::ShowSettings()
{
    static const QStringList operations = {
        "==", ColumnOf(triggerOperations, &TriggerOperationRow::name).join(", ")};
    title->setText(unit->Name());
    ShowNumber(triggerUnitType, unit->TriggerUnitType());
    busOperations->setText(operations.value(unit->TriggerUnitType()));
    ShowNumber(counterWidth, unit->CounterWidth());
    storageQualification->setChecked(unit->StorageQualification());
    ShowNumber(nrOfPipes, unit->NrOfPipes());
    timeStamping->setChecked(unit->TimeStamping());
    lostTriggers->setChecked(unit->LostTriggers());
    ShowNumber(fifoDepth, unit->FifoDepth());
    inputResync->setChecked(unit->DataResync());
    extendedSampling->setChecked(unit->ExtendedSamplingFrequency());
    bandwidthOptimization->setChecked(unit->LinkBandwidthOptimization());
    samplingClock->setText(unit->SamplingClock());
    samplingFrequency->setText(unit->SamplingFrequency() ? HzUInt2MHzStr(unit->SamplingFrequency())
                                                         : QString());
    ShowAsWrong(samplingFrequency,
                unit->SamplingFrequency() == 0 && (IsRtl() || !unit->SamplingClock().isEmpty()));
}

void CaptureUnit::ShowCounts()
{
    ShowCount(nrOfDataGroups, unit->NrOfDataGroups());
    if (IsExtendedWidth())
        return ShowExtendedWidthCounts();
    const int width = unit->NrOfDataProbes();
    nrOfDataProbes->SetMaxNrOfItems(unit->MaxNrOfProbes());
    ShowCount(nrOfDataProbes, width);
    dataOnlyProbes->setChecked(unit->DataOnlyProbesEnable());
    nrOfDataOnlyProbes->setEnabled(unit->DataOnlyProbesEnable());
    nrOfDataOnlyProbes->SetMaxNrOfItems(width);
    ShowCount(nrOfDataOnlyProbes, unit->NrOfDataOnlyProbes());
}

void CaptureUnit::ShowExtendedWidthCounts()
{
    const auto show = [this](NrOfItemsLineEdit *field, int count, auto range) {
        int min = 0;
        int max = 0;
        (unit->*range)(min, max);
        field->SetRange(min, std::max(0, max));
        ShowCount(field, count);
        ShowAsWrong(field, !IsRtl() && (count < min || count > max));
    };
    show(nrOfTriggerInputs, unit->NrOfTriggers(), &CfgDBCaptureUnit::ExtendedWidthIpTriggerRange);
    show(nrOfDataInputs, unit->NrOfDataOnlyProbes(), &CfgDBCaptureUnit::ExtendedWidthIpDataRange);
}

void CaptureUnit::ShowUnit()
{
    if (!unit)
        return;
    ShowSettings();
    ShowCounts();
    status->UpdateStatus(coreInsertion->LinkSettings(), unit);
}

void CaptureUnit::showEvent(QShowEvent *) { ShowUnit(); }
