#pragma once

#include "engine/ENGINE_FX.h"
#include "engine/EffectTypes.h"
#include "modulation/SG_Processor.h"

/** The types that the built-in structure has, in the order of its slots. */
inline constexpr int builtInTypes[]{ 11, 8, 76, 69, 1, 61, 6, 20 };

/** A parameter that an effect needs elsewhere than it starts, so that something is heard of it. */
struct WorkingSetting
{
    int type;
    std::string_view parameter;
    float value;
};
inline constexpr WorkingSetting workingSettings[]{
    { 0, "Time", 0.3f },              // 65 ms
    { 1, "Type", 6.0f / 14.0f },      // a ladder
    { 1, "APF DW", 0.5f },            // with its distortion
    { 2, "S.BYP", 1.0f },             // switches the shaper on
    { 6, "Level", 0.7f },             // -3 dB
    { 7, "Note", 60.0f / 127.0f },    // C
    { 7, "Modulation", 1.0f / 6.0f }, // ring modulation
    { 8, "WS", 1.0f / 16.0f },        // a transfer function
    { 8, "Level", 0.5f },             // -6 dB
    { 11, "Trigs", 12.0f / 13.0f },   // from the grid
    { 11, "Quvex", 0.5f },            // fresh sound flows into the loop
    { 12, "GENERAL", 0.7f },          // takes 10 dB away
    { 15, "MOD", 3.0f / 6.0f },       // loops
    { 15, "Trigs", 12.0f / 13.0f },   // from the grid
    { 16, "FRZ", 1.0f },              // four moments
    { 16, "O1 V.1", 1.0f },           // the first of them
    { 76, "Cutoff", 0.5f },           // within the sound
    { 89, "1 frz", 1.0f },            // one moment
    { 91, "FREEZE", 1.0f },           // four moments
};

/** One slot whose parameters are set by hand in place of shapes. Its effect is on and unmixed; everything else stands
    as its type starts. A bent shape plays above the parameters, for effects that draw. */
class TestSlot
{
public:
    explicit TestSlot (int type, double sampleRate = 44100.0)
        : row (*effectTypes::find (type))
    {
        juce::XmlElement element ("FX0");
        element.setAttribute ("D", type);
        slot = std::make_unique<Engine_FX> (&element, true);
        makeProcessors();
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

    void makeWork()
    {
        for (const auto& [type, name, value] : workingSettings)
            if (type == row.id)
                set (static_cast<int> (std::ranges::find (row.parameters, name, &effectTypes::Parameter::name)
                                       - row.parameters.begin()),
                     value);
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
    std::vector<std::unique_ptr<SG_Processor>> processors; // first those of the parameters
    std::unique_ptr<Engine_FX> slot;
    SliceContext context;
    SliceContext::Triggers triggers;

private:
    void makeProcessors()
    {
        auto& above = *nodes.emplace_back (std::make_unique<SG>());
        above.SG_LFO_SHAPE.front().segments = { { 0.0f, 0.0f, 0.2f, 0.8f, 1.0f, 1.0f } };
        above.Update_Morph();
        for (auto& parameter : slot->parameters())
            parameter->SG_PROPS.CONNECTED_TO_PARENT_SG = parameter->SG_PROPS.CONNECTED_TO_PARENT_LV = 0;

        slot->SG_Process_Construct_LEVEL_FX (processors, fast_Bezier::shared());
        SG_Build tree{ nodes, processors, {} };
        for (std::size_t i = 0; i < slot->parameters().size(); ++i)
            processors[i]->SG_Process_node_construct (tree);
    }

    std::vector<std::unique_ptr<SG>> nodes;
};
