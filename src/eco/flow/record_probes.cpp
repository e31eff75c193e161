#include "eco/flow/record_probes.h"

#include "config/main_app_cfg_db.h"
#include "eco/state/eco_ref.h"
#include "eco/state/net_names.h"

#include <algorithm>

static void ReplaceSignals(CfgDBDataGroup &group, const QList<EcoItemRuvir> &probes,
                           CfgDBProbesDictionary &dictionary)
{
    while (group.NrOfProbes() > 0)
        group.RemoveRuvir(group.NrOfProbes() - 1);
    for (const EcoItemRuvir &item : probes) {
        RuvirPtr probe = dictionary.Ruvir(item.name, item.width);
        if (!probe) {
            probe = std::make_shared<CfgDBRuvir>();
            probe->SetName(item.name);
            probe->SetWidth(item.width);
            dictionary.AddRuvir(probe);
        }
        auto signal = std::make_unique<CfgDBCaptureUnitSignal>();
        signal->SetRuvir(probe);
        signal->SetIsTrigger(item.type == EcoItemRuvir::DataAndTrigger);
        group.AddRuvir(std::move(signal));
    }
}

void RecordProbes(MainAppCfgDB &cfg, const EcoItems &items, const EcoTasks &tasks)
{
    EcoRef recorded;
    recorded.MakeFromCfg(cfg);
    CfgDBCaptureUnits &units = *cfg.CoreInsertion()->CaptureUnits();
    for (const auto &[cu, dg] : items.DataGroups()) {
        const EcoItemDataGroup &group = *items.GetDataGroup(cu, dg);
        if (!HasTasks(tasks, cu, dg) &&
            std::ranges::equal(group.GetNetNames(), recorded.GetDataGroup(cu, dg)->GetNetNames(), SameNet))
            continue;
        CfgDBCaptureUnit &unit = *units.CaptureUnitByIndex(cu);
        ReplaceSignals(*unit.DataGroupByIndex(dg), group.probes, *cfg.ProbesDictionary());
        unit.UpdateNrOfProbes();
    }
    cfg.DesignDebugging()->UpdateCfg(units);
}
