/*
 * Measures whole plug-in instances with Google Benchmark: the time to make one, the resident
 * memory of each, and the time per sample frame at several block lengths. play runs either a fresh
 * instance or one that makeBusy has turned up. The benchmarks are registered before main starts,
 * but their bodies run only after main has set up the home and JUCE.
 */
#include "processor/PluginProcessor.h"
#include "tools/common/FrameTime.h"
#include "tools/common/TemporaryHome.h"

#include <fstream>
#include <juce_events/juce_events.h>
#include <random>

/** What one instance of the plug-in costs: to create, in memory, and for each stereo sample frame. */
namespace
{
// The second number in statm is the resident size in pages, taken here as 4096 bytes each. If the
// file can't be read, the result is 0.
double residentMiB()
{
    long pages = 0, resident = 0;
    std::ifstream ("/proc/self/statm") >> pages >> resident;
    return static_cast<double> (resident) * 4096.0 / (1024.0 * 1024.0);
}

/** All modules on, all shapes moving. */
void makeBusy (Engine_FX_Chain& chain)
{
    // Controls are found by parts of their labels, so a renamed label silently drops out of the
    // load. Where several tests match, the last one wins.
    for (auto& sg : chain.sg_list)
    {
        auto& props = sg->SG_PROPS;
        const auto label = props.SG_FINAL_LABEL.view();
        if (label.find (":UPDATEALLPROC") != std::string_view::npos || label.find ("Morph:") != std::string_view::npos)
            props.SG_GUI_POS_CURRENT_IN = 1.0f;
        for (const auto* amount :
             { "NAME_Dirt:", "NAME_Crush:", "NAME_Loop Mix", "NAME_Filter Cutoff", "NAME_Filter Drive" })
            if (label.find (amount) != std::string_view::npos)
                props.SG_GUI_POS_CURRENT_IN = 0.6f;
        if (label.find ("NAME_Filter Amount") != std::string_view::npos)
            props.SG_GUI_POS_CURRENT_IN = 0.8f;
    }
    chain.order_dirty = true;
}

void create (benchmark::State& state)
{
    PAXEAudioProcessor first; // makes what all share
    // The instance dies at the end of each pass, so the time includes its destruction.
    for (auto _ : state)
        PAXEAudioProcessor instance;
}

void memory (benchmark::State& state)
{
    PAXEAudioProcessor first;
    for (auto _ : state)
    {
        constexpr int count = 20;
        std::vector<std::unique_ptr<PAXEAudioProcessor>> instances;
        // Read after the first instance exists, so that shared data isn't charged to the 20 that
        // follow.
        const auto before = residentMiB();
        for (int i = 0; i < count; ++i)
        {
            instances.push_back (std::make_unique<PAXEAudioProcessor>());
            instances.back()->prepareToPlay (48000.0, 512);
        }
        state.counters["MiB"] = (residentMiB() - before) / count;
    }
}

void play (benchmark::State& state, bool isBusy)
{
    const auto length = static_cast<int> (state.range (0));
    PAXEAudioProcessor instance;
    instance.setNonRealtime (true); // else a busy machine counts as a host that has paused, and INIT comes back
    instance.prepareToPlay (48000.0, length);
    if (isBusy)
        makeBusy (instance.chain);

    std::minstd_rand random;
    std::uniform_real_distribution<float> sample (-0.5f, 0.5f);
    juce::AudioBuffer<float> input (2, length), audio (2, length);
    for (int channel = 0; channel < 2; ++channel)
        for (int i = 0; i < length; ++i)
            input.setSample (channel, i, sample (random));

    juce::MidiBuffer midi;
    const auto block = [&]
    {
        // processBlock overwrites its buffer, so each block starts from the same noise again
        // instead of the last output. The copy is part of the measured time.
        audio.makeCopyOf (input, true);
        instance.processBlock (audio, midi);
    };
    // A second of sound runs untimed first, 750 blocks at a length of 64, so that what happens
    // only at the start stays out of the result.
    for (int frames = 0; frames < 48000; frames += length)
        block();
    for (auto _ : state)
        block();

    showFrameTime (state, length);
}
} // namespace

BENCHMARK (create)->Unit (benchmark::kMillisecond);
// One pass only: a second could reuse memory that the first had freed but the process still held,
// and would read too low.
BENCHMARK (memory)->Iterations (1)->Unit (benchmark::kMillisecond);
BENCHMARK_CAPTURE (play, init, false)->Arg (64)->Arg (256)->Arg (1024);
BENCHMARK_CAPTURE (play, everything, true)->Arg (64)->Arg (256)->Arg (1024);

int main (int count, char** values)
{
    // Declared first, so it is destroyed last, after JUCE has shut down.
    const TemporaryHome home;
    benchmark::Initialize (&count, values);
    const juce::ScopedJuceInitialiser_GUI framework;
    benchmark::RunSpecifiedBenchmarks();
}
