#pragma once

#include "modulation/GridRandom.h"
#include "modulation/PAXE_SHAPE.h"

/** The kinds of morph that a grid cell can stand for, by number. Part of the grid composer, on its thread. */
namespace grid
{
constexpr int morphKinds = 56;
constexpr int firstRecordKind = 0;   // these change the record before its curve is drawn,
constexpr int firstPlaybackKind = 7; // these how the curve is played,
constexpr int firstPointKind = 9;    // these its points,
constexpr int firstStretchKind = 26; // and these replace a part of it

/** Where a morph takes its random numbers from. With a lock its place comes from there instead. */
struct MorphRandom
{
    GridRandom random;
    GridRandom* lock = nullptr;

    /** Draws from both, so that what follows doesn't depend on the lock. */
    GridRandom::Draw place()
    {
        const auto drawn = random.draw();
        return lock != nullptr ? lock->draw() : drawn;
    }
};

/** Changes a finished curve by a kind from firstPlaybackKind on. */
void applyMorph (int kind, PAXE_SHAPE&, MorphRandom&);
} // namespace grid
