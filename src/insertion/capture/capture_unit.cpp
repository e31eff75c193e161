#include "insertion/capture/capture_unit.h"

#include "config/main_app_cfg_db.h"
#include "foundation/results/message_code.h"
#include "foundation/widgets/zem_msg_box.h"
#include "fpga/catalogue/frequency_units.h"
#include "insertion/capture/generated_probes.h"
#include "insertion/capture/nr_of_items_line_edit.h"
#include "insertion/capture/status/capture_unit_status.h"
#include "insertion/probes/probe_picker.h"

#include <QCheckBox>
#include <QComboBox>
#include <QPushButton>

static constexpr int maxProbesWithExtendedSampling = 1024;

void CaptureUnit::SetVivadoIntf(VivadoIntf *link) { picker->SetVivadoIntf(link); }

void CaptureUnit::SetNetlistExplorer(NetlistExplorer *design)
{
    explorer = design;
    picker->SetNetlistExplorer(design);
}

bool CaptureUnit::IsRtl() const { return flowType == MainAppCfgDB::Rtl; }

bool CaptureUnit::IsExtendedWidth() const
{
    return unit && unit->IpType() == CfgDBCoreInsertion::ExtendedWidthIp;
}

void CaptureUnit::SetCfg(CfgDBProbesDictionary *newDictionary, CfgDBCoreInsertion *newCoreInsertion,
                         CfgDBCaptureUnit *newUnit, int newFlowType)
{
    if (newUnit != unit)
        ResetCfg();
    dictionary = newDictionary;
    coreInsertion = newCoreInsertion;
    unit = newUnit;
    flowType = newFlowType;
    UpdateCfg();
}

void CaptureUnit::ResetCfg()
{
    unit = nullptr;
    status->ResetCfg();
    picker->Cancel();
    if (focusWidget())
        focusWidget()->clearFocus(); // its text goes nowhere
}

void CaptureUnit::UpdateCfg()
{
    if (!unit)
        return;
    const bool changed = IsRtl() && GeneratedProbes(*dictionary, *unit).FitToCore();
    ShowVariant();
    ShowUnit();
    if (changed)
        emit CfgUpdated();
}

void CaptureUnit::ConnectFields()
{
    const auto onChoice = [this](QComboBox *box, int (CaptureUnit::*set)(int)) {
        connect(box, &QComboBox::currentIndexChanged, this,
                [=, this] { (this->*set)(box->currentData().toInt()); });
    };
    onChoice(triggerUnitType, &CaptureUnit::SetTriggerUnitType);
    onChoice(counterWidth, &CaptureUnit::SetEventCounterWidth);
    onChoice(nrOfPipes, &CaptureUnit::SetNrOfPipes);
    onChoice(fifoDepth, &CaptureUnit::SetFifoDepth);

    const auto onClick = [this](QCheckBox *box, auto set) { connect(box, &QCheckBox::clicked, this, set); };
    onClick(storageQualification, &CaptureUnit::SetStorageQualification);
    onClick(inputResync, &CaptureUnit::SetDataInputResync);
    onClick(extendedSampling, &CaptureUnit::SetExtendedSamplingFrequency);
    onClick(bandwidthOptimization, &CaptureUnit::SetLinkBandwithOptimization);
    onClick(dataOnlyProbes, &CaptureUnit::SetDataOnlyProbesEnable);
    onClick(timeStamping, [this](bool on) { Edit([&] { unit->SetTimeStamping(on); }); });
    onClick(lostTriggers, [this](bool on) { Edit([&] { unit->SetLostTriggers(on); }); });

    connect(nrOfDataGroups, &NrOfItemsLineEdit::ValueChanged, this, &CaptureUnit::NrOfDataGroupsChanged);
    connect(nrOfDataProbes, &NrOfItemsLineEdit::ValueChanged, this, &CaptureUnit::NrOfDataProbesChanged);
    connect(nrOfDataOnlyProbes, &NrOfItemsLineEdit::ValueChanged, this,
            &CaptureUnit::NrOfDataOnlyProbesChanged);
    connect(nrOfTriggerInputs, &QLineEdit::editingFinished, this,
            &CaptureUnit::NrOfTriggerProbesEditingFinishedExtWidthIp);
    connect(nrOfDataInputs, &QLineEdit::editingFinished, this,
            &CaptureUnit::NrOfDataProbesEditingFinishedExtWidthIp);

    connect(samplingClock, &QLineEdit::editingFinished, this,
            [this] { SetSamplingClock(samplingClock->text().trimmed()); });
    connect(samplingFrequency, &QLineEdit::editingFinished, this,
            [this] { SetSamplingClockFrequency(MHzStr2HzUInt(samplingFrequency->text())); });
    connect(pickClock, &QPushButton::clicked, this, &CaptureUnit::on_SamplingClock_pushButton_clicked);
    connect(status, &CaptureUnitStatus::VsEsfrChanged, this, &CaptureUnit::VsEsfrChange);
    connect(picker, &ProbePicker::Log, this, &CaptureUnit::Log);
}

/// Changes a setting that the debugging settings depend on.
int CaptureUnit::Edit(const std::function<void()> &write)
{
    if (!unit)
        return -1;
    write();
    ShowSettings();
    emit CfgUpdated();
    return 0;
}

void CaptureUnit::EditProbes(const std::function<bool(GeneratedProbes &)> &change)
{
    if (!unit)
        return;
    GeneratedProbes probes(*dictionary, *unit);
    const bool changed = IsRtl() && change(probes);
    ShowUnit();
    if (changed)
        emit CfgUpdated();
}

void CaptureUnit::NrOfDataGroupsChanged(int count)
{
    count = std::clamp(count, 1, CfgDBCaptureUnit::maxDataGroups);
    if (unit && IsRtl() && !IsExtendedWidth() && count != unit->NrOfDataGroups())
        emit NewNrOfDataGroups(count);
    ShowUnit();
}

void CaptureUnit::NrOfDataProbesChanged(int count)
{
    EditProbes([&](GeneratedProbes &probes) { return probes.SetNrOfDataProbes(count); });
}

void CaptureUnit::NrOfDataOnlyProbesChanged(int count)
{
    EditProbes([&](GeneratedProbes &probes) { return probes.SetNrOfDataOnlyProbes(count); });
}

void CaptureUnit::SetDataOnlyProbesEnable(bool on)
{
    EditProbes([&](GeneratedProbes &probes) {
        unit->SetDataOnlyProbesEnable(on);
        return !on && probes.SetNrOfDataOnlyProbes(0);
    });
}

void CaptureUnit::NrOfTriggerProbesEditingFinishedExtWidthIp()
{
    EditProbes(
        [&](GeneratedProbes &probes) { return probes.SetNrOfTriggerInputs(nrOfTriggerInputs->NrOfItems()); });
}

void CaptureUnit::NrOfDataProbesEditingFinishedExtWidthIp()
{
    EditProbes(
        [&](GeneratedProbes &probes) { return probes.SetNrOfDataInputs(nrOfDataInputs->NrOfItems()); });
}

/// For the check boxes and the streaming table alike. The table moves on from a configuration that can't
/// stream.
int CaptureUnit::SetStreamingConfig(CfgDBStreaming::Config config)
{
    if (config.extendedSamplingFrequency && !unit->ExtendedSamplingFrequency() &&
        unit->NrOfDataProbes() > maxProbesWithExtendedSampling) {
        ShowSettings();
        status->ShowUnitConfig();
        ZemMsgBox::critical(this, QString(),
                            tr("The number of probes is limited to %1 when enabling the extended sampling "
                               "frequency feature.")
                                .arg(maxProbesWithExtendedSampling));
        return MessageCode::TooManyForExtendedSampling;
    }
    unit->SetExtendedSamplingFrequency(config.extendedSamplingFrequency);
    unit->SetLinkBandwidthOptimization(config.linkBandwidthOptimization);
    ShowUnit();
    return 0;
}

void CaptureUnit::VsEsfrChange()
{
    if (unit)
        SetStreamingConfig({status->LinkBandwidthOptimization(), status->ExtendedSamplingFrequency()});
}

void CaptureUnit::on_SamplingClock_pushButton_clicked()
{
    if (!unit)
        return;
    if (const auto clock = picker->PickClock(unit->SamplingClock(), pickClock))
        SetSamplingClock(*clock);
}
