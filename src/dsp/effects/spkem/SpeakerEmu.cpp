/*
 * Runs the sound through a chain of second-order filter sections that imitate a loudspeaker, then
 * subtracts a short echo of the filtered sound. updateSpeaker refills the chain from one of the
 * tables of sections, and the mix group sets how loud the echo is and which channels are wet.
 * do_process_block packs the channels into the lanes of one vector, so that one chain serves them
 * together, and at the end fades each output between its input and the result. do_reset has to run
 * first, since it sizes the echo's memory for the sample rate.
 */
#include "dsp/afx/pi/cdsp/FadedChange.h"
#include "dsp/afx/pi/param/Rows.h"
#include "dsp/afx/piapi/PluginInterface.h"
#include "dsp/dly/DelayLineData.h"
#include "dsp/iir/Biquad.h"
#include "dsp/mix/Glide.h"
#include "dsp/mix/Lanes.h"
#include "dsp/mix/Mix.h"

namespace afx::pi::spkem
{
namespace
{

using core::Vf32;

// The values index params, so both keep the same order.
enum Param
{
    modelParam,
    midLevelParam,
    midFreqParam,
    trebleLevelParam,
    trebleFreqParam,
    combLevelParam,
    channelsParam
};

enum Group : unsigned
{
    filterGroup = 1,
    mixGroup = 2
};

// Levels are linear gains: the mid level starts at 2.2387, which is 7 dB, and the treble level at
// 0.0224, which is -33 dB. The type's number picks a table in models and the channels' number
// becomes an enum, so the order of the choices counts.
constexpr param::ParamDesc params[]{
    param::choice ("Type", "0\n1A\n1B").in (filterGroup),
    param::gain ("Mid level\nMid lvl\nM Lvl", param::MapLog{ 1, 4 }, 2.2387211).in (filterGroup),
    param::frequency ("Mid frequency\nMid freq\nM freq", param::MapLog{ 1500, 3000 }, 1700, "%4.0f").in (filterGroup),
    param::gain ("Treble level\nTreble lvl\nT Lvl", param::MapLog{ 0.001, 0.1 }, 0.022387212).in (filterGroup),
    param::frequency ("Treble frequency\nTreble freq\nT freq", param::MapLog{ 4000, 8000 }, 6500, "%4.0f")
        .in (filterGroup),
    param::percentage ("Comb level\nComb lvl\nC Lvl", param::TplLin{ 0, 0.5 }, 0.125, "%4.1f").in (mixGroup),
    param::choice ("Channels\nChn", "All\nLeft\nRight").in (mixGroup),
};

/** A section in the normalised s-plane and its frequency in Hz. */
struct Stage
{
    // Coefficients go from the constant term up to s squared: { 0, 0, 1 } as numerator makes a
    // high-pass, { 1, 0, 0 } a low-pass.
    std::array<float, 3> numerator, denominator;
    float freq;
};

// With 1 at both ends above and below, a section leaves distant frequencies alone. At its own
// frequency the ends cancel, and the gain is the numerator's damping over the denominator's: the
// last row of model0 has 0.187 / 0.593 = 0.316, a dip of 10 dB.
constexpr std::array<float, 3> bell (float damping) { return { 1, damping, 1 }; }

// The first model has adjustable sections besides.
constexpr Stage model0[]{
    { bell (0.31108478f), bell (0.3571731f), 320 },
    { bell (0.64784336f), bell (0.38589576f), 1050 },
    { bell (0.26477608f), bell (0.41964176f), 1500 },
    { bell (0.18744712f), bell (0.5927598f), 10000 },
};

constexpr Stage model1A[]{
    { { 0.34f, 0.4485348f, 1 }, bell (0.7692308f), 73 },
    { { 0, 0, 1 }, bell (0.8f), 73 },
    { bell (0.35355338f), bell (0.70710677f), 144 },
    { bell (0.61237246f), bell (0.40824828f), 180 },
    { bell (0.18439089f), bell (0.21693046f), 300 },
    { bell (0.11517511f), bell (0.17719248f), 620 },
    { { 1, 0.049497478f, 0.98f }, bell (0.05f), 760 },
    { bell (0.1264911f), bell (0.07905694f), 920 },
    { { 1, 0.06733003f, 1.02f }, bell (0.06666667f), 1100 },
    { bell (0.1457738f), bell (0.42874646f), 1580 },
    { { 1, 0.3125f, 0.25f }, bell (0.625f), 2200 },
    { { 1, 1.3162727f, 0.8660254f }, { 1, 1.5199008f, 1.1547005f }, 3300 },
    { { 1, 0, 0 }, bell (0.11764706f), 3600 },
    { bell (0.21428572f), bell (0.0952381f), 5000 },
    { { 1, 0.056237347f, 1.024695f }, { 1, 0.054882035f, 0.9759001f }, 7000 },
    { bell (0.4506939f), bell (0.13867505f), 9700 },
};

constexpr Stage model1B[]{
    { { 0.34f, 0.4485348f, 1 }, bell (0.7692308f), 73 },
    { { 0, 0, 1 }, bell (0.8f), 73 },
    { bell (0.35355338f), bell (0.70710677f), 130 },
    { bell (0.5237828f), bell (0.2618914f), 170 },
    { { 0.8f, 1.6917939f, 0.8944272f }, { 1, 1.8914832f, 0.8944272f }, 300 },
    { { 1, 0.1706856f, 1.0488088f }, { 1, 0.16274235f, 0.9534626f }, 870 },
    { { 1, 0.23143774f, 1.183216f }, { 1, 0.19560058f, 0.8451542f }, 1780 },
    { { 1, 0, 0 }, bell (1.25f), 3750 },
    { { 1, 0.048476797f, 0.94f }, bell (0.05f), 3720 },
    { { 1, 0, 0 }, bell (1.25f), 6000 },
    { { 1, 0.2795085f, 1.25f }, bell (0.25f), 8500 },
    { { 1, 0.1f, 0.01f }, bell (1), 10000 },
};

// In the order of the type choices. Spans let the tables differ in length.
constexpr std::span<const Stage> models[]{ model0, model1A, model1B };

/** Rises to `gain` above its frequency, where it's half way in decibels. */
Stage highShelf (float gain, float q, float freq)
{
    // Far below the frequency 1 / 1 remains, far above it middle / (1 / middle) = gain. A gain of
    // 4 gives middle = 2, so the shelf goes from 1 through 2 to 4. The gain must be above 0, as
    // its root is a divisor.
    const float middle = std::sqrt (gain), width = std::sqrt (middle) / q;
    return { { 1, width, middle }, { 1, width / middle, 1 / middle }, freq };
}

class Cascade
{
public:
    void clear_stages() { count = 0; }

    /** A section keeps the sound that the one in its place had before. */
    void add_stage (const Stage& stage, double sample_freq)
    {
        // Without prewarping, the bilinear transform would shift the section downwards, the more
        // so the nearer it lies to half the sample rate.
        const float k = dsp::iir::k_prewarp_fast (stage.freq, sample_freq);
        // There is no bounds check: whoever fills the chain calls clear_stages first and adds at
        // most as many sections as the array holds.
        sections[count++].set_z_eq (dsp::iir::bilinear2 (stage.numerator, stage.denominator, k));
    }

    // Works in place, one section after the other over the whole block, so each takes the output
    // of the one before.
    void process_block (Vf32 signal[], int n)
    {
        for (std::size_t i = 0; i < count; ++i)
            sections[i].process_block (signal, signal, n);
    }

    void clear_buffers()
    {
        // Clears the sections beyond count too, since a longer model may use them later.
        for (auto& section : sections)
            section.clear_buffers();
    }

private:
    std::array<dsp::iir::Biquad<Vf32>, std::size (model1A)> sections; // as many as the longest model has
    std::size_t count = 0;
};

/** Sounds like a guitar amplifier's cabinet: its speaker, then a reflection. */
class SpeakerEmu final : public piapi::PluginInterface
{
public:
    using PluginInterface::PluginInterface;

private:
    int do_reset() override
    {
        // The echo comes after 24 samples at 44100 Hz, about 0.54 ms, and after 26 at 48000 Hz.
        reflectionDelay = static_cast<int> (std::lrint (rate * 24 / 44100));
        // A read starts a block's length further back than the delay, hence the extra room.
        reflection.set_size (reflectionDelay + piapi::maxBlock);
        return 0;
    }

    void update_param (unsigned groups) override
    {
        if (groups & filterGroup)
            updateSpeaker();
        if (groups & mixGroup)
        {
            enum Channels
            {
                all,
                left,
                right
            };
            const auto channels = value<Channels> (channelsParam);
            // The ends become 0 or 1, and the block fades towards them, so a channel changes
            // between dry and wet without a jump.
            wet[0].end = channels != right;
            wet[1].end = channels != left;
            // Negative, so the echo is subtracted: this weakens the lowest notes and the multiples
            // of 44100 / 24 = 1837.5 Hz, and strengthens the frequencies half way between.
            reflectionLevel.end = -value (combLevelParam);
        }
    }

    void updateSpeaker()
    {
        const auto model = value<std::size_t> (modelParam);
        auto& cascade = speaker.change();
        cascade.clear_stages();
        for (const auto& stage : models[model])
            cascade.add_stage (stage, rate);
        if (model == 0)
        {
            // With the four fixed sections and the three for the treble this makes 8, which fits
            // the cascade.
            cascade.add_stage (highShelf (value (midLevelParam), 1.5f, value (midFreqParam)), rate);
            // Shelves in a row multiply their gains, so each takes the cube root: 0.001 in all is
            // 0.1 for each. Together they fall more steeply than a single one of the same kind.
            for (int i = 0; i < 3; ++i)
                cascade.add_stage (highShelf (std::cbrt (value (trebleLevelParam)), 0.75f, value (trebleFreqParam)),
                                   rate);
        }
    }

    void clear_buffers() override
    {
        speaker.clear_buffers();
        reflection.clear_buffers();
    }

    void arrive() override
    {
        for (auto* glide : { &reflectionLevel, &wet[0], &wet[1] })
            glide->arrive();
    }

    bool writesAllOutputs() const override { return true; }

    void do_process_block (const piapi::ProcInfo& info) override
    {
        const int n = info.nbr_spl;
        Vf32 signal[piapi::maxBlock], other[piapi::maxBlock];
        dsp::mix::copyToLanes (signal, info.src_arr, n);
        speaker.process_block (signal, n);

        // Written before it's read, so that the delay may be shorter than a block. With a delay of
        // 24 and a block of 64, the read starts 88 samples behind the end, which is 24 before the
        // block's first sample. The memory takes the sound without its echo, so there's one
        // reflection and no feedback.
        reflection.write_block (signal, n);
        reflection.read_block (other, n, reflectionDelay + n);
        dsp::mix::mix_1_1_vlrauto (signal, other, n, reflectionLevel);

        // An output without an input of its own has the left input and, where it's wet, the left output.
        dsp::mix::copyFromLanes (info.dst_arr, signal, n);
        for (std::size_t c = 0; c < info.dst_arr.size(); ++c)
        {
            const bool alone = c >= info.src_arr.size();
            dsp::mix::copy_xfade_2_1_vlrauto (info.dst_arr[c], info.src_arr[alone ? 0 : c], info.dst_arr[alone ? 0 : c],
                                              n, wet[c]);
        }
    }

    cdsp::FadedChange<Cascade> speaker;
    dsp::dly::DelayLineData<Vf32> reflection;
    int reflectionDelay = 0; // samples
    dsp::mix::Glide reflectionLevel;
    std::array<dsp::mix::Glide, piapi::maxChannels> wet;
};

} // namespace

extern const piapi::PluginDesc desc{ "spkemu1", "Speaker emulator\nSpeaker emu\nSpk emu", params,
                                     piapi::create<SpeakerEmu> };

} // namespace afx::pi::spkem
