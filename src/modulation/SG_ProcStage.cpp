/*
 * Rewrites a node's curve in place, one slice at a time, by the step number given to run. Plain
 * arithmetic goes through combine, which joins the curve with Other and at times Mixer; steps that
 * make values of their own use fill or stand. A curve is left either standing, with its value in
 * out[0], or varying, with count samples and one more. The delay ring, held value, last derived
 * sample, velocity and random walk live on from slice to slice, so slices have to arrive in
 * playing order.
 */
#include "modulation/SG_ProcStage.h"

#include "modulation/SG_Triggers.h"
#include "tables/StepIndex.h"

#include <algorithm>
#include <cmath>

namespace
{
/** Fills a curve with op (sample). Nobody knows the sample after the last one: it repeats. */
template <typename Op>
void fill (SG_Curve& curve, int count, Op op)
{
    // count has to be at least 1, since size - 1 would otherwise wrap round. The curve needs room
    // for count + 1 samples.
    const auto size = static_cast<std::size_t> (count);
    for (std::size_t i = 0; i < size; ++i)
        curve.out[i] = op (i);
    curve.out[size] = curve.out[size - 1];
    curve.varies = true;
}

void stand (SG_Curve& curve, float value)
{
    curve.out[0] = value;
    curve.varies = false;
}

// The two parts overlap: at 0.5 both are 1, at 0.25 wet is 0.5 and dry still 1, at 0.75 wet is 1
// and dry 0.5. A Mixer in the middle adds the effect without lowering the original.
float wetPart (float mixer) { return clampUnit (2.0f * mixer); }
float dryPart (float mixer) { return clampUnit (2.0f * (1.0f - mixer)); }

constexpr float half = 0.5f;
} // namespace

bool procStep::runsByItself (int step) noexcept
{
    // These steps draw on sound input, transport, notes, chance or a state of their own. A
    // following node whose sources rest would otherwise be left out of the slice and its curve
    // would freeze.
    switch (step)
    {
        case input:
        case inputLevel:
        case subInput:
        case subLevel:
        case noise:
        case playStop:
        case delay:
        case chaos:
        case holdOnTrigger:
        case velocity:
        case noteNumber: return true;
        default: return false;
    }
}

bool procStep::ignoresOther (int step, const SG_Values& mixer) noexcept
{
    if (step == thru)
        return true;
    if (! mixer || mixer.varies)
        return false;
    if (step == crossFadeBipolar)
        return mixer[0] == half;
    // At 0 the blends give Other no weight, and parentSwitchProduct takes its branch with the
    // parent alone.
    return mixer[0] == 0.0f
           && (step == crossFade || step == crossFadeSquare || step == dryWet || step == parentSwitchProduct);
}

void SG_ProcStage::run (int step, SG& node, SG_Curve& curve, const Sources& sources, const SliceContext& context)
{
    const auto count = context.count;
    const auto& record = node.SG_PROPS;
    const auto other = sources.other.orElse (record.SGC_GUI_FOLLOW_OUT[sgc::other]);
    const auto otherOrHalf = sources.other.orElse (half);
    const auto mixer = sources.mixer.orElse (half);
    const auto with = [&] (auto op) { combine (curve, count, op, other); };
    const auto mix = [&] (auto op) { combine (curve, count, op, otherOrHalf, mixer); };

    const auto hasInput = sources.inputL != nullptr && sources.inputR != nullptr;
    const auto* left = sources.inputL;
    const auto* right = sources.inputR;
    // The channels -1 and -1 give 0, silence 0.5, and 1 and 1 give 1. Opposite channels cancel
    // here but not in level, where 0.5 and -0.5 give 0.5.
    const auto wave = [=] (std::size_t i) { return clampUnit ((left[i] + right[i]) * 0.25f + half, half); };
    const auto level = [=] (std::size_t i) { return clampUnit ((std::abs (left[i]) + std::abs (right[i])) * half); };

    switch (step)
    {
        case procStep::plus: return with ([] (float v, float o) { return clampUnit (v + o); });
        case procStep::plusCentred: return with ([] (float v, float o) { return clampUnit (v + o - half); });
        case procStep::minus: return with ([] (float v, float o) { return clampUnit (v - o); });
        case procStep::minusCentred: return with ([] (float v, float o) { return clampUnit (v - o + half); });
        case procStep::multiply: return with ([] (float v, float o) { return clampUnit (v * o); });
        case procStep::multiplyFromCentre:
            return with ([] (float v, float o) { return clampUnit ((v - half) * o + half); });
        case procStep::multiplyFromTop:
            return with ([] (float v, float o) { return clampUnit ((v - 1.0f) * o + 1.0f); });
        case procStep::minimum: return with ([] (float v, float o) { return clampUnit (std::min (v, o)); });
        case procStep::maximum: return with ([] (float v, float o) { return clampUnit (std::max (v, o)); });
        case procStep::multiply100: return with ([] (float v, float o) { return clampUnit (v * (o * 99.0f + 1.0f)); });
        case procStep::multiply10: return with ([] (float v, float o) { return clampUnit (o * v * 10.0f); });
        // Other 0 keeps the curve, 0.5 flattens it to 0.5 and 1 mirrors it: 0.8 becomes 0.3 * 2 *
        // -0.5 + 0.5 = 0.2.
        case procStep::invert:
            return with ([] (float v, float o) { return clampUnit ((v - half) * 2.0f * (half - o) + half); });
        case procStep::divide16: return with ([] (float v, float o) { return clampUnit (v / (o * 15.0f + 1.0f)); });
        case procStep::multiplyBipolar:
            return with ([] (float v, float o) { return clampUnit (2.0f * (o - half) * (v - half) + half); });
        case procStep::minusInverted: return with ([] (float v, float o) { return clampUnit (o - v); });
        case procStep::plusMinusOne: return with ([] (float v, float o) { return clampUnit (v + 2.0f * (o - half)); });

        case procStep::crossFade: return mix ([] (float v, float o, float m) { return m * o + (1.0f - m) * v; });
        case procStep::crossFadeSquare:
            return mix ([] (float v, float o, float m) { return std::sqrt (m) * o + (1.0f - std::sqrt (m)) * v; });
        case procStep::dryWet:
            return mix ([] (float v, float o, float m) { return clampUnit (o * wetPart (m) + v * dryPart (m)); });
        // The Mixer sets strength and sign: 0.75 with Other 0.75 adds 0.25 * 4 * 0.25 = 0.25,
        // while Mixer 0.25 takes the same amount away.
        case procStep::addBipolar:
            return mix ([] (float v, float o, float m) { return clampUnit (v + (m - half) * 4.0f * (o - half)); });
        case procStep::crossFadeBipolar:
            return mix (
                [] (float v, float o, float m)
                {
                    const auto amount = 2.0f * std::abs (m - half);
                    return clampUnit (amount * (m < half ? 1.0f - o : o) + (1.0f - amount) * v);
                });
        case procStep::crossFadeProduct:
            if (! mixer.varies && mixer[0] == 0.0f)
                return; // no product of the curve with itself
            return mix ([] (float v, float o, float m) { return (m * o + (1.0f - m) * v) * v; });

        case procStep::input:
        case procStep::subInput:
            if (hasInput)
                fill (curve, count, wave);
            return;
        case procStep::subLevel:
            if (hasInput && sources.mixerNode != nullptr && sources.mixerFollow > half)
                fill (curve, count, level);
            return;
        case procStep::inputLevel:
            if (hasInput)
                fill (curve, count, level);
            return;

        case procStep::noise:
            return fill (curve, count,
                         [this, amount = other[0]] (std::size_t)
                         { return clampUnit ((random.nextFloat() - half) * amount + half); });
        case procStep::derive: return deriveFrom (curve, other, count);
        case procStep::playStop: return stand (curve, context.playing ? 1.0f : 0.0f);
        case procStep::delay: return delayBy (curve, sources.other, mixer, context);
        case procStep::chaos: return walk (node, curve, sources, context);
        case procStep::parentBeforeRange:
            // A parent keeps no curve from before its range: there is nothing to take over.
            return stand (curve, sources.parent != nullptr ? 0.0f : clampUnit (record.SGC_GUI_FOLLOW_OUT[sgc::other]));
        case procStep::holdOnTrigger: return holdOnTrigger (curve, sources, context);
        case procStep::velocity:
            if (context.heldNote >= 0)
                SG_VELOCITY = context.heldVelocity;
            return stand (curve, clampUnit (SG_VELOCITY));
        case procStep::noteNumber: return stand (curve, clampUnit (context.lastNote));

        case procStep::parentSwitch:
            if (sources.otherNode != nullptr && sources.parent != nullptr)
                combine (
                    curve, count, [] (float v, float o, float p) { return o < half ? p : v; },
                    SG_Values (*sources.otherNode), SG_Values (*sources.parent));
            return;
        case procStep::parentSwitchProduct:
            if (sources.otherNode == nullptr || sources.mixerNode == nullptr || sources.parent == nullptr)
                return;
            // The ops below ignore the curve's own value, so a standing 1 replaces it first. The
            // Mixer node's first sample then decides for the whole slice whether Other multiplies
            // the parent.
            stand (curve, 1.0f);
            if ((*sources.mixerNode)[0] >= half)
                combine (
                    curve, count, [] (float, float o, float p) { return p * o; }, SG_Values (*sources.otherNode),
                    SG_Values (*sources.parent));
            else
                combine (
                    curve, count, [] (float, float p) { return p; }, SG_Values (*sources.parent));
            return;

        default: return;
    }
}

void SG_ProcStage::deriveFrom (SG_Curve& curve, const SG_Values& other, int count) noexcept
{
    if (! curve.varies && ! other.varies)
        return combine (
            curve, count, [] (float v, float o) { return clampUnit ((1.0f - o) * v); }, other);

    constexpr float steepest = 1000.0f; // samples for the whole way
    auto last = lastDerived;
    const auto lastSample = count - 1;
    int sample = 0;
    combine (
        curve, count,
        [&] (float v, float o)
        {
            // A rise of 0.001 a sample already reaches 1, no change gives 0.5 and a fall of 0.0005
            // gives 0.25. The op keeps last between calls, so it has to be called for the samples
            // in order.
            const auto slope = clampUnit ((v - last) * steepest * half + half);
            last = v;
            // Stored at the last sample of this slice. A value worked out beyond it belongs to the
            // next slice, which must measure its first step from here.
            if (sample++ == lastSample)
                lastDerived = v;
            return clampUnit (v * (1.0f - o) + slope * o);
        },
        other);
}

void SG_ProcStage::delayBy (SG_Curve& curve, const SG_Values& other, const SG_Values& mixer,
                            const SliceContext& context)
{
    constexpr std::size_t longest = 192000;
    // With Other missing or 0 just the dry share is left, which a Mixer above 0.5 still lowers.
    // The curve is copied into the lambda because fill overwrites out[0], which holds the whole
    // value of a standing curve.
    if (! other || other[0] == 0.0f)
        return fill (curve, context.count,
                     [&, own = curve] (std::size_t i) { return clampUnit (dryPart (mixer[i]) * own[i]); });

    if (delayRing.empty())
        delayRing.resize (longest); // Allowed here: once, when the user has chosen this step.

    // Other covers up to two seconds: 0.25 at 48000 Hz gives 24000 samples. At high sample rates
    // the clamp below cuts long delays to the size of the ring.
    const auto wanted =
        static_cast<std::size_t> (2.0f * clampUnit (other[0]) * static_cast<float> (context.sampleRate));
    const auto length = std::clamp<std::size_t> (wanted, 1, longest - 1);
    fill (curve, context.count,
          [&, own = curve] (std::size_t i)
          {
              // The cell is read and overwritten in one go, so what comes out went in length
              // samples ago. If the length has shrunk below the position, the next step goes back
              // to 0.
              auto& cell = delayRing[delayPosition];
              delayPosition = delayPosition + 1 < length ? delayPosition + 1 : 0;
              const auto delayed = std::exchange (cell, own[i]);
              return clampUnit (dryPart (mixer[i]) * own[i] + wetPart (mixer[i]) * delayed);
          });
}

void SG_ProcStage::holdOnTrigger (SG_Curve& curve, const Sources& sources, const SliceContext& context) noexcept
{
    if (sources.parent == nullptr || sources.otherNode == nullptr || context.triggers == nullptr)
        return;

    // The value 0 chooses no trigger, 1 the first bit, all between them the bits from 2 up.
    constexpr int lastChoice = 13;
    const auto choice = stepIndex ((*sources.otherNode)[0], lastChoice);
    if (choice == 0)
        return;
    // Choice 1 gives 2u << 1, which is bit 2, and choice 12 gives bit 13.
    const auto mask = choice == lastChoice ? SG_Triggers::newSegment : 2u << choice;

    fill (curve, context.count,
          [&] (std::size_t i)
          {
              const auto value = (*sources.parent)[i];
              // The parent's value is caught at the very sample of the trigger and kept over later
              // slices. Until the first trigger held is negative and the parent passes through.
              if ((context.triggers->words[i] & mask) != 0)
                  held = value;
              return held < 0.0f ? value : held;
          });
}

void SG_ProcStage::walk (SG& node, SG_Curve& curve, const Sources& sources, const SliceContext& context) noexcept
{
    auto& r = node.SG_PROPS;

    const auto& shape = node.Update_SG_LFO_SHAPE_MORPHED (&r.SG_MORPH_REBUILD);
    if (! shape.segments.empty() && shape.segments.front().Y2 == 0.0f)
        return stand (curve, 1.0f);

    // Everything that starts the walk anew makes it repeatable: it depends on the beat alone.
    const auto startStep = sources.other ? stepIndex (sources.other[0], 99) : static_cast<int> (SG_CHAOS_START_STEP);
    const auto beat = static_cast<std::int64_t> (std::floor (context.ppqPosition + 0.5));
    // A new walk is due when the start step or the rate changes, the Mixer is at 0.5 or more, the
    // song starts, or its beat jumps back. A missing Other repeats the stored start step, so it
    // doesn't count as a change.
    const auto restarts = startStep != SG_CHAOS_START_STEP || r.SG_PHASE_INC != SG_CHAOS_RATE
                          || (sources.mixer && sources.mixer[0] >= half) || (context.playing && ! SG_CHAOS_PLAYING)
                          || beat < SG_CHAOS_BEAT;
    // Stored before the return for a standing song, so that the next start is seen as a change
    // from not playing.
    SG_CHAOS_START_STEP = startStep;
    SG_CHAOS_RATE = r.SG_PHASE_INC;
    SG_CHAOS_PLAYING = context.playing;
    SG_CHAOS_BEAT = beat;
    if (! context.playing)
        return stand (curve, 0.0f);

    if (! walks)
        random.setSeed (beat);
    walks = true;

    if (restarts)
    {
        // The part of the beat already gone, turned into samples that the reseeding waits:
        // position 4.25 at 120 bpm and 48000 Hz gives 0.25 * 0.5 * 48000 = 6000.
        const auto sinceBeat = context.ppqPosition - std::floor (context.ppqPosition);
        SG_CHAOS_RESTART_COUNTDOWN =
            static_cast<int> (sinceBeat * 60.0 / std::max (1.0, context.bpm) * context.sampleRate);
        SG_CHAOS_RESTART = beat + startStep;
        SG_CHAOS_CENTER = 0.0f;
        SG_CHAOS_Y = 0.0f;
    }

    const auto longest = static_cast<float> (std::floor (1.0 / std::max (r.SG_PHASE_INC, 1.0e-12) + 0.5));
    fill (curve, context.count,
          [&] (std::size_t)
          {
              // The counter moves on by two for each sample, here and after the value is taken, so
              // a length of 1000 lasts 500 samples.
              SG_CHAOS_COUNTER += 1.0f;
              // Setting the length to the counter ends the running segment at once, so the next
              // one is drawn from the fresh seed. The countdown then rests at -1.
              if (SG_CHAOS_RESTART_COUNTDOWN == 0)
              {
                  random.setSeed (SG_CHAOS_RESTART);
                  SG_CHAOS_LENGTH = SG_CHAOS_COUNTER;
              }
              SG_CHAOS_RESTART_COUNTDOWN = std::max (-1, SG_CHAOS_RESTART_COUNTDOWN - 1);

              if (SG_CHAOS_COUNTER >= SG_CHAOS_LENGTH)
                  beginSegment (longest);

              // Over a segment the angle runs from 0 towards pi, so the value goes from centre +
              // step to centre - step. It is level at both ends, which joins segments without a
              // corner.
              const auto way = SG_CHAOS_COUNTER / SG_CHAOS_LENGTH * juce::MathConstants<float>::pi;
              SG_CHAOS_Y = std::clamp (std::cos (way) * SG_CHAOS_STEP + SG_CHAOS_CENTER, -1.0f, 1.0f);
              SG_CHAOS_COUNTER += 1.0f;
              return clampUnit (SG_CHAOS_Y * half + half);
          });
}

void SG_ProcStage::beginSegment (float longest) noexcept
{
    constexpr int drawRange = 32768;
    constexpr float drawHalf = 16384.0f;
    constexpr int tries = 9;

    SG_CHAOS_STEP = 0.0f;
    SG_CHAOS_CENTER = SG_CHAOS_Y;
    float length = 0.0f;
    // Nine draws can be accepted. The tenth just supplies a length, and the walk stands still for
    // that segment because the step is 0.
    for (int i = 0; i <= tries; ++i)
    {
        length = static_cast<float> (random.nextInt (drawRange)) / drawHalf;
        const auto amplitude = static_cast<float> (random.nextInt (drawRange)) / drawHalf - 1.0f;
        // The segment would end at Y - 2 * amplitude, which has to stay within -1 and 1. From 0.5
        // an amplitude of 0.6 leads to -0.7 and is taken, with the centre at -0.1; -0.5 would lead
        // to 1.5 and is drawn again.
        if (i < tries && std::abs (SG_CHAOS_Y - 2.0f * amplitude) <= 1.0f)
        {
            SG_CHAOS_STEP = amplitude;
            SG_CHAOS_CENTER = SG_CHAOS_Y - amplitude;
            break;
        }
    }
    // Between half and one and a half times longest: 1000 gives 500 to just under 1500. It is at
    // least 1, since walk divides by it.
    SG_CHAOS_LENGTH = std::max (1.0f, (length * half + half) * longest);
    SG_CHAOS_COUNTER = 0.0f;
}
