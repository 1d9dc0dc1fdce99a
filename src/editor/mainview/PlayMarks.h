#pragma once

#include "editor/mainview/Controls.h"

/** What moves over a shape while it plays: the bar of its present value, the line where it stands, and the points that
   run along it. Owned by the main view. Message thread, like all that draws. */
class PlayMarks
{
public:
    PlayMarks (const Controls& c, const Transport& t, const Preferences& p)
        : controls (c)
        , transport (t)
        , preferences (p)
    {
    }

    void drawBar (juce::Graphics&, const FFX_Element& shape) const;
    void drawCursor (juce::Graphics&, const FFX_Element& shape) const;
    void drawPoints (juce::Graphics&, const FFX_Element& shape);

private:
    void prepareGlow();

    const Controls& controls;
    const Transport& transport;
    const Preferences& preferences;
    juce::Image glow; // of a point
};
