#pragma once

#include "editor/widgets/Animation.h"

#include <juce_gui_basics/juce_gui_basics.h>

/** The bar that says what the pointer is over, each text fading into the next. Message thread. */
class PAXE_HELP final : public juce::Component
{
public:
    PAXE_HELP();

    /** `id` tells one thing from another; -1: the pointer is over nothing. */
    void set_Current_Help (const juce::String& text, int id);

    /** Greets with a pulse, so that the eye finds the bar. */
    void greet();

    void paint (juce::Graphics&) override;

private:
    bool advance (float seconds);

    juce::String current_text, previous_text;
    int current_id = -1, last_id = -1;
    bool has_text = false;
    float text_fade = 0.0f, old_text_fade = 0.0f;
    float intro_fade = 1.0f; // 0 at the greeting
    Animation animation{ [this] (float s) { return advance (s); } };
};
