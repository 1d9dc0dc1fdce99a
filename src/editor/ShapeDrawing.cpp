/*
 * Draws shapes with their grids and play lines, and the trace of sound behind them. drawShape
 * joins neighbouring segments into one path until a gap comes, then paints that path as glow, fill
 * and line; above manySegments it uses PenTrace, which works out the pen's upper and lower edge
 * column by column. SoundTrace keeps an image between calls: setSize makes it, add runs begin,
 * addPoint and finish in that order, and draw copies it out.
 */
#include "editor/ShapeDrawing.h"

#include <cmath>

// Widened sideways before it is converted, so that a segment beside the clip whose glow reaches in
// still counts.
juce::Range<float> ShapeArea::drawn (const juce::Graphics& g, float reach) const
{
    const auto clip = g.getClipBounds().toFloat().expanded (reach, 0.0f);
    return { place (clip.getTopLeft()).x, place (clip.getTopRight()).x };
}

//======================================================================================================================

namespace
{
/** Of a line that never goes back. Its bounds are rounded. */
juce::Range<float> endsOf (const juce::Path& line)
{
    juce::Path::Iterator first (line);
    first.next();
    return { first.x1, line.getCurrentPosition().x };
}

/** What a round pen leaves on a line that never goes back: one stretch in each column, however often the line turns.
    With hundreds of turns that fills many times quicker than the framework's outline of it, and looks the same. */
class PenTrace
{
public:
    /** `within` keeps out what lies far beside a zoomed view. */
    PenTrace (const juce::Path& line, float width, juce::Range<float> within)
        : ends (endsOf (line).getIntersectionWith (within))
    {
        // Cutting off the fraction keeps the reach within the radius, so the square root below
        // never gets a negative number. A pen 2 pixels wide has radius 1 and reaches 8 columns to
        // each side.
        const auto radius = 0.5f * width;
        const auto reach = static_cast<int> (radius / column);
        const auto from = columnOf (ends.getStart()), until = columnOf (ends.getEnd());
        // Twice the reach at either end: the trace is one reach wider than the line, and each of
        // its columns looks one reach further. The outermost columns stay at beyond, which loses
        // to any real height.
        const auto left = from - 2 * reach;
        const auto count = static_cast<size_t> (until + 2 * reach + 1 - left);

        std::vector<float> highest (count, beyond), lowest (count, -beyond); // of the line itself
        // A straight piece is highest and lowest at the edges of a column or at its own ends, so
        // nothing in between is missed. An upright piece takes y1 from the left edge and y2 from
        // the right one, and never gets to the division.
        for (juce::PathFlatteningIterator l (line); l.next();)
            for (auto c = juce::jmax (from, columnOf (l.x1)); c <= juce::jmin (until, columnOf (l.x2)); ++c)
                for (const auto edge : { c, c + 1 })
                {
                    const auto x = column * static_cast<float> (edge);
                    const auto y = x <= l.x1   ? l.y1
                                   : x >= l.x2 ? l.y2
                                               : l.y1 + (x - l.x1) / (l.x2 - l.x1) * (l.y2 - l.y1);
                    const auto i = static_cast<size_t> (c - left);
                    highest[i] = juce::jmin (highest[i], y);
                    lowest[i] = juce::jmax (lowest[i], y);
                }

        first = left + reach;
        top.assign (count - 2 * static_cast<size_t> (reach), beyond);
        bottom.assign (top.size(), -beyond);
        // Each column takes the furthest that a circle centred on a column within reach covers.
        // With radius 1, a centre half a pixel aside adds about 0.87. Screen y grows downwards, so
        // the upper edge is the minimum.
        for (int aside = -reach; aside <= reach; ++aside)
        {
            const auto x = column * static_cast<float> (aside);
            const auto height = std::sqrt (radius * radius - x * x);
            const auto *high = &highest[static_cast<size_t> (reach + aside)],
                       *low = &lowest[static_cast<size_t> (reach + aside)];
            for (size_t i = 0; i < top.size(); ++i)
            {
                top[i] = juce::jmin (top[i], high[i] - height);
                bottom[i] = juce::jmax (bottom[i], low[i] + height);
            }
        }
    }

    juce::Path outline() const
    {
        juce::Path path;
        path.startNewSubPath (middleOf (0), bottom.front());
        for (size_t i = 0; i < top.size(); ++i)
            path.lineTo (middleOf (i), top[i]);
        for (auto i = bottom.size(); i-- > 0;)
            path.lineTo (middleOf (i), bottom[i]);
        path.closeSubPath();
        return path;
    }

    /** What lies between it and a floor. */
    juce::Path under (float floor) const
    {
        constexpr float overlap = 1.0f; // pixels, so that no ground shines through in between
        juce::Path path;
        path.startNewSubPath (ends.getStart(), floor);
        // Columns that only the pen's round ends reach are held at the line's own ends, so the
        // fill does not stick out beside it.
        for (size_t i = 0; i < bottom.size(); ++i)
            path.lineTo (ends.clipValue (middleOf (i)), bottom[i] - overlap);
        path.lineTo (ends.getEnd(), floor);
        path.closeSubPath();
        return path;
    }

private:
    static constexpr float column = 0.125f; // pixels
    static constexpr float beyond = 1.0e6f; // of any picture

    static int columnOf (float x) { return static_cast<int> (std::floor (x / column)); }
    float middleOf (size_t i) const { return column * (static_cast<float> (first) + static_cast<float> (i) + 0.5f); }

    const juce::Range<float> ends;
    int first; // column that the pen reaches
    std::vector<float> top, bottom;
};

juce::Path under (const juce::Path& line, float floor)
{
    const auto ends = endsOf (line);
    auto path = line;
    path.lineTo (ends.getEnd(), floor);
    path.lineTo (ends.getStart(), floor);
    path.closeSubPath();
    return path;
}
} // namespace

void drawShape (juce::Graphics& g, const PAXE_SHAPE_Store& shape, const ShapeArea& to, const ShapeColours& colours,
                float width)
{
    // Goes by the whole shape, not by the part in view, so zooming does not switch the way of
    // drawing.
    const auto isDense = shape.segments.size() > manySegments; // then a trace is quicker
    const auto floor = to.area.getBottom(), glowWidth = ShapeColours::glowWidth * width;

    const auto shown = g.getClipBounds().toFloat().expanded (glowWidth, 0.0f).getHorizontalRange();
    juce::Path line; // as far as it has no gap
    const auto stroke = [&] (float thickness, juce::PathStrokeType::EndCapStyle ends)
    {
        if (isDense)
            g.fillPath (PenTrace (line, thickness, shown).outline());
        else
            g.strokePath (line, { thickness, juce::PathStrokeType::curved, ends });
    };
    // Paints the run gathered so far and empties it. The order matters, as each layer may cover
    // the one before.
    const auto draw = [&]
    {
        if (line.isEmpty())
            return;
        if (! colours.glow.isTransparent())
        {
            g.setColour (colours.glow);
            stroke (glowWidth, juce::PathStrokeType::butt);
        }
        g.setGradientFill (juce::ColourGradient::vertical (colours.top, to.area.getY(), colours.bottom, floor));
        g.fillPath (isDense ? PenTrace (line, width, shown).under (floor) : under (line, floor));
        g.setColour (colours.line);
        stroke (width, juce::PathStrokeType::rounded);
        line.clear();
    };

    const PAXE_SHAPE_SEGMENT_Store* previous = nullptr;
    const auto drawn = to.drawn (g, glowWidth);
    for (const auto& s : shape.segments)
    {
        if ((s.X1 == s.X2 && s.Y1 == s.Y2) || s.X2 < drawn.getStart() || s.X1 > drawn.getEnd())
            continue;
        const auto start = to.pixel (s.X1, s.Y1), end = to.pixel (s.X2, s.Y2);
        // Only an exactly equal x joins two segments. If y alone differs, as in a drop from 1 to 0
        // at x = 0.5, an upright line links them.
        if (previous == nullptr || previous->X2 != s.X1)
        {
            draw();
            line.startNewSubPath (start);
        }
        else if (previous->Y2 != s.Y1)
            line.lineTo (start);
        previous = &s;
        // CX and CY are fractions of the segment's box: from X1 = 0.2 to X2 = 0.6, CX = 0.25 puts
        // the handle at x = 0.3. If they are equal, it lies on the straight line between the ends.
        const auto handle = to.pixel (s.X1 + (s.X2 - s.X1) * s.CX, s.Y1 + (s.Y2 - s.Y1) * s.CY);
        if (s.CX == s.CY) // straight
            line.lineTo (end);
        else
            line.cubicTo (handle, handle, end);
    }
    draw();
}

void drawShapeGrid (juce::Graphics& g, const ShapeArea& to, int gridX, int gridY, juce::Colour colour, float line)
{
    const auto& area = to.area;
    g.setColour (colour);
    // gridX = 4 gives five lines, from 0 to 1. The test for gridX > 0 keeps k = 0 from dividing by
    // zero. Only x can be zoomed, so only these lines are checked against the visible part.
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
    // Without this the first new point could be joined to a place in the old picture. A lastStart
    // of -1 lets a stretch at column 0 count as new.
    pen = {};
    lastStart = -1.0f;
}

bool SoundTrace::begin (const Stretch& stretch, int points)
{
    if (! image.isValid() || stretch.perPixel <= 0)
        return false;

    const auto width = image.getWidth();
    const auto length = (float) points / (float) stretch.perPixel;
    // Clears ahead of the sound but spares the column where the stretch starts, which may hold the
    // end of the last one. From 10.5, 8 points at 4 per pixel clear columns 11 to 13. This happens
    // even if the stretch is then refused.
    const auto first = (int) stretch.start + 1;
    const auto last = (int) stretch.start + (int) length + 2 + (length < 1.0f ? 1 : 0);
    image.clear ({ first, 0, juce::jmin (last, width) - first, image.getHeight() });
    if (last > width)
        image.clear ({ 0, 0, last - width, image.getHeight() });

    if (std::abs (stretch.start - lastStart) <= 0.001f)
        return false;
    lastStart = stretch.start;
    // While no pen is down, a stretch longer than a tenth of the width is refused. The pens stay
    // empty then, so the next one meets the same test.
    const auto isFresh = ! pen[0].has_value() && ! pen[1].has_value();
    return ! isFresh || length <= 0.1f * (float) width;
}

void SoundTrace::moveTo (size_t which, juce::Point<float> to)
{
    // A step to the left, or of a twentieth of the width or more, only moves the pen; a line there
    // would cut across the picture.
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
    // Mono puts the average over the full height. In stereo main has the upper half: at height 100
    // it runs from 0 for -1 to 50 for 1, and second from 50 to 100.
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
    // The pens stay where they are, so the next stretch carries on from the end of this one.
    lines.clear();
}

void SoundTrace::draw (juce::Graphics& g, juce::Point<int> topLeft) const
{
    g.setOpacity (1.0f);
    g.drawImageAt (image, topLeft.x, topLeft.y);
}
