#pragma once

#include "editor/mainview/Controls.h"
#include "editor/mainview/OpenGlLayer.h"
#include "editor/mainview/ViewSettings.h"

#include <juce_gui_basics/juce_gui_basics.h>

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

    juce::Component& view;
    const Controls& controls;
    const Transport& transport;
    const Preferences& preferences;
    std::vector<int> movers; // positions, by the digit in their labels
    ArcSettings settings;
    float age = 1.0f; // seconds since it was drawn
    ArcPainter painter;
    std::unique_ptr<OpenGlLayer> openGl;
};
