#pragma once

#include "editor/widgets/Animation.h"

#include <juce_gui_basics/juce_gui_basics.h>

/** What a button shows: thin lines and filled parts in a square of 24 units. */
struct Icon
{
    juce::Path lines, solid;
};

/** A button that is a drawing. It lights up under the pointer, flashes when pressed, and tells its parent which help
    topic the pointer is over. Message thread. */
class IconButton : public juce::Component
{
public:
    /** `topic`: see componentMessage::hoverTopic; -1: none. */
    explicit IconButton (Icon, int topic = -1);

    std::function<void (const juce::ModifierKeys&)> onClick;

    void setIcon (Icon);

    /** Lit, and in which colour. */
    void setOn (bool);
    bool isOn() const { return on; }
    void setAccent (juce::Colour);

    /** Dimmed, though a click still counts. */
    void setAvailable (bool);

    void paint (juce::Graphics&) override;
    void mouseEnter (const juce::MouseEvent&) override;
    void mouseExit (const juce::MouseEvent&) override;
    void mouseDown (const juce::MouseEvent&) override;

protected:
    /** The colour of the drawing at this moment. */
    juce::Colour colour() const;

    /** From the icon's units to pixels. */
    juce::AffineTransform toPixels() const;

    /** One step of what moves; false when all rests. */
    virtual bool advance (float seconds);

    void animate() { animation.start(); }
    bool isHovered() const { return hovered; }

private:
    Icon icon;
    int help_topic;
    juce::Colour accent;
    bool on = false, available = true, hovered = false;
    float hover_fade = 0.0f, on_fade = 0.0f, press_fade = 0.0f;
    Animation animation{ [this] (float s) { return advance (s); } };
};
