#pragma once

#include "classic/OscillatorBank.h"

/** What the ring modulator and Calyth 2 do with a note. The numbers are saved in presets; each second mode plays an
   octave lower. */
namespace noteModes
{
constexpr int none = 0, last = 6;

/** The sound becomes a loop cut from itself. */
constexpr bool isLoop (int mode) noexcept { return mode == 3 || mode == 4; }

/** An oscillator multiplies the sound or takes its place. */
constexpr bool isOscillator (int mode) noexcept { return mode != none && ! isLoop (mode); }
constexpr OscillatorBank::Use useOf (int mode) noexcept
{
    return mode <= 2 ? OscillatorBank::Use::multiplies : OscillatorBank::Use::replaces;
}

constexpr double semitonesBelow (int mode) noexcept { return mode != none && mode % 2 == 0 ? 12.0 : 0.0; }
} // namespace noteModes
