#include "config/captureunits/remap_update_cfg.h"

#include "capturetypes/netlist_signal.h"

static std::unique_ptr<CfgDBCaptureUnitSignal> SignalOf(const RuvirPtr &probe, bool isTrigger)
{
    auto signal = std::make_unique<CfgDBCaptureUnitSignal>();
    signal->SetRuvir(probe);
    signal->SetIsTrigger(isTrigger);
    return signal;
}

void RemapUpdateCfg::Run()
{
    QList<RuvirPtr> before;
    for (const CfgDBCaptureUnitSignal *signal : dataGroup->AllProbes())
        before += signal->Ruvir();
    while (dataGroup->NrOfProbes() > 0)
        dataGroup->RemoveRuvir(dataGroup->NrOfProbes() - 1);
    for (qsizetype i = 0; i < newProbes.size(); ++i) {
        const RuvirInfo &probe = newProbes[i];
        const RuvirPtr old = before.value(i);
        const bool stays = old && old->Name() == probe.name && old->Width() == probe.width;
        dataGroup->AddRuvir(stays ? SignalOf(old, probe.isTrigger) : MakeOwnSignal(*dictionary, probe));
    }
}

std::unique_ptr<CfgDBCaptureUnitSignal> RemapUpdateCfg::MakeSignal(CfgDBProbesDictionary &dictionary,
                                                                   const RuvirInfo &probe)
{
    NetlistSignal net;
    net.SetName(probe.name);
    net.SetWidth(probe.width);
    return SignalOf(dictionary.AddNetlistSignal(net), probe.isTrigger);
}

std::unique_ptr<CfgDBCaptureUnitSignal> RemapUpdateCfg::MakeOwnSignal(CfgDBProbesDictionary &dictionary,
                                                                      const RuvirInfo &probe)
{
    CfgDBRuvir added;
    added.SetName(probe.name);
    added.SetWidth(probe.width);
    return SignalOf(dictionary.AddRuvir(added), probe.isTrigger);
}
