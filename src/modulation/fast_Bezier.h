#pragma once

#include "modulation/PAXE_SHAPE_SEGMENT_Store.h"

#include <array>
#include <cmath>
#include <vector>

/** The curves of shape segments as a table: 16 x 16 control pairs of 1024 samples each, so that nothing solves a
    curve while it plays.

    It never changes after construction, so every thread and every instance reads the same one. What makes a run of
    look-ups on one segment cheap is the Recent that each reader keeps for itself. */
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
    float heightAt (float relativeX, float CX, float CY, Recent& recent) const noexcept
    {
        if (CX != recent.CX || CY != recent.CY)
            findRows (CX, CY, recent);

        const float place = clampUnit (relativeX) * (float) (curveSamples - 1);
        const int sample = (int) place;
        const float fraction = place - (float) sample;

        if (sample != recent.sample)
            mixRows (sample, recent);

        return (1.0f - fraction) * recent.mixed + fraction * recent.mixedNext;
    }

    /** Height of a segment at x; 0.5 outside it. Width and height are the caller's: whoever plays a segment works
        them out once, and an editable segment keeps its own. */
    float get_Y_01_from_X_01_DATA (float x, const PAXE_SHAPE_SEGMENT_Store& s, float width, float height,
                                   Recent& recent) const noexcept
    {
        constexpr float narrow = 0.0001f; // below this a division by the width gets too coarse for a straight line
        constexpr float straight = 0.0001f;

        if (s.X1 == s.X2)
            return s.Y2;

        if (! (x >= s.X1 && x <= s.X2))
            return 0.5f;

        if (s.Y1 == s.Y2)
            return s.Y1;

        if (s.X1 == s.Y1 && s.X2 == s.Y2 && s.CX == s.CY)
            return x;

        const float relativeX = clampUnit ((x - s.X1) / width);

        if (s.X2 - s.X1 > narrow && std::abs (s.CX - s.CY) < straight)
            return s.Y1 * (1.0f - relativeX) + s.Y2 * relativeX;

        return heightAt (relativeX, s.CX, s.CY, recent) * height + s.Y1;
    }

    float get_Y_01_from_X_01_DATA (float x, const PAXE_SHAPE_SEGMENT_Store& s, Recent& recent) const noexcept
    {
        return get_Y_01_from_X_01_DATA (x, s, s.X2 - s.X1, s.Y2 - s.Y1, recent);
    }

private:
    void findRows (float CX, float CY, Recent&) const noexcept;
    static void mixRows (int sample, Recent&) noexcept;

    static constexpr int pairSteps = 16;
    static constexpr int curveSamples = 1024;

    std::vector<float> table; // [CX step][CY step][sample]
};
