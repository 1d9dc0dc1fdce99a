/*
 * Cuts the input of a channel into overlapping frames, hands them to the slots that capture and
 * overlaps the frames the slots play into the output. Input and output count their hops
 * separately, so process_block works in runs that end wherever one of them is due. The frame and
 * spectrum in FreezeTools are scratch space that listening and playing overwrite, so two channels
 * can share them only in turn. `heard` must already include the current block when process_block
 * is called.
 */
#include "dsp/effects/sfreeze/FreezeChannel.h"

#include "dsp/mix/Mix.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace afx::pi::sfreeze
{
namespace
{

constexpr int frameLength = FreezeTools::frameLength;
constexpr int hop = frameLength / 4;

/** Full for most of the way, then soon gone. */
float dryGain (float position)
{
    // Halfway, at 0.5, 1 - 0.5 - 0.0625 = 0.4375 is missing, and its fourth power takes only 0.037
    // off the gain. At 0.1 the gain is down to about 0.34.
    const float missing = std::max (0.0f, 1 - position - std::pow (position, 4.0f));
    return 1 - std::pow (missing, 4.0f);
}

} // namespace

FreezeTools::FreezeTools()
{
    for (std::size_t i = 0; i < window.size(); ++i)
        window[i] =
            static_cast<float> (std::pow (std::sin (std::numbers::pi * static_cast<double> (i) / frameLength), 2));
}

void FreezeTools::applyWindow()
{
    for (std::size_t i = 0; i < window.size(); ++i)
        frame[i] *= window[i];
}

FreezeChannel::FreezeChannel (int inputStartToUse, int outputStartToUse)
    : inputStart (inputStartToUse)
    , outputStart (outputStartToUse)
{
    input.set_size (frameLength);
    dry.set_length (frameLength / 2);
    clearFrames();
}

void FreezeChannel::set_size (int binCount)
{
    for (auto& slot : slots)
        slot.set_size (binCount);
    clear_buffers();
}

void FreezeChannel::clear_buffers()
{
    clearFrames();
    dry.clear_buffers();
}

void FreezeChannel::clearFrames()
{
    input.clear_buffers();
    output.fill (0);
    // The starts must not lie beyond a hop, or the first run in process_block would be negative.
    inputPosition = inputStart;
    outputPosition = outputStart;
}

void FreezeChannel::takeSlot (const FreezeChannel& other, std::size_t slot)
{
    clearFrames();
    // Replaces the starts that clearFrames has just set, so that frames here fall at the same
    // times as in the other channel.
    inputPosition = other.inputPosition;
    outputPosition = other.outputPosition;
    slots[slot] = other.slots[slot];

    // In step with each other, copies of one steady note would add up to twice its level. A quarter of a turn apart
    // they add up to what it was.
    constexpr float turns[cdsp::freezeSlots]{ 0, 0.25f, 0, 0.75f };
    slots[slot].turn (turns[slot]);
}

void FreezeChannel::process_block (float dst[], const float src[], int nbr_spl, FreezeTools& tools)
{
    for (int done = 0; done < nbr_spl;)
    {
        // Stops exactly at the end of a hop, which the comparisons below rely on. With a hop of
        // 1024, an output position of 960 and a block of 128, the runs are 64 and 64.
        const int run = std::min ({ nbr_spl - done, hop - inputPosition, hop - outputPosition });
        input.write_block (src + done, run);
        std::copy_n (output.begin() + outputPosition, run, dst + done);

        inputPosition += run;
        outputPosition += run;
        if (inputPosition == hop)
        {
            // `heard` counts to the end of the block, so the samples still to come are taken off
            // before asking for a full frame.
            const int later = nbr_spl - done - run;
            if (tools.heard - later >= frameLength)
                listen (tools);
            inputPosition = 0;
        }
        if (outputPosition == hop)
        {
            play (tools);
            outputPosition = 0;
            dry.set_target (0); // the input is heard only until the first frame
        }

        const auto& position = dry.advance (run);
        if (position.start != 0 || position.end != 0)
            dsp::mix::mix_1_1_vlrauto (dst + done, src + done, run, position.through (dryGain));
        done += run;
    }
}

void FreezeChannel::listen (FreezeTools& tools)
{
    if (std::ranges::none_of (slots, &FrozenSpectrum::captures))
        return;

    input.read_block (tools.frame.data(), frameLength, frameLength);
    tools.applyWindow();
    tools.fft.do_fft (tools.spectrum, tools.frame.data());
    for (auto& slot : slots)
        if (slot.captures())
            slot.capture (tools.spectrum);
}

void FreezeChannel::play (FreezeTools& tools)
{
    // Drops the hop that has been sent out and makes room for the end of the new frame. The first
    // hop has then received its last share.
    std::copy (output.begin() + hop, output.end(), output.begin());
    std::fill (output.end() - hop, output.end(), 0.0f);

    // The window is applied before the transform and again after the inverse one. The square of
    // this window averages 3/8, and four frames overlap: 4 * 3/8 = 1.5.
    constexpr float overlap = 1.5f; // the sum of the squared windows
    bool isHeard = false;
    // The slots add to the spectrum, which may still hold input from listen().
    tools.spectrum = {};
    for (std::size_t i = 0; i < slots.size(); ++i)
        if (slots[i].plays() && tools.gains[i] > 0)
        {
            slots[i].play (tools.spectrum, tools.gains[i] / (frameLength * overlap));
            isHeard = true;
        }
        else if (slots[i].plays())
            slots[i].pass();
    if (! isHeard)
        return;

    tools.filter.process (tools.spectrum, tools.binCount, tools.settings);
    tools.fft.do_ifft (tools.frame.data(), tools.spectrum);
    tools.applyWindow();
    dsp::mix::mix_1_1 (output.data(), tools.frame.data(), frameLength);
}

} // namespace afx::pi::sfreeze
