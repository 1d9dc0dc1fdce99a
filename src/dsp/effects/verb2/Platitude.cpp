/*
 * Mixes the dry sound with early echoes and a reverb tail, then filters the lowest frequencies out
 * of the sum. update_param hands each group of settings to the part it concerns: the levels, the
 * echoes or the plate. In do_process_block the channels go through their EarlyRef, which yields
 * the predelayed sound and the echoes; both together feed the plate, whose output is the tail.
 * do_reset has to give these parts the sample rate first. A flush waits in mustFlush until the
 * next block, which fades the tail out and empties the tank.
 */
#include "dsp/afx/pi/param/Rows.h"
#include "dsp/afx/piapi/PluginInterface.h"
#include "dsp/effects/verb2/EarlyRef.h"
#include "dsp/effects/verb2/ReverbPlate.h"
#include "dsp/iir/StateVariable.h"
#include "dsp/mix/Lanes.h"
#include "dsp/mix/Mix.h"

#include <utility>

namespace afx::pi::verb2
{
namespace
{

using core::Vf32;
using param::Curve;
using Show = param::HelperDispNum;

// In the order of the rows in params, which the values index.
enum Param
{
    dryParam,
    earlyParam,
    diffuseParam,
    predelayParam,
    tapsParam,
    durationParam,
    earlyDecayParam,
    stereoParam,
    inputLowCutParam,
    inputHighCutParam,
    inputDiffusionParam,
    decayParam,
    sizeParam,
    pitchParam,
    pitchModeParam,
    tankLowCutParam,
    tankHighCutParam,
    tankDiffusionParam,
    freezeParam,
    flushParam
};

// Separate bits, so that one call can carry several: 6 renews the echoes and the input settings
// and leaves the rest alone.
enum Group : unsigned
{
    levelGroup = 1,
    earlyGroup = 2,
    inputGroup = 4,
    tankGroup = 8,
    decayGroup = 16,
    sizeGroup = 32,
    pitchGroup = 64,
    switchGroup = 128
};

constexpr param::ParamDesc level (std::string_view names, double max, double start)
{
    return param::gain (names, param::MapPiecewiseLinLog{ 0, { { 0.2, 0.01 * max }, { 1, max, Curve::logarithmic } } },
                        start)
        .ramped()
        .in (levelGroup);
}

// Ten octaves, one for each tenth of the range: the middle is 20 * 2^5 = 640 Hz.
constexpr param::MapLog inputCuts{ 20, 20480 };
// Squeezes the ends: the first tenth of the range covers 4 octaves and the last one 2, while from
// 40 to 10240 Hz each tenth covers one.
constexpr param::MapPiecewiseLinLog tankCuts{
    2.5, { { 0.1, 40, Curve::logarithmic }, { 0.9, 10240, Curve::logarithmic }, { 1, 40960, Curve::logarithmic } }
};

// The limits of predelay, tap count and duration come from EarlyRef, which sizes its memory by
// them. The pitch spends the middle half of its range on -50 to 50 cents, which makes small shifts
// easy to set, and the outer quarters on the way to an octave.
constexpr param::ParamDesc params[]{
    level ("Dry level\nDry lvl\nDry", 1, 1),
    level ("Early reflection level\nEarly ref level\nEarly ref lvl\nEarly lvl\nER lvl\nERl", 10, 0.31622776601683794),
    level ("Diffuse field level\nDiffuse fld level\nDiffuse fld lvl\nDiffuse lvl\nDiffuse\nDif", 10, 0.1),
    param::duration ("Predelay time\nPredelay T\nPredelay\nPredly\nPdl",
                     param::GenLog{ .min = 0, .max = EarlyRef::maxPredelay, .count = 8 }, 0.025)
        .in (earlyGroup),
    param::count ("Number of taps\nNbr taps\nER taps\nETp", param::TplInt{ 0, EarlyRef::maxTaps }, 16).in (earlyGroup),
    param::duration ("Early reflection duration\nEarly ref duration\nEarly ref dur\nER dur\nEDu",
                     param::GenLog{ .min = 0.001, .max = EarlyRef::maxDuration, .count = 8 }, 0.25)
        .in (earlyGroup),
    param::gain ("Early reflection decay\nEarly ref decay\nER decay\nER dcy\nEDc",
                 param::GenLog{ .min = 0.01, .max = 1, .count = 8 }, 0.1)
        .in (earlyGroup),
    param::amount ("Early reflection stereo depth\nEarly ref stereo\nER stereo\nER st\nESt", 1).in (earlyGroup),
    param::frequency ("Input low-cut frequency\nInput LC freq\nIn LC freq\nInLCFrq\nILF", inputCuts, 80)
        .in (inputGroup),
    param::frequency ("Input high-cut frequency\nInput HC freq\nIn HC freq\nInHCFrq\nIHF", inputCuts, 20480)
        .in (inputGroup),
    param::amount ("Input diffusion\nInput diff\nIn diff\nIDf", 1).in (inputGroup),
    { .names = "Decay coefficient\nDecay coef\nDecay\nDcy",
      .map = param::MapSat{ 1 },
      .show = { "%5.1f", Show::Preset::percent },
      .start = 0.5,
      .groups = decayGroup },
    param::percentage ("Room size\nSize\nSz",
                       param::MapPiecewiseLinLog{ 0.00390625, { { 0.75, 1, Curve::logarithmic }, { 1, 4 } } }, 1)
        .in (sizeGroup),
    { .names = "Pitch shift\nPitch\nPtS",
      .map = param::MapPiecewiseLinLog{ -1200,
                                        { { 0.15, -250 },
                                          { 0.2, -100 },
                                          { 0.25, -50 },
                                          { 0.75, 50 },
                                          { 0.8, 100 },
                                          { 0.85, 250 },
                                          { 1, 1200 } } },
      .unit = "cents",
      .show = { "%+5.0f" },
      .groups = pitchGroup },
    param::choice ("Pitch shift mode\nPitch mode\nPitchM\nPSM", "Single\nMulti", 1).in (pitchGroup),
    param::frequency ("Tank low-cut frequency\nTank LC freq\nTnk LC freq\nTkLCFrq\nTLF", tankCuts, 2.5).in (tankGroup),
    param::frequency ("Tank high-cut frequency\nTank HC freq\nTnk HC freq\nTkHCFrq\nTHF", tankCuts, 40960)
        .in (tankGroup),
    param::amount ("Tank diffusion\nTank diff\nTk diff\nTDf", 1).in (tankGroup),
    param::choice ("Freeze\nFrz", "Off\nOn").in (switchGroup),
    param::choice ("Flush\nFlu", "Off\nOn").in (switchGroup),
};

/** A plate reverb: a few early reflections, then a dense tail that can be frozen and shifted in pitch. */
class Platitude final : public piapi::PluginInterface
{
public:
    using PluginInterface::PluginInterface;

private:
    int do_reset() override
    {
        for (auto& early : reflections)
            early.set_sample_freq (rate);
        plate.set_sample_freq (rate);

        // Far enough below hearing to leave the bass alone. The filter depends on nothing but the
        // sample rate, so it's set here and not in update_param.
        constexpr double lowestHz = 5, damping = 2 * std::numbers::sqrt2;
        highPass.set (dsp::iir::k_prewarp (lowestHz, rate), static_cast<float> (damping));
        return 0;
    }

    void update_param (unsigned groups) override
    {
        if (groups & levelGroup)
        {
            dryLevel.end = value (dryParam);
            earlyLevel.end = value (earlyParam);
            // Kept apart from the glide, because do_process_block chooses the glide's end anew for
            // each block and a flush needs 0 there.
            diffuseLevel = value (diffuseParam);
        }
        if (groups & earlyGroup)
            updateReflections();
        if (groups & inputGroup)
            plate.set_output (value<double> (inputLowCutParam), value<double> (inputHighCutParam),
                              value (inputDiffusionParam));
        if (groups & tankGroup)
            plate.set_tank (value<double> (tankLowCutParam), value<double> (tankHighCutParam),
                            value (tankDiffusionParam));
        if (groups & decayGroup)
            plate.set_decay (value (decayParam));
        if (groups & sizeGroup)
            plate.set_room_size (value<double> (sizeParam));
        // Cents become octaves: 1200 gives 1 and -600 gives -0.5.
        if (groups & pitchGroup)
            plate.set_pitch_shift (value<double> (pitchParam) / 1200, value<bool> (pitchModeParam)
                                                                          ? ReverbPlate::Shift::multi
                                                                          : ReverbPlate::Shift::single);
        if (groups & switchGroup)
        {
            plate.set_freeze (value<bool> (freezeParam));
            // Only the step from off to on asks for a flush, so a switch that stays on empties the
            // tank once. The request survives further updates until a block serves it, even if the
            // switch goes off again.
            const bool wasOn = std::exchange (isFlushOn, value<bool> (flushParam));
            mustFlush |= isFlushOn && ! wasOn;
        }
    }

    void updateReflections()
    {
        // The same variant repeats its random draws, so a new duration or decay reshapes the known
        // pattern instead of replacing it with an unrelated one.
        const auto generate = [&] (unsigned variant)
        {
            return EarlyRef::Taps::generate (variant, value<int> (tapsParam), value<double> (durationParam) * rate,
                                             value<double> (earlyDecayParam));
        };

        const auto left = generate (0);
        auto right = generate (1);
        // Stereo 1 gives a part of 0, and the right side keeps its own echoes; stereo 0 gives 1
        // and makes both sides equal. The taps pair up because both sides were drawn with the same
        // count.
        right.approach (left, static_cast<float> (1 - value<double> (stereoParam)));
        // The default of 0.025 s is 1200 samples at 48000 Hz.
        const int predelay = static_cast<int> (std::nearbyint (value<double> (predelayParam) * rate));
        reflections[0].set_taps (left, predelay);
        reflections[1].set_taps (right, predelay);
    }

    void clear_buffers() override
    {
        for (auto& early : reflections)
            early.clear_buffers();
        plate.clear_buffers();
        highPass.clear_buffers();
        // A flush may have left the end at 0, and arrive would then start with a silent tail.
        diffuse.end = diffuseLevel;
        // The plate has just been cleared, so a waiting flush has nothing left to do.
        mustFlush = false;
    }

    void arrive() override
    {
        for (auto* glide : { &dryLevel, &earlyLevel, &diffuse })
            glide->arrive();
    }

    bool writesAllOutputs() const override { return true; }

    void do_process_block (const piapi::ProcInfo& info) override
    {
        const int n = info.nbr_spl;
        const auto outputs = info.dst_arr.size();
        const auto src = info.stereoInput();

        float input[2][piapi::maxBlock]{}, early[2][piapi::maxBlock]{}, tail[2][piapi::maxBlock];
        for (std::size_t c = 0; c < outputs; ++c)
        {
            reflections[c].process_block (input[c], early[c], src[c], n);
            // The plate gets the echoes on top of the predelayed sound, so the early level also
            // changes the tail. The same glide serves the output below; it mustn't arrive in
            // between, or the two would ramp differently.
            dsp::mix::mix_1_1_vlrauto (input[c], early[c], n, earlyLevel);
        }

        const float* const plateIn[]{ input[0], input[1] };
        float* const plateOut[]{ tail[0], tail[1] };
        plate.process_block (plateOut, plateIn, n);
        // The tail already holds this block's sound, so the tank can be emptied before the mixing
        // below. The next block aims at diffuseLevel again and fades in from 0.
        diffuse.end = mustFlush ? 0 : diffuseLevel; // fades out before the plate is emptied
        if (std::exchange (mustFlush, false))
            plate.flush_tank();

        if (outputs == 1)
            for (auto* sides : { &early, &tail })
            {
                dsp::mix::mix_1_1 ((*sides)[0], (*sides)[1], n);
                dsp::mix::scale_1_v ((*sides)[0], n, 0.5f);
            }
        for (std::size_t c = 0; c < outputs; ++c)
        {
            float* const dst = info.dst_arr[c];
            // Overwrites the output, so it has to come before the two that add to it.
            dsp::mix::copy_1_1_vlrauto (dst, src[c], n, dryLevel);
            dsp::mix::mix_1_1_vlrauto (dst, early[c], n, earlyLevel);
            dsp::mix::mix_1_1_vlrauto (dst, tail[c], n, diffuse);
        }

        Vf32 signal[piapi::maxBlock];
        // With a single output, front and back are the same channel, and both lanes carry it.
        const float* const mixed[]{ info.dst_arr.front(), info.dst_arr.back() };
        dsp::mix::copyToLanes (signal, mixed, n);
        // Runs over the finished mix, so the dry sound is filtered as well.
        for (int i = 0; i < n; ++i)
            signal[i] = highPass.process_sample (signal[i]).high;
        dsp::mix::copyFromLanes (info.dst_arr, signal, n);
    }

    std::array<EarlyRef, 2> reflections;
    ReverbPlate plate;
    dsp::iir::StateVariable<Vf32> highPass; // against constant parts

    dsp::mix::Glide dryLevel, earlyLevel, diffuse;
    float diffuseLevel = 0;
    // The first is the switch as last seen, needed to notice when it goes on; the second is a
    // flush that still has to happen.
    bool isFlushOn = false, mustFlush = false;
};

} // namespace

extern const piapi::PluginDesc desc{ "platitude", "Platitude Reverb\nPlatitudeVerb\nPlatitude\nPlat\nPV", params,
                                     piapi::create<Platitude> };

} // namespace afx::pi::verb2
