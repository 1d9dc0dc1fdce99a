#pragma once

#include "editor/widgets/Animation.h"

#include <juce_gui_basics/juce_gui_basics.h>

#include <functional>

/** A round knob for a value from 0 to 1: dragged up and down, or turned with the wheel. The pointer follows the hand,
   the ring what the engine says. Owned by the panel; message thread. */
class PAXE_SG_KNOB final : public juce::Component
{
public:
    std::function<void (float)> onMove;
    std::function<void (float)> onRelease; // once, when the hand is done
    std::function<void (bool isOver)> onHover;

    /** The engine's value. The pointer takes it unless the hand is at the knob. */
    void setValue (float);
    bool isHeld() const { return dragging || wheel_activity > 0.0f; }

    void setAccent (juce::Colour);
    void setWheelEnabled (bool isOn) { wheel_enabled = isOn; }
    void setPointerHidden (bool isHidden) { hide_pointer_on_drag = isHidden; }

    void paint (juce::Graphics&) override;
    bool hitTest (int x, int y) override;
    void mouseEnter (const juce::MouseEvent&) override;
    void mouseExit (const juce::MouseEvent&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;
    void mouseWheelMove (const juce::MouseEvent&, const juce::MouseWheelDetails&) override;

private:
    void move (float);
    bool advance (float seconds);

    float knob_value = 0.0f, knob_shown = 0.0f;
    float press_value = 0.0f;
    juce::Point<float> press_screen_position;
    float wheel_activity = 0.0f; // 1 with each step of the wheel; the gesture ends at 0
    bool dragging = false, wheel_enabled = false, hide_pointer_on_drag = false;
    juce::Colour accent = juce::Colours::white;
    Animation animation{ [this] (float s) { return advance (s); } };
};
