#pragma once

#include "editor/widgets/Animation.h"

#include <juce_gui_basics/juce_gui_basics.h>

/** The bar that says what the pointer is over, each text fading into the next. Beside the curve, in the panel, a text
   is a title with more in the lines below. Message thread. */
class PAXE_HELP final : public juce::Component
{
public:
    enum class Place
    {
        strip,
        panel
    };
    explicit PAXE_HELP (Place = Place::strip);

    /** `id` tells one thing from another; -1: the pointer is over nothing. */
    void set_Current_Help (const juce::String& text, int id);

    bool hasText() const { return has_text; }

    /** Greets with a pulse, so that the eye finds the bar. */
    void greet();

    void paint (juce::Graphics&) override;

private:
    bool advance (float seconds);
    void paintPanel (juce::Graphics&) const;

    const Place place;
    juce::String current_text, previous_text;
    int current_id = -1, last_id = -1;
    bool has_text = false;
    float text_fade = 0.0f, old_text_fade = 0.0f;
    float intro_fade = 1.0f; // 0 at the greeting
    Animation animation{ [this] (float s) { return advance (s); } };
};
