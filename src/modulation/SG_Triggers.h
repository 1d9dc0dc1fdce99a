#pragma once

#include "modulation/SliceContext.h"

/** Tells the other nodes when a playing shape reaches a new segment, grid cell or division of the bar. Belongs to its
    processor. Audio thread. */
class SG_Triggers
{
public:
    /** Bits of a trigger word. Bit 2 and up: the divisions of a bar of 192 ticks. */
    static constexpr std::uint32_t newSegment = 1;
    static constexpr std::uint32_t newCell = 8192;
    static constexpr std::array<int, 11> divisions{ 96, 64, 48, 32, 24, 16, 12, 8, 6, 4, 3 };

    /** Begins a slice: what fell due on its first sample was found one slice early. */
    void begin (const SliceContext&) noexcept;

    struct Place
    {
        float x = 0.0f;        // in the shape
        float bars = 1.0f;     // length of the shape
        int segment = 0;       // at x
        bool tiedEnds = false; // the last segment runs into the first one
        bool isSingle = false; // the shape has one segment
        int cells = 16;
    };
    void at (const SliceContext&, int sample, const Place&) noexcept;

    /** Whether the way from the last place to this one, both in one segment and cycle, reaches nothing new. */
    bool passes (const Place&) noexcept;

private:
    static int tickOf (const Place&) noexcept;
    static int cellOf (const Place&) noexcept;

    std::uint32_t waiting = 0;
    float lastX = 1.0f;
    int lastSegment = -1;
    int lastCell = -1;
    int lastTick = -1;
};
