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

static bool SameNets(const EcoItems &a, const EcoItems &b, int cu, int dg)
{
    return std::ranges::equal(a.GetDataGroup(cu, dg)->GetNetNames(), b.GetDataGroup(cu, dg)->GetNetNames(),
                              SameNet);
}

EcoTasks UnrecordedTasks(MainAppCfgDB &cfg, const EcoItems &items)
{
    EcoRef recorded;
    recorded.MakeFromCfg(cfg);
    EcoTasks tasks = MakeTasks(recorded, items);
    // The design may group the same nets otherwise.
    tasks.removeIf([&](const EcoDataGroupTasks &group) {
        return !items.GetDataGroup(group.cu, group.dg) || SameNets(recorded, items, group.cu, group.dg);
    });
    return tasks;
}

void RecordProbes(MainAppCfgDB &cfg, const EcoItems &items, const EcoTasks &tasks)
{
    EcoRef recorded;
    recorded.MakeFromCfg(cfg);
    CfgDBCaptureUnits &units = *cfg.CoreInsertion()->CaptureUnits();
    for (const auto &[cu, dg] : items.DataGroups()) {
        if (!HasTasks(tasks, cu, dg) && SameNets(recorded, items, cu, dg))
            continue;
        CfgDBCaptureUnit &unit = *units.CaptureUnitByIndex(cu);
        ReplaceSignals(*unit.DataGroupByIndex(dg), items.GetProbes(cu, dg), *cfg.ProbesDictionary());
        unit.UpdateNrOfProbes();
    }
    cfg.DesignDebugging()->UpdateCfg(units);
}
