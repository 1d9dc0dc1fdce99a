/*
 * Paints up to three full-window hints, each a white veil with black text, that fade in and out
 * with what show() was told last. show() just stores the values; advance() moves the fades toward
 * them, and draw() paints from both.
 */
#include "editor/mainview/DropHint.h"

#include "editor/widgets/Animation.h"
#include "editor/widgets/Typeface.h"

namespace
{
constexpr int firstUpdate = 100; // 105 is 1.0.5, 123 is 1.2.3
}

void DropHint::show (int u, const juce::String& newPack, const juce::String& newPreset)
{
    update = u;
    pack = newPack;
    preset = newPreset;
}

bool DropHint::advance (float s)
{
    // All three calls are arguments, so each fade moves on even when an earlier one has already
    // reported a change.
    return anyMoved (follow (updateFade, update > firstUpdate, 7.0f, s), follow (packFade, pack.isNotEmpty(), 7.0f, s),
                     follow (presetFade, preset.isNotEmpty(), 7.0f, s));
}

void DropHint::draw (juce::Graphics& g, juce::Rectangle<int> view) const
{
    const auto width = view.getWidth(), height = view.getHeight();
    const auto veil = [&] (float alpha)
    {
        g.fillAll (juce::Colours::white.withAlpha (alpha));
        g.setColour (juce::Colours::black.withAlpha (alpha));
        g.setFont (uiFont (0.13f * (float) height));
    };

    // The value is tested along with the fade, so a hint whose value is gone disappears at once
    // instead of fading out without its text.
    if (updateFade > 0.0f && update > firstUpdate)
    {
        // 123 leaves 23, which splits into 2 and 3 and reads 1.2.3; 105 leaves 5 and reads 1.0.5.
        const auto number = update - firstUpdate;
        veil (updateFade);
        g.drawText (juce::translate ("Drop to Update to 1.") + juce::String (number / 10) + "."
                        + juce::String (number % 10),
                    view, juce::Justification::centred, true);
    }
    if (packFade > 0.0f && pack.isNotEmpty())
    {
        veil (packFade);
        g.drawFittedText (juce::translate ("Drop to Install Preset Pack:\n") + pack, 0, height / 3, width, height / 3,
                          juce::Justification::centred, 2);
    }
    if (presetFade > 0.0f && preset.isNotEmpty())
    {
        veil (presetFade);
        g.drawFittedText (juce::translate ("Drop to Load Preset :\n") + preset, 0, height / 4, width, height / 3,
                          juce::Justification::centredTop, 2);
        g.setFont (uiFont (0.08f * (float) height));
        g.drawFittedText (juce::translate ("Preset will be also imported into manager"), 0, height / 2, width,
                          height / 3, juce::Justification::centredBottom, 2);
    }
}
