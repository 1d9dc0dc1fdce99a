#pragma once

#include "bus/CommandIds.h"

#include <vector>

/** Where the window shows the sound that a VISUALS slot records. */
struct ScopeArea
{
    int element_index = 0;                        // of the view's control, -1: the shape editor
    int x = 0, y = 0, width = 0, height = 0;      // pixels
    float window_start = 0.0f, window_end = 1.0f; // the stretch of the phase that is shown, 0 to 1

    bool operator== (const ScopeArea&) const = default;

    bool isVisible() const noexcept
    {
        return x >= 0 && y >= 0 && width > 0 && height > 0 && window_start >= 0.0f && window_end > window_start;
    }
};

/** From the window: from now on the sound is recorded for this place. */
struct ScopePlaced
{
    static constexpr int id = command::configureVisualiser;
    ScopeArea area{};
};

/** A stretch of sound for the window's scope. A VISUALS slot fills its own for each slice that recorded something; the
    message to the view carries a copy. */
struct VISUALIZER_for_WTS_Structure
{
    static constexpr int id = command::visualiserData;

    /** The two channels at one column, -1 to 1, upside down as screens are. */
    struct Point
    {
        float main, second;
    };

    static constexpr std::size_t mostPoints = 1499;

    ScopeArea area;
    int stop_index = 0;        // column before the first point, in steps of 1 / per_pixel pixel
    std::vector<Point> points; // oldest first, 1 to mostPoints
    int per_pixel = 1;         // points for each pixel
    float scale_factor = 1.0f; // of the line's width
    float time_factor = 1.0f;  // seconds that the whole phase takes
};
