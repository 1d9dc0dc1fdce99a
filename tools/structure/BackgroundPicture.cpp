#include "BackgroundPicture.h"

#include "Palette.h"
#include "tables/GridCells.h"
#include "units/UnitText.h"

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
        for (const auto& node : table.nodes)
            if (node.kind == Kind::shape)
                drawPlate (node);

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

    Box boxOf (const Node& node) const
    {
        return { node.x * viewWidth(), node.y * viewHeight(), node.w * viewWidth(), node.h * viewHeight() };
    }

    juce::Colour accentOf (const Node& node) const
    {
        return juce::Colour (palette::opaque | table.groupOf (node).accent);
    }

    /** The column that belongs to a shape: everything below it works on the same thing. */
    void drawPlate (const Node& shape)
    {
        const auto margin = viewWidth() * 0.0065f;
        const auto screen = boxOf (shape);
        const auto plate = Box (screen.getX() - margin, viewHeight() * 0.012f, screen.getWidth() + 2.0f * margin,
                                viewHeight() * 0.976f);
        const auto corner = viewHeight() * 0.02f;

        g.setColour (juce::Colour (palette::plate));
        g.fillRoundedRectangle (plate, corner);
        g.setColour (juce::Colour (palette::line));
        g.drawRoundedRectangle (plate.reduced (hairline() * 0.5f), corner, hairline());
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
        const auto radius = box.getWidth() * look::knobRadius;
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
        track.addPieSegment (ring, -end, end, look::knobRing (knob.h));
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
        const auto cells = gridCells ({ box.getX(), box.getY(), box.getWidth(), box.getHeight() }, grid.columns,
                                      grid.rows, grid.extra);

        for (size_t i = 0; i < cells.size(); ++i)
        {
            const Box cell (cells[i].x, cells[i].y, cells[i].w, cells[i].h);
            drawCell (cell);

            juce::String text;
            UNIT_get_LABEL (true, text, grid.unit, static_cast<float> (i) / static_cast<float> (cells.size() - 1));
            g.setColour (juce::Colour (palette::caption).withAlpha (0.8f));
            g.setFont (
                juce::Font (typeface).withHeight (cell.getHeight() * 0.95f * look::cellText (grid.cellHeight())));
            g.drawFittedText (text, cell.reduced (cell.getWidth() * 0.06f, 0.0f).toNearestInt(),
                              juce::Justification::centred, 1, 0.6f);
        }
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
