#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

/** What this is, which version, and who made it, over the whole main view. Owned by the view. Message thread. */
class AboutScreen
{
public:
    explicit AboutScreen (juce::Component& v)
        : view (v)
    {
    }

    void toggle();
    bool takesMouse() const { return isOpen || fade > 0.0f; }
    float getFade() const { return fade; } // 0: nothing of it is seen

    void press (juce::Point<float>);
    void hover (juce::Point<float>);
    void advance (float seconds);
    void draw (juce::Graphics&) const;

private:
    bool isLink (juce::Point<float>) const;

    juce::Component& view;
    bool isOpen = false;
    float fade = 0.0f;
    bool isOverLink = false;
    float linkFade = 0.0f;
};
