/*
 * Turns presses, drags, wheel turns and double clicks on knobs into changes of their values, and
 * keeps the glow and the arrows that go with them. A drag runs through press(), drag() and
 * release(); the wheel has no release, so advance() closes its gesture after a pause. Both send
 * begin before their first set and leave the closing to end(), which may be called at any time.
 * stepAt() decides what a place beside a knob does, for hover() and doubleClick() alike.
 */
#include "editor/mainview/KnobGestures.h"

#include "editor/widgets/Animation.h"
#include "tables/StepIndex.h"

#include <cmath>

using Change = ControlValues::Change;

namespace
{
// The full range takes about 172 pixels, or 10000 with the fine rate.
constexpr float valuePerPixel = 0.0058f;
constexpr float finePerPixel = 0.0001f;
constexpr float sideZone = 0.322f; // of a knob's width from its centre: what lies outside steps the value
constexpr int lockDragPixels = 17; // a shorter way is a click that locks the knob

/** From each rate to the next of those that musicians ask for. -1: stays. */
struct RateRow
{
    int from, left, right;
};
constexpr RateRow rateSteps[]{ { 0, -1, 3 },   { 1, -1, 5 },   { 3, 0, 7 },    { 5, 1, 8 },    { 6, -1, 9 },
                               { 7, 3, 10 },   { 8, 5, 11 },   { 9, 6, -1 },   { 10, 7, 12 },  { 11, 8, 14 },
                               { 12, 10, 16 }, { 13, -1, 18 }, { 14, 11, 20 }, { 15, -1, 22 }, { 16, 12, 24 },
                               { 18, 13, -1 }, { 20, 14, -1 }, { 22, 15, -1 }, { 24, 16, -1 } };

/** The next multiple of `grid` below or above a value. */
float nextMultiple (float value, float grid, bool left)
{
    constexpr float tolerance = 0.001f;
    // With grid 0.25, 0.6 lies at 2.4 and goes to 0.5 or 0.75, while 0.5 lies at 2 and goes to
    // 0.25 or 0.75. The tolerance lets a value a rounding error beside a multiple count as being
    // on it, so a step does not stall there.
    const auto position = value / grid;
    return juce::jlimit (
        0.0f, 1.0f, grid * (left ? std::ceil (position - 1.0f - tolerance) : std::floor (position + 1.0f + tolerance)));
}
} // namespace

void KnobGestures::press (int position, const juce::MouseEvent& e)
{
    const auto& knob = *controls.at (position);
    const auto steps = values.numSteps (knob);
    const auto isFine = steps == 0 && (e.mods.isShiftDown() || e.mods.isPopupMenu());
    const auto hidesPointer = preferences[preference::hideMouseOnDrag] && e.eventComponent->getPeer() != nullptr;
    // Nothing is sent to the values yet: a press without movement stays a click, and begin waits
    // for the first real move in drag().
    held = Drag{ position,    steps, isFine, knob.currentIn, knob.currentIn, e.position, e.source.getScreenPosition(),
                 hidesPointer };
    released = -1;
    phase = 0.0f;
    if (hidesPointer)
        e.source.enableUnboundedMouseMovement (true);
    controls.onRedraw (position, Redraw::value);
}

void KnobGestures::drag (juce::Point<float> p)
{
    if (! held.has_value())
        return;
    if (! held->hasMoved)
    {
        if (juce::roundToInt (p.getDistanceFrom (held->pressed)) <= (locks.isEditing() ? lockDragPixels : 0))
            return;
        held->hasMoved = true;
        // hasMoved marks that begin has gone out, and end() sends its counterpart on that
        // condition alone.
        values.set (held->knob, Change::begin, held->start, held->before);
    }

    const auto way = std::round (p.y - held->pressed.y);
    // With 3 or more steps the speed depends on their number: 5 steps turn three times as fast as
    // a smooth knob, 30 steps half as fast.
    const auto speed =
        held->isFine ? finePerPixel : valuePerPixel * (held->steps < 3 ? 1.0f : 15.0f / (float) held->steps);
    // y grows downwards, so moving up raises the value: from 0.5, 50 pixels up give 0.5 + 50 *
    // 0.0058 = 0.79.
    const auto value = juce::jlimit (0.0f, 1.0f, held->start - way * speed);

    // At the ends the way starts anew, so that turning back answers at once.
    if (value <= 0.0f)
        held->start = way * speed;
    else if (value >= 1.0f)
        held->start = 1.0f + way * speed;
    values.set (held->knob, Change::set, value);
}

void KnobGestures::release (const juce::MouseEvent& e)
{
    if (! held.has_value())
        return;
    // Copied first because end() empties held.
    const auto [position, hasMoved] = std::pair (held->knob, held->hasMoved);
    if (held->hidesPointer)
    {
        e.source.enableUnboundedMouseMovement (false);
        // The pointer was free to run past the screen's edges, so it is put back where the press
        // began.
        juce::Desktop::setMousePosition (held->pressedOnScreen.roundToInt());
    }
    end();

    const auto& knob = *controls.at (position);
    if (hasMoved)
    {
        controls.setValueText (position, nullptr, true);
        values.edited();
    }
    else if (locks.isEditing())
    {
        // While locks are edited a click belongs to them alone, so neither the menu nor the reset
        // below follows.
        return locks.press (position, e.mods);
    }
    else if (e.mods.isPopupMenu())
    {
        menus.openOfKnob (position);
    }
    // Reached after a drag, a plain click and a menu click alike. The drag's gesture is closed by
    // now, so this goes out as a follow change.
    if (knob.props.resetOnRelease)
        values.set (position, Change::follow, knob.defaultValue);
}

void KnobGestures::turnWheel (int position, const juce::MouseWheelDetails& wheel, juce::ModifierKeys keys)
{
    if (! preferences[preference::wheelTurnsKnobs])
        return;
    const auto& knob = *controls.at (position);
    if (! isTurning || turnedKnob != position)
    {
        // Has to come before turnedKnob changes, since end() closes the gesture of the knob named
        // there. It also ends a drag still held.
        end();
        if (std::exchange (turnedKnob, position) != position)
            turnedRest = 0.0f;
        values.set (position, Change::begin, knob.currentIn);
        isTurning = true;
    }
    // At deltaY 1 this is about 0.38 of the range, with SHIFT a tenth of that.
    const auto way = wheel.deltaY * (keys.isShiftDown() ? 0.05f : 0.5f) * 2.3f * 0.333f;
    const auto value = juce::jlimit (0.0f, 1.0f, knob.currentIn + turnedRest + (wheel.isReversed ? -way : way));
    turnFade = 1.0f;
    values.set (position, Change::set, value);
    // Keeps what the knob did not take up. If it stays at 0.5 when set to 0.53, the rest of 0.03
    // is added to the next turn, so small turns add up.
    turnedRest = value - knob.currentIn;
    values.edited();
}

std::optional<float> KnobGestures::stepAt (const FFX_Element& knob, juce::Point<float> at) const
{
    const auto box = controls.boxOf (knob);
    const auto aside = at.x - box.getCentreX();
    // In a box 100 wide the middle 32.2 pixels to either side step nothing. No result means that
    // there is no step here; a result equal to the current value means a step that leads nowhere.
    if (std::abs (aside) <= sideZone * box.getWidth())
        return std::nullopt;

    const auto left = aside < 0.0f;
    const auto value = knob.currentIn;
    const auto& p = knob.props;
    // Twelve indices at a time: 60 goes to 48 or 72, and 120 stops at 127 on the way up.
    if (p.note)
        return (float) juce::jlimit (0, 127, stepIndex (value, 127) + (left ? -12 : 12)) / 127.0f;
    if (p.lfe)
        return nextMultiple (value, 0.25f, left);
    if (p.pitch24)
        return nextMultiple (value, 0.125f, left);
    if (p.pitch1212)
        return nextMultiple (value, 1.0f / 24.0f, left);
    if (p.rate)
    {
        // Index 3 goes left to 0 and right to 7, thus to 7/24. An index without a row, such as 2,
        // keeps its value, as does a -1.
        const auto* row = std::ranges::find (rateSteps, stepIndex (value, 24), &RateRow::from);
        const auto to = row == std::end (rateSteps) ? -1 : left ? row->left : row->right;
        return to >= 0 ? (float) to / 24.0f : value;
    }
    if (const auto* shape = controls.at (controls.morphPartnerOf (knob)))
        return shape->shapeCount > 1 ? nextMultiple (value, 1.0f / (float) (shape->shapeCount - 1), left) : value;
    return std::nullopt;
}

void KnobGestures::hover (int position, juce::Point<float> p)
{
    const auto* knob = controls.at (position);
    const auto step = knob != nullptr ? stepAt (*knob, p) : std::nullopt;
    // No arrow is offered where a step would change nothing. hovered then keeps its old place, so
    // the arrow fades out where it stood.
    isBeside = step.has_value() && std::abs (*step - knob->currentIn) > 0.0001f;
    if (isBeside)
        hovered = { position, p.x < controls.boxOf (*knob).getCentreX(), hovered.light };
}

void KnobGestures::doubleClick (int position, juce::Point<float> p)
{
    // Closes what the presses or the wheel left open, so that the jump does not fall inside
    // another gesture.
    end();
    const auto& knob = *controls.at (position);
    auto value = knob.defaultValue;
    if (const auto step = stepAt (knob, p))
    {
        value = *step;
        if (value != knob.currentIn)
            clicked = { position, p.x < controls.boxOf (knob).getCentreX(), 1.0f };
    }
    else if (knob.props.globalPhase)
    {
        // Switches between two places: from 0 to 0.5, from anything else to the default.
        value = knob.currentIn != 0.0f ? knob.defaultValue : 0.5f;
    }
    else if (knob.props.randomDbColour)
    {
        // Keeps the random value below 1.
        value = juce::jmin (0.9999999f, juce::Random::getSystemRandom().nextFloat());
    }
    values.jump (position, value);
}

void KnobGestures::end()
{
    // The state is cleared before the call, so a second end() finds nothing left to close.
    if (std::exchange (isTurning, false))
        values.set (turnedKnob, Change::end, 0.0f);
    const auto drag = std::exchange (held, std::nullopt);
    if (! drag.has_value())
        return;
    // Remembered so that the glow can fade out on this knob after held is empty.
    released = drag->knob;
    if (drag->hasMoved)
        values.set (drag->knob, Change::end, 0.0f);
    controls.onRedraw (drag->knob, Redraw::all);
}

// Positions count within one list, so with a new one they would point to other knobs.
void KnobGestures::forget() { released = turnedKnob = clicked.knob = hovered.knob = -1; }

void KnobGestures::advance (float s, bool isHovering)
{
    const auto isFine = held.has_value() && held->isFine;
    // follow() stands first so that the glow moves on in a fine drag too, where the pulse needs
    // redrawing even once the glow is steady.
    if (follow (pressGlow, held.has_value(), 13.0f, 6.0f, s) || isFine)
    {
        if (const auto glowing = held.has_value() ? held->knob : released; glowing >= 0)
            controls.onRedraw (glowing, Redraw::value);
        if (pressGlow <= 0.0f)
            released = -1;
    }
    phase = std::fmod (phase + 16.0f * s, juce::MathConstants<float>::twoPi);
    // Swings between 0.25 and 0.75 during a fine drag.
    pulse = isFine ? 0.5f + 0.25f * std::sin (phase) : 1.0f;
    follow (hoverGlow, isHovering, 0.777f, s);
    // Each turn of the wheel sets turnFade back to 1, so the gesture ends once the wheel has
    // rested long enough for it to reach 0.
    if (isTurning && follow (turnFade, false, 2.2f, s) && turnFade <= 0.0f)
        end();

    const auto fade = [&] (Arrow& arrow, bool isOn, float rate)
    {
        if (follow (arrow.light, isOn, rate, s) && arrow.knob >= 0)
            controls.onRedraw (arrow.knob, Redraw::above);
    };
    fade (clicked, false, 1.7f);
    fade (hovered, isBeside, 7.0f);
}

float KnobGestures::glowOf (const FFX_Element& knob) const
{
    // Squaring makes the glow fall off quickly at first: half of pressGlow gives a quarter of the
    // light.
    return &knob == controls.at (held.has_value() ? held->knob : released)
               ? juce::jlimit (0.0f, 1.0f, pressGlow * pressGlow * pulse + hoverGlow * 0.04f)
               : 0.0f;
}

void KnobGestures::drawArrows (juce::Graphics& g) const
{
    for (const auto* arrow : { &clicked, &hovered })
    {
        const auto* knob = controls.at (arrow->knob);
        if (knob == nullptr || arrow->light <= 0.0f)
            continue;
        const auto box = controls.boxOf (*knob);
        const auto size = box.getWidth();
        const auto way = arrow->isLeft ? -1.0f : 1.0f;
        // The tip lies 41 pixels from the centre of a knob 100 wide, inside the zone where a
        // double click steps.
        const auto tip = box.getCentre().translated (way * 0.41f * size, 0.0f);
        const auto side = 0.06f * size;
        juce::Path head;
        head.startNewSubPath (tip.translated (-way * side, -1.4f * side));
        head.lineTo (tip);
        head.lineTo (tip.translated (-way * side, 1.4f * side));
        g.setColour (juce::Colours::white.withAlpha (arrow == &clicked ? arrow->light : 0.7f * arrow->light));
        g.strokePath (head, juce::PathStrokeType (juce::jmax (1.3f, 0.03f * size), juce::PathStrokeType::curved,
                                                  juce::PathStrokeType::rounded));
    }
}
