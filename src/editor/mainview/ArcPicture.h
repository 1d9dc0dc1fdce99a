#pragma once

#include <juce_graphics/juce_graphics.h>

#include <array>

/** What the electric arc at the left of the main view is drawn from: one small snapshot of values, copied whole. */
struct ArcSettings
{
    /** By the digit after "QUVEXARC" in a control's label: volume, note, centre note, -, red, blue, sharpness,
        lightning. 0 to 1. */
    std::array<float, 10> values{};
    bool moving = false;   // sound plays through the volume shape
    bool animated = false; // off: no arc at all
    bool covered = true;   // the window is still black
    float about = 0.0f;    // how far the about screen has come in; the whole background shows behind it
    bool hasElements = false;

    bool operator== (const ArcSettings&) const = default;
};

/** The numbers that the arc's formula takes. */
struct ArcUniforms
{
    /** Lightning flickers by random numbers. */
    ArcUniforms (const ArcSettings&, juce::Random&);

    float zoom, note, volume, lightning, maximize, colorred, colorblue;
};

/** Where the arc lies in a view of this size, in its pixels. Only its height follows the view's height. */
struct ArcPlace
{
    explicit ArcPlace (juce::Point<float> viewSize);

    float unit; // what the arc's formula counts in
    juce::Point<float> centre;
    float halfWidth, halfHeight; // in units

    juce::Rectangle<float> box (float margin) const; // in units round it

    /** With its frame. */
    juce::Rectangle<int> area() const;
};

/** Paints the arc where there is no OpenGL. Message thread. */
class ArcPainter
{
public:
    void paint (juce::Graphics&, const ArcPlace&, const ArcSettings&);

private:
    juce::Image strike;
    juce::Random random;
};
