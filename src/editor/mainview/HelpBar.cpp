/*
 * Shows one line of help in a bar that fades in and out at the bottom of the view. setTopic()
 * chooses the topic, advance() moves the fade, and draw() looks the text up anew each time, so a
 * change of hasSeveralPacks shows with the next drawing. Topic numbers are shared: preferences
 * come first and take their text from their own table, the others take it from screenHelp.
 */
#include "editor/mainview/HelpBar.h"

#include "editor/HelpTopics.h"
#include "editor/ProductInfo.h"
#include "editor/widgets/Animation.h"
#include "editor/widgets/Typeface.h"
#include "tables/Preferences.h"

namespace
{
/** Hover help of the topics that are no preferences. */
constexpr std::array screenHelp{
    "About...",
    "Visit %s!              /              Right-click for YouTube.",
    "Mark this preset as favorite.                 Favorites appear in a separate list.",
    "Load next random preset (Right-click = Previous).       SHIFT: randomize COLOR.         ALT: randomize all "
    "shapes.",
    "Load the previous preset.",
    "Load the next preset.",
    "Preset list - click to browse.",
    "Save current preset.                            SHIFT: delete.                              ALT: export to "
    "desktop.",
    "Input meter.            Click to enlarge.",
    "Output meter.            Click to enlarge.",
    "LOCK controls when loading preset.                Right-click to access USER LOCK.",
    "Enable interactive help.",
    "Open settings.",
    "Enable MIDI Learn. Click a control, move a MIDI knob to assign. Shift-click to unassign.",
    "Undo last change (not Editor Undo)",
    "Redo last change (not Editor Redo)"
};
// This checks the number of texts but not their order, which has to match the topics from
// helpTopic::about on.
static_assert (screenHelp.size() == helpTopic::end - helpTopic::about);
constexpr auto saveHelpWithPacks =
    "Save current preset.                        SHIFT: delete.                           ALT: export to desktop."
    "                           Right-click to move to another pack";

juce::String helpText (int topic, bool severalPacks)
{
    if (topic < 0 || topic >= helpTopic::end)
        return {};
    // Has to come before the general case for preferences, which would return the help without the
    // added text.
    if (topic == preference::exportFolder)
        return juce::translate (preference::rows[(size_t) topic].help.data()) + _get_QOLT_Preference_text (topic);
    if (topic < preference::count)
        return juce::translate (preference::rows[(size_t) topic].help.data());
    // Without a page there is nothing to put in place of %s, so the topic has no text.
    if (topic == helpTopic::makersPage && juce::String (productInfo::makersPage).isEmpty())
        return {};
    if (topic == helpTopic::save && severalPacks)
        return juce::translate (saveHelpWithPacks);
    // The index counts from helpTopic::about, so that must not lie above preference::count, or a
    // topic in between would give a negative index.
    const auto text = juce::translate (screenHelp[(size_t) (topic - helpTopic::about)]);
    // %s is filled in after translating, so a translation has to keep it.
    return topic == helpTopic::makersPage ? text.replace ("%s", productInfo::makersPage) : text;
}
} // namespace

void HelpBar::setTopic (int topic)
{
    wanted = topic;
    if (topic >= 0)
        shown = topic; // one that fades out keeps its text
}

bool HelpBar::advance (float s) { return follow (fade, wanted >= 0, 2.5f, s); }

juce::Rectangle<int> HelpBar::areaIn (juce::Rectangle<int> view)
{
    // The view is passed by value, so cutting the strip off leaves the caller's rectangle as it
    // was. A view 600 high gives 50 pixels; below 168 the minimum of 14 applies.
    return view.removeFromBottom (juce::jmax (14, view.getHeight() / 12));
}

void HelpBar::draw (juce::Graphics& g, juce::Rectangle<int> view) const
{
    if (fade <= 0.0f)
        return;
    // The bar stops at 88 percent, so the view shows through a little even when the text is fully
    // opaque.
    g.setColour (juce::Colours::black.withAlpha (0.88f * fade));
    g.fillRect (areaIn (view));
    g.setColour (juce::Colours::white.withAlpha (fade));
    g.setFont (uiFont (juce::jmax (10.0f, 0.037f * (float) view.getHeight())));
    g.drawFittedText (helpText (shown, hasSeveralPacks), areaIn (view), juce::Justification::centred, 4);
}
