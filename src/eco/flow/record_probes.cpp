#include "eco/flow/record_probes.h"

#include "config/captureunits/remap_update_cfg.h"
#include "config/project_sections.h"
#include "eco/state/eco_ref.h"
#include "eco/state/net_names.h"
#include "vendortool/hdl/probe_pins.h"

#include <algorithm>

using Signals = std::vector<std::unique_ptr<CfgDBCaptureUnitSignal>>;

/// The wanted nets, with the project's own probes where they stay on their pins. The items come from the
/// design, which knows only nets: they may join two probes of one bus, and split one between Trig and Data.
static Signals GroupAsBefore(const EcoItemDataGroup &wanted, const QStringList &inProject,
                             const CfgDBDataGroup &group, auto makeSignal)
{
    const QStringList nets = wanted.GetNetNames();
    const int triggerWidth = wanted.NrOfTriggerNets();
    const QList<ProbePin> before = ProbePins(group, triggerWidth);
    const auto staying = [&](int pin) {
        return pin < before.size() && nets.value(pin) == inProject.value(pin) ? before[pin].signal : nullptr;
    };
    const auto widthOfStaying = [&](int pin) {
        if (!staying(pin) || before[pin].bit != 0)
            return 0;
        const int width = before[pin].signal->Ruvir()->Width();
        for (int bit = pin + 1; bit < pin + width; ++bit) {
            if (!staying(bit))
                return 0;
        }
        return width;
    };

    Signals result;
    auto item = wanted.probes.begin();
    for (int pin = 0, end = 0; pin < nets.size(); pin = end) {
        while (item->offset + item->width <= pin)
            ++item;
        const CfgDBCaptureUnitSignal *const old = staying(pin);
        if (const int width = widthOfStaying(pin)) {
            end = pin + width;
            result.push_back(std::make_unique<CfgDBCaptureUnitSignal>(*old));
        } else { // what is left of a bus keeps the names of its bits
            const int limit = !old                 ? item->offset + item->width
                              : pin < triggerWidth ? triggerWidth
                                                   : int(nets.size());
            for (end = pin + 1; end < limit && staying(end) == old && widthOfStaying(end) == 0;)
                ++end;
            const auto name = [&](int bit) { return old ? before[bit].net : nets[bit]; };
            result.push_back(makeSignal(RuvirFromNets(name(pin), name(end - 1)), end - pin));
        }
        // One that goes on behind the Trig pins can't trigger.
        result.back()->SetIsTrigger(end <= triggerWidth);
    }
    return result;
}

static bool SameNets(const QStringList &a, const QStringList &b) { return std::ranges::equal(a, b, SameNet); }

QList<QStringList> NamesOnPins(const ProjectSections &core)
{
    EcoRef recorded;
    recorded.MakeFromCfg(core);
    QList<QStringList> names;
    for (const auto &[cu, dg] : recorded.DataGroups())
        names += recorded.GetDataGroup(cu, dg)->GetNetNames();
    return names;
}

EcoTasks PendingTasks(EcoRef reference, const QList<QStringList> &inProject,
                      const QList<QStringList> &inDesign, const EcoItems &items)
{
    const QList<std::pair<int, int>> groups = items.DataGroups();
    for (qsizetype i = 0; i < groups.size(); ++i) {
        const auto [cu, dg] = groups[i];
        const QStringList wanted = items.GetDataGroup(cu, dg)->GetNetNames();
        // What a pin leaves: its net in the design or, where that stays, in the project.
        QStringList before = wanted;
        for (qsizetype pin = 0; pin < wanted.size(); ++pin) {
            for (const QString &net : {inProject.value(i).value(pin, wanted[pin]), inDesign[i][pin]}) {
                if (!SameNet(net, wanted[pin]))
                    before[pin] = net;
            }
        }
        if (before != wanted) // else only the grouping was edited, if anything
            reference.UpdateFromNetlist(cu, dg, before);
    }
    return MakeTasks(reference, items);
}

void RecordProbes(ProjectSections &state, const EcoItems &items, const QList<QStringList> &inProject,
                  bool netsKnown)
{
    const auto make = netsKnown ? &RemapUpdateCfg::MakeSignal : &RemapUpdateCfg::MakeOwnSignal;
    const auto makeSignal = [&](const QString &name, int width) { return make(state.probes, {name, width}); };
    CfgDBCaptureUnits &units = *state.coreInsertion.CaptureUnits();
    const QList<std::pair<int, int>> groups = items.DataGroups();
    for (qsizetype i = 0; i < groups.size(); ++i) {
        const auto [cu, dg] = groups[i];
        const EcoItemDataGroup &wanted = *items.GetDataGroup(cu, dg);
        if (SameNets(inProject.value(i), wanted.GetNetNames()))
            continue;
        CfgDBCaptureUnit &unit = *units.CaptureUnitByIndex(cu);
        CfgDBDataGroup &group = *unit.DataGroupByIndex(dg);
        Signals signalsNow = GroupAsBefore(wanted, inProject.value(i), group, makeSignal);
        while (group.NrOfProbes() > 0)
            group.RemoveRuvir(group.NrOfProbes() - 1);
        for (auto &signal : signalsNow)
            group.AddRuvir(std::move(signal));
        unit.UpdateNrOfProbes();
    }
    state.designDebugging.UpdateCfg(units);
}
