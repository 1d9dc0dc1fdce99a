/*
 * Tilts the balance of lows and highs and lifts the middle with one second-order filter that runs
 * on all lanes at once. update_param() turns the three knobs into an analogue transfer function
 * and carries it over to the sample rate, and processLanes() then filters the signal in place.
 */
#include "dsp/afx/pi/param/Rows.h"
#include "dsp/afx/piapi/LaneEffect.h"
#include "dsp/iir/Biquad.h"

namespace afx::pi::dtone1
{
namespace
{

using core::Vf32;

enum Param
{
    toneParam,
    midBoostParam,
    midFreqParam
};

constexpr param::ParamDesc params[]{
    param::amount ("Tone", 0.5).ramped(),
    param::balance ("Mid Boost\nMid").ramped(),
    param::frequency ("Mid Frequency\nMid Freq\nMidF", param::MapLog{ 300, 1200 }, 530, "%4.0f").ramped(),
};

/** The tone control of a fuzz pedal, transformed from its analogue circuit. */
class DistTone final : public piapi::LaneEffect
{
public:
    using LaneEffect::LaneEffect;

private:
    void update_param (unsigned) override
    {
        const auto tone = value (toneParam);
        const auto boost = value (midBoostParam);

        // The products of the circuit's parts. Treble is the tapered position of the tone knob.
        const float treble = (1.48f - 0.48f * tone) * tone;
        // Acts twice below: a higher value raises the middle term of the numerator and lowers that
        // of the denominator, so both push up the band around the mid frequency.
        const float mid = 0.4f + 0.6f * boost;
        // A tone of 0.5 gives a treble of (1.48 - 0.24) * 0.5 = 0.62, which is nearly level: 28800
        // / 33600 = 0.86 for the lows and 708.7 / 819.3 = 0.87 for the highs.
        filter.set_z_eq (
            dsp::iir::bilinear2<float> ({ 40000 * (1 - treble) + 13600,
                                          1026.08f * (1 - treble) + 4598.7041f * (2 * mid + 1), 1143.01575f * treble },
                                        { 33600, 12645.5459f * (1 - 0.5f * mid), 819.2734375f },
                                        dsp::iir::k_prewarp_fast (value (midFreqParam), rate)));
    }

    void clear_buffers() override { filter.clear_buffers(); }

    void processLanes (Vf32 signal[], int n) override { filter.process_block (signal, signal, n); }

    dsp::iir::Biquad<Vf32> filter;
};

} // namespace

extern const piapi::PluginDesc desc{ "dtone1", "Distortion Tone Stage\nDistortion Tone\nDist Tone", params,
                                     piapi::create<DistTone> };

} // namespace afx::pi::dtone1
