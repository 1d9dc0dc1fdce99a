#include "dsp/afx/pi/param/Rows.h"
#include "dsp/afx/piapi/PluginInterface.h"
#include "dsp/dly/DelayLine.h"
#include "dsp/mix/Mix.h"

#include <array>
#include <cmath>
#include <span>

namespace afx::pi::psh1
{
namespace
{

enum Param
{
    pitchParam,
    windowParam
};

constexpr double maxWindow = 0.32; // seconds

constexpr param::ParamDesc params[]{
    { .names = "Pitch\nPtch\nP", .map = param::TplLin{ -1, 1 }, .unit = "%", .show = { "%+6.2f", 12.0 } },
    param::duration ("Window duration\nWin duration\nWin dur\nW dur\nWD", param::MapLog{ 0.01, maxWindow }, 0.1),
};

/** Shifts the pitch by reading a delay at another speed than it is written. Before a reader runs out of it, a second
    one starts anew and takes over. */
class PitchShift1 final : public piapi::PluginInterface
{
public:
    using PluginInterface::PluginInterface;

private:
    /** Where a delay is read; both channels are read at the same place. */
    struct Reader
    {
        double start = 0; // seconds of delay
        double speed = 0; // of the delay, in seconds per sample
        int age = 0;      // samples; counted, so that the length of the blocks leaves no trace

        double delay() const { return start + speed * age; }
    };

    int do_reset() override
    {
        for (auto& line : lines)
            line.set_size (rate, 2 * maxWindow + piapi::maxBlock / rate);
        return 0;
    }

    void update_param (unsigned) override
    {
        constexpr double inaudible = 0.001;
        ratio = std::exp2 (value<double> (pitchParam));
        isShifting = std::abs (ratio - 1) > inaudible;

        // Read faster than written, the delay shrinks: it starts long enough for the life of a reader.
        const double window = value<double> (windowParam);
        fadeLength = static_cast<int> (std::nearbyint (window * rate));
        startDelay = std::max (lines[0].get_min_delay_time(), (ratio - 1) * 2 * window);
    }

    void clear_buffers() override
    {
        for (auto& line : lines)
            line.clear_buffers();
        current = { startDelay };
        lastStart = startDelay;
        isFading = false;
    }

    /** Starts a reader when the last one has taken over. */
    void changeReader()
    {
        if (isFading)
            return;
        if (! isShifting && startDelay == lastStart)
        {
            current = { current.delay() };
            return;
        }

        leaving = { current.delay(), current.speed };
        current = { startDelay };
        if (isShifting)
            leaving.speed = current.speed = (1 - ratio) / rate;
        lastStart = startDelay;
        isFading = true;
        fadeEnd = fadeLength;
    }

    /** Moves on by `n` samples and returns where they lie. */
    std::array<double, 2> advance (Reader& reader, int n) const
    {
        const auto limited = [this] (double delay)
        { return std::clamp (delay, lines[0].get_min_delay_time(), lines[0].get_max_delay_time()); };
        const double start = reader.delay();
        reader.age += n;
        return { limited (start), limited (reader.delay()) };
    }

    void do_process_block (const piapi::ProcInfo& info) override
    {
        const int n = info.nbr_spl;
        const auto channels = info.channelCount();
        for (std::size_t c = 0; c < channels; ++c)
            lines[c].write_block (info.src_arr[c], n);

        for (int done = 0; done < n;)
        {
            changeReader();
            int run = n - done;
            if (isFading)
                run = std::min (fadeEnd - current.age, run);

            const auto way = advance (current, run);
            for (std::size_t c = 0; c < channels; ++c)
                lines[c].read_block (info.dst_arr[c] + done, run, way[0], way[1], done - n);
            if (isFading)
                fadeOut (info.dst_arr.first (channels), done, run, n);
            done += run;
        }
    }

    void fadeOut (std::span<float* const> dst, int done, int run, int blockLength)
    {
        const auto fadeAt = [this] (int age) { return static_cast<float> (age) / static_cast<float> (fadeEnd); };
        const auto way = advance (leaving, run);
        for (std::size_t c = 0; c < dst.size(); ++c)
        {
            float old[piapi::maxBlock];
            lines[c].read_block (old, run, way[0], way[1], done - blockLength);
            float* const out = dst[c] + done;
            dsp::mix::ramp (run, { fadeAt (current.age - run), fadeAt (current.age) },
                            [=, &old] (int i, float x) { out[i] = old[i] + (out[i] - old[i]) * x * x * (3 - 2 * x); });
        }

        isFading = current.age < fadeEnd;
    }

    double ratio = 1;
    bool isShifting = false;
    double startDelay = 0, lastStart = 0; // seconds

    std::array<dsp::dly::DelayLine, 2> lines;
    Reader current, leaving;
    bool isFading = false;
    int fadeLength = 1, fadeEnd = 1; // samples from the leaving reader to the current one: of the next and of this fade
};

} // namespace

extern const piapi::PluginDesc desc{ "psh1", "Pitch shifter\nPitch sh", params, piapi::create<PitchShift1> };

} // namespace afx::pi::psh1
