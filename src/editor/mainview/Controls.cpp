/*
 * Keeps the list of controls and answers what belongs together, what is awake or heard, and where
 * each lies in the view. Controls refer to each other by preset numbers, groups or marks in
 * labels, and the lookups turn these into positions in the list. A lookup without a result gives a
 * negative position, which at() turns into null, so the two can be chained. Changed values go
 * through moved, which asks for a redraw and, for switches, works out anew who is awake. It leaves
 * isHeard alone: updateHeard has to be called for that.
 */
#include "editor/mainview/Controls.h"

#include "tables/KnobRing.h"

#include <cmath>
#include <limits>

namespace
{
/** Master modules: a switch wakes controls. All go by their numbers in preset files, as in ":H(n)" and ":S(n)". */
struct ModuleRow
{
    int switchPreset;
    std::vector<int> controls;
};
// Switch 25 wakes controls 3, 4, 5, 6 and 29, switch 24 wakes 20. A control belongs to the first
// row that lists it.
const ModuleRow modules[]{ { 25, { 3, 4, 5, 6, 29 } }, { 24, { 20 } } };

/** The second filter listens to the cutoff and resonance of the first, so that they are awake with either. */
constexpr int secondFilter = 30;
constexpr std::array sharedControls{ 3, 4 };

constexpr float onThreshold = 0.5f;

bool contains (const auto& presets, int preset) { return std::ranges::find (presets, preset) != presets.end(); }

/** Other controls are neither hidden nor shown by a switch. */
constexpr bool canHide (int kind)
{
    // Counts on followShape and otherShape being the first and last of the shape kinds that a
    // switch may hide.
    return (kind >= FFX_Element::followShape && kind <= FFX_Element::otherShape) || isKnob (kind) || isButton (kind);
}

// Whether the control is awake isn't asked, so a sleeping one can still be pressed, and that press
// can wake it.
bool canBePressed (const FFX_Element& e)
{
    return (isKnob (e.kind) || isButton (e.kind) || isShape (e.kind)) && e.visible && e.props.allowEdit;
}
} // namespace

void Controls::setList (FFX_List next)
{
    list = std::move (next);
    // An empty entry gets a blank element instead of being removed: positions stay as they were,
    // and the loops below can use each entry without a test for null.
    for (auto& e : list)
        if (e == nullptr)
            e = std::make_unique<FFX_Element>(); // shows nothing
    updateAwake();
    updateHeard();
}

//======================================================================================================================
// What there is

const FFX_Element* Controls::at (int position) const
{
    // The bounds test also takes -1, so the result of a lookup can be passed in directly.
    return position >= 0 && position < (int) list.size() ? list[(size_t) position].get() : nullptr;
}

int Controls::findNode (const SG_Address& node) const
{
    return find ([&] (const FFX_Element& e) { return e.level == node.level && e.index == node.index; });
}

int Controls::withPreset (int number) const
{
    return find ([number] (const FFX_Element& e) { return e.vpgPreset == number; });
}

int Controls::masterOf (const FFX_Element& e) const
{
    const auto* module =
        std::ranges::find_if (modules, [&] (const ModuleRow& row) { return contains (row.controls, e.vpgPreset); });
    if (module == std::end (modules))
        return -1;
    const auto* second = at (withPreset (secondFilter));
    // With control 30 on, controls 3 and 4 count as having no master and so stay awake while
    // switch 25 is off. Controls 5, 6 and 29 still depend on it.
    const auto hasOther =
        contains (sharedControls, e.vpgPreset) && second != nullptr && second->currentOut >= onThreshold;
    return hasOther ? -1 : withPreset (module->switchPreset);
}

int Controls::switchOf (const FFX_Element& e) const
{
    return find ([&] (const FFX_Element& other)
                 { return isButton (other.kind) && contains (other.props.shows, e.vpgPreset); });
}

// Shape and knob find each other through a pair of marks in their labels. A shape with
// "MORPHMENUDST2" looks for a knob with "MORPHMENUSRC2"; from the knob's side the marks are
// swapped. A single character is compared, so the numbers must have one digit.
int Controls::morphPartnerOf (const FFX_Element& e) const
{
    const auto isIts = isShape (e.kind) ? isKnob : isShape;
    std::string mark ("MORPHMENUDST"), itsMark ("MORPHMENUSRC");
    if (! isShape (e.kind))
        mark.swap (itsMark);
    const auto at = e.finalLabel.find (mark);
    if (at == std::string::npos)
        return -1;
    itsMark += e.finalLabel.substr (at + mark.size(), 1); // the same digit is in both labels
    return find ([&] (const FFX_Element& other)
                 { return isIts (other.kind) && other.finalLabel.find (itsMark) != std::string::npos; });
}

int Controls::shapeRangedBy (const FFX_Element& knob) const
{
    // A group below 0 means none, so the larger of the two is the one that is set: 2 and -1 give
    // 2.
    const auto group = juce::jmax (knob.props.visualRng, knob.props.visualOfs);
    return group < 0 ? -1 : find ([group] (const FFX_Element& e) { return e.props.visualDst == group; });
}

// The values come from currentOut, so the band of a shape follows what the engine makes of the two
// knobs, not just where they are set. A missing knob leaves the default of RangeLink in place.
RangeLink Controls::rangeOf (const FFX_Element& shape) const
{
    const auto group = shape.props.visualDst;
    if (group < 0)
        return {};
    RangeLink link;
    link.range = find ([group] (const FFX_Element& e) { return e.props.visualRng == group; });
    link.offset = find ([group] (const FFX_Element& e) { return e.props.visualOfs == group; });
    if (const auto* range = at (link.range))
        link.rangeValue = juce::jlimit (0.0f, 1.0f, range->currentOut);
    if (const auto* offset = at (link.offset))
        link.offsetValue = juce::jlimit (0.0f, 1.0f, offset->currentOut);
    return link;
}

//======================================================================================================================
// What changes

void Controls::update (const viewMessage::ElementMoved& now, bool isHeld)
{
    auto* e = at (now.element);
    if (e == nullptr)
        return;

    // Compared before anything is assigned, or the change would go unnoticed.
    const auto hasMoved = e->currentIn != now.in || e->currentOut != now.out || e->followOut != now.follow;
    // While the user holds the control, an older value from the engine must not pull it back. The
    // outputs are still taken over.
    if (! isHeld)
        e->currentIn = now.in;
    e->currentOut = now.out;
    e->followOut = now.follow;
    e->shapeCount = now.shapes;
    if (hasMoved)
        moved (now.element);

    const auto gridX = std::exchange (e->gridX, now.gridX), gridY = std::exchange (e->gridY, now.gridY);
    if (gridX != now.gridX || gridY != now.gridY)
        onRedraw (now.element, Redraw::all);

    if (now.trail.has_value())
    {
        // It still comes while the song rests, without light.
        const auto isLit = [] (const FFX_TRAIL_Struct& t) { return t.inLevel > 0.0f || t.outLevel > 0.0f; };
        // The old trail is tested as well as the new one: when the light goes out, one more redraw
        // is needed to remove it. The exchange has to come first, as the second test reads the new
        // trail.
        if (isLit (std::exchange (e->trail, *now.trail)) || isLit (e->trail))
            onRedraw (now.element, Redraw::above);
    }
}

void Controls::setHostValue (int position, float value, bool alsoOutputs)
{
    auto* e = at (position);
    // An equal input ends this early, even if the outputs differ and alsoOutputs is true.
    if (e == nullptr || e->currentIn == value)
        return;
    e->currentIn = value;
    if (alsoOutputs)
        e->currentOut = e->followOut = value;
    moved (position);
}

void Controls::setShape (int position, const PAXE_SHAPE_Store& shape)
{
    const auto* e = at (position);
    if (e == nullptr || e->shape == nullptr)
        return;
    *e->shape = shape;
    onRedraw (position, Redraw::all);
}

// The position must exist, as it isn't tested here. A knob or shape asks for a partial redraw and
// is done; any other kind may show or hide controls, so their state is refreshed before onSwitch
// is told.
void Controls::moved (int position)
{
    const auto kind = at (position)->kind;
    onRedraw (position, isKnob (kind) ? Redraw::value : isShape (kind) ? Redraw::above : Redraw::all);
    if (isKnob (kind) || isShape (kind))
        return;
    updateAwake();
    onSwitch (position);
}

void Controls::setValueText (int position, const juce::String* text, bool startHold)
{
    auto* e = at (position);
    if (e == nullptr)
        return;

    // A new text only replaces one that is there already. An element without a told value keeps
    // showing its unit's text.
    const auto isNew = text != nullptr && e->toldValue.has_value() && *e->toldValue != text->toStdString();
    if (isNew)
        e->toldValue = text->toStdString();
    const auto holds = startHold && e->finalLabel.starts_with ('+');
    // drawValue limits the strength to 1, so a button's value stays at full strength for the first
    // two thirds of its hold, while others begin to fade at once.
    if (holds)
        e->labelHold = isButton (e->kind) ? 3.0f : 1.0f;
    if (isNew || holds)
        onRedraw (position, Redraw::all);
}

void Controls::redrawAll() const
{
    for (int i = 0; i < (int) list.size(); ++i)
        onRedraw (i, Redraw::all);
}

void Controls::updateAwake()
{
    for (int i = 0; i < (int) list.size(); ++i)
    {
        auto& e = *list[(size_t) i];
        const auto* master = at (masterOf (e));
        // A master counts by its output, the buttons below by their input.
        auto isActive = master == nullptr || master->currentOut >= onThreshold;

        // Several that hide: the last one decides. Several that show: any one is enough, and beats who hides.
        auto isHidden = false, isShown = false, hasSwitch = false;
        for (const auto& other : list)
        {
            if (! isButton (other->kind) || ! canHide (e.kind))
                continue;
            const auto isOn = other->currentIn > onThreshold;
            if (contains (other->props.hides, e.vpgPreset))
                isHidden = isOn;
            if (contains (other->props.shows, e.vpgPreset))
            {
                hasSwitch = true;
                isShown |= isOn;
            }
        }
        // With a single button that shows the control, that button must be on, even if nothing
        // hides it. With two, one of them on is enough, also against a third that hides it. A
        // sleeping master overrules them all.
        isActive = isActive && (hasSwitch ? isShown : ! isHidden);
        if (std::exchange (e.isActive, isActive) != isActive)
            onRedraw (i, Redraw::all);
    }
}

bool Controls::updateHeard()
{
    const auto isAbove0 = [this] (int preset)
    {
        // An amount that is itself a button counts by its isHeard, so one earlier in the list has
        // already been worked out in this pass.
        const auto* e = at (withPreset (preset));
        return e != nullptr
               && (isButton (e->kind) ? e->isHeard
                   : e->guiParams[controlSetting::steps] >= 1.0f
                       ? std::abs (e->currentIn - 0.5f) > 0.001f // neutral in its middle
                       : e->currentIn > 0.0f);
    };
    auto isOtherWay = false;
    for (int i = 0; i < (int) list.size(); ++i)
    {
        auto& e = *list[(size_t) i];
        if (! isButton (e.kind) && ! isShape (e.kind))
            continue;
        const auto& amounts = e.props.amounts;
        // A shape needs no switch of its own, a button must be on. If amounts are listed, at least
        // one of them must also have an effect.
        const auto isHeard =
            (isShape (e.kind) || e.currentIn > 0.5f) && (amounts.empty() || std::ranges::any_of (amounts, isAbove0));
        if (std::exchange (e.isHeard, isHeard) == isHeard)
            continue;
        onRedraw (i, Redraw::all);
        // True tells the caller that a name drawn by drawSoundWay has come or gone.
        isOtherWay |= e.props.wayPlace > 0;
    }
    return isOtherWay;
}

//======================================================================================================================
// Where they lie

juce::Rectangle<int> Controls::getArea() const
{
    constexpr float start = 0.172f; // of the width
    const auto left = juce::roundToInt (start * viewSize.x);
    // The width is what remains after rounding, so the area ends exactly at the view's right edge:
    // 1000 gives a left of 172 and a width of 828.
    return { left, 0, (int) viewSize.x - left, (int) viewSize.y };
}

ShapeBand Controls::bandOf (const FFX_Element& shape) const
{
    const auto link = rangeOf (shape);
    return { boxOf (shape), link.rangeValue, link.offsetValue };
}

juce::Rectangle<float> Controls::menuButtonOf (const FFX_Element& shape) const
{
    const auto box = boxOf (shape);
    // The second term keeps the button usable on low shapes: a box 200 high in a view 800 high
    // would give 10 pixels, so 18.4 is taken.
    const auto side = juce::jmax (0.05f * box.getHeight(), 0.023f * viewSize.y);
    return { box.getX() + 0.2f * side, box.getCentreY() - 0.5f * side, side, side };
}

juce::Path Controls::outlineOf (const FFX_Element& e) const
{
    constexpr float roundKnob = 2.2f * knobRing::radius; // just outside the ring, clear of the caption
    const auto box = boxOf (e);
    juce::Path outline;
    // Both sides come from the width of the box, so the outline stays a circle when the box isn't
    // square. Its diameter is a tenth larger than the ring's.
    if (isKnob (e.kind))
        outline.addEllipse (juce::Rectangle<float> (box.getWidth() * roundKnob, box.getWidth() * roundKnob)
                                .withCentre (box.getCentre()));
    else
        outline.addRoundedRectangle (isSwitch (e) ? insetCell (box) : box, viewSize.y * 0.01f);
    return outline;
}

std::vector<juce::Rectangle<float>> Controls::cellsOf (const FFX_Element& e) const
{
    auto cells = get_Button_Sub_Element (e, ButtonGrid (e));
    for (auto& cell : cells)
        cell = scaledTo (cell, viewSize);
    return cells;
}

int Controls::under (juce::Point<float> p) const
{
    // A knob answers within a circle of 0.3 of its width, not in the corners of its box, where a
    // caption or a neighbour may lie.
    const auto contains = [p] (const FFX_Element& e, juce::Rectangle<float> box)
    { return isKnob (e.kind) ? p.getDistanceFrom (box.getCentre()) <= 0.3f * box.getWidth() : box.contains (p); };
    return find ([&] (const FFX_Element& e) { return canBePressed (e) && contains (e, boxOf (e)); });
}

int Controls::nearestTo (juce::Point<float> p) const
{
    // A direct hit wins. The empty list must leave here too, because min_element would return its
    // end, which can't be read.
    if (const auto position = under (p); position >= 0 || list.empty())
        return position;
    constexpr auto far = std::numeric_limits<float>::max();
    const auto distance = [&] (const auto& e)
    {
        // Only knobs can be near: the point must lie in the box but outside the circle that
        // under() tests. If boxes overlap, the closest centre wins, and if all are far the result
        // is -1.
        const auto isBeside = isKnob (e->kind) && canBePressed (*e) && boxOf (*e).contains (p);
        return isBeside ? p.getDistanceFrom (boxOf (*e).getCentre()) : far;
    };
    const auto nearest = std::ranges::min_element (list, {}, distance);
    return distance (*nearest) < far ? (int) (nearest - list.begin()) : -1;
}
