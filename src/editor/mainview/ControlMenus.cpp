/*
 * Opens the menus of a knob and carries out what is chosen there. A knob that morphs through
 * shapes gets a menu that edits those shapes; another may get a list of its steps. The answer
 * comes in a callback, so the menus keep node addresses and a copy of the shape, and look the
 * controls up again before they act. Changes to shapes go through edit, which posts a message and
 * marks the values as edited, while knobs are moved with values.click.
 */
#include "editor/mainview/ControlMenus.h"

#include "editor/widgets/CustomPopupMenu.h"
#include "tables/StepIndex.h"

using namespace viewMessage;

namespace
{
namespace item
{
// Numbers start at 1 because 0 stands for a menu closed without a choice.
constexpr int insert = 1, remove = 2, startWith = 3, startRanged = 4, reverse = 5, applyRange = 6;
// Each range is as long as its list of names below, and choose subtracts the first number to get
// the template. A new name needs a wider range, and the order of the names matters.
constexpr int retimeFirst = 13, retimeLast = 16, createFirst = 20, createLast = 26;
} // namespace item

/** Menus of ready-made shapes. */
constexpr std::array retimes{ "Basic Groove", "Inverted Groove", "Basic Reverse", "Basic Forward/Reverse" };
constexpr std::array morphs{ "Unipolar 0 to 1",         "Unipolar 0 to Sine",     "Unipolar 0 to Triangle",
                             "Unipolar 0 to Square",    "Bipolar Center to Sine", "Bipolar Center to Triangle",
                             "Bipolar Center to Square" };
// Index in morphs before which the separator goes.
constexpr size_t firstBipolar = 4;

// With this many shapes, inserting is greyed out.
constexpr int maxShapes = 10;

// Level and index find a control again through findNode, where a position could mean another
// control once the list has changed.
SG_Address nodeOf (const FFX_Element& e) { return { 0, e.level, e.index }; }
} // namespace

void ControlMenus::openOfKnob (int knob)
{
    // The knob must be a valid position. A knob whose shape has dynamics set is treated like one
    // without a shape, and gets the list of values if the preference allows it.
    const auto shape = controls.morphPartnerOf (*controls.at (knob));
    if (shape >= 0 && ! controls.at (shape)->props.dynamics)
        openMorphs (shape, knob);
    else if (preferences[preference::rightClickKnobMenu])
        openValues (knob);
}

//======================================================================================================================
// The shapes that a knob morphs through

void ControlMenus::openMorphs (int shape, int knob)
{
    const auto* e = controls.at (shape);
    if (e == nullptr || e->shape == nullptr)
        return;

    // The shape is copied, so that inserting or starting with it uses what was shown when the menu
    // opened, even if the knob has moved since.
    Morph state{ nodeOf (*e), {}, *e->shape, 0.0f, e->shapeCount };
    if (const auto* k = controls.at (knob))
    {
        state.knob = nodeOf (*k);
        state.position = juce::jlimit (0.0f, 1.0f, k->currentIn);
    }

    juce::PopupMenu ready;
    const auto add = [&ready] (const auto& names, int firstId, auto separatorBefore)
    {
        for (size_t i = 0; i < names.size(); ++i)
        {
            // Each list brings its own rule for separators: retimes have one between all entries,
            // morphs a single one before the bipolar group.
            if (separatorBefore (i))
                ready.addSeparator();
            ready.addItem (firstId + (int) i, juce::translate (names[i]));
        }
    };
    const auto isRetime = e->finalLabel.find ("*TIME:NOTRAIL:") != std::string::npos;
    if (isRetime)
        add (retimes, item::retimeFirst, [] (size_t i) { return i > 0; });
    else
        add (morphs, item::createFirst, [] (size_t i) { return i == firstBipolar; });

    CustomPopupMenu popup;
    auto& menu = popup.menu;
    // The last shape can't be removed, and reversing takes at least two.
    const auto canRemove = state.count > 1, isRanged = e->props.visual;
    menu.addSubMenu (juce::translate (isRetime ? "Create Basic Retime" : "Create Basic Morphs"), ready);
    menu.addSeparator();
    menu.addItem (item::insert, juce::translate ("Insert This Morph"), state.count < maxShapes);
    menu.addItem (item::remove, juce::translate ("Remove This Morph"), canRemove);
    menu.addSeparator();
    menu.addItem (item::startWith, juce::translate ("Start With This Morph"));
    if (isRanged)
        menu.addItem (item::startRanged, juce::translate ("Start With This Morph (Ranged)"));
    menu.addSeparator();
    menu.addItem (item::reverse, juce::translate ("Reverse Shape Order"), canRemove);
    if (isRanged)
    {
        menu.addSeparator();
        menu.addItem (item::applyRange, juce::translate ("Apply Range To All Shapes"));
    }
    // The callback owns its copy of the state, since the locals here are gone when a choice comes
    // later.
    popup.show (view, [this, state = std::move (state)] (int id) { choose (state, id); });
}

/** Every change of a shape edits the preset. */
void ControlMenus::edit (COMMAND_POST message)
{
    outbox.post (std::move (message));
    values.edited();
}

void ControlMenus::choose (const Morph& morph, int id)
{
    // The shape may have gone while the menu was open; then the choice is dropped.
    const auto* shape = controls.at (controls.findNode (morph.node));
    if (id == 0 || shape == nullptr)
        return;

    const auto moveKnob = [&] (float value)
    {
        // Without a knob to be found, the shapes are still edited and only this step falls away.
        if (const auto knob = controls.findNode (morph.knob); knob >= 0)
            values.click (knob, value);
    };
    const auto& node = morph.node;

    if (id == item::insert)
    {
        // Between two shapes the new one takes their middle; the knob moves onto it.
        const auto after = morph.count < 2 ? 0 : stepIndex (morph.position, morph.count - 2);
        // After the insertion, count + 1 shapes lie at i / count along the knob, and the new one
        // is number after + 1. With three shapes and after = 1, the knob goes to 2 / 3. Beside a
        // single shape the new one comes second, at 1.
        moveKnob (morph.count < 2 ? 1.0f : (float) (after + 1) / (float) morph.count);
        edit (named (InsertShape{ node, after, morph.shown }));
    }
    else if (id == item::remove)
    {
        // Here the knob picks a shape and not a gap between two, so the highest index is count -
        // 1, where inserting has count - 2.
        edit (named (RemoveShape{ node, morph.count < 2 ? 0 : stepIndex (morph.position, morph.count - 1) }));
    }
    else if (id == item::startWith || id == item::startRanged)
    {
        const auto ranged = id == item::startRanged;
        // A single shape is replaced without a question, as there are no others to lose.
        if (morph.count <= 1)
            return startWith (morph, ranged);
        // The answer may come after this call has returned, so the callback takes its own copy of
        // morph.
        dialogs.question (juce::translate ("Delete All Current Shapes?"),
                          juce::translate ("Delete All Current Shapes and start with this morph shape?"),
                          [this, morph, ranged] (bool ok)
                          {
                              if (ok)
                                  startWith (morph, ranged);
                          });
    }
    else if (id == item::reverse)
    {
        edit (named (ReverseShapes{ node }));
    }
    else if (id == item::applyRange)
    {
        // The shapes take the range over, so the knobs go back to all of it.
        const auto link = controls.rangeOf (*shape);
        // link was read before these clicks, because the message below needs the range and offset
        // from before the reset.
        values.click (link.range, 1.0f);
        values.click (link.offset, 0.0f);
        edit (named (ScaleShapes{ node, link.rangeValue, link.offsetValue }));
    }
    else if (id >= item::createFirst && id <= item::createLast)
    {
        // A template replaces what the knob stood on, so the knob starts again at 0. Item 22 then
        // asks for template 2.
        moveKnob (0.0f);
        edit (named (StepTemplate{ node, id - item::createFirst }));
    }
    else if (id >= item::retimeFirst && id <= item::retimeLast)
    {
        moveKnob (0.0f);
        edit (named (CurveTemplate{ node, id - item::retimeFirst }));
    }
}

void ControlMenus::startWith (const Morph& morph, bool ranged)
{
    // Looked up again, since the question may have stood open for a while.
    const auto* e = controls.at (controls.findNode (morph.node));
    if (e == nullptr)
        return;

    auto shape = morph.shown;
    if (ranged)
    {
        const auto link = controls.rangeOf (*e);
        const auto scale = link.rangeValue;
        // Range 0.4 and offset 1 give a middle of 0.2 + 0.6 = 0.8, so heights from 0 to 1 land
        // between 0.6 and 1. With the full range the middle is 0.5 and nothing changes.
        const auto middle = 0.5f * scale + (1.0f - scale) * link.offsetValue;
        for (auto& segment : shape.segments)
            for (auto* y : { &segment.Y1, &segment.Y2 })
                *y = juce::jlimit (0.0f, 1.0f, (*y - 0.5f) * scale + middle);
    }
    edit (named (ReplaceShapes{ morph.node, std::move (shape) }));
}

//======================================================================================================================
// The values of a stepped knob

void ControlMenus::openValues (int knob)
{
    const auto& e = *controls.at (knob);
    const auto choices = values.choices (e);
    const auto last = choices.size() - 1;
    // A list needs at least two choices, which also keeps the divisions by last below from
    // dividing by zero. A steps setting of 0 or 1 gets no menu either.
    if (last < 1 || e.guiParams[controlSetting::steps] <= 0.0f || e.guiParams[controlSetting::steps] >= 1.0f)
        return;

    CustomPopupMenu popup;
    // Item numbers are one above the index, as 0 means no choice. The step that the knob stands on
    // is ticked.
    for (int i = 0; i <= last; ++i)
        popup.menu.addItem (i + 1, choices[i], true, i == stepIndex (e.currentIn, last));
    popup.show (view,
                [this, last, node = nodeOf (e)] (int item)
                {
                    // With five choices last is 4, so item 4 sets the knob to 3 / 4 = 0.75. A knob
                    // that is no longer there is left out.
                    if (const auto position = controls.findNode (node); item > 0 && position >= 0)
                        values.click (position, (float) (item - 1) / (float) last);
                });
}
