/*
 * Opens the view's popup menus and carries out what is picked: locking elements, editing the
 * shapes a knob morphs through, and choosing a stepped knob's value. Picks arrive in callbacks,
 * and those for shapes and values look their elements up again by identity, because positions may
 * have changed while the menu was open. Lock changes are made on a copy and go through applyLocks,
 * which stores them, passes them on and asks for a redraw. Shape edits go through editShape, which
 * posts a command and then tells the parent.
 */
#include "editor/mainview/PAXE_OPENGL_FINAL_FX.h"

#include "editor/ComponentMessages.h"
#include "editor/widgets/CustomPopupMenu.h"
#include "tables/LockSets.h"
#include "tables/StepIndex.h"

using namespace viewMessage;

namespace
{
namespace lockItem
{
// The lock sets count up from sameAsFirst, so it has to stay the highest id: set 0 is item 14, and
// set 2 is item 16 and reads "Same as Lock 3".
constexpr int invert = 4, all = 11, none = 12, exit = 13, sameAsFirst = 14;
}

namespace morphItem
{
constexpr int insert = 1, remove = 2, startWith = 3, startRanged = 4, reverse = 5, applyRange = 6;
// These ranges run in step with the arrays below, four retimes and seven morphs.
// chooseFromMorphMenu subtracts the first id to get a template number, so 22 becomes template 2;
// reordering the names would change what they create.
constexpr int retimeFirst = 13, retimeLast = 16, createFirst = 20, createLast = 26;
} // namespace morphItem

/** Menus of ready-made shapes; an empty name is a separator. */
constexpr std::array retimes{ "Basic Groove", "Inverted Groove", "Basic Reverse", "Basic Forward/Reverse" };
constexpr std::array morphs{ "Unipolar 0 to 1",         "Unipolar 0 to Sine",     "Unipolar 0 to Triangle",
                             "Unipolar 0 to Square",    "Bipolar Center to Sine", "Bipolar Center to Triangle",
                             "Bipolar Center to Square" };
constexpr size_t firstBipolar = 4;

constexpr size_t maxShapes = 10;
} // namespace

//======================================================================================================================
// The user's locks

void PAXE_OPENGL_FINAL_FX::readUserLocks()
{
    // The exchange clears the request while reading it, so the locks are fetched once per request
    // and later calls work on the local copy.
    if (std::exchange (user_lock_reload, false))
        user_lock = _QOLT_get_all_lock_user();
}

// The position indexes the locks directly, so it must be in range. Refreshing first makes the flip
// start from current values and leaves the other locks as they are.
void PAXE_OPENGL_FINAL_FX::toggleUserLock (int position)
{
    readUserLocks();
    auto locks = user_lock;
    locks[(size_t) position] = ! locks[(size_t) position];
    applyLocks (locks);
}

void PAXE_OPENGL_FINAL_FX::applyLocks (const UserLocks& locks)
{
    user_lock = locks;
    _QOLT_set_all_lock_user (locks);
    LAYER_REDRAW[lockMarks] = true;
    repaint();
}

void PAXE_OPENGL_FINAL_FX::openLockMenu()
{
    CustomPopupMenu popup;
    auto& menu = popup.menu;
    menu.addItem (lockItem::all, juce::translate ("Lock All"));
    menu.addItem (lockItem::none, juce::translate ("Lock None"));
    menu.addItem (lockItem::invert, juce::translate ("Lock Invert"));
    menu.addSeparator();
    menu.addItem (lockItem::exit, juce::translate ("Exit Lock Mode"), lock_mode != Lock::none);
    menu.addSeparator();
    for (int set = 0; set < numLockSets; ++set)
        menu.addItem (lockItem::sameAsFirst + set, juce::translate ("Same as Lock ") + juce::String (set + 1));

    popup.show (*this, [this] (int id) { chooseFromLockMenu (id); });
}

void PAXE_OPENGL_FINAL_FX::chooseFromLockMenu (int id)
{
    // A menu closed without a choice gives 0. It must leave here, or the fill below would unlock
    // everything.
    if (id == 0)
        return;
    if (id == lockItem::exit)
        return sendToParent (*this, componentMessage::lockNone);

    readUserLocks();
    auto locks = user_lock;
    // A lock set also passes through the fill and so starts all unlocked; positions without an
    // element stay that way.
    if (id == lockItem::invert)
        for (auto& locked : locks)
            locked = ! locked;
    else
        locks.fill (id == lockItem::all);
    if (id >= lockItem::sameAsFirst)
        for (int i = 0; i < (int) elements.size(); ++i)
            if (const auto* e = element (i))
                locks[(size_t) i] = isInLockSet (id - lockItem::sameAsFirst, e->lockGroup);
    applyLocks (locks);
    sendToParent (*this, componentMessage::lockUser);
}

//======================================================================================================================
// The shapes that a knob morphs through

void PAXE_OPENGL_FINAL_FX::openMorphMenu (int shape, int knob)
{
    const auto* e = element (shape);
    if (e == nullptr || ! controls[(size_t) shape].shape.has_value())
        return;

    // The pick comes later, so everything it needs is captured now: identities in place of
    // positions, a copy of the shown shape, and the knob's place held within 0 to 1.
    MorphMenu state;
    state.shape = identityOf (*e);
    state.display = *controls[(size_t) shape].shape;
    state.count = e->shapeCount;
    state.retime = e->finalLabel.find ("*TIME:NOTRAIL:") != std::string::npos;
    state.ranged = e->props.visual;
    if (const auto* k = element (knob))
    {
        state.knob = identityOf (*k);
        state.position = juce::jlimit (0.0f, 1.0f, k->currentIn);
    }

    juce::PopupMenu ready;
    // Separators come from the predicate and take no id. For retimes it splits all items; for
    // morphs it is true just at place 4, before id 24.
    const auto add = [&ready] (const auto& names, int firstId, auto separatorBefore)
    {
        for (size_t i = 0; i < names.size(); ++i)
        {
            if (separatorBefore (i))
                ready.addSeparator();
            ready.addItem (firstId + (int) i, juce::translate (names[i]));
        }
    };
    if (state.retime)
        add (retimes, morphItem::retimeFirst, [] (size_t i) { return i > 0; });
    else
        add (morphs, morphItem::createFirst, [] (size_t i) { return i == firstBipolar; });

    CustomPopupMenu popup;
    auto& menu = popup.menu;
    const auto canRemove = state.count > 1;
    menu.addSubMenu (juce::translate (state.retime ? "Create Basic Retime" : "Create Basic Morphs"), ready);
    menu.addSeparator();
    menu.addItem (morphItem::insert, juce::translate ("Insert This Morph"), state.count < (int) maxShapes);
    menu.addItem (morphItem::remove, juce::translate ("Remove This Morph"), canRemove);
    menu.addSeparator();
    menu.addItem (morphItem::startWith, juce::translate ("Start With This Morph"));
    if (state.ranged)
        menu.addItem (morphItem::startRanged, juce::translate ("Start With This Morph (Ranged)"));
    menu.addSeparator();
    menu.addItem (morphItem::reverse, juce::translate ("Reverse Shape Order"), canRemove);
    if (state.ranged)
    {
        menu.addSeparator();
        menu.addItem (morphItem::applyRange, juce::translate ("Apply Range To All Shapes"));
    }

    // The callback owns the state, since this method's locals may be gone by the time an item is
    // picked.
    popup.show (*this,
                [this, state = std::move (state)] (int id)
                {
                    if (id != 0)
                        chooseFromMorphMenu (state, id);
                });
}

/** Every change of a shape edits the preset. */
void PAXE_OPENGL_FINAL_FX::editShape (COMMAND_POST message)
{
    post (std::move (message));
    sendToParent (*this, componentMessage::valueEdited);
}

void PAXE_OPENGL_FINAL_FX::chooseFromMorphMenu (const MorphMenu& menu, int id)
{
    // If the shape left the list while the menu was open, the pick is dropped.
    const auto position = find (menu.shape);
    const auto* e = element (position);
    if (e == nullptr)
        return;

    const auto moveKnob = [&] (float value)
    {
        if (const auto knob = find (menu.knob); knob >= 0)
            clickValue (knob, value);
    };
    const SG_Address node{ 0, e->level, e->index };

    if (id == morphItem::insert)
    {
        // Between two shapes the new one takes their middle; the knob moves onto it.
        const auto after = menu.count < 2 ? 0 : stepIndex (menu.position, menu.count - 2);
        // The insertion makes count + 1 shapes, so the new one, at place after + 1, sits at (after
        // + 1) / count. With three shapes and after = 1 it is the third of four, at 2/3. A single
        // shape gets it as the second of two, at 1.
        moveKnob (menu.count < 2 ? 1.0f : (float) (after + 1) / (float) menu.count);
        editShape (named (InsertShape{ node, after, menu.display }));
    }
    else if (id == morphItem::remove)
    {
        // Whole shapes are counted here, up to count - 1, where inserting counts the gaps between
        // them, up to count - 2.
        editShape (named (RemoveShape{ node, menu.count < 2 ? 0 : stepIndex (menu.position, menu.count - 1) }));
    }
    else if (id == morphItem::startWith || id == morphItem::startRanged)
    {
        const auto ranged = id == morphItem::startRanged;
        if (menu.count <= 1)
            return startWithMorph (menu, ranged);
        // The answer comes later, so the lambda takes menu as a copy; a reference could dangle
        // once this method has returned.
        dialogs.question (juce::translate ("Delete All Current Shapes?"),
                          juce::translate ("Delete All Current Shapes and start with this morph shape?"),
                          [this, menu, ranged] (bool ok)
                          {
                              if (ok)
                                  startWithMorph (menu, ranged);
                          });
    }
    else if (id == morphItem::reverse)
    {
        editShape (named (ReverseShapes{ node }));
    }
    else if (id == morphItem::applyRange)
    {
        // The shapes take the range over, so the knobs go back to all of it.
        const auto link = rangeLink (position);
        // The link was read before the knobs move, so ScaleShapes still gets the old range and
        // offset. A negative position means there is no such knob to reset.
        if (link.range >= 0)
            clickValue (link.range, 1.0f);
        if (link.offset >= 0)
            clickValue (link.offset, 0.0f);
        editShape (named (ScaleShapes{ node, link.rangeValue, link.offsetValue }));
        LAYER_REDRAW[shapeFrames] = LAYER_REDRAW[shapeCurves] = true;
        repaint();
    }
    else if (id >= morphItem::createFirst && id <= morphItem::createLast)
    {
        moveKnob (0.0f);
        editShape (named (StepTemplate{ node, id - morphItem::createFirst }));
    }
    else if (id >= morphItem::retimeFirst && id <= morphItem::retimeLast)
    {
        moveKnob (0.0f);
        editShape (named (CurveTemplate{ node, id - morphItem::retimeFirst }));
    }
}

// This may run after the question is answered, hence the fresh lookup. The shape is the copy from
// when the menu opened.
void PAXE_OPENGL_FINAL_FX::startWithMorph (const MorphMenu& menu, bool ranged)
{
    const auto position = find (menu.shape);
    const auto* e = element (position);
    if (e == nullptr)
        return;

    auto shape = menu.display;
    if (ranged)
    {
        const auto link = rangeLink (position);
        const auto scale = link.rangeValue;
        // Y becomes Y * scale + (1 - scale) * offset: the shape shrinks and the offset slides it
        // within the room left. With scale 0.5 and offset 1 the middle is 0.75, and 0 to 1 maps to
        // 0.5 to 1; with offset 0 it maps to 0 to 0.5. Scale 1 changes nothing.
        const auto middle = 0.5f * scale + (1.0f - scale) * link.offsetValue;
        for (auto& segment : shape.segments)
            for (auto* y : { &segment.Y1, &segment.Y2 })
                *y = juce::jlimit (0.0f, 1.0f, (*y - 0.5f) * scale + middle);
    }

    editShape (named (ReplaceShapes{ { 0, e->level, e->index }, std::move (shape) }));
}

//======================================================================================================================
// The values of a stepped knob

void PAXE_OPENGL_FINAL_FX::openValueMenu (int knob)
{
    const auto* e = element (knob);
    if (e == nullptr || hostParameters == nullptr || e->paramSlot < 0 || e->paramSlot >= hostParameters->size()
        || ! hostParameters->isChoice (e->paramSlot) || e->guiParams[48] <= 0.0f || e->guiParams[48] >= 1.0f)
        return;

    const auto choices = hostParameters->choices (e->paramSlot);
    const auto last = choices.size() - 1;
    // Two choices are the least that works, as last is the divisor when a pick becomes a value.
    if (last < 1)
        return;
    const auto current = stepIndex (e->currentIn, last);

    CustomPopupMenu popup;
    // Items start at 1 because 0 stands for no pick.
    for (int i = 0; i <= last; ++i)
        popup.menu.addItem (i + 1, choices[i], true, i == current);
    popup.show (*this,
                [this, last, id = identityOf (*e)] (int item)
                {
                    // With five choices last is 4, so item 3 gives 2 / 4 = 0.5.
                    if (const auto position = find (id); item > 0 && position >= 0)
                        clickValue (position, (float) (item - 1) / (float) last);
                });
}
