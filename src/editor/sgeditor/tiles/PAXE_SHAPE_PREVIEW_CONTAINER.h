#pragma once

#include "editor/ShapeDrawing.h"
#include "editor/widgets/Animation.h"

#include <juce_gui_basics/juce_gui_basics.h>

/** A small picture of one shape. What panel and library add to it is in their own kinds of tile. Message thread. */
class PAXE_SHAPE_PREVIEW_CONTAINER : public juce::Component
{
public:
    void setShape (const PAXE_SHAPE_Store&);

    /** Active: drawn in this colour. */
    void setActive (bool);
    bool isActive() const { return active; }
    void setAccent (juce::Colour);

    /** Lights up, in white for a change of this shape. */
    void flash (juce::Colour = juce::Colours::white);

    void paint (juce::Graphics&) override;

protected:
    /** Where the shape is drawn. */
    juce::Rectangle<float> body() const { return getLocalBounds().toFloat().reduced (1.0f); }

    /** One step of what moves; false when all rests. */
    virtual bool advance (float seconds);
    void animate() { animation.start(); }

    juce::Colour outline() const;

private:
    void drawCurve (juce::Graphics&) const;
    void drawGridBadge (juce::Graphics&) const;

    PAXE_SHAPE_Store shown_shape;
    juce::Colour accent = juce::Colours::white, flash_colour;
    bool active = false;
    float flash_level = 0.0f;
    Animation animation{ [this] (float s) { return advance (s); } };
};
