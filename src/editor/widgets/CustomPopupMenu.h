#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <functional>

/** The dark look that all menus share. Message thread. */
class PopupMenuLookAndFeel final : public juce::LookAndFeel_V4
{
public:
    PopupMenuLookAndFeel();

    juce::Font getPopupMenuFont() override;
    void drawPopupMenuItem (juce::Graphics&, const juce::Rectangle<int>& area, bool isSeparator, bool isActive,
                            bool isHighlighted, bool isTicked, bool hasSubMenu, const juce::String& text,
                            const juce::String& shortcutKeyText, const juce::Drawable* icon,
                            const juce::Colour* textColour) override;
};

/** A menu of choices. Fill `menu`, then show it; the object itself may go at once.

    Message thread. The answer comes by callback, after the caller has returned. */
class CustomPopupMenu
{
public:
    CustomPopupMenu();

    juce::PopupMenu menu;

    /** Opens the menu at the pointer. `answer` gets the id of the chosen item, or 0 when the menu was dismissed. It is
        not called once `owner` is gone, and the menu closes with it. */
    void show (juce::Component& owner, std::function<void (int)> answer);

    /** The same, below an area of `owner`. */
    void showBelow (juce::Component& owner, juce::Rectangle<int> area, std::function<void (int)> answer);

private:
    using Look = juce::SharedResourcePointer<PopupMenuLookAndFeel>;
    Look look;

    void open (const juce::PopupMenu::Options&, juce::Component& owner, std::function<void (int)> answer);
};
