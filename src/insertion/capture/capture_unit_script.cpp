#include "insertion/capture/capture_unit.h"
#include "insertion/capture/generated_probes.h"
#include "insertion/capture/nr_of_items_line_edit.h"
#include "insertion/netlist/netlist_explorer.h"

#include <QCheckBox>
#include <QComboBox>

// The settings one by one. Scripts call these, and so do the form's own fields.

namespace
{
bool Offers(const QComboBox *box, int number) { return box->findData(number) >= 0; }

template <class Value>
int Answer(Value &answer, const std::type_identity_t<Value> &value)
{
    answer = value;
    return 0;
}
} // namespace

int CaptureUnit::GetTriggerUnitType(int &type) const { return Answer(type, triggerUnitType->currentIndex()); }

int CaptureUnit::SetTriggerUnitType(int type)
{
    return Offers(triggerUnitType, type) ? Edit([&] { unit->SetTriggerUnitType(qint8(type)); }) : -1;
}

int CaptureUnit::GetStorageQualification(bool &on) const
{
    return Answer(on, storageQualification->isChecked());
}

int CaptureUnit::SetStorageQualification(bool on)
{
    return Edit([&] {
        unit->SetStorageQualification(on);
        unit->SetNrOfTriggerUnits(on ? 2 : 1);
    });
}

int CaptureUnit::GetEventCounterWidth(int &width) const
{
    return Answer(width, counterWidth->currentData().toInt());
}

int CaptureUnit::SetEventCounterWidth(int width)
{
    return Offers(counterWidth, width) ? Edit([&] { unit->SetCounterWidth(width); }) : -1;
}

int CaptureUnit::GetNrOfPipes(int &count) const { return Answer(count, nrOfPipes->currentData().toInt()); }

int CaptureUnit::SetNrOfPipes(int count)
{
    return Offers(nrOfPipes, count) ? Edit([&] { unit->SetNrOfPipes(count); }) : -1;
}

int CaptureUnit::GetFifoDepth(int &depth) const { return Answer(depth, fifoDepth->currentData().toInt()); }

int CaptureUnit::SetFifoDepth(int depth)
{
    return Offers(fifoDepth, depth) ? Edit([&] { unit->SetFifoDepth(depth); }) : -1;
}

int CaptureUnit::GetDataInputResync(bool &on) const { return Answer(on, inputResync->isChecked()); }

int CaptureUnit::SetDataInputResync(bool on)
{
    return Edit([&] {
        unit->SetDataResync(on);
        if (!on)
            unit->CheckMinNrOfPipes();
    });
}

int CaptureUnit::GetSamplingClock(QString &net) const { return Answer(net, samplingClock->text()); }

int CaptureUnit::SetSamplingClock(const QString &net)
{
    if (!unit)
        return -1;
    const CfgDBCaptureUnit *const edited = unit;
    const QString formerNet = unit->SamplingClock();
    const quint64 formerHertz = unit->SamplingFrequency();
    unit->SetSamplingClock(net);
    ShowSettings();
    if (IsRtl() || !explorer)
        return 0;
    // What the design has told of a clock goes with it. What somebody has typed stays.
    if (formerHertz != 0 && (net == formerNet || explorer->GetFrequency(formerNet) != formerHertz))
        return 0;
    const quint64 hertz = explorer->GetFrequency(net);
    if (unit != edited || unit->SamplingClock() != net) // events were delivered meanwhile
        return -1;
    return unit->SamplingFrequency() == formerHertz ? SetSamplingClockFrequency(hertz) : 0;
}

int CaptureUnit::GetSamplingClockFrequency(quint64 &hertz) const
{
    return Answer(hertz, unit ? unit->SamplingFrequency() : 0);
}

int CaptureUnit::SetSamplingClockFrequency(quint64 hertz)
{
    if (!unit)
        return -1;
    unit->SetSamplingFrequency(hertz);
    ShowUnit();
    emit CfgUpdated();
    return 0;
}

int CaptureUnit::GetExtendedSamplingFrequency(bool &on) const
{
    return Answer(on, extendedSampling->isChecked());
}

int CaptureUnit::SetExtendedSamplingFrequency(bool on)
{
    const int code = unit ? SetStreamingConfig({unit->LinkBandwidthOptimization(), on}) : -1;
    if (code != 0)
        return code;
    return extendedSampling->isChecked() == on ? 0 : -1;
}

int CaptureUnit::GetLinkBandwithOptimization(bool &on) const
{
    return Answer(on, bandwidthOptimization->isChecked());
}

int CaptureUnit::SetLinkBandwithOptimization(bool on)
{
    const bool taken = unit && SetStreamingConfig({on, unit->ExtendedSamplingFrequency()}) == 0;
    return taken && bandwidthOptimization->isChecked() == on ? 0 : -1;
}

int CaptureUnit::GetNrOfDataGroups(int &count) const
{
    return Answer(count, unit ? unit->NrOfDataGroups() : 0);
}

int CaptureUnit::SetNrOfDataGroups(int count)
{
    if (!unit || !IsRtl() || count < 1 || count > (IsExtendedWidth() ? 1 : CfgDBCaptureUnit::maxDataGroups))
        return -1;
    NrOfDataGroupsChanged(count);
    return 0;
}

int CaptureUnit::GetNrOfDataProbes(int &count) const
{
    return unit ? Answer(count, IsExtendedWidth() ? unit->NrOfDataOnlyProbes() : unit->NrOfDataProbes()) : 0;
}

int CaptureUnit::SetNrOfDataProbes(int count)
{
    if (!unit || !IsRtl())
        return -1;
    const int nearest = IsExtendedWidth() ? GeneratedProbes(*dictionary, *unit).NearestNrOfDataInputs(count)
                                          : std::clamp(count, 0, nrOfDataProbes->MaxNrOfItems());
    if (nearest != count)
        return -1;
    EditProbes([&](GeneratedProbes &probes) {
        return IsExtendedWidth() ? probes.SetNrOfDataInputs(count) : probes.SetNrOfDataProbes(count);
    });
    return 0;
}

int CaptureUnit::GetNrOfDataOnlyProbes(int &count) const
{
    return unit && !IsExtendedWidth() ? Answer(count, unit->NrOfDataOnlyProbes()) : 0;
}

int CaptureUnit::SetNrOfDataOnlyProbes(int count)
{
    if (!unit || !IsRtl() || IsExtendedWidth() || count < 0 || count > unit->NrOfDataProbes())
        return -1;
    unit->SetDataOnlyProbesEnable(count != 0);
    NrOfDataOnlyProbesChanged(count);
    return 0;
}

int CaptureUnit::GetNrOfTriggerProbes(int &count) const
{
    return IsExtendedWidth() ? Answer(count, unit->NrOfTriggers()) : 0;
}

int CaptureUnit::SetNrOfTriggerProbes(int count)
{
    if (!IsRtl() || !IsExtendedWidth())
        return -1;
    int min = 0;
    int max = 0;
    unit->ExtendedWidthIpTriggerRange(min, max);
    if (count < min || count > max)
        return -1;
    EditProbes([&](GeneratedProbes &probes) { return probes.SetNrOfTriggerInputs(count); });
    return 0;
}
