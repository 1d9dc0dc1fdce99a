/*
 * Cuts the slice wherever one of the four freeze switches goes on and gives each part to the base
 * class as a slice of its own, so that a freeze starts at a part's first sample. If a switch rises
 * at sample 20 of 64, the parts are 0 to 19 and 20 to 63. The wet sound is doubled afterwards.
 */
#include "classic/VX_SpectralFreeze.h"

#include <algorithm>

namespace
{
constexpr std::size_t freezeSwitches[]{ 0, 2, 4, 6 };
constexpr std::size_t numParameters = 17;

/** The next sample after `from` at which a freeze goes on, or the slice's length. One that is off again at the slice's
    end is too short to count. */
int findStart (const EffectSlice& slice, int from)
{
    auto start = slice.count();
    for (const auto index : freezeSwitches)
    {
        const auto curve = slice.curves[index];
        if (! curve.varies || curve.first() >= 0.5f || curve.last (slice.count()) < 0.5f)
            continue;
        // Begins after `from`, because a rise at `from` has already opened this part. So the
        // result is always beyond `from`, and the loop in process() moves on. `start` shrinks from
        // switch to switch, so the earliest rise wins.
        for (auto i = from + 1; i < start; ++i)
            if (curve.values[i - 1] < 0.5f && curve.values[i] >= 0.5f)
                start = i;
    }
    return start;
}
} // namespace

void VX_SpectralFreeze::process (EffectSlice& slice)
{
    std::array<CurveView, numParameters> curves;
    auto context = slice.context;
    for (int start = 0, end = 0; start < slice.count(); start = end)
    {
        end = findStart (slice, start);
        context.count = end - start;
        std::ranges::transform (slice.curves, curves.begin(),
                                [start] (CurveView curve) {
                                    // A moving curve advances with the audio. A steady one may
                                    // hold a single value, so its pointer stays.
                                    return curve.varies ? CurveView{ curve.values + start, true } : curve;
                                });

        EffectSlice part{ .context = context,
                          .audio = { slice.audio.left + start, slice.audio.right + start },
                          .third = {},
                          .mainDry = {},
                          .curves = curves };
        LibraryEffect::process (part);
    }
}

void VX_SpectralFreeze::processWet (EffectSlice& slice)
{
    LibraryEffect::processWet (slice);
    for (int i = 0; i < slice.count(); ++i)
    {
        slice.audio.left[i] *= 2.0f;
        slice.audio.right[i] *= 2.0f;
    }
}
