#pragma once

#include "editor/widgets/Animation.h"
#include "editor/widgets/HoverPart.h"

/** What a button shows: thin lines and filled parts in a square of 24 units. */
struct Icon
{
    juce::Path lines, solid;

    /** In the colour that is set. */
    void draw (juce::Graphics&, const juce::AffineTransform& toPixels) const;
};

/** A button that is a drawing. It lights up under the pointer and flashes when pressed. Message thread. */
class IconButton : public HoverPart
{
public:
    explicit IconButton (Icon);

    std::function<void (const juce::ModifierKeys&)> onClick;

    void setIcon (Icon);

    /** Lit, and in which colour. */
    void setOn (bool);
    bool isOn() const { return on; }
    void setAccent (juce::Colour);

    /** Dimmed, though a click still counts. */
    void setAvailable (bool);

    void paint (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent&) override;

protected:
    /** The colour of the drawing at this moment. */
    juce::Colour colour() const;

    /** From the icon's units to pixels. */
    juce::AffineTransform toPixels() const;

    /** One step of what moves; false when all rests. */
    virtual bool advance (float seconds);

    void animate() { animation.start(); }
    void hoverChanged() override { animate(); }

private:
    Icon icon;
    juce::Colour accent;
    bool on = false, available = true;
    float hover_fade = 0.0f, on_fade = 0.0f, press_fade = 0.0f;
    Animation animation{ [this] (float s) { return advance (s); } };
};
