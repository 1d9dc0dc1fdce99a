/*
 * Turns drags and wheel steps into a value from 0 to 1 and draws it as a knob. Input goes through
 * move(), which limits the value and hands it to onMove; onRelease follows when a drag or a run of
 * wheel steps ends. The three callbacks are called unchecked, so set them before the first mouse
 * event. The hand's value places the marker, the engine's fills the ring.
 */
#include "editor/sgeditor/panel/PAXE_SG_KNOB.h"

#include "editor/widgets/Look.h"
#include "editor/widgets/WheelSteps.h"

namespace
{
// About 147 pixels of drag cover the whole range.
constexpr float perPixel = 0.0068f;
constexpr float wheelStep = 0.5f, fineWheelStep = 0.05f;
// At this rate a wheel gesture ends about 0.23 seconds after its last step.
constexpr float wheelFadePerSecond = 4.3f;
constexpr float end = 0.75f * juce::MathConstants<float>::pi; // the ring runs from -end to end
} // namespace

void PAXE_SG_KNOB::setValue (float value)
{
    if (! isHeld())
        knob_value = value;
    if (std::exchange (knob_shown, value) != value)
        repaint();
}

void PAXE_SG_KNOB::setAccent (juce::Colour c)
{
    if (std::exchange (accent, c) != c)
        repaint();
}

void PAXE_SG_KNOB::move (float value)
{
    knob_value = juce::jlimit (0.0f, 1.0f, value);
    repaint();
    onMove (knob_value);
}

bool PAXE_SG_KNOB::hitTest (int x, int y)
{
    return getLocalBounds().toFloat().getCentre().getDistanceFrom ({ (float) x, (float) y })
           < 0.5f * (float) getHeight();
}

void PAXE_SG_KNOB::mouseEnter (const juce::MouseEvent&) { onHover (true); }

void PAXE_SG_KNOB::mouseExit (const juce::MouseEvent&)
{
    onHover (false);
    // Zeroing the level as it is read keeps advance() from releasing the same gesture again.
    if (std::exchange (wheel_activity, 0.0f) > 0.0f)
        onRelease (knob_value);
}

void PAXE_SG_KNOB::mouseDown (const juce::MouseEvent& e)
{
    // A press takes over from a wheel gesture still running: advance() finds 0 and stops without
    // onRelease, and mouseUp() makes the one release.
    wheel_activity = 0.0f;
    dragging = true;
    press_value = knob_value;
    press_screen_position = e.source.getScreenPosition();
    if (hide_pointer_on_drag)
        e.source.enableUnboundedMouseMovement (true);
}

/** At either end the way back begins at once, however far the hand went beyond. */
void PAXE_SG_KNOB::mouseDrag (const juce::MouseEvent& e)
{
    const auto way = perPixel * (float) -e.getDistanceFromDragStartY();
    const auto value = juce::jlimit (0.0f, 1.0f, press_value + way);
    // Moves the anchor so that the limit lies under the hand. Pressed at 0.9 and dragged up 50
    // pixels, way is 0.34 and the anchor becomes 0.66; 10 pixels back then give 0.932 at once.
    if (value == 0.0f || value == 1.0f)
        press_value = value - way;
    move (value);
}

void PAXE_SG_KNOB::mouseUp (const juce::MouseEvent& e)
{
    if (hide_pointer_on_drag)
    {
        e.source.enableUnboundedMouseMovement (false);
        juce::Desktop::setMousePosition (press_screen_position.roundToInt());
    }
    dragging = false;
    onRelease (knob_value);
}

void PAXE_SG_KNOB::mouseDoubleClick (const juce::MouseEvent&) { move (0.0f); }

void PAXE_SG_KNOB::mouseWheelMove (const juce::MouseEvent& e, const juce::MouseWheelDetails& wheel)
{
    if (! wheel_enabled || dragging || SpentTurn::goesOn (e))
        return;
    const auto step = wheel.deltaY * (e.mods.isShiftDown() ? fineWheelStep : wheelStep);
    // Comes before move(), so isHeld() is already true while onMove runs.
    wheel_activity = 1.0f;
    animation.start();
    move (knob_value + (wheel.isReversed ? -step : step));
}

bool PAXE_SG_KNOB::advance (float seconds)
{
    if (wheel_activity <= 0.0f)
        return false;
    wheel_activity -= wheelFadePerSecond * seconds;
    if (wheel_activity > 0.0f)
        return true;
    wheel_activity = 0.0f;
    onRelease (knob_value);
    return false;
}

void PAXE_SG_KNOB::paint (juce::Graphics& g)
{
    const auto radius = 0.5f * (float) juce::jmin (getWidth(), getHeight()) - 1.0f;
    const auto centre = getLocalBounds().toFloat().getCentre();
    const auto ring = juce::Rectangle<float> (2.0f * radius, 2.0f * radius).withCentre (centre);
    const auto body = ring.reduced (0.2f * radius);
    // The inner radius as a part of the outer one: at radius 40 the ring is 3.6 pixels thick,
    // which gives 0.91.
    const auto inner = 1.0f - juce::jmax (1.6f, 0.09f * radius) / radius;

    g.setGradientFill (juce::ColourGradient::vertical (juce::Colour (0xff2b3038), body.getY(),
                                                       juce::Colour (0xff14171c), body.getBottom()));
    g.fillEllipse (body);
    g.setColour (juce::Colour (look::line));
    g.drawEllipse (body, 1.0f);

    const auto arc = [&] (float to, juce::Colour colour)
    {
        juce::Path path;
        path.addPieSegment (ring, -end, to, inner);
        g.setColour (colour);
        g.fillPath (path);
    };
    arc (end, juce::Colour (look::line).interpolatedWith (accent, 0.2f));
    arc (-end + 2.0f * end * knob_shown, accent);

    juce::Path pointer;
    const auto width = juce::jmax (2.0f, 0.12f * radius);
    pointer.addRoundedRectangle (-0.5f * width, -0.74f * radius, width, 0.36f * radius, 0.5f * width);
    g.setColour (juce::Colour (look::value));
    // The marker is built upright around the origin, so it has to be rotated before it is moved to
    // the centre. A value of 0.5 gives angle 0, straight up.
    g.fillPath (pointer, juce::AffineTransform::rotation (-end + 2.0f * end * knob_value).translated (centre));
}
