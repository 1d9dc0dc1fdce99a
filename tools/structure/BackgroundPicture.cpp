/*
 * Paints the still part of the main view in layers: ground, plates, the column at the left, then a
 * body for each control. Sizes come from two sources: a node's box is in shares of the picture,
 * while margins, corners and lines are in pixels of the table's view and pass through px(). Since
 * both grow with the picture's width, one table gives the same layout at any size. The shapes set
 * the columns: each gets a plate over nearly the full height, and the left column ends before the
 * leftmost.
 */
#include "BackgroundPicture.h"

#include "editor/widgets/Look.h"
#include "tables/GridCells.h"
#include "tables/KnobRing.h"
#include "tables/SoundWay.h"

namespace
{
using Kind = StructureTable::Kind;
using Node = StructureTable::Node;

constexpr std::uint32_t knobBody = 0xff1a1e25;

/** Draws the view at any size; `px` turns lengths of the table's view into pixels of the picture. */
class Picture
{
public:
    // Keeps a reference to the table, which therefore has to outlive the object. The height
    // follows from the width: 2000 pixels at a proportion of 2 give 1000.
    Picture (const StructureTable& t, int width, juce::Typeface::Ptr face)
        : table (t)
        , typeface (std::move (face))
        , image (juce::Image::RGB, width, juce::roundToInt (static_cast<float> (width) / t.proportion()), true)
        , g (image)
    {
    }

    // Later layers cover earlier ones, so all plates must be there before the first control is
    // drawn.
    juce::Image draw()
    {
        g.fillAll (juce::Colour (look::ground));
        // Starts at the right edge, so that any shape lies further left; without shapes the left
        // column takes nearly the whole width.
        auto firstColumn = viewWidth();
        for (const auto& node : table.nodes)
            if (node.kind == Kind::shape)
            {
                // Everything below a shape works on the same thing.
                const auto screen = boxOf (node);
                drawPlate (screen.getX() - plateMargin(), screen.getRight() + plateMargin());
                firstColumn = std::min (firstColumn, screen.getX() - plateMargin());
            }
        // Leaves a gap of one margin. In the table's pixels, a shape at 100 has its plate from
        // 93.5, and the column ends at 87.
        drawPath (firstColumn - plateMargin());

        for (const auto& node : table.nodes)
        {
            // There is no default, so a compiler can warn when a new kind is missing here. The
            // last three kinds draw nothing.
            switch (node.kind)
            {
                case Kind::knob:
                case Kind::centred: drawKnob (node); break;
                case Kind::toggle: drawSwitch (boxOf (node)); break;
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
    // One factor serves both directions, so circles stay round. With a table 1000 wide and a
    // picture of 2000, 4 pixels become 8.
    float px (float pixels) const { return pixels * viewWidth() / table.width; }
    float hairline() const { return px (1.0f); }
    float plateMargin() const { return px (6.5f); }

    Box boxOf (const Node& node) const
    {
        return { node.x * viewWidth(), node.y * viewHeight(), node.w * viewWidth(), node.h * viewHeight() };
    }

    // The accent's own alpha is replaced, so callers can set theirs from a known start.
    static juce::Colour accentOf (const StructureTable::Group& group)
    {
        return juce::Colour (group.accent).withAlpha (1.0f);
    }
    juce::Colour accentOf (const Node& node) const { return accentOf (table.groupOf (node)); }

    // Leaves 4 pixels of the table's view free at the top and at the bottom.
    void drawPlate (float left, float right)
    {
        const auto plate = Box (left, px (4.0f), right - left, viewHeight() - px (8.0f));
        g.setColour (juce::Colour (look::panel));
        g.fillRoundedRectangle (plate, px (look::panelCorner));
    }

    /** The column at the left edge. Its right part belongs to the arc. */
    void drawPath (float right)
    {
        const auto left = 0.5f * plateMargin();
        drawPlate (left, right);

        const auto text = Box (px (soundWay::textWidth), px (soundWay::textHeight));
        g.setFont (juce::Font (typeface).withHeight (text.getHeight()));
        for (std::size_t i = 0; i < table.path.size(); ++i)
        {
            const auto& step = table.path[i];
            const juce::Point centre (px (soundWay::centre), px (static_cast<float> (step.middle)));
            // A step that can be switched is painted weaker, at 0.55 and not 0.9.
            const auto strength = table.switchOf (step) != nullptr ? 0.55f : 0.9f; // the view lights it up
            g.setColour (accentOf (table.groups[static_cast<std::size_t> (step.group)]).withAlpha (strength));
            g.drawText (juce::String (step.caption), text.withCentre (centre), juce::Justification::centred, false);
            // Arrows stand halfway between two steps: middles at 40 and 80 put one at 60. The
            // first step has none before it.
            if (i > 0)
                drawArrow ({ centre.x, 0.5f * (centre.y + px (static_cast<float> (table.path[i - 1].middle))) });
        }
    }

    // Points downwards, 7 pixels wide and 3.5 high, with its tip just below the given place.
    void drawArrow (juce::Point<float> at)
    {
        juce::Path arrow;
        arrow.startNewSubPath (at.translated (px (-3.5f), px (-2.0f)));
        arrow.lineTo (at.translated (0.0f, px (1.5f)));
        arrow.lineTo (at.translated (px (3.5f), px (-2.0f)));
        g.setColour (juce::Colour (look::line).brighter (0.5f));
        g.strokePath (arrow,
                      juce::PathStrokeType (px (1.3f), juce::PathStrokeType::curved, juce::PathStrokeType::rounded));
    }

    void drawScreen (const Node& shape)
    {
        const auto screen = boxOf (shape);
        g.setColour (juce::Colour (look::ground).darker (0.35f));
        g.fillRect (screen);
        g.setColour (accentOf (shape).withAlpha (0.22f));
        // The frame is drawn inside the widened box, so it lies around the screen and takes
        // nothing from its area.
        g.drawRect (screen.expanded (hairline()), hairline());
    }

    void drawKnob (const Node& knob)
    {
        const auto box = boxOf (knob);
        // The size comes from the width alone. The ring is centred in the box, so a box that isn't
        // square still gets a circle.
        const auto radius = box.getWidth() * knobRing::radius;
        const auto ring = Box (2.0f * radius, 2.0f * radius).withCentre (box.getCentre());

        // The body has 83 % of the ring's radius.
        const auto body = ring.reduced (radius * 0.17f);
        g.setGradientFill (juce::ColourGradient::vertical (juce::Colour (knobBody).brighter (0.12f), body.getY(),
                                                           juce::Colour (knobBody).darker (0.3f), body.getBottom()));
        g.fillEllipse (body);
        g.setColour (juce::Colour (look::line).brighter (0.1f));
        g.drawEllipse (body, hairline());

        // Angles count clockwise from the top. The track runs 135 degrees to either side, 270 in
        // all, and leaves a quarter open at the bottom.
        constexpr auto end = juce::MathConstants<float>::pi * 0.75f;
        juce::Path track;
        // The last argument is the size of the hole as a share of the ring.
        track.addPieSegment (ring, -end, end, knobRing::inner (knob.h));
        g.setColour (juce::Colour (look::line).interpolatedWith (accentOf (knob), 0.18f));
        g.fillPath (track);
    }

    void drawSwitch (Box box)
    {
        box = box.reduced (box.getWidth() * cellInset, box.getHeight() * cellInset);
        g.setColour (juce::Colour (look::button));
        g.fillRoundedRectangle (box, px (look::buttonCorner));
        g.setColour (juce::Colour (look::line));
        // A stroke lies half on each side of its path, so the path moves in by half a line to keep
        // the outer edge on that of the button.
        g.drawRoundedRectangle (box.reduced (hairline() * 0.5f), px (look::buttonCorner), hairline());
    }

    // Draws the field alone; the cells are left to the view.
    void drawGrid (const Node& grid)
    {
        g.setColour (juce::Colour (look::field));
        g.fillRoundedRectangle (boxOf (grid), px (look::fieldCorner));
    }

    const StructureTable& table;
    juce::Typeface::Ptr typeface;
    // Must be declared before the graphics context, which is built on it.
    juce::Image image;
    juce::Graphics g;
};
} // namespace

// The picture object lives for this call; the image it returns shares its pixels by reference
// count and outlives it.
juce::Image makeBackgroundPicture (const StructureTable& table, int width, juce::Typeface::Ptr typeface)
{
    return Picture (table, width, std::move (typeface)).draw();
}
