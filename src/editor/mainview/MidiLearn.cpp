/*
 * Runs the mode that binds controllers to controls, and paints it over the view. A press arms a
 * control and posts the wish; set later brings a new map, which disarms the control once its
 * parameter is in it. The fades and the pulse move in advance, and draw layers veil, highlighted
 * control, waiting control, map labels and title from them. Positions refer to the current list,
 * so forget has to drop them when that changes.
 */
#include "editor/mainview/MidiLearn.h"

#include "editor/widgets/Animation.h"
#include "editor/widgets/Typeface.h"
#include "tables/KnobRing.h"

#include <cmath>

namespace
{
constexpr float pi = juce::MathConstants<float>::pi;

bool canLearn (const FFX_Element& e) { return e.visible && (isKnob (e.kind) || isButton (e.kind)); }
} // namespace

void MidiLearn::set (bool learning, MidiMap next)
{
    map = std::move (next);
    // Only a real change of mode resets the positions and the title. A fresh map during learning
    // leaves the waiting control armed, unless the map now holds its parameter.
    if (std::exchange (isLearning, learning) != learning)
    {
        armed = hovered = -1;
        textFade = learning ? 1.0f : 0.0f;
    }
    // What was learned no longer waits, so that the next click has it learn anew.
    if (const auto* e = controls.at (armed);
        e != nullptr && std::ranges::find (map, e->paramSlot, &MIDIMAP_Structure::host_param_index) != map.end())
        armed = -1;
    view.repaint();
}

void MidiLearn::hover (int position)
{
    if (isLearning && std::exchange (hovered, position) != position)
        view.repaint();
}

void MidiLearn::press (int position, juce::ModifierKeys keys)
{
    const auto& e = *controls.at (position);
    // A negative slot leaves no parameter to bind. A right click is ignored on buttons but counts
    // on knobs.
    if (! canLearn (e) || (isButton (e.kind) && keys.isPopupMenu()) || e.paramSlot < 0)
        return;

    // With an empty map there is nothing to clear, so Alt then falls through to an ordinary press.
    if (keys.isAltDown() && ! map.empty())
        return dialogs.question (
            juce::translate ("Confirm Clearing All MIDI Learned Controls?"),
            juce::translate ("Click OK to proceed with removing current MIDI learning assignments."),
            [this] (bool ok)
            {
                if (ok)
                    outbox.post ({ .id = command::clearMidiMappings });
            });

    using How = midiMessage::EditMidiBinding::How;
    // Pressing control 5 arms it with learn; pressing it again sends leave and disarms it. With
    // Shift it is remove, whether or not the control was waiting.
    const auto how = keys.isShiftDown() ? How::remove : armed == position ? How::leave : How::learn;
    armed = how == How::learn ? position : -1;
    phase = 0.0f;
    outbox.post (named (midiMessage::EditMidiBinding{ e.paramSlot, how }));
    view.repaint();
}

void MidiLearn::advance (float s)
{
    // anyMoved takes both results as arguments, so both fades move on in each pass; joined by ||
    // the second would stand still while the first moved. An armed control pulses and needs a
    // repaint even when the fades rest.
    if (anyMoved (follow (fade, isLearning, 3.7f, s), follow (textFade, false, 0.37f, s)) || armed >= 0)
        view.repaint();
    phase = std::fmod (phase + 3.7f * s, juce::MathConstants<float>::twoPi);
}

/** Covers all but what can learn. */
juce::Path MidiLearn::veil() const
{
    juce::Path path;
    // Even-odd filling turns the shapes added inside the rectangle into holes.
    path.setUsingNonZeroWinding (false);
    path.addRectangle (view.getLocalBounds());
    for (const auto& e : controls.getList())
    {
        if (canLearn (*e) && isKnob (e->kind))
        {
            const auto diameter = 2.1f * knobRing::radius * controls.boxOf (*e).getWidth();
            path.addEllipse (juce::Rectangle<float> (diameter, diameter).withCentre (controls.boxOf (*e).getCentre()));
        }
        else if (canLearn (*e) && e->guiParams[controlSetting::isBare] < 0.5f)
        {
            for (const auto& cell : controls.cellsOf (*e))
                path.addRoundedRectangle (insetCell (cell),
                                          e->guiParams[controlSetting::cellCorner] * cell.getHeight());
        }
    }
    return path;
}

void MidiLearn::draw (juce::Graphics& g) const
{
    if (fade <= 0.0f)
        return;

    const auto height = controls.getViewSize().y;
    const auto* waiting = controls.at (armed);
    const auto pulse = std::abs (std::sin (phase));

    // Without a waiting control the veil rests at 0.55 * 0.37, about 0.2; with one it swings
    // between 0 and 0.55.
    g.setColour (
        juce::Colours::blue.withAlpha (0.55f * (waiting != nullptr ? pulse : 0.37f * fade)).withSaturation (0.61f));
    g.fillPath (veil());
    if (const auto* e = controls.at (hovered); e != nullptr && canLearn (*e))
    {
        g.setColour (juce::Colours::white.withAlpha ((juce::uint8) 0xc6));
        g.strokePath (controls.outlineOf (*e), juce::PathStrokeType (height * 0.012f));
    }
    if (waiting != nullptr)
    {
        const auto outline = controls.outlineOf (*waiting);
        g.setColour (juce::Colours::lightblue.withAlpha (0.5f * pulse + 0.37f));
        g.fillPath (outline);
        g.setColour (juce::Colours::white.withAlpha (pulse));
        g.strokePath (outline, juce::PathStrokeType (height * 0.0037f));
        drawSocket (g, pulse);
    }
    drawMap (g);

    if (const auto t = textFade; t > 0.0f)
    {
        // t runs from 1 to 0. The title comes in until t is about 0.7, where the clamped factor
        // reaches 1, and then goes out with t: at 0.5 its alpha is 0.5 under a full fade.
        g.setColour (juce::Colours::white.withAlpha (juce::jlimit (0.0f, 1.0f, (1.0f - t) * 3.4f) * t * fade * fade));
        g.setFont (uiFont (height * 0.25f));
        const auto line = [&] (const char* text, float shift)
        {
            g.drawFittedText (juce::translate (text), view.getLocalBounds().translated (0, (int) (height * shift)),
                              juce::Justification::centred, 2);
        };
        // As t falls the line glides up, from 0.05 of the height below the centre to 0.12 above
        // it.
        line ("MIDI LEARN", (t * t - 0.7f) * 0.17f);
        g.setFont (uiFont (height * 0.088f));
        line ("SHIFT = DE-ASSIGN", (t * t + 0.37f) * 0.16f);
    }
}

void MidiLearn::drawMap (juce::Graphics& g) const
{
    const auto height = controls.getViewSize().y;
    for (const auto& row : map)
    {
        const auto position =
            controls.find ([&row] (const FFX_Element& e) { return e.paramSlot == row.host_param_index; });
        const auto* e = controls.at (position);
        if (e == nullptr || ! canLearn (*e))
            continue;
        const auto isWaiting = position == armed; // it has its own, lighter filling
        if (! isWaiting)
        {
            const auto outline = controls.outlineOf (*e);
            g.setColour (juce::Colours::blue.withAlpha (0.7f * fade));
            g.fillPath (outline);
            g.setColour (juce::Colours::white.withAlpha (fade));
            g.strokePath (outline, juce::PathStrokeType (height * 0.0037f));
        }

        // Pressure and pitch bend share the controller field as special values, so they are told
        // apart before a number is printed. Controller 74 with channel 1 reads "74 (1)".
        const auto label = (row.controller == MIDIMAP_Structure::channelPressure ? "AFT."
                            : row.controller == MIDIMAP_Structure::pitchBend     ? "P.B."
                                                                                 : juce::String (row.controller))
                           + " (" + juce::String (row.channel) + ")";
        g.setColour ((isWaiting ? juce::Colours::black : juce::Colours::white).withAlpha (fade));
        g.setFont (uiFont (juce::jmax (9.0f, height * 0.037f)));
        g.drawText (label, controls.boxOf (*e).expanded (0.2f * controls.getViewSize().x, 0.2f * height),
                    juce::Justification::centred, false);
    }
}

void MidiLearn::drawSocket (juce::Graphics& g, float alpha) const
{
    const auto side = controls.getViewSize().y * 0.88f;
    const auto diameter = side * (1.0f - 2.0f * 0.208f);
    const auto centre = controls.getViewSize() * 0.5f;
    const auto circle = juce::Rectangle<float> (diameter, diameter).withCentre (centre);
    g.setColour (juce::Colours::white.withAlpha (0.16f * alpha)); // the controls stay readable below it
    g.drawEllipse (circle, 0.1f * diameter);
    for (int pin = 0; pin < 5; ++pin)
    {
        // Angles count clockwise from the top, so the five pins run from the right through the
        // bottom to the left in steps of 45 degrees, opposite the key.
        const auto at = centre.getPointOnCircumference (0.325f * diameter, 0.5f * pi + 0.25f * pi * (float) pin);
        g.fillEllipse (juce::Rectangle<float> (0.14f * diameter, 0.14f * diameter).withCentre (at));
    }
    const auto keyHeight = 0.0777f * diameter;
    g.fillRect (juce::Rectangle<float> (0.197f * diameter, keyHeight)
                    .withCentre ({ centre.x, circle.getY() + 1.38f * keyHeight }));
}
