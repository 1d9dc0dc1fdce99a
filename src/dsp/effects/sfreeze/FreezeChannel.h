#pragma once

#include "dsp/afx/pi/cdsp/FreezeParams.h"
#include "dsp/dly/DelayLineData.h"
#include "dsp/effects/sfreeze/SpectrumFilter.h"
#include "dsp/mix/Fade.h"

#include <array>

namespace afx::pi::sfreeze
{

/** What both channels work with, one after the other. */
struct FreezeTools
{
    static constexpr int frameLength = dsp::fft::RealFft::size;

    FreezeTools();

    /** Opens and closes a frame. */
    void applyWindow();

    dsp::fft::RealFft fft;
    SpectrumFilter filter;
    SpectrumFilter::Settings settings;
    std::array<float, cdsp::freezeSlots> gains{};
    int binCount = 0; // from 0 Hz up to where nobody hears anything
    int heard = 0;    // samples from the first sound to the end of this block

    Spectrum spectrum;
    std::array<float, frameLength> frame{};

private:
    std::array<float, frameLength> window;
};

/** One channel of the freeze. Every quarter of a frame it listens to the last frame of its input, if a slot captures
   and that frame is full of sound, and adds a new frame of what the slots play to its output. */
class FreezeChannel
{
public:
    /** The sound is cut into frames so many samples earlier than in a channel without a start. The input and the output
        have their own, so that their work doesn't come at the same time. */
    FreezeChannel (int inputStart, int outputStart);

    /** Silences the channel and stops its slots. */
    void set_size (int binCount);

    void process_block (float dst[], const float src[], int nbr_spl, FreezeTools&);

    /** The slots go on. */
    void clear_buffers();

    /** As it was built, but with a slot of another channel. */
    void takeSlot (const FreezeChannel& other, std::size_t slot);

    std::array<FrozenSpectrum, cdsp::freezeSlots> slots;

private:
    void clearFrames();
    void listen (FreezeTools&);
    void play (FreezeTools&);

    const int inputStart, outputStart;
    int inputPosition, outputPosition; // since the last frame

    dsp::dly::DelayLineData<float> input;
    std::array<float, FreezeTools::frameLength> output{}; // the frames that overlap
    dsp::mix::Fade dry{ 1 };
};

} // namespace afx::pi::sfreeze
