#include "editor/ShapeDrawing.h"

#include <cmath>

ShapePaths::ShapePaths (const PAXE_SHAPE_Store& shape, const ShapeArea& to)
{
    const auto bottom = to.area.getBottom();
    const PAXE_SHAPE_SEGMENT_Store* previous = nullptr;
    for (const auto& s : shape.segments)
    {
        if ((s.X1 == s.X2 && s.Y1 == s.Y2) || s.X2 < to.visible.getStart() || s.X1 > to.visible.getEnd())
            continue;
        const auto start = to.pixel (s.X1, s.Y1), end = to.pixel (s.X2, s.Y2);
        const auto handle = to.pixel (s.X1 + (s.X2 - s.X1) * s.CX, s.Y1 + (s.Y2 - s.Y1) * s.CY);

        filled.startNewSubPath (start);
        filled.cubicTo (handle, handle, end);
        filled.lineTo (end.x, bottom);
        filled.lineTo (start.x, bottom);
        filled.closeSubPath();

        const auto joined = previous != nullptr && previous->X2 == s.X1;
        if (! joined)
            curve.startNewSubPath (start);
        else if (previous->Y2 != s.Y1)
            curve.lineTo (start);
        curve.cubicTo (handle, handle, end);
        previous = &s;
    }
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
