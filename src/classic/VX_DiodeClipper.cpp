/*
 * Limits both channels to -1 to 1 in prepareInput(), and multiplies what
 * LibraryEffect::processWet() leaves in the slice by a level that is read anew for each sample.
 */
#include "classic/VX_DiodeClipper.h"

#include <algorithm>

void VX_DiodeClipper::prepareInput (StereoSpan audio, int count)
{
    for (auto* channel : { audio.left, audio.right })
        std::for_each_n (channel, count, [] (float& sample) { sample = std::clamp (sample, -1.0f, 1.0f); });
}

void VX_DiodeClipper::processWet (EffectSlice& slice)
{
    LibraryEffect::processWet (slice);

    constexpr std::size_t levelParameter = 4;
    const auto level = slice.curves[levelParameter];
    for (int i = 0; i < slice.count(); ++i)
    {
        slice.audio.left[i] *= level[i];
        slice.audio.right[i] *= level[i];
    }
}
