#include "classic/Vantor_FX_Noise_Bleach.h"

#include "dsp/effects/Registry.h"

namespace
{
/** In front of these stand a level and a solo for each band, in turn. */
enum Parameter : std::size_t
{
    linkSwitch = 16,
    general = 20,
    mixAmount = 32,
    powerSwitch = 33
};

constexpr int libraryType = 77;
constexpr std::size_t numBands = 8;

/** Places in the record that the gate reads; those of the bands are the first of eight. */
enum Control : std::size_t
{
    linkSources = 0,
    linkModes = 8,
    otherLinkSources = 24,
    solos = 40,
    linked = 48,
    amount,
    hasThird
};
} // namespace

Vantor_FX_Noise_Bleach::Vantor_FX_Noise_Bleach()
    : LibraryEffect (*afx::pi::findEffect (libraryType), mixAmount, powerSwitch)
{
}

void Vantor_FX_Noise_Bleach::process (EffectSlice& slice)
{
    if (slice.third)
        for (int i = 0; i < slice.count(); ++i)
        {
            constexpr float step = 0.001f;
            slice.third.left[i] *= thirdGain;
            slice.third.right[i] *= thirdGain;
            thirdGain += std::clamp (slice.curves[mixAmount].first() - thirdGain, -step, step);
        }
    LibraryEffect::process (slice);
}

void Vantor_FX_Noise_Bleach::processWet (EffectSlice& slice)
{
    const auto& curves = slice.curves;
    constexpr float full = 1.0f;
    send (0, { &full });
    for (std::size_t band = 0; band < numBands; ++band)
        send (band + 1, curves[2 * band]);

    afx::piapi::NoiseGateRecord record;
    auto& control = record.control;
    for (std::size_t band = 0; band < numBands; ++band)
    {
        control[linkSources + band] = control[otherLinkSources + band] = -1.0f; // no band follows another
        control[linkModes + band] = 1.0f;
        control[solos + band] = curves[2 * band + 1].isOn() ? 1.0f : 0.0f;
    }
    control[linked] = curves[linkSwitch].isOn() ? 1.0f : 0.0f;
    control[amount] = curves[general].first();
    if (slice.third)
    {
        control[hasThird] = 1.0f;
        record.residual = { slice.third.left, slice.third.right };
    }
    run (slice.audio, slice.count(), &record);
}
