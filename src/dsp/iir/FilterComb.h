#pragma once

#include "dsp/dly/DelayLineData.h"
#include "dsp/dyn/LimiterRms.h"
#include "dsp/iir/Biquad.h"
#include "dsp/iir/OnePole.h"

namespace afx::dsp::iir
{

/** A comb filter tuned to a frequency: its past output comes back after one period, through a filter and a limiter.
    With a vector as sample type it runs several channels at the same pitch. */
template <typename Sample>
class FilterComb
{
public:
    /** What the signal passes on each way round; the owner sets it up. */
    struct Loop
    {
        Biquad<Sample> biquad;
        OnePole<Sample> onePole;
        dyn::LimiterRms<Sample> limiter;
    };

    /** Makes room for periods down to `min_freq` and silences the filter. Allocates. */
    void set_sample_freq (double sample_freq, double min_freq)
    {
        rate = sample_freq;
        minFreq = min_freq;
        data.set_size (static_cast<int> (std::ceil (rate / minFreq)) + 2, taps - 1);
        clear_buffers();
    }

    /** Both glide there during the next block. */
    void set_freq (double freq) { target.delay = static_cast<float> (rate / std::clamp (freq, minFreq, rate / taps)); }
    void set_feedback (float gain) { target.feedback = gain; }

    Loop& loop() { return filters; }

    /** `dst` may be `src`. */
    void process_block (Sample dst[], const Sample src[], int nbr_spl)
    {
        auto held = filters; // a copy that `dst` can't overlap stays in registers
        const auto process = [&] (int i, const Tuning& at)
        {
            const Sample* past = data.at (at.whole);
            const Sample delayed =
                at.weights[0] * past[0] + at.weights[1] * past[1] + at.weights[2] * past[2] + at.weights[3] * past[3];
            dst[i] = src[i]
                     + held.limiter.process_sample (held.onePole.process_sample (held.biquad.process_sample (delayed)));
            data.push_sample (dst[i]);
        };

        if (current == target)
        {
            const Tuning tuning (current);
            for (int i = 0; i < nbr_spl; ++i)
                process (i, tuning);
        }
        else
        {
            const float scale = 1 / static_cast<float> (nbr_spl);
            for (int i = 0; i < nbr_spl; ++i)
            {
                const float position = static_cast<float> (i) * scale;
                process (i, Tuning ({ std::lerp (current.delay, target.delay, position),
                                      std::lerp (current.feedback, target.feedback, position) }));
            }
            current = target;
        }
        filters = held;
    }

    /** Also ends a glide. */
    void clear_buffers()
    {
        data.clear_buffers();
        filters.biquad.clear_buffers();
        filters.onePole.clear_buffers();
        filters.limiter.clear_buffers();
        current = target;
    }

private:
    static constexpr int taps = 4;

    struct Setting
    {
        float delay = 100; // samples
        float feedback = 0.5f;

        bool operator== (const Setting&) const = default;
    };

    /** Lagrange interpolation between the two middle ones of four taps, times the feedback. */
    struct Tuning
    {
        explicit Tuning (const Setting& setting)
            : whole (static_cast<int> (std::ceil (setting.delay)) + 1)
        {
            const float d = static_cast<float> (whole - 1) - setting.delay, g = setting.feedback;
            weights = { g * d * (1 - d) * (d - 2) / 6, g * (d + 1) * (d - 1) * (d - 2) / 2,
                        g * (d + 1) * d * (2 - d) / 2, g * (d + 1) * d * (d - 1) / 6 };
        }

        int whole; // back to the first tap
        std::array<float, taps> weights;
    };

    dly::DelayLineData<Sample> data;
    Loop filters;
    double rate = 44100, minFreq = 50;
    Setting current, target;
};

} // namespace afx::dsp::iir
