#pragma once

#include "bus/POST_COMMAND.h"
#include "chain/MidiMessages.h"
#include "editor/mainview/Controls.h"
#include "editor/widgets/Dialogs.h"

/** The mode in which a pressed control waits for the next controller that moves: what it shows, and what its presses
   ask the engine for. Owned by the main view. Message thread. */
class MidiLearn
{
public:
    MidiLearn (juce::Component& v, const Controls& c, POST_COMMAND& o)
        : view (v)
        , controls (c)
        , outbox (o)
    {
    }

    void set (bool isLearning, MidiMap);
    void end() { set (false, std::move (map)); }
    void forget() { armed = hovered = -1; } // a new list has come
    bool isOn() const { return isLearning; }

    void hover (int position);
    void press (int position, juce::ModifierKeys);

    void advance (float seconds);
    void draw (juce::Graphics&) const;

private:
    juce::Path veil() const;
    void drawMap (juce::Graphics&) const;
    void drawSocket (juce::Graphics&, float alpha) const;

    juce::Component& view;
    const Controls& controls;
    POST_COMMAND& outbox;
    Dialogs dialogs{ view };

    bool isLearning = false;
    MidiMap map;
    int hovered = -1;
    int armed = -1; // waits for a controller
    float fade = 0.0f, textFade = 0.0f, phase = 0.0f;
};
