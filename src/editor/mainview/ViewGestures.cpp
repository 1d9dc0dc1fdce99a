/*
 * Turns mouse events on the main view into parameter changes, menus and hover states. A press
 * finds the control under the pointer and stores what kind of gesture it is; drag and release work
 * from those stored fields, and endGestures closes whatever is open. New values go through
 * Set_Parameter_from_GUI, which wakes sleeping masters, snaps to steps, stores the value and tells
 * the host. The host expects begin and end in pairs, so a begin is sent only when a control really
 * moves, and the pending flags decide whether an end is due. Hovering uses the same hit tests as
 * pressing, so the lights match what a press would do.
 */
#include "editor/mainview/PAXE_OPENGL_FINAL_FX.h"

#include "bus/CommandIds.h"
#include "editor/ComponentMessages.h"
#include "tables/StepIndex.h"

#include <cmath>
#include <limits>

namespace
{
// At this speed about 172 pixels cover the whole range; the fine speed below needs 10000.
constexpr float valuePerPixel = 0.0058f;
constexpr float finePerPixel = 0.0001f;
constexpr int lockDragPixels = 17; // a shorter way is a click that locks the control

float clamped (float v) { return juce::jlimit (0.0f, 1.0f, v); }

// Snaps to one of last + 1 evenly spaced values; with last 4 these are 0, 0.25, 0.5, 0.75 and 1.
// last has to be above 0, as it is the divisor.
float stepped (float value, int last)
{
    const auto step = stepIndex (value, last);
    return step == last ? 1.0f : (float) step / (float) last;
}

/** Where a double click beside a rate knob leads: to the next of the rates that musicians ask for. -1: stays. */
struct RateRow
{
    // Steps of the rate, from 0 to 24; left leads to a lower one and right to a higher one.
    int from, left, right;
};
// Steps without a row of their own, such as 2 or 17, stay where they are on both sides.
constexpr RateRow rateSteps[]{ { 0, -1, 3 },   { 1, -1, 5 },   { 3, 0, 7 },    { 5, 1, 8 },    { 6, -1, 9 },
                               { 7, 3, 10 },   { 8, 5, 11 },   { 9, 6, -1 },   { 10, 7, 12 },  { 11, 8, 14 },
                               { 12, 10, 16 }, { 13, -1, 18 }, { 14, 11, 20 }, { 15, -1, 22 }, { 16, 12, 24 },
                               { 18, 13, -1 }, { 20, 14, -1 }, { 22, 15, -1 }, { 24, 16, -1 } };

/** The next multiple of `grid` below or above a value. */
float nextMultiple (float value, float grid, bool left)
{
    // The tolerance makes a value that float rounding put just beside a multiple count as lying on
    // it. With grid 0.25, a value of 0.5 goes to 0.25 or 0.75, and 0.3 goes to 0.25 or 0.5;
    // without it 0.49999 would step right to 0.5 and seem to stand still.
    constexpr float tolerance = 0.001f;
    const auto position = value / grid;
    return clamped (grid * (left ? std::ceil (position - 1.0f - tolerance) : std::floor (position + 1.0f + tolerance)));
}

/** The digit after a mark in a label, 0 for none. */
int digitAfter (const std::string& label, std::string_view mark)
{
    // Looks at the first place of the mark and at one character after it, so 12 reads as 1.
    const auto at = label.find (mark);
    if (at == std::string::npos || at + mark.size() >= label.size())
        return 0;
    // A 0, a 9 or a letter counts as no digit.
    const auto digit = label[at + mark.size()] - '0';
    return digit >= 1 && digit <= 8 ? digit : 0;
}
} // namespace

//======================================================================================================================
// Values

bool PAXE_OPENGL_FINAL_FX::wakeMasters (int position)
{
    // Switches on what the control needs in order to work: first the sleeping masters it depends
    // on, then its own switch. The result says whether anything was woken, so callers can treat
    // the press as used up.
    auto woke = false;
    for (int module = 0; module < (int) masterSwitches.size(); ++module)
        if (dependsOn (position, module) && masterSwitches[(size_t) module].value <= 0.5f)
        {
            Activate_Master (module);
            post ({ .id = command::refreshActiveSlots });
            woke = true;
        }
    if (controls[(size_t) position].isActive || ! controls[(size_t) position].hasSwitch)
        return woke;

    // Any switch that shows it would do: the first is switched on.
    const auto shows = [position] (const Control& control)
    { return std::ranges::find (control.shows, position) != control.shows.end(); };
    // The distance from the start of the list is the position. clickValue comes back through
    // wakeMasters for this switch, so one that sleeps behind another switch wakes that one too.
    const auto first = (int) (std::ranges::find_if (controls, shows) - controls.begin());
    clickValue (first, 1.0f);
    post ({ .id = command::resetChainStates });
    return true;
}

void PAXE_OPENGL_FINAL_FX::Activate_Master (int module)
{
    // Bound by reference, so that setting value below changes the entry in masterSwitches.
    auto& [position, value] = masterSwitches[(size_t) module];
    if (const auto* e = element (position); e != nullptr && e->currentIn < 0.5f)
    {
        Set_Parameter_from_GUI (position, Change::click, 1.0f);
        activate_flash = 1.0f;
        if (e->guiParams[24] > 0.5f)
            takeGlowSettings (*e);
        // The engine confirms it later; the controls wake at once.
        value = 1.0f;
        update_ACTIVE_OR_SLAVE();
    }
    // Sent and repainted even when the master's control was on already and only the stored value
    // lagged behind.
    post ({ .id = command::resetChainStates });
    repaint();
}

bool PAXE_OPENGL_FINAL_FX::Set_Parameter_from_GUI (int position, Change change, float value)
{
    // Takes the present value as the one before, which is what undo goes back to.
    const auto* e = element (position);
    return e != nullptr && Set_Parameter_from_GUI (position, change, value, e->currentIn);
}

bool PAXE_OPENGL_FINAL_FX::Set_Parameter_from_GUI (int position, Change change, float value, float before)
{
    // The result tells whether the label starts with + or *; it doesn't tell whether the value
    // changed.
    auto* e = element (position);
    if (e == nullptr || hostParameters == nullptr)
        return false;

    if (e->props.updateAllProc)
        post ({ .id = command::refreshActiveSlots });

    value = clamped (value);
    // A sleeping toggle may still hold 1, so a press on it asks for 0. If that press woke
    // something, the button is left on. Buttons with several cells keep the cell that was chosen.
    if ((change == Change::begin || change == Change::click) && wakeMasters (position) && isButton (e->kind)
        && ButtonGrid (*e).numCells() < 2 && value <= 0.0f)
        value = 1.0f; // the press was meant to switch on what slept

    const auto showsValue = ! e->finalLabel.empty() && (e->finalLabel.front() == '+' || e->finalLabel.front() == '*');
    const auto slot = e->paramSlot;
    // A control without a parameter stores nothing and opens no gesture; it just asks for its
    // label.
    if (slot < 0 || slot >= hostParameters->size())
    {
        post (named (viewMessage::RequestLabel{ position }));
        return showsValue;
    }

    if (const auto steps = discreteSteps (*e); steps > 0)
        value = stepped (value, steps - 1);
    // Tested after snapping, so a click that lands on the step already set sends no gesture and no
    // undo record.
    if (constexpr auto same = 0.00001f; change == Change::click && std::abs (value - before) < same)
        return showsValue; // nothing to tell the host, nothing to undo

    const auto store = [&]
    {
        // currentOut follows at once unless the host keeps an output of its own for this slot.
        // linkValues has to be kept in step as well, because rangeLink reads the band from there.
        hostParameters->setValue (slot, value);
        e->currentIn = value;
        if (! hostParameters->keepsOutput (slot))
            e->currentOut = value;
        if (const auto kind = controls[(size_t) position].linkKind; kind >= 0)
            controls[(size_t) position].linkValues[(size_t) kind] = value;
    };

    // begin, set and end make up one long gesture, with the old value recorded at begin. click
    // does all of it in one go; follow does the same without RecordValue, for changes that aren't
    // a step of their own to undo.
    switch (change)
    {
        case Change::set: store(); break;
        case Change::begin:
            post (named (viewMessage::RecordValue{ position, before }));
            hostParameters->beginGesture (slot);
            store();
            break;
        case Change::end: hostParameters->endGesture (slot); break;
        case Change::click:
            post (named (viewMessage::RecordValue{ position, before }));
            hostParameters->beginGesture (slot);
            store();
            hostParameters->endGesture (slot);
            break;
        case Change::follow:
            hostParameters->beginGesture (slot);
            store();
            hostParameters->endGesture (slot);
            break;
    }

    FFX_OR_repaint (position, isKnob (e->kind));
    // A button can decide which other controls show, so that is worked out again after the value
    // is stored.
    if (isButton (e->kind))
        update_HIDE_SHOW_FFX();
    // These two controls decide whether and how the sound trace shows.
    if (position == input_scope || position == display_selector)
        VISUALIZER_Update_States();
    return showsValue;
}

int PAXE_OPENGL_FINAL_FX::discreteSteps (const FFX_Element& e) const
{
    // The element's own count, given in hundredths, goes before the host's: 0.05 makes 5 steps.
    // Below 3 steps, or at 1.0 and above, it doesn't count. A result of 0 means the control runs
    // smoothly.
    if (const auto steps = (int) std::lround (100.0f * e.guiParams[48]); steps >= 3 && e.guiParams[48] < 1.0f)
        return steps;
    if (hostParameters != nullptr && e.paramSlot >= 0 && e.paramSlot < hostParameters->size()
        && hostParameters->isChoice (e.paramSlot))
        if (const auto choices = hostParameters->numChoices (e.paramSlot); choices > 1)
            return choices;
    return 0;
}

/** One change, told to the host and marked as an edit of the preset when it is one. */
void PAXE_OPENGL_FINAL_FX::clickValue (int position, float value)
{
    const auto* e = element (position);
    const auto before = e != nullptr ? e->currentIn : 0.0f;
    Set_Parameter_from_GUI (position, Change::click, value);
    // Compared with the stored value and not with the one asked for, so a click that snapped back
    // isn't reported as an edit.
    if (e != nullptr && e->currentIn != before)
        sendToParent (*this, componentMessage::valueEdited);
}

//======================================================================================================================
// What lies under the pointer

juce::Rectangle<float> PAXE_OPENGL_FINAL_FX::pixelBox (int position) const
{
    // An unknown position gives an empty box, so callers can ask without checking first.
    const auto* e = element (position);
    return e != nullptr ? scaledTo (boxOf (*e), viewSize()) : juce::Rectangle<float>();
}

// A knob answers within a circle of 0.3 of its box width around the centre; the corners are left
// to the side steps of the double click. Other controls answer in their whole box.
bool PAXE_OPENGL_FINAL_FX::isUnder (int position, juce::Point<float> p) const
{
    const auto* e = element (position);
    if (e == nullptr || ! e->visible || ! e->props.allowEdit)
        return false;
    const auto box = pixelBox (position);
    return isKnob (e->kind) ? p.getDistanceFrom (box.getCentre()) <= 0.3f * box.getWidth() : box.contains (p);
}

// The first control really hit wins, in list order. Failing that it is the knob with the nearest
// centre among those whose box holds the point, which is how a double click beside a knob finds
// it.
int PAXE_OPENGL_FINAL_FX::controlAt (juce::Point<float> p) const
{
    auto nearest = -1;
    auto shortest = std::numeric_limits<float>::max();
    for (int i = 0; i < (int) elements.size(); ++i)
    {
        const auto* e = element (i);
        if (e == nullptr || ! (isKnob (e->kind) || isButton (e->kind) || isShape (e->kind)))
            continue;
        if (isUnder (i, p))
            return i;

        const auto box = pixelBox (i);
        const auto distance = p.getDistanceFrom (box.getCentre());
        if (isKnob (e->kind) && e->visible && e->props.allowEdit && box.contains (p) && distance < shortest)
        {
            nearest = i;
            shortest = distance;
        }
    }
    return nearest;
}

//======================================================================================================================
// Press, drag, release

void PAXE_OPENGL_FINAL_FX::mouseDown (const juce::MouseEvent& e)
{
    // While the about view takes the mouse, nothing beneath it sees the press.
    if (about.takesMouse())
        return about.press (e.position);

    // A wheel gesture may still be open, since it ends only after a rest; the host has to hear its
    // end before a new one begins.
    endGestures();
    setHoverHelp ({}); // whoever turns a control wants the meters beneath
    press_pos = e.position;
    for (int i = 0; i < (int) elements.size(); ++i)
    {
        if (! isUnder (i, e.position))
            continue;
        const auto kind = element (i)->kind;
        // While learning, a press changes no values. A control that refuses it lets the search go
        // on to whatever lies beneath.
        if (midi_learn)
        {
            if ((isKnob (kind) || (isButton (kind) && ! e.mods.isPopupMenu())) && pressForMidiLearn (i, e))
                return;
            continue;
        }
        if (isKnob (kind))
            return pressKnob (i, e);
        if (! isButton (kind) && ! isShape (kind))
            continue;
        // Buttons and shapes lock at the press. Knobs have returned above: theirs waits for the
        // release, because the press may still become a drag.
        if (lock_mode == Lock::user)
            return e.mods.isPopupMenu() ? openLockMenu() : toggleUserLock (i);
        return isButton (kind) ? pressButton (i, e) : pressShape (i, e);
    }
}

void PAXE_OPENGL_FINAL_FX::pressKnob (int position, const juce::MouseEvent& e)
{
    // Tells the host nothing yet. drag_pending stays set until the pointer moves, so a plain click
    // opens no gesture.
    const auto& knob = *element (position);
    drag_active = drag_pending = true;
    drag_element = position;
    release_element = -1;
    // Two copies: dragKnob shifts drag_start at the ends, while drag_before stays as the value for
    // undo.
    drag_start = drag_before = knob.currentIn;
    drag_steps = discreteSteps (knob);
    // Knobs with steps have no fine mode, since they would hardly leave a step at that speed.
    drag_fine = drag_steps == 0 && (e.mods.isShiftDown() || e.mods.isPopupMenu());
    glow_phase = 0.0f;
    press_screen_pos = e.source.getScreenPosition();
    // Unbounded movement lets a drag go on past the edge of the screen; the place of the press is
    // stored so that mouseUp can put the pointer back.
    if (hide_cursor && getPeer() != nullptr)
    {
        e.source.enableUnboundedMouseMovement (true);
        pointer_hidden = true;
    }
    FFX_OR_repaint (position, true);
}

bool PAXE_OPENGL_FINAL_FX::pressForMidiLearn (int position, const juce::MouseEvent& e)
{
    const auto& control = *element (position);
    // Without a parameter there is nothing to bind, and the caller looks further.
    if (control.paramSlot < 0)
        return false;

    // Removing all the bindings asks first; the message goes out only after OK. With no rows the
    // Alt key has no effect here.
    if (e.mods.isAltDown() && ! midi_map_rows.empty())
    {
        dialogs.question (juce::translate ("Confirm Clearing All MIDI Learned Controls?"),
                          juce::translate ("Click OK to proceed with removing current MIDI learning assignments."),
                          [this] (bool ok)
                          {
                              if (ok)
                                  post ({ .id = command::clearMidiMappings });
                          });
        return true;
    }

    const auto clear = e.mods.isShiftDown();
    // A second press on the waiting control calls the learning off, and Shift removes its binding;
    // both leave no target. The message below tells the three cases apart by this new target.
    midi_learn_target = clear || midi_learn_target == position ? -1 : position;
    midi_learn_phase = 0.0f;
    using How = midiMessage::EditMidiBinding::How;
    post (named (midiMessage::EditMidiBinding{ control.paramSlot, clear                           ? How::remove
                                                                  : midi_learn_target == position ? How::learn
                                                                                                  : How::leave }));
    repaint();
    return true;
}

void PAXE_OPENGL_FINAL_FX::pressButton (int position, const juce::MouseEvent& e)
{
    const auto& button = *element (position);
    const ButtonGrid grid (button);
    auto value = 1.0f;
    // A button with fewer than two cells is a switch: it toggles, or it stays on for as long as it
    // is held.
    if (grid.numCells() < 2)
    {
        const auto toggles = button.guiParams[13] > 0.5f;
        if (toggles && button.currentIn > 0.5f)
            value = 0.0f;
        if (button.guiParams[24] > 0.5f)
        {
            takeGlowSettings (button);
            activate_flash = 1.0f;
        }
        // Remembered so that mouseUp can send the 0; a toggle leaves nothing to do there.
        momentary_button = toggles ? -1 : position;
    }
    else
    {
        const auto cells = get_Button_Sub_Element (button, grid);
        const auto hit =
            std::ranges::find_if (cells, [&] (auto cell) { return scaledTo (cell, viewSize()).contains (e.position); });
        // A press in the gap between cells changes nothing.
        if (hit == cells.end())
            return;
        // The cells spread evenly over 0 to 1: the third of four gives 2 / 3.
        value = (float) (hit - cells.begin()) / (float) (grid.numCells() - 1);
    }
    clickValue (position, value);
    post ({ .id = command::resetChainStates });
}

void PAXE_OPENGL_FINAL_FX::pressShape (int position, const juce::MouseEvent& e)
{
    const auto& shape = *element (position);
    const auto onMenuButton = menuButtonArea (pixelBox (position), (float) getHeight()).contains (e.position);
    // The range comes first, but only when both of its knobs exist and the press asks for no menu.
    // Otherwise the edges and the grip are just part of the shape.
    if (const auto link = rangeLink (position);
        link.range >= 0 && link.offset >= 0 && ! onMenuButton && ! e.mods.isPopupMenu())
        if (const auto handle = rangeHandleAt (e.position, pixelBox (position), bandOf (position));
            handle != RangeHandle::none)
            return pressRange (position, handle, link);

    // On a sleeping shape the first press only wakes it; the menu or the editor takes another.
    if (wakeMasters (position))
        return;

    if (e.mods.isPopupMenu() || onMenuButton)
    {
        // The digit pairs a shape with its knob: MORPHMENUDST3 belongs to MORPHMENUSRC3. Without a
        // digit the menu opens with no knob, as -1.
        const auto digit = digitAfter (shape.finalLabel, "MORPHMENUDST");
        openMorphMenu (position, digit > 0 ? findLabel ("MORPHMENUSRC" + juce::String (digit), isKnob, position) : -1);
    }
    else if (onEditShape != nullptr)
    {
        onEditShape (position, 0.0f, 1.0f);
    }
}

void PAXE_OPENGL_FINAL_FX::mouseDrag (const juce::MouseEvent& e)
{
    // A range drag leaves drag_active unset, so it has to be asked for first.
    if (range_drag.has_value())
        return dragRange (e.position);
    if (! drag_active)
        return;

    if (drag_pending)
    {
        const auto way = juce::roundToInt (e.position.getDistanceFrom (press_pos));
        // In lock mode up to 17 pixels still count as a click; otherwise any way that rounds to at
        // least one pixel starts the drag.
        if (way <= (lock_mode == Lock::user ? lockDragPixels : 0))
            return;
        drag_pending = false;
        // The begin that pressKnob held back. The end in endGestures relies on drag_pending being
        // false from here on.
        Set_Parameter_from_GUI (drag_element, Change::begin, drag_start, drag_before);
    }
    dragKnob (e.position);
}

void PAXE_OPENGL_FINAL_FX::dragKnob (juce::Point<float> p)
{
    const auto way = std::round (p.y - press_pos.y);
    // Few steps turn faster: 5 steps give three times the speed, about 57 pixels for the whole
    // range. 15 steps equal a smooth knob, and 30 are half as fast.
    const auto speed = drag_fine ? finePerPixel : valuePerPixel * (drag_steps < 3 ? 1.0f : 15.0f / (float) drag_steps);
    // Up raises the value, since y grows downwards: 30 pixels up from 0.5 give 0.674. From 0.9, 50
    // pixels up would give 1.19; the value stops at 1, drag_start becomes 0.71, and one pixel back
    // already gives 0.9942.
    const auto value = clamped (drag_start - way * speed);

    // At the ends the way starts anew, so that turning back answers at once.
    if (value <= 0.0f)
        drag_start = way * speed;
    else if (value >= 1.0f)
        drag_start = 1.0f + way * speed;
    Set_Parameter_from_GUI (drag_element, Change::set, value);
}

// Settles a range drag, a held button and a knob in that order. For a knob, whether it moved
// decides between an edit and a click, and a click means the lock or a menu.
void PAXE_OPENGL_FINAL_FX::mouseUp (const juce::MouseEvent& e)
{
    // While the range is full, its edges are the shape's own: a press that didn't move them meant the shape.
    if (range_drag.has_value() && ! range_drag->begun && range_drag->handle != RangeHandle::body
        && range_drag->link.rangeValue >= 1.0f && onEditShape != nullptr)
        return onEditShape (std::exchange (range_drag, std::nullopt)->shape, 0.0f, 1.0f);
    endRangeDrag();

    // Cleared before the 0 is sent, so the button can't be let go twice.
    if (const auto button = std::exchange (momentary_button, -1); button >= 0)
    {
        clickValue (button, 0.0f);
        post ({ .id = command::resetChainStates });
    }

    if (! drag_active)
        return;

    // Both are copied, because endGestures resets the fields they come from.
    const auto knob = drag_element;
    const auto moved = ! drag_pending;
    if (pointer_hidden)
    {
        // The bounds come back before the pointer is placed where the press was, so it reappears
        // on the knob.
        e.source.enableUnboundedMouseMovement (false);
        juce::Desktop::setMousePosition (press_screen_pos.roundToInt());
        pointer_hidden = false;
    }
    // The host hears the end of the gesture before the label is set, a menu opens or the knob
    // springs back.
    endGestures();
    if (moved)
    {
        set_FFX_Label_Value (knob, nullptr, true);
        sendToParent (*this, componentMessage::valueEdited);
    }
    else if (lock_mode == Lock::user)
    {
        return e.mods.isPopupMenu() ? openLockMenu() : toggleUserLock (knob);
    }
    else if (e.mods.isPopupMenu())
    {
        const auto& control = *element (knob);
        const auto digit = digitAfter (control.finalLabel, "MORPHMENUSRC");
        const auto shape = digit > 0 ? findLabel ("MORPHMENUDST" + juce::String (digit), isShape, knob) : -1;
        // The menu of the paired shape goes first, provided that it isn't a dynamics one and has a
        // shape loaded. Otherwise the value menu opens, if that is switched on.
        if (shape >= 0 && ! element (shape)->props.dynamics && controls[(size_t) shape].shape.has_value())
            openMorphMenu (shape, knob);
        else if (rclick_menu)
            openValueMenu (knob);
    }

    // Looked up again by position after the calls above. follow makes the way back a gesture of
    // its own without an undo record, so undo returns to the value before the drag.
    if (const auto* control = element (knob); control != nullptr && control->props.resetOnRelease)
        Set_Parameter_from_GUI (knob, Change::follow, control->defaultValue);
}

// Can be called at any time: each flag is cleared as it is read, so a second call finds nothing to
// end.
void PAXE_OPENGL_FINAL_FX::endGestures()
{
    endRangeDrag();
    if (std::exchange (wheel_active, false))
        Set_Parameter_from_GUI (wheel_element, Change::end, 0.0f);
    if (! std::exchange (drag_active, false))
        return;

    // Keeps the knob known after the drag, until the next press on a knob clears it.
    release_element = drag_element;
    // While still pending no begin was sent, so there is no end to send.
    if (! std::exchange (drag_pending, false))
        Set_Parameter_from_GUI (drag_element, Change::end, 0.0f);
    FFX_OR_repaint (drag_element);
    drag_element = -1;
}

//======================================================================================================================
// Double click

void PAXE_OPENGL_FINAL_FX::mouseDoubleClick (const juce::MouseEvent& e)
{
    if (lock_mode == Lock::user || midi_learn || about.takesMouse())
        return;

    const auto position = controlAt (e.position);
    const auto* control = element (position);
    if (control == nullptr)
        return;
    if (isKnob (control->kind))
    {
        // The press before it may have left a gesture open; it is closed before the click opens
        // its own.
        endGestures();
        doubleClickKnob (position, e.position);
    }
    else if (isShape (control->kind))
    {
        if (const auto link = rangeLink (position); link.range >= 0 && link.offset >= 0)
            doubleClickRange (rangeHandleAt (e.position, pixelBox (position), bandOf (position)), link);
    }
}

// No value means that this knob has no side steps. The present value back means that it has them
// but can't go further this way.
std::optional<float> PAXE_OPENGL_FINAL_FX::sideStep (const FFX_Element& e, bool left) const
{
    const auto& p = e.props;
    const auto value = e.currentIn;
    // Twelve steps of 127 at a time, stopped at the ends: 60 goes to 72, and 120 to 127.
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
        // A step without a row, or a -1 in its row, gives the present value back.
        const auto rate = stepIndex (value, 24);
        const auto* row = std::ranges::find (rateSteps, rate, &RateRow::from);
        const auto to = row == std::end (rateSteps) ? -1 : left ? row->left : row->right;
        return to >= 0 ? (float) to / 24.0f : value;
    }
    if (const auto digit = digitAfter (e.finalLabel, "MORPHMENUSRC"); digit > 0)
    {
        const auto* shape = element (findLabel ("MORPHMENUDST" + juce::String (digit), isShape));
        // One grid line per shape: 5 shapes lie 0.25 apart. A single shape would divide by zero,
        // so the knob stays.
        return shape != nullptr && shape->shapeCount > 1
                   ? nextMultiple (value, 1.0f / (float) (shape->shapeCount - 1), left)
                   : value;
    }
    return std::nullopt;
}

void PAXE_OPENGL_FINAL_FX::doubleClickKnob (int position, juce::Point<float> p)
{
    const auto& knob = *element (position);
    const auto box = pixelBox (position);
    const auto aside = p.x - box.getCentreX();
    const auto left = aside < 0.0f;
    auto value = knob.defaultValue;
    // Far enough from the centre a side step goes before all else. Nearer, or on a knob without
    // side steps, the click leads to the default value or one of the special cases below.
    if (const auto step = sideStep (knob, left); std::abs (aside) > sideZone * box.getWidth() && step.has_value())
    {
        value = *step;
        // At the end of the steps nothing moves, so nothing flashes.
        if (value != knob.currentIn)
            click_flash = { 1.0f, left, box.getCentre(), box.getWidth() };
    }
    else if (knob.props.globalPhase)
    {
        // Alternates: from 0 it goes to 0.5, from anywhere else to the default.
        value = knob.currentIn != 0.0f ? knob.defaultValue : 0.5f;
    }
    else if (knob.props.randomDbColour)
    {
        value = juce::jmin (0.9999999f, juce::Random::getSystemRandom().nextFloat());
    }
    clickValue (position, value);
    // The wheel's sum still holds the old value; without this the next turn on a stepped knob
    // would jump back to it.
    wheel_sum.reset();
    post ({ .id = command::resetChainStates });
}

//======================================================================================================================
// Wheel

void PAXE_OPENGL_FINAL_FX::mouseWheelMove (const juce::MouseEvent& e, const juce::MouseWheelDetails& wheel)
{
    // During a drag the wheel would end the drag's gesture through wheelKnob, so it is ignored.
    if (! isVisible() || about.takesMouse() || drag_active)
        return;

    for (int i = 0; i < (int) elements.size(); ++i)
    {
        if (! isUnder (i, e.position))
            continue;
        const auto& control = *element (i);
        if (isKnob (control.kind) && wheel_knobs)
        {
            // A deltaY of 1 gives about 0.38, or a tenth of that with Shift.
            const auto delta = wheel.deltaY * (e.mods.isShiftDown() ? 0.05f : 0.5f) * 2.3f * 0.333f;
            return wheelKnob (i, wheel.isReversed ? -delta : delta);
        }
        if (isShape (control.kind) && control.props.zoomable && wheel_opens_editor && onEditShape != nullptr)
        {
            // The system's reversal and the user's setting cancel each other out when both are on.
            const auto way = wheel.isReversed != wheel_invert ? -wheel.deltaY : wheel.deltaY;
            if (const auto part = zoom.turn (pixelBox (i), way, e.position.x))
                onEditShape (i, part->getStart(), part->getEnd());
            // Returns even when the turn wasn't enough to open, so that nothing beneath the shape
            // reacts to it.
            return;
        }
    }
}

void PAXE_OPENGL_FINAL_FX::wheelKnob (int position, float delta)
{
    // The host hears one gesture for a whole turn; it ends when the wheel has rested.
    if (! wheel_active || wheel_element != position)
    {
        // Ends the gesture of another knob first, so that one is open at a time.
        endGestures();
        const auto value = element (position)->currentIn;
        Set_Parameter_from_GUI (position, Change::begin, value);
        wheel_active = true;
        wheel_element = position;
        // Another knob starts from its own value; the same knob goes on from the sum it had.
        if (! wheel_sum.has_value() || wheel_sum->first != position)
            wheel_sum = { position, value };
    }
    const auto& knob = *element (position);
    // On a stepped knob small turns would be snapped away one by one, so they add up in wheel_sum
    // until the next step is reached. A smooth knob reads its present value, so a change from
    // elsewhere in between isn't lost.
    const auto from = discreteSteps (knob) > 0 ? wheel_sum->second : knob.currentIn;
    wheel_sum->second = clamped (from + delta);
    wheel_fade = 1.0f;
    Set_Parameter_from_GUI (position, Change::set, wheel_sum->second);
    sendToParent (*this, componentMessage::valueEdited);
}

//======================================================================================================================
// Hover

void PAXE_OPENGL_FINAL_FX::mouseMove (const juce::MouseEvent& e)
{
    if (about.takesMouse())
        return about.hover (e.position);
    // While something is held, the lights stay with it.
    if (drag_active || range_drag.has_value())
        return;

    auto handle = RangeHandle::none;
    const auto nearest = controlAt (e.position);
    // nearest can be a knob that is only close by; hovered is set just when a press here would hit
    // it.
    const auto hovered = isUnder (nearest, e.position) ? nearest : -1;
    const auto box = pixelBox (nearest);
    const auto left = e.position.x < box.getCentreX();
    const auto isBeside =
        nearest >= 0 && hovered < 0 && std::abs (e.position.x - box.getCentreX()) > sideZone * box.getWidth();
    const auto step = isBeside ? sideStep (*element (nearest), left) : std::nullopt;
    // The side lights up only where a double click would change the value, so not at the last
    // step.
    side_hover = step && std::abs (*step - element (nearest)->currentIn) > 0.0001f;
    // The level is carried over, so that moving to the other side doesn't make the light start
    // anew.
    if (side_hover)
        hover_flash = { hover_flash.level, left, box.getCentre(), box.getWidth() };

    const auto* control = element (hovered);
    const auto shape = control != nullptr && isShape (control->kind) ? hovered : -1;
    menu_button_hover = shape >= 0 && menuButtonArea (pixelBox (shape), (float) getHeight()).contains (e.position);
    if (shape >= 0)
    {
        // The shape stays stored after the pointer has left it, so its old area is repainted only
        // when another one takes over.
        if (const auto before = std::exchange (edit_hover_element, shape); before != shape)
            repaint (pixelBox (before).getSmallestIntegerContainer()); // without its marks
        if (const auto link = rangeLink (shape); link.range >= 0 && link.offset >= 0)
        {
            range_hover_group = link.group;
            handle =
                menu_button_hover ? RangeHandle::none : rangeHandleAt (e.position, pixelBox (shape), bandOf (shape));
        }
    }
    range_hover = handle;
    // Done before the early return below, because the cell can change while the pointer stays on
    // the same button.
    hoverCell (cellAt (hovered, e.position));
    setMouseCursor (shape < 0 || handle == RangeHandle::body ? juce::MouseCursor::NormalCursor
                    : handle != RangeHandle::none            ? juce::MouseCursor::UpDownResizeCursor
                                                             : juce::MouseCursor::PointingHandCursor);
    if (midi_learn && midi_learn_hover != hovered)
    {
        midi_learn_hover = control != nullptr && ! isShape (control->kind) ? hovered : -1;
        repaint();
    }

    // Still the same control, or still none: the time and the help text are left as they are.
    if (hovered == hover_element && hover_active == (hovered >= 0))
        return;
    if (hovered != hover_element)
        hover_time = 0.0f;
    hover_active = hovered >= 0;
    // Leaving keeps the last control in hover_element; hover_active tells whether the pointer is
    // still on it.
    if (hovered >= 0)
        hover_element = hovered;

    juce::String text;
    // The help text is what follows the last :: of the label; a label without one clears it.
    if (control != nullptr && control->finalLabel.find ("::") != std::string::npos)
        text = juce::String (juce::CharPointer_UTF8 (control->finalLabel.c_str()))
                   .fromLastOccurrenceOf ("::", false, false);
    setHoverHelp (text);
}

juce::Rectangle<float> PAXE_OPENGL_FINAL_FX::cellAt (int position, juce::Point<float> p) const
{
    const auto* e = element (position);
    if (e == nullptr || ! isButton (e->kind))
        return {};
    const ButtonGrid grid (*e);
    // A button with one cell lights up as a whole.
    if (grid.numCells() < 2)
        return insetCell (pixelBox (position));
    for (const auto& cell : get_Button_Sub_Element (*e, grid))
        if (const auto box = scaledTo (cell, viewSize()); box.contains (p))
            return insetCell (box);
    return {};
}

void PAXE_OPENGL_FINAL_FX::hoverCell (juce::Rectangle<float> cell)
{
    if (cell == hover_cell)
        return;
    // Covers the old and the new cell at once, with one pixel more for the soft borders of the
    // drawing.
    repaint (std::exchange (hover_cell, cell).getUnion (cell).getSmallestIntegerContainer().expanded (1));
}

void PAXE_OPENGL_FINAL_FX::setHoverHelp (const juce::String& text)
{
    // The parent is told about changes only, and the text is stored before the message, so it can
    // be read from there.
    if (hover_help == text)
        return;
    hover_help = text;
    sendToParent (*this, componentMessage::hoverHelp);
}

void PAXE_OPENGL_FINAL_FX::mouseExit (const juce::MouseEvent&)
{
    forgetPointer();
    setHoverHelp ({});
}

//======================================================================================================================
// The range of a shape

PAXE_OPENGL_FINAL_FX::RangeLink PAXE_OPENGL_FINAL_FX::rangeLink (int position) const
{
    // Collects the two knobs that share the shape's group: kind 1 is the range, kind 2 the offset,
    // and the first of each counts. Either may stay unset, which is why callers test both for
    // being at least 0.
    RangeLink link;
    const auto* shape = element (position);
    if (shape == nullptr || shape->props.visualDst < 0)
        return link;

    link.group = shape->props.visualDst;
    for (int i = 0; i < (int) elements.size(); ++i)
    {
        const auto p = (size_t) i;
        if (controls[p].linkGroup != link.group)
            continue;
        if (controls[p].linkKind == 1 && link.range < 0)
        {
            link.range = i;
            // Taken from linkValues, which store() updates, and held within 0 to 1 so that the
            // band can't leave the shape.
            link.rangeValue = clamped (controls[p].linkValues[1]);
        }
        else if (controls[p].linkKind == 2 && link.offset < 0)
        {
            link.offset = i;
            link.offsetValue = clamped (controls[p].linkValues[2]);
        }
    }
    return link;
}

ShapeBand PAXE_OPENGL_FINAL_FX::bandOf (int position) const
{
    const auto link = rangeLink (position);
    return { pixelBox (position), link.rangeValue, link.offsetValue };
}

// Only remembers the state at the press. The knobs hear nothing until dragRange sees a movement,
// measured from press_pos, which mouseDown has set.
void PAXE_OPENGL_FINAL_FX::pressRange (int position, RangeHandle handle, const RangeLink& link)
{
    range_drag = RangeDrag{ position, handle, link, false };
    // A full range has no place of its own yet: it starts in the middle.
    if (handle == RangeHandle::body && link.rangeValue >= 1.0f)
        range_drag->link.offsetValue = 0.5f;
}

void PAXE_OPENGL_FINAL_FX::dragRange (juce::Point<float> p)
{
    auto& drag = *range_drag;
    const auto& link = drag.link;
    const auto box = pixelBox (drag.shape);
    const auto height = box.getHeight();
    const auto way = p - press_pos;
    // Under one pixel it is still a click, which mouseUp may pass on to the editor.
    if (! drag.begun && way.getDistanceFromOrigin() < 1.0f)
        return;
    // Sent once, to both knobs, before the first value; endRangeDrag looks at begun to know that
    // two ends are due.
    if (! std::exchange (drag.begun, true))
        for (const auto knob : { link.range, link.offset })
            Set_Parameter_from_GUI (knob, Change::begin, element (knob)->currentIn);

    // Turns a bottom edge back into an offset: bottom 0.3 with range 0.4 leaves 0.6 free, so 0.5.
    // At a full range the divisor would be 0.
    const auto offsetFor = [] (float bottom, float range) { return range >= 1.0f ? 0.5f : bottom / (1.0f - range); };
    if (drag.handle == RangeHandle::top)
    {
        // Moves the top and keeps the bottom: with a height of 100, 10 pixels down take a top of
        // 0.7 to 0.6, and with the bottom at 0.3 the range is 0.3.
        const auto range = juce::jlimit (link.bottom(), 1.0f, link.top() - way.y / height) - link.bottom();
        return setRange (link, range, offsetFor (link.bottom(), range));
    }
    if (drag.handle == RangeHandle::bottom)
    {
        // Can't pass the top, so the band closes to 0 instead of turning over.
        const auto bottom = juce::jlimit (0.0f, link.top(), link.bottom() - way.y / height);
        const auto range = link.top() - bottom;
        return setRange (link, range, offsetFor (bottom, range));
    }

    // Sideways it widens, up and down it moves.
    const auto dead = 0.1f * height;
    // The first tenth of the height sideways is ignored and then subtracted: at height 100, 10
    // pixels give 0 and 14 give 4, so a slightly slanted move doesn't widen the band.
    const auto aside = std::abs (way.x) <= dead ? 0.0f : way.x - std::copysign (dead, way.x);
    auto range = clamped (1.7f / box.getWidth() * aside + link.rangeValue);
    // The speed grows with the range, from once to four times the height's share. What goes past
    // an end narrows the band by half the excess: an offset of -0.4 takes a range of 0.5 to 0.3.
    const auto offset = link.offsetValue - (3.0f * range + 1.0f) / height * way.y;
    if (offset > 1.0f)
        range = clamped (range - 0.5f * (offset - 1.0f));
    else if (offset < 0.0f)
        range = clamped (range + 0.5f * offset);
    setRange (link, range, clamped (offset));
}

void PAXE_OPENGL_FINAL_FX::setRange (const RangeLink& link, float range, float offset)
{
    Set_Parameter_from_GUI (link.range, Change::set, range);
    Set_Parameter_from_GUI (link.offset, Change::set, offset);
}

void PAXE_OPENGL_FINAL_FX::endRangeDrag()
{
    // Emptied before the ends are sent, so a call that comes back in here finds no drag.
    const auto drag = std::exchange (range_drag, std::nullopt);
    if (! drag.has_value() || ! drag->begun)
        return;
    for (const auto knob : { drag->link.range, drag->link.offset })
        Set_Parameter_from_GUI (knob, Change::end, 0.0f);
    sendToParent (*this, componentMessage::valueEdited);
}

void PAXE_OPENGL_FINAL_FX::doubleClickRange (RangeHandle handle, const RangeLink& link)
{
    auto range = 1.0f, offset = 0.5f;
    if (handle == RangeHandle::none)
        return;
    if (handle == RangeHandle::top)
    {
        // Opens up to the top and keeps the bottom: 0.25 gives range 0.75 with offset 1. If that
        // makes the range full, the offset goes to the middle.
        range = 1.0f - link.bottom();
        offset = link.bottom() <= 0.0f ? 0.5f : 1.0f;
    }
    else if (handle == RangeHandle::bottom)
    {
        // Opens down to 0 and keeps the top, which then equals the range.
        range = link.top();
        offset = link.top() >= 1.0f ? 0.5f : 0.0f;
    }
    // The press before has started a range drag; it is dropped before the clicks open gestures of
    // their own. link was read by the caller and stays valid.
    endGestures();
    // A knob that already stands right is skipped, so it makes no undo record.
    if (element (link.range)->currentIn != range)
        clickValue (link.range, range);
    if (element (link.offset)->currentIn != offset)
        clickValue (link.offset, offset);
}
