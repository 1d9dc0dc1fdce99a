#pragma once

#include "editor/mainview/KnobGestures.h"
#include "editor/mainview/ShapeGestures.h"

/** Draws the controls as they rest, part for part. Owned by the main view. Message thread, like all that draws. */
class ControlPainter
{
public:
    ControlPainter (const Controls& c, const KnobGestures& k, const ShapeGestures& s, const Preferences& p)
        : controls (c)
        , knobs (k)
        , shapes (s)
        , preferences (p)
    {
    }

    int noteMask = 0; // the scale: bit k is k semitones above the root

    /** All that a control covers, its value's text included. */
    juce::Rectangle<float> reachOf (const FFX_Element&) const;

    // From the back to the front.
    void drawCaptions (juce::Graphics&, const FFX_Element&) const; // on the background
    void drawShapeFrame (juce::Graphics&, const FFX_Element&) const;
    void drawShapeCurve (juce::Graphics&, const FFX_Element&) const;
    void drawButton (juce::Graphics&, const FFX_Element&) const;
    void drawKnob (juce::Graphics&, const FFX_Element&) const;
    void drawNameOnTop (juce::Graphics&, const FFX_Element&) const;
    void drawValue (juce::Graphics&, const FFX_Element&) const;

    /** The names at the left edge, each while its switch is heard. */
    void drawSoundWay (juce::Graphics&) const;
    juce::Rectangle<int> soundWayArea() const;

private:
    juce::Rectangle<float> textBox (const FFX_Element&, bool value) const;
    juce::Colour captionColour (juce::Colour) const;
    void drawName (juce::Graphics&, const FFX_Element&, juce::Colour) const;
    void drawScale (juce::Graphics&, juce::Rectangle<float> shape) const;
    void lightUp (juce::Graphics&, const FFX_Element&, juce::Rectangle<float> cell, float light, bool isHeard) const;

    const Controls& controls;
    const KnobGestures& knobs;
    const ShapeGestures& shapes;
    const Preferences& preferences;
};
