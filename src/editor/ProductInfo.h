#pragma once

#include <juce_core/juce_core.h>

/** What the window says about the product and its maker. An empty address leads nowhere. */
namespace productInfo
{
inline constexpr auto name = "QOLT Calyth Pro";
inline constexpr auto nameWithoutMaker = "Calyth Pro";
inline constexpr auto version = JucePlugin_VersionString;
inline constexpr auto makersPage = "";
inline constexpr auto videoPage = "";
inline constexpr int firstYear = 2020;
inline constexpr auto rights = "Free software under the GNU General Public License, version 3 or later.";
inline constexpr auto credits =
    "Eight effects in a row, moved by shapes.\nText set in Noto Sans, under the SIL Open Font License.";

inline void open (const char* address)
{
    if (const juce::String page (address); page.isNotEmpty())
        juce::URL (page).launchInDefaultBrowser();
}
} // namespace productInfo
