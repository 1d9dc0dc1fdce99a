/*
 * A stereo delay with one line per side. For each block both lines are read and filtered, the
 * echoes are exchanged between the sides by the ping-pong amount, and the input plus the fed back
 * echoes is written to the lines. The outputs are then mixed from the dry input and the same
 * echoes. Since the filter sits inside the loop, each repeat passes it once more. Reading has to
 * come before writing, as the feedback needs the echoes of the current block.
 */
#include "dsp/afx/pi/cdsp/FadedChange.h"
#include "dsp/afx/pi/param/Rows.h"
#include "dsp/afx/piapi/PluginInterface.h"
#include "dsp/dly/DelayLineReader.h"
#include "dsp/iir/Band.h"
#include "dsp/mix/Mix.h"

namespace afx::pi::dly1
{
namespace
{

// In seconds. The shortest time, 689 samples at 44.1 kHz, must stay above the length of a block,
// or `read` would need samples that aren't written yet. The longest one sets the size of the
// lines.
constexpr double minTime = 0.015625, maxTime = 4;

enum Param
{
    inputMixParam,
    delayMixParam,
    // Each side takes three indices in the order of SideParam: 2 to 4 for the left one and 6 to 8
    // for the right one, with the link between them.
    leftParam, // the parameters of a side, see SideParam
    linkParam = 5,
    rightParam,
    pingPongParam = 9
};

enum SideParam
{
    timeParam,
    feedbackParam,
    filterParam
};

// The link is in all three groups, because switching it can change every setting of the right
// side.
enum Group : unsigned
{
    levelGroup = 1,
    timeGroup = 2,
    filterGroup = 4
};

constexpr double levelRamp = 0.00125; // seconds

constexpr param::ParamDesc mixLevel (std::string_view names, double start)
{
    return param::gain (names, param::MapPseudoLog{ 10 }, start).ramped (levelRamp).in (levelGroup);
}

constexpr param::ParamDesc time (std::string_view names)
{
    return param::duration (names, param::MapLog{ minTime, maxTime }, 0.375, "%6.1f").in (timeGroup);
}

constexpr param::ParamDesc feedback (std::string_view names)
{
    return param::amount (names, 0.5).ramped (levelRamp).in (levelGroup);
}

constexpr param::ParamDesc params[]{
    mixLevel ("MixI\nMix In\nInput mix\nInput mix level", 1),
    mixLevel ("MixD\nMix Dly\nDelay mix\nDelay mix level", 0.5),
    time ("TL\nTime L\nTime Left"),
    feedback ("FbkL\nFdbk L\nFeedback L\nFeedback Left"),
    param::balance ("FltL\nFilter L\nFilter Left").in (filterGroup),
    param::choice ("Link\nChn Link\nChannel Link", "Off\nOn", 1).in (levelGroup | timeGroup | filterGroup),
    time ("TR\nTime R\nTime Right"),
    feedback ("FbkR\nFdbk R\nFeedback R\nFeedback Right"),
    param::balance ("FltR\nFilter R\nFilter Right").in (filterGroup),
    param::percentage ("PP\nPiPo\nPing-pong\nPing-pong feedback", param::MapS{ 0, 1 }, 0)
        .ramped (levelRamp)
        .in (levelGroup),
};

/** A delay whose repeats pass a filter. */
class DelayChn
{
public:
    void set_sample_freq (double sample_freq)
    {
        rate = sample_freq;
        line.set_size (rate, maxTime);
    }

    void set_time (double seconds) { reader.set_delay_time (seconds, 0); }

    /** -1 to 1: closes from the top or from the bottom. */
    void set_filter (double control)
    {
        // Maps -1, 0 and 1 to themselves, but 0.5 to about 0.27.
        const double position = 0.5 * control * (1 + std::pow (control, 4)); // flatter in the middle
        const double side = std::abs (position);

        // On each side one end of the band takes a short way to 20 Hz or 20480 Hz, then ten octaves.
        constexpr double lowestHz = 5, shortWay = 0.1;
        const double highestHz = 0.48 * rate;
        // Negative on the short way, where it isn't used. Both ways meet at side = 0.1 with 20 Hz
        // or 20480 Hz. A control of 0.5 gives a side of 0.266 and 1.84 octaves, so the low end is
        // at about 72 Hz.
        const double octaves = 10 * (side - shortWay) / (1 - shortWay);
        double low = lowestHz, high = highestHz;
        if (position > 0)
            low = side < shortWay ? std::lerp (lowestHz, 20, side / shortWay) : 20 * std::exp2 (octaves);
        else
            high = side < shortWay ? std::lerp (highestHz, 20480, side / shortWay) : 20480 * std::exp2 (-octaves);

        // At low sample rates 20480 Hz can lie above `highestHz`, so both ends are limited to 0.48
        // of the rate.
        filter.change().set_pass (std::min (low, highestHz) / rate, std::min (high, highestHz) / rate);
    }

    void read (float dst[], int n)
    {
        reader.read_data (line, dst, n);
        filter.process_block (dst, n);
    }

    /** Comes after `read`: the shortest delay is longer than a block. */
    void write (const float src[], int n) { line.write_block (src, n); }

    void clear_buffers()
    {
        line.clear_buffers();
        reader.clear_buffers (line);
        filter.clear_buffers();
    }

private:
    double rate = 0;
    dsp::dly::DelayLine line;
    dsp::dly::DelayLineReader reader;
    cdsp::FadedChange<dsp::iir::Band<float>> filter;
};

/** Echoes on both sides, which may change sides each time. */
class Delay final : public piapi::PluginInterface
{
public:
    using PluginInterface::PluginInterface;

private:
    int do_reset() override
    {
        for (auto& channel : channels)
            channel.set_sample_freq (rate);
        return 0;
    }

    void update_param (unsigned groups) override
    {
        isLinked = value<bool> (linkParam);
        // When linked, the right channel reads the parameters of the left one, and its own have no
        // effect.
        const int sides[]{ leftParam, isLinked ? leftParam : rightParam };
        for (std::size_t c = 0; c < channels.size(); ++c)
        {
            // Sets only the target: the next block glides there from the present level.
            if (groups & levelGroup)
                feedback[c].end = value (sides[c] + feedbackParam);
            if (groups & timeGroup)
                channels[c].set_time (value<double> (sides[c] + timeParam));
            if (groups & filterGroup)
                channels[c].set_filter (value<double> (sides[c] + filterParam));
        }
        if (groups & levelGroup)
        {
            inputMix.end = value (inputMixParam);
            delayMix.end = value (delayMixParam);
            pingPong.end = value (pingPongParam);
        }
    }

    void clear_buffers() override
    {
        for (auto& channel : channels)
            channel.clear_buffers();
    }

    void arrive() override
    {
        for (auto* glide : { &inputMix, &delayMix, &pingPong, &feedback[0], &feedback[1] })
            glide->arrive();
    }

    bool writesAllOutputs() const override { return true; }

    void do_process_block (const piapi::ProcInfo& info) override
    {
        const int n = info.nbr_spl;
        float echoes[2][piapi::maxBlock], input[piapi::maxBlock];
        for (std::size_t c = 0; c < channels.size(); ++c)
            channels[c].read (echoes[c], n);

        // At 0 each side keeps its echo, at 1 they swap, and at 0.25 the left side gets 0.75 of
        // its own and 0.25 of the other. The gains for a side add up to 1, so the exchange doesn't
        // raise the feedback.
        const auto crossed = [] (float way) { return dsp::mix::StereoLevel{ 1 - way, way, way, 1 - way }; };
        if (pingPong.start != 0 || pingPong.end != 0)
            dsp::mix::copy_mat_2_2_vlrauto (echoes[0], echoes[1], echoes[0], echoes[1], n, crossed (pingPong.start),
                                            crossed (pingPong.end));

        const auto src = info.stereoInput();
        for (std::size_t c = 0; c < channels.size(); ++c)
        {
            // Works on a copy, because the dry input is needed again for the outputs.
            std::copy_n (src[c], n, input);
            dsp::mix::mix_1_1_vlrauto (input, echoes[c], n, feedback[c]);
            channels[c].write (input, n);
        }

        // The sum replaces the left echo, so it has to wait until both lines have received their
        // feedback.
        if (info.dst_arr.size() == 1) // linked sides count half each
        {
            dsp::mix::mix_1_1 (echoes[0], echoes[1], n);
            dsp::mix::scale_1_v (echoes[0], n, isLinked ? 0.25f : 1.0f);
        }
        for (std::size_t c = 0; c < info.dst_arr.size(); ++c)
        {
            // The dry signal overwrites the output and the echo is added to it, so these two can't
            // change places.
            dsp::mix::copy_1_1_vlrauto (info.dst_arr[c], src[c], n, inputMix);
            dsp::mix::mix_1_1_vlrauto (info.dst_arr[c], echoes[c], n, delayMix);
        }
    }

    std::array<DelayChn, 2> channels;
    bool isLinked = true;
    dsp::mix::Glide inputMix, delayMix, pingPong;
    std::array<dsp::mix::Glide, 2> feedback;
};

} // namespace

extern const piapi::PluginDesc desc{ "delay1", "Delay", params, piapi::create<Delay> };

} // namespace afx::pi::dly1
