/*
 * Loads the embedded font data into one shared typeface and makes fonts of the wanted height from
 * it.
 */
#include "editor/widgets/Typeface.h"

#include "UiTypeface.h"

namespace
{
/** Lives while an editor may draw: the framework's own shutdown frees it. */
struct EmbeddedTypeface final : juce::DeletedAtShutdown
{
    ~EmbeddedTypeface() override { clearSingletonInstance(); }

    juce::Typeface::Ptr typeface =
        juce::Typeface::createSystemTypefaceFor (UiTypeface::NotoSansRegular_ttf, UiTypeface::NotoSansRegular_ttfSize);
    JUCE_DECLARE_SINGLETON (EmbeddedTypeface, false)
};

JUCE_IMPLEMENT_SINGLETON (EmbeddedTypeface)
} // namespace

juce::Font uiFont (float height)
{
    const auto size = juce::jlimit (0.1f, 10000.0f, height);
    // If the typeface couldn't be made, the text still appears, in the framework's default font.
    if (const auto& typeface = EmbeddedTypeface::getInstance()->typeface)
        return juce::Font (typeface).withHeight (size);
    return juce::Font (size);
}
