#pragma once

#include "foundation/results/zem_res.h"

#include <vector>

struct AttributeFlowMessage {
    QString message;
    ZemResErr::Severity severity;
};

/// The findings about a capture unit, data group or probe, and the nodes below it that have findings too.
struct AttributeFlowMessageItem {
    enum ItemType { RootItem = 0, CaptureUnitItem = 1, DataGroupItem = 2, RuvirItem = 3 };

    /// Made when there is none.
    AttributeFlowMessageItem &Child(int childId)
    {
        const auto found = std::ranges::find(children, childId, &AttributeFlowMessageItem::id);
        return found != children.end() ? *found : children.emplace_back(ItemType(type + 1), childId);
    }

    ItemType type = RootItem;
    int id = -1; // the position in the attribute tree
    std::vector<AttributeFlowMessage> messages = {};
    std::vector<AttributeFlowMessageItem> children = {};
};

/// What the checks of an attribute tree have found, in the order of each node's first finding.
struct AttributeFlowMessages {
    void AddMessage(int unit, int group, const QString &text, ZemResErr::Severity severity)
    {
        root.Child(unit).Child(group).messages.push_back({text, severity});
    }
    void AddMessage(int unit, int group, int probe, const QString &text, ZemResErr::Severity severity)
    {
        root.Child(unit).Child(group).Child(probe).messages.push_back({text, severity});
    }

    AttributeFlowMessageItem root;
};
