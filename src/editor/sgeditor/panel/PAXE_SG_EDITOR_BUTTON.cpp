/*
 * Paints a button as a plate with either the drawing of IconButton or a text on it. setColour
 * splits one colour between plate and drawing, and paint uses the plate's share only while the
 * button is on.
 */
#include "editor/sgeditor/panel/PAXE_SG_EDITOR_BUTTON.h"

#include "editor/widgets/Look.h"
#include "editor/widgets/Typeface.h"

void PAXE_SG_EDITOR_BUTTON::setText (const juce::String& newText, const juce::String& before)
{
    // The panel sets its texts again at each refresh, so an equal one costs no repaint.
    if (std::exchange (text, newText) != newText)
        repaint();
    text_before = before;
}

void PAXE_SG_EDITOR_BUTTON::setColour (juce::Colour c, bool onPlate)
{
    plate = onPlate ? c : juce::Colour (look::button);
    // On a coloured plate the drawing turns nearly black, to stay readable.
    setAccent (onPlate ? juce::Colours::black.withAlpha (0.8f) : c);
}

void PAXE_SG_EDITOR_BUTTON::paint (juce::Graphics& g)
{
    const auto area = getLocalBounds().toFloat();
    g.setColour (isOn() ? plate : juce::Colour (look::button).brighter (isHovered() ? 0.12f : 0.0f));
    g.fillRoundedRectangle (area, 4.0f);
    // Without a text the base draws its icon onto the plate just filled.
    if (text.isEmpty())
        return IconButton::paint (g);

    const auto size = juce::jlimit (look::smallestText, 22.0f, 0.48f * area.getHeight());
    auto room = getLocalBounds().reduced (2, 0);
    if (text_before.isNotEmpty())
    {
        g.setColour (juce::Colour (look::hint));
        g.setFont (uiFont (juce::jmax (look::smallestText, 0.72f * size)));
        g.drawText (text_before, room.removeFromLeft (juce::roundToInt (0.9f * size)), juce::Justification::centred);
    }
    g.setColour (text_before.isEmpty() ? colour() : juce::Colour (look::value));
    g.setFont (uiFont (size));
    g.drawFittedText (text, room, juce::Justification::centred, 1, 0.7f);
}
