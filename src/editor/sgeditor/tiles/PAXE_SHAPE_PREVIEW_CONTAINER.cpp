/*
 * Paints one shape as a small rounded picture: ground, grid badge, curve, flash and outline, in
 * that order. The setters compare with what is shown and repaint only on a change, so an owner can
 * pass everything again at each refresh. A flash sets its level to 1 and starts the animation,
 * which fades it through advance() and then stops.
 */
#include "editor/sgeditor/tiles/PAXE_SHAPE_PREVIEW_CONTAINER.h"

#include "editor/widgets/Look.h"

namespace
{
constexpr float corner = 4.0f;
constexpr float lineWidth = 1.4f, lineReach = 2.0f; // pixels

/** What the grid noted in a shape. */
struct GridNotes
{
    // The members are initialised in the order of their declaration, and isEmpty reads the two
    // before it, so it has to stay last. A made shape is never empty. Otherwise four leading zeros
    // are enough at any level, while a first entry that is a multiple of emptyCell, such as 2150,
    // counts only at level 0 or below.
    explicit GridNotes (const std::array<int, 22>& e)
        : isMade (e[20] == 1)
        , level (e[21])
        , isEmpty (! isMade
                   && (std::all_of (e.begin(), e.begin() + 4, [] (int n) { return n == 0; })
                       || (level <= 0 && e[0] % emptyCell == 0)))
    {
    }

    static constexpr int emptyCell = 1075; // a style without a choice
    bool isMade;                           // and the grid goes on with it
    int level;                             // 0 style, 1 variation, 2 morph, 3 all three
    bool isEmpty;
};
} // namespace

void PAXE_SHAPE_PREVIEW_CONTAINER::setShape (const PAXE_SHAPE_Store& shape)
{
    // Has to come before the assignment below, which overwrites the old segments.
    const auto bent = differenceOf (shown_shape.segments, shape.segments);
    const auto isOther = shape.eS != shown_shape.eS || shape.ST != shown_shape.ST || shape.SP != shown_shape.SP;
    shown_shape = shape;
    // drawCurve() shifts the curve by ST, so the changed range lies where it was found only when
    // ST is 0.
    if (isOther || (bent && shape.ST != 0.0f))
        repaint();
    else if (bent)
        repaint (juce::Rectangle<float> (bent->getStart() * body().getWidth(), 0.0f,
                                         bent->getLength() * body().getWidth(), (float) getHeight())
                     .translated (body().getX(), 0.0f)
                     .expanded (lineReach, 0.0f)
                     .getSmallestIntegerContainer());
}

void PAXE_SHAPE_PREVIEW_CONTAINER::setActive (bool isActiveNow)
{
    if (std::exchange (active, isActiveNow) != isActiveNow)
        repaint();
}

void PAXE_SHAPE_PREVIEW_CONTAINER::setAccent (juce::Colour c)
{
    if (std::exchange (accent, c) != c)
        repaint();
}

void PAXE_SHAPE_PREVIEW_CONTAINER::flash (juce::Colour c)
{
    // A flash during another one starts again at full strength, in the new colour.
    flash_colour = c;
    flash_level = 1.0f;
    animate();
}

bool PAXE_SHAPE_PREVIEW_CONTAINER::advance (float seconds)
{
    // Fades out in about two thirds of a second. The step that reaches 0 still counts as moved, so
    // the picture is painted once more without the flash before the timer stops.
    if (! follow (flash_level, false, 1.5f, seconds))
        return false;
    repaint();
    return true;
}

juce::Colour PAXE_SHAPE_PREVIEW_CONTAINER::outline() const { return active ? accent : juce::Colour (look::line); }

void PAXE_SHAPE_PREVIEW_CONTAINER::paint (juce::Graphics& g)
{
    g.setColour (juce::Colour (look::ground));
    g.fillRoundedRectangle (body(), corner);
    {
        // The shifted curve reaches past the body and must be cut at its round corners. The state
        // ends with this block, so the outline is drawn unclipped.
        const juce::Graphics::ScopedSaveState state (g);
        juce::Path clip;
        clip.addRoundedRectangle (body(), corner);
        g.reduceClipRegion (clip);
        drawGridBadge (g);
        drawCurve (g);
    }
    if (flash_level > 0.0f)
    {
        g.setColour (flash_colour.withAlpha (0.5f * flash_level));
        g.fillRoundedRectangle (body(), corner);
    }
    g.setColour (outline());
    g.drawRoundedRectangle (body().reduced (0.25f), corner, active ? 1.6f : 1.0f);
}

/** From where it starts to play, so a shape that starts late comes in two parts. */
void PAXE_SHAPE_PREVIEW_CONTAINER::drawCurve (juce::Graphics& g) const
{
    const auto colour = active ? accent : juce::Colour (look::text);
    const ShapeColours colours{ active ? accent : colour.withAlpha (0.8f), colour.withAlpha (active ? 0.42f : 0.2f),
                                colour.withAlpha (0.06f) };
    // Only the fraction counts, also below zero: 1.25 gives 0.25, and -0.25 gives 0.75.
    const auto start = shown_shape.ST - std::floor (shown_shape.ST);
    const auto room = body().reduced (0.0f, 3.0f).withTrimmedBottom (-1.0f);
    // A start of 0.25 draws one copy a quarter of the width to the left and one three quarters to
    // the right, which together fill the body. At 0 the second would lie wholly outside and is
    // left out.
    for (const auto turn : { 0.0f, 1.0f })
        if (turn == 0.0f || start > 0.0f)
        {
            const ShapeArea area{ room.translated ((turn - start) * room.getWidth(), 0.0f) };
            drawShape (g, shown_shape, area, colours, lineWidth);
        }
}

void PAXE_SHAPE_PREVIEW_CONTAINER::drawGridBadge (juce::Graphics& g) const
{
    const GridNotes notes (shown_shape.eS);
    if (notes.isEmpty || notes.level < 0)
        return;
    const auto height = (float) getHeight();
    const auto hexagon = [&] (float size)
    {
        juce::Path path;
        path.addPolygon (body().getCentre(), 6, 0.5f * size);
        return path;
    };
    if (! notes.isMade)
    {
        g.setColour (PAXE_SHAPE_Store::MSH_get_level_colour (juce::jmin (notes.level, 2), 0.37f));
        g.fillPath (hexagon (0.4f * height));
        return;
    }
    // One ring for each level up to the noted one, each smaller than the last. At a height of 100
    // they measure 60.5, 41.8 and 23.1 across; level 3 adds a dot of 9.7 in the middle.
    for (int i = 0; i <= juce::jmin (notes.level, 3); ++i)
    {
        g.setColour (PAXE_SHAPE_Store::MSH_get_colour (i, active ? 1.0f : 0.5f));
        const auto size = (0.55f - 0.17f * (float) i) * 1.1f * height;
        if (i < 3)
            g.strokePath (hexagon (size), juce::PathStrokeType (juce::jmax (1.0f, 0.055f * height)));
        else
            g.fillEllipse (juce::Rectangle<float> (2.2f * size, 2.2f * size).withCentre (body().getCentre()));
    }
}
