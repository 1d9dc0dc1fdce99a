#pragma once

#include "modulation/PAXE_SHAPE.h"

#include <optional>
#include <vector>

/** Where things stop when they are moved along x: points, grid lines, and grid lines shifted as far as a place lies off
    them. Each list rises. Message thread. */
namespace snapTargets
{
/** For the ends of a block and for the start of a shape. `pressedAt`: where a new block began. */
std::vector<float> forEnds (const PAXE_SHAPE&, int gridX, juce::Range<float> block,
                            std::optional<float> pressedAt = {});

/** For the start of a whole block, so that it or its end meets a point, or copies of it stand side by side. */
std::vector<float> forBlock (const PAXE_SHAPE&, int gridX, juce::Range<float> block);

/** The value itself when there is none. */
float nearest (const std::vector<float>&, float value);
} // namespace snapTargets
