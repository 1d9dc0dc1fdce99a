/*
 * Shifts frequencies by single-sideband modulation. A phase network for each channel makes two
 * copies of the sound a quarter of a cycle apart; multiplied by the cosine and sine of an
 * oscillator and added, they leave one sideband while the other cancels. A high-pass filter goes
 * first, and the oscillator's phase is carried from block to block.
 */
#include "dsp/afx/pi/param/Rows.h"
#include "dsp/afx/piapi/LaneEffect.h"
#include "dsp/core/Phasor.h"
#include "dsp/halfband/PhaseHalfPi.h"
#include "dsp/iir/Bilinear.h"
#include "dsp/iir/Butterworth.h"

namespace afx::pi::freqsh
{
namespace
{

using core::Vf32;
using std::numbers::pi;

constexpr param::ParamDesc params[]{
    param::frequency ("Frequency\nFreq", param::TplLin{ -2500, 2500 }, 0, "%+7.1f").ramped(),
};

constexpr std::size_t coefCount = 8;
constexpr double transition = 0.001;

/** Moves every part of the sound by the same number of hertz. */
class FrequencyShifter final : public piapi::LaneEffect
{
public:
    using LaneEffect::LaneEffect;

private:
    int do_reset() override
    {
        // How late the quadrature pair is at 1 kHz.
        std::array<double, coefCount> coefs;
        halfband::HalfBandDesigner::compute_coefs_spec_order_tbw (coefs, transition);
        // The all-pass sections work on every second sample, so the angle is twice that of 1 kHz.
        // The loop then adds the group delays of the sections with even numbers. It relies on the
        // coefficient count and transition that the networks are built with.
        const double angle = 4 * pi * 1000 / rate;
        double delay = 2;
        for (std::size_t i = 0; i < coefCount; i += 2)
            delay += 2 * (1 - coefs[i] * coefs[i]) / (1 - 2 * coefs[i] * std::cos (angle) + coefs[i] * coefs[i]);
        return static_cast<int> (std::nearbyint (delay));
    }

    void update_param (unsigned) override
    {
        const double shift = value<double> (0);
        // Just the step changes and the phase stays, so the oscillator runs on without a jump. A
        // negative shift turns it backwards.
        step = 2 * pi * shift / rate;

        // What a shift downwards would carry below 0 Hz comes back as a mirror image.
        constexpr double lowestHz = 20;
        // A shift of -500 Hz cuts below 500 Hz, one of +500 Hz just below 20 Hz.
        highPass.set_freq (dsp::iir::k_prewarp (std::max (lowestHz, -shift), rate));
    }

    void clear_buffers() override
    {
        highPass.clear_buffers();
        for (auto& network : quadrature)
            network.clear_buffers();
        phase = 0;
    }

    void processLanes (Vf32 signal[], int n) override
    {
        highPass.process_block (signal, signal, n);

        core::Phasor oscillator (phase, step);
        for (int i = 0; i < n; ++i, oscillator.advance())
        {
            float ahead[2], behind[2];
            for (std::size_t c = 0; c < quadrature.size(); ++c)
                quadrature[c].process_sample (ahead[c], behind[c], signal[i][c]);
            // With behind = sin (a) and ahead = cos (a) this is sin (a) * cos (b) + cos (a) * sin
            // (b) = sin (a + b), so the frequencies add up.
            signal[i] =
                Vf32{ behind[0], behind[1] } * oscillator.cosine() + Vf32{ ahead[0], ahead[1] } * oscillator.sine();
        }
        // Stays within -pi to pi, so the phase keeps its precision however long the sound runs.
        // From 0, 64 samples at 1000 Hz and 44.1 kHz make 9.12 - 6.28 = 2.84.
        phase = std::remainder (phase + step * n, 2 * pi);
    }

    double phase = 0, step = 0; // of the oscillator, in radians
    dsp::iir::Butterworth<Vf32, dsp::iir::Pass::high> highPass;
    std::array<halfband::PhaseHalfPi<coefCount>, 2> quadrature{ halfband::PhaseHalfPi<coefCount> (transition),
                                                                halfband::PhaseHalfPi<coefCount> (transition) };
};

} // namespace

extern const piapi::PluginDesc desc{ "freqshift1", "Frequency Shifter\nFreq Shift\nFShift", params,
                                     piapi::create<FrequencyShifter> };

} // namespace afx::pi::freqsh
