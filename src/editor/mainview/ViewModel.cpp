#include "editor/mainview/PAXE_OPENGL_FINAL_FX.h"

#include "bus/CommandIds.h"

namespace
{
/** Master modules: a switch wakes controls. All go by their numbers in preset files, as in ":H(n)" and ":S(n)". */
struct ModuleRow
{
    int module;
    int switchPreset;
    std::vector<int> controls;
};
const ModuleRow modules[]{ { 0, 25, { 3, 4, 5, 6, 29 } }, { 1, 24, { 20 } }, { 2, 30, {} } };

/** The second filter listens to the cutoff and resonance of the first, so that they are awake with either. */
constexpr int firstFilter = 0, secondFilter = 2;
constexpr std::array sharedControls{ 3, 4 };

constexpr float onThreshold = 0.5f;
constexpr float restSeconds = 0.25f; // after which a moved knob goes back into the cached picture

/** Other controls are neither hidden nor shown by a switch. */
constexpr bool canHide (int kind)
{
    return (kind >= FFX_Element::followShape && kind <= FFX_Element::otherShape) || isKnob (kind) || isButton (kind);
}
} // namespace

void PAXE_OPENGL_FINAL_FX::setHostParameters (HostParameters* p) { hostParameters = p; }

//======================================================================================================================

FFX_Element* PAXE_OPENGL_FINAL_FX::element (int position) const
{
    return position >= 0 && position < (int) elements.size() ? elements[(size_t) position].get() : nullptr;
}

int PAXE_OPENGL_FINAL_FX::find (Identity id) const
{
    for (int i = 0; i < (int) elements.size(); ++i)
        if (const auto* e = element (i); e != nullptr && e->level == id.level && e->index == id.index)
            return i;
    return -1;
}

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
    const auto* e = element (position);
    if (e != nullptr && module == firstFilter && MASTER_VALUE[secondFilter] >= onThreshold
        && std::ranges::find (sharedControls, e->vpgPreset) != sharedControls.end())
        return false;
    return (FFX_SLAVE_MASK[(size_t) position] >> module & 1u) != 0;
}

COMMAND_POST PAXE_OPENGL_FINAL_FX::nodeCommand (int id, const FFX_Element& e) const
{
    return { .id = id, .i2 = e.level, .i4 = e.index };
}

//======================================================================================================================

void PAXE_OPENGL_FINAL_FX::set_FFX_List_And_Rebuilt_OPENGL (FFX_List list)
{
    if (list.size() >= (size_t) maxElements)
        return;

    endGestures();
    elements = std::move (list);
    input_scope = display_selector = visualiser_element = -1;
    hover_element = edit_hover_element = release_element = midi_learn_hover = midi_learn_target = wheel_element = -1;
    range_hover = RangeHandle::none;
    wheel_sum.reset();
    midi_learn_mask = {};
    FFX_SHAPE.fill (std::nullopt);
    FFX_LIVE.fill (0.0f);
    FFX_SLAVE_MASK.fill (0);
    MASTER_VALUE.fill (0.0f);
    MASTER_POS.fill (-1);
    VISUAL_LINK_POS.fill (-1);
    VISUAL_LINK_ID.fill (-1);
    VISUAL_LINK_KIND.fill (-1);
    VISUAL_LINK_VALUES.fill ({ -1.0f, -1.0f, -1.0f, -1.0f });

    for (int i = 0; i < (int) elements.size(); ++i)
    {
        const auto* e = element (i);
        if (e == nullptr)
            continue;
        if (isButton (e->kind))
        {
            const juce::String label (juce::CharPointer_UTF8 (e->finalLabel.c_str()));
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
        if (e->shape != nullptr)
            FFX_SHAPE[(size_t) i] = *e->shape;

        for (const auto& row : modules)
        {
            if (std::ranges::find (row.controls, e->vpgPreset) != row.controls.end())
                FFX_SLAVE_MASK[(size_t) i] |= 1u << row.module;
            if (e->vpgPreset == row.switchPreset)
            {
                MASTER_VALUE[(size_t) row.module] = e->currentOut;
                MASTER_POS[(size_t) row.module] = i;
            }
        }
    }

    update_ACTIVE_OR_SLAVE();
    update_VISUAL_DST_SRC();
    delete_HIDE_SHOW_FFX_MAP();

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
            HIDE_FFX_MAP[(size_t) i] = positionsOf (e->props.hides);
            SHOW_FFX_MAP[(size_t) i] = positionsOf (e->props.shows);
        }

    for (int i = 0; i < (int) arc_elements.size(); ++i)
        arc_elements[(size_t) i] = findLabel (
            "QUVEXARC" + juce::String (i), i < 2 ? [] (int kind) { return kind == FFX_Element::playedShape; }
                                                 : [] (int kind) { return isKnob (kind) || isButton (kind); });

    update_HIDE_SHOW_FFX();
    VISUALIZER_Update_States();
    redrawEverything();
    publishArc (0.0f);
}

void PAXE_OPENGL_FINAL_FX::takeGlowSettings (const FFX_Element& e)
{
    panel = e.guiParams;
    panel_colour = juce::Colour (e.colours[10]).withAlpha (1.0f);
    all_dirty_soon = true;
}

void PAXE_OPENGL_FINAL_FX::delete_HIDE_SHOW_FFX_MAP()
{
    FFX_HIDDEN.fill (false);
    FFX_SHOW_CONTROLLED.fill (false);
    FFX_SHOW_ON.fill (false);
    HIDE_FFX_MAP.fill ({});
    SHOW_FFX_MAP.fill ({});
}

void PAXE_OPENGL_FINAL_FX::redrawEverything()
{
    FFX_NEED_REDRAW.fill (true);
    LAYER_REDRAW = { true, true, true, true, false, true };
    repaint();
}

//======================================================================================================================

void PAXE_OPENGL_FINAL_FX::setDisplayShape (int position, const PAXE_SHAPE_Store& shape)
{
    auto& shown = FFX_SHAPE[(size_t) position];
    if (shown.has_value() && shape.SP != element (position)->shape->SP)
        element (position)->shape->SP = juce::jlimit (0.0f, 1000.0f, shape.SP);
    shown = shape;
}

void PAXE_OPENGL_FINAL_FX::set_FFX_UPDATE_OPENGL (int position, int gridX, int gridY, int shapeCount, float value,
                                                  float second, float third, const PAXE_SHAPE_Store* shape,
                                                  const FFX_TRAIL_Struct* trail)
{
    auto* e = element (position);
    if (e == nullptr)
        return;

    if (shape != nullptr && e->shape != nullptr)
    {
        setDisplayShape (position, *shape);
        FFX_OR_repaint (position);
    }

    const auto changed = e->currentIn != value || e->currentOut != second || e->followOut != third;
    const auto held =
        (drag_active && position == drag_element)
        || (range_drag.has_value() && (position == range_drag->link.range || position == range_drag->link.offset));
    if (! held)
    {
        e->currentIn = value;
        e->currentOut = second;
        e->followOut = third;
    }
    else if (hostParameters != nullptr && e->paramSlot >= 0 && e->paramSlot < hostParameters->size())
    {
        // The hand decides where the knob stands; the engine, what comes of it.
        e->currentOut = second;
        e->followOut = third;
    }

    if (changed)
    {
        if (isKnob (e->kind))
            FFX_OR_repaint (position, true);
        else if (isButton (e->kind))
            FFX_OR_repaint (position);
        else
            repaint (damageBox (position).getSmallestIntegerContainer());
    }

    if (e->gridX != gridX || e->gridY != gridY)
    {
        e->gridX = gridX;
        e->gridY = gridY;
        FFX_OR_repaint (position);
    }
    e->shapeCount = shapeCount;

    if (trail != nullptr)
    {
        e->trail = *trail;
        repaint (damageBox (position).getSmallestIntegerContainer());
    }

    for (size_t module = 0; module < MASTER_POS.size(); ++module)
        if (MASTER_POS[module] == position && MASTER_VALUE[module] != e->currentOut)
        {
            MASTER_VALUE[module] = e->currentOut;
            update_ACTIVE_OR_SLAVE();
            break;
        }

    if (changed && isButton (e->kind))
        update_HIDE_SHOW_FFX();

    const auto link = (size_t) position;
    if (VISUAL_LINK_ID[link] >= 0 && VISUAL_LINK_KIND[link] >= 0 && VISUAL_LINK_KIND[link] <= 3)
    {
        const auto kind = (size_t) VISUAL_LINK_KIND[link];
        VISUAL_LINK_VALUES[link][kind] = e->currentOut;
        if (const auto to = VISUAL_LINK_POS[link]; to >= 0 && to < maxElements)
            VISUAL_LINK_VALUES[(size_t) to][kind] = e->currentOut;
    }

    if (changed && (position == display_selector || position == input_scope))
        VISUALIZER_Update_States();
}

void PAXE_OPENGL_FINAL_FX::FFX_OR_repaint (int position, bool valueChanged)
{
    const auto* e = element (position);
    if (e == nullptr)
        return;

    repaint (damageBox (position).getSmallestIntegerContainer());
    auto& live = FFX_LIVE[(size_t) position];
    const auto moving = live > 0.0f;
    if (valueChanged)
        live = restSeconds;
    if (! valueChanged || ! moving || e->labelHold > 0.0f || e->finalLabel.starts_with ('*')) // its value's text
        FFX_NEED_REDRAW[(size_t) position] = true;

    const auto kind = VISUAL_LINK_KIND[(size_t) position];
    const auto to = VISUAL_LINK_POS[(size_t) position];
    if (isKnob (e->kind) && (kind == 1 || kind == 2) && element (to) != nullptr)
    {
        FFX_NEED_REDRAW[(size_t) to] = true;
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
    FFX_SHOW_CONTROLLED.fill (false);
    FFX_SHOW_ON.fill (false);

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
        for (const auto p : HIDE_FFX_MAP[(size_t) i])
            if (valid (p))
                FFX_HIDDEN[(size_t) p] = on;
        for (const auto p : SHOW_FFX_MAP[(size_t) i])
            if (valid (p))
            {
                FFX_SHOW_ON[(size_t) p] |= on;
                FFX_SHOW_CONTROLLED[(size_t) p] = true;
            }
    }
    update_ACTIVE_OR_SLAVE();
}

void PAXE_OPENGL_FINAL_FX::update_ACTIVE_OR_SLAVE()
{
    for (int i = 0; i < (int) elements.size(); ++i)
    {
        const auto p = (size_t) i;
        auto active = true;
        for (int module = 0; module < (int) MASTER_VALUE.size(); ++module)
            if (dependsOn (i, module) && MASTER_VALUE[(size_t) module] < onThreshold)
                active = false;

        // Who shows a control beats who hides it.
        if (FFX_SHOW_CONTROLLED[p])
            active = active && FFX_SHOW_ON[p];
        else
            active = active && ! FFX_HIDDEN[p];

        if (active != FFX_ACTIVE[p])
        {
            FFX_ACTIVE[p] = active;
            FFX_OR_repaint (i);
        }
    }
}

void PAXE_OPENGL_FINAL_FX::update_VISUAL_DST_SRC()
{
    if (elements.empty())
        return;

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

        const std::array numbers{ e->props.visualRng, e->props.visualOfs, e->props.visualShp };
        const auto first = std::ranges::find_if (numbers, [] (int n) { return n >= 0; });
        const auto p = (size_t) i;
        if (first != numbers.end())
        {
            const auto kind = (int) (first - numbers.begin()) + 1;
            VISUAL_LINK_ID[p] = *first;
            VISUAL_LINK_KIND[p] = kind;
            VISUAL_LINK_POS[p] = destination (*first, VISUAL_LINK_POS[p]);
            VISUAL_LINK_VALUES[p][(size_t) kind] = e->currentOut;
            if (const auto to = VISUAL_LINK_POS[p]; to >= 0 && to < maxElements)
                VISUAL_LINK_VALUES[(size_t) to][(size_t) kind] = e->currentOut;
        }
        else if (e->props.visualDst >= 0)
        {
            VISUAL_LINK_POS[p] = e->props.visualDst;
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

    const auto isNew = text != nullptr && e->toldValue.has_value() && *e->toldValue != text->toStdString();
    if (isNew)
        e->toldValue = text->toStdString();
    const auto holds = startHold && e->finalLabel.starts_with ('+');
    if (holds)
        e->labelHold = isButton (e->kind) ? 3.0f : 1.0f;
    if (isNew || holds)
        FFX_OR_repaint (position);
}
