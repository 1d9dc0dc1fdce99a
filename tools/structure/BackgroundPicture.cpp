#include "BackgroundPicture.h"

#include "Palette.h"
#include "tables/GridCells.h"
#include "tables/KnobRing.h"

namespace
{
using Kind = StructureTable::Kind;
using Node = StructureTable::Node;

/** Draws in fractions of the view; lengths that are no widths are fractions of its height. */
class Picture
{
public:
    Picture (const StructureTable& t, int width, juce::Typeface::Ptr face)
        : table (t)
        , typeface (std::move (face))
        , image (juce::Image::RGB, width, juce::roundToInt (static_cast<float> (width) / t.proportion), true)
        , g (image)
    {
    }

    juce::Image draw()
    {
        g.fillAll (juce::Colour (palette::background));
        auto firstColumn = viewWidth();
        for (const auto& node : table.nodes)
            if (node.kind == Kind::shape)
            {
                // Everything below a shape works on the same thing.
                const auto screen = boxOf (node);
                drawPlate (screen.getX() - plateMargin(), screen.getRight() + plateMargin());
                firstColumn = std::min (firstColumn, screen.getX() - plateMargin());
            }
        drawPath (firstColumn - plateMargin());

        for (const auto& node : table.nodes)
        {
            switch (node.kind)
            {
                case Kind::knob:
                case Kind::centred: drawKnob (node); break;
                case Kind::toggle: drawCell (boxOf (node)); break;
                case Kind::grid: drawGrid (node); break;
                case Kind::shape: drawScreen (node); break;
                case Kind::map:
                case Kind::copy:
                case Kind::ramp: break;
            }
        }
        return image;
    }

private:
    using Box = juce::Rectangle<float>;

    float viewWidth() const { return static_cast<float> (image.getWidth()); }
    float viewHeight() const { return static_cast<float> (image.getHeight()); }
    float hairline() const { return viewHeight() * 0.0032f; }
    float plateMargin() const { return viewWidth() * 0.0065f; }

    Box boxOf (const Node& node) const
    {
        return { node.x * viewWidth(), node.y * viewHeight(), node.w * viewWidth(), node.h * viewHeight() };
    }

    static juce::Colour accentOf (const StructureTable::Group& group)
    {
        return juce::Colour (palette::opaque | group.accent);
    }
    juce::Colour accentOf (const Node& node) const { return accentOf (table.groupOf (node)); }

    void drawPlate (float left, float right)
    {
        const auto plate = Box (left, viewHeight() * 0.012f, right - left, viewHeight() * 0.976f);
        const auto corner = viewHeight() * 0.02f;

        g.setColour (juce::Colour (palette::plate));
        g.fillRoundedRectangle (plate, corner);
        g.setColour (juce::Colour (palette::line));
        g.drawRoundedRectangle (plate.reduced (hairline() * 0.5f), corner, hairline());
    }

    /** The column at the left edge. Its right part belongs to the arc. */
    void drawPath (float right)
    {
        const auto left = 0.5f * plateMargin();
        drawPlate (left, right);
        if (table.path.empty())
            return;

        constexpr float textHeight = 0.04f, top = 0.06f;
        const auto centre = viewWidth() * 0.0325f;
        const auto step = (1.0f - 2.0f * top) * viewHeight() / static_cast<float> (table.path.size());
        const auto text = Box (2.0f * (centre - left), textHeight * viewHeight());
        g.setFont (juce::Font (typeface).withHeight (text.getHeight()));

        auto y = top * viewHeight() + 0.5f * step;
        for (const auto& [group, caption] : table.path)
        {
            if (&caption != &table.path.front().second)
            {
                g.setColour (juce::Colour (palette::line).brighter (0.35f));
                g.fillRect (Box (hairline(), step - 1.35f * text.getHeight()).withCentre ({ centre, y - 0.5f * step }));
            }
            g.setColour (accentOf (table.groups[static_cast<std::size_t> (group)]).withAlpha (0.8f));
            g.drawText (juce::String (caption), text.withCentre ({ centre, y }), juce::Justification::centred, false);
            y += step;
        }
    }

    void drawScreen (const Node& shape)
    {
        const auto screen = boxOf (shape);
        g.setColour (juce::Colour (palette::background).darker (0.35f));
        g.fillRect (screen);
        g.setColour (accentOf (shape).withAlpha (0.22f));
        g.drawRect (screen.expanded (hairline()), hairline());
    }

    void drawKnob (const Node& knob)
    {
        const auto box = boxOf (knob);
        const auto radius = box.getWidth() * knobRing::radius;
        const auto ring = Box (2.0f * radius, 2.0f * radius).withCentre (box.getCentre());

        const auto body = ring.reduced (radius * 0.17f);
        g.setGradientFill (juce::ColourGradient::vertical (juce::Colour (palette::body).brighter (0.12f), body.getY(),
                                                           juce::Colour (palette::body).darker (0.3f),
                                                           body.getBottom()));
        g.fillEllipse (body);
        g.setColour (juce::Colour (palette::line).brighter (0.1f));
        g.drawEllipse (body, hairline());

        constexpr auto end = juce::MathConstants<float>::pi * 0.75f;
        juce::Path track;
        track.addPieSegment (ring, -end, end, knobRing::inner (knob.h));
        g.setColour (juce::Colour (palette::line).interpolatedWith (accentOf (knob), 0.18f));
        g.fillPath (track);
    }

    void drawCell (Box cell)
    {
        cell = cell.reduced (cell.getWidth() * cellInset, cell.getHeight() * cellInset);
        const auto corner = cell.getHeight() * look::cellCorner;

        g.setColour (juce::Colour (palette::cell));
        g.fillRoundedRectangle (cell, corner);
        g.setColour (juce::Colour (palette::line));
        g.drawRoundedRectangle (cell.reduced (hairline() * 0.4f), corner, hairline() * 0.8f);
    }

    void drawGrid (const Node& grid)
    {
        const auto box = boxOf (grid);
        for (const auto& cell : gridCells ({ box.getX(), box.getY(), box.getWidth(), box.getHeight() }, grid.columns,
                                           grid.rows, grid.extra))
            drawCell ({ cell.x, cell.y, cell.w, cell.h });
    }

    const StructureTable& table;
    juce::Typeface::Ptr typeface;
    juce::Image image;
    juce::Graphics g;
};
} // namespace

juce::Image makeBackgroundPicture (const StructureTable& table, int width, juce::Typeface::Ptr typeface)
{
    return Picture (table, width, std::move (typeface)).draw();
}
