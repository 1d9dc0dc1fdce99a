/*
 * Measures a delay, a flanger and a phaser mainly by their answer to a single impulse, and listens
 * for clicks by the largest step between neighbouring samples. Tests of timing first let the
 * controls arrive, with settle or a stretch of silence, because a delay still on its way would
 * smear the echo. Those of moving controls leave that out on purpose, since the way there is what
 * they check.
 */
#include "EffectRunner.h"

#include <cmath>
#include <complex>

namespace
{
constexpr int delayType = 0, flangerType = 3, phaserType = 4;

const auto impulse = [] (int i) { return i == 0 ? 1.0f : 0.0f; };
const auto tone = [] (int i) { return 0.5f * std::sin (0.05f * static_cast<float> (i)); };

float largestStep (const std::vector<float>& sound)
{
    float largest = 0.0f;
    // Starts at the second sample, so a sound of one sample or none gives 0.
    for (std::size_t i = 1; i < sound.size(); ++i)
        largest = std::max (largest, std::abs (sound[i] - sound[i - 1]));
    return largest;
}

TEST (Delay, EchoesBetweenSamples)
{
    EffectRunner delay (delayType);
    delay["Time"] = 0.5f;
    delay["Feedback"] = 0.0f;
    delay.settle();

    // A sixteenth of 8 seconds less 10 samples: 22049.375.
    const auto out = delay.run (Sound (30000, impulse));
    // Catmull-Rom weights for a point 0.375 of the way from sample 22049 to 22050. They add up to
    // 1, so the echo keeps its level.
    const std::array echo{ -0.0732f, 0.7275f, 0.3896f, -0.0439f };
    for (std::size_t i = 0; i < out.left.size(); ++i)
    {
        // Zero is expected at sample 0 too, where the impulse goes in: the output holds only the
        // echo.
        const auto expected = i >= 22048 && i < 22052 ? echo[i - 22048] : 0.0f;
        ASSERT_NEAR (out.left[i], expected, 1e-4f) << i;
        ASSERT_EQ (out.left[i], out.right[i]);
    }
}

TEST (Delay, ComesEarlierOnOneSide)
{
    for (const auto side : { 0.0f, 0.5f, 1.0f })
    {
        EffectRunner delay (delayType);
        delay["Time"] = 0.5f;
        delay["Feedback"] = 0.0f;
        delay["L/R"] = side;
        delay.settle();
        const auto out = delay.run (Sound (30000, impulse));
        const auto echoOf = [] (const std::vector<float>& channel)
        { return std::ranges::max_element (channel) - channel.begin(); };
        // The earlier side comes after a sixteenth of the time: 22049.375 / 16 is about 1378. In
        // the middle both sides keep the full time.
        EXPECT_NEAR (echoOf (out.left), side < 0.5f ? 1378 : 22049, 1) << side;
        EXPECT_NEAR (echoOf (out.right), side > 0.5f ? 1378 : 22049, 1) << side;
    }
}

TEST (Delay, RepeatsForeverAtFullFeedbackUntilItIsOff)
{
    EffectRunner delay (delayType);
    delay["Time"] = 0.2f;
    delay["Feedback"] = 1.0f;
    delay["L/R"] = 0.0f; // the left side earlier
    delay.run (Sound (4410, tone));
    const auto level = delay.run (Sound (4410)).peak();
    EXPECT_GT (level, 0.3f);
    EXPECT_NEAR (delay.run (Sound (441000)).peak (400000), level, 0.1f);

    // At full feedback the loop wouldn't die away by itself, so only a delay that forgets it when
    // switched off can be wholly silent afterwards.
    delay["On"] = 0.0f;
    delay.settle();
    delay["On"] = 1.0f;
    EXPECT_EQ (delay.run (Sound (44100)).peak(), 0.0f);
}

TEST (Delay, BendsThePitchWhenItsTimeMoves)
{
    EffectRunner delay (delayType);
    delay["Time"] = 0.3f;
    delay.run (Sound (8820, tone));
    // The step at a fixed time is the measure for the moving one: a bent pitch steepens the tone a
    // little, a jump in the delay would do so far more.
    const auto steady = largestStep (delay.run (Sound (8820, tone)).left);
    delay.move ("Time", [] (int i) { return 0.3f + 0.000002f * static_cast<float> (i); });
    EXPECT_LT (largestStep (delay.run (Sound (8820, tone)).left), 1.5f * steady);

    // All the way from 10 ms to 8 seconds it sweeps, at most nine times as fast as the sound plays.
    EffectRunner jumping (delayType);
    jumping["Dry/Wet"] = 1.0f;
    jumping["Feedback"] = 0.0f;
    jumping.move ("Time", [] (int i) { return i < 22050 ? 0.2f : 1.0f; });
    // The tone's steepest step is 0.5 * 0.05 = 0.025. Read nine times as fast that makes 0.225,
    // and the limit of about 0.24 leaves a little room, while a bare jump could reach 1.
    EXPECT_LT (largestStep (jumping.run (Sound (88200, tone)).left), 9.5f * 0.025f);
}

TEST (Flanger, SweepsFromHalfAMillisecondToFive)
{
    struct Case
    {
        float position, spread, invert;
        double leftMs, rightMs;
        float sign;
    };
    for (const auto& [position, spread, invert, leftMs, rightMs, sign] :
         { Case{ 0.0f, 0.5f, 0.0f, 0.502, 0.502, 1.0f }, Case{ 1.0f, 0.5f, 0.5f, 2.5, 2.5, -1.0f },
           Case{ 0.5f, 0.0f, 0.0f, 2.5, 0.502, 1.0f } })
        for (const auto rate : { 44100.0, 192000.0 })
        {
            EffectRunner flanger (flangerType, rate);
            flanger["Position"] = position;
            flanger["L/R"] = spread;
            flanger["Invert"] = invert;
            flanger["Feedback"] = 0.0f;
            flanger.run (Sound (12000)); // the mix arrives
            const auto out = flanger.run (Sound (1000, impulse));
            // The echo may fall between samples, so its place is its centre of gravity, less the
            // one sample it comes later. At 44100 Hz, 0.502 ms is 22.14 samples: weights of 0.86
            // at 23 and 0.14 at 24 give 23.14, less one. The sum also shows the sign and that no
            // dry sound is mixed in.
            const auto centre = [&] (const std::vector<float>& echo)
            {
                double sum = 0.0, moment = 0.0;
                for (std::size_t i = 0; i < echo.size(); ++i)
                {
                    sum += static_cast<double> (echo[i]);
                    moment += static_cast<double> (echo[i]) * static_cast<double> (i);
                }
                EXPECT_NEAR (sum, static_cast<double> (sign), 1e-3);
                return 1000.0 * (moment / sum - 1.0) / rate;
            };
            EXPECT_NEAR (centre (out.left), leftMs, 0.001);
            EXPECT_NEAR (centre (out.right), rightMs, 0.001);
        }
}

TEST (FlangerAndPhaser, TakeJumpsOfTheirControlsWithoutAClick)
{
    const auto wave = [] (int i) { return 0.5f * std::sin (0.0142476f * static_cast<float> (i)); }; // 441 samples
    for (const auto type : { flangerType, phaserType })
        for (const auto* control : { "Position", "Feedback", "Invert" })
        {
            if (type == phaserType && std::string_view (control) == "Invert")
                continue;
            SCOPED_TRACE (control);
            EffectRunner effect (type);
            // Fifty whole periods, so the wave joins the next run without a step and any click
            // comes from the control. The wave itself steps by about 0.007 at most.
            effect.run (Sound (22050, wave));
            effect[control] = 1.0f;
            EXPECT_LT (largestStep (effect.run (Sound (4410, wave)).left), 0.08f);
        }
}

/** The frequency at which an impulse response is softest, in Hz. */
double notchOf (const std::vector<float>& response, double rate, double from, double to)
{
    double best = from, least = 1e9;
    // Steps of half a percent, ten times finer than the tolerance of the caller. The search must
    // start above 0, as multiplying would never leave it.
    for (auto hz = from; hz < to; hz *= 1.005)
    {
        std::complex<double> sum;
        for (std::size_t i = 0; i < response.size(); ++i)
            sum += static_cast<double> (response[i])
                   * std::polar (1.0, -2.0 * 3.14159265 * hz * static_cast<double> (i) / rate);
        if (std::abs (sum) < least)
        {
            least = std::abs (sum);
            best = hz;
        }
    }
    return best;
}

TEST (Phaser, SweepsTheSameRangeAtEveryRate)
{
    for (const auto& [position, from, to] : { std::tuple{ 0.2f, 400.0, 2000.0 }, std::tuple{ 0.8f, 1500.0, 6000.0 } })
    {
        double first = 0.0;
        for (const auto rate : { 44100.0, 96000.0, 192000.0 })
        {
            EffectRunner phaser (phaserType, rate);
            phaser["Position"] = position;
            phaser["Feedback"] = 0.0f;
            phaser.run (Sound (12000));
            const auto notch = notchOf (phaser.run (Sound (4000, impulse)).left, rate, from, to);
            // The first rate sets the mark for the others. Zero can stand for none yet, because
            // notchOf returns at least its lower bound.
            if (first == 0.0)
                first = notch;
            EXPECT_NEAR (notch, first, 0.05 * first) << rate;
        }
    }
}
} // namespace
