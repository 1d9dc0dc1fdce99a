#pragma once

#include "modulation/PAXE_SHAPE.h"

/** The stamp of the attack and decay pencils: within one step it rises from 0 to a peak, falls back and rests.

    A plain value; the side panel and the curve editor each have one. Message thread. */
class SHAPE_DRAW_Data
{
public:
    /** One step to stamp, and how. */
    struct Step
    {
        int index = 0;
        int count = 16;                                  // equal steps of the shape
        float level = 1.0f;                              // height of the peak
        std::optional<juce::Point<float>> attackShift{}; // moves a curve pair; (0.5, 0.5) leaves it where it is
        std::optional<juce::Point<float>> decayShift{};
        float repeats = 1.0f;   // stamps side by side in the one step
        float levelStep = 0.0f; // added to the level after each of them
    };

    /** Draws the stamp into a shape that has segments. */
    void Insert_Step (const Step&, PAXE_SHAPE& target, const fast_Bezier&) const;

    PAXE_SHAPE_Store get_store_shape_from_tool() const;

    bool stamp_kind = false; // the peak, not the start of the rise, falls on the start of the step
    float attack_length = 0.0f, decay_length = 1.0f; // in steps; together at most 1, else scaled down to it
    juce::Point<float> attack_curve{ 0.5f, 0.5f }, decay_curve{ 0.5f, 0.5f };
};
