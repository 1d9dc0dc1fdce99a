/*
 * Gives the view its clock and holds the setters for its modes. Each timer call on a visible view
 * becomes a pass with the seconds gone by, and advance moves the fades, phases and countdowns by
 * that time and asks for a repaint only where something moved or pulses. Most setters just store a
 * target or flag, and the following passes do the fading. Speeds are per second, so both timer
 * rates look alike. Modes that change what the pointer does end the running gestures before they
 * switch.
 */
#include "editor/mainview/PAXE_OPENGL_FINAL_FX.h"

#include "bus/CommandIds.h"
#include "editor/ComponentMessages.h"
#include "editor/ProductInfo.h"
#include "editor/widgets/Animation.h"
#include "tables/Preferences.h"

#include <cmath>

namespace
{
constexpr int fastPassMs = 6, calmPassMs = 66;
// An empty list is asked for about every 2 seconds at the calm rate (31 times 66 ms) and about
// every 0.2 seconds at the fast one.
constexpr int passesPerListRequest = 31;
constexpr float arcFrame = 0.033f; // seconds
constexpr float holdFall = 3.1f;
} // namespace

PAXE_OPENGL_FINAL_FX::PAXE_OPENGL_FINAL_FX()
{
    // -1 stands for no control; publishArc skips such a place.
    arc_elements.fill (-1);
    setOpaque (true);
    setWantsKeyboardFocus (false); // the host's space bar keeps working
    setMouseClickGrabsKeyboardFocus (false);
    // Set before the timer starts, so that the first pass measures from here.
    last_pass = juce::Time::getMillisecondCounter();
    startTimer (calmPassMs);
}

PAXE_OPENGL_FINAL_FX::~PAXE_OPENGL_FINAL_FX()
{
    // The timer goes first so that no pass can run during the teardown. The layer holds a
    // reference to this view and has to go while the view's members still exist.
    stopTimer();
    open_gl.reset();
    endGestures();
}

void PAXE_OPENGL_FINAL_FX::timerCallback()
{
    const auto now = juce::Time::getMillisecondCounter();
    // The time is taken even while hidden, so showing the view brings no leap. Unsigned
    // subtraction survives the counter's wrap: from 4294967290 to 10 is 16 ms. After a stall at
    // most 200 ms count, which keeps the fades from jumping.
    const auto passed = now - std::exchange (last_pass, now);
    if (isVisible())
        pass (0.001f * (float) juce::jmin (passed, 200u));
}

void PAXE_OPENGL_FINAL_FX::pass (float seconds)
{
    if (++list_request_count >= passesPerListRequest)
    {
        list_request_count = 0;
        if (elements.empty())
            post ({ .id = command::requestElements });
    }
    advance (seconds);
}

void PAXE_OPENGL_FINAL_FX::advance (float s)
{
    const auto repaintElement = [this] (int position) { repaint (damageBox (position).getSmallestIntegerContainer()); };
    const auto repaintIf = [this] (bool moved)
    {
        if (moved)
            repaint();
    };

    // The flag is cleared as it is read, so one request leads to one full redraw.
    if (std::exchange (all_dirty_soon, false))
        redrawEverything();

    // Knobs
    const auto glowing = drag_active ? drag_element : release_element;
    if (follow (press_glow, drag_active, 13.0f, 6.0f, s) || (drag_active && drag_fine))
    {
        if (element (glowing) != nullptr)
            FFX_OR_repaint (glowing, true);
        if (press_glow <= 0.0f)
            release_element = -1;
    }
    // Wrapping at a full turn keeps the phase small and so precise. The pulse swings between 0.25
    // and 0.75 in a fine drag and is 1 otherwise.
    glow_phase = std::fmod (glow_phase + 16.0f * s, juce::MathConstants<float>::twoPi);
    glow_pulse = drag_active && drag_fine ? 0.5f + 0.25f * std::sin (glow_phase) : 1.0f;
    follow (hover_glow, hover_active, 0.777f, s);
    // A wheel has no release, so its gesture counts as finished when this fade has run out.
    if (wheel_active && follow (wheel_fade, false, 2.2f, s) && wheel_fade <= 0.0f)
        endGestures();
    advanceElements (s);

    // Shapes
    const auto hoveredShape = element (edit_hover_element);
    // The shape being faded is remembered apart from the hovered element, so a shape the pointer
    // has left can still fade out.
    const auto overShape = hover_active && hover_element == edit_hover_element;
    // Both fades are stored first; joined directly by || the second would stand still whenever the
    // first moved.
    const auto shapeFaded = follow (edit_hover_fade, overShape, 7.0f, s);
    const auto buttonFaded = follow (edit_hover_fade_2, overShape && menu_button_hover, 17.0f, s);
    if ((shapeFaded || buttonFaded) && hoveredShape != nullptr)
        repaintElement (edit_hover_element);
    advanceRangeHandles (s);
    zoom.advance (s);

    // Flashes
    repaintIf (follow (activate_flash, false, 10.0f * (panel[25] + 0.05f), s));
    const auto ringArea = [] (const SideFlash& f) {
        return juce::Rectangle<float> (f.size, f.size)
            .withCentre (f.centre)
            .expanded (2.0f)
            .getSmallestIntegerContainer();
    };
    if (follow (click_flash.level, false, 1.7f, s))
        repaint (ringArea (click_flash));
    if (follow (hover_flash.level, side_hover, 7.0f, s))
        repaint (ringArea (hover_flash));

    // Modes
    for (size_t i = 0; i < lock_fade.size(); ++i)
        if (follow (lock_fade[i], lock_mode == (Lock) i, 7.5f, s))
        {
            LAYER_REDRAW[lockMarks] = true;
            repaint();
        }
    repaintIf (follow (midi_learn_fade, midi_learn, 3.7f, s));
    repaintIf (follow (midi_learn_text, false, 0.37f, s));
    // A control waiting to be learned pulses, which needs a repaint on each pass, not just when a
    // fade moves.
    if (midi_learn && midi_learn_target >= 0)
    {
        midi_learn_phase = std::fmod (midi_learn_phase + 3.7f * s, juce::MathConstants<float>::twoPi);
        repaint();
    }

    // The whole view
    repaintIf (dropHint.advance (s));
    if (help.advance (s))
        repaint (HelpBar::areaIn (getLocalBounds()));
    // The about page moves first because publishArc reads its fade.
    about.advance (s);
    publishArc (s);
}

void PAXE_OPENGL_FINAL_FX::advanceElements (float s)
{
    if (hover_active)
        hover_time += s;
    updateHeard();

    for (int i = 0; i < (int) elements.size(); ++i)
    {
        auto* e = element (i);
        if (e == nullptr)
            continue;

        // What is touched shows its value; what is only looked at shows it a little later and paler.
        const auto before = e->labelHold;
        // The hold falls by 3.1 a second: from 1, a pass of 0.066 s leaves about 0.8, and it is
        // gone after about a third of a second. Touching or hovering can only raise what is left.
        auto hold = juce::jmax (0.0f, before - holdFall * s);
        if (e->finalLabel.starts_with ('+'))
        {
            if ((drag_active && drag_element == i) || (wheel_active && wheel_element == i))
                hold = juce::jmax (1.0f, hold);
            else if (hover_active && hover_element == i)
                hold = juce::jmax (hold, 0.7f * juce::jlimit (0.0f, 1.0f, hover_time - 0.3f));
        }
        if (hold != before)
        {
            // The box is taken before and after the new hold is stored, since the hold may change
            // its extent; the union also wipes what the old label covered.
            const auto area = damageBox (i);
            e->labelHold = hold;
            addDamage (area.getUnion (damageBox (i)));
            repaint (area.getUnion (damageBox (i)).getSmallestIntegerContainer());
        }

        // The countdown pauses while the element is dragged. When it reaches zero the element is
        // redrawn once, to leave its live look.
        if (auto& live = controls[(size_t) i].liveSeconds; live > 0.0f && ! (drag_active && drag_element == i))
        {
            live = juce::jmax (0.0f, live - s);
            if (live <= 0.0f)
                FFX_OR_repaint (i);
        }
    }
}

void PAXE_OPENGL_FINAL_FX::updateHeard()
{
    // The first element with the preset decides, and an unknown preset counts as silent. A button
    // answers with its stored isHeard, so one that depends on a button later in the list sees the
    // state of the previous pass and settles one pass later.
    const auto isAbove0 = [this] (int preset)
    {
        for (size_t i = 0; i < elements.size(); ++i)
            if (const auto* e = elements[i].get(); e != nullptr && e->vpgPreset == preset)
                return isButton (e->kind)         ? controls[i].isHeard
                       : e->guiParams[48] >= 1.0f ? std::abs (e->currentIn - 0.5f) > 0.001f // neutral in its middle
                                                  : e->currentIn > 0.0f;
        return false;
    };
    for (int i = 0; i < (int) elements.size(); ++i)
    {
        const auto* e = element (i);
        if (e == nullptr || ! (isButton (e->kind) || isShape (e->kind)))
            continue;
        const auto& amounts = e->props.amounts;
        // Shapes need no switch, buttons must be on. Without amounts that is enough; with them,
        // one above its neutral value will do.
        const auto heard =
            (isShape (e->kind) || e->currentIn > 0.5f) && (amounts.empty() || std::ranges::any_of (amounts, isAbove0));
        // The new state is stored and compared in one step, so only a change costs a redraw.
        if (std::exchange (controls[(size_t) i].isHeard, heard) == heard)
            continue;
        FFX_OR_repaint (i);
        if (e->props.wayPlace > 0)
            repaint (soundWayArea());
    }
}

void PAXE_OPENGL_FINAL_FX::advanceRangeHandles (float s)
{
    // During a drag the dragged handle stays lit, even if the pointer slips off it.
    const auto hovered = range_drag.has_value() ? range_drag->handle : range_hover;
    const auto hoveredGroup = range_drag.has_value() ? range_drag->link.group : range_hover_group;
    for (int group = 0; group < (int) rangeLights.size(); ++group)
    {
        const auto on = [&] (RangeHandle handle) { return hoveredGroup == group && hovered == handle; };
        auto& [top, bottom, grip, held] = rangeLights[(size_t) group];
        // As arguments both fades are worked out before anyMoved looks at them, so neither stops
        // the other from moving.
        const auto edges = anyMoved (follow (top, on (RangeHandle::top), 4.0f, 7.0f, s),
                                     follow (bottom, on (RangeHandle::bottom), 4.0f, 7.0f, s));
        const auto body = anyMoved (follow (grip, on (RangeHandle::body), 4.0f, 7.0f, s),
                                    follow (held, range_drag.has_value() && on (RangeHandle::body), 4.0f, 7.0f, s));
        if (! edges && ! body)
            continue;
        for (int i = 0; i < (int) elements.size(); ++i)
            if (const auto* e = element (i); e != nullptr && isShape (e->kind) && e->props.visualDst == group)
            {
                // The edges belong to the shape's cached picture and need it redrawn. The grip is
                // painted afresh as an overlay, so a repaint is enough for it.
                if (edges)
                    controls[(size_t) i].needsRedraw = true;
                repaint (damageBox (i).getSmallestIntegerContainer());
            }
    }
}

void PAXE_OPENGL_FINAL_FX::publishArc (float seconds)
{
    auto next = arc;
    next.hasElements = ! elements.empty();
    next.animated = show_animation;
    next.covered = blackout >= 1.0f;
    next.about = about.getFade();
    next.moving = false;
    for (size_t i = 0; i < arc_elements.size(); ++i)
    {
        const auto* e = element (arc_elements[i]);
        // The null test comes first because the index may be -1, which must not reach controls[].
        if (e == nullptr || ! e->visible || ! controls[(size_t) arc_elements[i]].isActive || ! trace_enabled)
            continue;
        if (e->kind == FFX_Element::playedShape)
        {
            next.values[i] = juce::jlimit (0.0f, 1.0f, e->trail.index == 0 ? e->trail.outY : e->trail.inY);
            next.moving |= e->props.trail && e->trail.on;
        }
        else
        {
            next.values[i] = juce::jlimit (0.0f, 1.0f, e->followOut);
        }
    }

    // While the arc moves and values[7] is above 0.5, frames go out even if no value differs from
    // the last one.
    const auto flickers = next.moving && next.values[7] > 0.5f;
    arc_age += seconds;
    // At 6 ms a pass, five passes make 30 ms and are too early; the sixth, at 36 ms, publishes.
    if ((next == arc && ! flickers) || arc_age < arcFrame)
        return;
    arc_age = 0.0f;
    arc = next;
    if (open_gl != nullptr)
        open_gl->publish (arc);
    else
        repaint (ArcPlace (viewSize()).area());
}

//======================================================================================================================

void PAXE_OPENGL_FINAL_FX::resized()
{
    // The shape's box has changed with the view, so the trace needs its new size and place before
    // further records can match.
    VISUALIZER_Update_States();
    midi_learn_mask = {};
}

void PAXE_OPENGL_FINAL_FX::visibilityChanged()
{
    if (isVisible())
        VISUALIZER_Update_States();
    else
        endGestures();
}

void PAXE_OPENGL_FINAL_FX::setOpenGl (bool attached)
{
    if (attached == (open_gl != nullptr))
        return;
    open_gl.reset();
    setOpaque (! attached);
    if (attached)
    {
        open_gl = std::make_unique<OpenGlLayer> (*this);
        // A new layer gets the present state at once, because publishArc stays silent until
        // something changes.
        open_gl->publish (arc);
    }
    repaint();
}

void PAXE_OPENGL_FINAL_FX::setScale (int mask)
{
    if (std::exchange (note_mask, mask) == mask)
        return;
    LAYER_REDRAW[shapeFrames] = true;
    repaint();
}

void PAXE_OPENGL_FINAL_FX::setMidiMap (bool learning, MidiMap map)
{
    // The rows are taken over on each call, but gestures, targets and the text are reset only when
    // learning switches on or off.
    midi_map_rows = std::move (map);
    if (learning != midi_learn)
    {
        endGestures();
        midi_learn = learning;
        midi_learn_target = midi_learn_hover = -1;
        midi_learn_text = learning ? 1.0f : 0.0f;
    }
    // What was learned no longer waits, so that the next click has it learn anew.
    if (const auto* e = element (midi_learn_target);
        e != nullptr
        && std::ranges::find (midi_map_rows, e->paramSlot, &MIDIMAP_Structure::host_param_index) != midi_map_rows.end())
        midi_learn_target = -1;
    repaint();
}

// The rows are moved into the parameter and back again, so ending the mode keeps the map.
void PAXE_OPENGL_FINAL_FX::endMidiLearn() { setMidiMap (false, std::move (midi_map_rows)); }

void PAXE_OPENGL_FINAL_FX::setLockMode (Lock mode)
{
    if (mode == lock_mode)
        return;
    // A gesture begun under the old lock mode is closed before the new one applies.
    endGestures();
    lock_mode = mode;
    if (mode == Lock::user)
    {
        user_lock_reload = true;
        readUserLocks();
    }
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

void PAXE_OPENGL_FINAL_FX::toggleAbout()
{
    // Gestures end while the view is still in front, and the hover state goes afterwards, so that
    // nothing stays lit beneath the page or on the return.
    endGestures();
    about.toggle();
    forgetPointer();
}

void PAXE_OPENGL_FINAL_FX::forgetPointer()
{
    // Only the flags are cleared; hover_element keeps its value, and the next passes fade out what
    // was lit.
    hover_active = side_hover = menu_button_hover = false;
    range_hover = RangeHandle::none;
    midi_learn_hover = -1;
    hoverCell ({});
    about.hover ({});
}

void PAXE_OPENGL_FINAL_FX::setDropHint (int update, const juce::String& pack, const juce::String& preset)
{
    dropHint.show (update, pack, preset);
    repaint();
}

void PAXE_OPENGL_FINAL_FX::set_Preference (int id, bool value, bool notify)
{
    switch (id)
    {
        case preference::fullGraphics:
            show_animation = value;
            repaint();
            break;
        case preference::openGl: repaint(); break;
        case preference::wheelTurnsKnobs: wheel_knobs = value; break;
        // Nothing is stored here, and the notice appears only when notify is set.
        case preference::latencyCompensation:
            if (notify)
                dialogs.notice (
                    productInfo::name + juce::translate (" need restart."),
                    juce::translate ("Changing ") + productInfo::name
                        + juce::translate (" latency compensation requires a restart.\n\nPlease save your project and "
                                           "reload it to activate changes."));
            break;
        case preference::hideMouseOnDrag: hide_cursor = value; break;
        case preference::glowingPoint:
            show_follow_dots = value;
            repaint();
            break;
        case preference::fastAnimation:
            // The timer is restarted only on a real change, since startTimer begins its interval
            // anew.
            if (std::exchange (fast_animation, value) != value)
                startTimer (value ? fastPassMs : calmPassMs);
            break;
        case preference::halfGlow:
            half_glow = value;
            // No real size equals -1 by -1, so the layers no longer count as fitting the view.
            layer_size = { -1, -1 };
            repaint();
            break;
        case preference::invertWheelZoom: wheel_invert = value; break;
        case preference::contrastLabels:
            if (std::exchange (contrasted_labels, value) != value)
            {
                LAYER_REDRAW[background] = true;
                repaint();
            }
            break;
        case preference::rightClickKnobMenu: rclick_menu = value; break;
        case preference::wheelOpensEditor: wheel_opens_editor = value; break;
        default: break;
    }
}
