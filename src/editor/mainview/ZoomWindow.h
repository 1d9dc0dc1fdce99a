#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <optional>

/** The window that comes up over a shape while the wheel turns there, until the shape editor opens with what it shows.
    Owned by the main view. Message thread. */
class ZoomWindow
{
public:
    explicit ZoomWindow (juce::Component& v)
        : view (v)
    {
    }

    /** The part of the shape to edit, 0 to 1, once the wheel was turned far enough. */
    std::optional<juce::Range<float>> turn (juce::Rectangle<float> shape, float way, float pointerX);

    void advance (float seconds);
    void draw (juce::Graphics&) const;

private:
    juce::Component& view;
    juce::Rectangle<float> area;
    float turned = 0.0f, fade = 0.0f;
};
