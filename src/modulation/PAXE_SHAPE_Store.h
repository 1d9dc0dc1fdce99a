#pragma once

#include "modulation/fast_Bezier.h"

/** A shape as it is played, stored in documents and passed between threads: a curve over x 0..1 with values 0..1.

    A plain value; each copy belongs to one thread. The curve editor works on a PAXE_SHAPE instead.
*/
class PAXE_SHAPE_Store
{
public:
    /** Where a reader's last look-up ended, which makes the next one nearby cheap. Belongs to one thread. */
    struct Cursor
    {
        int segment = 0;
        fast_Bezier::Recent curve;
    };

    /** The straight line from (0, 0) to (1, 1): what every new shape starts as. */
    static PAXE_SHAPE_Store ramp();

    /** Value at x, which is held within 0..1. Where no segment lies it is 0.5. */
    float get_value_at_X_Position (float x, const fast_Bezier&, Cursor&) const noexcept;
    float get_value_at_X_Position (float x, const fast_Bezier&) const noexcept;

    /** The start of every segment, then the end of the last. A shape without segments reads as the ramp. */
    std::vector<juce::Point<float>> get_points_vector() const;

    void push_segment (const PAXE_SHAPE_SEGMENT_Store&);

    /** Appends a segment from the numbers of a document: x times 64, everything else times 100000. Whatever they
        hold, the segment lies within 0..1. */
    void add_segment_abcdef (double X1, double Y1, double CX, double CY, double X2, double Y2);

    /** Reverses the shape in time. */
    void function_FLIP_H();

    /** A copy drawn towards the diagonal: 0 gives the diagonal itself, 1 this shape, more exaggerates it. */
    PAXE_SHAPE_Store blended (float amount) const;

    /** A transfer curve for a waveshaper, whose x 0..1 stands for an input of -1..1: this shape, blended and
        repeated by its speed, on the positive side and its point mirror on the negative one. */
    PAXE_SHAPE_Store shaper (float amount) const;

    std::vector<PAXE_SHAPE_SEGMENT_Store> segments; // in x order
    bool LI = false;                                // looped: the first and the last point are tied
    float ST = 0.0f;                                // where playback starts
    float SP = 1.0f;                                // speed of playback
    bool isNew = false;                             // a fresh mix that its reader has not taken in yet; not stored
    std::array<int, 22> eS{};                       // what the grid composer made it from; [20] is 1 when it did
};
