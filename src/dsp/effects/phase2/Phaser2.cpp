/*
 * Sends the sound through a chain of up to 40 equal all-pass filters and mixes the result with the
 * input. For each block, processLanes moves the LFO on, turns its value into the filter
 * coefficient and lets sweep run the chain, with feedback through a lopsided saturation. Parameter
 * changes set only the targets: coefficient, mix and feedback glide within a block, and a new
 * number of stages fades between two points of the chain. arrive then makes the targets the
 * starting points.
 */
#include "dsp/afx/pi/cdsp/LfoParams.h"
#include "dsp/afx/pi/cdsp/Phaser.h"
#include "dsp/afx/pi/param/Rows.h"
#include "dsp/afx/piapi/LaneEffect.h"
#include "dsp/core/FastMath.h"
#include "dsp/iir/Bilinear.h"
#include "dsp/mix/Glide.h"
#include "dsp/mix/Mix.h"

#include <array>
#include <string_view>

namespace afx::pi::phase2
{
namespace
{

using core::Vf32;

constexpr int maxStages = 40;

enum Param
{
    speedParam,
    mixParam,
    feedbackParam,
    stagesParam,
    minFreqParam,
    maxFreqParam,
    feedbackSourceParam,
    firstLfoParam
};

enum Group : unsigned
{
    mainGroup = 1,
    freqGroup = 2
};

// Both ends of the sweep share range and group, so a change of either one recomputes both.
constexpr param::ParamDesc sweepEnd (std::string_view names, double start)
{
    return param::frequency (names, param::GenLog{ .min = 20, .max = 20480, .count = 10 }, start, "%4.0f")
        .in (freqGroup);
}

constexpr param::ParamDesc ownParams[]{
    cdsp::lfoSpeed,
    cdsp::phaseMix,
    cdsp::phaserFeedback,
    { .names = "Number of stages\nStages\nStg",
      .map = param::TplInt{ 1, maxStages / 2 },
      .show = { "%.0f", 2.0 }, // they come in pairs
      .start = 2,
      .groups = mainGroup },
    sweepEnd ("Minimum frequency\nMin freq\nMinF\nMF", 320),
    sweepEnd ("Maximum frequency\nMax freq\nMaxF\nMF", 2560),
    param::count ("Feedback source\nFdbk source\nFdbk src\nFSrc\nFS", param::TplInt{ 1, maxStages }, 4).in (mainGroup),
};

// The rows of the LFO follow the own ones, at firstLfoParam. An entry added to one list has to be
// added to the other.
constexpr auto params = cdsp::withLfo (ownParams, 1);

/** A chain of all-pass filters that an LFO sweeps together, with feedback from any point of it. */
class Phaser2 final : public piapi::LaneEffect
{
public:
    using LaneEffect::LaneEffect;

private:
    int do_reset() override
    {
        lfo.set_sample_freq (rate);
        return 0;
    }

    void update_param (unsigned groups) override
    {
        if (groups & mainGroup)
        {
            mix.end = value (mixParam);
            feedback.end = value (feedbackParam);

            // The parameter counts pairs: 1 to 20 become 2 to 40 filters.
            taps.output = 2 * value<std::size_t> (stagesParam);
            // Feedback can't come from behind the output: source 30 in a chain of 8 filters means
            // 8.
            taps.feedback = std::min (taps.output, value<std::size_t> (feedbackSourceParam));
        }
        if (groups & freqGroup)
        {
            minOctave = core::fastLog2 (value (minFreqParam));
            maxOctave = core::fastLog2 (value (maxFreqParam));
        }
        cdsp::updateLfo (lfo, params, firstLfoParam, groups);
    }

    /** The coefficient of the filters for the present value of the LFO. */
    float computeCoef() const
    {
        // Moves the range from -1 to 1 to that from 0 to 1. The way between the ends is even in
        // octaves: halfway from 320 to 2560 Hz lies 905 Hz. A minimum above the maximum just turns
        // the sweep round.
        const float position = 0.5f * (static_cast<float> (lfo.get_val()) + 1);
        const float freq = core::fastExp2 (std::lerp (minOctave, maxOctave, position));
        const float k = dsp::iir::k_prewarp_fast (freq, rate);
        return (1 - k) / (1 + k);
    }

    void clear_buffers() override
    {
        lfo.clear_buffers();
        chain = {};
        fedBack = Vf32{};
        // Comes after the LFO is cleared, because the coefficient depends on its value.
        coef.end = computeCoef();
    }

    void arrive() override
    {
        for (auto* glide : { &coef, &mix, &feedback })
            glide->arrive();
        lastTaps = taps;
    }

    void processLanes (Vf32 signal[], int n) override
    {
        Vf32 wet[piapi::maxBlock];
        lfo.tick (n);
        // The LFO has already moved on by the whole block, so this is the coefficient for the end
        // of the block, and sweep glides towards it.
        coef.end = computeCoef();
        // The wet sound needs its own buffer, since the mix still needs the dry one.
        sweep (wet, signal, n);
        dsp::mix::copy_xfade_2_1_vlrauto (signal, signal, wet, n, mix);
    }

    void sweep (Vf32 dst[], const Vf32 src[], int n)
    {
        // The second number is what the curve below makes of the first: 0.1 - 0.0019 = 0.0981.
        // Thus silence stays silence.
        constexpr float bias = 0.1f, biasOut = 0.09810533f; // the limits aren't the same for both halves

        const float coefStep = coef.step (n), feedbackStep = feedback.step (n);
        const float tapStep = 1 / static_cast<float> (n);
        // Long enough for the old and the new output, as both are heard during the fade.
        const std::size_t stages = std::max (taps.output, lastTaps.output);
        // Filters behind the old output may have stood still and hold old sound. The entry at the
        // output itself is up to date and stays: it's also the last input of the next filter.
        std::fill (chain.begin() + static_cast<std::ptrdiff_t> (lastTaps.output) + 1, chain.end(), Vf32{});

        float a = coef.start, gain = feedback.start, tapPosition = 0;
        for (int i = 0; i < n; ++i, a += coefStep, gain += feedbackStep, tapPosition += tapStep)
        {
            // The limits make the lower half louder: less of it goes back, or it would go on for ever.
            const Vf32 back = fedBack * gain;
            // Only the lower half shrinks: -1 becomes -1 / 1.2 = -0.83, while 1 stays 1.
            const Vf32 tamed = back / (1 - 0.2f * core::min (back, Vf32{}));
            const Vf32 u = core::clamp (tamed + src[i] + bias, -1.875f, 1.875f);
            const Vf32 u2 = u * u;
            Vf32 x = u + u2 * (u2 * 0.016181728f - 0.18962963f) - biasOut;

            for (std::size_t k = 0; k < stages; ++k)
            {
                // The last output of a filter is the last input of the next one, so one entry
                // serves both. chain[k + 1] still holds the value of the previous sample here, as
                // the next turn of the loop overwrites it.
                const Vf32 y = x * a + (chain[k] - chain[k + 1] * a);
                chain[k] = x;
                x = y;
            }
            chain[stages] = x;

            // With unchanged taps the difference is 0 and the fade does nothing.
            dst[i] = chain[lastTaps.output] + (chain[taps.output] - chain[lastTaps.output]) * tapPosition;
            fedBack = chain[lastTaps.feedback] + (chain[taps.feedback] - chain[lastTaps.feedback]) * tapPosition;
        }
    }

    float minOctave = 0, maxOctave = 0; // log2 of Hz
    dsp::ctrl::lfo::LfoModule lfo;
    dsp::mix::Glide coef, mix, feedback;
    std::array<Vf32, maxStages + 1> chain{}; // the last input of each filter, then the last output of the chain
    Vf32 fedBack{};

    /** Where the sound leaves the chain: after so many filters. A change fades during one block. */
    struct Taps
    {
        std::size_t output = 0, feedback = 0;
    };
    Taps taps, lastTaps;
};

} // namespace

extern const piapi::PluginDesc desc{ "phaser2", "Phaser AP", params, piapi::create<Phaser2> };

} // namespace afx::pi::phase2
