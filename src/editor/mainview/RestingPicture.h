#pragma once

#include "editor/mainview/ControlPainter.h"
#include "editor/mainview/Locks.h"

/** The picture of all that rests, which a paint only copies. Whatever changes names its control; then all that reach
   into its area are drawn again, within it. A knob that turns isn't in the picture until it rests. Owned by the main
   view. Message thread, like all that draws. */
class RestingPicture
{
public:
    RestingPicture (juce::Component& v, Controls& c, const ControlPainter& p, const Locks& l)
        : view (v)
        , controls (c)
        , painter (p)
        , locks (l)
    {
    }

    void FFX_OR_repaint (int position, Redraw);
    void redrawBackground(); // with all names
    void redrawEverything();

    /** Lets knobs come to rest and value texts fade. `light`: how clearly a control shows its value for now; 1: it is
       in the hand. */
    void advance (float seconds, const std::function<float (int position)>& light);

    void FFX_OR_render (juce::Graphics&);
    bool isTurning (int position) const { return states[(size_t) position].turnSeconds > 0.0f; }

private:
    void resize (float pixelScale);
    void drawBackground();
    void addDamage (juce::Rectangle<float>);

    juce::Component& view;
    Controls& controls;
    const ControlPainter& painter;
    const Locks& locks;

    struct State
    {
        bool isOld = true;
        float turnSeconds = 0.0f; // until a turned knob rests
    };
    std::array<State, Controls::most> states;

    juce::Image picture, background; // in pixels of the screen
    juce::Point<float> viewSize;
    float scale = 0.0f; // pixels of the screen for each of the view
    bool isBackgroundOld = true;
    juce::RectangleList<int> damage; // parts to draw again, in the view's pixels
};
