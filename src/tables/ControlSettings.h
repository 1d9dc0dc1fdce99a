#pragma once

#include <cstddef>

/** How a control looks and answers, beyond its kind: the entries of a node's FFX_PARAM, which the main view has as
    guiParams. Kinds share them. Documents hold them by number: never renumber. */
namespace controlSetting
{
using Entry = std::size_t;

// Knobs
constexpr Entry pointerEnd = 12, pointerStart = 13, pointerWidth = 14; // seen from the middle
constexpr Entry steps = 48;                                            // in hundredths; 1: neutral in its middle
constexpr Entry scaleOn = 52, scaleSize = 53;

// Shapes: the bar of the present value
constexpr Entry barAlpha = 12, barCorner = 13, barWidth = 14, barPlace = 15;

// Switches and grids
constexpr Entry isBare = 0; // no cell lights up
constexpr Entry cellCorner = 6, cellText = 22;
constexpr Entry toggles = 13; // else a switch springs back
constexpr Entry extraCells = 15, columns = 16, rows = 17, marginX = 18, marginY = 19;
constexpr Entry countsTo90 = 20; // cells, else to 9

// The panel that a switch lights up, and what lies inside it. A box takes four entries: x, y, width and height.
constexpr Entry flashes = 24, flashFall = 25, flashBox = 26, flashCorner = 30, flashAlpha = 31;
constexpr Entry flashesInside = 32, insideBox = 34, insideCorner = 38, insideAlpha = 39;
} // namespace controlSetting

/** Its colours: the entries of SG_COLOR_. */
namespace controlColour
{
using Entry = std::size_t;

constexpr Entry cell = 1;   // a lit one
constexpr Entry fill = 3;   // under a shape
constexpr Entry line = 4;   // a shape's curve, a knob's pointer
constexpr Entry bar = 5;    // of a shape's present value
constexpr Entry moving = 6; // where a shape plays, the ring round a knob
constexpr Entry name = 7, value = 8;
constexpr Entry flash = 10;
} // namespace controlColour
