#pragma once

#include "modulation/fast_Bezier.h"

#include <span>

class PAXE_SHAPE;

/** When the grid is done its shapes get their points at the same places, so that they morph well. */
enum class GridPoints
{
    leave,
    alignNeighbours,
    alignAll
};

/** A shape as it is played, stored in documents and passed between threads: a curve over x 0..1 with values 0..1.

    A plain value; each copy belongs to one thread. The curve editor works on a PAXE_SHAPE instead. */
class PAXE_SHAPE_Store
{
public:
    /** Where a reader's last look-up ended, which makes the next one nearby cheap. Belongs to one thread. */
    struct Cursor
    {
        int segment = 0;
        fast_Bezier::Recent curve;
    };

    PAXE_SHAPE_Store() = default;
    bool operator== (const PAXE_SHAPE_Store&) const = default;
    explicit PAXE_SHAPE_Store (const PAXE_SHAPE&);

    /** The straight line from (0, 0) to (1, 1): what every new shape starts as. */
    static PAXE_SHAPE_Store ramp();

    /** Value at x, which is held within 0..1. Where no segment lies it is 0.5. */
    float get_value_at_X_Position (float x, const fast_Bezier&, Cursor&) const noexcept;
    float get_value_at_X_Position (float x, const fast_Bezier&) const noexcept;

    /** Whether the segment that was read last reaches from one x to the other. */
    bool holds (const Cursor& cursor, float from, float to) const noexcept
    {
        const auto index = static_cast<std::size_t> (cursor.segment);
        return index < segments.size() && segments[index].X1 <= from && to < segments[index].X2;
    }

    /** Replaces each x by the value there. Quick where neighbours lie close together. */
    void get_values (std::span<float> xs, const fast_Bezier&, Cursor&) const noexcept;

    /** The start of every segment, then the end of the last. A shape without segments reads as the ramp. */
    std::vector<juce::Point<float>> get_points_vector() const;

    void push_segment (const PAXE_SHAPE_SEGMENT_Store&);

    /** Appends a segment from the numbers of a document: x times 64, everything else times 100000. Whatever they
        hold, the segment lies within 0..1. */
    void add_segment_abcdef (double X1, double Y1, double CX, double CY, double X2, double Y2);

    /** Reverses the shape in time. */
    void function_FLIP_H();

    /** Draws the shape towards the diagonal: 0 makes it the diagonal itself, 1 leaves it, more exaggerates it. */
    void blend (float amount) noexcept;
    PAXE_SHAPE_Store blended (float amount) const;

    /** A transfer curve for a waveshaper, whose x 0..1 stands for an input of -1..1: this shape, blended and
        repeated by its speed, on the positive side and its point mirror on the negative one. */
    PAXE_SHAPE_Store shaper (float amount) const;

    /** Conversions take over the segments, the loop, the start and the speed; what the grid composer noted stays. The
        shape awaits no other curve then. */
    void update_to_SHAPE (PAXE_SHAPE&) const;
    void update_from_SHAPE (const PAXE_SHAPE&);
    void copy_from_store_keep_ELS (const PAXE_SHAPE_Store&);

    /** Resample the shape: one segment between each two x positions, bent through its value half-way. */
    void chop_on_grid (int cells, const fast_Bezier&);

    /** The same, but segments that span just one cell stay as they are, and so do jumps on a grid line. */
    void chop_on_grid_keep_vertical (int cells, const fast_Bezier&);

    /** The same at the given positions, which rise from 0 to 1. Segments between two of them keep their curve. */
    void chop_on_grid_from_vector (const std::vector<float>& positions, const fast_Bezier&);

    /** Colours of a grid's kinds and of its levels (style, variation, morph), and a number as text for its notes. */
    static juce::Colour MSH_get_colour (int kind, float alpha);
    static juce::Colour MSH_get_level_colour (int level, float alpha);
    static juce::String MSH_hexafull_to_string (int);

    std::vector<PAXE_SHAPE_SEGMENT_Store> segments; // in x order
    bool LI = false;                                // looped: the first and the last point are tied
    float ST = 0.0f;                                // where playback starts
    float SP = 1.0f;                                // speed of playback
    std::array<int, 22> eS{};                       // what the grid composer made it from; [20] is 1 while it does

    // What the grid still has to do to it; in memory only. completeGridShapes does it at once.
    int awaited = 0;                              // number of a composition that will replace the curve, 0: none
    GridPoints awaitedPoints = GridPoints::leave; // with those of the shapes beside it
};
