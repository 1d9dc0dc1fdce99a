#pragma once

#include "modulation/PAXE_SHAPE_Store.h"

#include <array>

/** What the user took from the grid, written down so that a later composer can learn from it. Reads and writes files:
    for a worker. */
struct GridChoice
{
    /** Of a shape whose cell on its present level was just picked. */
    GridChoice (const PAXE_SHAPE_Store&, int pickedCell);

    /** The choice as it is written: tempo and rate class, then the cells in base 62. */
    juce::String text() const;

    std::array<int, 3> cells; // style, variation, morph; the first one of a hive: none
    int bpm = 120;
    int rateClass = 7; // 0 to 24
};

/** Files of at most 500 choices, numbered from 1 to 512. */
juce::File MESHMOD_TD_GET_PATH_AT_INDEX (const juce::File& folder, int index);

/** Appends a choice, or counts it again where it was counted before. When everything is full or can't be written, what
    is there stays. */
void MSH_Add_DEEP_LEARN (const juce::File& folder, const GridChoice&);
