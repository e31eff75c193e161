#pragma once

#include "insertion/netlist/net.h"

#include <array>
#include <optional>

/// An instance in the design's hierarchy. It keeps the nets that were found in it, one list for each way of
/// asking for them.
class Cell : public NetlistItem
{
public:
    struct NetContext {
        bool markDebugOnly = false;
        bool flipFlopsOnly = false;
        bool subModules = false;
    };

    using NetlistItem::NetlistItem;

    /// With discard, the nets of the context that ends here are dropped.
    void SetNetContext(const NetContext &context, bool discard)
    {
        if (discard)
            lists[current].reset();
        current = context.markDebugOnly + 2 * context.flipFlopsOnly + 4 * context.subModules;
    }

    // These mean the present context.
    /// Whether the nets are known, also that there are none.
    bool ValidNets() const { return lists[current].has_value(); }
    void SetNetsValid()
    {
        if (!ValidNets())
            lists[current].emplace();
    }
    /// Null while they aren't known.
    const NetList *Nets() const { return ValidNets() ? &*lists[current] : nullptr; }
    void AddNet(std::unique_ptr<Net> net)
    {
        SetNetsValid();
        lists[current]->push_back(std::move(net));
    }

private:
    std::array<std::optional<NetList>, 8> lists;
    int current = 0;
};
