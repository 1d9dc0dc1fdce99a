/*
 * Keeps the view's list of elements and what is derived from it per position: shown shapes, module
 * dependence, hiding, links and redraw flags. A new list resets this state and rebuilds it in a
 * fixed order; later reports from the engine change one element and recompute what depends on it.
 * Button values feed update_HIDE_SHOW_FFX, which ends in update_ACTIVE_OR_SLAVE, where the module
 * switches join in to decide what is active. FFX_OR_repaint asks for repaints and marks cached
 * pictures as stale. Positions hold until the next list, while an Identity can be looked up again.
 */
#include "editor/mainview/PAXE_OPENGL_FINAL_FX.h"

namespace
{
/** Master modules: a switch wakes controls. All go by their numbers in preset files, as in ":H(n)" and ":S(n)". */
struct ModuleRow
{
    // Serves both as the bit number in a control's masters and as the index into masterSwitches.
    int module;
    int switchPreset;
    std::vector<int> controls;
};
// Module 2 lists no controls of its own, yet its switch must be tracked, because dependsOn reads
// it for the shared controls 3 and 4.
const ModuleRow modules[]{ { 0, 25, { 3, 4, 5, 6, 29 } }, { 1, 24, { 20 } }, { 2, 30, {} } };

/** The second filter listens to the cutoff and resonance of the first, so that they are awake with either. */
constexpr int firstFilter = 0, secondFilter = 2;
constexpr std::array sharedControls{ 3, 4 };

// A value of exactly 0.5 counts as on for a module switch, but as off for a button that hides or
// shows.
constexpr float onThreshold = 0.5f;
constexpr float restSeconds = 0.25f; // after which a moved knob goes back into the cached picture

/** Other controls are neither hidden nor shown by a switch. */
constexpr bool canHide (int kind)
{
    // The comparison takes in all kinds from followShape to otherShape, so their order in the enum
    // matters.
    return (kind >= FFX_Element::followShape && kind <= FFX_Element::otherShape) || isKnob (kind) || isButton (kind);
}
} // namespace

void PAXE_OPENGL_FINAL_FX::setHostParameters (HostParameters* p) { hostParameters = p; }

//======================================================================================================================

FFX_Element* PAXE_OPENGL_FINAL_FX::element (int position) const
{
    // Null stands for a position out of range, such as the -1 of a failed search, as well as for
    // an empty slot, so callers need one test. The list keeps ownership, and the pointer is good
    // until the list is replaced.
    return position >= 0 && position < (int) elements.size() ? elements[(size_t) position].get() : nullptr;
}

int PAXE_OPENGL_FINAL_FX::find (Identity id) const
{
    for (int i = 0; i < (int) elements.size(); ++i)
        if (const auto* e = element (i); e != nullptr && e->level == id.level && e->index == id.index)
            return i;
    return -1;
}

// The text may stand anywhere in the label, and the first match in list order wins. The position
// given as except is passed over.
int PAXE_OPENGL_FINAL_FX::findLabel (const juce::String& part, bool (*kind) (int), int except) const
{
    const auto text = part.toStdString();
    for (int i = 0; i < (int) elements.size(); ++i)
        if (const auto* e = element (i);
            e != nullptr && i != except && kind (e->kind) && e->finalLabel.find (text) != std::string::npos)
            return i;
    return -1;
}

bool PAXE_OPENGL_FINAL_FX::dependsOn (int position, int module) const
{
    // While the second filter is on, controls 3 and 4 stop depending on the first, so switching
    // the first off leaves them awake.
    const auto* e = element (position);
    if (e != nullptr && module == firstFilter && masterSwitches[secondFilter].value >= onThreshold
        && std::ranges::find (sharedControls, e->vpgPreset) != sharedControls.end())
        return false;
    // One bit per module: masters of 2, binary 10, means that the control depends on module 1
    // alone.
    return (controls[(size_t) position].masters >> module & 1u) != 0;
}

//======================================================================================================================

void PAXE_OPENGL_FINAL_FX::set_FFX_List_And_Rebuilt_OPENGL (FFX_List list)
{
    // A list that is too long is refused whole and the old one stays, since positions index tables
    // of fixed size.
    if (list.size() >= (size_t) maxElements)
        return;

    // Running gestures refer to positions in the old list, so they have to end before it is
    // replaced.
    endGestures();
    elements = std::move (list);
    input_scope = display_selector = visualiser_element = -1;
    hover_element = edit_hover_element = release_element = midi_learn_hover = midi_learn_target = wheel_element = -1;
    range_hover = RangeHandle::none;
    wheel_sum.reset();
    midi_learn_mask = {};
    // The module bits are added with |= further down, so leftovers from the old list would stick
    // without this reset.
    controls.fill ({});
    masterSwitches.fill ({});

    for (int i = 0; i < (int) elements.size(); ++i)
    {
        const auto* e = element (i);
        if (e == nullptr)
            continue;
        if (isButton (e->kind))
        {
            const juce::String label (juce::CharPointer_UTF8 (e->finalLabel.c_str()));
            // The digits right after ":INVISU" must read as 1, in upper or lower case. A label
            // without that text gives an empty string, which reads as 0.
            if (e->props.invisible && label.fromFirstOccurrenceOf (":INVISU", false, true).getIntValue() == 1)
            {
                input_scope = i;
                scope_colour = juce::Colour (e->colours[1]).withAlpha (1.0f);
            }
            else if (e->props.displayOnly)
            {
                display_selector = i;
            }
            if (e->guiParams[24] > 0.5f)
                takeGlowSettings (*e);
        }
        if (isShape (e->kind) && e->props.outputVisual)
            visualiser_element = i;
        // This is a copy, which setDisplayShape can replace apart from the element's own shape.
        // openMorphMenu opens just where one is present.
        if (e->shape != nullptr)
            controls[(size_t) i].shape = *e->shape;

        // A control can depend on several modules, one bit each; number 20 sets bit 1. The
        // switches take their element's present output, so the first pass of
        // update_ACTIVE_OR_SLAVE already judges by real values.
        for (const auto& row : modules)
        {
            if (std::ranges::find (row.controls, e->vpgPreset) != row.controls.end())
                controls[(size_t) i].masters |= 1u << row.module;
            if (e->vpgPreset == row.switchPreset)
                masterSwitches[(size_t) row.module] = { i, e->currentOut };
        }
    }

    update_ACTIVE_OR_SLAVE();
    update_VISUAL_DST_SRC();

    // One preset number may belong to several elements, and all of them are taken. Negative
    // numbers give none.
    const auto positionsOf = [this] (const std::vector<int>& presets)
    {
        std::vector<int> positions;
        for (const auto preset : presets)
            for (int i = 0; preset >= 0 && i < (int) elements.size(); ++i)
                if (const auto* e = element (i); e != nullptr && e->vpgPreset == preset)
                    positions.push_back (i);
        return positions;
    };
    for (int i = 0; i < (int) elements.size(); ++i)
        if (const auto* e = element (i); e != nullptr && isButton (e->kind))
        {
            controls[(size_t) i].hides = positionsOf (e->props.hides);
            controls[(size_t) i].shows = positionsOf (e->props.shows);
        }

    // Places 0 and 1 accept played shapes, the later ones knobs or buttons. A place without a
    // match gets -1.
    for (int i = 0; i < (int) arc_elements.size(); ++i)
        arc_elements[(size_t) i] = findLabel (
            "QUVEXARC" + juce::String (i), i < 2 ? [] (int kind) { return kind == FFX_Element::playedShape; }
                                                 : [] (int kind) { return isKnob (kind) || isButton (kind); });

    // This has to follow the filling of hides and shows, or the buttons would have no effect until
    // one of them changed.
    update_HIDE_SHOW_FFX();
    updateHeard();
    VISUALIZER_Update_States();
    redrawEverything();
    publishArc (0.0f);
}

// The rebuild calls this for each button that asks for it, so the last one in the list decides the
// panel.
void PAXE_OPENGL_FINAL_FX::takeGlowSettings (const FFX_Element& e)
{
    panel = e.guiParams;
    panel_colour = juce::Colour (e.colours[10]).withAlpha (1.0f);
    all_dirty_soon = true;
}

void PAXE_OPENGL_FINAL_FX::redrawEverything()
{
    for (auto& control : controls)
        control.needsRedraw = true;
    LAYER_REDRAW = { true, true, true, true, false, true };
    repaint();
}

//======================================================================================================================

void PAXE_OPENGL_FINAL_FX::setDisplayShape (int position, const PAXE_SHAPE_Store& shape)
{
    // Once a shape is shown, the element's own shape is used without a test, so the caller must
    // know that it exists. SP is carried over to it within 0 to 1000, so 1200 is stored as 1000
    // there, while the shown copy keeps the value it was given.
    auto& shown = controls[(size_t) position].shape;
    if (shown.has_value() && shape.SP != element (position)->shape->SP)
        element (position)->shape->SP = juce::jlimit (0.0f, 1000.0f, shape.SP);
    shown = shape;
}

void PAXE_OPENGL_FINAL_FX::setElementShape (int position, const PAXE_SHAPE_Store& shape)
{
    // Elements without a shape stop here, before setDisplayShape relies on one.
    if (const auto* e = element (position); e == nullptr || e->shape == nullptr)
        return;
    setDisplayShape (position, shape);
    FFX_OR_repaint (position);
}

void PAXE_OPENGL_FINAL_FX::set_FFX_UPDATE_OPENGL (const viewMessage::ElementMoved& now)
{
    const auto position = now.element;
    auto* e = element (position);
    if (e == nullptr)
        return;

    // Compared before the values are stored; afterwards there would be no difference left to see.
    const auto changed = e->currentIn != now.in || e->currentOut != now.out || e->followOut != now.follow;
    // An element is held when it is dragged itself, or when it is the range or offset knob behind
    // a dragged range handle. Its currentIn is then left alone, so that a report from the engine
    // can't move it away from the hand.
    const auto held =
        (drag_active && position == drag_element)
        || (range_drag.has_value() && (position == range_drag->link.range || position == range_drag->link.offset));
    if (! held)
    {
        e->currentIn = now.in;
        e->currentOut = now.out;
        e->followOut = now.follow;
    }
    else if (hostParameters != nullptr && e->paramSlot >= 0 && e->paramSlot < hostParameters->size())
    {
        // The hand decides where the knob stands; the engine, what comes of it.
        e->currentOut = now.out;
        e->followOut = now.follow;
    }

    if (changed)
    {
        // A knob passes the news on as a value change, which lets it be drawn live while it turns.
        // Elements that are neither knob nor button get just their box repainted, without marking
        // the cached picture.
        if (isKnob (e->kind))
            FFX_OR_repaint (position, true);
        else if (isButton (e->kind))
            FFX_OR_repaint (position);
        else
            repaint (damageBox (position).getSmallestIntegerContainer());
    }

    if (e->gridX != now.gridX || e->gridY != now.gridY)
    {
        e->gridX = now.gridX;
        e->gridY = now.gridY;
        FFX_OR_repaint (position);
    }
    e->shapeCount = now.shapes;

    if (now.trail.has_value())
    {
        // It still comes while the song rests, without light.
        const auto isLit = [] (const FFX_TRAIL_Struct& t) { return t.inLevel > 0.0f || t.outLevel > 0.0f; };
        // The exchange stores the new trail and tests the old one. When the light goes out, the
        // old trail is still lit and brings one last repaint; dark after dark brings none.
        if (isLit (std::exchange (e->trail, *now.trail)) || isLit (e->trail))
            repaint (damageBox (position).getSmallestIntegerContainer());
    }

    // Module switches go by currentOut, while buttons that hide or show go by currentIn. The
    // exchange stores the new value first, since update_ACTIVE_OR_SLAVE reads it.
    for (auto& master : masterSwitches)
        if (master.position == position && std::exchange (master.value, e->currentOut) != e->currentOut)
            update_ACTIVE_OR_SLAVE();

    if (changed && isButton (e->kind))
        update_HIDE_SHOW_FFX();

    const auto link = (size_t) position;
    // The kind is the place in linkValues, so it is checked against 0 to 3 first. The value is
    // written at both ends of the link.
    if (controls[link].linkGroup >= 0 && controls[link].linkKind >= 0 && controls[link].linkKind <= 3)
    {
        const auto kind = (size_t) controls[link].linkKind;
        controls[link].linkValues[kind] = e->currentOut;
        if (const auto to = controls[link].linkedTo; to >= 0 && to < maxElements)
            controls[(size_t) to].linkValues[kind] = e->currentOut;
    }

    if (changed && (position == display_selector || position == input_scope))
        VISUALIZER_Update_States();
}

// The box is repainted each time, but the cached picture goes stale only when needed. A knob's
// first value change marks it and starts a quarter of a second of live drawing. Further changes
// within that time renew it and leave the cache alone, unless the label shows text that may change
// with the value.
void PAXE_OPENGL_FINAL_FX::FFX_OR_repaint (int position, bool valueChanged)
{
    const auto* e = element (position);
    if (e == nullptr)
        return;

    repaint (damageBox (position).getSmallestIntegerContainer());
    auto& live = controls[(size_t) position].liveSeconds;
    // Read before the time is restarted below, or the first change would already look like a
    // movement under way.
    const auto moving = live > 0.0f;
    if (valueChanged)
        live = restSeconds;
    if (! valueChanged || ! moving || e->labelHold > 0.0f || e->finalLabel.starts_with ('*')) // its value's text
        controls[(size_t) position].needsRedraw = true;

    // A knob linked as kind 1 or 2 also makes the element at the other end of its link stale.
    const auto kind = controls[(size_t) position].linkKind;
    const auto to = controls[(size_t) position].linkedTo;
    if (isKnob (e->kind) && (kind == 1 || kind == 2) && element (to) != nullptr)
    {
        controls[(size_t) to].needsRedraw = true;
        repaint (damageBox (to).getSmallestIntegerContainer());
    }
}

void PAXE_OPENGL_FINAL_FX::setElementVisible (int position, bool visible)
{
    auto* e = element (position);
    if (e == nullptr || e->visible == visible)
        return;
    e->visible = visible;
    LAYER_REDRAW[background] = true; // its name stands there
    repaint();
}

// Without alsoOutputs, the two output values stay as they are until the engine reports new ones.
void PAXE_OPENGL_FINAL_FX::setHostValue (int position, float value, bool alsoOutputs)
{
    auto* e = element (position);
    if (e == nullptr || e->currentIn == value)
        return;
    e->currentIn = value;
    if (alsoOutputs)
        e->currentOut = e->followOut = value;
    FFX_OR_repaint (position);
    if (isButton (e->kind))
        update_HIDE_SHOW_FFX(); // the engine will tell nothing new
}

void PAXE_OPENGL_FINAL_FX::setTransport (bool hostStopped, bool followingHost)
{
    if (cursor_show == ! hostStopped && cursor_hold == followingHost)
        return;
    cursor_show = ! hostStopped;
    cursor_hold = followingHost;
    repaint();
}

void PAXE_OPENGL_FINAL_FX::setHostProcessing (bool processing)
{
    if (trace_enabled == processing)
        return;
    trace_enabled = processing;
    repaint();
}

//======================================================================================================================

void PAXE_OPENGL_FINAL_FX::update_HIDE_SHOW_FFX()
{
    // isHidden isn't cleared here, as each button that hides writes it outright in the loop below.
    // The two flags for showing are gathered with |= or set to true, so they must start from
    // false.
    for (auto& control : controls)
        control.hasSwitch = control.isSwitchedOn = false;

    const auto valid = [this] (int position)
    {
        const auto* e = element (position);
        return e != nullptr && canHide (e->kind);
    };
    for (int i = 0; i < (int) elements.size(); ++i)
    {
        const auto* controller = element (i);
        if (controller == nullptr)
            continue;
        const auto on = controller->currentIn > onThreshold;

        // Several that hide: the last one decides. Several that show: any one is enough.
        for (const auto p : controls[(size_t) i].hides)
            if (valid (p))
                controls[(size_t) p].isHidden = on;
        // Buttons at 0.2 and 0.9 that both show a control leave it switched on. If they hide it,
        // in the order 0.9 then 0.2, it ends up not hidden.
        for (const auto p : controls[(size_t) i].shows)
            if (valid (p))
            {
                controls[(size_t) p].isSwitchedOn |= on;
                controls[(size_t) p].hasSwitch = true;
            }
    }
    update_ACTIVE_OR_SLAVE();
}

// Needs the switch values and the hide and show flags to be up to date. A control is active when
// all modules it depends on are on and its buttons allow it; one module that is off is enough to
// put it to sleep.
void PAXE_OPENGL_FINAL_FX::update_ACTIVE_OR_SLAVE()
{
    for (int i = 0; i < (int) elements.size(); ++i)
    {
        const auto p = (size_t) i;
        auto active = true;
        for (int module = 0; module < (int) masterSwitches.size(); ++module)
            if (dependsOn (i, module) && masterSwitches[(size_t) module].value < onThreshold)
                active = false;

        // Who shows a control beats who hides it.
        if (controls[p].hasSwitch)
            active = active && controls[p].isSwitchedOn;
        else
            active = active && ! controls[p].isHidden;

        // Just the controls whose state flips are redrawn, so calling this often costs little.
        if (active != controls[p].isActive)
        {
            controls[p].isActive = active;
            FFX_OR_repaint (i);
        }
    }
}

void PAXE_OPENGL_FINAL_FX::update_VISUAL_DST_SRC()
{
    if (elements.empty())
        return;

    // The last match found wins, and previous is returned if there is none. After a match the
    // search goes on three places further: a match at 4 is followed by a look at 7.
    const auto destination = [this] (int number, int previous)
    {
        auto found = previous;
        for (int i = 0; i < (int) elements.size();)
        {
            const auto* e = element (i);
            const auto matches = e != nullptr && e->props.visualDst == number;
            if (matches)
                found = i;
            i += matches ? 3 : 1;
        }
        return found;
    };

    for (int i = 0; i < (int) elements.size(); ++i)
    {
        const auto* e = element (i);
        if (e == nullptr || ! e->props.visual)
            continue;

        // The order of this array gives the kinds 1, 2 and 3, and the first number that isn't
        // negative wins. With -1, 7 and 9 the element gets kind 2 and group 7.
        const std::array numbers{ e->props.visualRng, e->props.visualOfs, e->props.visualShp };
        const auto first = std::ranges::find_if (numbers, [] (int n) { return n >= 0; });
        const auto p = (size_t) i;
        if (first != numbers.end())
        {
            const auto kind = (int) (first - numbers.begin()) + 1;
            controls[p].linkGroup = *first;
            controls[p].linkKind = kind;
            controls[p].linkedTo = destination (*first, controls[p].linkedTo);
            // Both ends get the present value now, because set_FFX_UPDATE_OPENGL writes them only
            // when a report for this element arrives.
            controls[p].linkValues[(size_t) kind] = e->currentOut;
            if (const auto to = controls[p].linkedTo; to >= 0 && to < maxElements)
                controls[(size_t) to].linkValues[(size_t) kind] = e->currentOut;
        }
        else if (e->props.visualDst >= 0)
        {
            controls[p].linkedTo = e->props.visualDst;
        }
    }
    redrawEverything();
}

//======================================================================================================================

void PAXE_OPENGL_FINAL_FX::set_FFX_Label_Value (int position, const juce::String* text, bool startHold)
{
    auto* e = element (position);
    if (e == nullptr)
        return;

    // Only an element that already has a toldValue takes the new text. With null the stored text
    // stays, but a hold can still start.
    const auto isNew = text != nullptr && e->toldValue.has_value() && *e->toldValue != text->toStdString();
    if (isNew)
        e->toldValue = text->toStdString();
    const auto holds = startHold && e->finalLabel.starts_with ('+');
    // Buttons hold longer than other elements, 3 against 1. While the hold lasts, FFX_OR_repaint
    // marks the cached picture at each value change, even in the middle of a movement.
    if (holds)
        e->labelHold = isButton (e->kind) ? 3.0f : 1.0f;
    if (isNew || holds)
        FFX_OR_repaint (position);
}
