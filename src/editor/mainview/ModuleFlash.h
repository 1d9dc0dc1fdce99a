#pragma once

#include "editor/mainview/Controls.h"

/** The panel that lights up for a moment when a module is switched on. The switch that has one says how it looks. Owned
   by the main view. Message thread. */
class ModuleFlash
{
public:
    void start() { light = 1.0f; }
    bool advance (const Controls&, float seconds); // true: it looks different
    void draw (juce::Graphics&, const Controls&) const;

private:
    float light = 0.0f;
};
