/*
 * Drives a signal into four saturating one-pole stages that run at four times the sample rate,
 * then takes part of the drive back out. Parameter changes reach the filter through
 * update_param(), which also keeps the drive and the fold that processLanes() uses. The filter has
 * to know its rate before update(), because the cutoff is turned into a share of it. Its
 * clear_buffers() in turn relies on the levelTarget that update() left.
 */
#include "dsp/afx/pi/cdsp/Oversampled.h"
#include "dsp/afx/pi/param/Rows.h"
#include "dsp/afx/piapi/LaneEffect.h"
#include "dsp/core/EachSample.h"
#include "dsp/mix/Mix.h"

#include <numbers>

namespace afx::pi::lpfs
{
namespace
{

using core::Vf32;

enum Param
{
    cutoffParam,
    resonanceParam,
    colorParam,
    driveParam,
    foldParam
};

constexpr param::ParamDesc params[]{
    param::frequency ("F\nFreq\nFrequency\nCutoff Frequency", param::MapLog{ 20, 20480 }, 5120).ramped(),
    param::amount ("R\nReso\nResonance", 0.25),
    param::amount ("C\nColor", 0.75),
    param::gain ("D\nDrive", param::MapLog{ 0.125, 32 }, 4).ramped(),
    param::choice ("F\nFold\nFoldback", "Hard\nSoft\nNone"),
};

// The order follows the choices of the Fold parameter, whose value is read as this type.
enum class Fold
{
    hard,
    soft,
    none
};

/** Four low-pass stages that saturate, with a resonance that steps instead of gliding. The third stage folds back when
    it gets too loud. */
class SqueezerFilter
{
public:
    void set_sample_freq (float freq)
    {
        constexpr float levelHz = 1378.125f;
        rate = freq;
        // Coefficient of a one-pole smoother: 1378.125 / 176400 = 1/128 at a sample rate of 44100
        // Hz.
        levelCoef = levelHz / rate;
    }

    void update (float cutoffHz, float resonance, float color)
    {
        // At 0.25 the tangent below is 1 and `out` is 0; a higher share would make `out` negative.
        const float v = std::min (cutoffHz / rate, 0.25f);
        feedback = 11 * resonance / (((8 * v + 5) * v + 6) * v + 2);
        const float w = std::tan (std::numbers::pi_v<float> * v);
        in = w / (1 + w);
        // 2 * in + out is 1, so a steady input passes a stage at unity gain while it doesn't
        // saturate.
        out = (1 - w) / (1 + w);
        // At full resonance the target runs from 24 / 16 + 0.5 = 2 for very low cutoffs down to
        // 0.5 at the cap.
        levelTarget = std::lerp (1.0f, 24 * (v - 0.25f) * (v - 0.25f) + 0.5f, resonance);

        // Stays positive, as the soft fold divides by it: with color and resonance both at 1 it's
        // 0.125.
        threshold = 1.25f - color - 0.125f * resonance;
        // The lower bound keeps the division by quantum valid at a color of 0, where quantisation
        // is 0 as well.
        quantum = std::max (1 / 1024.0f, color);
        const float clear = 1 - color;
        quantisation = 1.5f * (1 - clear * clear * clear);
    }

    template <Fold fold>
    void process_block (Vf32 signal[], int n)
    {
        core::eachSample (*this, signal, signal, n,
                          [] (SqueezerFilter& s, Vf32 x) { return s.process_sample<fold> (x); });
    }

    void clear_buffers()
    {
        stages = {};
        previous = Vf32{};
        level = levelTarget;
    }

private:
    template <Fold fold>
    Vf32 process_sample (Vf32 x)
    {
        constexpr float offset = 0.125f; // makes the feedback asymmetric
        // Value of the curve below for a silent last stage; subtracting it keeps the offset from
        // feeding DC back at rest.
        constexpr float atRest = offset + offset * offset - offset * offset * offset;

        const Vf32 e = core::clamp (stages[3] + offset, -1, 1);
        const Vf32 exact = feedback * (e + e * core::abs (e) - e * e * e - atRest);
        // The conversion to integers cuts towards zero: 1.0 with a quantum of 0.75 gives one step,
        // 0.75. A quantisation above 1 then overshoots that step.
        const Vf32 steps = __builtin_convertvector(__builtin_convertvector(exact / quantum, core::Vi32), Vf32);
        x -= exact + (steps * quantum - exact) * quantisation;

        if constexpr (fold != Fold::none)
        {
            const Vf32 loud = stages[2];
            Vf32 inside = loud;
            if constexpr (fold == Fold::soft)
            {
                const Vf32 r = loud / threshold, r2 = r * r, r4 = r2 * r2;
                // Equals loud * (1 - 2 * r^8): nearly unchanged when quiet, and -loud at the
                // threshold, where it meets the other branch without a jump.
                inside = 2 * loud * (1 - r4 * r4) - loud;
            }
            stages[2] = core::abs (loud) > threshold ? -loud : inside;
        }

        Vf32 before = previous;
        previous = x;
        for (Vf32& stage : stages)
        {
            const Vf32 excess = core::clamp (stage, -1, 1) - stage;
            // Bends the state back beyond 1: 1.5 becomes 1.5 - 0.5 * 0.25 = 1.375.
            const Vf32 bent = stage + 0.5f * excess * core::abs (excess);
            stage = in * (before + x) + out * bent;
            // The next stage averages its input over two samples, so it needs this stage's former
            // state besides the new one.
            before = bent;
            x = stage;
        }

        level += (levelTarget - level) * levelCoef;
        return x * level;
    }

    float rate = 4 * 44100;
    float feedback = 0, quantum = 1, quantisation = 0;
    float in = 0, out = 0; // of each stage
    float threshold = 1;
    float level = 1, levelTarget = 1, levelCoef = 0; // makes up for the resonance
    std::array<Vf32, 4> stages{};
    Vf32 previous{};
};

/** Drives a signal hard into a low-pass filter at four times the sample rate. */
class Squeezer final : public piapi::LaneEffect
{
public:
    using LaneEffect::LaneEffect;

private:
    int do_reset() override
    {
        filter.set_sample_freq (static_cast<float> (4 * rate));
        return dsp::iir::designA().latency (rate);
    }

    void update_param (unsigned) override
    {
        drive = ramp (driveParam);
        fold = value<Fold> (foldParam);
        filter.update (value (cutoffParam), value (resonanceParam), value (colorParam));
    }

    void clear_buffers() override
    {
        oversampled.clear_buffers();
        filter.clear_buffers();
    }

    void processLanes (Vf32 signal[], int n) override
    {
        dsp::mix::scale_1_vlrauto (signal, n, drive);
        std::transform (signal, signal + n, signal, [] (Vf32 x) { return core::clamp (x, -2, 2); });

        oversampled.process_block (signal, n,
                                   [this] (Vf32 raised[], int count)
                                   {
                                       switch (fold)
                                       {
                                           case Fold::hard: return filter.process_block<Fold::hard> (raised, count);
                                           case Fold::soft: return filter.process_block<Fold::soft> (raised, count);
                                           case Fold::none: return filter.process_block<Fold::none> (raised, count);
                                       }
                                   });

        // Undoes the drive between 1 and 4; a drive of 32 still gets 0.25, and one of 0.125 gets 1
        // rather than 8.
        const auto outputGain = [] (float gain) { return std::clamp (1 / gain, 0.25f, 1.0f); };
        dsp::mix::scale_1_vlrauto (signal, n, drive.through (outputGain));
    }

    dsp::mix::Glide drive;
    Fold fold = Fold::hard;
    cdsp::Oversampled oversampled;
    SqueezerFilter filter;
};

} // namespace

extern const piapi::PluginDesc desc{ "lpfs", "Filter Squeezer\nSqueezer", params, piapi::create<Squeezer> };

} // namespace afx::pi::lpfs
