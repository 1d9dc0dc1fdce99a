#include "dsp/afx/pi/param/Rows.h"
#include "dsp/afx/piapi/PluginInterface.h"
#include "dsp/core/FastMath.h"
#include "dsp/iir/Biquad.h"
#include "dsp/mix/Mix.h"

#include <cmath>
#include <limits>

namespace afx::pi::cpx
{
namespace
{

using Show = param::HelperDispNum;

enum Param
{
    ratioHighParam,
    ratioLowParam,
    thresholdParam,
    attackParam,
    releaseParam,
    gainParam,
    kneeParam
};

enum Group : unsigned
{
    timeGroup = 1,
    curveGroup = 2
};

// Levels count octaves of amplitude: one is 6 dB.
constexpr param::ParamDesc params[]{
    { .names = "RH\nRHi\nR.High\nRatio High\nRatio above threshold",
      .map = param::MapRatio{},
      .show = { "%.1f", Show::Preset::inverseRatio },
      .start = 1,
      .groups = curveGroup },
    { .names = "RL\nRLo\nR.Low\nRatio Low\nRatio below threshold",
      .map = param::MapRatio{},
      .show = { "%.1f", Show::Preset::inverseRatio },
      .start = 1,
      .groups = curveGroup },
    { .names = "Th\nThr\nThres\nThreshold",
      .map = param::TplLin{ -14, 2 },
      .unit = "dB",
      .show = { "%+5.1f", Show::Preset::log2Decibels },
      .start = -2,
      .groups = curveGroup },
    param::duration ("A\nAtk\nAttack\nAttack Time", param::MapLog{ 0.0001, 0.1 }, 0.0001).in (timeGroup),
    param::duration ("R\nRls\nRelease\nRelease Time", param::MapLog{ 0.001, 1 }, 0.15, "%4.1f").in (timeGroup),
    { .names = "G\nGain\nMakeup gain",
      .map = param::TplLin{ -8, 8 },
      .unit = "dB",
      .show = { "%+5.1f", Show::Preset::log2Decibels },
      .groups = curveGroup },
    { .names = "KS\nKnSh\nKnee S\nKnee shape",
      .map = param::TplLin{ 0, 4 },
      .unit = "dB",
      .show = { "%4.1f", Show::Preset::log2Decibels },
      .groups = curveGroup },
};

/** The gain for a level, both as octaves of amplitude: one slope above the threshold, one below, a parabola between. */
struct Curve
{
    bool operator== (const Curve&) const = default;

    float operator() (float level) const
    {
        constexpr float silence = -14, fadeIn = 0.25f; // quiet sounds are left alone, over four octaves

        const float n = level - threshold;
        const float bent = (knee2 * n + knee1) * n + knee0;
        const float straight = n < 0 ? slopeLow * n : slopeHigh * n;
        const float change = std::clamp ((std::abs (n) < kneeWidth ? bent : straight) - n, -16.0f, 8.0f);
        return makeup + std::clamp ((level - silence) * fadeIn, 0.0f, 1.0f) * change;
    }

    float threshold = 0, makeup = 0;
    float slopeHigh = 1, slopeLow = 1;
    float knee0 = 0, knee1 = 0, knee2 = 0;
    float kneeWidth = 0; // to each side of the threshold
};

/** Compresses or expands above and below a threshold. One gain for all channels. */
class Compex final : public piapi::PluginInterface
{
public:
    using PluginInterface::PluginInterface;

private:
    void update_param (unsigned groups) override
    {
        if (groups & timeGroup)
        {
            const float attackTime = value (attackParam), releaseTime = value (releaseParam);
            attack = followerCoef (attackTime);
            release = followerCoef (releaseTime);

            // In double precision: at 10 Hz the coefficients of a float section are off by more than its gain.
            const float cutoffHz = std::clamp (1 / std::min (attackTime, releaseTime), 1.0f, 2000.0f);
            const auto lowPass =
                dsp::iir::bilinear2<double> ({ 1, 0, 0 }, { 1, 1.85, 1 }, dsp::iir::k_prewarp_fast (cutoffHz, rate));
            for (auto& section : smoothing)
                section.set_z_eq (lowPass);
        }
        if (groups & curveGroup)
        {
            constexpr float lowThreshold = -4; // below it the lost level is made up for

            curve.slopeHigh = value (ratioHighParam);
            curve.slopeLow = value (ratioLowParam);
            curve.threshold = value (thresholdParam);
            curve.kneeWidth = std::max (0.01f, value (kneeParam)) * 0.5f;
            curve.knee2 = (curve.slopeHigh - curve.slopeLow) / (4 * curve.kneeWidth);
            curve.knee1 = (curve.slopeHigh + curve.slopeLow) / 2;
            curve.knee0 = (curve.slopeHigh - curve.slopeLow) * curve.kneeWidth / 4;
            curve.makeup = value (gainParam) - (1 - curve.slopeHigh) * std::min (0.0f, curve.threshold - lowThreshold);
        }
    }

    float followerCoef (float seconds) const
    {
        const float samples = seconds * static_cast<float> (rate);
        return samples > 1 ? 1 - core::fastExp2 (-std::numbers::ln2_v<float> / samples) : 1;
    }

    void clear_buffers() override
    {
        envelope = 0;
        for (auto& section : smoothing)
            section.clear_buffers();
    }

    void arrive() override { lastCurve = curve; }

    void do_process_block (const piapi::ProcInfo& info) override
    {
        const int n = info.nbr_spl;
        float gains[piapi::maxBlock];

        measure (gains, info);
        for (int i = 0; i < n; ++i)
            gains[i] = 0.5f * core::fastLog2 (gains[i] > 0 ? gains[i] : 1e-8f); // half: of a power
        if (lastCurve == curve)
            for (int i = 0; i < n; ++i)
                gains[i] = core::fastExp2 (curve (gains[i]));
        else
            dsp::mix::ramp (n, { 0, 1 },
                            [&] (int i, float position) {
                                gains[i] =
                                    core::fastExp2 (std::lerp (lastCurve (gains[i]), curve (gains[i]), position));
                            });

        for (std::size_t c = 0; c < info.channelCount(); ++c)
            for (int i = 0; i < n; ++i)
                info.dst_arr[c][i] = info.src_arr[c][i] * gains[i];
    }

    /** The smoothed power of all inputs. */
    void measure (float power[], const piapi::ProcInfo& info)
    {
        constexpr float floor = 1e-30f; // above the denormal numbers

        const int n = info.nbr_spl;
        const auto [left, right] = info.stereoInput();
        for (int i = 0; i < n; ++i)
        {
            const float sum = (left[i] * left[i] + floor + right[i] * right[i]) * 0.5f;
            power[i] = sum <= std::numeric_limits<float>::max() ? sum : 0; // one NaN would stay for ever
        }

        auto sections = smoothing;
        float e = envelope;
        for (int i = 0; i < n; ++i)
        {
            e += (power[i] - e) * (power[i] > e ? attack : release);
            double smooth = e;
            for (auto& section : sections)
                smooth = section.process_sample (smooth);
            power[i] = static_cast<float> (smooth);
        }
        envelope = e;
        smoothing = sections;
    }

    float attack = 1, release = 1; // share of the way that the envelope goes in one sample
    float envelope = 0;
    std::array<dsp::iir::Biquad<double>, 4> smoothing;
    Curve curve, lastCurve; // a new one takes over during a block
};

} // namespace

extern const piapi::PluginDesc desc{ "compex", "CompEx", params, piapi::create<Compex> };

} // namespace afx::pi::cpx
