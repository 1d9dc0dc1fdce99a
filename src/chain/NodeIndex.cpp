/*
 * Looks up nodes by address through positions sorted by level and index, where rack and slot play
 * no part. A hit is checked against the node itself, and the whole list is searched when that
 * fails.
 */
#include "chain/NodeIndex.h"

#include <algorithm>

namespace
{
bool isAt (const SG& node, int rack, int level, int slot, int index)
{
    const auto& props = node.SG_PROPS;
    return props.ID_LV == level && props.ID_SG == index && props.ID_RK == rack && props.ID_FX == slot;
}
} // namespace

void NodeIndex::rebuild (const List& nodes)
{
    entries.clear();
    entries.reserve (nodes.size());
    for (size_t i = 0; i < nodes.size(); ++i)
        entries.push_back ({ nodes[i]->SG_PROPS.ID_LV, nodes[i]->SG_PROPS.ID_SG, static_cast<int> (i) });

    // Nodes that share level and index stay in list order, so the binary search meets the earliest
    // of them.
    std::stable_sort (entries.begin(), entries.end(),
                      [] (const Entry& a, const Entry& b)
                      { return std::pair (a.level, a.index) < std::pair (b.level, b.index); });
}

int NodeIndex::find (const List& nodes, int rack, int level, int slot, int index) const
{
    const auto entry = std::lower_bound (entries.begin(), entries.end(), std::pair (level, index),
                                         [] (const Entry& e, const std::pair<int, int>& address)
                                         { return std::pair (e.level, e.index) < address; });
    if (entry != entries.end() && static_cast<size_t> (entry->position) < nodes.size()
        && isAt (*nodes[static_cast<size_t> (entry->position)], rack, level, slot, index))
        return entry->position;

    // Also reached when that first entry has another rack or slot, and for an address that no node
    // has.
    const auto found =
        std::find_if (nodes.begin(), nodes.end(), [&] (auto& node) { return isAt (*node, rack, level, slot, index); });
    return found == nodes.end() ? -1 : static_cast<int> (found - nodes.begin());
}
