/*
 * Turns down the bands of a stereo signal that fall towards a noise level, and exchanges requests
 * and readings with an owner through a record of floats. Each block is split by the filter bank
 * and measured; decide() then turns the measurements and the requests into one gain per band.
 * mixBands() ramps from the gains of the block before to the new ones while it sums the bands. The
 * same mixing yields the residual, the part taken away, when the owner listens to it. Without a
 * gate, a constant record stands in for the requests.
 */
#include "dsp/afx/pi/cdsp/NoiseParams.h"
#include "dsp/afx/piapi/PluginInterface.h"
#include "dsp/dyn/BandLevel.h"
#include "dsp/effects/nzbl/FilterBank.h"
#include "dsp/mix/Lanes.h"

#include <optional>

namespace afx::pi::nzbl
{
namespace
{

using core::Vf32;

constexpr int bandCount = FilterBank::bandCount;

enum Param
{
    globalLevelParam,
    bandsParam // the levels of all bands
};

constexpr param::ParamDesc params[]{
    cdsp::globalNoiseLevel,
    cdsp::noiseLevel ("Band 20-125 level\nLevel 20-125\nLvl 20-125\n20-125\nB%dL", 1),
    cdsp::noiseLevel ("Band 125-250 level\nLevel 125-250\nLvl 125-250\n125-250\nB%dL", 2),
    cdsp::noiseLevel ("Band 250-500 level\nLevel 250-500\nLvl 250-500\n250-500\nB%dL", 3),
    cdsp::noiseLevel ("Band 500-1k level\nLevel 500-1k\nLvl 500-1k\n500-1k\nB%dL", 4),
    cdsp::noiseLevel ("Band 1k-2k level\nLevel 1k-2k\nLvl 1k-2k\n1k-2k\nB%dL", 5),
    cdsp::noiseLevel ("Band 2k-4k level\nLevel 2k-4k\nLvl 2k-4k\n2k-4k\nB%dL", 6),
    cdsp::noiseLevel ("Band 4k-8k level\nLevel 4k-8k\nLvl 4k-8k\n4k-8k\nB%dL", 7),
    cdsp::noiseLevel ("Band 8k-20k level\nLevel 8k-20k\nLvl 8k-20k\n8k-20k\nB%dL", 8),
};

/** Places in the record that the owner and the gate exchange; those with a range hold a value for each band. */
enum Control
{
    linkSourceControl = 0, // to 7: a band, or -1; comes back as the band's gain
    linkModeControl = 8,   // to 15: 0.5 is off; comes back as the gain before amount and link
    bypassControl = 16,    // to 23; comes back as the band's meter
    soloControl = 40,      // to 47
    inversionControl = 48,
    amountControl,
    residualControl,
    monitoredBandControl,
    monitorControl
};

using Record = std::array<float, 64>;

// Default requests when there's no gate: full amount and no links. A source of 0 would mean the
// lowest band, hence the -1.
constexpr Record nothingAsked = []
{
    Record record{};
    std::fill_n (record.begin() + linkSourceControl, bandCount, -1.0f);
    record[amountControl] = 1;
    return record;
}();

/** The band that a value of the record means, or -1. */
int bandOf (float value) { return value > -1 && value < bandCount ? static_cast<int> (value) : -1; }

/** Joins a band's gain with another one's: that one's opposite, the lower one, its own, the higher one, the other. */
float link (float mode, float own, float other)
{
    // Five points for the modes 0, 0.25, 0.5, 0.75 and 1. The sixth repeats the last so that index
    // + 1 stays inside at a mode of 1.
    const float points[]{ 1 - other, std::min (own, other), own, std::max (own, other), other, other };
    const float position = 4 * std::clamp (mode, 0.0f, 1.0f);
    const int index = static_cast<int> (position);
    // For a mode of 0.625 the position is 2.5: halfway from `own` to the higher gain, so 0.2 and
    // 0.8 give 0.5.
    return std::clamp (std::lerp (points[index], points[index + 1], position - static_cast<float> (index)), 0.0f, 1.0f);
}

/** Moves towards a target, at most so far. */
float approach (float x, float target, float way) { return std::clamp (target, x - way, x + way); }

/** Turns each of eight bands down while it's quiet, the same in both channels. */
class NoiseBleach final : public piapi::PluginInterface
{
public:
    using PluginInterface::PluginInterface;

private:
    static constexpr int groupCount = bandCount / 2;
    // Bands b and b + 4 share a vector, the way FilterBank returns them.
    static constexpr std::size_t group (int band) { return static_cast<std::size_t> (band % groupCount); }

    using Block = Vf32[piapi::maxBlock];
    using PerBand = std::array<float, bandCount>;

    /** What stays of each band, and what the owner hears of the rest. */
    struct Gains
    {
        PerBand sound{}, residual{};
    };

    int do_reset() override
    {
        for (int band = 0; band < bandCount; ++band)
            for (std::size_t channel = 0; channel < piapi::maxChannels; ++channel)
                levels[group (band)].set_band (FilterBank::lane (band, channel), rate,
                                               band == 0 ? 30 : 125 << (band - 1));
        return static_cast<int> (std::lrint (bank.reset (rate)));
    }

    void update_param (unsigned) override
    {
        for (int band = 0; band < bandCount; ++band)
            for (std::size_t channel = 0; channel < piapi::maxChannels; ++channel)
                thresholds[group (band)][FilterBank::lane (band, channel)] =
                    value (globalLevelParam) * value (bandsParam + band);
    }

    void clear_buffers() override
    {
        bank.clear_buffers();
        for (auto& level : levels)
            level.clear_buffers();
        // Without gains from before, the next block starts at its own gains instead of ramping
        // from old ones.
        last.reset();
    }

    void do_process_block (const piapi::ProcInfo& info) override
    {
        const int n = info.nbr_spl;
        Block signal, bands[groupCount];
        dsp::mix::copyToLanes (signal, info.src_arr, n);
        split (bands, signal, n);

        PerBand power, open;
        measure (power, open, bands, n);

        const Record asked = info.gate != nullptr ? info.gate->control : nothingAsked;
        // The null checks come first, so no residual is computed without a buffer for it.
        const bool listening = info.gate != nullptr && info.gate->residual[0] != nullptr && asked[residualControl] == 1;
        Record answer = asked;
        // Reads `asked` and writes `answer`, two copies, because several answers go into the very
        // places that held the requests.
        const Gains next = decide (answer, open, asked, listening, n);
        const Gains before = last.value_or (next);
        last = next;

        mixBands (info.dst_arr, bands, before.sound, next.sound, n);
        if (info.gate == nullptr)
            return;

        // The second residual buffer may be null; then just the first channel is written.
        if (listening)
            mixBands (std::span (info.gate->residual).first (info.gate->residual[1] != nullptr ? 2 : 1), bands,
                      before.residual, next.residual, n);
        // The monitor gets the band as split, before its gain. Each buffer may be null on its own.
        if (const int band = bandOf (asked[monitoredBandControl]); band >= 0 && asked[monitorControl] != 0)
            for (std::size_t channel = 0; channel < piapi::maxChannels; ++channel)
                if (float* dst = info.gate->monitor[channel][static_cast<std::size_t> (band)])
                    for (int i = 0; i < n; ++i)
                        dst[i] = bands[group (band)][i][FilterBank::lane (band, channel)];

        // Exponents below 1 lift low readings: a normalised 0.25 in band 5 shows as 0.25^0.45 =
        // 0.54.
        constexpr PerBand bends{ 0.9f, 0.8f, 0.8f, 0.7f, 0.6f, 0.45f, 0.4f, 0.35f };
        for (std::size_t band = 0; band < bandCount; ++band)
            answer[bypassControl + band] =
                std::pow (static_cast<float> (nzbl::params[bandsParam].conv_nat_to_nrm (power[band])), bends[band]);
        // Overwrites the requests for links and bypass with readings, so the owner has to set
        // those again for the next block.
        info.gate->control = answer;
    }

    void split (Block bands[], const Vf32 signal[], int n)
    {
        auto b = bank; // a copy that the bands can't overlap
        for (int i = 0; i < n; ++i)
        {
            const auto sample = b.process_sample (signal[i]);
            for (std::size_t g = 0; g < groupCount; ++g)
                bands[g][i] = sample[g];
        }
        bank = b;
    }

    /** The power of each band in both channels, and how far that opens the gate. */
    void measure (PerBand& power, PerBand& open, const Block bands[], int n)
    {
        for (std::size_t g = 0; g < groupCount; ++g)
        {
            const Vf32 own = levels[g].process_block (bands[g], n);
            // Mean of both channels, in both lanes of a pair, so that one gain serves the two and
            // the stereo image stays put.
            const Vf32 both = 0.5f * (own + Vf32{ own[1], own[0], own[3], own[2] });
            const Vf32 sound = 1 - dsp::dyn::noiseShare (both, thresholds[g]);
            // The fourth power makes the gate close steeply: half a share of sound leaves 1/16 of
            // the gain.
            const Vf32 gain = sound * sound * sound * sound;
            for (std::size_t half = 0; half < 2; ++half)
            {
                // Both lanes of a pair are equal by now, so one is read: lane 0 for band g, lane 2
                // for band g + 4.
                power[g + half * groupCount] = both[2 * half];
                open[g + half * groupCount] = gain[2 * half];
            }
        }
    }

    Gains decide (Record& answer, const PerBand& open, const Record& asked, bool listening, int n)
    {
        // A full fade takes 1000 samples whatever the block size: a block of 64 moves by 0.064.
        const float way = 0.001f * static_cast<float> (n); // of a fade

        amount = approach (amount, asked[amountControl], way);
        // Off means that the fade to 0 is complete, not just asked for, so links and solos don't
        // drop out while the gate still acts.
        const bool isOff = amount == 0 && asked[amountControl] == 0;
        const auto* solos = asked.begin() + soloControl;
        const bool soloing = ! isOff && std::find (solos, solos + bandCount, 1.0f) != solos + bandCount;
        // Frozen while nobody listens; a solo fades the residual out.
        if (listening)
            residualFade = approach (residualFade, soloing ? 0 : 1, way);

        // Filled for all bands before any link is applied. A link thus sees the other band's
        // unlinked gain, and the order of bands doesn't matter.
        PerBand own;
        for (std::size_t band = 0; band < bandCount; ++band)
            own[band] = 1 - amount * (1 - open[band]);

        Gains gains;
        for (std::size_t band = 0; band < bandCount; ++band)
        {
            const int source = bandOf (asked[linkSourceControl + band]);
            const float mode = asked[linkModeControl + band];
            float gain = own[band];
            if (source >= 0 && mode != 0.5f && ! isOff)
                gain = link (mode, gain, own[static_cast<std::size_t> (source)]);

            const bool hidden = soloing && solos[band] != 1;
            // While the gate is off or the residual is heard, solos don't hide bands here, and the
            // fade is set to 1 at once; the ramp in mixBands() still smooths the step.
            fades[band] = isOff || listening ? 1 : approach (fades[band], hidden ? 0 : 1, way);
            // Reported before bypass and inversion, so the owner sees what the gate wants, not
            // what is applied. A band that a solo has fully hidden reads 0.
            answer[linkSourceControl + band] = fades[band] > 0 ? gain : 0;
            answer[linkModeControl + band] = fades[band] > 0 ? open[band] : 0;

            if (asked[bypassControl + band] == 1)
                gain = 1;
            // Comes after the bypass, so a bypassed band is silent when inverted.
            if (asked[inversionControl] == 1)
                gain = 1 - gain;
            gains.sound[band] = gain * fades[band];
            // The complement of the sound: with both fades at 1, sound and residual add up to the
            // band.
            gains.residual[band] = (1 - gain) * residualFade;
        }
        return gains;
    }

    static void mixBands (std::span<float* const> dst, const Block bands[], const PerBand& start, const PerBand& end,
                          int n)
    {
        Vf32 gains[groupCount], steps[groupCount];
        for (std::size_t g = 0; g < groupCount; ++g)
        {
            const auto lanes = [g] (const PerBand& x) {
                return Vf32{ x[g], x[g], x[g + groupCount], x[g + groupCount] };
            };
            gains[g] = lanes (start);
            // Sample i gets start + i * step, so `end` itself falls on the first sample of the
            // next block and no value is repeated. Needs n above 0.
            steps[g] = (lanes (end) - gains[g]) / static_cast<float> (n);
        }

        Block sum;
        for (int i = 0; i < n; ++i)
        {
            Vf32 x{};
            for (std::size_t g = 0; g < groupCount; ++g)
                x += bands[g][i] * (gains[g] + steps[g] * static_cast<float> (i));
            // Joins the lower and the upper four bands of each channel and leaves the result in
            // lanes 0 and 1.
            sum[i] = Vf32{ x[0] + x[2], x[1] + x[3] };
        }
        dsp::mix::copyFromLanes (dst, sum, n);
    }

    FilterBank bank;
    std::array<dsp::dyn::BandLevel, groupCount> levels;
    std::array<Vf32, groupCount> thresholds{};

    // These fades, like the one below, keep their place when the buffers are cleared.
    float amount = 1, residualFade = 1;
    PerBand fades = []
    {
        PerBand x;
        x.fill (1);
        return x;
    }();                       // of a solo
    std::optional<Gains> last; // of the block before
};

} // namespace

extern const piapi::PluginDesc desc{ "noisebleach", "Noise bleach\nNoise bl\nNoisBl", params,
                                     piapi::create<NoiseBleach> };

} // namespace afx::pi::nzbl
