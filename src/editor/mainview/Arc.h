#pragma once

#include "editor/mainview/Controls.h"

#include <juce_gui_basics/juce_gui_basics.h>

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

/** Draws background and arc below the view's own painting. Its OpenGL thread reads nothing but its own copy of the
    settings. Make and drop it on the message thread, before the component goes. */
struct ArcOpenGl
{
    static std::unique_ptr<ArcOpenGl> attachTo (juce::Component&);
    virtual ~ArcOpenGl() = default;
    virtual void publish (const ArcSettings&) = 0;
};

/** The electric arc at the left, which some of the controls move. With OpenGL it is drawn below the view's own
   painting, without it as part of it. Owned by the main view. Message thread. */
class Arc
{
public:
    Arc (juce::Component& v, const Controls& c, const Transport& t, const Preferences& p)
        : view (v)
        , controls (c)
        , transport (t)
        , preferences (p)
    {
    }

    void findControls(); // in a new list

    /** Draws background and arc with OpenGL from now on, or no more. */
    void setOpenGl (bool attached);
    bool hasOpenGl() const { return openGl != nullptr; }

    /** `isCovered`: the window is black. `about`: how far the about screen has come in. */
    void advance (float seconds, bool isCovered, float about);
    void paint (juce::Graphics&);

private:
    ArcPlace place() const { return ArcPlace (controls.getViewSize()); }
    void draw (juce::Graphics&, const ArcPlace&);

    juce::Component& view;
    const Controls& controls;
    const Transport& transport;
    const Preferences& preferences;
    std::vector<int> movers; // positions, by the digit in their labels
    ArcSettings settings;
    float age = 1.0f;   // seconds since it was drawn
    juce::Image strike; // without OpenGL
    juce::Random random;
    std::unique_ptr<ArcOpenGl> openGl;
};
