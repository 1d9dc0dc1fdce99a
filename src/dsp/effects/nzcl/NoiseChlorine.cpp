/*
 * Takes narrow bands out of the sound at eight frequencies, each by a share that depends on how
 * loud the band is. update_param hands the parameters to the notches as filter settings and
 * thresholds, and processLanes sends each block through the notches one after another, so a notch
 * hears what those before it left. Within a notch, a filter extracts the band, its measured level
 * and the threshold give the share to remove, and that share of the band is subtracted, gliding
 * from block to block.
 */
#include "dsp/afx/pi/cdsp/NoiseParams.h"
#include "dsp/afx/pi/param/Rows.h"
#include "dsp/afx/piapi/LaneEffect.h"
#include "dsp/dyn/BandLevel.h"
#include "dsp/iir/Bilinear.h"
#include "dsp/iir/StateVariable.h"

namespace afx::pi::nzcl
{
namespace
{

using core::Vf32;

constexpr int notchCount = 8;

enum Param
{
    globalLevelParam,
    notchesParam // the parameters of all notches, see NotchParam
};

enum NotchParam
{
    frequencyParam,
    selectivityParam,
    levelParam,
    notchParamCount
};

enum Group : unsigned
{
    filterGroup = 1, // and one more bit for each further notch
    // The first bit above those of the filters, which take 1 to 128: this one is 256.
    levelGroup = 1 << notchCount
};

constexpr auto params = []
{
    // Notch i starts at row 1 + 3 * i, which makes 1 + 8 * 3 = 25 rows. update_param computes the
    // same positions.
    std::array<param::ParamDesc, notchesParam + notchCount * notchParamCount> rows{};
    rows[globalLevelParam] = cdsp::globalNoiseLevel.in (levelGroup);
    for (int i = 0; i < notchCount; ++i)
    {
        auto* row = &rows[static_cast<std::size_t> (notchesParam + i * notchParamCount)];
        row[frequencyParam] = param::frequency ("Notch %d frequency\nNotch %d freq\nN %d freq\nN%dF",
                                                param::MapLog{ 20, 20480 }, 80.0 * (1 << i), "%7.1f")
                                  .in (unsigned{ filterGroup } << i)
                                  .numbered (i + 1);
        row[selectivityParam] = { .names = "Notch %d selectivity\nNotch %d Q\nN %d Q\nN%dQ",
                                  .map = param::MapLog{ 0.125, 64 },
                                  .show = { "%5.2f" },
                                  .start = 1,
                                  .groups = unsigned{ filterGroup } << i,
                                  .number = i + 1 };
        row[levelParam] = cdsp::noiseLevel ("Notch %d level\nNotch %d lvl\nN %d lvl\nN%dL", i + 1).in (levelGroup);
    }
    return rows;
}();

/** Takes a narrow band out of the signal while that band is quiet. */
class Notch
{
public:
    void set_filter (double sample_freq, double frequency, double selectivity)
    {
        // Stays below half the sample rate. The cap also keeps the next divisor positive: 1 -
        // 1.875 * 0.49 * 0.49 is about 0.55.
        const double x = std::min (frequency / sample_freq, 0.49);
        damping = static_cast<float> (1 / ((1 - 1.875 * x * x) * selectivity));
        filter.set (dsp::iir::k_prewarp_fast (static_cast<float> (x)), damping);

        // The lower edge of a band-pass with this selectivity. For a selectivity of 1 it's 0.618
        // times the frequency.
        const double lowestHz = frequency * (std::sqrt (4 * selectivity * selectivity + 1) - 1) / (2 * selectivity);
        for (std::size_t lane = 0; lane < piapi::maxChannels; ++lane)
            level.set_band (lane, sample_freq, lowestHz);
    }

    void set_threshold (float newThreshold) { threshold = newThreshold; }

    void process_block (Vf32 signal[], int n)
    {
        constexpr float least = 1e-9f;
        // A notch that is no longer wanted runs for one more block, in which its share glides to
        // zero. After that it returns at once.
        const bool wanted = threshold >= least;
        if (! wanted && ! isActive)
            return;

        Vf32 band[piapi::maxBlock];
        auto f = filter; // a copy that the signal can't overlap stays in registers
        for (int i = 0; i < n; ++i)
            band[i] = damping * f.process_sample (signal[i]).band;
        filter = f;

        const Vf32 next = wanted ? dsp::dyn::noiseShare (level.process_block (band, n), Vf32{} + threshold) : Vf32{};
        // The last sample stays one step short of the target, where the next block starts: from 0
        // to 1 in four samples the shares are 0, 0.25, 0.5 and 0.75. This needs n above 0.
        const Vf32 step = (next - share) / static_cast<float> (n);
        for (int i = 0; i < n; ++i)
            signal[i] -= (share + step * static_cast<float> (i)) * band[i];

        share = next;
        isActive = wanted;
        // The filter misses the signal while the notch rests, so it mustn't keep old sound for the
        // next start.
        if (! wanted)
            clear_buffers();
    }

    void clear_buffers()
    {
        filter.clear_buffers();
        level.clear_buffers();
        share = Vf32{};
    }

private:
    float threshold = 0;
    float damping = 1;
    bool isActive = false;
    dsp::iir::StateVariable<Vf32> filter;
    dsp::dyn::BandLevel level;
    Vf32 share{}; // of the band that goes
};

/** Removes hum and whistles. */
class NoiseChlorine final : public piapi::LaneEffect
{
public:
    using LaneEffect::LaneEffect;

private:
    void update_param (unsigned groups) override
    {
        for (int i = 0; i < notchCount; ++i)
        {
            auto& notch = notches[static_cast<std::size_t> (i)];
            const int first = notchesParam + i * notchParamCount;
            if (groups & (filterGroup << i))
                notch.set_filter (rate, value<double> (first + frequencyParam),
                                  value<double> (first + selectivityParam));
            // The threshold is a product, so a new global level concerns all notches; this is why
            // all levels share one group.
            if (groups & levelGroup)
                notch.set_threshold (value (first + levelParam) * value (globalLevelParam));
        }
    }

    void clear_buffers() override
    {
        for (auto& notch : notches)
            notch.clear_buffers();
    }

    void processLanes (Vf32 signal[], int n) override
    {
        for (auto& notch : notches)
            notch.process_block (signal, n);
    }

    std::array<Notch, notchCount> notches;
};

} // namespace

extern const piapi::PluginDesc desc{ "noisechlorine", "Noise chlorine\nNoise cl\nNoisCl", params,
                                     piapi::create<NoiseChlorine> };

} // namespace afx::pi::nzcl
