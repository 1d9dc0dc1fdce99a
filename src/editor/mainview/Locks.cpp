/*
 * Keeps the user's own choice of locks and paints the marks that the lock modes put on controls. A
 * press flips one lock and a menu choice rewrites the lot; both work on a copy and hand it to
 * apply, which keeps it, passes it on and has the controls redrawn. The marks depend on one fade
 * per mode, which advance moves and drawMark reads, so a change of mode shows gradually.
 */
#include "editor/mainview/Locks.h"

#include "editor/ComponentMessages.h"
#include "editor/widgets/Animation.h"
#include "editor/widgets/CustomPopupMenu.h"
#include "tables/LockSets.h"

namespace
{
namespace item
{
// Ids start above 0, which choose takes as no choice. sameAsFirst has to stay the highest, because
// the lock sets count up from it: the third set has id 16.
constexpr int invert = 4, all = 11, none = 12, exit = 13, sameAsFirst = 14;
}
} // namespace

void Locks::setMode (Mode next)
{
    mode = next;
    if (isEditing())
        locked = _QOLT_get_all_lock_user(); // another window may have changed them
}

void Locks::press (int position, juce::ModifierKeys keys)
{
    if (keys.isPopupMenu())
        return openMenu();
    auto locks = locked;
    locks[(size_t) position] = ! locks[(size_t) position];
    apply (locks);
}

void Locks::apply (const UserLocks& locks)
{
    locked = locks;
    _QOLT_set_all_lock_user (locks);
    controls.redrawAll();
}

void Locks::openMenu()
{
    CustomPopupMenu popup;
    auto& menu = popup.menu;
    menu.addItem (item::all, juce::translate ("Lock All"));
    menu.addItem (item::none, juce::translate ("Lock None"));
    menu.addItem (item::invert, juce::translate ("Lock Invert"));
    menu.addSeparator();
    menu.addItem (item::exit, juce::translate ("Exit Lock Mode"), mode != Mode::none);
    menu.addSeparator();
    for (int set = 0; set < numLockSets; ++set)
        menu.addItem (item::sameAsFirst + set, juce::translate ("Same as Lock ") + juce::String (set + 1));

    popup.show (view, [this] (int id) { choose (id); });
}

void Locks::choose (int id)
{
    if (id == 0)
        return;
    if (id == item::exit)
        return sendToParent (view, componentMessage::lockNone);

    auto locks = locked;
    if (id == item::invert)
        for (auto& isLocked : locks)
            isLocked = ! isLocked;
    else
        locks.fill (id == item::all);
    // For a set's id the fill above has left false everywhere, so a control's lock now depends on
    // its group alone. Id 15 gives set 1, which the menu shows as 2.
    if (id >= item::sameAsFirst)
        for (size_t i = 0; i < controls.getList().size(); ++i)
            locks[i] = isInLockSet (id - item::sameAsFirst, controls.getList()[i]->lockGroup);
    apply (locks);
    sendToParent (view, componentMessage::lockUser);
}

void Locks::advance (float s)
{
    // Mode::none is -1 and equals no index here, so without a mode the four fades sink together.
    for (size_t i = 0; i < fades.size(); ++i)
        if (follow (fades[i], mode == (Mode) i, 7.5f, s))
            controls.redrawAll();
}

void Locks::drawMark (juce::Graphics& g, int position) const
{
    const auto& e = *controls.at (position);
    auto strongest = 0.0f;
    for (int set = 0; set < numLockSets; ++set)
        if (isInLockSet (set, e.lockGroup))
            strongest = juce::jmax (strongest, fades[(size_t) set]);

    const auto userMark = e.props.allowEdit && locked[(size_t) position] ? fades[(size_t) Mode::user] : 0.0f;
    const auto level = juce::jmax (strongest, userMark);
    if (level <= 0.0f)
        return;

    // Red wins a tie. While group1 gives way to user, with fades of 0.4 and 0.6, a control marked
    // by both is orange at level 0.6.
    const auto colour = userMark > strongest ? juce::Colours::orange.interpolatedWith (juce::Colours::white, 0.22f)
                                             : juce::Colours::red.interpolatedWith (juce::Colours::white, 0.12f);
    const auto outline = controls.outlineOf (e);
    g.setColour (colour.withAlpha (0.46f * level));
    g.fillPath (outline);
    g.setColour (juce::Colours::white.withAlpha (0.65f * level));
    g.strokePath (outline, juce::PathStrokeType (juce::jlimit (1.0f, 3.0f, controls.getViewSize().y * 0.006f)));
}
