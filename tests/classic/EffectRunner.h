#pragma once

#include "engine/EffectFactory.h"
#include "engine/EffectTypes.h"

#include <cmath>
#include <functional>
#include <gtest/gtest.h>
#include <juce_audio_basics/juce_audio_basics.h>
#include <map>
#include <vector>

struct Sound
{
    std::vector<float> left, right;

    Sound() = default;
    explicit Sound (int length, float value = 0.0f)
        : left (static_cast<std::size_t> (length), value)
        , right (left)
    {
    }
    Sound (int length, const std::function<float (int)>& sample)
        : Sound (length)
    {
        for (int i = 0; i < length; ++i)
            left[static_cast<std::size_t> (i)] = right[static_cast<std::size_t> (i)] = sample (i);
    }

    int length() const { return static_cast<int> (left.size()); }
    float peak (int from = 0) const
    {
        float result = 0.0f;
        for (const auto* channel : { &left, &right })
            for (auto i = static_cast<std::size_t> (from); i < channel->size(); ++i)
                result = std::max (result, std::abs ((*channel)[i]));
        return result;
    }
    bool operator== (const Sound&) const = default;
};

/** The same white noise on every call, at full scale. */
inline float noise (int i)
{
    const auto x = std::sin (static_cast<float> (i) * 12.9898f) * 43758.547f;
    return 2.0f * (x - std::floor (x)) - 1.0f;
}

/** Drives the effect of one type slice by slice, as its slot does. Its parameters stand at the type's start values. */
class EffectRunner
{
public:
    explicit EffectRunner (int effectType, double sampleRate = 44100.0)
        : type (*effectTypes::find (effectType))
        , effect (makeEffect (effectType))
        , curves (type.parameters.size())
    {
        for (const auto& parameter : type.parameters)
            values.push_back (parameter.start);
        context.sampleRate = sampleRate;

        effect->prepare (sampleRate);
    }

    /** A parameter that stands still. */
    float& operator[] (std::string_view name) { return values[indexOf (name)]; }

    /** A parameter that moves: its value at each sample of a run. */
    void move (std::string_view name, std::function<float (int)> curve) { moving[indexOf (name)] = std::move (curve); }

    void stop (std::string_view name) { moving.erase (indexOf (name)); }

    void goOn() { effect->goOn(); }

    /** Sets trigger bits at a sample of the next run. */
    void trigger (int sample, std::uint32_t bits) { triggersAt.push_back ({ sample, bits }); }

    Sound run (Sound sound, int slice = sliceSamples)
    {
        const auto dry = mainDry;
        for (int start = 0; start < sound.length(); start += slice)
        {
            context.count = std::min (slice, sound.length() - start);
            context.offset = start;
            triggers.clear();
            context.triggers = &triggers;
            for (const auto& [sample, bits] : triggersAt)
                if (sample >= start && sample < start + context.count)
                {
                    triggers.words[static_cast<std::size_t> (sample - start)] |= bits;
                    triggers.words[SliceContext::Triggers::summaryIndex] |= bits;
                }

            std::vector<std::array<float, sliceSamples + 1>> moved (values.size());
            for (std::size_t p = 0; p < values.size(); ++p)
            {
                curves[p] = { &values[p] };
                if (const auto curve = moving.find (p); curve != moving.end())
                {
                    for (int i = 0; i <= context.count; ++i)
                        moved[p][static_cast<std::size_t> (i)] = curve->second (start + i);
                    curves[p] = { moved[p].data(), true };
                }
            }

            EffectSlice effectSlice{ .context = context,
                                     .audio = { sound.left.data() + start, sound.right.data() + start },
                                     .third = {},
                                     .mainDry = {},
                                     .curves = curves,
                                     .drawn = drawn,
                                     .midi = midi,
                                     .beatOffset = &beatOffset,
                                     .visuals = visuals };
            Sound dryCopy = dry;
            if (dry.length() > 0)
                effectSlice.mainDry = { dryCopy.left.data() + start, dryCopy.right.data() + start };
            effect->process (effectSlice);
            context.timeSeconds += context.count / context.sampleRate;
            context.songSample += context.count;
        }
        triggersAt.clear();
        return sound;
    }

    /** Runs silence, so that the on/off fade is over. */
    void settle() { run (Sound (256)); }

    template <typename Effect>
    Effect& effectAs()
    {
        return dynamic_cast<Effect&> (*effect);
    }

    SliceContext context;
    Sound mainDry;
    juce::MidiBuffer* midi = nullptr; // of one run
    DrawnShape drawn;
    float beatOffset = 0.5f;
    VisualOutbox* visuals = nullptr;

private:
    std::size_t indexOf (std::string_view name) const
    {
        for (std::size_t i = 0; i < type.parameters.size(); ++i)
            if (type.parameters[i].name == name)
                return i;
        ADD_FAILURE() << "no parameter " << name;
        return 0;
    }

    const effectTypes::Type& type;
    std::unique_ptr<EffectModule> effect;
    std::vector<float> values;
    std::vector<CurveView> curves;
    std::map<std::size_t, std::function<float (int)>> moving;
    std::vector<std::pair<int, std::uint32_t>> triggersAt;
    SliceContext::Triggers triggers;
};
