/*
 * Crushes each channel in a fixed order: transfer function, bit steps, sample hold, high-pass,
 * level, and a seam where the function changes. The offset stage comes before all this and before
 * the dry copy, so the dry sound carries it too. process() works out one Settings for both
 * channels, while held samples, filter memory and seam live in each Channel. `lastFunction` links
 * one slice to the next and tells when a function is new.
 */
#include "classic/Vantor_FX_BitRed.h"

#include "tables/StepIndex.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace
{
enum Parameter : std::size_t
{
    bit,
    sample,
    waveShape,
    level,
    dcOffsetTarget,
    bitOn,
    sampleOn,
    mathOn,
    dcOn,
    autoDc,
    dryWet,
    onSwitch
};

float clip (float x) noexcept { return std::clamp (x, -1.0f, 1.0f); }

float cube (float x) noexcept { return x * x * x; }

// Values closer to zero than the distance cross it: 0.05 with a distance of 0.1 becomes -0.05.
float towardsZero (float x, float distance) noexcept { return x >= 0.0f ? x - distance : x + distance; }

float fold (float x) noexcept
{
    // The sign is split off because the root needs a positive argument. The halves use different
    // factors, so the result isn't symmetric.
    for (int pass = 0; pass < 5; ++pass)
        x = x > 0.0f ? std::sin (std::sqrt (8.0f * x)) : -std::sin (std::sqrt (-2.0002f * x));
    return x;
}

struct TransferFunction
{
    float (*apply) (float);
    float gain = 1.0f;    // after clipping
    bool isSteep = false; // infinitely, at silence
};

// Of what comes in: else the steep ones play the noise of a pause as loud as the music. Function 7 has it by itself.
constexpr float mostGain = 30.0f;

constexpr std::array<TransferFunction, Vantor_FX_BitRed::numFunctions> functions{ {
    { [] (float x) { return 2.0f * x * std::sin (2.0f * 3.141592f * x); } },
    { [] (float x) { return 2.0f * cube (std::sin (3.1415892f * x)); } },
    { [] (float x) { return 0.8f * std::sin (std::exp (10.0f * x)); } },
    { [] (float x) { return std::cos (cube (x + 1.095f) * (x + 1.095f) * (x + 1.095f)); } },
    { [] (float x) { return std::sin (2.0f * x * std::cos (cube (x))); } },
    { [] (float x) { return std::cos (std::sin (40.0f * x)); } },
    { [] (float x) { return 0.6f * std::atan2 (x, 0.02f); } },
    { [] (float x) { return std::log (1.0f / (100.0f * x * x + 0.01f)) / 3.0f; } },
    { [] (float x) { return 2.0f * std::sin (x * std::sin (100.0f * x) + 2.0f * x * x); } },
    { [] (float x) { return std::sqrt (std::abs (std::sin (2.0f * 3.1415927f * x))); }, 1.0f, true },
    { [] (float x) { return std::cos (std::sin (100.0f * x)); } },
    { [] (float x) { return std::copysign (std::sin (std::sqrt (std::abs (x))), x); }, 1.0f, true },
    { [] (float x) { return towardsZero (x, 0.1f); }, 1.0f, true },
    { fold, 0.25f, true },
    { [] (float x)
      {
          const auto l = towardsZero (x, 0.1f);
          const auto square = l * l;
          return 2.0f * cube (l) + l * std::sin (200.0f * square) + 0.1f * std::sin (100.0f * square * square);
      },
      1.0f, true },
    { [] (float x) { return 2.0f * (x * x - 0.5f); } },
} };

/** Some functions answer silence with a constant, or bend the two halves of a wave apart. What follows takes that away
    again. */
bool makesDirectCurrent (int function) noexcept
{
    // Tries the function on silence and on a mirrored pair. Function 6 turns 0 into cos (sin (0))
    // = 1, and function 1 gives 0.3 and -0.3 the same result, so both are reported. Function 0
    // leaves the wave alone and is not.
    std::array wave{ 0.0f, 0.3f, -0.3f };
    Vantor_FX_BitRed::Process_Math (wave.data(), function, static_cast<int> (wave.size()));
    return wave[0] != 0.0f || wave[1] != -wave[2];
}
} // namespace

struct Vantor_FX_BitRed::Settings
{
    int function;
    bool isNewFunction;
    bool removesDc;
    float dcFeedback; // of the 5 Hz high-pass
    float steps;      // between 0 and 1; 0: all bits stay
    CurveView level;
};

void Vantor_FX_BitRed::Process_Math (float* samples, int function, int count) noexcept
{
    if (function < 1 || function > numFunctions)
        return;

    const auto [apply, gain, isSteep] = functions[static_cast<std::size_t> (function - 1)];
    for (int i = 0; i < count; ++i)
    {
        const auto result = apply (samples[i]);
        // A steep function may give at most 30 times its input: 0.001 stays within 0.03, and
        // silence stays silence. The bound comes after the gain. Results that aren't finite, such
        // as the sine of an overflowed exponential, become 0.
        const auto most = isSteep ? mostGain * std::abs (samples[i]) : 1.0f;
        samples[i] = std::isfinite (result) ? std::clamp (clip (result) * gain, -most, most) : 0.0f;
    }
}

void Vantor_FX_BitRed::prepare (double sampleRate) { rate = sampleRate; }

void Vantor_FX_BitRed::process (EffectSlice& slice)
{
    const auto& curves = slice.curves;
    const auto count = slice.count();
    const auto isOn = curves[onSwitch].isOn();

    // Stands before the fade, so it shifts the sound even while the effect is switched off. The
    // knob's 0 to 1 becomes -1 to 1: 0.75 asks for 0.5.
    if (curves[dcOn].isOn())
    {
        shiftAgainstClipping (slice.audio, count, 2.0f * curves[dcOffsetTarget].first() - 1.0f, curves[autoDc].isOn());
        if (isOn)
            fade.skipFadeIn();
        if (! curves[bitOn].isOn() && ! curves[sampleOn].isOn() && ! curves[mathOn].isOn())
            return;
    }

    // Either way out drops the held samples, or an old one would sound when the effect comes back.
    if (! fade.begin (isOn) || curves[dryWet].stays (0.0f))
        return holdAnew();
    input.take (slice.audio, count);

    const auto bits = curves[bit].first();
    // A value falls over a whole slice, but a level that belongs to the next function rises at once.
    const auto function = stepIndex (curves[waveShape][count], numFunctions);
    // The initialisers run in order, and the exchange both compares the function and stores it for
    // the next slice. At 44100 Hz the feedback is about 0.99929. A bit knob at 0.5 gives 2^8.1 /
    // 2, about 137 steps, and at 1 it gives 0, which skips the step stage.
    const Settings settings{
        function,
        std::exchange (lastFunction, function) != function,
        makesDirectCurrent (function),
        static_cast<float> (1.0 - 2.0 * std::numbers::pi * 5.0 / rate),
        bits < 1.0f ? std::exp2 (16.0f * bits + 0.1f) * 0.5f : 0.0f,
        curves[level],
    };
    if (settings.isNewFunction || curves[sample].stays (1.0f))
        holdAnew(); // what is held came from the last function, or a while ago
    crush (slice.audio.left, channels[0], slice, settings);
    crush (slice.audio.right, channels[1], slice, settings);

    mixDryWet (slice.audio, input.span(), curves[dryWet], count);
    fade.apply (slice.audio, input.span(), count);
}

void Vantor_FX_BitRed::holdAnew() noexcept
{
    for (auto& channel : channels)
        channel.held.samplesLeft = 0;
}

/** The song's place and the knob alone say which samples are held. So each pass through the song sounds the same, in
    blocks of any length. */
void Vantor_FX_BitRed::hold (float* samples, Held& held, const SliceContext& context, CurveView amount) const noexcept
{
    for (int i = 0; i < context.count; ++i)
    {
        if (held.samplesLeft == 0)
        {
            const auto a = static_cast<double> (amount[i]);
            // At 44100 Hz a knob at 0 gives a period of 632 samples, 0.5 gives 22, and 1 gives a
            // new value for each sample.
            const auto period = a < 1.0 ? static_cast<std::int64_t> (rate / (16314.0 * a * a * a + 70.0)) + 2 : 1;
            // Holds only for the rest of the period: at place 5 of 22, for 17 samples. The knob is
            // read again when these have run out.
            held = { samples[i], period - context.placeIn (period, i) };
        }
        samples[i] = held.value;
        --held.samplesLeft;
    }
}

void Vantor_FX_BitRed::shiftAgainstClipping (StereoSpan audio, int count, float target, bool takeBack) noexcept
{
    // Judges silence by the first and last sample of both channels. In silence the target becomes
    // 0, so that no constant offset is left standing in a pause. With `takeBack` the offset is
    // subtracted again anyway.
    const auto isSilent = audio.left[0] == 0.0f && audio.right[0] == 0.0f && audio.left[count - 1] == 0.0f
                          && audio.right[count - 1] == 0.0f;
    if (isSilent && ! takeBack)
        target = 0.0f;

    // Four units a second at most: from -1 to 1 takes half a second, so the offset doesn't click.
    const auto glide = static_cast<float> (4.0 / rate);
    for (int i = 0; i < count; ++i)
    {
        for (auto* sample : { &audio.left[i], &audio.right[i] })
        {
            *sample = clip (*sample + dcOffset);
            // Only the clipping remains: 0.8 with an offset of 0.5 clips at 1 and comes back as
            // 0.5.
            if (takeBack)
                *sample = clip (*sample - dcOffset);
        }
        // Moves after both channels are done, so that left and right get the same offset, and the
        // one added is the one taken back.
        dcOffset += std::clamp (target - dcOffset, -glide, glide);
    }
}

void Vantor_FX_BitRed::crush (float* samples, Channel& channel, const EffectSlice& slice,
                              const Settings& settings) const noexcept
{
    const auto count = slice.count();
    Process_Math (samples, settings.function, count);

    if (settings.steps > 0.0f)
    {
        const auto q = settings.steps;
        const auto half = 0.5f / q;
        for (int i = 0; i < count; ++i)
        {
            // Less than a step is silence.
            const auto size = std::max (0.0f, std::floor (std::abs (samples[i]) * q + half) / q - half);
            samples[i] = std::copysign (size, samples[i]);
        }
    }

    if (const auto amount = slice.curves[sample]; ! amount.stays (1.0f))
        hold (samples, channel.held, slice.context, amount);

    if (settings.removesDc)
    {
        // With `lastIn` equal to the first input, their difference is 0, and the first output is
        // just the last one times the feedback.
        if (settings.isNewFunction) // goes on from the last output: its direct current doesn't begin with a thump
            channel.lastIn = samples[0];
        for (int i = 0; i < count; ++i)
        {
            const auto in = samples[i];
            channel.lastOut = in - channel.lastIn + settings.dcFeedback * channel.lastOut;
            channel.lastIn = in;
            samples[i] = channel.lastOut;
        }
    }
    else
    {
        // Keeps the last output while the high-pass rests, so that it can go on from there when a
        // later function needs it.
        channel.lastOut = samples[count - 1];
    }

    for (int i = 0; i < count; ++i)
        samples[i] *= settings.level[i];

    // The seam comes after the level, so it also covers a jump in level that arrives with the new
    // function.
    if (settings.isNewFunction)
        channel.seam.begin();
    channel.seam.apply (samples, count, rate);
}
