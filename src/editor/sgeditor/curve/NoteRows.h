#pragma once

#include <cmath>

/** The semitones of a shape that moves a pitch: eight octaves over all that the node can put out. RANGE and OFFSET take
    a part of them, so a shape's height means fewer. */
struct NoteRows
{
    static constexpr int count = 96;

    int scale = 0; // a bit for each semitone of the scale; 0: no notes here
    int root = 0;  // 0 to 127: the note in the middle
    float range = 1.0f, offset = 0.5f;

    bool isOn() const { return scale != 0; }

    /** The row that sounds at a height. */
    int rowAt (float y) const
    {
        return static_cast<int> (std::lround ((range * y + (1.0f - range) * offset) * static_cast<float> (count)));
    }

    /** Outside 0..1 when the shape can't reach it. */
    float heightOf (int row) const
    {
        return (static_cast<float> (row) / static_cast<float> (count) - (1.0f - range) * offset) / range;
    }

    bool isRoot (int row) const { return row % 12 == 0; }
    bool isInScale (int row) const { return (scale >> (row % 12) & 1) != 0; }
    int noteOf (int row) const { return root + row - count / 2; }

    bool operator== (const NoteRows&) const = default;
};
