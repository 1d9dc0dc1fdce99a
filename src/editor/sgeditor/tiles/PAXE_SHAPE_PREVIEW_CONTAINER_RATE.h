#pragma once

#include "editor/widgets/IconButton.h"

#include <functional>

/** How many times as fast a shape plays, 1 to 1000: typed after a double-click, or stepped with the arrows. Owned by a
    shape's tile; message thread. */
class PAXE_SHAPE_PREVIEW_CONTAINER_RATE final : public juce::Component
{
public:
    PAXE_SHAPE_PREVIEW_CONTAINER_RATE();

    std::function<void (float)> onChange; // by the user

    /** Calls nobody. What is being typed stays. */
    void set_CURRENT_SHAPE_SPEED (float);
    float getSpeed() const { return shape_speed; }

    /** As the user would: anything that is no speed counts as 1. */
    void type (const juce::String&);

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void change (float speed);
    void showSpeed();

    float shape_speed = 1.0f;
    juce::Label rate_label;
    IconButton rate_down_arrow, rate_up_arrow;
};

/** A speed as it is written: "2", "2.5". */
juce::String speedText (float);
