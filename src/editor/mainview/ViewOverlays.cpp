/*
 * Draws the moving parts over the cached picture: one pass over the controls in list order, then
 * the marks that belong to the view as a whole. Call order is stacking order, so a later helper
 * covers an earlier one. The helpers for shapes are called without a test in the loop, because
 * those defined here decide for themselves whether they apply and return early if not. They take
 * places from the controls' boxes and levels from the elements at the moment of painting, so a
 * change shows once its area is repainted.
 */
#include "editor/mainview/PAXE_OPENGL_FINAL_FX.h"

#include <cmath>

// What moves with the engine or the pointer, drawn on each paint above the cached picture.

void PAXE_OPENGL_FINAL_FX::drawOverlays (juce::Graphics& g)
{
    for (int i = 0; i < (int) getElements().size(); ++i)
    {
        const auto& e = *controls.at (i);
        // damageBox is also the area repainted for an element elsewhere, so an element whose box
        // misses the clip has nothing to renew in this paint.
        if (! e.visible || ! g.clipRegionIntersects (damageBox (e).getSmallestIntegerContainer()))
            continue;
        // A knob is drawn here only while its turnSeconds is above zero; at zero it is left as the
        // cached picture shows it.
        if (isKnob (e.kind) && resting[(size_t) i].turnSeconds > 0.0f)
            drawKnob (g, e);
        if (! isShape (e.kind))
            continue;
        drawValueBar (g, e);
        hover.drawOnShape (g, e);
        drawTrace (g, e);
        drawPlayCursor (g, e);
        drawFollowDots (g, e);
        ranges.drawGrip (g, e);
    }
    hover.drawCell (g);
    zoom.draw (g);
    drawActivateFlash (g);
    knobs.drawArrows (g);
    midiLearn.draw (g);
}

//======================================================================================================================
// Shapes

void PAXE_OPENGL_FINAL_FX::drawValueBar (juce::Graphics& g, const FFX_Element& e)
{
    const auto& p = e.guiParams;
    if (! e.isActive || p[12] <= 0.0f)
        return;

    const auto box = controls.boxOf (e);
    // The level is found inside the curve's band but measured against the whole box. With a box
    // from 0 to 100 and a band from 10 to 90, a followOut of 0.5 gives level 50 and value 0.5,
    // while a followOut of 0 gives level 90 and value 0.1, so the bar still reaches up to the
    // band.
    const auto curve = controls.bandOf (e).area;
    const auto level = curve.getBottom() - curve.getHeight() * juce::jlimit (0.0f, 1.0f, e.followOut);
    const auto value = (box.getBottom() - level) / juce::jmax (1.0f, box.getHeight());
    const auto width = box.getWidth() * (p[14] + 0.0001f);
    // The left edge may lie outside the box: a p[15] of 0 puts it 0.2 widths before the box, 0.5
    // puts it at the middle, and 1 puts it 0.2 widths past the right edge.
    const auto left = box.getX() + (p[15] * 1.4f - 0.2f) * box.getWidth();
    auto from = box.getBottom();
    // A bipolar bar grows from the centre line, any other from the bottom. Within 0.001 of its own
    // origin a bar has no height worth drawing, which is what the second branch catches for both
    // sorts.
    if (e.props.bipolar && std::abs (value - 0.5f) > 0.001f)
        from = box.getCentreY();
    else if (e.props.bipolar || value <= 0.001f)
        return;
    g.setColour (juce::Colour (e.colours[5]).withAlpha (juce::jmin (1.0f, p[12]) * (e.isHeard ? 1.0f : 0.4f)));
    // A bipolar level can lie on either side of the centre, so the two ends are sorted to keep the
    // top above the bottom.
    g.fillRoundedRectangle (juce::Rectangle<float>::leftTopRightBottom (left, juce::jmin (from, level), left + width,
                                                                        juce::jmax (from, level)),
                            0.5f * p[13] * width);
}

void PAXE_OPENGL_FINAL_FX::drawTrace (juce::Graphics& g, const FFX_Element& e)
{
    // Only the one shape chosen as visualiser_element carries the trace. While cursor_hold is set,
    // the trace also needs cursor_show, the same rule that drawPlayCursor applies to its moving
    // line.
    if (! trace_enabled || &e != controls.at (visualiser_element) || ! trace.isOn() || (! cursor_show && cursor_hold))
        return;

    // In step with the shape: what sounds stands where the shape plays.
    trace.draw (g, controls.boxOf (e).toNearestInt().getPosition());
}

void PAXE_OPENGL_FINAL_FX::drawPlayCursor (juce::Graphics& g, const FFX_Element& e)
{
    if (! e.props.allowEdit || e.props.noCurveDrawing || ! e.isActive)
        return;

    const auto box = controls.boxOf (e);
    const auto thickness = juce::jmax (1.0f, 2.8f * 0.0007f * box.getWidth());
    const auto& shape = e.shape;
    auto start = shape != nullptr ? shape->ST : 0.0f;
    // A negative start counts back from the right end, so -0.25 stands at 0.75.
    start = juce::jlimit (0.0f, 1.0f, start < 0.0f ? start + 1.0f : start);
    const auto vertical = [&] (float x) { drawPlayLine (g, { box }, x, thickness); };

    if (cursor_show || ! cursor_hold)
    {
        g.setColour (juce::Colour (e.colours[6]));
        if (e.kind == FFX_Element::followShape)
        {
            const auto way = (shape != nullptr ? shape->SP : 1.0f) * e.currentIn;
            // The position wraps round the box: a currentIn of 0.75 times an SP of 2 gives 1.5 and
            // is drawn at 0.5. At a currentIn of 1 with an SP of 1 the fraction would fall to 0
            // and throw the line back to the left edge, so a finished shape that starts at 0 is
            // held at the right edge.
            vertical (e.currentIn >= 1.0f && start == 0.0f ? 1.0f : way - std::floor (way));
            const auto y = box.getBottom() - juce::jlimit (0.0f, 1.0f, e.currentOut) * box.getHeight();
            g.drawLine (box.getX(), y, box.getRight(), y, thickness);
        }
        else
        {
            vertical (juce::jlimit (0.0f, 1.0f, e.currentIn));
        }
    }
    // The start line does not depend on the cursor flags: it stays while the moving line is
    // hidden, and is left out only at 0, where it would lie on the box's edge.
    if (start != 0.0f)
    {
        g.setColour (juce::Colours::orange.withAlpha ((juce::uint8) 0xa3));
        vertical (start);
    }
}

void PAXE_OPENGL_FINAL_FX::drawFollowDots (juce::Graphics& g, const FFX_Element& e)
{
    if (! e.props.allowEdit || e.props.noCurveDrawing || ! preferences[preference::glowingPoint] || ! trace_enabled
        || e.h <= 0.1f || ! e.isActive || ! cursor_show)
        return;

    const auto box = controls.boxOf (e);
    const auto line = 0.0007f * box.getWidth();
    const auto curve = controls.bandOf (e).area;
    const auto dot = [&] (float x, float y, float level)
    {
        // Across, the dot uses the whole box; upwards it uses the curve's band, with y counted
        // from the bottom, so that it sits on the curve.
        const juce::Point at (box.getX() + x * box.getWidth(), curve.getY() + (1.0f - y) * curve.getHeight());
        // In a box 600 wide, line is 0.42, so level 1 gives about 3.2 pixels and level 0 would
        // give 1.6, which the lower limit raises to 3.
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
        const auto glow =
            juce::jlimit (0.0f, 1.0f, (t.inLevel * t.inLevel - 0.4f) * 1.7f * juce::jlimit (0.25f, 1.0f, 2.0f * e.h));
        if (glow > 0.0f)
        {
            // Half the height serves in both directions, which centres the image as long as it is
            // square.
            const auto half = 0.5f * (float) dot_image.getHeight();
            g.setOpacity (glow);
            g.drawImageAt (dot_image, (int) (at.x - half), (int) (at.y - half));
        }
    }
    if (t.outLevel > 0.0f)
        dot (t.outX, t.outY, t.outLevel);
}

//======================================================================================================================
// Answers to a touch

const FFX_Element* PAXE_OPENGL_FINAL_FX::flashingPanel() const
{
    // Null once the flash has faded, so a caller must test the result before reading the panel's
    // parameters.
    const auto isPanel = [] (const FFX_Element& e) { return isButton (e.kind) && e.guiParams[24] > 0.5f; };
    return activate_flash > 0.0f ? controls.at (controls.find (isPanel)) : nullptr;
}

void PAXE_OPENGL_FINAL_FX::drawActivateFlash (juce::Graphics& g)
{
    const auto* element = flashingPanel();
    if (element == nullptr)
        return;
    const auto& panel = element->guiParams;
    const auto panel_colour = juce::Colour (element->colours[10]);
    // Takes four parameters in a row from the given index, so area (26) uses 26 to 29 and area
    // (34) uses 34 to 37.
    const auto area = [&] (size_t first) {
        return scaledTo ({ panel[first], panel[first + 1], panel[first + 2], panel[first + 3] },
                         controls.getViewSize());
    };

    if (panel[32] > 0.5f)
    {
        const auto inner = area (34);
        g.setColour (panel_colour.withAlpha (juce::jlimit (0.0f, 1.0f, activate_flash * panel[39])));
        // Above 0.09 the inner part is a circle whose diameter is the mean of the two sides, 50
        // for an area of 40 by 60. Below that it is a rectangle with corners of at most about a
        // quarter of its height.
        if (panel[38] > 0.09f)
        {
            const auto diameter = 0.5f * (inner.getWidth() + inner.getHeight());
            g.fillEllipse (juce::Rectangle<float> (diameter, diameter).withCentre (inner.getCentre()));
        }
        else
        {
            g.fillRoundedRectangle (inner, inner.getHeight() * 2.8f * panel[38]);
        }
    }
    // The outer area is filled after the inner one, so its colour also tints the inner part. The
    // product is limited because the panel's factor may lift it above 1.
    g.setColour (panel_colour.withAlpha (juce::jlimit (0.0f, 1.0f, activate_flash * panel[31])));
    g.fillRoundedRectangle (area (26).expanded (2.0f), (float) getHeight() * panel[30]);
}
