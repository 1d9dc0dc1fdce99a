#pragma once

#include "modulation/SG.h"

#include <memory>
#include <vector>

/** Finds nodes of a list by their address. Any address may be asked for. Owned by whoever owns the list, and rebuilt
    after each change of it; a list that changed in the meantime is searched instead, so that the answer is always
    right. */
class NodeIndex
{
public:
    using List = std::vector<std::unique_ptr<SG>>;

    void rebuild (const List& nodes);

    /** Position in the list, -1: none. */
    int find (const List& nodes, int rack, int level, int slot, int index) const;

private:
    struct Entry
    {
        int level, index, position;
    };
    std::vector<Entry> entries; // by level, then index
};
