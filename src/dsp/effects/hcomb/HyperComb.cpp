/*
 * Plays chords on eight tuned combs that the input sets ringing. The parameter table is built at
 * compile time from a global part and one template for the voices, and its group bits tell
 * update_param() which voices to retune and whether to redo the filter they share. Voice::update()
 * turns a note and a duration into the comb's frequency and feedback. processLanes() gives each
 * active voice the same input and adds up their outputs, while the gains glide over the block.
 */
#include "dsp/afx/pi/param/Rows.h"
#include "dsp/afx/piapi/LaneEffect.h"
#include "dsp/iir/FilterComb.h"
#include "dsp/mix/Mix.h"

namespace afx::pi::hcomb
{
namespace
{

using core::Vf32;
using Show = param::HelperDispNum;

enum Param
{
    tuneParam,
    durationParam,
    volumeParam,
    cutoffParam,
    resonanceParam,
    dampingParam,
    voicesParam // the parameters of all voices, see VoiceParam
};

// Offsets within the rows of one voice, in the order of voiceParams. The gain of the third voice,
// with index 2, is thus parameter 6 + 2 * 5 + 4 = 20.
enum VoiceParam
{
    polarityParam,
    noteParam,
    finetuneParam,
    voiceDurationParam,
    gainParam,
    voiceParamCount
};

// In the order of the names of the polarity choice, as its value is converted straight to this
// type.
enum Polarity
{
    off,
    positive,
    negative
};

// The eight voices take bits 0 to 7, so bit 8 is the first free one. A ninth voice would need
// filterGroup to move.
enum Group : unsigned
{
    voiceGroup = 1, // and one more bit for each further voice
    filterGroup = 1 << 8
};

constexpr int startNotes[]{ 48, 52, 55, 59, 60, 62, 67, 72 };
constexpr int voiceCount = std::size (startNotes);
// Eight set bits, 255. Tune, duration and volume carry this mask because a change of any of them
// alters every voice.
constexpr unsigned allVoices = (1 << voiceCount) - 1;

constexpr param::ParamDesc globalParams[]{
    { .names = "Tune",
      .map = param::TplLin{ -12, 12 },
      .unit = "semitones",
      .show = { "%+6.2f" },
      .groups = allVoices },
    { .names = "Duration\nDur",
      .map = param::GenLog{ .min = 0.01, .max = 100, .count = 8 },
      .unit = "s",
      .show = { "%7.2f" },
      .start = 1,
      .groups = allVoices },
    param::gain ("Volume\nVol", param::GenLog{ .min = 0.01, .max = 1, .count = 4 }, 1).in (allVoices),
    param::frequency ("Filter frequency\nFilter freq\nFlt freq\nFFreq\nFreq\nFF",
                      param::GenLog{ .min = 20, .max = 20480, .count = 10 }, 4000)
        .in (filterGroup),
    param::amount ("Filter resonance\nFilter reso\nflt reso\nFReso\nReso\nFR").in (filterGroup),
    param::amount ("Filter damping\nDamping\nFDamp\nDamp\nFD", 0.5).in (filterGroup),
};

constexpr param::ParamDesc voiceParams[]{
    param::choice ("Voice %d polarity\nV%d polarity\nV%d pol\nV%dP", "Off\nPos\nNeg"),
    { .names = "Voice %d note\nV%d note\nV%dN",
      .map = param::TplInt{ 12, 92 },
      .show = { "%.0f", Show::Preset::noteName } },
    { .names = "Voice %d finetune\nV%d finetune\nV%d ftune\nV%dFT",
      .map = param::TplLin{ -1, 1 },
      .unit = "cents",
      .show = { "%.0f", Show::Preset::percent } },
    { .names = "Voice %d duration multiplier\nVoice %d dur mult\nVoice %d dur\nV%d dur\nV%dD",
      .map = param::GenLog{ .min = 0.1, .max = 10, .count = 4 },
      .show = { "%6.3f" },
      .start = 1 },
    param::gain ("Voice %d gain\nV%d gain\nV%dG", param::GenLog{ .min = 0.1, .max = 10, .count = 4 }, 1),
};

constexpr auto params = []
{
    // Six global rows and 8 * 5 for the voices make 46. The number of global rows has to match
    // voicesParam, or all voice parameters would be off.
    std::array<param::ParamDesc, voicesParam + voiceCount * voiceParamCount> rows{};
    auto end = std::ranges::copy (globalParams, rows.begin()).out;
    for (int voice = 0; voice < voiceCount; ++voice)
        for (int i = 0; i < voiceParamCount; ++i)
        {
            // Copies the template, then fills in what sets this voice apart: the number for its
            // names, its group bit and its start values. Just the first voice is on at the start.
            auto& row = *end++ = voiceParams[i];
            row.number = voice;
            row.groups = voiceGroup << voice;
            if (i == noteParam)
                row.start = startNotes[voice];
            if (i == polarityParam)
                row.start = voice == 0 ? positive : off;
        }
    return rows;
}();

/** One string of the instrument: a comb filter that the input makes ring. */
class Voice
{
public:
    struct Settings
    {
        Polarity polarity;
        double note;     // counted like MIDI notes, with fractions
        double duration; // seconds until it has faded by 60 dB
        float gain;
    };

    void set_sample_freq (double sample_freq)
    {
        // The lowest frequency that update() lets through, so the two have to change together.
        constexpr double minFreq = 20;
        comb.set_sample_freq (sample_freq, minFreq);
        comb.loop().limiter.set_time (sample_freq, 0.03);
        comb.loop().limiter.set_level (0.125f);
    }

    // Tunes the comb at once but leaves the gains as targets for the next block. The input gain
    // falls as the feedback grows: 0.969 gives sqrt (1 - 0.939) = 0.247, which on the way from
    // 0.09375 to 1 is a gain of 0.32.
    void update (const Settings& settings)
    {
        if (settings.polarity == off) // fades out
        {
            // Frequency, feedback and input gain stay as they are, so the string keeps its sound
            // while it fades.
            output.end = 0;
            return;
        }

        // A negative feedback sounds an octave lower.
        const double octave = settings.polarity == negative ? 2 : 1;
        // Note 57 is 440 / 2 = 220 Hz. With negative feedback the wave repeats after two trips
        // round the loop, so the loop runs at 440 Hz for the same note. The limits hold for the
        // loop, which means that a negative voice sounds no higher than 1000 Hz.
        const double freq = std::clamp (octave * 440 * std::exp2 ((settings.note - 69) / 12), 20.0, 2000.0);
        // 60 dB is about a factor of 2^10, spread over duration * freq trips: 1 s at 220 Hz gives
        // 2^(-10 / 220) = 0.969. The cap holds the feedback at 2^-10 when the duration is shorter
        // than a single trip.
        const auto feedback = static_cast<float> (std::exp2 (-std::min (10.0, 10 / (settings.duration * freq))));
        comb.set_freq (freq);
        comb.set_feedback (settings.polarity == negative ? -feedback : feedback);

        // The longer it rings, the less it needs.
        input.end = std::lerp (0.09375f, 1.0f, std::sqrt (1 - feedback * feedback));
        output.end = settings.gain;
    }

    // Both filters sit inside the loop, so they act again on each trip and colour the sound more
    // the longer it rings.
    void set_filter (const dsp::iir::ZEq<float, 3>& resonance, const dsp::iir::ZEq<float, 2>& damping)
    {
        comb.loop().biquad.set_z_eq (resonance);
        comb.loop().onePole.set_z_eq (damping);
    }

    // Still true for the block in which the output glides to 0, so a fade is heard to its end.
    bool active() const { return output.start != 0 || output.end != 0; }

    /** Adds its sound to `dst`. */
    void process_block (Vf32 dst[], const Vf32 src[], int n)
    {
        // A buffer of its own, because all voices read the same `src` and `dst` already holds the
        // sound of others.
        Vf32 signal[piapi::maxBlock];
        dsp::mix::copy_1_1_vlrauto (signal, src, n, input);
        comb.process_block (signal, signal, n);
        dsp::mix::mix_1_1_vlrauto (dst, signal, n, output);
    }

    // Belongs after the block. Until the start of the output glide has caught up with its end, a
    // faded voice still counts as active.
    void arrive()
    {
        input.arrive();
        output.arrive();
    }

    void clear_buffers() { comb.clear_buffers(); }

private:
    dsp::iir::FilterComb<Vf32> comb;
    dsp::mix::Glide input, output; // gains
};

/** Eight strings tuned to notes. */
class HyperComb final : public piapi::LaneEffect
{
public:
    using LaneEffect::LaneEffect;

private:
    int do_reset() override
    {
        for (auto& voice : voices)
            voice.set_sample_freq (rate);
        return 0;
    }

    void update_param (unsigned groups) override
    {
        if (groups & filterGroup)
            updateFilter();
        for (int i = 0; i < voiceCount; ++i)
            if (groups & (voiceGroup << i))
                updateVoice (i);
    }

    void updateVoice (int index)
    {
        const int first = voicesParam + index * voiceParamCount;
        // The notes add up in semitones: 48 with a finetune of 0.5 and a tune of -12 is 36.5. The
        // durations multiply to 0.1 * 0.01 s at the least, so update() can divide by the result.
        voices[static_cast<std::size_t> (index)].update (
            { .polarity = value<Polarity> (first + polarityParam),
              .note =
                  value<double> (first + noteParam) + value<double> (first + finetuneParam) + value<double> (tuneParam),
              .duration = value<double> (first + voiceDurationParam) * value<double> (durationParam),
              .gain = value (first + gainParam) * value (volumeParam) });
    }

    void updateFilter()
    {
        const float resonance = value (resonanceParam), damping = value (dampingParam);
        const float k = dsp::iir::k_prewarp_fast (value (cutoffParam), rate);

        // Without resonance this is 1, and the peak filter is flat because its numerator and
        // denominator differ just by the gain. At the full setting it is 2^-2 = 0.25, which lifts
        // the cutoff to 4 times the level of the lows.
        const float width = std::exp2 (-2 * resonance * resonance);
        // The fourth power makes the lower half of the knob gentle: 0.5 leaves 0.9375 of the highs
        // on each trip, 1 leaves nothing of the very highest.
        const float treble = 1 - damping * damping * damping * damping;
        // Keeps the whole loop below unity.
        const float gain = std::min (1.0f, std::sqrt (width * std::sqrt (2 / (treble * treble + 1))));
        const auto peak = dsp::iir::bilinear2<float> ({ gain, gain, gain }, { 1, width, 1 }, k);
        const auto shelf = dsp::iir::bilinear1<float> ({ 1, treble }, { 1, 1 }, k);
        for (auto& voice : voices)
            voice.set_filter (peak, shelf);
    }

    void clear_buffers() override
    {
        for (auto& voice : voices)
            voice.clear_buffers();
    }

    void arrive() override
    {
        for (auto& voice : voices)
            voice.arrive();
    }

    void processLanes (Vf32 signal[], int n) override
    {
        Vf32 input[piapi::maxBlock];
        // The voices add to `signal`, so the input moves aside before that is cleared. With no
        // active voice the output is silence.
        std::copy_n (signal, n, input);
        std::fill_n (signal, n, Vf32{});
        for (auto& voice : voices)
            if (voice.active())
                voice.process_block (signal, input, n);
    }

    std::array<Voice, voiceCount> voices;
};

} // namespace

extern const piapi::PluginDesc desc{ "hypercomb", "Hypercomb\nHComb", params, piapi::create<HyperComb> };

} // namespace afx::pi::hcomb
