#pragma once

#include "editor/widgets/Animation.h"
#include "editor/widgets/HoverPart.h"

#include <array>
#include <functional>

/** A lying level meter of two channels. Under the pointer, and while it is selected, it shows a scale and the peaks in
    dB. Its owner raises the levels; they fall by themselves. Message thread. */
class PAXE_VUMETER final : public HoverPart
{
public:
    PAXE_VUMETER();

    std::function<void()> onClick;

    /** Peaks since the last call, 1 and above: full scale. */
    void raise (float left, float right);

    void setSelected (bool);

    /** One step of what moves; false when all rests. */
    bool advance (float seconds);

    void paint (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent&) override;

private:
    struct Channel
    {
        float level = 0.0f; // held, falls slowly
        float bar = 0.0f;   // falls fast, but not below the level
        float clip = 0.0f;
        float peakDb = lowestDb; // as written
        float hold = 0.0f;       // time left for it, 1 to 0

        bool advance (float seconds);
    };
    static constexpr float lowestDb = -200.0f;

    void hoverChanged() override { animation.start(); }
    void drawScale (juce::Graphics&) const;

    std::array<Channel, 2> channels;
    bool selected = false;
    float overlay_fade = 0.0f;
    Animation animation{ [this] (float s) { return advance (s); } };
};

/** Lies across the meters while the host stands still. */
struct BypassNote final : juce::Component
{
    BypassNote();
    void paint (juce::Graphics&) override;
};
