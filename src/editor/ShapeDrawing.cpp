#include "editor/ShapeDrawing.h"

#include <cmath>
#include <ranges>

juce::Range<float> ShapeArea::drawn (const juce::Graphics& g, float reach) const
{
    constexpr float slack = 0.0001f; // takes in points on the edges
    const auto clip = g.getClipBounds().toFloat().expanded (reach, 0.0f);
    return juce::Range<float> (place (clip.getTopLeft()).x, place (clip.getTopRight()).x)
        .getIntersectionWith (visible.expanded (slack));
}

std::optional<juce::Range<float>> differenceOf (const PAXE_SHAPE_Store& a, const PAXE_SHAPE_Store& b)
{
    const auto [firstA, firstB] = std::ranges::mismatch (a.segments, b.segments);
    const auto hasA = firstA != a.segments.end(), hasB = firstB != b.segments.end();
    if (a.LI != b.LI || a.ST != b.ST || hasA != hasB)
        return juce::Range (0.0f, 1.0f);
    if (! hasA)
        return std::nullopt;
    const auto backA = std::views::reverse (a.segments), backB = std::views::reverse (b.segments);
    const auto [lastA, lastB] = std::ranges::mismatch (backA, backB);
    if (lastA == backA.end() || lastB == backB.end())
        return juce::Range (0.0f, 1.0f);
    return juce::Range (juce::jmin (firstA->X1, firstB->X1), juce::jmax (lastA->X2, lastB->X2));
}

ShapePaths::ShapePaths (const PAXE_SHAPE_Store& shape, const ShapeArea& to, juce::Range<float> within)
{
    constexpr float narrow = 0.5f; // pixels; of narrower segments in one place one sees only how far they reach
    const auto placeOf = [] (float x) { return static_cast<int> (std::floor (x / narrow)); };
    struct Crowd
    {
        juce::Point<float> first, last;
        juce::Range<float> y;
    };
    std::optional<Crowd> crowd;

    const auto lineTo = [this] (juce::Point<float> place)
    {
        for (auto* path : { &curve, &filled })
            if (path->getCurrentPosition() != place)
                path->lineTo (place);
    };
    const auto drawCrowd = [&]
    {
        if (! crowd)
            return;
        const auto [first, last, y] = *std::exchange (crowd, std::nullopt);
        if (std::abs (last.y - first.y) == y.getLength()) // it only rises or falls
        {
            lineTo (first);
            return lineTo (last);
        }
        const auto x = 0.5f * (first.x + last.x);
        const auto goesDown = placeOf (x) % 2 == 0; // neighbours meet at the same end
        lineTo ({ x, goesDown ? y.getStart() : y.getEnd() });
        lineTo ({ x, goesDown ? y.getEnd() : y.getStart() });
    };
    const auto addToCrowd = [&] (juce::Point<float> place)
    {
        if (crowd && placeOf (place.x) != placeOf (crowd->first.x))
            drawCrowd();
        if (! crowd)
            crowd = { place, place, { place.y, place.y } };
        crowd->last = place;
        crowd->y = crowd->y.getUnionWith (place.y);
    };
    const PAXE_SHAPE_SEGMENT_Store* previous = nullptr;
    const auto end = [&]
    {
        if (previous == nullptr)
            return;
        drawCrowd();
        filled.lineTo (to.pixelX (previous->X2), to.area.getBottom());
        filled.closeSubPath();
    };

    for (const auto& s : shape.segments)
    {
        if ((s.X1 == s.X2 && s.Y1 == s.Y2) || s.X2 < within.getStart() || s.X1 > within.getEnd())
            continue;
        const auto from = to.pixel (s.X1, s.Y1), until = to.pixel (s.X2, s.Y2);
        if (previous == nullptr || previous->X2 != s.X1)
        {
            end();
            curve.startNewSubPath (from);
            filled.startNewSubPath (from.x, to.area.getBottom());
        }
        previous = &s;
        if (until.x - from.x < narrow)
        {
            addToCrowd (from);
            addToCrowd (until);
            continue;
        }
        drawCrowd();
        lineTo (from);
        if (s.CX == s.CY)
        {
            lineTo (until);
            continue;
        }
        const auto handle = to.pixel (s.X1 + (s.X2 - s.X1) * s.CX, s.Y1 + (s.Y2 - s.Y1) * s.CY);
        for (auto* path : { &curve, &filled })
            path->cubicTo (handle, handle, until);
    }
    end();
}

void drawShape (juce::Graphics& g, const ShapePaths& paths, const ShapeArea& to, const ShapeColours& colours,
                float line)
{
    g.setGradientFill (
        juce::ColourGradient::vertical (colours.top, to.area.getY(), colours.bottom, to.area.getBottom()));
    g.fillPath (paths.filled);
    g.setColour (colours.line);
    g.strokePath (paths.curve,
                  juce::PathStrokeType (line, juce::PathStrokeType::curved, juce::PathStrokeType::rounded));
}

void drawShapeGrid (juce::Graphics& g, const ShapeArea& to, int gridX, int gridY, juce::Colour colour, float line)
{
    const auto& area = to.area;
    g.setColour (colour);
    for (int k = 0; k <= gridX && gridX > 0; ++k)
        if (const auto x = (float) k / (float) gridX; x >= to.visible.getStart() && x <= to.visible.getEnd())
            g.drawLine (to.pixelX (x), area.getY(), to.pixelX (x), area.getBottom(), line);
    for (int k = 0; k <= gridY && gridY > 0; ++k)
    {
        const auto y = to.pixelY ((float) k / (float) gridY);
        g.drawLine (area.getX(), y, area.getRight(), y, line);
    }
}

void drawPlayLine (juce::Graphics& g, const ShapeArea& to, float x, float line)
{
    g.drawLine (to.pixelX (x), to.area.getY(), to.pixelX (x), to.area.getBottom(), line);
}

//======================================================================================================================

void SoundTrace::setSize (int width, int height)
{
    image = width > 0 && height > 0 ? juce::Image (juce::Image::ARGB, width, height, true) : juce::Image();
    pen = {};
    lastStart = -1.0f;
}

bool SoundTrace::begin (const Stretch& stretch, int points)
{
    if (! image.isValid() || stretch.perPixel <= 0)
        return false;

    const auto width = image.getWidth();
    const auto length = (float) points / (float) stretch.perPixel;
    const auto first = (int) stretch.start + 1;
    const auto last = (int) stretch.start + (int) length + 2 + (length < 1.0f ? 1 : 0);
    image.clear ({ first, 0, juce::jmin (last, width) - first, image.getHeight() });
    if (last > width)
        image.clear ({ 0, 0, last - width, image.getHeight() });

    if (std::abs (stretch.start - lastStart) <= 0.001f)
        return false;
    lastStart = stretch.start;
    const auto isFresh = ! pen[0].has_value() && ! pen[1].has_value();
    return ! isFresh || length <= 0.1f * (float) width;
}

void SoundTrace::moveTo (size_t which, juce::Point<float> to)
{
    if (auto& from = pen[which];
        from.has_value() && to.x > from->x && to.x - from->x < 0.05f * (float) image.getWidth())
        lines.addLineSegment ({ *from, to }, 0.0f);
    pen[which] = to;
}

void SoundTrace::addPoint (float x, float main, float second, bool isStereo)
{
    const auto height = (float) image.getHeight();
    const auto at = [&] (float middle, float reach, float value)
    { return juce::Point (x, height * (middle + reach * juce::jlimit (-1.0f, 1.0f, value))); };
    if (! isStereo)
        return moveTo (0, at (0.5f, 0.5f, 0.5f * (main + second)));
    moveTo (0, at (0.75f, 0.25f, second));
    moveTo (1, at (0.25f, 0.25f, main));
}

void SoundTrace::finish (const Stretch& stretch, juce::Colour colour)
{
    juce::Graphics g (image);
    g.setColour (colour.withMultipliedAlpha (0.2f));
    g.strokePath (lines, juce::PathStrokeType (stretch.thickness + 2.0f));
    g.setColour (colour.withMultipliedAlpha (0.6f));
    g.strokePath (lines, juce::PathStrokeType (juce::jmax (0.7f, stretch.thickness)));
    lines.clear();
}

void SoundTrace::draw (juce::Graphics& g, juce::Point<int> topLeft) const
{
    g.setOpacity (1.0f);
    g.drawImageAt (image, topLeft.x, topLeft.y);
}
