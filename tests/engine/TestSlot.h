#pragma once

#include "engine/ENGINE_FX.h"
#include "engine/EffectTypes.h"
#include "modulation/SG_Processor.h"

/** The types that the built-in structure has, in the order of its slots. */
inline constexpr int builtInTypes[]{ 11, 8, 76, 69, 1, 61, 6, 20 };

/** One slot whose parameters are set by hand in place of shapes. Its effect is on and unmixed; everything else stands
    as its type starts. */
class TestSlot
{
public:
    explicit TestSlot (int type, double sampleRate = 44100.0)
        : row (*effectTypes::find (type))
    {
        juce::XmlElement element ("FX0");
        element.setAttribute ("D", type);
        slot = std::make_unique<Engine_FX> (&element, true);
        slot->SG_Process_Construct_LEVEL_FX (processors, fast_Bezier::shared());
        setRate (sampleRate);
        context.triggers = &triggers;
        set (row.onSwitch, 1.0f);
        set (row.dryWet, 1.0f);
    }

    void setRate (double sampleRate)
    {
        context.sampleRate = sampleRate;
        slot->prepareToPlay (sampleRate);
    }

    /** A parameter of index -1 is ignored. */
    void set (int parameter, float value)
    {
        if (parameter >= 0)
            processors[static_cast<std::size_t> (parameter)]->out[0] = value;
    }

    void process (StereoSpan audio, int count)
    {
        context.count = count;
        EffectSlice slice{ .context = context,
                           .audio = audio,
                           .third = {},
                           .mainDry = {},
                           .curves = {},
                           .midi = nullptr,
                           .beatOffset = nullptr,
                           .visuals = nullptr };
        slot->process_Stereo (slice);
    }

    const effectTypes::Type& row;
    std::vector<std::unique_ptr<SG_Processor>> processors;
    std::unique_ptr<Engine_FX> slot;
    SliceContext context;
    SliceContext::Triggers triggers;
};
