/*
 * Runs a sound through two or three peak filters in series, tuned to the formants of a vowel. When
 * parameters change, update_param finds the place between two neighbours in the vowel sequence,
 * mixes their table frequencies, transposes them and computes all filter coefficients and a gain
 * that evens out the loudness. Processing then only applies these, one block at a time and in
 * place, with each channel in a lane of its own.
 */
#include "dsp/afx/pi/cdsp/FadedChange.h"
#include "dsp/afx/pi/param/Rows.h"
#include "dsp/afx/piapi/LaneEffect.h"
#include "dsp/core/EachSample.h"
#include "dsp/mix/Mix.h"

#include <cmath>
#include <numbers>

namespace afx::pi::colorme
{
namespace
{

using core::Vf32;

// A larger maxFormants needs another column in formantTable, a larger maxVowels another type and
// set at the end of params.
constexpr int maxFormants = 3, maxVowels = 4;

// In the order of the rows in params, which these values index.
enum Param
{
    morphParam,
    resonanceParam,
    selectivityParam,
    transposeParam,
    formantCountParam,
    vowelCountParam,
    firstVowelParam // a type and a set for each vowel
};

constexpr param::ParamDesc vowelType (int number)
{
    return param::choice ("Vowel %d type\nV %d type\nV%dT", "i\né\nè\na\nu\neu\nœ\nou\nau\no", number - 1.0)
        .numbered (number);
}

constexpr param::ParamDesc vowelSet (int number)
{
    return param::choice ("Vowel %d set\nV %d set\nV%dS", "Tarn\nQuiv\nOmby").numbered (number);
}

constexpr param::ParamDesc params[]{
    param::amount ("Vowel morphing\nMorphing\nMorph\nMor").ramped(),
    param::gain ("Formant resonance\nFormant reso\nReso\nRes", param::MapLog{ 1, 100 }, 10).ramped(),
    { .names = "Formant selectivity\nFormant Q\nQ",
      .map = param::MapLog{ 1, 100 },
      .show = { "%5.1f" },
      .start = 10,
      .rampTime = 0.01 },
    { .names = "Formant transpose\nFormant transp\nTranspose\nTransp\nTrn",
      .map = param::TplLin{ -12, 12 },
      .unit = "semitones",
      .show = { "%+5.1f" },
      .rampTime = 0.01 },
    param::count ("Number of formants\nN formants\nFormants\nFrm", param::TplInt{ 2, maxFormants }, maxFormants),
    param::count ("Number of vowels\nN vowels\nVowels\nVow", param::TplInt{ 2, maxVowels }, 2),
    vowelType (1),
    vowelSet (1),
    vowelType (2),
    vowelSet (2),
    vowelType (3),
    vowelSet (3),
    vowelType (4),
    vowelSet (4),
};

/** Formants in Hz, for each set and vowel in the order of their names. */
constexpr float formantTable[3][10][maxFormants]{
    {
        { 306, 2456, 3389 },
        { 417, 2351, 3128 },
        { 660, 2080, 2954 },
        { 788, 1503, 2737 },
        { 305, 2046, 2535 },
        { 469, 1605, 2581 },
        { 647, 1690, 2753 },
        { 311, 804, 2485 },
        { 461, 855, 2756 },
        { 634, 1180, 2690 },
    },
    {
        { 275, 2585, 3815 },
        { 405, 2553, 3346 },
        { 614, 2306, 3137 },
        { 830, 1438, 2900 },
        { 276, 2091, 2579 },
        { 409, 1599, 2703 },
        { 599, 1678, 2843 },
        { 291, 779, 2648 },
        { 415, 842, 2862 },
        { 595, 1144, 2907 },
    },
    {
        { 348, 2365, 3130 },
        { 423, 2176, 2860 },
        { 526, 2016, 2800 },
        { 685, 1677, 2735 },
        { 371, 2063, 2745 },
        { 420, 1693, 2687 },
        { 436, 1643, 2715 },
        { 404, 1153, 2742 },
        { 438, 1140, 2790 },
        { 528, 1347, 2743 },
    },
};

/** A state-variable filter with trapezoidal integrators that lifts one frequency. */
class PeakFilter
{
public:
    /** `x` is the frequency over the sample rate, `gain` the linear gain at the peak. */
    void set (double x, double q, double gain)
    {
        // Half the angular frequency. The limit stays below half the sample rate, from where s2
        // would be zero or negative and the filter no longer stable.
        const double w = std::numbers::pi * std::min (x, 0.49);
        const double k = 1 / q;
        const double s1 = std::sin (w), s2 = std::sin (2 * w);
        // The usual coefficients for g = tan (w), with numerator and denominator multiplied by 2
        // cos² (w). That leaves only sines, and no tangent that grows without bound near half the
        // sample rate.
        const double scale = 1 / (2 + k * s2);
        g0 = static_cast<float> (s2 * scale);
        // One less than the usual coefficient, because process_sample computes how far a state
        // moves, not where it arrives.
        g1 = static_cast<float> ((-2 * s1 * s1 - k * s2) * scale);
        g2 = static_cast<float> (2 * s1 * s1 * scale);
        // The band-pass output peaks at q times the input. Times k that is 1, so input plus band
        // adds up to 1 + (gain - 1) = gain at the peak. A gain of 1 changes nothing.
        mix = static_cast<float> ((gain - 1) * k);
    }

    void process_block (Vf32 buf[], int n)
    {
        core::eachSample (*this, buf, buf, n, [] (PeakFilter& f, Vf32 x) { return f.process_sample (x); });
    }

    void clear_buffers() { ic1 = ic2 = Vf32{}; }

private:
    Vf32 process_sample (Vf32 x)
    {
        const Vf32 t0 = x - ic2;
        const Vf32 t1 = g1 * ic1 + g0 * t0;
        // Needs ic1 as the previous sample left it, so both states move only after t1, t2 and the
        // output are known.
        const Vf32 t2 = g0 * ic1 + g2 * t0;
        const Vf32 y = x + mix * (ic1 + t1);
        // The trapezoidal rule: t1 leads to the middle of the step, twice as much to its end.
        ic1 += 2 * t1;
        ic2 += 2 * t2;
        return y;
    }

    float g0 = 0, g1 = 0, g2 = 0, mix = 0;
    Vf32 ic1{}, ic2{};
};

/** The resonances of a mouth. */
struct Formants
{
    void process_block (Vf32 buf[], int n)
    {
        // In series: each filter works on what the one before left in the buffer. Those from count
        // on stand still and keep their state.
        for (int i = 0; i < count; ++i)
            filters[static_cast<std::size_t> (i)].process_block (buf, n);
        dsp::mix::scale_1_v (buf, n, outputGain);
    }

    void clear_buffers()
    {
        // Also the filters not in use, or old sound would ring out of them once count rises.
        for (auto& filter : filters)
            filter.clear_buffers();
    }

    int count = 0;
    // 1 at a resonance of 1, where the filters pass the sound unchanged; 910 / 2881, about 0.32,
    // when resonance and selectivity are both 10.
    float outputGain = 1;
    std::array<PeakFilter, maxFormants> filters;
};

/** Colours a sound with the formants of a vowel that glides through a sequence of up to four. */
class ColorMe final : public piapi::LaneEffect
{
public:
    using LaneEffect::LaneEffect;

private:
    void update_param (unsigned) override
    {
        const double gain = value<double> (resonanceParam);
        const double q = value<double> (selectivityParam);
        const double ratio = std::exp2 (value<double> (transposeParam) / 12);
        // Count, gain and every filter are set below, so no earlier setting lives on in it.
        auto& mouth = formants.change();
        mouth.count = value<int> (formantCountParam);

        // Four vowels and a morph of 0.5 give 3 * 0.5 = 1.5: halfway from the second vowel to the
        // third.
        const double position = (value<int> (vowelCountParam) - 1) * value<double> (morphParam);
        const int lower = static_cast<int> (position);
        const auto& from = vowel (lower);
        // With four vowels and a morph of 1, lower is already the last one and has no successor.
        // Its share is 0 then, so any valid vowel will do.
        const auto& to = vowel (std::min (lower + 1, maxVowels - 1));
        for (std::size_t i = 0; i < mouth.filters.size(); ++i)
            mouth.filters[i].set (std::lerp (from[i], to[i], position - lower) * ratio / rate, q, gain);

        // Keeps the loudness about the same.
        mouth.outputGain = static_cast<float> ((gain * q - q + 1) * gain / ((3 * gain + 2) * (gain - 1) * gain + 1));
    }

    const float (&vowel (int number) const)[maxFormants]
    {
        // `number` counts from 0. Type and set alternate, so the third vowel has its type 4 places
        // after firstVowelParam and its set 5 after.
        const int index = firstVowelParam + 2 * number;
        return formantTable[value<int> (index + 1)][value<int> (index)];
    }

    void clear_buffers() override { formants.clear_buffers(); }

    void processLanes (Vf32 signal[], int n) override { formants.process_block (signal, n); }

    cdsp::FadedChange<Formants> formants;
};

} // namespace

// Without extern a constant would be visible in this file alone, and a declaration elsewhere could
// not link to it.
extern const piapi::PluginDesc desc{ "colorme", "Color Me\nColorMe\nColMe", params, piapi::create<ColorMe> };

} // namespace afx::pi::colorme
