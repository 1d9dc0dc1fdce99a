/*
 * Joins the parts of the main view: it takes what the engine and the window say, the mouse and the
 * timer, and hands each to the helper concerned. Helpers name controls by their position in the
 * current list, so a new list ends the gestures and has the helpers forget their positions. The
 * timer drives the animation through pass and advance, with the time that really went by. Painting
 * puts moving overlays on a picture of what rests, then the bars and the blackout. While the about
 * page shows, it takes the mouse and the whole painting.
 */
#include "editor/mainview/PAXE_OPENGL_FINAL_FX.h"

#include "editor/ComponentMessages.h"
#include "editor/ProductInfo.h"
#include "editor/widgets/Animation.h"
#include "editor/widgets/WheelSteps.h"

namespace
{
constexpr int fastPassMs = 6, calmPassMs = 66;
// At the calm rate this is about two seconds between requests, at the fast one about 0.19.
constexpr int passesPerListRequest = 31;
} // namespace

PAXE_OPENGL_FINAL_FX::PAXE_OPENGL_FINAL_FX()
{
    for (const auto& row : preference::rows)
        preferences[row.index] = row.startsOn;
    controls.onRedraw = [this] (int position, Redraw what) { picture.FFX_OR_repaint (position, what); };
    controls.onSwitch = [this] (int position) { scope.follow (position); };
    values.onWake = [this] (int master) { buttons.flash (master); };

    setOpaque (true);
    setWantsKeyboardFocus (false); // the host's space bar keeps working
    setMouseClickGrabsKeyboardFocus (false);
    // Set before the timer starts, so that the first pass measures from here.
    lastPass = juce::Time::getMillisecondCounter();
    startTimer (calmPassMs);
}

PAXE_OPENGL_FINAL_FX::~PAXE_OPENGL_FINAL_FX()
{
    // No pass may begin during destruction, and gestures have to end while the helpers still
    // exist; members are destroyed only after this body.
    stopTimer();
    endGestures();
}

//======================================================================================================================
// What the engine and the window say

void PAXE_OPENGL_FINAL_FX::set_FFX_List_And_Rebuilt_OPENGL (FFX_List list)
{
    // A list that is too long is refused whole: the old one stays, and so do the gestures on it.
    if (list.size() > (size_t) Controls::most)
        return;

    // The order matters. Gestures end while their positions still mean the old controls; then the
    // list changes, the helpers drop their positions, and scope and arc look for their controls in
    // the new list. The picture comes last, when these agree.
    endGestures();
    controls.setList (std::move (list));
    knobs.forget();
    shapes.forget();
    hover.forget();
    midiLearn.forget();
    scope.findControls();
    arc.findControls();
    picture.redrawEverything();
}

void PAXE_OPENGL_FINAL_FX::set_FFX_UPDATE_OPENGL (const viewMessage::ElementMoved& now)
{
    // The flag tells the list that the user has this control in hand, so a late value from the
    // engine can be told from a new one.
    controls.update (now, knobs.isTouched (now.element) || shapes.isTouched (now.element));
}

void PAXE_OPENGL_FINAL_FX::setElementVisible (int position, bool isVisibleNow)
{
    auto* e = controls.at (position);
    if (e != nullptr && std::exchange (e->visible, isVisibleNow) != isVisibleNow)
        picture.redrawBackground(); // its name stands there
}

void PAXE_OPENGL_FINAL_FX::setScale (int noteMask)
{
    if (std::exchange (painter.noteMask, noteMask) != noteMask)
        controls.redrawAll();
}

void PAXE_OPENGL_FINAL_FX::setTransport (bool hostStopped, bool followingHost)
{
    // Only the host's two flags are new; isProcessing comes from setHostProcessing and is carried
    // over.
    const Transport next{ transport.isProcessing, ! hostStopped, followingHost };
    if (std::exchange (transport, next) != next)
        repaint();
}

void PAXE_OPENGL_FINAL_FX::setHostProcessing (bool isProcessing)
{
    if (std::exchange (transport.isProcessing, isProcessing) != isProcessing)
        repaint();
}

void PAXE_OPENGL_FINAL_FX::setMidiMap (bool isLearning, MidiMap map)
{
    // A new map alone doesn't disturb a drag; only switching the mode on or off ends it.
    if (isLearning != midiLearn.isOn())
        endGestures();
    midiLearn.set (isLearning, std::move (map));
}

void PAXE_OPENGL_FINAL_FX::endMidiLearn()
{
    if (! midiLearn.isOn())
        return;
    endGestures();
    midiLearn.end();
}

void PAXE_OPENGL_FINAL_FX::setLockMode (Lock mode)
{
    // Setting the same mode again returns early, so a running gesture isn't cut off.
    if (mode == locks.getMode())
        return;
    endGestures();
    locks.setMode (mode);
}

void PAXE_OPENGL_FINAL_FX::setBlackout (float level)
{
    if (std::exchange (blackout, level) != level)
        repaint();
}

void PAXE_OPENGL_FINAL_FX::setHelpTopic (int topic)
{
    help.setTopic (topic);
    repaint (HelpBar::areaIn (getLocalBounds()));
}

void PAXE_OPENGL_FINAL_FX::setDropHint (int update, const juce::String& pack, const juce::String& preset)
{
    dropHint.show (update, pack, preset);
    repaint();
}

void PAXE_OPENGL_FINAL_FX::toggleAbout()
{
    endGestures();
    about.toggle();
    // The page now takes the mouse, so the controls beneath must no longer look pointed at.
    pointAt (-1, -1, {});
}

void PAXE_OPENGL_FINAL_FX::set_Preference (int id, bool value, bool notify)
{
    preferences[(size_t) id] = value;
    // Starting a running timer again just gives it the new interval.
    if (id == preference::fastAnimation)
        startTimer (value ? fastPassMs : calmPassMs);
    if (id == preference::contrastLabels)
        picture.redrawBackground();
    // A caller that passes notify as false sets the value without the dialog.
    if (id == preference::latencyCompensation && notify)
        dialogs.notice (
            productInfo::name + juce::translate (" need restart."),
            juce::translate ("Changing ") + productInfo::name
                + juce::translate (" latency compensation requires a restart.\n\nPlease save your project and "
                                   "reload it to activate changes."));
    repaint();
}

void PAXE_OPENGL_FINAL_FX::resized()
{
    // Local bounds begin at 0, so their bottom right corner is the size as a point: 800 by 300
    // gives (800, 300).
    controls.setViewSize (getLocalBounds().toFloat().getBottomRight());
    scope.VISUALIZER_Update_States();
}

void PAXE_OPENGL_FINAL_FX::visibilityChanged()
{
    if (isVisible())
        scope.VISUALIZER_Update_States();
    else
        endGestures();
}

//======================================================================================================================
// Time

void PAXE_OPENGL_FINAL_FX::timerCallback()
{
    // Unsigned subtraction stays right when the 32-bit counter wraps: from 4294967290 to 10 it
    // gives 16. lastPass moves on while the view is hidden too, so that time isn't made up for
    // later.
    const auto now = juce::Time::getMillisecondCounter();
    const auto passed = now - std::exchange (lastPass, now);
    // After a stall of five seconds the animation goes on by 0.2 seconds instead of jumping to its
    // end.
    if (isVisible())
        pass (0.001f * (float) juce::jmin (passed, 200u));
}

void PAXE_OPENGL_FINAL_FX::pass (float seconds)
{
    // An empty list is asked for again and again until one comes, but not in each pass, which
    // would flood the engine.
    if (++passes >= passesPerListRequest)
    {
        passes = 0;
        if (getElements().empty())
            post ({ .id = command::requestElements });
    }
    advance (seconds);
}

void PAXE_OPENGL_FINAL_FX::advance (float seconds)
{
    knobs.advance (seconds, hover.isOver());
    buttons.advance (seconds);
    shapes.advance (seconds);
    hover.advance (seconds);
    // Only the strip that shows the sound's way is repainted here, not the whole view.
    if (controls.updateHeard())
        repaint (painter.soundWayArea());
    // A touched knob shows its value at full light; otherwise the light follows the hover fade.
    picture.advance (seconds,
                     [this] (int position) { return knobs.isTouched (position) ? 1.0f : hover.valueLight (position); });

    locks.advance (seconds);
    midiLearn.advance (seconds);
    about.advance (seconds);
    if (dropHint.advance (seconds))
        repaint();
    if (help.advance (seconds))
        repaint (HelpBar::areaIn (getLocalBounds()));
    arc.advance (seconds, blackout >= 1.0f, about.getFade());
}

//======================================================================================================================
// Mouse

void PAXE_OPENGL_FINAL_FX::endGestures()
{
    shapes.end();
    knobs.end();
}

void PAXE_OPENGL_FINAL_FX::mouseDown (const juce::MouseEvent& e)
{
    if (about.takesMouse())
        return about.press (e.position);

    // A gesture still open, as when a second button goes down during a drag, is closed before
    // another can begin.
    endGestures();
    hover.setHelp ({}); // whoever turns a control wants the meters beneath
    const auto position = controls.under (e.position);
    const auto* control = controls.at (position);
    if (control == nullptr)
        return;
    // The order of the cases decides who gets the press. Learning comes before everything; knobs
    // come before locks, so in user lock mode a press on a knob goes to knobs, while one on a
    // button flips its lock instead of switching it.
    if (midiLearn.isOn())
        midiLearn.press (position, e.mods);
    else if (isKnob (control->kind))
        knobs.press (position, e); // it may be dragged while others are only locked
    else if (locks.isEditing())
        locks.press (position, e.mods);
    else if (isButton (control->kind))
        buttons.press (position, e.position);
    else
        shapes.press (position, e);
}

void PAXE_OPENGL_FINAL_FX::mouseDrag (const juce::MouseEvent& e)
{
    // Both are told, without asking here which of them was pressed.
    shapes.drag (e.position);
    knobs.drag (e.position);
}

void PAXE_OPENGL_FINAL_FX::mouseUp (const juce::MouseEvent& e)
{
    shapes.release();
    buttons.release();
    knobs.release (e);
}

void PAXE_OPENGL_FINAL_FX::mouseDoubleClick (const juce::MouseEvent& e)
{
    // The nearest control counts, not just the one under the pointer, because a double click
    // beside a knob leads to its next value.
    const auto position = controls.nearestTo (e.position);
    const auto* control = controls.at (position);
    if (control == nullptr || about.takesMouse() || midiLearn.isOn() || locks.isEditing())
        return;
    if (isKnob (control->kind))
        knobs.doubleClick (position, e.position);
    else if (isShape (control->kind))
        shapes.doubleClick (position, e.position);
}

void PAXE_OPENGL_FINAL_FX::mouseWheelMove (const juce::MouseEvent& e, const juce::MouseWheelDetails& wheel)
{
    const auto position = controls.under (e.position);
    const auto* control = controls.at (position);
    // While a control is held the wheel does nothing, so two gestures can't move values at once.
    if (control == nullptr || about.takesMouse() || isHolding())
        return;
    // A turn that a shape has used is marked as spent. If the same turn goes on over a knob, the
    // knob ignores it and its value doesn't move by accident.
    if (isKnob (control->kind) && ! SpentTurn::goesOn (e))
        knobs.turnWheel (position, wheel, e.mods);
    else if (isShape (control->kind) && shapes.turnWheel (position, wheel, e.position.x))
        SpentTurn::begin (e);
}

void PAXE_OPENGL_FINAL_FX::mouseMove (const juce::MouseEvent& e)
{
    if (about.takesMouse())
        return about.hover (e.position);
    if (isHolding())
        return;
    const auto control = controls.under (e.position);
    // At most one of the two is set: a knob counts as beside only when no control lies under the
    // pointer.
    pointAt (control, control >= 0 ? -1 : controls.nearestTo (e.position), e.position);
}

void PAXE_OPENGL_FINAL_FX::mouseExit (const juce::MouseEvent&)
{
    pointAt (-1, -1, {});
    about.hover ({});
}

/** At a control, beside a knob, or at none: -1. */
void PAXE_OPENGL_FINAL_FX::pointAt (int control, int knobBeside, juce::Point<float> p)
{
    // The helpers concerned learn of the pointer here together, so that one can't stay lit after
    // it has moved on.
    hover.move (control);
    knobs.hover (knobBeside, p);
    buttons.hover (control, p);
    shapes.hover (control, p);
    midiLearn.hover (control);
}

//======================================================================================================================
// Painting

void PAXE_OPENGL_FINAL_FX::paint (juce::Graphics& g)
{
    if (getWidth() <= 0 || getHeight() < 1)
        return;
    if (about.getFade() > 0.0f)
        about.draw (g);
    else
        FFX_OR_paint (g);
}

void PAXE_OPENGL_FINAL_FX::FFX_OR_paint (juce::Graphics& g)
{
    // Called twice below, so the controls are darkened twice, the drop hint and the help bar once.
    // At a blackout of 0.5 the controls keep a quarter of their light and the bars half; at 1 both
    // are black.
    const auto darken = [this, &g]
    {
        if (blackout > 0.0f)
            g.fillAll (juce::Colours::black.withAlpha (juce::jmin (1.0f, blackout)));
    };
    {
        // The narrower clip ends with this block. What follows, such as the sound's way and the
        // help bar, may lie outside the controls' area.
        juce::Graphics::ScopedSaveState state (g);
        if (arc.hasOpenGl())
            g.reduceClipRegion (controls.getArea());
        picture.FFX_OR_render (g);
        arc.paint (g);
        // reduceClipRegion returns false when nothing is left to paint, so a repaint of the help
        // bar alone skips the overlays.
        if (! getElements().empty() && g.reduceClipRegion (controls.getArea()))
            drawOverlays (g);
    }
    painter.drawSoundWay (g);

    g.setColour (juce::Colours::darkgrey);
    g.fillRect (0, 0, getWidth(), 1);
    darken();
    dropHint.draw (g, getLocalBounds());
    help.draw (g, getLocalBounds());
    darken();
}

/** What moves with the engine or the pointer, above the picture of what rests. */
void PAXE_OPENGL_FINAL_FX::drawOverlays (juce::Graphics& g)
{
    for (int i = 0; i < (int) getElements().size(); ++i)
    {
        const auto& e = *controls.at (i);
        // The reach is rounded outwards to whole pixels, so a control that touches the clip by a
        // fraction is still drawn.
        if (! e.visible || ! g.clipRegionIntersects (painter.reachOf (e).getSmallestIntegerContainer()))
            continue;
        // A knob at rest is already in the picture; only one that turns is painted afresh.
        if (isKnob (e.kind) && picture.isTurning (i))
            painter.drawKnob (g, e);
        if (! isShape (e.kind))
            continue;
        // From here on, later calls lie above earlier ones: the bar at the bottom, then light,
        // scope, cursor and points, with the grip on top.
        marks.drawBar (g, e);
        shapes.drawLight (g, e);
        // The scope needs both: the host processes sound and its transport moves.
        if (transport.isProcessing && transport.isMoving())
            scope.draw (g, e);
        marks.drawCursor (g, e);
        marks.drawPoints (g, e);
        shapes.drawGrip (g, e);
    }
    // Drawn after the loop, so that these lie above the controls, whatever their place in the
    // list. MIDI learn comes last because its veil has to cover the other overlays.
    buttons.drawCell (g);
    shapes.drawZoom (g);
    buttons.drawFlash (g);
    knobs.drawArrows (g);
    midiLearn.draw (g);
}
