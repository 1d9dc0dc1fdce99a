#pragma once

#include "modulation/SliceContext.h"

#include <algorithm>
#include <memory>
#include <span>

class PAXE_SHAPE_Store;
struct VISUALIZER_for_WTS_Structure;

namespace juce
{
class MidiBuffer;
}

/** One parameter's values during a slice, 0 to 1. Lent by the parameter's node; never written. */
struct CurveView
{
    const float* values = nullptr; // one more than the slice has samples: the next slice's first
    bool varies = false;           // off: only the first value counts, and it holds for the whole slice

    float first() const noexcept { return values[0]; }
    float last (int count) const noexcept { return varies ? values[count - 1] : values[0]; }
    float operator[] (int sample) const noexcept { return varies ? values[sample] : values[0]; }
    CurveView from (int sample) const noexcept { return { varies ? values + sample : values, varies }; }
    bool isOn() const noexcept { return values[0] > 0.5f; }
    bool stays (float value) const noexcept { return ! varies && values[0] == value; }
};

/** Two channels, or none. */
struct StereoSpan
{
    float* left = nullptr;
    float* right = nullptr;

    explicit operator bool() const noexcept { return left != nullptr && right != nullptr; }

    StereoSpan from (int sample) const noexcept { return { left + sample, right + sample }; }

    void copyFrom (StereoSpan source, int count) const noexcept
    {
        std::copy_n (source.left, count, left);
        std::copy_n (source.right, count, right);
    }
};

/** The shape that plays in the node above a parameter. */
struct DrawnShape
{
    const PAXE_SHAPE_Store* shape = nullptr; // null: the parameter follows nothing
    std::uint32_t number = 0;                // another one whenever the shape has changed, never 0
};

/** Takes what an effect shows in the window. Implemented by the chain; called on the audio thread. */
struct VisualOutbox
{
    virtual ~VisualOutbox() = default;

    /** Called for each slice that recorded something. The record is lent for this call. */
    virtual void postScope (const VISUALIZER_for_WTS_Structure& record) = 0;
};

/** Everything a slot hands to its effect for one slice. Valid only during the call. Audio thread. */
struct EffectSlice
{
    SliceContext& context;
    StereoSpan audio;                  // processed in place
    StereoSpan third;                  // the host's third and fourth channel, where there are any
    StereoSpan mainDry;                // the slice's input before the chain; none while the host is stopped
    std::span<const CurveView> curves; // one for each parameter, in the order of the effect type's table
    DrawnShape drawn{};                // above the effect's drawnParameter
    juce::MidiBuffer* midi = nullptr;  // the whole block's: events go to context.offset + sample
    float* beatOffset = nullptr;       // 0 to 1, 0.5: none; written by a Volume slot
    VisualOutbox* visuals = nullptr;

    int count() const noexcept { return context.count; }
};

/** The effect inside a slot. Owned by its slot. Audio thread, except construction. Sizes its buffers in prepare. */
class EffectModule
{
public:
    EffectModule() = default;
    EffectModule (const EffectModule&) = delete;
    EffectModule& operator= (const EffectModule&) = delete;
    virtual ~EffectModule() = default;

    virtual void prepare (double sampleRate) = 0;

    /** Processes 1 to sliceSamples samples in place. Allocates nothing in steady play. */
    virtual void process (EffectSlice&) = 0;

    /** The clear of a preset change or a jump in the song. Some effects keep their sound on purpose. */
    virtual void clear() = 0;

    /** Empties everything that could hold a non-finite value: rings, loops, filters. A song that begins out of silence
        then sounds as in a new instance. */
    virtual void empty() = 0;

    /** The song goes on after a pause, under a sound that runs: nothing of the older one may step in. */
    virtual void goOn() { empty(); }

    /** Whether anything is heard of it: its fade is above 0. */
    virtual bool isActive() const = 0;

    /** The parameter that stands for a drawn shape, not for a value; -1: none. */
    virtual int drawnParameter() const { return -1; }

    /** A Volume that takes its dry sound from the chain's input and reads ahead. */
    virtual bool wantsReadAhead() const { return false; }
};
