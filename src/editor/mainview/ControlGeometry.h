#pragma once

#include "chain/FFX_Element.h"
#include "tables/ControlSettings.h"
#include "tables/GridCells.h"

#include <juce_graphics/juce_graphics.h>

#include <vector>

/** Where the parts of a control lie, shared by drawing and mouse. Fractions of the view unless a size is given. */

constexpr bool isKnob (int kind) { return kind >= 17 && kind <= 19; }
constexpr bool isButton (int kind) { return kind == FFX_Element::button; }
constexpr bool isShape (int kind) { return kind == FFX_Element::followShape || kind == FFX_Element::playedShape; }

/** A label's caption: without the sign in front and the marks behind, with its line breaks. Empty: none is drawn. */
juce::String captionOf (const FFX_Element&);

inline juce::Rectangle<float> boxOf (const FFX_Element& e) { return { e.x, e.y, e.w, e.h }; }

/** The box in pixels of a view of this size. */
inline juce::Rectangle<float> scaledTo (juce::Rectangle<float> fractions, juce::Point<float> size)
{
    return { fractions.getX() * size.x, fractions.getY() * size.y, fractions.getWidth() * size.x,
             fractions.getHeight() * size.y };
}

/** A grid of cells, one of which is lit. */
struct ButtonGrid
{
    explicit ButtonGrid (const FFX_Element&);

    int columns, rows;
    int extra; // cells in a row of their own at the bottom
    float marginX, marginY;

    int numCells() const { return columns * rows + extra; }
};

/** A button of one cell. */
inline bool isSwitch (const FFX_Element& e) { return isButton (e.kind) && ButtonGrid (e).numCells() < 2; }

/** The inner boxes of all cells: first the extra row, then the rows from the bottom up, each from left to right. */
std::vector<juce::Rectangle<float>> get_Button_Sub_Element (const FFX_Element&, const ButtonGrid&);

inline juce::Rectangle<float> insetCell (juce::Rectangle<float> r)
{
    return r.reduced (r.getWidth() * cellInset, r.getHeight() * cellInset);
}

/** The part of a shape's box that the shape's range and offset leave it. */
struct ShapeBand
{
    /** `box` in pixels, range and offset 0 to 1: offset 1 puts a narrow band at the top. */
    ShapeBand (juce::Rectangle<float> box, float range, float offset);

    juce::Rectangle<float> area;
    float range, offset;
    bool narrowed;
};
