#pragma once

#include "modulation/GridHive.h"
#include "modulation/MSH_COMPOSER_SG_DATA.h"
#include "modulation/PAXE_SHAPE_Store.h"

#include <optional>

/** Makes shapes of grid cells. Pure functions that take a few milliseconds: not for the audio thread. */

/** What to compose: the cells chosen on the three levels, the level that is shown, and how often the curve is cut to
    its first half. */
struct GridRequest
{
    int style = 0, variation = 0, morph = 0;
    int level = 0;
    int repeats = 0;

    bool operator== (const GridRequest&) const = default;
};

/** The shape for a request. The same cells give the same shape, but a chosen morph draws its kind from `morphStart`, so
    that it can differ each time. Nothing for a request that makes no sense. */
std::optional<PAXE_SHAPE_Store> composeGridShape (const GridRequest&, juce::int64 morphStart);

/** The curve of a style, of a variation of it and of a morph of that. Without a variation its record is null; a morph
    at the start of a hive is none. Changes what the records impose. */
PAXE_SHAPE_Store MSH_create_curve_ORIG_and_STAR (MSH_COMPOSER_SG_DATA& style, MSH_COMPOSER_SG_DATA* variation,
                                                 int morph, juce::int64 morphStart);

/** How the curve of a record is finished. */
struct GridCurveFinish
{
    int category = 0;       // of the style; one more than there are names stands for the last row of a hive
    int chop = 0;           // into so many cells; 0: not at all
    int shifts = 0;         // rolled by so many segments after that
    bool normalise = false; // stretched to the whole height
};

/** One pulse for each sounding step of the record: a plateau, a bent fall and a bent rise to the next one. */
PAXE_SHAPE_Store MSH_create_curve_LOCKED_STAR (const MSH_COMPOSER_SG_DATA&, int baseCell, const GridCurveFinish&);
