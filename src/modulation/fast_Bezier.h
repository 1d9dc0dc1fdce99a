#pragma once

#include "modulation/PAXE_SHAPE_SEGMENT_Store.h"

#include <array>
#include <vector>

/** The curves of shape segments as a table: 16 x 16 control pairs of 1024 samples each, so that nothing solves a
    curve while it plays.

    It never changes after construction, so every thread and every instance reads the same one. What makes a run of
    look-ups on one segment cheap is the Recent that each reader keeps for itself.
*/
class fast_Bezier
{
public:
    /** Takes some milliseconds, the first call of shared() too. Not for the audio thread. */
    fast_Bezier();

    /** The table of the whole process. */
    static const fast_Bezier& shared();

    /** The last look-up of one reader. Belongs to one thread. */
    struct Recent
    {
        float CX = -1.0f, CY = -1.0f;             // the pair that the rest was worked out for
        float fractionX = 0.0f, fractionY = 0.0f; // its place between the four nearest curves
        std::array<const float*, 4> rows{};       // those curves
        int sample = -1;                          // where `mixed` was taken, -1 for nowhere
        float mixed = 0.0f, mixedNext = 0.0f;
    };

    /** Relative height (0 at the start, 1 at the end) of the curve with the pair (CX, CY) at relative x 0..1. */
    float heightAt (float relativeX, float CX, float CY, Recent&) const noexcept;

    /** Height of a segment at x; 0.5 outside it. Width and height are the caller's: whoever plays a segment works
        them out once, and an editable segment keeps its own. */
    float get_Y_01_from_X_01_DATA (float x, const PAXE_SHAPE_SEGMENT_Store&, float width, float height,
                                   Recent&) const noexcept;

    float get_Y_01_from_X_01_DATA (float x, const PAXE_SHAPE_SEGMENT_Store& s, Recent& recent) const noexcept
    {
        return get_Y_01_from_X_01_DATA (x, s, s.X2 - s.X1, s.Y2 - s.Y1, recent);
    }

private:
    static constexpr int pairSteps = 16;
    static constexpr int curveSamples = 1024;

    std::vector<float> table; // [CX step][CY step][sample]
};
