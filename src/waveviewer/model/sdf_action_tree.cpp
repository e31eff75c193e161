#include "waveviewer/model/sdf_action_tree.h"

#include <algorithm>
#include <QSet>

QList<SdfAction> NeededActions(const QList<SdfAction> &actions,
                               const std::function<bool(int signalId)> &needed)
{
    QSet<int> used; // by the edits that stay
    QList<SdfAction> kept;
    for (auto action = actions.crbegin(); action != actions.crend(); ++action) {
        if (std::ranges::none_of(action->dstIds, [&](int id) { return used.contains(id) || needed(id); }))
            continue;
        used.unite(QSet(action->srcIds.begin(), action->srcIds.end()));
        kept.prepend(*action);
    }
    return kept;
}

QList<SdfAction> EditsOf(const SdfIntf &sdfIntf)
{
    QList<SdfAction> edits;
    for (const SignalInfo *signal : sdfIntf.GetSignalInfoList()) {
        const int id = int(signal->getId());
        if (signal->getType() == SignalDefinition::CreatedBus) {
            edits.append({SdfAction::CreateBus, signal->getChildIds(), {id}, signal->getName()});
            continue; // its members are its bits
        }
        if (signal->getBaseId() != 0)
            edits.append({SdfAction::SwapBus, {int(signal->getBaseId())}, {id}});
        if (signal->HasChildren())
            edits.append({SdfAction::ExpandBus, {id}, signal->getChildIds()});
    }
    return edits;
}

int SdfActionTree::Make(SdfAction &action, SdfIntf::Percent *progress, bool *written)
{
    bool executed = false;
    const int result = action.Exec(sdfIntf, progress, &executed);
    if (result == 0 && executed)
        actions.append(action);
    if (written)
        *written = result == 0 && executed;
    return result;
}

void SdfActionTree::PopulateTree(QList<SdfAction> stored)
{
    stored.removeIf(
        [](const SdfAction &action) { return action.srcIds.isEmpty() || action.dstIds.isEmpty(); });
    QSet<int> made;
    QSet<int> results; // also of the edits that still wait
    for (const SdfAction &action : std::as_const(stored))
        results.unite(QSet(action.dstIds.begin(), action.dstIds.end()));

    const auto isThere = [&](int id) { return made.contains(id) || sdfIntf->GetSignalInfo(quint32(id)); };
    const auto isInOrder = [&](int id) { return made.contains(id) || !results.contains(id); };
    const auto isPossible = [&](const SdfAction &action) {
        return std::ranges::all_of(action.srcIds, isThere);
    };
    const auto isNext = [&](const SdfAction &action) {
        return isPossible(action) && std::ranges::all_of(action.srcIds, isInOrder);
    };
    while (true) {
        auto next = std::ranges::find_if(stored, isNext);
        if (next == stored.end()) // what is left goes round in circles, or lacks a source
            next = std::ranges::find_if(stored, isPossible);
        if (next == stored.end())
            return;
        made.unite(QSet(next->dstIds.begin(), next->dstIds.end()));
        actions.append(*next);
        stored.erase(next);
    }
}

void SdfActionTree::AddMadeBefore()
{
    QSet<int> explained;
    for (const SdfAction &action : std::as_const(actions))
        explained.unite(QSet(action.dstIds.begin(), action.dstIds.end()));
    for (const SdfAction &action : EditsOf(*sdfIntf)) {
        if (std::ranges::any_of(action.dstIds, [&](int id) { return !explained.contains(id); }))
            actions.append(action);
    }
}

int SdfActionTree::Exec(SdfIntf::Percent *progress, bool &executed,
                        const std::function<void(const QString &text)> &show)
{
    int result = 0;
    for (SdfAction &action : actions) {
        if (sdfIntf->HasSignals(action.dstIds))
            continue;
        show(QStringLiteral("%1...").arg(action.ActionName()));
        executed = true;
        result = action.Exec(sdfIntf, progress);
        if (const int reload = sdfIntf->ReloadSource(); reload != 0) {
            result = reload;
            break;
        }
    }
    show({});
    return result;
}
