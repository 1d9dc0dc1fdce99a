/*
 * Replaces each channel by a sum of pulse oscillators that are restarted by the crossings of its
 * filtered signal. The density stage reads the untouched input first and processes the finished
 * sound last. In between, the filters prepare the signal for the detectors, which number its
 * crossings from 0 to 7, and each oscillator picks its restarts from these numbers. The filtered
 * signal serves for detection only and isn't heard. Detector state and oscillator positions belong
 * to a channel, while types, levels and frequencies are shared by both.
 */
#include "dsp/afx/pi/cdsp/Density.h"
#include "dsp/afx/pi/param/Rows.h"
#include "dsp/afx/piapi/LaneEffect.h"
#include "dsp/iir/Butterworth.h"
#include "dsp/iir/OnePole.h"
#include "dsp/mix/Lanes.h"

namespace afx::pi::distpwm2
{
namespace
{

using core::Vf32;

enum Param
{
    prefilterParam,
    methodParam, // only zero crossings are detected
    thresholdParam,
    densityParam,
    sustainParam,
    gateParam,
    // Has to stay last, because the rows of the oscillators follow from here, three for each. The
    // frequency of the third oscillator is at 6 + 2 * 3 + 2 = 14.
    oscillatorsParam // the parameters of all oscillators, see OscParam
};

enum OscParam
{
    typeParam,
    levelParam,
    freqParam,
    oscParamCount
};

enum Prefilter
{
    weak,
    mild,
    strong
};

// Bits of the mask that `update_param` receives, so that a change recomputes just the values that
// depend on it.
enum Group : unsigned
{
    detectionGroup = 1,
    dynamicsGroup = 2,
    oscillatorGroup = 4
};

// The rows are found by index, so their order must be that of Param.
constexpr param::ParamDesc commonParams[]{
    param::choice ("Pre-filter\nFilter\nFlt", "Weak\nMild\nStrong", 1).in (detectionGroup),
    param::choice ("Detection method\nDetection\nDetect\nDet", "0-X\nPeak").in (detectionGroup),
    param::gain ("Detection threshold\nThreshold\nThresh\nThr", param::GenLog{ .min = 1e-6, .max = 1e-4, .count = 4 },
                 1e-4, "%+4.0f")
        .in (detectionGroup),
    param::amount ("Density\nDens", 1).ramped().in (dynamicsGroup),
    param::gain ("Sustain level\nSustain lvl\nSustain\nSust\nSus", param::GenLog{ .min = 0, .max = 1, .count = 7 }, 0)
        .ramped()
        .in (dynamicsGroup),
    param::gain ("Gate level\nGate lvl\nGate\nGat", param::GenLog{ .min = 1e-4, .max = 0.1, .count = 8 }, 1e-4,
                 "%+6.1f")
        .ramped()
        .in (dynamicsGroup),
};

/** An oscillator, and which of the numbered crossings restart it: even ones rise, odd ones fall. */
constexpr struct
{
    std::string_view typeNames, levelNames, freqNames;
    // A crossing restarts the oscillator if its number modulo `every` is `first`. With 4 and 1
    // these are the numbers 1 and 5, a falling crossing in every second cycle; with 8 and 3 it is
    // number 3 alone, once in four cycles.
    unsigned every, first;
} oscillators[]{
    { "Standard pulse type\nStd pulse T\nStd pulse\nStPT", "Standard level\nStd level\nStd lvl\nStL",
      "Standard pulse frequency\nStd pulse freq\nStd P freq\nStd PF\nStPF", 2, 0 },
    { "Double pulse type\nDbl pulse T\nDbl pulse\nDbPT", "Double level\nDbl level\nDbl lvl\nDbL",
      "Double pulse frequency\nDbl pulse freq\nDbl P freq\nDbl PF\nDbPF", 1, 0 },
    { "Sub 1 pulse type\nSub1 pulse T\nSub1 pulse\nS1PT", "Sub 1 level\nSub1 level\nSub1 lvl\nS1L",
      "Sub 1 pulse frequency\nSub1 pulse freq\nSub1 P freq\nSub1 PF\nS1PF", 4, 1 },
    { "Sub 2 pulse type\nSub2 pulse T\nSub2 pulse\nS2PT", "Sub 2 level\nSub2 level\nSub2 lvl\nS2L",
      "Sub 2 pulse frequency\nSub2 pulse freq\nSub2 P freq\nSub2 PF\nS2PF", 8, 3 },
};
constexpr std::size_t oscillatorCount = std::size (oscillators);

// Appends three rows for each oscillator to the common ones, in the order of OscParam. The address
// comparison finds the first oscillator, the only one that is audible by default.
constexpr auto params = []
{
    std::array<param::ParamDesc, oscillatorsParam + oscillatorCount * oscParamCount> rows{};
    auto end = std::ranges::copy (commonParams, rows.begin()).out;
    for (const auto& oscillator : oscillators)
    {
        *end++ = param::choice (oscillator.typeNames, "Rect\nRamp\nCycle\nSine\nSaw").in (oscillatorGroup);
        *end++ = param::gain (oscillator.levelNames, param::MapSq{ 0, 1 }, &oscillator == oscillators ? 1.0 : 0.0)
                     .ramped (0.1)
                     .in (oscillatorGroup);
        *end++ = param::frequency (oscillator.freqNames, param::GenLog{ .min = 20, .max = 20480, .count = 10 }, 2000,
                                   "%7.1f")
                     .in (oscillatorGroup);
    }
    return rows;
}();

// The pulses, -1 to 1, from the samples since their start. Most take them in half periods.

float rect (float samples, float halfPeriod)
{
    // The edges take one sample at any frequency. A start 0.25 samples ago gives -0.5, the mean of
    // a sample that is high for its last quarter.
    if (samples < 1)
        return 2 * samples - 1;
    return 1 - 2 * std::clamp (samples - halfPeriod, 0.0f, 1.0f);
}

// One rise from -1 to 1 in a full period, then it rests at -1.
float sawtooth (float t) { return t < 2 ? t - 1 : -1; }

// 6x^5 - 15x^4 + 10x^3 goes from 0 to 1 with no slope at either end, so pieces made of it join
// without a corner.
float smoothStep (float x) { return ((6 * x - 15) * x * x + 10 * x) * x * x; }

// A single rounded wave: up from 0 to 1 at t = 0.5, down to -1 at 1.5 and back to 0 at 2, where it
// stays.
float cycle (float t)
{
    if (t < 0.5f)
        return smoothStep (2 * t);
    if (t < 1.5f)
        return 2 * smoothStep (1.5f - t) - 1;
    return t < 2 ? smoothStep (2 * t - 3) - 1 : 0;
}

/** Both of these fade out over 25 periods. */
float fade (float t) { return std::max (0.0f, 1 - 0.02f * t); }

// Begins like `cycle` but goes on repeating. After the first quarter a triangle between 1 and 0 is
// rounded by `smoothStep` and stretched to 1 and -1, with the low point at t = 1.5 and the next
// peak at 2.5.
float sine (float t)
{
    if (t < 0.5f)
        return smoothStep (2 * t) * fade (t);
    const float half = 0.5f * (t - 0.5f);
    return (2 * smoothStep (std::abs (2 * (half - std::floor (half)) - 1)) - 1) * fade (t);
}

float saw (float t)
{
    const float cycles = 0.5f * t;
    return (2 * (cycles - std::floor (cycles)) - 1) * fade (t);
}

/** Numbers the places where a signal rises through a threshold or falls through its negative. */
class CrossingDetector
{
public:
    struct Crossing
    {
        int number = -1;    // none
        float fraction = 0; // samples since then
    };

    Crossing process_sample (float x, float threshold)
    {
        // Even counts wait for a rise and odd ones for a fall. As the two alternate, noise that
        // stays between the thresholds is never counted.
        const float sign = count % 2 == 0 ? 1.0f : -1.0f;
        const float beyond = sign * x - threshold, way = sign * (x - previous);
        previous = x;
        // Written as a negation so that a NaN counts as no crossing.
        if (! (beyond >= 0))
            return {};

        const int number = count;
        count = (count + 1) % 8; // the slowest oscillator starts with each eighth
        // From -0.0002 to 0.0004 with a threshold of 0.0001, the signal is 0.0003 beyond after a
        // way of 0.0006, so it crossed 0.5 samples ago. If the threshold has just been lowered,
        // the signal may already have been beyond it: then the quotient can exceed 1 and is
        // clamped, or there is no way in this direction and the fraction is 0.
        return { number, way > 0 ? std::clamp (beyond / way, 0.0f, 0.99999f) : 0 };
    }

private:
    int count = 0;
    float previous = 0;
};

/** Replaces the signal by up to four oscillators that its cycles restart. */
class DistoPwm2 final : public piapi::LaneEffect
{
public:
    using LaneEffect::LaneEffect;

private:
    int do_reset() override
    {
        lowPass.set_freq (dsp::iir::k_prewarp (1500, rate));
        bassCut.set_z_eq (dsp::iir::onePoleHighPass (dsp::iir::k_prewarp (5, rate)));
        density.set_sample_freq (rate);
        return 0;
    }

    void update_param (unsigned groups) override
    {
        if (groups & detectionGroup)
        {
            threshold = value (thresholdParam);
            prefilter = value<Prefilter> (prefilterParam);
            // Weak gets 500 Hz too, but `processLanes` skips this filter then.
            const double trebleHz = prefilter == strong ? 50 : 500;
            trebleCut.set_z_eq (dsp::iir::onePoleLowPass (dsp::iir::k_prewarp (trebleHz, rate)));
        }
        if (groups & dynamicsGroup)
            density.update (
                { .density = value (densityParam), .floor = value (sustainParam), .gate = value (gateParam) });
        if (groups & oscillatorGroup)
            for (std::size_t i = 0; i < oscillatorCount; ++i)
            {
                const int first = oscillatorsParam + static_cast<int> (i) * oscParamCount;
                voices[i] = { .type = value<int> (first + typeParam),
                              .level = ramp (first + levelParam),
                              .halfPeriod = static_cast<float> (0.5 * rate / value<double> (first + freqParam)) };
            }
    }

    void clear_buffers() override
    {
        lowPass.clear_buffers();
        bassCut.clear_buffers();
        trebleCut.clear_buffers();
        channels = {};
        density.clear_buffers();
    }

    void processLanes (Vf32 signal[], int n) override
    {
        // Must come before the filters, which overwrite the signal in place.
        density.read_input (signal, n);
        lowPass.process_block (signal, signal, n);
        if (prefilter != weak)
        {
            bassCut.process_block (signal, signal, n);
            trebleCut.process_block (signal, signal, n);
        }

        // Starts at zero because `play` adds to it.
        float sounds[piapi::maxChannels][piapi::maxBlock]{};
        for (std::size_t c = 0; c < channels.size(); ++c)
        {
            Crossings crossings;
            for (int i = 0; i < n; ++i)
                crossings[static_cast<std::size_t> (i)] = channels[c].detector.process_sample (signal[i][c], threshold);
            // The detector runs even if no oscillator sounds, which keeps the numbering going. A
            // silent oscillator is skipped and its position stands still, so when it fades in, it
            // goes on from there until its next restart.
            for (std::size_t v = 0; v < oscillatorCount; ++v)
                if (voices[v].level.start != 0 || voices[v].level.end != 0)
                    play (sounds[c], n, crossings, v, channels[c].sinceStart[v]);
        }

        const float* const sources[]{ sounds[0], sounds[1] };
        dsp::mix::copyToLanes (signal, sources, n);
        density.process_output (signal, n);
    }

    using Crossings = std::array<CrossingDetector::Crossing, piapi::maxBlock>;

    /** Adds one oscillator. */
    void play (float dst[], int n, const Crossings& crossings, std::size_t index, float& sinceStart) const
    {
        const float halfPeriod = voices[index].halfPeriod, scale = 1 / halfPeriod;
        // Choosing the type out here gives each pulse a loop of its own, with no switch per
        // sample. The rectangle takes plain samples since its edges don't scale with the period.
        switch (voices[index].type)
        {
            case 0: return play (dst, n, crossings, index, sinceStart, [=] (float x) { return rect (x, halfPeriod); });
            case 1: return play (dst, n, crossings, index, sinceStart, [=] (float x) { return sawtooth (x * scale); });
            case 2: return play (dst, n, crossings, index, sinceStart, [=] (float x) { return cycle (x * scale); });
            case 3: return play (dst, n, crossings, index, sinceStart, [=] (float x) { return sine (x * scale); });
            default: return play (dst, n, crossings, index, sinceStart, [=] (float x) { return saw (x * scale); });
        }
    }

    template <typename Pulse>
    void play (float dst[], int n, const Crossings& crossings, std::size_t index, float& sinceStart, Pulse pulse) const
    {
        constexpr float amplitude = 0.125f;
        const auto& [typeNames, levelNames, freqNames, every, first] = oscillators[index];
        dsp::mix::ramp (n, amplitude * voices[index].level,
                        [&, every = every, first = first] (int i, float level)
                        {
                            const auto& [number, fraction] = crossings[static_cast<std::size_t> (i)];
                            // The restart comes before the pulse is evaluated, so the sample of
                            // the crossing already belongs to the new pulse, `fraction` samples
                            // into it.
                            if (number >= 0 && static_cast<unsigned> (number) % every == first)
                                sinceStart = fraction;
                            dst[i] += level * pulse (sinceStart);
                            sinceStart = std::min (sinceStart + 1, longAgo);
                        });
    }

    // The longest pulse lasts 25 periods of 20 Hz, which is 60000 samples at 48 kHz. From then on
    // Rect and Ramp rest at -1 and the others at 0.
    static constexpr float longAgo = 1e6f; // samples; every pulse is over by then

    struct Voice
    {
        int type = 0;
        dsp::mix::Glide level;
        float halfPeriod = 1; // samples
    };

    struct Channel
    {
        CrossingDetector detector;
        // Nothing counts as started until the first crossing, also after `clear_buffers`.
        std::array<float, oscillatorCount> sinceStart{ longAgo, longAgo, longAgo, longAgo };
    };

    float threshold = 0;
    std::array<Voice, oscillatorCount> voices;
    Prefilter prefilter = mild;
    dsp::iir::Butterworth<Vf32, dsp::iir::Pass::low> lowPass;
    dsp::iir::OnePole<Vf32> bassCut, trebleCut;
    std::array<Channel, piapi::maxChannels> channels;
    cdsp::Density density;
};

} // namespace

extern const piapi::PluginDesc desc{ "distpwm2",
                                     "Pulse Width Modulation distortion 2\nPWM distortion 2\nPWM disto 2\nPWM dis2",
                                     params, piapi::create<DistoPwm2> };

} // namespace afx::pi::distpwm2
