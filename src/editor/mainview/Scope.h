#pragma once

#include "bus/POST_COMMAND.h"
#include "editor/ShapeDrawing.h"
#include "editor/mainview/Controls.h"

#include <juce_gui_basics/juce_gui_basics.h>

struct VISUALIZER_for_WTS_Structure;

/** The sound behind the volume shape. Two controls say whether and how it shows; the engine is told where, and sends
   what is to be drawn. Owned by the main view. Message thread. */
class Scope
{
public:
    Scope (juce::Component& v, const Controls& c, POST_COMMAND& o)
        : view (v)
        , controls (c)
        , outbox (o)
    {
    }

    void findControls(); // in a new list
    void follow (int movedSwitch);
    void VISUALIZER_Update_States();

    void add (const VISUALIZER_for_WTS_Structure&);
    void draw (juce::Graphics&, const FFX_Element& shape) const;

private:
    juce::Component& view;
    const Controls& controls;
    POST_COMMAND& outbox;

    int onSwitch = -1;   // positions
    int modeSwitch = -1; // one trace or two
    int shape = -1;
    bool isStereo = false;
    SoundTrace trace;
};
