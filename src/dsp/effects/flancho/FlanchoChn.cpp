/*
 * Sums several moving taps of one delay line and feeds one of them back. process_block() works in
 * two nested steps: at the start of a segment each sounding voice gets a new LFO value and a delay
 * to glide to, and within the segment come runs short enough to be read before their own feedback
 * is written. Delays glide over a segment, gains and feedback over a whole block.
 * set_sample_freq() sizes the line, so it has to come before any processing.
 */
#include "dsp/effects/flancho/FlanchoChn.h"

#include "dsp/mix/Mix.h"

#include <cmath>

namespace afx::pi::flancho
{
namespace
{

// Twice the longest delay setting of 40 ms, as a full depth swings up to (1 + 1) * 0.04 s.
constexpr double maxDelay = 0.08;
// From the second on, each is 5/7 of the one before. Some exceed a cycle, and wrapped() cuts them
// to 0.429, 0.020 and 0.729.
constexpr double voicePhases[FlanchoChn::maxVoices]{ 0, 10 / 7.0, 50 / 49.0, 250 / 343.0 }; // cycles
// Also the size of the buffer in process_block(), so no segment may be longer.
constexpr int maxSegment = 256;

double wrapped (double phase) { return phase - std::floor (phase); }

} // namespace

void FlanchoChn::set_sample_freq (double sample_freq, dsp::dly::Interpolation interpolation)
{
    rate = sample_freq;
    line.set_size (rate, maxDelay, interpolation);
    feedbackHighPass.set_z_eq (dsp::iir::onePoleHighPass (dsp::iir::k_prewarp (80, rate)));
    for (auto& voice : voices)
        voice.lfo.set_sample_freq (rate);
    updateSegment();
    clear_buffers();
}

void FlanchoChn::set_period (double seconds)
{
    period = seconds;
    for (auto& voice : voices)
        voice.lfo.set_period (period);
    updateSegment();
}

// Aims at 64 delay targets per cycle: 10 Hz at 44.1 kHz gives 4410 / 64, so 69 samples. A slow LFO
// stops at 256 samples, and one of 1000 Hz at 2, which leaves it about 22 targets.
void FlanchoChn::updateSegment()
{
    constexpr double valuesPerCycle = 64;
    segmentLength = static_cast<int> (std::lrint (std::clamp (period * rate / valuesPerCycle, 2.0, 1.0 * maxSegment)));
}

void FlanchoChn::set_delay (double centreSeconds, double newDepth)
{
    centre = centreSeconds;
    depth = newDepth;
}

void FlanchoChn::set_waveform (Waveform newWaveform, double shape)
{
    struct Settings
    {
        dsp::ctrl::lfo::LfoModule::Type type;
        bool inverted = false;
        double chaos = 0;
    };
    using Type = dsp::ctrl::lfo::LfoModule::Type;
    // Indexed by Waveform, so the rows must keep its order. The random wave is a sine with some
    // chaos.
    constexpr Settings table[]{
        { Type::sine }, { Type::varislope }, { Type::parabola },           { Type::parabola, true },
        { Type::saw },  { Type::saw, true }, { Type::sine, false, 0.3125 }
    };

    waveform = newWaveform;
    bend.set_shape (shape);
    const auto& settings = table[static_cast<int> (waveform)];
    for (auto& voice : voices)
    {
        voice.lfo.set_type (settings.type);
        voice.lfo.set_sign (settings.inverted);
        voice.lfo.set_chaos (settings.chaos);
        voice.lfo.set_variation (0, 0.5 * (shape + 1)); // where the triangle turns
    }
}

void FlanchoChn::set_voices (int count, float sign)
{
    // New voices take their phase from the first one. Silent voices aren't ticked, so their own
    // phases are out of date.
    const double now = voices[0].lfo.get_phase();
    for (int i = voiceCount; i < count; ++i)
    {
        auto& voice = voices[static_cast<std::size_t> (i)];
        voice.lfo.set_phase (wrapped (now + voicePhases[i]));
        jump (voice);
    }
    voiceCount = count;
    // One voice gets sqrt (2 / 2) = 1, four get sqrt (2 / 5) = 0.63 each. The others head for 0
    // and go on sounding until they are there.
    for (int i = 0; i < maxVoices; ++i)
        voices[static_cast<std::size_t> (i)].gain.end =
            i < count ? sign * std::sqrt (2.0f / static_cast<float> (count + 1)) : 0;
}

// Sets the place in the cycle outright, whatever the LFOs had reached. The readers then glide to
// it during the next segment.
void FlanchoChn::set_phase (double newPhase)
{
    for (std::size_t i = 0; i < voices.size(); ++i)
        voices[i].lfo.set_phase (wrapped (phase + newPhase + voicePhases[i]));
}

double FlanchoChn::Bend::saturate (double x)
{
    constexpr double limit = 1.0625;
    return limit * x / (limit + std::abs (x));
}

void FlanchoChn::Bend::set_shape (double shape)
{
    // Yields 0.015625 for a shape of 0 and 17 for a shape of 1. The small constant keeps high and
    // low apart; without it a shape of 0 would make scaleOut divide by 0.
    const auto reach = [] (double x) { return (0.875 * x * x + 0.125) * x * 16.984375 + 0.015625; };
    const double high = reach (std::max (shape, 0.0)), low = -reach (std::max (-shape, 0.0));
    // The input scale takes -1 to low and 1 to high, the output scale takes the saturated ends
    // back to -1 and 1. With a shape of 1 a value of 0 comes out as 0.89, so the wave lingers near
    // its top.
    scaleIn = 0.5 * (high - low);
    offsetIn = scaleIn + low;
    scaleOut = 2 / (saturate (high) - saturate (low));
    offsetOut = -1 - scaleOut * saturate (low);
}

double FlanchoChn::delayOf (const Voice& voice) const
{
    const double x = voice.lfo.get_val();
    // The triangle is shaped already, as set_waveform() moves its turning point.
    const double way = waveform == Waveform::triangle ? x : bend (x);
    return std::max ((way * depth + 1) * centre, line.get_min_delay_time());
}

void FlanchoChn::jump (Voice& voice)
{
    // A glide of 0 samples, so the voice starts at its place instead of sweeping there.
    voice.reader.set_delay_time (delayOf (voice), 0);
    voice.reader.clear_buffers (line);
}

int FlanchoChn::readable() const
{
    double shortest = maxDelay;
    for (const auto& voice : voices)
        if (voice.sounds())
            shortest = std::min (shortest, voice.reader.get_shortest_delay());
    // At least 1, or the loop in process_block() would stop advancing.
    return std::max (1, line.estimate_max_one_shot_proc_w_feedback (shortest));
}

void FlanchoChn::process_block (float dst[], const float src[], int nbr_spl)
{
    // The shortest loops would pile up any constant part of the sound.
    const bool isShort = line.estimate_max_one_shot_proc_w_feedback ((1 - depth) * centre) <= 1;
    // Lets the filter start from silence when the loop gets short again.
    if (! isShort)
        feedbackHighPass.clear_buffers();

    const float scale = 1 / static_cast<float> (nbr_spl);
    // Cuts the share of one run out of a glide that spans the block: samples 128 to 256 of 512 go
    // from a quarter to half of the way.
    const auto part = [scale] (const dsp::mix::Glide& whole, int first, int end) -> dsp::mix::Glide
    {
        return { std::lerp (whole.start, whole.end, static_cast<float> (first) * scale),
                 std::lerp (whole.start, whole.end, static_cast<float> (end) * scale) };
    };

    std::fill_n (dst, nbr_spl, 0.0f);
    int segmentEnd = 0;
    for (int done = 0; done < nbr_spl;)
    {
        if (done == segmentEnd)
        {
            // Segments start anew with each block: 300 samples at a length of 256 make one of 256
            // and one of 44.
            const int segment = std::min (segmentLength, nbr_spl - done);
            segmentEnd += segment;
            for (auto& voice : voices)
                if (voice.sounds())
                {
                    voice.lfo.tick (segment);
                    voice.reader.set_delay_time (delayOf (voice), segment);
                }
        }

        // No further than the line is written: the feedback of this run comes after it.
        const int n = std::min (readable(), segmentEnd - done);
        float delayed[maxSegment];
        // Counts down to the first voice, whose sound is then left in `delayed` for the feedback,
        // without the voice's gain.
        for (std::size_t i = voices.size(); i-- > 0;)
            if (auto& voice = voices[i]; voice.sounds())
            {
                voice.reader.read_data (line, delayed, n);
                dsp::mix::mix_1_1_vlrauto (dst + done, delayed, n, part (voice.gain, done, done + n));
            }

        dsp::mix::scale_1_vlrauto (delayed, n, part (feedback, done, done + n));
        if (isShort)
            feedbackHighPass.process_block (delayed, delayed, n);
        dsp::mix::mix_1_1 (delayed, src + done, n);
        line.write_block (delayed, n);
        done += n;
    }

    for (auto& voice : voices)
        voice.gain.arrive();
    feedback.arrive();
}

void FlanchoChn::clear_buffers()
{
    line.clear_buffers();
    feedbackHighPass.clear_buffers();
    for (auto& voice : voices)
    {
        // Goes before jump(), which works out the delay from the LFO's value.
        voice.lfo.clear_buffers();
        jump (voice);
        voice.gain.arrive();
    }
    feedback.arrive();
}

} // namespace afx::pi::flancho
