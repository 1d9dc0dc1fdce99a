/*
 * Runs the fixed order of work around an effect: events set parameters, ramps advance,
 * coefficients follow, sound is cleared if asked, and then the audio is processed. A reset goes
 * through the same hooks and leaves a request behind that makes the events of the next block jump.
 */
#include "dsp/afx/piapi/PluginInterface.h"

#include <algorithm>
#include <cassert>
#include <cmath>
#include <utility>

namespace afx::piapi
{

int PluginInterface::reset (double sample_freq)
{
    constexpr double fallbackRate = 44100; // for callers that don't know their rate yet
    rate = std::isfinite (sample_freq) && sample_freq > 0 ? sample_freq : fallbackRate;

    params.set_sample_freq (rate);
    const int latency = do_reset();
    // Drops the pending change bits, as the next call covers every group anyway.
    params.takeChanges();
    update_param (~0u);
    forgetSound();
    steadyRequested = true;
    return latency;
}

void PluginInterface::process_block (const ProcInfo& info)
{
    const bool fits = info.nbr_spl >= 1 && info.nbr_spl <= maxBlock && ! info.src_arr.empty() && ! info.dst_arr.empty()
                      && info.src_arr.size() <= maxChannels && info.dst_arr.size() <= maxChannels;
    assert (fits);
    if (! fits)
        return; // scratch arrays have room for no more

    bool steady = std::exchange (steadyRequested, false);
    bool clear = false;
    for (const auto& event : info.evt_arr)
    {
        if (event.type == EventTs::Type::param)
        {
            params.set_val (event.index, event.val);
            continue;
        }
        steady |= event.steady;
        clear |= event.clear;
    }
    // Waits until all events are in, so values set anywhere in the list arrive at once, even those
    // listed after the steady event.
    if (steady)
        params.clear_buffers();

    params.process_block (info.nbr_spl);
    if (const auto groups = params.takeChanges(); groups != 0)
        update_param (groups);
    // Comes before the audio, so this block already starts without the old sound.
    if (clear)
        forgetSound();

    do_process_block (info);
    arrive();

    if (! writesAllOutputs())
        for (auto i = info.src_arr.size(); i < info.dst_arr.size(); ++i)
            std::copy_n (info.dst_arr[0], info.nbr_spl, info.dst_arr[i]);
}

void PluginInterface::forgetSound()
{
    clear_buffers();
    arrive();
}

} // namespace afx::piapi
