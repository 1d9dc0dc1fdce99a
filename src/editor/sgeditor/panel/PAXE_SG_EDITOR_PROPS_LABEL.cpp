/*
 * Flashes a line of text and lets it fade: show() sets the level and starts the animation,
 * advance() lowers it over time, and paint() uses it as the opacity.
 */
#include "editor/sgeditor/panel/PAXE_SG_EDITOR_PROPS_LABEL.h"

#include "editor/widgets/Look.h"
#include "editor/widgets/Typeface.h"

PAXE_SG_EDITOR_PROPS_LABEL::PAXE_SG_EDITOR_PROPS_LABEL() { setInterceptsMouseClicks (false, false); }

void PAXE_SG_EDITOR_PROPS_LABEL::show (const juce::String& text)
{
    label_text = text;
    // With 3 lost per second, 4 gives one second at full opacity and a third of a second of
    // fading; another call starts that anew.
    highlight_level = 4.0f;
    repaint();
    animation.start();
}

bool PAXE_SG_EDITOR_PROPS_LABEL::advance (float seconds)
{
    highlight_level = juce::jmax (0.0f, highlight_level - 3.0f * seconds);
    if (highlight_level < 1.0f)
        repaint();
    return highlight_level > 0.0f;
}

void PAXE_SG_EDITOR_PROPS_LABEL::paint (juce::Graphics& g)
{
    const auto alpha = juce::jmin (1.0f, highlight_level);
    g.setColour (juce::Colour (look::panel).withAlpha (alpha));
    g.fillAll();
    g.setColour (juce::Colour (look::value).withAlpha (alpha));
    g.setFont (uiFont (juce::jlimit (look::smallestText, 22.0f, 0.43f * (float) getHeight())));
    g.drawFittedText (label_text, getLocalBounds(), juce::Justification::centred, 1, 0.7f);
}
