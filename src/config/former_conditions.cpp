#include "config/former_conditions.h"

#include "config/nets_of_core.h"

namespace
{
/// Of trigger and qualification.
auto EquationsOf(auto &settings)
{
    auto &trigger = *settings.TriggerEquation();
    auto &qualification = *settings.QualificationEquation();
    return QList{trigger.AndEquation(), trigger.OrEquation(), qualification.AndEquation(),
                 qualification.OrEquation()};
}

/// The core's hardware tests each bit by itself then.
void DropComparisons(CfgDBTriggerSettings &settings)
{
    for (CfgDBAndOrEquation *const equation : EquationsOf(settings)) {
        const QList<CfgDBEquationSignal *> conditions = equation->EquationSignals();
        for (int i = int(conditions.size()) - 1; i >= 0; --i) {
            if (conditions[i]->ComparesSizes())
                equation->RemoveSignal(i);
        }
    }
}

/// The probes with the same nets, by the ids of the former ones.
QHash<int, RuvirPtr> Successors(const QHash<QStringList, RuvirPtr> &former,
                                const QHash<QStringList, RuvirPtr> &triggers)
{
    QHash<int, RuvirPtr> successors;
    for (const auto &[nets, probe] : former.asKeyValueRange()) {
        if (const RuvirPtr same = triggers.value(nets))
            successors[probe->Id()] = same;
    }
    return successors;
}
} // namespace

FormerConditions::FormerConditions(const CfgDBCaptureUnits &units, const CfgDBDesignDebugging &use,
                                   bool netsKnown)
    : netsKnown(netsKnown), leftOut(use.Conditions())
{
    for (int u = 0; u < units.NrOfCaptureUnits(); ++u) {
        const CfgDBCaptureUnit &unit = *units.CaptureUnitByIndex(u);
        const CfgDBAllDataGroupsSettings &settings =
            *use.CaptureUnitSettingsByIndex(u)->AllDataGroupsSettings();
        for (int g = 0; g < unit.NrOfDataGroups(); ++g) {
            const CfgDBDataGroup &group = *unit.DataGroupByIndex(g);
            formerGroups.append(
                {&group, settings.DataGroupSettingsByIndex(g)->TriggerSettings(), TriggersOf(group)});
        }
    }
}

FormerConditions::Triggers FormerConditions::TriggersOf(const CfgDBDataGroup &group) const
{
    const QList<QStringList> nets = NetsOfProbes(group, netsKnown);
    Triggers triggers;
    for (int i = 0; i < nets.size(); ++i) {
        if (group.Ruvir(i)->IsTrigger())
            triggers[nets[i]] = group.Ruvir(i)->Ruvir();
    }
    return triggers;
}

void FormerConditions::Keep(const CfgDBDataGroup *former, const CfgDBDataGroup &group,
                            CfgDBTriggerSettings &settings, bool compares)
{
    Triggers gained = TriggersOf(group);
    const auto before = std::ranges::find(formerGroups, former, &FormerGroup::group);
    if (before != formerGroups.end()) {
        const QHash<int, RuvirPtr> successors = Successors(before->triggers, gained);
        settings.TakeOver(*before->settings, successors);
        if (!compares)
            DropComparisons(settings);
        settings.SwitchOffEmptied(*before->settings);
        for (const CfgDBAndOrEquation *equation : EquationsOf(*before->settings)) {
            for (const CfgDBEquationSignal *condition : equation->EquationSignals()) {
                if (successors.contains(condition->Ruvir()->Id()) &&
                    (compares || !condition->ComparesSizes()))
                    leftOut.remove(condition);
            }
            if (equation->OtherCaptureUnits()->Enable())
                otherUnits |= equation->OtherCaptureUnits()->CaptureUnitEnable();
        }
        gained.removeIf([&](auto trigger) { return before->triggers.contains(trigger.key()); });
    }
    groups.append({&settings, compares, gained});
}

void FormerConditions::Move()
{
    if (!netsKnown) // each data group has pins of its own
        return;
    const Names homeless = leftOut; // several data groups may have got the same net
    for (const FormerGroup &former : std::as_const(formerGroups)) {
        for (const Group &group : std::as_const(groups))
            Move(former, group, homeless);
    }
}

void FormerConditions::Move(const FormerGroup &former, const Group &group, const Names &homeless)
{
    const QHash<int, RuvirPtr> successors = Successors(former.triggers, group.gained);
    const QList equations = EquationsOf(*group.settings);
    const QList formerEquations = EquationsOf(*former.settings);
    const auto waits = [&] {
        return std::ranges::any_of(equations, [](auto *equation) { return equation->NrOfInputs() > 0; });
    };
    const bool hadTrigger = waits();
    for (int i = 0; i < equations.size(); ++i) {
        for (const CfgDBEquationSignal *condition : formerEquations[i]->EquationSignals()) {
            const RuvirPtr probe = successors.value(condition->Ruvir()->Id());
            if (!probe || !homeless.contains(condition) || (condition->ComparesSizes() && !group.compares))
                continue;
            CfgDBEquationSignal &moved =
                *equations[i]->AddSignal(std::make_unique<CfgDBEquationSignal>(*condition));
            moved.FollowProbe(probe);
            moved.SetEnable(condition->Enable() && !hadTrigger);
            leftOut.remove(condition);
        }
    }
    if (hadTrigger || !waits())
        return;
    *group.settings->TriggerEquation()->OutputEquation() =
        *former.settings->TriggerEquation()->OutputEquation();
    *group.settings->QualificationEquation()->OutputEquation() =
        *former.settings->QualificationEquation()->OutputEquation();
    group.settings->SwitchOffEmptied(*former.settings);
}
