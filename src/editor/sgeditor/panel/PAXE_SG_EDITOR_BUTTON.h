#pragma once

#include "editor/widgets/IconButton.h"

/** A button of the panel: a plate with a drawing or a short text on it. Owned by the panel; message thread. */
class PAXE_SG_EDITOR_BUTTON final : public IconButton
{
public:
    using IconButton::IconButton;

    /** In place of the drawing; the small letters before it say what it is. */
    void setText (const juce::String&, const juce::String& before = {});

    /** The colour of what is on: the whole plate, or only what is drawn on it. */
    void setColour (juce::Colour, bool onPlate);

    void paint (juce::Graphics&) override;

private:
    juce::String text, text_before;
    juce::Colour plate;
};
