#include "editor/mainview/PAXE_OPENGL_FINAL_FX.h"

#include "editor/widgets/Typeface.h"
#include "tables/KnobRing.h"

#include <cmath>

// What moves with the engine or the pointer, drawn on each paint above the cached picture.

namespace
{
constexpr float pi = juce::MathConstants<float>::pi;

bool canLearn (int kind) { return isKnob (kind) || isButton (kind); }
} // namespace

void PAXE_OPENGL_FINAL_FX::drawOverlays (juce::Graphics& g)
{
    for (int i = 0; i < (int) elements.size(); ++i)
    {
        const auto* e = element (i);
        if (e == nullptr || ! e->visible || ! g.clipRegionIntersects (damageBox (i).getSmallestIntegerContainer()))
            continue;
        if (isKnob (e->kind))
        {
            if (controls[(size_t) i].liveSeconds > 0.0f)
                drawKnob (g, i);
        }
        else if (isShape (e->kind))
        {
            drawValueBar (g, i);
            drawEditHover (g, i);
            drawTrace (g, i);
            drawPlayCursor (g, i);
            drawFollowDots (g, i);
            drawRangeGrip (g, i);
        }
    }
    if (! hover_cell.isEmpty())
    {
        g.setColour (juce::Colours::white.withAlpha (0.1f));
        g.fillRoundedRectangle (hover_cell, 0.004f * (float) getWidth());
    }
    zoom.draw (g);
    drawActivateFlash (g);
    drawSideFlash (g, click_flash, true);
    drawSideFlash (g, hover_flash, false);
    drawMidiLearn (g);
}

//======================================================================================================================
// Shapes

void PAXE_OPENGL_FINAL_FX::drawValueBar (juce::Graphics& g, int position)
{
    const auto& e = *element (position);
    const auto& p = e.guiParams;
    if (! controls[(size_t) position].isActive || p[12] <= 0.0f)
        return;

    const auto box = pixelBox (position);
    const auto curve = bandOf (position).area;
    const auto level = curve.getBottom() - curve.getHeight() * juce::jlimit (0.0f, 1.0f, e.followOut);
    const auto value = (box.getBottom() - level) / juce::jmax (1.0f, box.getHeight());
    const auto width = box.getWidth() * (p[14] + 0.0001f);
    const auto left = box.getX() + (p[15] * 1.4f - 0.2f) * box.getWidth();
    auto from = box.getBottom();
    if (e.props.bipolar && std::abs (value - 0.5f) > 0.001f)
        from = box.getCentreY();
    else if (e.props.bipolar || value <= 0.001f)
        return;
    g.setColour (juce::Colour (e.colours[5])
                     .withAlpha (juce::jmin (1.0f, p[12]) * (controls[(size_t) position].isHeard ? 1.0f : 0.4f)));
    g.fillRoundedRectangle (juce::Rectangle<float>::leftTopRightBottom (left, juce::jmin (from, level), left + width,
                                                                        juce::jmax (from, level)),
                            0.5f * p[13] * width);
}

void PAXE_OPENGL_FINAL_FX::drawEditHover (juce::Graphics& g, int position)
{
    const auto& e = *element (position);
    if (position != edit_hover_element || edit_hover_fade <= 0.0f || ! e.props.allowEdit)
        return;

    const auto box = pixelBox (position);
    const auto fade = edit_hover_fade;
    auto lit = box.toNearestInt();
    if (e.props.dynamics)
        lit = lit.withTrimmedLeft (lit.getWidth() / 2).withHeight (lit.getHeight() / 2);
    g.setColour (juce::Colours::white.withAlpha (0.028f * fade));
    g.fillRect (lit);

    const auto button = menuButtonArea (box, (float) getHeight());
    const auto side = button.getWidth();
    g.setColour (juce::Colours::white.withAlpha (fade * (0.327f + 0.25f * edit_hover_fade_2)));
    g.fillRoundedRectangle (button, 0.07f * side);
    g.setColour (juce::Colours::white.withAlpha (fade * juce::jmin (1.0f, 0.5f + 0.5f * edit_hover_fade_2)));
    for (const auto line : { -0.23f, 0.0f, 0.23f })
    {
        const auto y = button.getCentreY() + line * side;
        g.drawLine (button.getX() + 0.127f * side, y, button.getX() + 0.873f * side, y, 0.1f * side);
    }
}

void PAXE_OPENGL_FINAL_FX::drawRangeGrip (juce::Graphics& g, int position)
{
    const auto group = element (position)->props.visualDst;
    if (! controls[(size_t) position].isActive || group < 0 || group >= (int) rangeLights.size()
        || rangeLink (position).range < 0)
        return;

    const auto hover = rangeLights[(size_t) group].grip, held = rangeLights[(size_t) group].held;
    const auto band = bandOf (position);
    const auto circle = gripCircle (pixelBox (position), band);
    const auto diameter = circle.getWidth();
    const auto line = juce::jmax (1.0f, (hover + 2.0f) * diameter * 0.043f);
    const auto grown = circle.expanded (0.13f * hover * diameter);

    g.setColour (juce::Colours::white.withAlpha (0.45f + 0.55f * hover));
    g.drawEllipse (grown, line);
    if (hover < 1.0f)
    {
        const auto right = pixelBox (position).getRight();
        g.drawLine (grown.getRight() + hover * (right - grown.getRight()), circle.getCentreY(), right,
                    circle.getCentreY(), line);
    }
    if (held > 0.0f)
    {
        g.setColour (juce::Colours::white.withAlpha (std::sqrt (held)));
        g.fillEllipse (circle.reduced (juce::jmin (0.45f, (2.8f - held) * 0.13f) * diameter));
    }

    // Two arrow heads say that it goes up and down.
    const auto arrows = 0.5f * (held + hover);
    if (arrows <= 0.0f)
        return;
    juce::Path heads;
    const auto reach = (0.62f + 0.3f * hover) * diameter, half = 0.2f * diameter;
    for (const auto way : { -1.0f, 1.0f })
        heads.addTriangle (circle.getCentreX() - half, circle.getCentreY() + way * reach, circle.getCentreX() + half,
                           circle.getCentreY() + way * reach, circle.getCentreX(),
                           circle.getCentreY() + way * (reach + half));
    g.setColour (juce::Colours::white.withAlpha (arrows));
    g.fillPath (heads);
}

void PAXE_OPENGL_FINAL_FX::drawTrace (juce::Graphics& g, int position)
{
    if (! trace_enabled || position != visualiser_element || ! trace.isOn() || (! cursor_show && cursor_hold))
        return;

    // In step with the shape: what sounds stands where the shape plays.
    trace.draw (g, pixelBox (position).toNearestInt().getPosition());
}

void PAXE_OPENGL_FINAL_FX::drawPlayCursor (juce::Graphics& g, int position)
{
    const auto& e = *element (position);
    if (! e.props.allowEdit || e.props.noCurveDrawing || ! controls[(size_t) position].isActive)
        return;

    const auto box = pixelBox (position);
    const auto thickness = juce::jmax (1.0f, 2.8f * 0.0007f * box.getWidth());
    const auto& shape = controls[(size_t) position].shape;
    auto start = shape.has_value() ? shape->ST : 0.0f;
    start = juce::jlimit (0.0f, 1.0f, start < 0.0f ? start + 1.0f : start);
    const auto vertical = [&] (float x) { drawPlayLine (g, { box }, x, thickness); };

    if (cursor_show || ! cursor_hold)
    {
        g.setColour (juce::Colour (e.colours[6]));
        if (e.kind == FFX_Element::followShape)
        {
            const auto way = (shape.has_value() ? shape->SP : 1.0f) * e.currentIn;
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

void PAXE_OPENGL_FINAL_FX::drawFollowDots (juce::Graphics& g, int position)
{
    const auto& e = *element (position);
    if (! e.props.allowEdit || e.props.noCurveDrawing || ! show_follow_dots || ! trace_enabled || e.h <= 0.1f
        || ! controls[(size_t) position].isActive || ! cursor_show)
        return;

    const auto box = pixelBox (position);
    const auto line = 0.0007f * box.getWidth();
    const auto curve = bandOf (position).area;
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
        const auto glow =
            juce::jlimit (0.0f, 1.0f, (t.inLevel * t.inLevel - 0.4f) * 1.7f * juce::jlimit (0.25f, 1.0f, 2.0f * e.h));
        if (glow > 0.0f)
        {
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

void PAXE_OPENGL_FINAL_FX::drawActivateFlash (juce::Graphics& g)
{
    if (activate_flash <= 0.0f || panel[24] <= 0.5f)
        return;
    const auto area = [this] (size_t first) {
        return scaledTo ({ panel[first], panel[first + 1], panel[first + 2], panel[first + 3] }, viewSize());
    };

    if (panel[32] > 0.5f)
    {
        const auto inner = area (34);
        g.setColour (panel_colour.withAlpha (juce::jlimit (0.0f, 1.0f, activate_flash * panel[39])));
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
    g.setColour (panel_colour.withAlpha (juce::jlimit (0.0f, 1.0f, activate_flash * panel[31])));
    g.fillRoundedRectangle (area (26).expanded (2.0f), (float) getHeight() * panel[30]);
}

void PAXE_OPENGL_FINAL_FX::drawSideFlash (juce::Graphics& g, const SideFlash& flash, bool clicked)
{
    if (flash.level <= 0.0f)
        return;
    const auto way = flash.left ? -1.0f : 1.0f;
    const auto tip = flash.centre.translated (way * 0.41f * flash.size, 0.0f);
    const auto side = 0.06f * flash.size;
    juce::Path arrow;
    arrow.startNewSubPath (tip.translated (-way * side, -1.4f * side));
    arrow.lineTo (tip);
    arrow.lineTo (tip.translated (-way * side, 1.4f * side));
    g.setColour (juce::Colours::white.withAlpha (clicked ? flash.level : 0.7f * flash.level));
    g.strokePath (arrow, juce::PathStrokeType (juce::jmax (1.3f, 0.03f * flash.size), juce::PathStrokeType::curved,
                                               juce::PathStrokeType::rounded));
}

//======================================================================================================================
// MIDI learn

juce::Path PAXE_OPENGL_FINAL_FX::controlOutline (int position) const
{
    constexpr float roundKnob = 2.2f * knobRing::radius; // just outside the ring, clear of the caption
    const auto& e = *element (position);
    const auto box = pixelBox (position);
    const auto isSwitch = isButton (e.kind) && ButtonGrid (e).numCells() < 2;

    juce::Path outline;
    if (isKnob (e.kind))
        outline.addEllipse (juce::Rectangle<float> (box.getWidth() * roundKnob, box.getWidth() * roundKnob)
                                .withCentre (box.getCentre()));
    else
        outline.addRoundedRectangle (isSwitch ? insetCell (box) : box, (float) getHeight() * 0.01f);
    return outline;
}

void PAXE_OPENGL_FINAL_FX::prepareMidiMask()
{
    if (midi_learn_mask.getBounds() == composite_image.getBounds())
        return;

    // Everything but what can be learned.
    midi_learn_mask =
        juce::Image (juce::Image::SingleChannel, composite_image.getWidth(), composite_image.getHeight(), true);
    {
        juce::Graphics g (midi_learn_mask);
        g.addTransform (juce::AffineTransform::scale (layer_scale));
        g.setColour (juce::Colours::white);
        for (int i = 0; i < (int) elements.size(); ++i)
        {
            const auto* e = element (i);
            if (e == nullptr || ! e->visible || ! canLearn (e->kind))
                continue;
            if (isKnob (e->kind))
            {
                const auto diameter = 2.1f * knobRing::radius * pixelBox (i).getWidth();
                g.fillEllipse (juce::Rectangle<float> (diameter, diameter).withCentre (pixelBox (i).getCentre()));
            }
            else if (e->guiParams[0] < 0.5f)
            {
                for (const auto& cell : get_Button_Sub_Element (*e, ButtonGrid (*e)))
                {
                    const auto box = scaledTo (cell, viewSize());
                    g.fillRoundedRectangle (insetCell (box), e->guiParams[6] * box.getHeight());
                }
            }
        }
    }
    juce::Image::BitmapData pixels (midi_learn_mask, juce::Image::BitmapData::readWrite);
    for (int y = 0; y < pixels.height; ++y)
        for (int x = 0; x < pixels.width; ++x)
        {
            auto* level = pixels.getPixelPointer (x, y);
            *level = (juce::uint8) (255 - *level);
        }
}

void PAXE_OPENGL_FINAL_FX::drawMidiLearn (juce::Graphics& g)
{
    const auto fade = midi_learn_fade;
    if (fade <= 0.0f)
        return;

    const auto height = (float) getHeight();
    const auto armed = element (midi_learn_target) != nullptr;
    const auto pulse = std::abs (std::sin (midi_learn_phase));

    prepareMidiMask();
    {
        juce::Graphics::ScopedSaveState state (g);
        g.setColour (juce::Colours::blue.withAlpha (0.55f * (armed ? pulse : 0.37f * fade)).withSaturation (0.61f));
        g.addTransform (juce::AffineTransform::scale (1.0f / layer_scale));
        g.drawImageAt (midi_learn_mask, 0, 0, true);
    }

    if (const auto* e = element (midi_learn_hover); e != nullptr && e->visible && canLearn (e->kind))
    {
        g.setColour (juce::Colours::white.withAlpha ((juce::uint8) 0xc6));
        g.strokePath (controlOutline (midi_learn_hover), juce::PathStrokeType (height * 0.012f));
    }
    if (armed)
    {
        const auto outline = controlOutline (midi_learn_target);
        g.setColour (juce::Colours::lightblue.withAlpha (0.5f * pulse + 0.37f));
        g.fillPath (outline);
        g.setColour (juce::Colours::white.withAlpha (pulse));
        g.strokePath (outline, juce::PathStrokeType (height * 0.0037f));
        drawMidiSocket (g, pulse);
    }
    drawMidiMap (g);

    if (const auto t = midi_learn_text; t > 0.0f)
    {
        g.setColour (juce::Colours::white.withAlpha (juce::jlimit (0.0f, 1.0f, (1.0f - t) * 3.4f) * t * fade * fade));
        g.setFont (uiFont (height * 0.25f));
        const auto line = [&] (const char* text, float shift)
        {
            g.drawFittedText (juce::translate (text), getLocalBounds().translated (0, (int) (height * shift)),
                              juce::Justification::centred, 2);
        };
        line ("MIDI LEARN", (t * t - 0.7f) * 0.17f);
        g.setFont (uiFont (height * 0.088f));
        line ("SHIFT = DE-ASSIGN", (t * t + 0.37f) * 0.16f);
    }
}

void PAXE_OPENGL_FINAL_FX::drawMidiMap (juce::Graphics& g)
{
    const auto fade = midi_learn_fade;
    const auto height = (float) getHeight();
    for (const auto& row : midi_map_rows)
    {
        const auto found = std::ranges::find_if (elements, [&row] (const auto& e)
                                                 { return e != nullptr && e->paramSlot == row.host_param_index; });
        if (found == elements.end() || ! (*found)->visible || ! canLearn ((*found)->kind))
            continue;
        const auto position = (int) (found - elements.begin());
        const auto armed = position == midi_learn_target; // it has its own, lighter filling
        if (! armed)
        {
            const auto outline = controlOutline (position);
            g.setColour (juce::Colours::blue.withAlpha (0.7f * fade));
            g.fillPath (outline);
            g.setColour (juce::Colours::white.withAlpha (fade));
            g.strokePath (outline, juce::PathStrokeType (height * 0.0037f));
        }

        const auto label = (row.controller == MIDIMAP_Structure::channelPressure ? "AFT."
                            : row.controller == MIDIMAP_Structure::pitchBend     ? "P.B."
                                                                                 : juce::String (row.controller))
                           + " (" + juce::String (row.channel) + ")";
        g.setColour ((armed ? juce::Colours::black : juce::Colours::white).withAlpha (fade));
        g.setFont (uiFont (juce::jmax (9.0f, height * 0.037f)));
        g.drawText (label, pixelBox (position).expanded (0.2f * (float) getWidth(), 0.2f * height),
                    juce::Justification::centred, false);
    }
}

void PAXE_OPENGL_FINAL_FX::drawMidiSocket (juce::Graphics& g, float alpha)
{
    const auto side = (float) getHeight() * 0.88f;
    const auto diameter = side * (1.0f - 2.0f * 0.208f);
    const auto centre = getLocalBounds().toFloat().getCentre();
    const auto circle = juce::Rectangle<float> (diameter, diameter).withCentre (centre);
    g.setColour (juce::Colours::white.withAlpha (0.16f * alpha)); // the controls stay readable below it
    g.drawEllipse (circle, 0.1f * diameter);
    for (int pin = 0; pin < 5; ++pin)
    {
        const auto at = centre.getPointOnCircumference (0.325f * diameter, 0.5f * pi + 0.25f * pi * (float) pin);
        g.fillEllipse (juce::Rectangle<float> (0.14f * diameter, 0.14f * diameter).withCentre (at));
    }
    const auto keyHeight = 0.0777f * diameter;
    g.fillRect (juce::Rectangle<float> (0.197f * diameter, keyHeight)
                    .withCentre ({ centre.x, circle.getY() + 1.38f * keyHeight }));
}
