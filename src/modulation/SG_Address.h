#pragma once

/** Names a master node: within a rack, slot 0. */
struct SG_Address
{
    int rack = -1;
    int level = -1;
    int index = -1;

    bool operator== (const SG_Address&) const = default;
};
