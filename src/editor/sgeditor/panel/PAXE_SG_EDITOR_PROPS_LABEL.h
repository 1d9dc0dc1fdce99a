#pragma once

#include "editor/widgets/Animation.h"

#include <juce_gui_basics/juce_gui_basics.h>

/** The value of a knob in words, for as long as it turns and a moment longer. Owned by the panel; message thread. */
class PAXE_SG_EDITOR_PROPS_LABEL final : public juce::Component
{
public:
    PAXE_SG_EDITOR_PROPS_LABEL();
    void show (const juce::String&);
    void paint (juce::Graphics&) override;

private:
    bool advance (float seconds);

    juce::String label_text;
    float highlight_level = 0.0f; // above 1: not yet fading
    Animation animation{ [this] (float s) { return advance (s); } };
};
