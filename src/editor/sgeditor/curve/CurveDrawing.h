#pragma once

#include "editor/sgeditor/curve/CurveState.h"

#include <array>
#include <initializer_list>

/** Draws the curve editor, in layers that are drawn again only when what they show changes: the play position moves
   over pictures that rest. Owned by the curve, which says what changed. Message thread. */
class CurveDrawing final : public juce::Component
{
public:
    explicit CurveDrawing (const CurveState&);

    enum Layer
    {
        ground, // canvas, grid, notes
        sound,  // what the shape did to it
        curve,
        marks, // points, handles, what is selected
        playing,
        top, // captions, zoom bar, buttons
        numLayers
    };
    void changed (std::initializer_list<Layer>);
    void changedAll();

    /** Finds out where the shape, its points and its handles look different than before, and draws that anew. */
    void shapeChanged();

    /** Where the shape plays and what it gives, 0 to 1. */
    void played (float x, float value);

    template <typename Points>
    void addSound (const SoundTrace::Stretch& stretch, const Points& points)
    {
        if (trace.add (stretch, points, false, soundColour()))
            soundAdded (stretch, (int) points.size());
    }

    void flash (juce::Range<float>); // of x
    void refuse();                   // nothing to undo: a glow over all
    void showCaption (const juce::String&);
    void flashCaption (const juce::String&); // fades by itself

    SoundTrace trace;

    /** One step of all fades. False: all rests. */
    bool advance (float seconds);

    void resized() override;

private:
    struct Sheet final : juce::Component
    {
        void paint (juce::Graphics& g) override { (owner->*draw) (g); }
        CurveDrawing* owner = nullptr;
        void (CurveDrawing::*draw) (juce::Graphics&) const = nullptr;
    };

    struct Sizes
    {
        float line, point, text;
    };
    Sizes sizes() const;
    float markReach() const { return 2.5f * sizes().point; } // pixels that a point or handle lights up beside it
    juce::Range<float> markedRange (const juce::Graphics&) const;
    /** Such a shape doesn't play in time: a value goes in below and comes out at the side. */
    bool bendsValue() const { return state.node.sg.SG_PROPS.SG_MODE == sgMode::follow; }
    juce::Colour accent() const { return state.node.accent(); }

    void drawGround (juce::Graphics&) const;
    void drawNotes (juce::Graphics&, const ShapeArea&) const;
    void drawBars (juce::Graphics&, const ShapeArea&) const;
    void drawSound (juce::Graphics&) const;
    void drawCurve (juce::Graphics&) const;
    void drawMarks (juce::Graphics&) const;
    void drawPoints (juce::Graphics&, const ShapeArea&, const PAXE_SHAPE&) const;
    void drawHandles (juce::Graphics&, const ShapeArea&, const PAXE_SHAPE&) const;
    void drawBlock (juce::Graphics&, const ShapeArea&) const;
    void drawStart (juce::Graphics&, const ShapeArea&) const;
    void drawPlaying (juce::Graphics&) const;
    void drawTop (juce::Graphics&) const;
    void drawZoomBar (juce::Graphics&) const;
    void drawGridButtons (juce::Graphics&) const;
    void drawTexts (juce::Graphics&) const;
    static juce::Colour soundColour();
    void soundAdded (const SoundTrace::Stretch&, int points);
    juce::Rectangle<int> playArea() const;
    juce::Rectangle<int> levelArea() const;

    const CurveState& state;
    std::array<Sheet, numLayers> sheets;

    std::vector<PAXE_SHAPE_SEGMENT> seen; // of the shape, as it was when it changed last
    bool seen_mix = false;                // in its place

    float play_x = -1.0f, play_value = 0.0f;
    juce::Range<float> flashed;
    float flash_fade = 0.0f, refuse_fade = 0.0f;
    juce::String caption;
    bool is_caption_held = false;
    static constexpr float quickFall = 1.7f; // each second
    float caption_fade = 0.0f, caption_fall = quickFall, zoom_hover = 0.0f;
};
