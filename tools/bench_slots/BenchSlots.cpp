#include "engine/EffectFactory.h"
#include "tests/engine/TestSlot.h"
#include "tools/common/FrameTime.h"

#include <juce_audio_basics/juce_audio_basics.h>
#include <random>

/** What each slot costs, alone and all built-in ones in a row: nanoseconds for one stereo sample frame, in slices as
   the engine plays them. The shapes that move the parameters are not part of it. */
namespace
{
constexpr int distortion = 2, distortionOversampling = 10;

enum class Controls
{
    still,
    moving // every parameter that isn't a choice changes with each sample, as drawn shapes do it
};

void move (TestSlot& slot)
{
    for (std::size_t p = 0; p < slot.row.parameters.size(); ++p)
    {
        const auto unit = slot.row.parameters[p].kind;
        if (unit != effectTypes::knob && unit != effectTypes::centredKnob)
            continue;
        auto& curve = *slot.processors[p];
        const auto start = curve.out[0];
        curve.varies = true;
        for (std::size_t i = 0; i < curve.out.size(); ++i)
            curve.out[i] = start * (1.0f - 0.001f * static_cast<float> (i));
    }
}

void play (benchmark::State& state, std::vector<int> types, Controls controls)
{
    std::vector<std::unique_ptr<TestSlot>> slots;
    for (const auto type : types)
    {
        auto& slot = *slots.emplace_back (std::make_unique<TestSlot> (type, 48000.0));
        slot.makeWork();
        if (slot.row.id == distortion)
            slot.set (distortionOversampling, 1.0f); // at its dearest
        if (controls == Controls::moving)
            move (slot);
    }

    std::minstd_rand random;
    std::uniform_real_distribution<float> sample (-0.5f, 0.5f);
    std::array<float, 2 * sliceSamples> input;
    for (auto& x : input)
        x = sample (random);

    const juce::ScopedNoDenormals noDenormals;
    int slice = 0;
    for (auto _ : state)
    {
        auto audio = input;
        for (auto& slot : slots)
        {
            slot->triggers.clear();
            if (slice % 64 == 0)
                slot->triggers.words[0] = slot->triggers.words[SliceContext::Triggers::summaryIndex] = 8192;
            slot->process ({ audio.data(), audio.data() + sliceSamples }, sliceSamples);
        }
        ++slice;
        benchmark::DoNotOptimize (audio.data());
        benchmark::ClobberMemory();
    }

    showFrameTime (state, sliceSamples);
}
} // namespace

int main (int argc, char** argv)
{
    const auto add = [] (const std::string& name, const std::vector<int>& types)
    {
        benchmark::RegisterBenchmark (name.c_str(), play, types, Controls::still);
        benchmark::RegisterBenchmark ((name + "/moving").c_str(), play, types, Controls::moving);
    };
    for (int type = 0; type < effectTypes::count; ++type)
        if (makeEffect (type) != nullptr)
            add (std::string (effectTypes::find (type)->name), { type });
    add ("all", { std::begin (builtInTypes), std::end (builtInTypes) });

    benchmark::Initialize (&argc, argv);
    if (benchmark::ReportUnrecognizedArguments (argc, argv))
        return 1;
    benchmark::RunSpecifiedBenchmarks();
}
