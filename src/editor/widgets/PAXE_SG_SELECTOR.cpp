/*
 * Lets the user pick from a list or flip a switch. In a list, the arrows and the menu both end in
 * choose(), which checks the index, stores it through select() and calls onChoose; a switch flips
 * in mouseDown() and calls the same function. select() and setOn() don't call it, so an owner can
 * set a value without hearing it back. onChoose is called without a check, so it has to be set
 * before the user can act.
 */
#include "editor/widgets/PAXE_SG_SELECTOR.h"

#include "editor/widgets/CustomPopupMenu.h"
#include "editor/widgets/Icons.h"
#include "editor/widgets/Typeface.h"

PAXE_SG_SELECTOR::PAXE_SG_SELECTOR (Kind k)
    : kind (k)
    , previous (icons::previous())
    , next (icons::next())
{
    // A switch has the arrows as members too, but they never become its children and so never
    // show.
    if (kind != Kind::list)
        return;
    addAndMakeVisible (previous);
    addAndMakeVisible (next);
    // There is no wrapping round: a step past either end is dropped by choose(). With nothing
    // selected yet, next leads from -1 to 0, while previous asks for -2 and does nothing.
    previous.onClick = [this] (const auto&) { choose (selected_index - 1); };
    next.onClick = [this] (const auto&) { choose (selected_index + 1); };
}

void PAXE_SG_SELECTOR::add_selection (const juce::String& entry)
{
    entries.add (entry);
    repaint();
}

void PAXE_SG_SELECTOR::select (int index)
{
    if (entries.isEmpty())
        return;
    // Of four entries, index 9 becomes 3 and -1 becomes 0, so once something is selected there is
    // no way back to none.
    selected_index = juce::jlimit (0, entries.size() - 1, index);
    repaint();
}

void PAXE_SG_SELECTOR::setOn (bool isOnNow)
{
    if (std::exchange (toggled, isOnNow) != isOnNow)
        repaint();
}

void PAXE_SG_SELECTOR::choose (int index)
{
    if (! juce::isPositiveAndBelow (index, entries.size()))
        return;
    select (index);
    onChoose();
}

void PAXE_SG_SELECTOR::openMenu()
{
    CustomPopupMenu popup;
    // Item ids start at 1, because the framework keeps 0 for a menu closed without a choice.
    // Taking 1 off again turns such a 0 into -1, which choose() refuses.
    for (int i = 0; i < entries.size(); ++i)
        popup.menu.addItem (i + 1, entries[i], true, i == selected_index);
    popup.show (*this, [this] (int id) { choose (id - 1); });
}

void PAXE_SG_SELECTOR::resized()
{
    auto area = getLocalBounds();
    previous.setBounds (area.removeFromLeft (getHeight()));
    next.setBounds (area.removeFromRight (getHeight()));
}

void PAXE_SG_SELECTOR::paint (juce::Graphics& g)
{
    if (! entries.isEmpty())
        kind == Kind::list ? paintList (g) : paintToggle (g);
}

void PAXE_SG_SELECTOR::paintList (juce::Graphics& g) const
{
    const auto area = getLocalBounds().toFloat().reduced (0.5f);
    g.setColour (juce::Colour (0xff14181c));
    g.fillRoundedRectangle (area, 3.0f);
    g.setColour (juce::Colours::white.withAlpha (isHovered() ? 0.25f : 0.12f));
    g.drawRoundedRectangle (area, 3.0f, 1.0f);
    g.setColour (juce::Colour (0xffe7e7e7));
    g.setFont (uiFont (juce::jmax (8.0f, 0.61f * area.getHeight())));
    g.drawText (selected_index < 0 ? juce::String ("INIT") : entries[selected_index],
                getLocalBounds().reduced (getHeight(), 0), juce::Justification::centred);
}

void PAXE_SG_SELECTOR::paintToggle (juce::Graphics& g) const
{
    auto area = getLocalBounds().toFloat();
    const auto side = std::round (0.56f * area.getHeight());
    // At a height of 20 the side is 11. removeFromLeft() also shortens area, which from here on is
    // only the room for the name.
    const auto box = area.removeFromLeft (side + 1.0f).withSizeKeepingCentre (side, side);
    const auto colour = juce::Colour (isHovered() ? 0xffffffff : toggled ? 0xffe5e8ea : 0xff8a929a);

    g.setColour (colour.withMultipliedAlpha (toggled ? 1.0f : 0.7f));
    g.drawRoundedRectangle (box.reduced (0.5f), 2.0f, 1.0f);
    if (toggled)
        g.fillRoundedRectangle (box.reduced (0.2f * side), 1.0f);

    g.setColour (colour);
    g.setFont (uiFont (juce::jlimit (8.0f, 18.0f, 0.72f * area.getHeight())));
    g.drawFittedText (entries[0], area.withTrimmedLeft (0.45f * side).toNearestInt(), juce::Justification::centredLeft,
                      1, 0.75f);
}

void PAXE_SG_SELECTOR::mouseDown (const juce::MouseEvent&)
{
    if (kind == Kind::list)
        return openMenu();
    setOn (! toggled);
    onChoose();
}
