#pragma once

#include <algorithm>

/** The ring round a knob. Its track is part of the background and the view draws the arc on top, so both take it from
    here. */
namespace knobRing
{
constexpr float radius = 0.262f * 1.12f; // of the width of the knob's box

/** Where the ring begins, as a part of its radius. The box's height is a fraction of the view's. */
constexpr float inner (float boxHeight) { return std::min (1.0f - 0.22f * boxHeight, 0.932f); }
} // namespace knobRing
