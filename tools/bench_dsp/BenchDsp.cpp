#include "dsp/effects/Registry.h"
#include "tools/common/FrameTime.h"

#include <random>
#include <string>
#include <vector>
#include <xmmintrin.h>

/** What each effect costs: nanoseconds for one stereo sample frame, in slices as the engine plays them. */
namespace
{

using namespace afx::piapi;

enum class Controls
{
    still, // as a new effect has them
    moving // every parameter gets a new value in each slice, as drawn shapes do it
};

void play (benchmark::State& state, const PluginDesc& desc, Controls controls)
{
    auto effect = desc.create (desc);
    effect->reset (44100);

    std::minstd_rand random;
    std::uniform_real_distribution<float> sample (-0.5f, 0.5f), value (0, 1);
    std::vector<float> in (2 * maxBlock), out (2 * maxBlock);
    for (auto& x : in)
        x = sample (random);
    const float* const src[]{ in.data(), in.data() + maxBlock };
    float* const dst[]{ out.data(), out.data() + maxBlock };

    std::vector<EventTs> events;
    if (controls == Controls::moving)
        for (std::size_t i = 0; i < desc.params.size(); ++i)
            events.push_back ({ .index = static_cast<int> (i) });

    for (auto _ : state)
    {
        for (auto& event : events)
            event.val = value (random);
        effect->process_block ({ .dst_arr = dst, .src_arr = src, .nbr_spl = maxBlock, .evt_arr = events });
        benchmark::DoNotOptimize (out.data());
        benchmark::ClobberMemory();
    }

    showFrameTime (state, maxBlock);
}

} // namespace

int main (int argc, char** argv)
{
    for (const auto& [typeId, desc] : afx::pi::effectModules())
    {
        const auto name = std::to_string (typeId) + " " + std::string (desc.unique_id);
        benchmark::RegisterBenchmark (name.c_str(), play, desc, Controls::still);
        benchmark::RegisterBenchmark ((name + "/moving").c_str(), play, desc, Controls::moving);
    }
    benchmark::Initialize (&argc, argv);
    if (benchmark::ReportUnrecognizedArguments (argc, argv))
        return 1;

    _mm_setcsr (_mm_getcsr() | 0x8040); // flush denormal numbers to zero, as the processor does
    benchmark::RunSpecifiedBenchmarks();
}
