/*
 * Derives window sizes from the main view's proportion and keeps the last height on disk. Fitting,
 * opening size and smallest size all rest on the same aspect ratio, and saving and loading share
 * one range check.
 */
#include "editor/EditorSize.h"

#include "tables/SafeFile.h"
#include "tables/UserFolders.h"

namespace
{
// The end of a juce::Range is exclusive, so 1000 is the last height accepted.
constexpr juce::Range<int> remembered (30, 1001);

juce::File heightFile()
{
    return userFolders::_get_path_QOLT_CURRENT_PLUGIN_Preferences().getChildFile ("last_resized_H.txt");
}
} // namespace

// A proportion of 2 gives 2000 / (1000 + 68), about 1.873.
double editorSize::aspect (float viewProportion) { return 2000.0 / (2000.0 / (double) viewProportion + 68.0); }

juce::Rectangle<int> editorSize::fitInto (juce::Rectangle<int> window, float viewProportion)
{
    const auto ratio = aspect (viewProportion);
    const auto isTooWide = window.getHeight() < (int) (window.getWidth() / ratio);
    const auto width = isTooWide ? (int) (ratio * window.getHeight()) : window.getWidth();
    return window.withSizeKeepingCentre (width, juce::jmin (window.getHeight(), (int) std::ceil (width / ratio)));
}

juce::Point<int> editorSize::initial (int displayWidth, float viewProportion, std::optional<int> lastHeight)
{
    const auto ratio = aspect (viewProportion);
    const auto display = (double) displayWidth;
    if (! lastHeight.has_value())
        return { (int) (0.55 * display), (int) (0.55 * display / ratio) };

    const auto widest = (int) (0.777 * display);
    const auto highest = (int) (0.777 * display / ratio);
    const auto width = ratio * *lastHeight;
    // On a display 1920 wide with a proportion of 2 the limit is 1491 by 796: a last height of 800
    // opens at that limit, not at the 0.55 default.
    return *lastHeight > highest || width > widest ? juce::Point (widest, highest)
                                                   : juce::Point ((int) width, *lastHeight);
}

juce::Point<int> editorSize::smallest (float viewProportion)
{
    constexpr int height = 200;
    return { (int) (height * aspect (viewProportion)), height };
}

std::optional<int> editorSize::loadHeight()
{
    // Text that doesn't begin with a number reads as 0, which is out of range and so counts as no
    // height.
    const auto height = readText (heightFile()).getIntValue();
    return remembered.contains (height) ? std::optional (height) : std::nullopt;
}

void editorSize::saveHeight (int height)
{
    if (remembered.contains (height))
        replaceFileSafely (heightFile(), juce::String (height) + "\r\n");
}
