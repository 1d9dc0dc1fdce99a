/*
 * Draws the marks that a playing shape shows: a bar up to its present value, lines for position
 * and start, and dots with a glow. The draw methods read levels from the FFX_Element and places
 * from Controls, and return early when the element or the settings rule a mark out. Only the glow
 * image is kept between calls; drawPoints has prepareGlow build it.
 */
#include "editor/mainview/PlayMarks.h"

#include "editor/ShapeDrawing.h"

#include <cmath>

void PlayMarks::drawBar (juce::Graphics& g, const FFX_Element& e) const
{
    const auto& p = e.guiParams;
    if (! e.isActive || p[controlSetting::barAlpha] <= 0.0f)
        return;

    const auto box = controls.boxOf (e);
    const auto curve = controls.bandOf (e).area;
    const auto level = curve.getBottom() - curve.getHeight() * juce::jlimit (0.0f, 1.0f, e.followOut);
    // The level is placed within the band but judged against the whole box: with the band in the
    // upper half, a followOut of 0 gives 0.5 here.
    const auto value = (box.getBottom() - level) / juce::jmax (1.0f, box.getHeight());
    const auto width = box.getWidth() * (p[controlSetting::barWidth] + 0.0001f);
    const auto left = box.getX() + (p[controlSetting::barPlace] * 1.4f - 0.2f) * box.getWidth();
    // A bipolar bar grows up or down from the centre, any other from the bottom. Within 0.001 of
    // that start nothing is drawn.
    auto from = box.getBottom();
    if (e.props.bipolar && std::abs (value - 0.5f) > 0.001f)
        from = box.getCentreY();
    else if (e.props.bipolar || value <= 0.001f)
        return;
    g.setColour (juce::Colour (e.colours[controlColour::bar])
                     .withAlpha (juce::jmin (1.0f, p[controlSetting::barAlpha]) * (e.isHeard ? 1.0f : 0.4f)));
    g.fillRoundedRectangle (juce::Rectangle<float>::leftTopRightBottom (left, juce::jmin (from, level), left + width,
                                                                        juce::jmax (from, level)),
                            0.5f * p[controlSetting::barCorner] * width);
}

void PlayMarks::drawCursor (juce::Graphics& g, const FFX_Element& e) const
{
    if (! e.props.allowEdit || e.props.noCurveDrawing || ! e.isActive)
        return;

    const auto box = controls.boxOf (e);
    const auto thickness = juce::jmax (1.0f, 2.8f * 0.0007f * box.getWidth());
    auto start = e.shape != nullptr ? e.shape->ST : 0.0f;
    // A negative ST wraps by one, so -0.25 lands at 0.75; the limit catches what is still outside
    // 0 to 1.
    start = juce::jlimit (0.0f, 1.0f, start < 0.0f ? start + 1.0f : start);
    const auto vertical = [&] (float x) { drawPlayLine (g, { box }, x, thickness); };

    if (transport.isMoving())
    {
        g.setColour (juce::Colour (e.colours[controlColour::moving]));
        if (e.kind == FFX_Element::followShape)
        {
            const auto way = (e.shape != nullptr ? e.shape->SP : 1.0f) * e.currentIn;
            // Only the fraction places the line: SP 2 and currentIn 0.75 give 1.5, drawn at 0.5.
            // With a start of 0, a finished pass stays at the right edge, where a whole product
            // would throw it back to the left.
            vertical (e.currentIn >= 1.0f && start == 0.0f ? 1.0f : way - std::floor (way));
            const auto y = box.getBottom() - juce::jlimit (0.0f, 1.0f, e.currentOut) * box.getHeight();
            g.drawLine (box.getX(), y, box.getRight(), y, thickness);
        }
        else
        {
            vertical (juce::jlimit (0.0f, 1.0f, e.currentIn));
        }
    }
    if (start != 0.0f)
    {
        g.setColour (juce::Colours::orange.withAlpha ((juce::uint8) 0xa3));
        vertical (start);
    }
}

void PlayMarks::drawPoints (juce::Graphics& g, const FFX_Element& e)
{
    if (! e.props.allowEdit || e.props.noCurveDrawing || ! preferences[preference::glowingPoint]
        || ! transport.isProcessing || ! transport.isPlaying || e.h <= 0.1f || ! e.isActive)
        return;

    const auto box = controls.boxOf (e);
    const auto line = 0.0007f * box.getWidth();
    const auto curve = controls.bandOf (e).area;
    const auto dot = [&] (float x, float y, float level)
    {
        const juce::Point at (box.getX() + x * box.getWidth(), curve.getY() + (1.0f - y) * curve.getHeight());
        const auto diameter = juce::jmax (3.0f, (4.0f * level + 3.7f) * line);
        g.setColour (juce::Colours::white);
        g.fillEllipse (juce::Rectangle<float> (diameter, diameter).withCentre (at));
        return at;
    };

    juce::Graphics::ScopedSaveState state (g);
    g.reduceClipRegion (box.getSmallestIntegerContainer()); // where the next repaint takes the glow away again
    const auto& t = e.trail;
    if (t.inLevel > 0.0f)
    {
        const auto at = dot (t.inX, t.inY, t.inLevel);
        // Weak points get no glow: it begins at a level of about 0.63, and at level 1 with h from
        // 0.5 up it is full (0.6 * 1.7 = 1.02, limited to 1).
        const auto light =
            juce::jlimit (0.0f, 1.0f, (t.inLevel * t.inLevel - 0.4f) * 1.7f * juce::jlimit (0.25f, 1.0f, 2.0f * e.h));
        if (light > 0.0f)
        {
            prepareGlow();
            const auto half = 0.5f * (float) glow.getHeight();
            g.setOpacity (light);
            g.drawImageAt (glow, (int) (at.x - half), (int) (at.y - half));
        }
    }
    if (t.outLevel > 0.0f)
        dot (t.outX, t.outY, t.outLevel);
}

/** White in the middle, nothing at the corners. */
void PlayMarks::prepareGlow()
{
    const auto height = (int) controls.getViewSize().y;
    const auto side = juce::jmax (1, preferences[preference::halfGlow] ? height / 2 : height);
    if (glow.getHeight() == side)
        return;
    glow = juce::Image (juce::Image::ARGB, side, side, true);
    juce::Image::BitmapData pixels (glow, juce::Image::BitmapData::writeOnly);
    const auto middle = 0.5f * (float) side;
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x)
        {
            const auto dx = ((float) x - middle) / middle, dy = ((float) y - middle) / middle;
            // Halving the sum makes the distance 1 at a corner, where alpha reaches 0; at 0.1 it
            // is about 0.08. The floor of 0.0001 below avoids dividing by zero in the very middle.
            const auto distance = std::sqrt (0.5f * (dx * dx + dy * dy));
            const auto alpha = juce::jlimit (0.0f, 1.0f, (1.7f / juce::jmax (0.0001f, distance) - 1.7f) * 0.0055f);
            pixels.setPixelColour (x, y, juce::Colours::white.withAlpha (alpha));
        }
}
