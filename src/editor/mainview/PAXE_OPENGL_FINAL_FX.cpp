#include "editor/mainview/PAXE_OPENGL_FINAL_FX.h"

#include "editor/ComponentMessages.h"
#include "editor/ProductInfo.h"
#include "editor/widgets/Animation.h"
#include "editor/widgets/Typeface.h"
#include "tables/SoundWay.h"

namespace
{
constexpr int fastPassMs = 6, calmPassMs = 66;
constexpr int passesPerListRequest = 31;
} // namespace

PAXE_OPENGL_FINAL_FX::PAXE_OPENGL_FINAL_FX()
{
    for (const auto& row : preference::rows)
        preferences[row.index] = row.startsOn;
    controls.onRedraw = [this] (int position, Redraw what) { picture.FFX_OR_repaint (position, what); };
    controls.onSwitch = [this] (int position) { scope.follow (position); };
    values.onWake = [this] { flash.start(); };

    setOpaque (true);
    setWantsKeyboardFocus (false); // the host's space bar keeps working
    setMouseClickGrabsKeyboardFocus (false);
    lastPass = juce::Time::getMillisecondCounter();
    startTimer (calmPassMs);
}

PAXE_OPENGL_FINAL_FX::~PAXE_OPENGL_FINAL_FX()
{
    stopTimer();
    endGestures();
}

//======================================================================================================================
// What the engine and the window say

void PAXE_OPENGL_FINAL_FX::set_FFX_List_And_Rebuilt_OPENGL (FFX_List list)
{
    if (list.size() > (size_t) Controls::most)
        return;

    endGestures();
    controls.setList (std::move (list));
    knobs.forget();
    ranges.leave();
    hover.forget();
    midiLearn.forget();
    scope.findControls();
    arc.findControls();
    picture.redrawEverything();
}

void PAXE_OPENGL_FINAL_FX::set_FFX_UPDATE_OPENGL (const viewMessage::ElementMoved& now)
{
    controls.update (now, knobs.isDragged (now.element) || ranges.isDragged (now.element));
}

void PAXE_OPENGL_FINAL_FX::setElementShape (int position, const PAXE_SHAPE_Store& shape)
{
    const auto* e = controls.at (position);
    if (e == nullptr || e->shape == nullptr)
        return;
    *e->shape = shape;
    controls.onRedraw (position, Redraw::all);
}

void PAXE_OPENGL_FINAL_FX::set_FFX_Label_Value (int position, const juce::String* text, bool startHold)
{
    auto* e = controls.at (position);
    if (e == nullptr)
        return;

    const auto isNew = text != nullptr && e->toldValue.has_value() && *e->toldValue != text->toStdString();
    if (isNew)
        e->toldValue = text->toStdString();
    const auto holds = startHold && e->finalLabel.starts_with ('+');
    if (holds)
        e->labelHold = isButton (e->kind) ? 3.0f : 1.0f;
    if (isNew || holds)
        controls.onRedraw (position, Redraw::all);
}

void PAXE_OPENGL_FINAL_FX::setElementVisible (int position, bool isVisibleNow)
{
    auto* e = controls.at (position);
    if (e != nullptr && std::exchange (e->visible, isVisibleNow) != isVisibleNow)
        picture.redrawBackground(); // its name stands there
}

void PAXE_OPENGL_FINAL_FX::setHostValue (int position, float value, bool alsoOutputs)
{
    auto* e = controls.at (position);
    if (e == nullptr || e->currentIn == value)
        return;
    e->currentIn = value;
    if (alsoOutputs)
        e->currentOut = e->followOut = value;
    controls.moved (position);
}

void PAXE_OPENGL_FINAL_FX::setScale (int noteMask)
{
    if (std::exchange (painter.noteMask, noteMask) != noteMask)
        controls.redrawAll();
}

void PAXE_OPENGL_FINAL_FX::setTransport (bool hostStopped, bool followingHost)
{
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
    forgetPointer();
}

void PAXE_OPENGL_FINAL_FX::set_Preference (int id, bool value, bool notify)
{
    preferences[(size_t) id] = value;
    if (id == preference::fastAnimation)
        startTimer (value ? fastPassMs : calmPassMs);
    if (id == preference::contrastLabels)
        picture.redrawBackground();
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
    const auto now = juce::Time::getMillisecondCounter();
    const auto passed = now - std::exchange (lastPass, now);
    if (isVisible())
        pass (0.001f * (float) juce::jmin (passed, 200u));
}

void PAXE_OPENGL_FINAL_FX::pass (float seconds)
{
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
    ranges.advance (seconds);
    hover.advance (seconds);
    if (controls.updateHeard())
        repaint (soundWayArea());
    picture.advance (seconds,
                     [this] (int position) { return knobs.isTouched (position) ? 1.0f : hover.valueLight (position); });

    zoom.advance (seconds);
    locks.advance (seconds);
    midiLearn.advance (seconds);
    about.advance (seconds);
    if (anyMoved (flash.advance (controls, seconds), dropHint.advance (seconds)))
        repaint();
    if (help.advance (seconds))
        repaint (HelpBar::areaIn (getLocalBounds()));
    arc.advance (seconds, blackout >= 1.0f, about.getFade());
}

//======================================================================================================================
// Mouse

void PAXE_OPENGL_FINAL_FX::endGestures()
{
    ranges.end();
    knobs.end();
}

void PAXE_OPENGL_FINAL_FX::mouseDown (const juce::MouseEvent& e)
{
    if (about.takesMouse())
        return about.press (e.position);

    endGestures();
    hover.setHelp ({}); // whoever turns a control wants the meters beneath
    const auto position = controls.under (e.position);
    const auto* control = controls.at (position);
    if (control == nullptr)
        return;
    if (midiLearn.isOn())
        return midiLearn.press (position, e.mods);
    if (isKnob (control->kind))
        return knobs.press (position, e, preferences[preference::hideMouseOnDrag] && getPeer() != nullptr);
    if (locks.getMode() == Lock::user)
        return locks.press (position, e.mods);
    return isButton (control->kind) ? pressButton (position, e.position) : pressShape (position, e);
}

void PAXE_OPENGL_FINAL_FX::pressButton (int position, juce::Point<float> p)
{
    const auto& button = *controls.at (position);
    auto value = 1.0f;
    if (isSwitch (button))
    {
        const auto toggles = button.guiParams[13] > 0.5f;
        if (toggles && button.currentIn > 0.5f)
            value = 0.0f;
        heldButton = toggles ? -1 : position;
        if (button.guiParams[24] > 0.5f)
            flash.start();
    }
    else
    {
        const auto cells = controls.cellsOf (button);
        const auto hit = std::ranges::find_if (cells, [p] (auto cell) { return cell.contains (p); });
        if (hit == cells.end())
            return;
        value = (float) (hit - cells.begin()) / (float) (cells.size() - 1);
    }
    values.click (position, value);
    post ({ .id = command::resetChainStates });
}

void PAXE_OPENGL_FINAL_FX::pressShape (int position, const juce::MouseEvent& e)
{
    const auto& shape = *controls.at (position);
    const auto wantsMenu = e.mods.isPopupMenu() || controls.menuButtonOf (shape).contains (e.position);
    if ((! wantsMenu && ranges.press (position, e.position)) || values.wake (position))
        return;
    if (wantsMenu)
        menus.openMorphs (position, controls.morphPartnerOf (shape));
    else if (onEditShape != nullptr)
        onEditShape (position, 0.0f, 1.0f);
}

void PAXE_OPENGL_FINAL_FX::mouseDrag (const juce::MouseEvent& e)
{
    constexpr int lockDragPixels = 17; // a shorter way is a click that locks the control
    if (ranges.isDragging())
        ranges.drag (e.position);
    else
        knobs.drag (e.position, locks.getMode() == Lock::user ? lockDragPixels : 0);
}

void PAXE_OPENGL_FINAL_FX::mouseUp (const juce::MouseEvent& e)
{
    if (const auto shape = ranges.release(); shape >= 0 && onEditShape != nullptr)
        return onEditShape (shape, 0.0f, 1.0f);
    if (const auto button = std::exchange (heldButton, -1); button >= 0)
    {
        values.click (button, 0.0f);
        post ({ .id = command::resetChainStates });
    }

    const auto [position, hasMoved] = knobs.release (e.source);
    const auto* knob = controls.at (position);
    if (knob == nullptr)
        return;
    if (hasMoved)
    {
        set_FFX_Label_Value (position, nullptr, true);
        values.edited();
    }
    else if (locks.getMode() == Lock::user)
    {
        return locks.press (position, e.mods);
    }
    else if (e.mods.isPopupMenu())
    {
        const auto shape = controls.morphPartnerOf (*knob);
        if (shape >= 0 && ! controls.at (shape)->props.dynamics)
            menus.openMorphs (shape, position);
        else if (preferences[preference::rightClickKnobMenu])
            menus.openValues (position);
    }
    if (knob->props.resetOnRelease)
        values.set (position, Change::follow, knob->defaultValue);
}

void PAXE_OPENGL_FINAL_FX::mouseDoubleClick (const juce::MouseEvent& e)
{
    const auto position = controls.nearestTo (e.position);
    const auto* control = controls.at (position);
    if (control == nullptr || locks.getMode() == Lock::user || midiLearn.isOn() || about.takesMouse())
        return;
    if (isShape (control->kind))
        ranges.reset (position, e.position);
    if (! isKnob (control->kind))
        return;
    knobs.doubleClick (position, e.position);
    post ({ .id = command::resetChainStates });
}

void PAXE_OPENGL_FINAL_FX::mouseWheelMove (const juce::MouseEvent& e, const juce::MouseWheelDetails& wheel)
{
    const auto position = controls.under (e.position);
    const auto* control = controls.at (position);
    if (control == nullptr || ! isVisible() || about.takesMouse() || knobs.isDragging())
        return;
    if (isKnob (control->kind) && preferences[preference::wheelTurnsKnobs])
    {
        const auto way = wheel.deltaY * (e.mods.isShiftDown() ? 0.05f : 0.5f) * 2.3f * 0.333f;
        ranges.end();
        knobs.turn (position, wheel.isReversed ? -way : way);
    }
    if (isShape (control->kind) && control->props.zoomable && preferences[preference::wheelOpensEditor]
        && onEditShape != nullptr)
    {
        const auto way = wheel.isReversed != preferences[preference::invertWheelZoom] ? -wheel.deltaY : wheel.deltaY;
        if (const auto part = zoom.turn (controls.boxOf (*control), way, e.position.x))
            onEditShape (position, part->getStart(), part->getEnd());
    }
}

void PAXE_OPENGL_FINAL_FX::mouseMove (const juce::MouseEvent& e)
{
    if (about.takesMouse())
        return about.hover (e.position);
    if (knobs.isDragging() || ranges.isDragging())
        return;

    const auto nearest = controls.nearestTo (e.position);
    const auto* control = controls.at (nearest);
    const auto isOver = control != nullptr && controls.isUnder (*control, e.position);
    const auto isOverShape = isOver && isShape (control->kind);
    const auto position = isOver ? nearest : -1;
    knobs.hover (isOver ? -1 : nearest, e.position);
    hover.move (position, e.position);
    midiLearn.hover (position);
    const auto handle = ranges.hover (isOverShape && ! hover.isOnMenuButton() ? position : -1, e.position);
    setMouseCursor (! isOverShape || handle == RangeHandle::body ? juce::MouseCursor::NormalCursor
                    : handle != RangeHandle::none                ? juce::MouseCursor::UpDownResizeCursor
                                                                 : juce::MouseCursor::PointingHandCursor);
}

void PAXE_OPENGL_FINAL_FX::mouseExit (const juce::MouseEvent&)
{
    forgetPointer();
    hover.setHelp ({});
}

void PAXE_OPENGL_FINAL_FX::forgetPointer()
{
    hover.leave();
    ranges.leave();
    knobs.hover (-1, {});
    midiLearn.hover (-1);
    about.hover ({});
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
    const auto darken = [this, &g]
    {
        if (blackout > 0.0f)
            g.fillAll (juce::Colours::black.withAlpha (juce::jmin (1.0f, blackout)));
    };
    {
        juce::Graphics::ScopedSaveState state (g);
        if (arc.hasOpenGl())
            g.reduceClipRegion (controls.getArea());
        picture.FFX_OR_render (g);
        arc.paint (g);
        if (! getElements().empty() && g.reduceClipRegion (controls.getArea()))
            drawOverlays (g);
    }
    drawSoundWay (g);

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
        if (! e.visible || ! g.clipRegionIntersects (painter.reachOf (e).getSmallestIntegerContainer()))
            continue;
        if (isKnob (e.kind) && picture.isTurning (i))
            painter.drawKnob (g, e);
        if (! isShape (e.kind))
            continue;
        marks.drawBar (g, e);
        hover.drawOnShape (g, e);
        if (transport.isProcessing && transport.isMoving())
            scope.draw (g, e);
        marks.drawCursor (g, e);
        marks.drawPoints (g, e);
        ranges.drawGrip (g, e);
    }
    hover.drawCell (g);
    zoom.draw (g);
    flash.draw (g, controls);
    knobs.drawArrows (g);
    midiLearn.draw (g);
}

juce::Rectangle<int> PAXE_OPENGL_FINAL_FX::soundWayArea() const
{
    return getLocalBounds().withWidth (juce::roundToInt (soundWay::width * 0.001f * (float) getWidth()));
}

void PAXE_OPENGL_FINAL_FX::drawSoundWay (juce::Graphics& g)
{
    if (! g.clipRegionIntersects (soundWayArea()))
        return;
    const auto pixel = 0.001f * (float) getWidth();
    const juce::Rectangle<float> text (soundWay::textWidth * pixel, soundWay::textHeight * pixel);
    g.setFont (uiFont (text.getHeight()));
    for (const auto& e : getElements())
        if (e->props.wayPlace > 0 && e->isHeard)
        {
            g.setColour (juce::Colour (e->colours[1]));
            g.drawText (captionOf (*e),
                        text.withCentre ({ soundWay::centre * pixel, (float) e->props.wayPlace * pixel }),
                        juce::Justification::centred, false);
        }
}
