#include "config/captureunits/remap_update_cfg.h"

#include "capturetypes/netlist_signal.h"

void RemapUpdateCfg::Run()
{
    while (dataGroup->NrOfProbes() > 0)
        dataGroup->RemoveRuvir(dataGroup->NrOfProbes() - 1);
    for (const RuvirInfo &probe : std::as_const(newProbes))
        dataGroup->AddRuvir(MakeSignal(*dictionary, probe));
}

std::unique_ptr<CfgDBCaptureUnitSignal> RemapUpdateCfg::MakeSignal(CfgDBProbesDictionary &dictionary,
                                                                   const RuvirInfo &probe)
{
    NetlistSignal net;
    net.SetName(probe.name);
    net.SetWidth(probe.width);
    auto signal = std::make_unique<CfgDBCaptureUnitSignal>();
    signal->SetRuvir(dictionary.AddNetlistSignal(net));
    signal->SetIsTrigger(probe.isTrigger);
    return signal;
}
