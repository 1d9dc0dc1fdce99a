#pragma once

#include "modulation/PAXE_SHAPE_SEGMENT_Store.h"

#include <vector>

/** The main view's own copy of a shape that it draws. Message thread. */
struct PAXE_SHAPE_Short
{
    std::vector<PAXE_SHAPE_SEGMENT_Store> segments;
    bool LI = false;
    float ST = 0.0f;
    float SP = 1.0f;
};
