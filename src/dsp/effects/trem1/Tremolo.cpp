/*
 * Multiplies the sound by a gain that a slow wave moves. Once per block the phase advances,
 * valueAt turns it into a wave value, and the curve turns that into the gain at the block's end,
 * to which the sound glides. The channels share the phase and the gain. arrive has to follow each
 * block, or the next glide would start from an old gain.
 */
#include "dsp/afx/pi/cdsp/Tremolo.h"

#include "dsp/afx/pi/param/Rows.h"
#include "dsp/afx/piapi/PluginInterface.h"
#include "dsp/core/FastMath.h"
#include "dsp/mix/Glide.h"
#include "dsp/mix/Mix.h"

namespace afx::pi::trem1
{
namespace
{

enum Param
{
    speedParam,
    amountParam,
    waveformParam,
    saturationParam,
    biasParam
};

enum Group : unsigned
{
    rateGroup = 1,
    gainGroup = 2
};

constexpr param::ParamDesc params[]{
    cdsp::tremoloSpeed (6.4).in (rateGroup),
    cdsp::tremoloAmount (0.30996892613153026).in (gainGroup), // at a normalised 0.31
    param::choice ("Waveform\nWF", "Sine\nSquare\nTriangle\nSaw Up\nSaw Down").in (rateGroup),
    cdsp::tremoloSaturation.in (gainGroup),
    cdsp::tremoloBias.in (gainGroup),
};

// Numbered like the waveform choices, whose value is converted to this type.
enum class Wave
{
    sine,
    square,
    triangle,
    sawUp,
    sawDown
};

/** All waves go with a sine that rises from 0 at phase 0. The phase lies between -0.5 and 0.5. */
float valueAt (Wave wave, float phase)
{
    switch (wave)
    {
        // A negative phase moves up by a whole cycle: -0.25 becomes 0.75, the same point of the
        // wave.
        case Wave::sine: return core::fastSine (phase + (phase < 0 ? 1.0f : 0.0f));
        case Wave::square: return phase < 0 ? -1.0f : 1.0f;
        // Phase 0.25 gives 1 - 4 * 0 = 1 and phase -0.25 gives 1 - 4 * 0.5 = -1, with straight
        // lines between.
        case Wave::triangle: return 1 - 4 * std::abs (0.5f - std::abs (phase + 0.25f));
        case Wave::sawUp: return 2 * phase;
        case Wave::sawDown: return -2 * phase;
    }
    return 0;
}

/** Moves the volume up and down. */
class Tremolo final : public piapi::PluginInterface
{
public:
    using PluginInterface::PluginInterface;

private:
    void update_param (unsigned groups) override
    {
        if (groups & rateGroup)
        {
            step = value<double> (speedParam) / rate;
            wave = value<Wave> (waveformParam);
        }
        if (groups & gainGroup)
            curve = { .amount = value (amountParam), .bias = value (biasParam), .saturation = value (saturationParam) };
    }

    void clear_buffers() override
    {
        phase = 0;
        // Matches the phase just set, so that arrive can start the sound there without a glide.
        gain.end = curve (valueAt (wave, 0));
    }

    void arrive() override { gain.arrive(); }

    void do_process_block (const piapi::ProcInfo& info) override
    {
        phase += info.nbr_spl * step;
        // Wraps into the range that valueAt needs: 0.52 becomes 0.52 - floor (1.02) = -0.48. This
        // also holds when a block spans more than a cycle.
        phase -= std::floor (phase + 0.5);
        gain.end = curve (valueAt (wave, static_cast<float> (phase)));

        for (std::size_t c = 0; c < info.channelCount(); ++c)
            dsp::mix::copy_1_1_vlrauto (info.dst_arr[c], info.src_arr[c], info.nbr_spl, gain);
    }

    double phase = 0, step = 0; // in cycles
    Wave wave = Wave::sine;
    cdsp::TremoloCurve curve;
    dsp::mix::Glide gain;
};

} // namespace

extern const piapi::PluginDesc desc{ "tremolo1", "Tremolo", params, piapi::create<Tremolo> };

} // namespace afx::pi::trem1
