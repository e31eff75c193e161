#include "insertion/capture/generated_probes.h"

#include "config/captureunits/remap_update_cfg.h"
#include "config/insertion/cfg_db_core_insertion.h"
#include "vendortool/hdl/core_ports.h"

namespace
{
using Signals = std::vector<std::unique_ptr<CfgDBCaptureUnitSignal>>;

constexpr int widestCore = 65536; // over the fastest link

QString PinsName(const QString &stem, int first, int width = 1)
{
    const QString last = width > 1 ? QString::number(first + width - 1) + ".." : QString();
    return stem + '[' + last + QString::number(first) + ']';
}

void RemoveLast(CfgDBDataGroup &group) { group.RemoveRuvir(group.NrOfProbes() - 1); }

/// Takes the signals from a position on. What is added before they are put back costs no moves in the list.
Signals TakeTail(CfgDBDataGroup &group, int position)
{
    Signals tail;
    while (group.NrOfProbes() > position)
        tail.push_back(group.SignalListTakeAt(group.NrOfProbes() - 1));
    return tail;
}

void PutBack(CfgDBDataGroup &group, Signals tail)
{
    for (; !tail.empty(); tail.pop_back())
        group.AddRuvir(std::move(tail.back()));
}
} // namespace

QString GeneratedProbes::Stem(int group, bool trigger) const
{
    return ProbePortName(unit.Index(), group, trigger);
}

void GeneratedProbes::AddRuvir(int group, bool trigger, int bit)
{
    unit.DataGroupByIndex(group)->AddRuvir(
        RemapUpdateCfg::MakeOwnSignal(dictionary, {PinsName(Stem(group, trigger), bit), 1, trigger}));
}

bool GeneratedProbes::FitToCore()
{
    if (unit.NrOfDataGroups() == 0)
        return false;
    const int width = unit.DataGroupByIndex(0)->NrOfDataProbes();
    bool changed = SetNrOfDataProbes(width);
    if (unit.IpType() == CfgDBCoreInsertion::StandardIp && width > unit.MaxNrOfProbes()) {
        unit.SetDataOnlyProbesEnable(false);
        SetNrOfDataOnlyProbes(0);
    }
    if (unit.IpType() != CfgDBCoreInsertion::ExtendedWidthIp)
        return changed;

    unit.SetDataOnlyProbesEnable(true); // its data inputs are such probes
    int min = 0;
    int max = 0;
    unit.ExtendedWidthIpDataRange(min, max);
    if (max + unit.NrOfTriggers() <= 0) // no lane is on: there are no limits to go by
        return changed;
    changed |= SetNrOfDataInputs(unit.NrOfDataOnlyProbes());
    unit.ExtendedWidthIpTriggerRange(min, max);
    if (const int triggers = unit.NrOfTriggers(); triggers < min || triggers > max)
        changed |= SetNrOfTriggerInputs(1);
    return changed;
}

/// Both kinds grow and shrink at their ends, so that the others keep the names that the engineer gave them.
bool GeneratedProbes::Resize(int triggers, int dataOnly)
{
    bool changed = false;
    for (int index = 0; index < unit.NrOfDataGroups(); ++index) {
        CfgDBDataGroup &group = *unit.DataGroupByIndex(index);
        const auto dataInputs = [&] { return group.NrOfDataProbes() - group.NrOfTriggerProbes(); };
        if (group.NrOfTriggerProbes() == triggers && dataInputs() == dataOnly)
            continue;
        changed = true;
        int end = group.NrOfProbes();
        while (end > 0 && !group.Ruvir(end - 1)->IsTrigger())
            --end;
        Signals tail = TakeTail(group, end);
        while (group.NrOfTriggerProbes() > triggers)
            RemoveLast(group);
        for (int bit = group.NrOfTriggerProbes(); bit < triggers; ++bit)
            AddRuvir(index, true, bit);
        PutBack(group, std::move(tail));
        while (dataInputs() > dataOnly)
            RemoveLast(group);
        for (int bit = dataInputs(); bit < dataOnly; ++bit)
            AddRuvir(index, false, bit);
    }
    if (changed)
        unit.UpdateNrOfProbes();
    return changed;
}

bool GeneratedProbes::SetNrOfDataProbes(int count)
{
    count = std::max(0, count);
    if (unit.IpType() == CfgDBCoreInsertion::StandardIp)
        count = std::min(count, unit.MaxNrOfProbes());
    int triggers = std::min(count, unit.NrOfTriggers());
    if (triggers == 0 || !unit.DataOnlyProbesEnable())
        triggers += std::max(0, count - unit.NrOfDataProbes());
    return Resize(triggers, count - triggers);
}

bool GeneratedProbes::SetNrOfDataOnlyProbes(int count)
{
    const int width = unit.NrOfDataProbes();
    count = std::clamp(count, 0, width);
    if (count == unit.NrOfDataOnlyProbes())
        return false;
    SplitHeterogenousBusses(width - count);
    SetTriggerOrDataType(width - count);
    RenameProbes();
    unit.UpdateNrOfProbes();
    return true;
}

/// A bus can't be half trigger and half data: the one that lies across the boundary becomes single bits.
void GeneratedProbes::SplitHeterogenousBusses(int boundary)
{
    for (int index = 0; index < unit.NrOfDataGroups(); ++index) {
        CfgDBDataGroup &group = *unit.DataGroupByIndex(index);
        int offset = 0;
        for (int position = 0; position < group.NrOfProbes() && offset < boundary; ++position) {
            const int end = offset + group.Ruvir(position)->Ruvir()->Width();
            if (end > boundary) {
                Signals tail = TakeTail(group, position + 1);
                RemoveLast(group);
                for (int bit = offset; bit < end; ++bit)
                    AddRuvir(index, true, bit);
                PutBack(group, std::move(tail));
            }
            offset = end;
        }
    }
}

void GeneratedProbes::SetTriggerOrDataType(int boundary)
{
    for (int index = 0; index < unit.NrOfDataGroups(); ++index) {
        CfgDBDataGroup &group = *unit.DataGroupByIndex(index);
        int offset = 0;
        for (int position = 0; position < group.NrOfProbes(); ++position) {
            CfgDBCaptureUnitSignal &signal = *group.Ruvir(position);
            signal.SetIsTrigger(offset < boundary);
            offset += signal.Ruvir()->Width();
        }
        group.UpdateProbesFromSignalList();
    }
}

/// Probes that the engineer has named keep their names.
void GeneratedProbes::RenameProbes()
{
    for (int index = 0; index < unit.NrOfDataGroups(); ++index) {
        const QString triggerStem = Stem(index, true);
        const QString dataStem = Stem(index, false);
        QList<RemapUpdateCfg::RuvirInfo> probes;
        int triggerPin = 0;
        int dataPin = 0;
        for (const CfgDBCaptureUnitSignal *signal : unit.DataGroupByIndex(index)->AllProbes()) {
            QString name = signal->Ruvir()->Name();
            const int width = signal->Ruvir()->Width();
            int &pin = signal->IsTrigger() ? triggerPin : dataPin;
            if (name.contains(triggerStem) || name.contains(dataStem))
                name = PinsName(signal->IsTrigger() ? triggerStem : dataStem, pin, width);
            pin += width;
            probes.append({name, width, signal->IsTrigger()});
        }
        RemapUpdateCfg remap(&dictionary, unit.DataGroupByIndex(index));
        remap.SetNewRuvirCfg(probes);
        remap.Run();
    }
}

bool GeneratedProbes::SetNrOfTriggerInputs(int count)
{
    int min = 0;
    int max = 0;
    unit.ExtendedWidthIpTriggerRange(min, max);
    count = std::clamp(count, min, max);
    if (!Resize(count, unit.NrOfDataOnlyProbes()))
        return false;
    SetNrOfDataInputs(unit.NrOfDataOnlyProbes()); // their range has moved
    return true;
}

int GeneratedProbes::NearestNrOfDataInputs(int count) const
{
    int min = 0;
    int max = 0;
    unit.ExtendedWidthIpDataRange(min, max);
    const bool lanesOn = max + unit.NrOfTriggers() > 0;
    return std::max(min, std::min(count, lanesOn ? max : widestCore));
}

bool GeneratedProbes::SetNrOfDataInputs(int count)
{
    return Resize(unit.NrOfTriggers(), NearestNrOfDataInputs(count));
}
