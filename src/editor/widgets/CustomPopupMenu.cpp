/*
 * Paints the rows of a dark popup menu and opens such menus without blocking. show and showBelow
 * differ only in where the menu is placed: both start from optionsFor and end in open, which hands
 * the menu a callback. That callback holds what must live while the menu is open: the shared look,
 * and a Watch whose timer dismisses the menu once the owner is no longer seen.
 */
#include "editor/widgets/CustomPopupMenu.h"

#include "editor/widgets/OnScreen.h"
#include "editor/widgets/Typeface.h"

#include <juce_audio_processors/juce_audio_processors.h>

namespace
{
constexpr float menuFontHeight = 20.0f;

/** Light green, washed out by a fifth. */
juce::Colour tickedBand (juce::uint8 alpha)
{
    // About a fifth of each channel's distance to white remains, and the cast cuts off the
    // fraction: 144 becomes 232, 238 becomes 251.
    const auto fade = [] (juce::uint8 c) { return (juce::uint8) (255.0 - 0.200400814 * (255 - c)); };
    const auto c = juce::Colours::lightgreen;
    return { fade (c.getRed()), fade (c.getGreen()), fade (c.getBlue()), alpha };
}

void drawSeparator (juce::Graphics& g, juce::Rectangle<int> area, juce::Colour text)
{
    auto r = area.reduced (5, 0);
    // Leaves equal space above and below the line: in a row 9 high, 4 pixels come off the top and
    // 4 remain beneath.
    r.removeFromTop (juce::roundToInt ((float) r.getHeight() * 0.5f - 0.5f));
    // The cast selects the overload that takes alpha as 0 to 255; a float would be read as 0 to 1.
    g.setColour (text.withAlpha ((juce::uint8) 0x4c));
    g.fillRect (r.removeFromTop (1));
}
} // namespace

PopupMenuLookAndFeel::PopupMenuLookAndFeel()
{
    setColour (juce::PopupMenu::backgroundColourId, juce::Colour (0xff0a0c0e));
    setColour (juce::PopupMenu::highlightedBackgroundColourId, juce::Colours::grey);
    setColour (juce::PopupMenu::highlightedTextColourId, juce::Colours::white);
    setColour (juce::PopupMenu::textColourId, juce::Colour (0xffe5e5e5));
}

juce::Font PopupMenuLookAndFeel::getPopupMenuFont() { return uiFont (menuFontHeight); }

void PopupMenuLookAndFeel::drawPopupMenuItem (juce::Graphics& g, const juce::Rectangle<int>& area, bool isSeparator,
                                              bool isActive, bool isHighlighted, bool isTicked, bool hasSubMenu,
                                              const juce::String& text, const juce::String& shortcutKeyText,
                                              const juce::Drawable* icon, const juce::Colour* textColour)
{
    const auto normalText = findColour (juce::PopupMenu::textColourId);
    if (isSeparator)
        return drawSeparator (g, area, normalText);

    auto colour = textColour != nullptr ? *textColour : normalText;
    auto r = area.reduced (1);

    // An inactive row is not highlighted even under the pointer; it takes the other branch and is
    // drawn at half alpha. A highlight replaces both the item's own colour and the ticked band.
    if (isHighlighted && isActive)
    {
        g.setColour (findColour (juce::PopupMenu::highlightedBackgroundColourId));
        g.fillRect (r);
        colour = findColour (juce::PopupMenu::highlightedTextColourId);
    }
    else
    {
        if (isTicked && ! hasSubMenu)
        {
            // The fade starts a quarter of the way in: a band 200 wide at x = 1 runs from 51 to
            // 201, growing more opaque to the right.
            g.setGradientFill (juce::ColourGradient::horizontal (
                tickedBand (0x2b), (float) (r.getX() + r.getWidth() / 4), tickedBand (0xcc), (float) r.getRight()));
            g.fillRect (r);
        }
        colour = colour.withMultipliedAlpha (isActive ? 1.0f : 0.5f);
    }

    r.reduce (juce::jmin (5, area.getWidth() / 20), 0);
    auto font = getPopupMenuFont();
    const auto maxHeight = (float) r.getHeight() / 1.3f;
    // Low rows shrink the text: 26 pixels hold the full 20, while 13 allow only 10.
    font.setHeight (juce::jmin (font.getHeight(), maxHeight));
    g.setColour (colour);
    g.setFont (font);

    // This column is taken off even when it stays empty, so that rows with and without a tick
    // start their text at the same x.
    const auto iconArea = r.removeFromLeft (juce::roundToInt (maxHeight)).toFloat();
    if (icon != nullptr)
    {
        icon->drawWithin (g, iconArea, juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize,
                          1.0f);
        r.removeFromLeft (juce::roundToInt (maxHeight * 0.5f));
    }
    else if (isTicked)
    {
        // An icon takes the place of the tick, so a ticked item with an icon is marked by its band
        // alone.
        const auto tick = getTickShape (1.0f);
        g.setColour (juce::Colours::white);
        g.fillPath (tick, tick.getTransformToScaleToFit (iconArea.reduced (iconArea.getWidth() / 5.0f, 0.0f), true));
        g.setColour (colour);
    }

    if (hasSubMenu)
    {
        // Measured from the full font and not the shrunk one, so arrows keep their size in low
        // rows. Taking the strip off r keeps the text clear of the arrow.
        const auto arrowHeight = 0.6f * getPopupMenuFont().getAscent();
        const auto x = (float) r.removeFromRight ((int) arrowHeight).getX();
        const auto middle = (float) r.getCentreY();
        juce::Path arrow;
        arrow.startNewSubPath (x, middle - arrowHeight * 0.5f);
        arrow.lineTo (x + arrowHeight * 0.6f, middle);
        arrow.lineTo (x, middle + arrowHeight * 0.5f);
        g.strokePath (arrow, juce::PathStrokeType (2.0f));
    }

    r.removeFromRight (3);
    g.drawFittedText (text, r, juce::Justification::centredLeft, 1);
    if (shortcutKeyText.isEmpty())
        return;

    font.setHeight (font.getHeight() * 0.75f);
    font.setHorizontalScale (0.95f);
    g.setFont (font);
    g.drawText (shortcutKeyText, r, juce::Justification::centredRight, true);
}

namespace
{
/** In the size of the plug-in's window. A press elsewhere in that window closes the menu and does nothing more. */
juce::PopupMenu::Options optionsFor (juce::Component& owner)
{
    // The search begins at the owner's parent and gives null when no editor is found above it.
    return juce::PopupMenu::Options().withTargetComponent (
        owner.findParentComponentOfClass<juce::AudioProcessorEditor>());
}

/** Lives as long as a menu is open, and closes it when the window that it belongs to leaves the screen. */
class Watch final : private juce::Timer
{
public:
    explicit Watch (juce::Component& c)
        : owner (&c)
    {
        constexpr int periodMs = 100;
        startTimer (periodMs);
    }

private:
    void timerCallback() override
    {
        // Only the change from seen to unseen dismisses. wasSeen starts false, so a menu whose
        // owner has not been seen yet stays open. A deleted owner counts as unseen.
        const auto isSeen = owner != nullptr && isOnScreen (*owner);
        if (std::exchange (wasSeen, isSeen) && ! isSeen)
            juce::PopupMenu::dismissAllActiveMenus(); // there is only one at a time
    }

    const juce::Component::SafePointer<juce::Component> owner;
    bool wasSeen = false;
};
} // namespace

CustomPopupMenu::CustomPopupMenu() { menu.setLookAndFeel (&*look); }

void CustomPopupMenu::show (juce::Component& owner, std::function<void (int)> answer)
{
    // The position must be set after the target component, because setting that component also
    // sets the target area to its bounds.
    open (optionsFor (owner).withMousePosition(), owner, std::move (answer));
}

void CustomPopupMenu::showBelow (juce::Component& owner, juce::Rectangle<int> area, std::function<void (int)> answer)
{
    const auto place = owner.localAreaToGlobal (area);
    open (optionsFor (owner).withTargetScreenArea (place).withMinimumWidth (area.getWidth()), owner,
          std::move (answer));
}

// The Watch sits in a shared_ptr because std::function needs captures that can be copied, and a
// timer cannot be. It stops when the callback is destroyed.
void CustomPopupMenu::open (const juce::PopupMenu::Options& options, juce::Component& owner,
                            std::function<void (int)> answer)
{
    // The open menu draws with the look after this object has gone, so the callback keeps the look alive.
    menu.showMenuAsync (options.withDeletionCheck (owner),
                        [safeOwner = juce::Component::SafePointer (&owner), answer = std::move (answer), keep = look,
                         watch = std::make_shared<Watch> (owner)] (int id)
                        {
                            // A dismissal arrives here as 0 and is passed on. `answer` is called
                            // unchecked, so it must hold a function.
                            if (safeOwner != nullptr)
                                answer (id);
                        });
}
