/*
 * With the switch off, hands the slice to LibraryEffect; with it on, multiplies it by a gain that
 * glides to each new parameter value in 10 ms.
 */
#include "classic/VX_Cpx.h"

#include <cmath>

namespace
{
enum Parameter : std::size_t
{
    gainParameter = 5,
    plainGainSwitch = 7
};
} // namespace

void VX_Cpx::prepare (double sampleRate)
{
    LibraryEffect::prepare (sampleRate);
    rampLength = static_cast<int> (0.01 * sampleRate);
    lastGainValue = -1.0f;
    gain = target = 1.0f;
    remaining = 0;
}

void VX_Cpx::processWet (EffectSlice& slice)
{
    if (! slice.curves[plainGainSwitch].isOn())
    {
        LibraryEffect::processWet (slice);
        return;
    }

    const auto value = slice.curves[gainParameter].first();
    if (value != lastGainValue)
    {
        lastGainValue = value;
        // Values from 0 to 1 mean -36 to 36 dB; 0.5 gives a gain of 1.
        target = std::pow (10.0f, (72.0f * value - 36.0f) / 20.0f);
        remaining = rampLength;
        step = (target - gain) / static_cast<float> (rampLength);
    }

    for (int i = 0; i < slice.count(); ++i)
    {
        // The last step takes the target itself, so rounding errors don't stay.
        if (remaining > 0)
            gain = --remaining == 0 ? target : gain + step;
        slice.audio.left[i] *= gain;
        slice.audio.right[i] *= gain;
    }
}
