#pragma once

#include "wavefiles/korvan_cfg_check.h"

/// A bus edit of the wave viewer, as the conversion of a raw capture does it again.
class KorvanCfgAction
{
public:
    enum Action : quint32 { ActionCreateBus, ActionExpandBus, ActionSplitBus, ActionSwapBus };

    /// From an action that the checker has passed.
    explicit KorvanCfgAction(const KorvanCfgCheck::CfgAction &checked)
        : action(Action(checked.type - KorvanCfgCheck::CfgAction::CreateBus)),
          srcIds(checked.srcIds.begin(), checked.srcIds.end()),
          dstIds(checked.dstIds.begin(), checked.dstIds.end()), newBusName(checked.newBusName)
    {
    }

    Action getAction() const { return action; }
    QList<int> getSrcIds() const { return srcIds; }
    QList<int> getDstIds() const { return dstIds; }
    QString getNewBusName() const { return newBusName; }

private:
    Action action;
    QList<int> srcIds;
    QList<int> dstIds;
    QString newBusName;
};
