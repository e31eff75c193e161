#include "eco/flow/record_probes.h"

#include "config/main_app_cfg_db.h"
#include "eco/state/eco_ref.h"
#include "eco/state/net_names.h"
#include "vendortool/hdl/probe_pins.h"

#include <algorithm>

/// The wanted nets, with the project's own probes where they stay on their pins. The items come from the
/// design, which knows only nets: they may join two probes of one bus, and split one between Trig and Data.
static QList<EcoItemRuvir> GroupAsBefore(const EcoItemDataGroup &wanted, const CfgDBDataGroup &group)
{
    const QStringList nets = wanted.GetNetNames();
    const int triggerWidth = wanted.NrOfTriggerNets();
    const QList<ProbePin> before = ProbePins(group, triggerWidth);
    const auto widthOfStaying = [&](int pin) {
        if (pin >= before.size() || before[pin].bit != 0)
            return 0;
        const int width = int(before[pin].signal->Ruvir()->Width());
        for (int bit = pin; bit < pin + width; ++bit) {
            if (nets.value(bit) != before[bit].net)
                return 0;
        }
        return width;
    };

    QList<EcoItemRuvir> probes;
    auto item = wanted.probes.begin();
    for (int pin = 0, end = 0; pin < nets.size(); pin = end) {
        while (item->offset + item->width <= pin)
            ++item;
        if (const int width = widthOfStaying(pin)) {
            end = pin + width; // one that goes on behind the Trig pins can't trigger
            probes.append({before[pin].signal->Ruvir()->Name(),
                           end <= triggerWidth ? EcoItemRuvir::DataAndTrigger : EcoItemRuvir::DataOnly, width,
                           pin});
            continue;
        }
        for (end = pin + 1; end < item->offset + item->width && widthOfStaying(end) == 0;)
            ++end;
        probes.append({RuvirFromNets(nets[pin], nets[end - 1]), item->type, end - pin, pin});
    }
    return probes;
}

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

EcoTasks PendingTasks(MainAppCfgDB &cfg, EcoRef reference, const QList<QStringList> &inDesign,
                      const EcoItems &items)
{
    EcoRef recorded;
    recorded.MakeFromCfg(cfg);
    auto present = inDesign.begin();
    for (const auto &[cu, dg] : items.DataGroups()) {
        const QStringList wanted = items.GetDataGroup(cu, dg)->GetNetNames();
        const EcoItemDataGroup *group = recorded.GetDataGroup(cu, dg);
        const QStringList inProject = group ? group->GetNetNames() : QStringList();
        // What a pin leaves: its net in the design or, where that stays, in the project.
        QStringList before = wanted;
        for (qsizetype pin = 0; pin < wanted.size(); ++pin) {
            for (const QString &net : {inProject.value(pin, wanted[pin]), present->at(pin)}) {
                if (!SameNet(net, wanted[pin]))
                    before[pin] = net;
            }
        }
        if (before != wanted) // else only the grouping was edited, if anything
            reference.UpdateFromNetlist(cu, dg, before);
        ++present;
    }
    return MakeTasks(reference, items);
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
        CfgDBDataGroup &group = *unit.DataGroupByIndex(dg);
        ReplaceSignals(group, GroupAsBefore(*items.GetDataGroup(cu, dg), group), *cfg.ProbesDictionary());
        unit.UpdateNrOfProbes();
    }
    cfg.DesignDebugging()->UpdateCfg(units);
}
